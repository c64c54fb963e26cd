// gzip and zstd in one call, with a bound on what comes out: small files can claim to be huge.
#pragma once

#include <string>
#include <string_view>

bool gunzip(std::string_view packed, std::string& out, size_t most_bytes);
std::string gzip(std::string_view plain);
bool inflate_zlib(std::string_view packed, std::string& out, size_t most_bytes);
bool zstd_unpack(std::string_view packed, std::string& out, size_t most_bytes);
std::string zstd_pack(std::string_view plain, int level = 1);
// A raw deflate stream whose plain size is known, as in zip archives.
bool inflate_raw(std::string_view packed, std::string& out, size_t plain_bytes);
