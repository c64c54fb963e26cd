// links: tb_engine_audio ogg
// seeds: data/assets/audio/ui/*.ogg data/assets/audio/*.mp3
#include "engine/audio/sound.h"

#include <ogg/ogg.h>

// A page with a wrong checksum goes no further, so all get right ones.
static void seal_pages(std::string& bytes) {
    // The fixed part of an Ogg page header. Its last byte tells how many segment sizes follow.
    constexpr size_t HEADER = 27;
    for (size_t at = bytes.find("OggS"); at != std::string::npos && at + HEADER <= bytes.size(); at = bytes.find("OggS", at + 4)) {
        const size_t parts = static_cast<uint8_t>(bytes[at + HEADER - 1]);
        if (at + HEADER + parts > bytes.size()) return;
        size_t length = 0;
        // The body is as long as its segment sizes together: 255 and 10 make 265. The cast keeps
        // bytes above 127 from turning negative.
        for (size_t i = 0; i < parts; ++i) length += static_cast<uint8_t>(bytes[at + HEADER + i]);
        // A page that runs past the end is left as it is.
        if (at + HEADER + parts + length > bytes.size()) return;
        auto* page = reinterpret_cast<unsigned char*>(&bytes[at]);
        ogg_page whole{page, static_cast<long>(HEADER + parts), page + HEADER + parts, static_cast<long>(length)};
        ogg_page_checksum_set(&whole);
    }
}

extern "C" int LLVMFuzzerTestOneInput(const char* data, size_t size) {
    // The checksums are written in place, which needs a copy because the input is const.
    std::string bytes(data, size), error;
    seal_pages(bytes);
    ResourceKind<Sound>::read(bytes, "fuzz", error);
    return 0;
}
