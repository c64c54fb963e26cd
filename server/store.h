// What the server must not lose: texts by kind and key, in one SQLite file. Whoever answered a request has called
// commit before: after it the texts are on the disk, also when the process or the machine dies. Beside the file lies a
// copy, for the day on which the disk damages the file.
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
    // A damaged file is set aside, and the store goes on from the copy.
    static std::unique_ptr<Store> open(const std::string& folder, std::string& error);
    ~Store();
    Store(const Store&) = delete;

    using Visit = std::function<void(const std::string& key, const std::string& text)>;
    bool each(std::string_view kind, const Visit& visit);  // false: not all of them could be read

    // These belong to the next commit.
    void put(std::string_view kind, std::string_view key, std::string_view text);
    void remove(std::string_view kind, std::string_view key);
    // False when the disk refused. Nothing is written then, and everything since the last commit must be put again.
    bool commit();

    // Replaces the copy by one that holds what `fill` puts into it. It comes from memory, not from a file that may
    // have been damaged meanwhile.
    bool write_copy(const std::function<void(Store& copy)>& fill);
    std::string copied(std::string_view kind, std::string_view key) const;  // what the copy says; "" when it has none

private:
    enum class Use { town, copy };
    Store() = default;
    static std::unique_ptr<Store> open_file(const std::string& path, Use use, std::string& error, bool& damaged);
    static bool restore(const std::string& path, const std::string& copy, std::string& error);
    std::string trouble() const;  // "" when the file is sound
    bool run(sqlite3_stmt* statement);
    void begin();

    std::string _copy;  // its path; "" when the store lives in memory
    sqlite3* _db = nullptr;
    sqlite3_stmt *_put = nullptr, *_remove = nullptr, *_each = nullptr;
    bool _open = false, _failed = false;  // a transaction, and whether a part of it went wrong
};
