/*
 * Draws a strip of directions around the current heading, with a fixed mark in the middle and the
 * position below. set_state stores a rounded heading and whole metres and asks for a redraw when
 * one of them changes; draw then works from these stored values alone. Angles pass through
 * wrapped, so the seam behind the viewer needs no special case.
 */
#include "game/hud/compass_strip.h"

#include "engine/gui/painter.h"
#include "game/hud/hud_looks.h"

namespace {

struct Point {
    const char* name;
    float deg;
    const char* key = "";
};  // the key of letters that differ between languages
// quarter returns the same spellings as the names here; draw_points compares the two to find the
// letter to highlight, so change them together.
constexpr Point POINTS[] = {{"N", 0},
                            {"NE", 45},
                            {"E", 90},
                            {"SE", 135},
                            {"S", 180},
                            {"SO", 225, "map.point.so"},
                            {"O", 270, "map.point.o"},
                            {"NO", 315, "map.point.no"}};

constexpr float BAND_TOP = 0.08f, BAND_HEIGHT = 0.42f;  // fractions of the control
constexpr float SHARPEST = 0.25f;                       // degrees that one can see
constexpr int TICK_DEG = 15;

// The tape runs out softly at both ends.
float strength(float off_deg) { return clamp((CompassStrip::SPAN_DEG / 2 - std::fabs(off_deg)) / 25, 0.0f, 1.0f); }

// Brings any angle into -180 up to but not including 180: 190 becomes -170, and 180 becomes -180.
float wrapped(float deg) { return deg - 360 * std::floor((deg + 180) / 360); }

void draw_text(Painter& painter, const std::string& text, Vec2 middle, float size, const Color& color, FontFace face = FontFace::ui) {
    const TextLook look{.face = face, .size = static_cast<float>(UIT::hud_pxi(size)), .color = color};
    const TextBlock block = lay_out(text, look);
    painter.text(block, middle - block.size / 2.0f, look);
}

}  // namespace

CompassStrip::CompassStrip() : Control("CompassStrip") { set_min_size({UIT::hud_px(220), UIT::hud_px(38)}); }

const char* CompassStrip::quarter(float heading_deg) {
    const float deg = wrapped(heading_deg);
    // Each quarter owns its lower bound: 45 is already E and -45 still N. S takes what remains on
    // both sides of the seam.
    return deg >= -45 && deg < 45 ? "N" : deg >= 45 && deg < 135 ? "E" : deg >= -135 && deg < -45 ? "O" : "S";
}

float CompassStrip::offset_deg(float point_deg, float heading_deg) { return wrapped(point_deg - heading_deg); }

void CompassStrip::set_state(float heading_deg, Vec2 place) {
    // Steps of a quarter degree: 10.1 becomes 10.0. They are exact in a float, so the comparison
    // below is reliable. 179.9 becomes 180, which offset_deg wraps again.
    const float heading = std::round(wrapped(heading_deg) / SHARPEST) * SHARPEST;
    const IVec2 metres(std::lround(place.x), std::lround(place.y));
    if (heading == _heading && metres == _place) return;
    _heading = heading;
    _place = metres;
    redraw();
}

void CompassStrip::draw(Painter& painter) {
    const Vec2 size = own_size();
    draw_points(painter);
    const float middle = size.x / 2, half = UIT::hud_px(5);
    painter.polygon({{middle - half, 0}, {middle + half, 0}, {middle, half}}, UIT::C_HUD_GOLD);
    draw_place(painter);
}

void CompassStrip::draw_points(Painter& painter) const {
    const Vec2 size = own_size();
    const float top = size.y * BAND_TOP, height = size.y * BAND_HEIGHT, per_deg = size.x / SPAN_DEG;
    const std::string_view facing = quarter(_heading);
    for (int deg = 0; deg < 360; deg += TICK_DEG) {
        // With a heading of -10, north lies at +10, right of the mark.
        const float off = offset_deg(static_cast<float>(deg), _heading);
        // Multiples of 45 are left to the letters below.
        if (deg % 45 == 0 || std::fabs(off) > SPAN_DEG / 2) continue;
        const float x = size.x / 2 + off * per_deg;
        // Strength is full up to 55 degrees off and 0.4 at 70, which makes this tick's alpha 0.12
        // there.
        painter.line({x, top + height * 0.4f}, {x, top + height * 0.75f}, 1, UIT::white(0.3f * strength(off)));
    }
    for (const Point& point : POINTS) {
        const float off = offset_deg(point.deg, _heading);
        if (std::fabs(off) > SPAN_DEG / 2) continue;
        const bool here = facing == point.name;
        const Color color = here ? UIT::C_HUD_GOLD : UIT::C_TEXT;
        // An empty key means that the name is shown as it stands. The highlight was chosen by the
        // untranslated name, so it works in any language.
        draw_text(painter, *point.key ? tr(point.key, point.name) : point.name, {size.x / 2 + off * per_deg, top + height * 0.58f},
                  here ? 15 : 12, color.with_alpha(strength(off)), here ? FontFace::bold : FontFace::ui);
    }
}

void CompassStrip::draw_place(Painter& painter) const {
    const Vec2 size = own_size();
    const std::string text = "X " + std::to_string(_place.x) + " · Z " + std::to_string(_place.y);
    const TextLook look{.size = static_cast<float>(UIT::hud_pxi(13)), .color = {0.88f, 0.9f, 0.92f, 0.95f}};
    const TextBlock block = lay_out(text, look);
    const float width = block.size.x + UIT::hud_px(18), height = UIT::hud_px(16);
    painter.box({.fill = UIT::black(0.3f), .radius = 999}, {(size.x - width) / 2, size.y - height, width, height});
    painter.text(block, {(size.x - block.size.x) / 2, size.y - (height + block.size.y) / 2}, look);
}
