// The game's clock: phases of the day, world events, and the sun by the hour. The server owns hour and event;
// this table only says what they mean.
#pragma once

#include "base/color.h"
#include "base/id.h"
#include "base/text.h"

#include <span>

namespace WorldTimeCatalog {

constexpr int DAY_DURATION_SEC = 1200;  // real seconds in one game day

struct WorldEvent {
    IdName event;
    const char* icon_key;
    bool good;          // for the players
    double grow_speed;  // how much faster crops grow
};

struct SunState {
    float angle;   // elevation above the horizon, degrees
    float energy;  // of the sun's light, 1 is nominal
    Color color;
    float ambient;  // strength of the sky's light
};

std::span<const Id> phase_ids();
std::span<const WorldEvent> events();
const WorldEvent* event_def(Id event);  // nullptr for none and for one that the game does not know

int game_hour_from_unix(double unix_sec);
Id phase_from_hour(int hour);  // whatever is neither day nor afternoon is night
bool is_night(int hour);
Text phase_label(Id phase);
const char* phase_icon_key(Id phase);

// The empty id stands for no event.
Text event_label(Id event);
Text event_desc(Id event);
const char* event_icon_key(Id event);
bool event_is_good(Id event);
double grow_speed_mult(Id event);

std::string format_clock(int hour);  // "07:00"
SunState sun_state(int hour);

}  // namespace WorldTimeCatalog
