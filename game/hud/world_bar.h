// WorldBar: the pill in the middle of the upper edge. Where one looks and stands, what time it is in the valley, what
// is going on, and when the server restarts.
#pragma once

#include "engine/gui/containers.h"
#include "engine/gui/shapes.h"
#include "engine/gui/text_controls.h"
#include "game/hud/compass_strip.h"

class GameNet;

class WorldBar : public Panel {
public:
    WorldBar();
    void refresh(const GameNet& net);  // offline it keeps what it showed
    void set_narrow(bool on);          // a shorter piece of the tape
    CompassStrip& compass() { return *_compass; }

private:
    CompassStrip* _compass;
    Picture* _icon;
    Label *_own_line, *_clock, *_first_dot, *_now, *_dot, *_restart;
    bool _narrow = false;
};
