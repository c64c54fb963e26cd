/*
 * Draws the lobby's small images in code and puts together its check box and its modal. A shade
 * function gives the colour at each place of a square from -1 to 1, make_image() samples it pixel
 * by pixel, and cover() turns the distance to an edge into a soft border. The images are made
 * once, on first use, and then shared.
 */
#include "game/lobby/lobby_widgets.h"

#include <algorithm>

namespace {

constexpr int SIDE = 48;

template <class Shade>  // from a place, -1..1 on both axes, to a colour
ImagePtr make_image(Shade shade) {
    auto image = std::make_shared<Image>();
    image->width = image->height = SIDE;
    for (int y = 0; y < SIDE; ++y)
        for (int x = 0; x < SIDE; ++x) {
            // Samples the middle of the pixel: x = 0 gives 0.5 * 2 / 48 - 1 = -0.979, and x = 47
            // gives 0.979.
            const Color c = shade((Vec2(x, y) + 0.5f) * (2.0f / SIDE) - 1.0f);
            for (const float part : {c.r, c.g, c.b, c.a})
                image->rgba.push_back(static_cast<uint8_t>(std::lround(255 * clamp(part, 0.0f, 1.0f))));
        }
    return image;
}

// How much of a pixel lies within `distance` of something.
float cover(float distance) { return clamp(0.5f - distance * SIDE / 2, 0.0f, 1.0f); }

float to_line(Vec2 p, Vec2 a, Vec2 b) {
    // The clamp keeps the nearest point between a and b, which must differ or this divides by
    // zero.
    const float t = clamp(glm::dot(p - a, b - a) / glm::dot(b - a, b - a), 0.0f, 1.0f);
    return glm::length(p - a - t * (b - a));
}

ImagePtr check_mark(bool on) {
    return make_image([on](Vec2 p) {
        const Vec2 corner = glm::abs(p) - Vec2(0.56f);
        // Signed distance to a rounded square, negative inside: the middle gives -0.56 - 0.32 =
        // -0.88, so the edge lies 0.88 out.
        const float box = glm::length(glm::max(corner, Vec2(0))) + std::min(std::max(corner.x, corner.y), 0.0f) - 0.32f;
        // Adding 0.14 moves the edge inwards, which leaves a tan rim that wide.
        Color color = UIT::C_LOBBY_TAN.lerp(on ? UIT::C_LOBBY_TAN : Color(0.06f, 0.08f, 0.06f), cover(box + 0.14f));
        const float tick = std::min(to_line(p, {-0.42f, 0.02f}, {-0.1f, 0.34f}), to_line(p, {-0.1f, 0.34f}, {0.44f, -0.32f})) - 0.12f;
        if (on) color = color.lerp({0.1f, 0.08f, 0.06f}, cover(tick));
        return color.with_alpha(cover(box));
    });
}

}  // namespace

CheckBox* add_lobby_check(Node& parent, const char* name, const char* text, const Color& color, float size) {
    static const ImagePtr OFF = check_mark(false), ON = check_mark(true);
    auto* box = parent.add<CheckBox>(Text(text), name);
    box->set_marks(OFF, ON, UIT::px(size * 1.3f));
    box->set_font_size(static_cast<float>(UIT::pxi(size)));
    box->set_text_color(color);
    box->set_text_color(ControlState::hover, UIT::C_TEXT);
    return box;
}

ColumnBox* add_lobby_modal(GuiLayer& layer, float width) {
    auto* ground = layer.add<ColorRect>(Color(0.02f, 0.05f, 0.03f, 0.88f));
    ground->fill_parent();
    // Takes the presses beside the panel, so they do not reach the lobby below.
    ground->set_pointer_mode(PointerMode::take);
    auto* middle = layer.add<CenterBox>();
    middle->fill_parent();
    StyleBox glass = UIT::lobby_glass(22);
    glass.fill = {0.04f, 0.08f, 0.06f, 0.97f};
    glass.border = UIT::C_LOBBY_GOLD.with_alpha(0.28f);
    glass.margin = {UIT::px(28), UIT::px(22)};
    if (UIT::small_screen()) glass.margin = {UIT::px(14), UIT::px(10)};
    auto* panel = middle->add<Panel>(glass);
    // On a small screen the width waits for middle to be resized, and is then capped at its room
    // less 20 before scaling.
    panel->set_min_width(UIT::small_screen() ? 0 : UIT::px(width));
    if (UIT::small_screen())
        middle->resized.connect(panel,
                                [panel, middle, width] { panel->set_min_width(std::min(UIT::px(width), middle->size().x - UIT::px(20))); });
    return panel->add<ColumnBox>(UIT::px(UIT::small_screen() ? 8 : 12));
}

ImagePtr white_disc() {
    static const ImagePtr image = make_image([](Vec2 p) { return UIT::white(cover(glm::length(p) - 0.95f)); });
    return image;
}
