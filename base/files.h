// Files of the computer, and the player's own folder in it. Packaged data is read through engine/resources.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// "" when all went well, else what went wrong, for a log line or a player.
struct [[nodiscard]] FileResult {
    std::string error;
    explicit operator bool() const { return error.empty(); }
};

std::optional<std::string> read_file(const std::string& path, size_t most_bytes = size_t(1) << 30);
// Whole or not at all: written under a temporary name, flushed to the disk and renamed.
// With `secret` only the owner may read it.
FileResult write_file(const std::string& path, std::string_view content, bool secret = false);
// The last characters of a file; "" when it cannot be read.
std::string read_tail(const std::string& path, size_t most_bytes);

bool file_exists(const std::string& path);
bool folder_exists(const std::string& path);
int64_t file_size(const std::string& path);  // -1 when missing
int64_t file_time(const std::string& path);  // of its last change, ns; 0 when missing
bool make_folders(const std::string& path);
bool remove_file(const std::string& path);
bool remove_folder(const std::string& path);  // with all that is in it
bool rename_file(const std::string& from, const std::string& to);
std::vector<std::string> list_folder(const std::string& path);  // names, sorted

// A name that is one plain file: not empty, no separator, no "..", no control character.
bool plain_file_name(std::string_view name);

// The folder of this player's settings, logs and caches, ending with "/". Made when first asked for.
const std::string& user_folder();
void set_user_folder(std::string path);  // before anything is read; tests and driven runs
inline std::string user_path(std::string_view name) { return user_folder() + std::string(name); }
std::string program_folder();  // where the program itself lies, ending with "/"
// Where the packaged data lies on disk, ending with "/": the folder "data" beside the program, above it, or here.
const std::string& data_folder();
void set_data_folder(std::string path);
inline std::string data_path(std::string_view name) { return data_folder() + std::string(name); }

// In the browser, what was written is made to last; elsewhere it already does.
void keep_user_files();
