// A zip archive of uncompressed files, without checksums: the game asks for none.
#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

// Each file is written once as header, name and content, while its directory entry grows in a
// second string that follows all files. Sizes and offsets must fit into 32 bits, names and the
// number of files into 16.
inline std::string zip(const std::vector<std::pair<std::string, std::string>>& files) {
    const auto put16 = [](std::string& s, uint32_t v) {
        // The casts keep the lowest byte, so 0x1234 is written as 0x34, 0x12.
        s += static_cast<char>(v);
        s += static_cast<char>(v >> 8);
    };
    const auto put32 = [&](std::string& s, uint32_t v) {
        put16(s, v & 0xFFFF);
        put16(s, v >> 16);
    };
    std::string out, directory;
    for (const auto& [name, content] : files) {
        const auto offset = static_cast<uint32_t>(out.size()), size = static_cast<uint32_t>(content.size());
        const auto length = static_cast<uint32_t>(name.size());
        // Both kinds of header share this run of fields. The size stands twice because stored and
        // unpacked size are equal.
        const auto common = [&](std::string& s) {
            put16(s, 20);
            put16(s, 0);
            put16(s, 0);
            put32(s, 0);
            put32(s, 0);
            put32(s, size);
            put32(s, size);
            put16(s, length);
            put16(s, 0);
        };
        put32(out, 0x04034b50);
        common(out);
        out += name + content;
        put32(directory, 0x02014b50);
        put16(directory, 20);
        common(directory);
        put16(directory, 0);
        put16(directory, 0);
        put16(directory, 0);
        put32(directory, 0);
        // Where this file's own header begins, taken before anything of it was written.
        put32(directory, offset);
        directory += name;
    }
    // This must be read before the directory is appended, as it is the directory's own offset.
    const auto start = static_cast<uint32_t>(out.size()), count = static_cast<uint32_t>(files.size());
    out += directory;
    put32(out, 0x06054b50);
    put16(out, 0);
    put16(out, 0);
    put16(out, count);
    put16(out, count);
    put32(out, static_cast<uint32_t>(directory.size()));
    put32(out, start);
    put16(out, 0);
    return out;
}
