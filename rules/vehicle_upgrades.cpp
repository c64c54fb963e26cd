/*
 * Works out prices, durations and effects of workshop jobs from constant tables, with no stored
 * state. Percentages pass through clamp_pct, so costs and multipliers agree on the same whole
 * steps. Paint texts pass through parse_paint, which yields a finish that is "factory" or stands
 * in FINISHES; the price relies on that. The colour comes out unchecked, so price, colour and
 * validity look it up themselves and handle a miss.
 */
#include "rules/vehicle_upgrades.h"

#include "rules/vehicles.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace VehicleUpgradeCatalog {
namespace {

constexpr int STEPS = MAX_PCT / STEP_PCT;
constexpr int SUM_STEPS = STEPS * (STEPS + 1) / 2;  // step n costs n shares of the whole

// clang-format off
constexpr Finish FINISHES[] = {
    {"original", 80}, {"gloss", 0}, {"matte", 90}, {"carbon", 280}};

constexpr Paint PAINTS[] = {
    {"red", 180, {0.86f, 0.14f, 0.12f}},
    {"blue", 180, {0.16f, 0.42f, 0.92f}},
    {"green", 180, {0.18f, 0.72f, 0.28f}},
    {"yellow", 200, {0.95f, 0.82f, 0.12f}},
    {"white", 160, {0.94f, 0.94f, 0.96f}},
    {"black", 220, {0.1f, 0.1f, 0.12f}},
    {"orange", 240, {0.95f, 0.45f, 0.08f}},
    {"purple", 380, {0.55f, 0.2f, 0.82f}},
    {"cyan", 380, {0.1f, 0.85f, 0.9f}},
    {"gold", 450, {0.92f, 0.72f, 0.18f}},
    {"pink", 260, {0.95f, 0.35f, 0.55f}},
    {"lime", 240, {0.55f, 0.92f, 0.18f}},
    {"navy", 280, {0.1f, 0.18f, 0.42f}},
    {"wine", 300, {0.55f, 0.1f, 0.18f}},
    {"silver", 320, {0.72f, 0.74f, 0.78f}},
    {"brown", 220, {0.42f, 0.26f, 0.14f}},
    {"mint", 260, {0.35f, 0.88f, 0.72f}},
    {"sky", 240, {0.45f, 0.72f, 0.95f}},
};
// clang-format on

constexpr Color FACTORY_SWATCHES[FACTORY_VARIANTS] = {
    {0.62f, 0.64f, 0.68f}, {0.82f, 0.38f, 0.16f}, {0.22f, 0.38f, 0.78f}, {0.14f, 0.14f, 0.16f}};

double price_factor(Kind kind) {
    switch (kind) {
    case Kind::engine: return 1.4;
    case Kind::cargo: return 1.2;
    case Kind::tank: return 1.0;
    }
    return 1.4;
}

// Compares text, not pointers, since one side is a string_view. The result points into a constant
// table and stays valid for the whole run; nullptr means no such id.
template <class Rows> auto find_row(const Rows& rows, std::string_view id) {
    const auto row = std::find_if(std::begin(rows), std::end(rows), [&](const auto& r) { return r.id == id; });
    return row == std::end(rows) ? nullptr : &*row;
}

// The filter turns away what is no whole number before parse_number sees it: "2.5" fails at the
// dot. The clamp comes before the cast because casting a double outside the range of int64_t is
// undefined.
std::optional<int64_t> whole_number(std::string_view text) {
    double value = 0;
    if (text.find_first_not_of("+-0123456789") != std::string_view::npos || !parse_number(text, value)) return {};
    return static_cast<int64_t>(std::clamp(value, -1e9, 1e9));
}

}  // namespace

// Integer division drops the remainder: 17 becomes 15, while 43 is first cut to 40 and -3 to 0.
int clamp_pct(int pct) { return std::clamp(pct, 0, MAX_PCT) / STEP_PCT * STEP_PCT; }
int step_index(int pct) { return clamp_pct(pct) / STEP_PCT; }

// Adding half of SUM_STEPS before dividing rounds to the nearest gold. For a price of 8000 and the
// engine the total is 11200, so step 1 costs (11200 + 18) / 36 = 311 and step 8 costs 2489. Steps
// outside 1 to 8 cost 0.
int64_t step_cost(int64_t vehicle_price, Kind kind, int step) {
    if (step < 1 || step > STEPS) return 0;
    const int64_t total = round_half_away(static_cast<double>(vehicle_price) * price_factor(kind));
    return (total * step + SUM_STEPS / 2) / SUM_STEPS;
}

