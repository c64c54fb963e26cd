// How good a round trip to the server is, by colour: the same in the lobby and over the world.
#pragma once

#include "game/ui_kit/uit.h"

inline const Color& ping_color(int ms) { return ms < 80 ? UIT::C_ONLINE : ms < 150 ? UIT::C_WARN : UIT::C_HUD_WARN; }
