/*
 * Turns real time into the game's hour, the hour into a phase and a sun, and an event's id into
 * its effects. phase_from_hour alone sets the borders between the phases; is_night and sun_state
 * ask it, though sun_state repeats the starting hours in its fractions, so change both together.
 * No state is kept between calls.
 */
#include "rules/world_time.h"

#include "rules/id_table.h"

#include <cmath>

namespace WorldTimeCatalog {
namespace {

struct Phase {
    IdName phase;
};
constexpr Phase PHASES[] = {{"day"}, {"afternoon"}, {"night"}};

// clang-format off
constexpr WorldEvent EVENTS[] = {
    {"rain", "rain", true, 1.5},
    {"festival", "festival", true, 1.0},
    {"drought", "drought", false, 0.7},
    {"shortage", "shortage", false, 1.0},
    {"abundance", "abundance", true, 1.0},
    {"price_boom", "gold", true, 1.0},
};
// clang-format on

constexpr IdTable PHASE_BY_ID(PHASES, &Phase::phase);
constexpr IdTable EVENT_BY_ID(EVENTS, &WorldEvent::event);
constexpr auto PHASE_IDS = ids_of(PHASES, &Phase::phase);
const RegisterIds PHASE_NAMES(PHASES, &Phase::phase);
const RegisterIds EVENT_NAMES(EVENTS, &WorldEvent::event);

}  // namespace

std::span<const Id> phase_ids() { return PHASE_IDS; }
std::span<const WorldEvent> events() { return EVENTS; }
const WorldEvent* event_def(Id event) { return EVENT_BY_ID.find(event); }

// positive_mod keeps times before 1970 within the day too, so the hour is 0 to 23. Half of
// DAY_DURATION_SEC gives 12.
int game_hour_from_unix(double unix_sec) {
    const int64_t second = positive_mod(static_cast<int64_t>(unix_sec), int64_t(DAY_DURATION_SEC));
    return static_cast<int>(second * 24 / DAY_DURATION_SEC);
}

Id phase_from_hour(int hour) {
    if (hour >= 6 && hour <= 13) return id("day");
    return hour >= 14 && hour <= 19 ? id("afternoon") : id("night");
}

bool is_night(int hour) { return phase_from_hour(hour) == id("night"); }

Text phase_label(Id phase) { return {"world.phase." + std::string(phase.text()), phase.text()}; }

const char* phase_icon_key(Id phase) { return PHASE_BY_ID.has(phase) ? phase.c_str() : "day"; }

// Only an empty id gives an empty text. An unknown one still gets a key here, unlike in
// event_desc, which asks the table.
Text event_label(Id event) {
    if (!event) return {};
    return {"world.event." + std::string(event.text()) + ".name", event.text()};
}

Text event_desc(Id event) { return event_def(event) ? Text("world.event." + std::string(event.text()) + ".desc") : Text(); }

const char* event_icon_key(Id event) {
    const WorldEvent* def = event_def(event);
    return def ? def->icon_key : "";
}

// No event, or an unknown one, counts as good.
bool event_is_good(Id event) {
    const WorldEvent* def = event_def(event);
    return !def || def->good;
}

double grow_speed_mult(Id event) {
    const WorldEvent* def = event_def(event);
    return def ? def->grow_speed : 1.0;
}

std::string format_clock(int hour) { return format_text("%02d:00", {clamp(hour, 0, 23)}); }

SunState sun_state(int hour) {
    if (phase_from_hour(hour) == id("day")) {
        // Hour 10 gives t = 0.5, and so 45 and 1.035. Hour 13 stops at 7/8, short of the 38 from
        // which the afternoon starts.
        const float t = static_cast<float>(hour - 6) / 8;
        return {lerp(52.0f, 38.0f, t), lerp(0.95f, 1.12f, t), Color(1, 0.95f, 0.86f).lerp({1, 0.98f, 0.92f}, t), 0.36f};
    }
    if (phase_from_hour(hour) == id("afternoon")) {
        const float t = static_cast<float>(hour - 14) / 6;
        return {lerp(38.0f, 8.0f, t), lerp(1.05f, 0.55f, t), Color(1, 0.88f, 0.65f).lerp({1, 0.72f, 0.45f}, t), 0.36f};
    }
    // The night runs on past midnight: 20 to 29.
    const float t = clamp(static_cast<float>((hour < 6 ? hour + 24 : hour) - 20) / 10, 0.0f, 1.0f);
    // Hour 2 counts as 26, so t = 0.6 and the second value is 0.112.
    return {46, lerp(0.13f, 0.10f, t), Color(0.52f, 0.62f, 0.92f), lerp(0.20f, 0.16f, t)};
}

}  // namespace WorldTimeCatalog
