/*
 * Keeps the town's records in one SQLite table, each a text under its kind and key. The first put
 * or remove opens a transaction and commit closes it; one failed write spoils the whole batch,
 * which is then rolled back. Opening checks the file and, if it is damaged or lost, puts the last
 * copy in its place. write_copy makes that copy as a second database and swaps it in when it is
 * complete.
 */
#include "server/store.h"

#include "base/files.h"
#include "base/log.h"
#include "base/time.h"

#include <fcntl.h>
#include <sqlite3.h>
#include <sys/stat.h>
#include <unistd.h>
#include <algorithm>
#include <cerrno>
#include <cstring>

namespace {

void bind(sqlite3_stmt* statement, int at, std::string_view text) {
    // SQLITE_STATIC makes no copy, so the text must live until run or each is through with the
    // statement. A view without data becomes an empty text, since a null would be bound as NULL
    // and the columns refuse that.
    sqlite3_bind_text(statement, at, text.data() ? text.data() : "", static_cast<int>(text.size()), SQLITE_STATIC);
}

std::string column(sqlite3_stmt* statement, int at) {
    const void* text = sqlite3_column_text(statement, at);
    // The text is fetched before its size, the order SQLite asks for. Taking the size from SQLite
    // keeps texts with zero bytes whole.
    return {static_cast<const char*>(text ? text : ""), static_cast<size_t>(sqlite3_column_bytes(statement, at))};
}

}  // namespace

