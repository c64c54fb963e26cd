// How controls look: style boxes, sides, colours of states. All are plain values: copy one, change it, use it.
//
//   StyleBox box{.fill = Color(0.1f, 0.14f, 0.12f, 0.94f), .border = {1, 1, 1, 0.1f}, .border_width = 1, .radius = 16};
//   button->set_box(ControlState::hover, box);
#pragma once

#include "base/color.h"
#include "engine/models/model.h"
#include "engine/text/text_block.h"

using ImagePtr = std::shared_ptr<const Image>;

// Something for each side: widths, margins, anchors.
struct Sides {
    float left = 0, top = 0, right = 0, bottom = 0;

    constexpr Sides() = default;
    constexpr Sides(float all) : left(all), top(all), right(all), bottom(all) {}
    constexpr Sides(float x, float y) : left(x), top(y), right(x), bottom(y) {}
    constexpr Sides(float l, float t, float r, float b) : left(l), top(t), right(r), bottom(b) {}
    constexpr bool operator==(const Sides&) const = default;
    constexpr float x() const { return left + right; }
    constexpr float y() const { return top + bottom; }
};

struct StyleBox {
    enum class Kind : uint8_t { flat, picture, empty };

    Kind kind = Kind::flat;
    Color fill{0, 0, 0, 0};
    Color border{0, 0, 0, 0};
    Sides border_width;
    float radius = 0;  // at most half the shorter side, so 999 makes a pill
    Color shadow{0, 0, 0, 0};
    float shadow_size = 0;  // width of its soft edge; without offset it is a glow
    Vec2 shadow_offset{0};
    Sides margin{-1};  // room around the content; a side below 0 is as wide as the border

    // Kind::picture: a nine-patch. Corners keep their size, edges and middle fill what is left.
    ImagePtr picture;
    Sides slices;
    bool tile_x = false, tile_y = false;  // repeated whole, a little stretched to fit
    Color tint{1, 1, 1, 1};               // components above 1 brighten

    static StyleBox none(Sides margin = {}) { return {.kind = Kind::empty, .margin = margin}; }
    static StyleBox patch(ImagePtr picture, Sides slices, Sides margin = {}) {
        return {.kind = Kind::picture, .margin = margin, .picture = std::move(picture), .slices = slices};
    }

    // The margins that hold, unset ones resolved.
    Sides inner() const {
        const Sides own = kind == Kind::flat ? border_width : Sides();
        return {margin.left < 0 ? own.left : margin.left, margin.top < 0 ? own.top : margin.top,
                margin.right < 0 ? own.right : margin.right, margin.bottom < 0 ? own.bottom : margin.bottom};
    }
    bool operator==(const StyleBox&) const = default;
};

// clang-format off
enum class ControlState : uint8_t {
    normal, hover, pressed, hover_pressed, disabled,
    focus,                                 // drawn over the box of the state
};
// clang-format on
constexpr int CONTROL_STATES = 6;

// Of a scroll area, a list, a field of several lines.
struct ScrollBarLook {
    StyleBox track{.fill = Color(0, 0, 0, 0.45f), .radius = 999, .margin = 1};
    StyleBox grabber{.fill = Color(0.78f, 0.62f, 0.38f, 0.55f), .radius = 999};
    StyleBox grabber_hover{.fill = Color(0.78f, 0.62f, 0.38f, 0.85f), .radius = 999};  // also while dragged
    float thickness = 6;
    float gap = 4;  // between content and bar
    float opacity = 0.9f;
};
