#include "server/store.h"

#include "base/files.h"
#include "base/log.h"

#include <sqlite3.h>

namespace {

void bind(sqlite3_stmt* statement, int at, std::string_view text) {
    sqlite3_bind_text(statement, at, text.data() ? text.data() : "", static_cast<int>(text.size()), SQLITE_STATIC);
}

std::string column(sqlite3_stmt* statement, int at) {
    const void* text = sqlite3_column_text(statement, at);
    return {static_cast<const char*>(text ? text : ""), static_cast<size_t>(sqlite3_column_bytes(statement, at))};
}

}  // namespace

std::unique_ptr<Store> Store::open(const std::string& folder, std::string& error) {
    std::unique_ptr<Store> store(new Store);
    std::string path = ":memory:";
    if (!folder.empty()) {
        make_folders(folder);
        path = folder + "/town.db";
    }
    const bool opened = sqlite3_open(path.c_str(), &store->_db) == SQLITE_OK;
    const char* setup =
        "PRAGMA locking_mode=EXCLUSIVE; PRAGMA journal_mode=WAL; PRAGMA synchronous=FULL;"
        "CREATE TABLE IF NOT EXISTS records(kind TEXT NOT NULL, key TEXT NOT NULL, text TEXT NOT NULL, PRIMARY KEY(kind, key));"
        "BEGIN IMMEDIATE; COMMIT;";
    if (!opened || sqlite3_exec(store->_db, setup, nullptr, nullptr, nullptr) != SQLITE_OK) {
        const int code = sqlite3_errcode(store->_db);
        error = code == SQLITE_BUSY || code == SQLITE_LOCKED ? "another server uses " + path : path + ": " + sqlite3_errmsg(store->_db);
        return nullptr;
    }
    const auto prepare = [&](const char* sql, sqlite3_stmt*& statement) {
        return sqlite3_prepare_v3(store->_db, sql, -1, SQLITE_PREPARE_PERSISTENT, &statement, nullptr) == SQLITE_OK;
    };
    if (!prepare("INSERT INTO records VALUES(?1, ?2, ?3) ON CONFLICT DO UPDATE SET text = excluded.text", store->_put) ||
        !prepare("DELETE FROM records WHERE kind = ?1 AND key = ?2", store->_remove) ||
        !prepare("SELECT key, text FROM records WHERE kind = ?1", store->_each)) {
        error = path + ": " + sqlite3_errmsg(store->_db);
        return nullptr;
    }
    return store;
}

Store::~Store() {
    for (sqlite3_stmt* statement : {_put, _remove, _each}) sqlite3_finalize(statement);
    sqlite3_close(_db);
}

void Store::each(std::string_view kind, const std::function<void(const std::string&, const std::string&)>& visit) {
    bind(_each, 1, kind);
    while (sqlite3_step(_each) == SQLITE_ROW) visit(column(_each, 0), column(_each, 1));
    sqlite3_reset(_each);
}

bool Store::run(sqlite3_stmt* statement) {
    const bool done = sqlite3_step(statement) == SQLITE_DONE;
    if (!done) log_error("[store] %s", sqlite3_errmsg(_db));
    sqlite3_reset(statement);
    sqlite3_clear_bindings(statement);
    return done;
}

void Store::begin() {
    if (_open) return;
    _open = sqlite3_exec(_db, "BEGIN", nullptr, nullptr, nullptr) == SQLITE_OK;
    if (!_open) _failed = true;
}

void Store::put(std::string_view kind, std::string_view key, std::string_view text) {
    begin();
    bind(_put, 1, kind);
    bind(_put, 2, key);
    bind(_put, 3, text);
    if (!run(_put)) _failed = true;
}

void Store::remove(std::string_view kind, std::string_view key) {
    begin();
    bind(_remove, 1, kind);
    bind(_remove, 2, key);
    if (!run(_remove)) _failed = true;
}

bool Store::commit() {
    if (!_open && !_failed) return true;
    const bool done = !_failed && sqlite3_exec(_db, "COMMIT", nullptr, nullptr, nullptr) == SQLITE_OK;
    if (!done) {
        log_error("[store] nothing written: %s", sqlite3_errmsg(_db));
        sqlite3_exec(_db, "ROLLBACK", nullptr, nullptr, nullptr);
    }
    _open = _failed = false;
    return done;
}