std::unique_ptr<Store> Store::open_file(const std::string& path, Use use, std::string& error, bool& damaged) {
    std::unique_ptr<Store> store(new Store);
    const bool opened = sqlite3_open(path.c_str(), &store->_db) == SQLITE_OK;
    // The empty immediate transaction takes the write lock at once, so a second server fails here
    // and not at its first write. The copy uses DELETE, not WAL, so that after closing all of it
    // is in the one file that restore reads.
    const std::string setup = std::string("PRAGMA locking_mode=EXCLUSIVE; PRAGMA synchronous=FULL; PRAGMA journal_mode=") +
        (use == Use::town ? "WAL" : "DELETE") +
        ";CREATE TABLE IF NOT EXISTS records(kind TEXT NOT NULL, key TEXT NOT NULL, text TEXT NOT NULL, PRIMARY KEY(kind, key));"
        "BEGIN IMMEDIATE; COMMIT;";
    if (!opened || sqlite3_exec(store->_db, setup.c_str(), nullptr, nullptr, nullptr) != SQLITE_OK) {
        const int code = sqlite3_errcode(store->_db);
        // Just these two codes count as damage. A locked file must not, or open would replace a
        // town that is in use.
        damaged = code == SQLITE_CORRUPT || code == SQLITE_NOTADB;
        error = code == SQLITE_BUSY || code == SQLITE_LOCKED ? "another server uses " + path : path + ": " + sqlite3_errmsg(store->_db);
        return nullptr;
    }
    if (const std::string trouble = store->trouble(); !trouble.empty()) {
        damaged = true;
        error = path + ": " + trouble;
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

std::unique_ptr<Store> Store::open(const std::string& folder, std::string& error) {
    bool damaged = false;
    // A town in memory has no _copy, so write_copy has nothing to do and reports success.
    if (folder.empty()) return open_file(":memory:", Use::town, error, damaged);
    make_folders(folder);
    const std::string path = folder + "/town.db", copy = folder + "/town.copy.db";
    // A town that has a copy was there once: an empty file, or none, has lost it.
    const bool lost = file_size(path) <= 0 && file_size(path + "-wal") <= 0 && file_exists(copy);
    if (lost && !restore(path, copy, error = path + " is empty")) return nullptr;
    // Passwords, letters and where people are: for the owner's eyes. SQLite gives its other files the same rights.
    if (const int file = ::open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL, 0600); file >= 0) ::close(file);
    else ::chmod(path.c_str(), 0600);
    auto store = open_file(path, Use::town, error, damaged);
    // One attempt at repair, and for damage alone; other errors go to the caller. After a repair
    // the error text may still be filled, so callers must go by the pointer.
    if (!store && damaged) {
        log_error("[store] %s", error.c_str());
        if (!restore(path, copy, error)) return nullptr;
        store = open_file(path, Use::town, error, damaged);
    }
    if (store) store->_copy = copy;
    return store;
}

// The damaged file stays beside the town's for whoever can read more from it. It keeps its name until the copy takes
// it: at no moment does the folder look like that of a new town.
bool Store::restore(const std::string& path, const std::string& copy, std::string& error) {
    std::string trouble;
    bool damaged = false;
    // Opening the copy also checks it. The store made for this is closed at the end of the
    // statement, before the file is read.
    const bool sound = file_exists(copy) && open_file(copy, Use::copy, trouble, damaged);
    const auto content = sound ? read_file(copy) : std::nullopt;
    if (!content) {
        error += "; there is no sound copy of it";
        return false;
    }
    const LocalTime from = local_time(static_cast<double>(file_time(copy)) / 1e9), now = local_time(unix_time());
    std::string when = date_text(now) + "-" + time_text(now);
    std::replace(when.begin(), when.end(), ':', '-');
    const std::string aside = path + ".damaged-" + when;
    // The old log must go before the new content comes, or SQLite might apply its pages to a
    // database they do not belong to.
    rename_file(path + "-wal", aside + "-wal");
    // A link gives the damaged file a second name; renaming is the way out where links fail. If
    // neither works, nothing is overwritten.
    const bool there = file_exists(path), kept = !there || ::link(path.c_str(), aside.c_str()) == 0 || rename_file(path, aside);
    if (const FileResult result = kept ? write_file(path, *content, true) : FileResult{std::strerror(errno)}; !result) {
        error += "; it cannot be replaced by its copy: " + result.error;
        return false;
    }
    log_warning("[store] the town goes on from its copy of %s %s", date_text(from).c_str(), time_text(from).c_str());
    if (there) log_warning("[store] the damaged file is kept as %s", aside.c_str());
    return true;
}

std::string Store::trouble() const {
    std::string found;
    sqlite3_stmt* check = nullptr;
    // The check stops at its first finding and answers "ok" in one row when there is none. Failing
    // to run it counts as trouble too.
    if (sqlite3_prepare_v2(_db, "PRAGMA integrity_check(1)", -1, &check, nullptr) != SQLITE_OK || sqlite3_step(check) != SQLITE_ROW)
        found = sqlite3_errmsg(_db);
    else if (found = column(check, 0); found == "ok") found.clear();
    sqlite3_finalize(check);
    sqlite3_db_release_memory(_db);  // it has read the whole file
    return found;
}

bool Store::write_copy(const std::function<void(Store&)>& fill) {
    if (_copy.empty()) return true;
    const std::string unfinished = _copy + ".new";
    // Remains of an interrupted attempt would otherwise mix their records into the new copy.
    remove_file(unfinished);
    remove_file(unfinished + "-journal");
    std::string error;
    bool damaged = false, done = false;
    if (const auto copy = open_file(unfinished, Use::copy, error, damaged)) {
        fill(*copy);
        // A failed put inside fill shows up here, as commit then returns false. The copy is closed
        // at the end of this block, before it is renamed.
        done = copy->commit();
    }
    // The rename comes last: until then the previous copy stands untouched, and any failure leaves
    // it there.
    done = done && ::chmod(unfinished.c_str(), 0600) == 0 && rename_file(unfinished, _copy);
    if (!done) log_error("[store] no copy of the town: %s", error.empty() ? std::strerror(errno) : error.c_str());
    return done;
}

std::string Store::copied(std::string_view kind, std::string_view key) const {
    std::string found, error;
    bool damaged = false;
    if (!file_exists(_copy)) return "";
    // Opens the copy for one record and walks through its kind to find it. No copy, a bad one and
    // an unknown key all give an empty text.
    if (const auto copy = open_file(_copy, Use::copy, error, damaged))
        copy->each(kind, [&](const std::string& k, const std::string& text) {
            if (k == key) found = text;
        });
    return found;
}

Store::~Store() {
    // Statements go first, as SQLite will not close a database that still has some. Those not yet
    // prepared are null, which finalize accepts.
    for (sqlite3_stmt* statement : {_put, _remove, _each}) sqlite3_finalize(statement);
    sqlite3_close(_db);
}

bool Store::each(std::string_view kind, const Visit& visit) {
    bind(_each, 1, kind);
    // One statement serves all calls, so visit must not call each on the same store: it would
    // disturb the walk under way.
    int found;
    while ((found = sqlite3_step(_each)) == SQLITE_ROW) visit(column(_each, 0), column(_each, 1));
    if (found != SQLITE_DONE) log_error("[store] %s", sqlite3_errmsg(_db));
    sqlite3_reset(_each);
    return found == SQLITE_DONE;
}

bool Store::run(sqlite3_stmt* statement) {
    const bool done = sqlite3_step(statement) == SQLITE_DONE;
    if (!done) log_error("[store] %s", sqlite3_errmsg(_db));
    // The statement must be reset before it can be bound again, and its bindings point into the
    // caller's texts, which may soon be gone.
    sqlite3_reset(statement);
    sqlite3_clear_bindings(statement);
    return done;
}

void Store::begin() {
    if (_open) return;
    _open = sqlite3_exec(_db, "BEGIN", nullptr, nullptr, nullptr) == SQLITE_OK;
    // Without a transaction each write would stand alone; the mark makes commit report the batch
    // as failed.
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
    // Nothing to write is a success.
    if (!_open && !_failed) return true;
    // If the second of three puts failed, the other two are rolled back as well: the batch is
    // written whole or not at all.
    const bool done = !_failed && sqlite3_exec(_db, "COMMIT", nullptr, nullptr, nullptr) == SQLITE_OK;
    if (!done) {
        log_error("[store] nothing written: %s", sqlite3_errmsg(_db));
        sqlite3_exec(_db, "ROLLBACK", nullptr, nullptr, nullptr);
    }
    // Cleared after a failure too, so the next put starts a new batch. What was rolled back is not
    // tried again here; the caller learns it from the result.
    _open = _failed = false;
    return done;
}
