/*
 * Reads and writes whole files, handles folders, and settles where user files and data lie.
 * write_file fills a temporary file and renames it over the target; the first write into a folder
 * also clears out stale temporaries. Successful writes, removals and renames of files end in
 * keep_user_files, which does something only in the browser build. The user and data folders are
 * found at first use and then kept, unless a setter names them; both end in "/", so names can be
 * appended directly.
 */
#include "base/files.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>
#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <ctime>
#include <mutex>
#include <random>
#include <set>

#ifdef __EMSCRIPTEN__
#include <emscripten.h>
#endif

std::optional<std::string> read_file(const std::string& path, size_t most_bytes) {
    std::FILE* file = std::fopen(path.c_str(), "rb");
    if (!file) return {};
    std::string content;
    struct stat info {};
    // The size is checked before memory is taken for it. A missing, too large or shortened file
    // gives no value, while an empty one gives an empty string.
    bool ok = fstat(fileno(file), &info) == 0 && S_ISREG(info.st_mode) && static_cast<size_t>(info.st_size) <= most_bytes;
    if (ok) {
        content.resize(info.st_size);
        ok = std::fread(content.data(), 1, content.size(), file) == content.size();
    }
    std::fclose(file);
    if (!ok) return {};
    return content;
}

namespace {

constexpr std::string_view UNFINISHED = ".new";
constexpr size_t MARK_SIZE = 9;  // "." and eight digits

// What writers left that were killed: whatever is unfinished after an hour.
void remove_unfinished(const std::string& folder) {
    static std::mutex lock;
    static std::set<std::string> done;  // once for each folder
    const std::lock_guard hold(lock);
    if (!done.insert(folder).second) return;
    for (const std::string& name : list_folder(folder)) {
        // For "save.json.0012ab9f.new", 22 characters, end is 9, the dot of the mark, and the next
        // character that is no hex digit must be at 18. The min keeps short names from wrapping
        // below 0.
        const size_t end = name.size() - std::min(name.size(), UNFINISHED.size() + MARK_SIZE);
        if (!name.ends_with(UNFINISHED) || name[end] != '.' || name.find_first_not_of("0123456789abcdef", end + 1) != end + MARK_SIZE)
            continue;
        const std::string path = folder + name;
        // File times are in nanoseconds. The hour spares the temporary files of writers still at
        // work.
        if (std::time(nullptr) - file_time(path) / 1000000000 > 3600) ::unlink(path.c_str());
    }
}

}  // namespace

FileResult write_file(const std::string& path, std::string_view content, bool secret) {
    remove_unfinished(path.substr(0, path.rfind('/') + 1));
    // Two programs may write the same file at once: each has a temporary one of its own.
    std::string temporary;
    int file = -1;
    do {
        char mark[MARK_SIZE + 1];
        std::snprintf(mark, sizeof mark, ".%08x", std::random_device()());
        temporary = path + mark + std::string(UNFINISHED);
        // O_EXCL fails when the name is taken, and the loop then draws another mark. The mode is
        // given at creation, so a secret file is narrow from its first byte.
        file = ::open(temporary.c_str(), O_WRONLY | O_CREAT | O_EXCL, secret ? 0600 : 0644);
    } while (file < 0 && errno == EEXIST);
    auto failed = [&](const char* deed) {
        // The text is made first, because close and unlink may change errno.
        FileResult result{std::string(deed) + " " + path + ": " + std::strerror(errno)};
        if (file >= 0) ::close(file);
        ::unlink(temporary.c_str());
        return result;
    };
    if (file < 0) return failed("cannot create");
    while (!content.empty()) {
        const ssize_t written = ::write(file, content.data(), content.size());
        if (written < 0 && errno == EINTR) continue;
        if (written <= 0) return failed("cannot write");
        content.remove_prefix(written);
    }
    // The content must be flushed before the rename, or a crash could leave the final name on an
    // incomplete file. EINVAL means that this kind of file cannot be flushed.
    if (::fsync(file) != 0 && errno != EINVAL) return failed("cannot flush");
    ::close(file);
    // Within one folder the rename replaces the target in one step, so readers see the old content
    // or the new. failed() is not used here: it would close the descriptor a second time.
    if (::rename(temporary.c_str(), path.c_str()) != 0) {
        FileResult result{"cannot rename " + temporary + ": " + std::strerror(errno)};
        ::unlink(temporary.c_str());
        return result;
    }
    keep_user_files();
    return {};
}

// Cuts by bytes, so the text may begin in the middle of a line: of 100 bytes with a bound of 30,
// it starts at 70.
std::string read_tail(const std::string& path, size_t most_bytes) {
    std::FILE* file = std::fopen(path.c_str(), "rb");
    if (!file) return {};
    std::fseek(file, 0, SEEK_END);
    const long size = std::ftell(file);
    const long take = std::min<long>(size, static_cast<long>(most_bytes));
    std::string text(take > 0 ? take : 0, 0);
    std::fseek(file, size - take, SEEK_SET);
    text.resize(std::fread(text.data(), 1, text.size(), file));
    std::fclose(file);
    return text;
}

