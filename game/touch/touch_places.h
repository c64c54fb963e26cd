// TouchPlaces: the player's own arrangement in touch_layout.cfg. It keeps the preset and, for each way of holding the
// screen, the controls that he has moved; all others follow the preset, so that none lies on another when the screen
// changes its shape.
#pragma once

#include "game/touch/touch_plan.h"

#include <optional>

class TouchPlaces {
public:
    static constexpr const char* PATH = "touch_layout.cfg";
    // The names by which the file and scripts know them: "MoveStick", "JumpBtn" ...
    static const char* name(Thumb thumb);

    void load();
    void save() const;
    void forget_moved();  // both ways of holding it

    ThumbPreset preset() const { return _preset; }
    void set_preset(ThumbPreset preset) { _preset = preset; }

    void move(Thumb thumb, const ThumbPlace& place, Vec2 screen);
    bool moved(Thumb thumb, Vec2 screen) const { return own(screen)[static_cast<size_t>(thumb)].has_value(); }
    ThumbPlaces now(const ThumbRoom& room) const;

private:
    // As parts of the screen, with the side in units of the interface.
    using Moved = std::array<std::optional<ThumbPlace>, THUMBS>;
    const Moved& own(Vec2 screen) const { return screen.x < screen.y ? _upright : _lying; }

    ThumbPreset _preset = ThumbPreset::right;
    Moved _lying, _upright;
};
