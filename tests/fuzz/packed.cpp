// links: tb_base
// seeds: tests/fuzz/seeds/*
#include "base/compress.h"
#include "base/text.h"

// What comes packed, and tables of texts.
extern "C" int LLVMFuzzerTestOneInput(const char* data, size_t size) {
    constexpr size_t MOST = 1 << 20;
    const std::string_view bytes(data, size);
    std::string out;
    for (const auto unpack : {&gunzip, &inflate_zlib, &zstd_unpack, &inflate_raw})
        if (unpack(bytes, out, MOST) && out.size() > MOST) __builtin_trap();
    if (gzip(bytes); !gunzip(gzip(bytes), out, MOST) || out != bytes) __builtin_trap();
    parse_csv(bytes);
    from_base64(bytes);
    return 0;
}
