// The browser's build has no zlib and no zstd: stb's small unpacker serves for archives and ground. What the game packs
// for itself, its cache, is kept as it is: the browser's storage packs on its own.
#include "base/compress.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

#pragma clang diagnostic push
#pragma clang diagnostic ignored "-Wunused-function"
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_STATIC
#define STBI_ONLY_PNG
#define STBI_NO_STDIO
#include <stb/stb_image.h>
#pragma clang diagnostic pop

namespace {

constexpr std::string_view PLAIN = "plain:";
constexpr size_t GZIP_HEAD = 10, GZIP_TAIL = 8;

// Grows as needed, but never past the bound. Stb looks a little further than the stream goes, which only one with its
// header and check sum around it has room for.
bool inflate(std::string_view packed, std::string& out, size_t most_bytes, size_t likely, bool has_header) {
    if (packed.empty() || packed.size() > INT32_MAX - 8) return false;
    std::string padded;
    if (!has_header) packed = padded = std::string(packed) + std::string(4, '\0');
    const int size = static_cast<int>(packed.size());
    for (size_t room = std::min(most_bytes, std::max<size_t>(likely, 4096));; room = std::min(most_bytes, room * 2)) {
        out.resize(room);
        const int got = has_header ? stbi_zlib_decode_buffer(out.data(), static_cast<int>(room), packed.data(), size)
                                   : stbi_zlib_decode_noheader_buffer(out.data(), static_cast<int>(room), packed.data(), size);
        if (got >= 0) return out.resize(static_cast<size_t>(got)), true;
        const char* reason = stbi_failure_reason();
        if (room == most_bytes || !reason || std::strcmp(reason, "output buffer limit") != 0) return out.clear(), false;
    }
}

}  // namespace

bool inflate_zlib(std::string_view packed, std::string& out, size_t most_bytes) {
    return inflate(packed, out, most_bytes, most_bytes < (size_t(1) << 20) ? most_bytes : packed.size() * 4, true);
}

bool inflate_raw(std::string_view packed, std::string& out, size_t plain_bytes) {
    return inflate(packed, out, plain_bytes, plain_bytes, false) && out.size() == plain_bytes;
}

// Only with the plain header that servers write; the page itself asks for no packed frames.
bool gunzip(std::string_view packed, std::string& out, size_t most_bytes) {
    if (packed.size() < GZIP_HEAD + GZIP_TAIL || packed[0] != '\x1F' || packed[1] != '\x8B' || packed[2] != 8 || packed[3] != 0)
        return false;
    packed = packed.substr(GZIP_HEAD, packed.size() - GZIP_HEAD - GZIP_TAIL);
    return inflate(packed, out, most_bytes, packed.size() * 4, false);
}

std::string zstd_pack(std::string_view plain, int) { return std::string(PLAIN) + std::string(plain); }

bool zstd_unpack(std::string_view packed, std::string& out, size_t most_bytes) {
    if (!packed.starts_with(PLAIN) || packed.size() - PLAIN.size() > most_bytes) return false;
    out = packed.substr(PLAIN.size());
    return true;
}
