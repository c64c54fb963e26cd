/*
 * Packs and unpacks in memory through zlib and zstd. The zlib unpackers share one loop and differ
 * in the window argument, which tells zlib to expect a gzip header, a zlib header or none.
 * Unpacking that fails returns false and may leave partial output behind.
 */
#include "base/compress.h"

#include <zlib.h>
#include <zstd.h>
#include <algorithm>

namespace {

bool inflate(std::string_view packed, std::string& out, size_t most_bytes, int window) {
    z_stream stream{};
    if (inflateInit2(&stream, window) != Z_OK) return false;
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(packed.data()));
    stream.avail_in = static_cast<uInt>(packed.size());
    out.clear();
    int state = Z_OK;
    size_t done = 0;
    while (state == Z_OK) {
        if (done == out.size()) {
            if (done >= most_bytes) break;
            // Doubles the room up to the bound: 100 packed bytes start with 4096, 10000 start with
            // 40000. Output that fills the bound before the stream ends leaves the state at Z_OK,
            // so the result is false.
            out.resize(std::min(most_bytes, std::max<size_t>(out.size() * 2, std::max<size_t>(4096, packed.size() * 4))));
        }
        stream.next_out = reinterpret_cast<Bytef*>(out.data() + done);
        stream.avail_out = static_cast<uInt>(out.size() - done);
        const uInt before = stream.avail_out;
        state = ::inflate(&stream, Z_NO_FLUSH);
        done += before - stream.avail_out;
        // No progress and no input left: the stream is cut short. Without this break the loop
        // would never end.
        if (state == Z_BUF_ERROR && stream.avail_in == 0) break;
        if (state == Z_BUF_ERROR) state = Z_OK;
    }
    inflateEnd(&stream);
    out.resize(done);
    return state == Z_STREAM_END;
}

}  // namespace

bool gunzip(std::string_view packed, std::string& out, size_t most_bytes) { return inflate(packed, out, most_bytes, 15 + 16); }
bool inflate_zlib(std::string_view packed, std::string& out, size_t most_bytes) { return inflate(packed, out, most_bytes, 15); }

std::string gzip(std::string_view plain) {
    z_stream stream{};
    if (deflateInit2(&stream, 6, Z_DEFLATED, 15 + 16, 8, Z_DEFAULT_STRATEGY) != Z_OK) return {};
    std::string out(deflateBound(&stream, plain.size()) + 32, 0);
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(plain.data()));
    stream.avail_in = static_cast<uInt>(plain.size());
    stream.next_out = reinterpret_cast<Bytef*>(out.data());
    stream.avail_out = static_cast<uInt>(out.size());
    // deflateBound gave room for the whole result, so one call with Z_FINISH completes the stream.
    deflate(&stream, Z_FINISH);
    out.resize(stream.total_out);
    deflateEnd(&stream);
    return out;
}

bool zstd_unpack(std::string_view packed, std::string& out, size_t most_bytes) {
    const auto size = ZSTD_getFrameContentSize(packed.data(), packed.size());
    // The size that the frame claims is checked before out grows to it; a frame that states none
    // is refused.
    if (size == ZSTD_CONTENTSIZE_ERROR || size == ZSTD_CONTENTSIZE_UNKNOWN || size > most_bytes) return false;
    out.resize(size);
    const size_t got = ZSTD_decompress(out.data(), out.size(), packed.data(), packed.size());
    return !ZSTD_isError(got) && got == size;
}

std::string zstd_pack(std::string_view plain, int level) {
    std::string out(ZSTD_compressBound(plain.size()), 0);
    const size_t size = ZSTD_compress(out.data(), out.size(), plain.data(), plain.size(), level);
    if (ZSTD_isError(size)) return {};
    out.resize(size);
    return out;
}

bool inflate_raw(std::string_view packed, std::string& out, size_t plain_bytes) {
    // The spare byte exposes a stream longer than promised. It also lets an empty one run: with a
    // bound of 0 the loop would stop before its first call.
    return inflate(packed, out, plain_bytes + 1, -15) && out.size() == plain_bytes;
}
