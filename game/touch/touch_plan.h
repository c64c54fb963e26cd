// Where the controls for thumbs lie: 23 squares on a screen of any shape. Knows no control and no file.
#pragma once

#include "base/math.h"

#include <array>
#include <string_view>

// clang-format off
enum class Thumb : uint8_t {
    move_stick, look_stick, jump, sprint, interact, mount, eat, inventory, spin, chat, menu, build, map, rank, friends,
    hitch, field, swap, seed, tow, mechanic, voice, store, count
};
// clang-format on
inline constexpr size_t THUMBS = static_cast<size_t>(Thumb::count);

struct ThumbPlace {
    Vec2 at{0};  // upper left corner
    float side = 0;
    bool operator==(const ThumbPlace&) const = default;
};
using ThumbPlaces = std::array<ThumbPlace, THUMBS>;

enum class ThumbPreset : uint8_t { right, left, compact };
ThumbPreset thumb_preset_of(std::string_view text);  // anything else: right
const char* thumb_preset_text(ThumbPreset preset);

// What the rest of the screen leaves to the thumbs, as seen by a right hand: for the left one it is the other way round.
struct ThumbRoom {
    Vec2 screen{1280, 720};
    Vec2 row{334, 14};   // where the row of windows begins
    float map_edge = 0;  // the small map's inner edge, where it stands beside the move stick
    float pad_top = 0;   // no button beside the look stick stands higher
};

// The rows and columns of the preset go on beside themselves where the screen ends.
ThumbPlaces thumb_places(ThumbPreset preset, const ThumbRoom& room);

inline constexpr float THUMB_SNAP = 8;
inline bool is_stick(Thumb thumb) { return thumb <= Thumb::look_stick; }
float allowed_side(Thumb thumb, float side);
// On the screen first, then on the grid.
ThumbPlace snapped(ThumbPlace place, Vec2 screen);
