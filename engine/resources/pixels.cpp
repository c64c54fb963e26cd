#include "engine/resources/pixels.h"

#include "engine/resources/packaged.h"

namespace {

// What a picture was made with goes along with it as its deleter.
struct Origin {
    std::shared_ptr<Image> image;
    std::string path;
    void operator()(const Image*) { image = nullptr; }
};

}  // namespace

std::shared_ptr<const Image> with_pixels_to_go(std::shared_ptr<Image> image, std::string path) {
    const Image* shown = image.get();
    return {shown, Origin{std::move(image), std::move(path)}};
}

void let_pixels_go(const std::shared_ptr<const Image>& image) {
    if (const Origin* origin = std::get_deleter<Origin>(image)) std::vector<uint8_t>().swap(origin->image->rgba);
}

void bring_pixels_back(const std::shared_ptr<const Image>& image) {
    const Origin* origin = std::get_deleter<Origin>(image);
    if (!origin || !image->rgba.empty() || origin->path.empty()) return;
    std::string error;
    const auto again = read_image(packaged().read(origin->path).value_or(""), error);
    // Where a file is gone or another one by now, nothing is seen.
    if (again && again->width == image->width && again->height == image->height) origin->image->rgba = std::move(again->rgba);
    else origin->image->rgba.resize(size_t(image->width) * image->height * 4);
}
