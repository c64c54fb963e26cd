// EventLens: the glass before the player's eye: darker corners under each event, and drops that run down in the rain.
// It draws nothing while there is nothing to see. What tints the whole picture is the Environment's `tint`, for a veil
// over every pixel would cost a tenth of a frame.
#pragma once

#include "engine/gui/control.h"

#include <array>

class EventLens : public Control {
public:
    EventLens();

    static Color tint_of(Id event);
    void show(Id event, float blend, bool wet, float delta_s);
    void wash_off();  // the drops, under water

private:
    struct Drop {
        Vec2 at;  // share of the picture
        float size = 0, age = 1, life = 0;
    };
    bool run_drops(bool wet, float delta_s);
    void draw(Painter& p) override;

    std::array<Drop, 16> _drops;
    float _dark = 0;
    bool _dropped = false;
};