bool file_exists(const std::string& path) {
    struct stat info {};
    return ::stat(path.c_str(), &info) == 0 && S_ISREG(info.st_mode);
}
bool folder_exists(const std::string& path) {
    struct stat info {};
    return ::stat(path.c_str(), &info) == 0 && S_ISDIR(info.st_mode);
}
int64_t file_size(const std::string& path) {
    struct stat info {};
    return ::stat(path.c_str(), &info) == 0 ? info.st_size : -1;
}
int64_t file_time(const std::string& path) {
    struct stat info {};
    if (::stat(path.c_str(), &info) != 0) return 0;
    return info.st_mtim.tv_sec * 1000000000ll + info.st_mtim.tv_nsec;
}

bool make_folders(const std::string& path) {
    // "/a/b" makes "/a", then "/a/b"; the search starts at 1 to skip the leading slash. EEXIST may
    // also come from a plain file, so the end checks for a folder.
    for (size_t end = path.find('/', 1);; end = path.find('/', end + 1)) {
        const std::string part = path.substr(0, end);
        if (!part.empty() && ::mkdir(part.c_str(), 0755) != 0 && errno != EEXIST) return false;
        if (end == std::string::npos) return folder_exists(path);
    }
}

bool remove_file(const std::string& path) {
    const bool gone = ::unlink(path.c_str()) == 0;
    if (gone) keep_user_files();
    return gone;
}

bool remove_folder(const std::string& path) {
    for (const std::string& name : list_folder(path)) {
        const std::string inner = path + "/" + name;
        struct stat info {};
        // lstat does not follow links, so a link to a folder is itself removed and its target left
        // alone.
        if (::lstat(inner.c_str(), &info) == 0 && S_ISDIR(info.st_mode)) remove_folder(inner);
        else ::unlink(inner.c_str());
    }
    return ::rmdir(path.c_str()) == 0;
}

bool rename_file(const std::string& from, const std::string& to) {
    const bool done = ::rename(from.c_str(), to.c_str()) == 0;
    if (done) keep_user_files();
    return done;
}

std::vector<std::string> list_folder(const std::string& path) {
    std::vector<std::string> names;
    if (DIR* folder = ::opendir(path.empty() ? "." : path.c_str())) {
        while (const dirent* entry = ::readdir(folder)) {
            const std::string name = entry->d_name;
            if (name != "." && name != "..") names.push_back(name);
        }
        ::closedir(folder);
    }
    // readdir promises no order. A folder that cannot be opened gives the same empty list as an
    // empty one.
    std::sort(names.begin(), names.end());
    return names;
}

bool plain_file_name(std::string_view name) {
    if (name.empty() || name == "." || name.find("..") != std::string_view::npos || name.size() > 200) return false;
    // Bytes above 127, as in UTF-8, would be negative as signed char and count as control
    // characters.
    return std::none_of(name.begin(), name.end(), [](unsigned char c) { return c == '/' || c == '\\' || c == ':' || c < 32; });
}

namespace {

std::string& user_folder_setting() {
    static std::string folder;
    return folder;
}

std::string find_user_folder() {
#ifdef __EMSCRIPTEN__
    return "/user/";
#else
    if (const char* set = std::getenv("TILLBROOK_USER_FOLDER"); set && *set) return std::string(set) + "/";
    const char* home = std::getenv("HOME");
    const std::string root = home && *home ? home : "/tmp";
#ifdef __APPLE__
    return root + "/Library/Application Support/Tillbrook/";
#else
    if (const char* data = std::getenv("XDG_DATA_HOME"); data && *data) return std::string(data) + "/tillbrook/";
    return root + "/.local/share/tillbrook/";
#endif
#endif
}

}  // namespace

const std::string& user_folder() {
    std::string& folder = user_folder_setting();
    // set_user_folder fills the very string that folder refers to.
    if (folder.empty()) set_user_folder(find_user_folder());
    return folder;
}

void set_user_folder(std::string path) {
    if (path.empty() || path.back() != '/') path += '/';
    make_folders(path.substr(0, path.size() - 1));
    user_folder_setting() = std::move(path);
}

std::string program_folder() {
#ifdef __linux__
    char path[4096];
    // readlink writes no closing 0, hence the spare byte here and the 0 set below.
    const ssize_t length = ::readlink("/proc/self/exe", path, sizeof path - 1);
    if (length > 0) {
        path[length] = 0;
        if (char* slash = std::strrchr(path, '/')) slash[1] = 0;
        return path;
    }
#endif
    return "./";
}

namespace {

std::string& data_folder_setting() {
    static std::string folder;
    return folder;
}

}  // namespace

const std::string& data_folder() {
    std::string& folder = data_folder_setting();
    if (folder.empty()) {
        // Stays when neither place exists next to or above the program; the path then counts from
        // the working directory.
        folder = "data/";
        for (const char* place : {"data/", "../data/"})
            if (folder_exists(program_folder() + place)) {
                folder = program_folder() + place;
                break;
            }
    }
    return folder;
}

void set_data_folder(std::string path) {
    if (path.empty() || path.back() != '/') path += '/';
    data_folder_setting() = std::move(path);
}

void keep_user_files() {
#ifdef __EMSCRIPTEN__
    // The page gathers several calls into one flush.
    EM_ASM({
        if (globalThis.tbKeepFiles) globalThis.tbKeepFiles();
    });
#endif
}
