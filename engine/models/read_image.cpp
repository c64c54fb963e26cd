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

std::shared_ptr<Image> read_image(std::string_view bytes, std::string& error) {
    int width = 0, height = 0, channels = 0;
    const auto* from = reinterpret_cast<const stbi_uc*>(bytes.data());
    stbi_uc* pixels = bytes.size() > (size_t(1) << 30) ? nullptr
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
