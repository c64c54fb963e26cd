/*
 * Finds files in the data folder first and then in the mounted zip archives, in the order they
 * were mounted. mount() keeps only the directory of an archive, and read() opens the archive again
 * for the file it wants and unpacks it. The list of archives is the shared state: archives()
 * copies it under the lock, and readers go through their copy without it. An Archive is not
 * changed once it is in the list.
 */
#include "engine/resources/packaged.h"

#include "base/compress.h"
#include "base/files.h"
#include "base/log.h"
#include "engine/resources/load.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <mutex>
#include <set>
#include <unordered_map>

struct PackagedLock {
    std::mutex mutex;
};

struct PackagedData::Archive {
    struct Entry {
        uint32_t offset, packed, plain;
        uint16_t method;
    };
    std::string path;
    std::unordered_map<std::string, Entry> entries;
};

namespace {

constexpr size_t LARGEST_FILE = 512u << 20;

// char may be signed, so without the casts a byte from 0x80 up would turn negative and spoil the
// sum. The bytes 34 12 give 0x1234.
uint16_t u16(const char* p) { return static_cast<uint8_t>(p[0]) | static_cast<uint8_t>(p[1]) << 8; }
uint32_t u32(const char* p) { return u16(p) | static_cast<uint32_t>(u16(p + 2)) << 16; }

// A name inside the tree and nowhere else.
bool safe_path(std::string_view path) {
    if (path.empty() || path.front() == '/' || path.find('\\') != std::string_view::npos || path.find('\0') != std::string_view::npos)
        return false;
    while (!path.empty()) {
        const size_t slash = path.find('/');
        const std::string_view part = path.substr(0, slash);
        if (part == ".." || part == "." || part.empty()) return false;
        path = slash == std::string_view::npos ? std::string_view() : path.substr(slash + 1);
    }
    return true;
}

std::optional<std::string> read_range(const std::string& path, uint64_t offset, size_t size) {
    std::FILE* file = std::fopen(path.c_str(), "rb");
    if (!file) return {};
    // The whole size is allocated before reading, so callers bound it first; a short read counts
    // as a failure.
    std::string bytes(size, 0);
    const bool ok = std::fseek(file, static_cast<long>(offset), SEEK_SET) == 0 && std::fread(bytes.data(), 1, size, file) == size;
    std::fclose(file);
    if (!ok) return {};
    return bytes;
}

}  // namespace

PackagedData::PackagedData() : _lock(std::make_unique<PackagedLock>()) {}
// Defined here because unique_ptr needs the complete PackagedLock to delete it, and the header
// only declares it.
PackagedData::~PackagedData() = default;

std::vector<std::shared_ptr<const PackagedData::Archive>> PackagedData::archives() const {
    std::lock_guard hold(_lock->mutex);
    return _archives;
}

bool PackagedData::exists(const std::string& path) const {
    if (!safe_path(path)) return false;
    if (file_exists(data_path(path))) return true;
    for (const auto& archive : archives())
        if (archive->entries.contains(path)) return true;
    return false;
}

std::optional<std::string> PackagedData::read(const std::string& path) const {
    if (!safe_path(path)) return {};
    // A file in the folder decides the result even when reading it fails; archives are not asked
    // then.
    if (file_exists(data_path(path))) return read_file(data_path(path), LARGEST_FILE);
    for (const auto& archive : archives()) {
        const auto found = archive->entries.find(path);
        if (found == archive->entries.end()) continue;
        const Archive::Entry& entry = found->second;
        // The local header repeats the name, and its extra field may have another length than the directory's.
        const auto header = read_range(archive->path, entry.offset, 30);
        if (!header || u32(header->data()) != 0x04034b50) return {};
        // The data follows the 30 fixed bytes, the name and the extra field: offset 1000 with
        // lengths 20 and 28 gives 1078. 30ull makes the sum 64 bits wide, so it cannot wrap near 4
        // GiB.
        auto packed = read_range(archive->path, entry.offset + 30ull + u16(header->data() + 26) + u16(header->data() + 28), entry.packed);
        if (!packed || entry.method == 0) return packed;
        std::string plain;
        if (!inflate_raw(*packed, plain, entry.plain)) return {};
        return plain;
    }
    return {};
}

std::vector<std::string> PackagedData::list(const std::string& folder) const {
    std::set<std::string> names;
    if (!folder.empty() && !safe_path(folder)) return {};
    for (std::string& name : list_folder(data_path(folder))) names.insert(std::move(name));
    const std::string start = folder.empty() ? "" : folder + "/";
    // For the folder "assets", the path "assets/ui/a.png" has its next slash at 9, and 9 - 7 = 2
    // letters give "ui". The set merges the many files that give the same folder.
    for (const auto& archive : archives())
        for (const auto& [path, entry] : archive->entries)
            if (path.starts_with(start)) names.insert(path.substr(start.size(), path.find('/', start.size()) - start.size()));
    return {names.begin(), names.end()};
}

bool PackagedData::mounted(const std::string& path) const {
    for (const auto& archive : archives())
        if (archive->path == path) return true;
    return false;
}

std::string PackagedData::mount(const std::string& path) {
    if (mounted(path)) return {};
    const int64_t size = file_size(path);
    if (size < 22) return "missing or empty";
    // The end record has 22 bytes and a comment of up to 65535 after it, 65557 together, so this
    // tail is long enough to hold it.
    const std::string tail = read_tail(path, 66000);
    const size_t end = tail.rfind("PK\x05\x06");
    if (end == std::string::npos || end + 22 > tail.size()) return "not an archive";
    const uint16_t count = u16(&tail[end + 10]);
    const uint32_t length = u32(&tail[end + 12]), start = u32(&tail[end + 16]);
    // Added in 64 bits, as two 32-bit values could wrap and pass the check.
    if (static_cast<int64_t>(start) + length > size) return "its list of files is cut off";
    const auto directory = read_range(path, start, length);
    if (!directory) return "cannot be read";

    auto archive = std::make_shared<Archive>();
    archive->path = path;
    const char* p = directory->data();
    const char* last = p + directory->size();
    for (int i = 0; i < count; ++i) {
        // The fixed 46 bytes must be there before the lengths in them are read; the next check
        // covers the name, extra field and comment.
        if (last - p < 46 || u32(p) != 0x02014b50) return "its list of files is damaged";
        const size_t name_length = u16(p + 28), skip = 46 + name_length + u16(p + 30) + u16(p + 32);
        if (static_cast<size_t>(last - p) < skip) return "its list of files is damaged";
        const std::string name(p + 46, name_length);
        const Archive::Entry entry{u32(p + 42), u32(p + 20), u32(p + 24), u16(p + 10)};
        p += skip;
        if (name.ends_with('/')) continue;
        // One such name refuses the whole archive, which is not in _archives yet, so nothing of it
        // stays.
        if (!safe_path(name)) return "it holds a file outside the tree: refused";
        if ((entry.method != 0 && entry.method != 8) || entry.plain > LARGEST_FILE || entry.packed > size)
            return name + " cannot be unpacked";
        archive->entries.emplace(name, entry);
    }
    std::vector<std::string> fresh;
    // This has to come before the archive joins the list, or exists() would find each name in it
    // and nothing would be fresh. exists() takes the lock itself, so it is not held here.
    for (const auto& [name, entry] : archive->entries)
        if (!exists(name)) fresh.push_back(name);
    {
        std::lock_guard hold(_lock->mutex);
        _archives.push_back(std::move(archive));
    }
    forget_stand_ins(fresh);
    return {};
}

PackagedData& packaged() {
    static PackagedData data;
    return data;
}
