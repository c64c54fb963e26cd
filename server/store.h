// What the server must not lose: texts by kind and key, in one SQLite file. Whoever answered a request has called
// commit before: after it the texts are on the disk, also when the process or the machine dies.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

struct sqlite3;
struct sqlite3_stmt;

class Store {
public:
    // In memory only when the folder is "". nullptr with an error when the file cannot be used or another server has it.
    static std::unique_ptr<Store> open(const std::string& folder, std::string& error);
    ~Store();
    Store(const Store&) = delete;

    void each(std::string_view kind, const std::function<void(const std::string& key, const std::string& text)>& visit);

    // These belong to the next commit.
    void put(std::string_view kind, std::string_view key, std::string_view text);
    void remove(std::string_view kind, std::string_view key);
    // False when the disk refused. Nothing is written then, and everything since the last commit must be put again.
    bool commit();

private:
    Store() = default;
    bool run(sqlite3_stmt* statement);
    void begin();

    sqlite3* _db = nullptr;
    sqlite3_stmt *_put = nullptr, *_remove = nullptr, *_each = nullptr;
    bool _open = false, _failed = false;  // a transaction, and whether a part of it went wrong
};
