/*
 * Encodes four-channel pictures as PNG or JPEG in memory, collecting the encoder's output in a
 * string.
 */
#include "engine/models/model.h"

#define STB_IMAGE_WRITE_IMPLEMENTATION
#define STB_IMAGE_WRITE_STATIC
#define STBI_WRITE_NO_STDIO
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-function"
#pragma GCC diagnostic ignored "-Wmissing-field-initializers"
#include <stb/stb_image_write.h>
#pragma GCC diagnostic pop

// The encoder may deliver its output in several pieces, so each is added to the end of the string
// behind `to`.
static void append(void* to, void* data, int size) {
    static_cast<std::string*>(to)->append(static_cast<char*>(data), static_cast<size_t>(size));
}

std::string png_bytes(const Image& image) {
    std::string bytes;
    stbi_write_png_to_func(append, &bytes, image.width, image.height, 4, image.rgba.data(), image.width * 4);
    return bytes;
}

std::string jpg_bytes(const Image& image, int quality) {
    std::string bytes;
    // JPEG has no alpha; the encoder ignores the fourth channel.
    stbi_write_jpg_to_func(append, &bytes, image.width, image.height, 4, image.rgba.data(), quality);
    return bytes;
}
