#include "engine/models/model.h"

#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_STATIC
#define STBI_NO_STDIO
#define STBI_ONLY_PNG
#define STBI_ONLY_JPEG
#define STBI_MAX_DIMENSIONS 8192
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-function"
#include <stb/stb_image.h>
#pragma GCC diagnostic pop

// The decoder trusts a JPEG's code tables to have at most 256 entries; a damaged file may claim more. So the tables are
// looked for just as the decoder does it, from where it sees the picture begin.
static bool sound_code_tables(std::string_view bytes) {
    const auto byte = [&](size_t at) { return at < bytes.size() ? static_cast<uint8_t>(bytes[at]) : 0; };
    const auto sound_tables = [&](size_t at) {
        const size_t end = at + byte(at) * 256 + byte(at + 1);
        for (size_t table = at + 2; table < end;) {
            size_t entries = 0;
            for (size_t i = 1; i <= 16; ++i) entries += byte(table + i);
            if (entries > 256) return false;
            table += 17 + entries;
        }
        return true;
    };
    constexpr int PICTURE = 0xD8, TABLES = 0xC4, SCAN = 0xDA;
    bool begun = false;
    for (size_t at = 0; at < bytes.size();) {
        if (byte(at) != 0xFF) {
            if (!begun) return true;  // no JPEG
            ++at;
            continue;
        }
        while (byte(at) == 0xFF) ++at;
        const int marker = byte(at++);
        if (!begun && marker != PICTURE) return true;
        if (marker == TABLES && !sound_tables(at)) return false;
        if (marker == SCAN) {  // from here on all that looks like a table may be taken for one
            while ((at = bytes.find("\xFF\xC4", at)) != bytes.npos)
                if (!sound_tables(at += 2)) return false;
            return true;
        }
        if (begun) at += byte(at) * 256 + byte(at + 1);
        begun = true;
    }
    return true;
}

std::shared_ptr<Image> read_image(std::string_view bytes, std::string& error) {
    if (bytes.empty() || !sound_code_tables(bytes)) {
        error = bytes.empty() ? "empty" : "damaged code tables";
        return nullptr;
    }
    int width = 0, height = 0, channels = 0;
    const auto* from = reinterpret_cast<const stbi_uc*>(bytes.data());
    stbi_uc* pixels = bytes.size() > (size_t(1) << 30)
        ? nullptr
        : stbi_load_from_memory(from, static_cast<int>(bytes.size()), &width, &height, &channels, 4);
    if (!pixels) {
        error = stbi_failure_reason() ? stbi_failure_reason() : "too large";
        return nullptr;
    }
    auto image = std::make_shared<Image>();
    image->width = width;
    image->height = height;
    image->rgba.assign(pixels, pixels + size_t(width) * height * 4);
    stbi_image_free(pixels);
    return image;
}
