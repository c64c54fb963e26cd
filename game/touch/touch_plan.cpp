#include "game/touch/touch_plan.h"

#include <algorithm>

namespace {

constexpr const char* PRESETS[] = {"right", "left", "compact"};

struct Sizes {
    float edge, gap, stick, button;
};
constexpr Sizes USUAL{14, 6, 112, 50}, COMPACT{8, 4, 96, 44};
constexpr Vec2 TOOLS{126, 80};    // what tools or dashboard take of a lying screen: from its middle, and from its lower edge
constexpr float OVER_HINT = 244;  // where the tools and what they say end above the move stick of an upright one

// From the look stick upward, two by two. Towing and repair take the place of field work: one never sees both.
constexpr Thumb PAD[][4] = {
    {Thumb::jump, Thumb::sprint, Thumb::count, Thumb::count},   {Thumb::interact, Thumb::mount, Thumb::count, Thumb::count},
    {Thumb::eat, Thumb::inventory, Thumb::count, Thumb::count}, {Thumb::spin, Thumb::chat, Thumb::count, Thumb::count},
    {Thumb::hitch, Thumb::field, Thumb::tow, Thumb::mechanic},  {Thumb::swap, Thumb::seed, Thumb::count, Thumb::count},
    {Thumb::voice, Thumb::store, Thumb::count, Thumb::count},
};
constexpr Thumb ROW[] = {Thumb::menu, Thumb::build, Thumb::map, Thumb::rank, Thumb::friends};

}  // namespace

ThumbPreset thumb_preset_of(std::string_view text) {
    const auto at = std::find(std::begin(PRESETS), std::end(PRESETS), text);
    return at == std::end(PRESETS) ? ThumbPreset::right : static_cast<ThumbPreset>(at - std::begin(PRESETS));
}
const char* thumb_preset_text(ThumbPreset preset) { return PRESETS[static_cast<size_t>(preset)]; }

float allowed_side(Thumb thumb, float side) { return is_stick(thumb) ? clamp(side, 64.0f, 220.0f) : clamp(side, 40.0f, 160.0f); }

ThumbPlace snapped(ThumbPlace place, Vec2 screen) {
    const Vec2 kept = glm::clamp(place.at, Vec2(0), glm::max(Vec2(0), screen - place.side));
    return {glm::round(kept / THUMB_SNAP) * THUMB_SNAP, place.side};
}

ThumbPlaces thumb_places(ThumbPreset preset, const ThumbRoom& room) {
    const Sizes& s = preset == ThumbPreset::compact ? COMPACT : USUAL;
    const Vec2 screen = room.screen;
    const float step = s.button + s.gap;
    ThumbPlaces places;
    const auto put = [&](Thumb thumb, Vec2 at, float side) { places[static_cast<size_t>(thumb)] = {at, side}; };

    put(Thumb::move_stick, {room.map_edge > 0 ? room.map_edge + s.gap : s.edge, screen.y - s.edge - s.stick}, s.stick);
    put(Thumb::look_stick, screen - s.edge - s.stick, s.stick);

    // Above the look stick; where that column ends, the next one begins beside the stick. Where the sticks are near, the small
    // map stands between them: then it begins above the other one.
    float right = s.edge, bottom = s.edge + s.stick + s.gap;
    for (const auto& pair : PAD) {
        if (screen.y - bottom - s.button < room.pad_top && screen.x - right > 3 * step + s.button) {
            const float beside = s.edge + s.stick + s.gap;
            const bool narrow = screen.x - beside - step - s.button < s.edge + s.stick;  // the other stick is near
            right = narrow ? screen.x - s.edge - step - s.button : right == s.edge ? std::max(right + 2 * step, beside) : right + 2 * step;
            const bool over_tools = screen.x > screen.y && screen.x - right - step - s.button < screen.x / 2 + TOOLS.x;
            bottom = narrow ? OVER_HINT : over_tools ? TOOLS.y : s.edge;
        }
        for (size_t i = 0; i < std::size(pair); ++i)
            if (pair[i] != Thumb::count)
                put(pair[i], {screen.x - right - s.button - static_cast<float>(i % 2) * step, screen.y - bottom - s.button}, s.button);
        bottom += step;
    }

    Vec2 at = room.row;
    for (const Thumb thumb : ROW) {
        if (at.x + s.button > screen.x) at = {room.row.x, at.y + step};
        put(thumb, at, s.button);
        at.x += step;
    }

    if (preset == ThumbPreset::left)
        for (ThumbPlace& place : places) place.at.x = screen.x - place.at.x - place.side;
    return places;
}
