// links: tb_engine_models
// seeds: data/assets/models/*/*.jpg data/assets/ui/icons/hud/*.png
#include "engine/models/model.h"

extern "C" int LLVMFuzzerTestOneInput(const char* data, size_t size) {
    std::string error;
    const auto image = read_image({data, size}, error);
    // An accepted picture needs four bytes for each pixel. size_t comes first so that the product
    // is not computed in int.
    if (image && image->rgba.size() != size_t(image->width) * image->height * 4) __builtin_trap();
    return 0;
}
