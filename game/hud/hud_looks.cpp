/*
 * Builders that hang a label, an icon or a backdrop picture under a given parent and give it the
 * HUD's scaled look.
 */
#include "game/hud/hud_looks.h"

namespace hud {

Label* add_text(Node& parent, float size, const Color& color, Text text) {
    auto* label = UIT::apply_hud_label(parent.add<Label>(std::move(text)), false, size);
    label->set_text_color(color);
    label->set_outline(UIT::black(0.7f), UIT::hud_px(2));
    return label;
}

Picture* add_icon(Node& parent, float size, ImagePtr image) {
    auto* icon = parent.add<Picture>(std::move(image));
    const float side = UIT::hud_px(size);
    icon->set_min_size({side, side});
    icon->set_align(Align::center, Align::center);
    return icon;
}

// Adds nothing when the texture is missing, and the result tells the caller so; otherwise the
// picture stretches over the whole parent.
bool add_frame(Control& parent, const char* file_name) {
    ImagePtr image = UIT::chrome_texture(file_name);
    if (!image) return false;
    parent.add<Picture>(std::move(image), PictureFit::stretch, "Background")->fill_parent();
    return true;
}

}  // namespace hud
