#include "rules/world_time.h"

#include "rules/id_table.h"

#include <cmath>

namespace WorldTimeCatalog {
namespace {

struct Phase {
    IdName phase;
    const char* label;
};
constexpr Phase PHASES[] = {{"day", "Día"}, {"afternoon", "Tarde"}, {"night", "Noche"}};

// clang-format off
constexpr WorldEvent EVENTS[] = {
    {"rain", "Lluvia", "rain", true, 1.5, "Te ayuda: cultivos ×1.5 más rápido (trigo ~1 min en vez de 1:30)."},
    {"festival", "Festival de cosecha", "festival", true, 1.0,
     "Te ayuda: cosecha ×2 y semillas/comida un poco más baratas."},
    {"drought", "Sequía", "drought", false, 0.7,
     "No te beneficia: cultivos más lentos (×0.7) y semillas/comida más caras."},
    {"shortage", "Escasez", "shortage", false, 1.0,
     "No te beneficia: semillas y comida caras; el super solo vende crudos."},
    {"abundance", "Abundancia", "abundance", true, 1.0, "Te ayuda: más cosecha y semillas/comida baratas."},
    {"price_boom", "Alza de precios", "gold", true, 1.0, "Te ayuda: al vender cobras el doble de oro."},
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

int game_hour_from_unix(double unix_sec) {
    const int64_t second = positive_mod(static_cast<int64_t>(unix_sec), int64_t(DAY_DURATION_SEC));
    return static_cast<int>(second * 24 / DAY_DURATION_SEC);
}

Id phase_from_hour(int hour) {
    if (hour >= 6 && hour <= 13) return id("day");
    return hour >= 14 && hour <= 19 ? id("afternoon") : id("night");
}

Text phase_label(Id phase) {
    const Phase* def = PHASE_BY_ID.find(phase);
    return {"world.phase." + std::string(phase.text()), def ? def->label : phase.text()};
}

const char* phase_icon_key(Id phase) { return PHASE_BY_ID.has(phase) ? phase.c_str() : "day"; }

Text event_label(Id event) {
    if (!event) return {};
    const WorldEvent* def = event_def(event);
    return {"world.event." + std::string(event.text()) + ".name", def ? def->label : event.text()};
}

Text event_desc(Id event) {
    const WorldEvent* def = event_def(event);
    return def ? Text("world.event." + std::string(event.text()) + ".desc", def->desc) : Text();
}

const char* event_icon_key(Id event) {
    const WorldEvent* def = event_def(event);
    return def ? def->icon_key : "";
}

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
        const float t = static_cast<float>(hour - 6) / 8;
        return {lerp(52.0f, 38.0f, t), lerp(0.95f, 1.12f, t), Color(1, 0.95f, 0.86f).lerp({1, 0.98f, 0.92f}, t), 0.36f};
    }
    if (phase_from_hour(hour) == id("afternoon")) {
        const float t = static_cast<float>(hour - 14) / 6;
        return {lerp(38.0f, 8.0f, t), lerp(1.05f, 0.55f, t), Color(1, 0.88f, 0.65f).lerp({1, 0.72f, 0.45f}, t), 0.36f};
    }
    // The night runs on past midnight: 20 to 29.
    const float t = clamp(static_cast<float>((hour < 6 ? hour + 24 : hour) - 20) / 10, 0.0f, 1.0f);
    return {46, lerp(0.13f, 0.10f, t), Color(0.52f, 0.62f, 0.92f), lerp(0.20f, 0.16f, t)};
}

}  // namespace WorldTimeCatalog