// Starts after the level already reached: from 10 to 20 pays steps 3 and 4. Equal or falling
// levels cost 0, as the loop does not run.
int64_t range_cost(Id vehicle, Kind kind, int from_pct, int to_pct) {
    int64_t cost = 0;
    for (int step = step_index(from_pct) + 1; step <= step_index(to_pct); ++step)
        cost += step_cost(VehicleCatalog::price(vehicle), kind, step);
    return cost;
}

double mult_from_pct(int pct) { return 1.0 + clamp_pct(pct) / 100.0; }
double tank_liters(double base, int pct) { return std::ceil(base * mult_from_pct(pct)); }
int cargo_kg(double base, int pct) { return static_cast<int>(std::ceil(base * mult_from_pct(pct))); }

std::span<const Finish> finishes() { return FINISHES; }
std::span<const Paint> paints() { return PAINTS; }
const Finish* finish_def(std::string_view finish) { return find_row(FINISHES, finish); }
const Paint* paint_def(std::string_view color) { return find_row(PAINTS, color); }

Text finish_name(std::string_view finish) { return {"upg.finish." + std::string(finish), finish}; }

Text color_name(std::string_view color) { return {"upg.color." + std::string(color), color}; }

// Splits at the first colon. An unknown finish falls back to gloss but keeps its colour, so
// "chrome:navy" reads as gloss navy. A bare "factory" has no colon and is read as a gloss colour
// of that name.
PaintSpec parse_paint(std::string_view paint) {
    if (paint.empty() || paint == "original") return {"original", ""};
    const size_t colon = paint.find(':');
    if (colon == std::string_view::npos) return {"gloss", std::string(paint)};
    const std::string_view finish = paint.substr(0, colon);
    const bool known = finish == "factory" || finish_def(finish);
    return {std::string(known ? finish : "gloss"), std::string(paint.substr(colon + 1))};
}

std::string encode_factory(int64_t variant) { return "factory:" + std::to_string(std::clamp<int64_t>(variant, 1, FACTORY_VARIANTS)); }

std::string encode_paint(std::string_view finish, std::string_view color) {
    if (finish.empty() || finish == "original") return "original";
    if (finish == "factory") return encode_factory(whole_number(color).value_or(1));
    return std::string(finish) + ":" + std::string(color.empty() ? "black" : color);
}

std::string normalize_paint_id(std::string_view paint) {
    const PaintSpec spec = parse_paint(paint);
    return encode_paint(spec.finish, spec.color);
}

// Judges the text as given: "factory:9" fails here, although normalize_paint_id would turn it into
// "factory:4". So check before normalizing.
bool paint_valid(std::string_view paint) {
    const PaintSpec spec = parse_paint(paint);
    if (spec.finish == "original") return true;
    if (spec.finish != "factory") return paint_def(spec.color) != nullptr;
    const auto variant = whole_number(spec.color);
    return variant && *variant >= 1 && *variant <= FACTORY_VARIANTS;
}

int paint_job_price(std::string_view paint) {
    const PaintSpec spec = parse_paint(paint);
    if (spec.finish == "factory") return 0;
    // Not null as long as FINISHES keeps "original" and "gloss", the finishes that parse_paint
    // falls back to.
    const int extra = finish_def(spec.finish)->extra;
    if (spec.finish == "original") return extra;
    const Paint* color = paint_def(spec.color);
    // "matte:navy" costs 280 + 90 = 370. An unknown colour gives 0, which does not mean a free
    // job.
    return color ? color->price + extra : 0;
}

Color paint_color(std::string_view paint) {
    const PaintSpec spec = parse_paint(paint);
    const Paint* color = spec.finish == "original" || spec.finish == "factory" ? nullptr : paint_def(spec.color);
    return color ? color->color : Color();
}

bool is_workshop_paint(std::string_view paint) {
    const std::string finish(parse_paint(paint).finish);
    return !paint.empty() && finish != "original" && finish != "factory";
}

int factory_variant(std::string_view paint) {
    const PaintSpec spec = parse_paint(paint);
    if (spec.finish != "factory") return 1;
    return static_cast<int>(std::clamp<int64_t>(whole_number(spec.color).value_or(1), 1, FACTORY_VARIANTS));
}

// Variants count from 1, the array from 0: variant 3 reads index 2.
Color factory_swatch_color(int variant) { return FACTORY_SWATCHES[std::clamp(variant, 1, FACTORY_VARIANTS) - 1]; }

double service_duration(bool paint, bool engine, bool cargo, bool tank, bool body_repair) {
    return paint * 10.0 + engine * 20.0 + cargo * 15.0 + tank * 15.0 + body_repair * 8.0;
}

int body_repair_cost(int hp) { return (BODY_HP_MAX - std::clamp(hp, 0, BODY_HP_MAX)) * REPAIR_PER_HP; }

}  // namespace VehicleUpgradeCatalog
