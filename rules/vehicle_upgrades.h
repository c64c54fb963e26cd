// The workshop: what upgrades, paint, repair and help on the road cost, how long they take, and what an upgrade
// does. Levels are percentages from 0 to 40 in steps of 5.
//
// A paint is a text: "original", "matte:navy" (a finish and a colour) or "factory:2" (one of the four bodies that
// some models carry). Other texts are read as a gloss colour.
#pragma once

#include "base/color.h"
#include "base/id.h"
#include "base/text.h"

#include <algorithm>
#include <span>

namespace VehicleUpgradeCatalog {

constexpr int MAX_PCT = 40, STEP_PCT = 5;
constexpr int FACTORY_VARIANTS = 4;
constexpr int BODY_HP_MAX = 100;  // at 0 a vehicle is broken down
constexpr int WRECK_HP = 10;      // what it has at least when it comes out or was towed: enough to drive to the workshop
// What bumps leave of it at least. A newcomer cannot pay for help on the road, and his guide's next steps need the car.
constexpr int least_body_hp(int hp, bool guided) { return guided ? std::min(hp, WRECK_HP) : 0; }
constexpr int REPAIR_PER_HP = 15;
constexpr int FUEL_GOLD_PER_LITER = 12;  // at the pump
constexpr int TOW_COST = 2500, MECHANIC_COST = 4000;

enum class Kind : uint8_t { engine, cargo, tank };

int clamp_pct(int pct);   // down to a whole step
int step_index(int pct);  // 0 to 8
int64_t step_cost(int64_t vehicle_price, Kind kind, int step);
int64_t range_cost(Id vehicle, Kind kind, int from_pct, int to_pct);

double mult_from_pct(int pct);  // of speed, strength, tank and load
double tank_liters(double base, int pct);
int cargo_kg(double base, int pct);

struct Finish {
    const char* id;
    int extra;  // gold on top of the colour; for "original" the whole price
};
struct Paint {
    const char* id;
    int price;
    Color color;
};
std::span<const Finish> finishes();  // what the workshop offers, in order
std::span<const Paint> paints();
const Finish* finish_def(std::string_view finish);
const Paint* paint_def(std::string_view color);
Text finish_name(std::string_view finish);
Text color_name(std::string_view color);

struct PaintSpec {
    std::string finish, color;
    bool operator==(const PaintSpec&) const = default;
};
PaintSpec parse_paint(std::string_view paint);
std::string encode_paint(std::string_view finish, std::string_view color);
std::string encode_factory(int64_t variant);
// Two texts mean the same paint exactly when these are equal.
std::string normalize_paint_id(std::string_view paint);
bool paint_valid(std::string_view paint);
int paint_job_price(std::string_view paint);
Color paint_color(std::string_view paint);       // white unless it is a repaint
bool is_workshop_paint(std::string_view paint);  // which covers the factory's colour
int factory_variant(std::string_view paint);     // 1 to 4
Color factory_swatch_color(int variant);

// Seconds in the workshop.
double service_duration(bool paint, bool engine, bool cargo, bool tank, bool body_repair = false);
int body_repair_cost(int hp);

}  // namespace VehicleUpgradeCatalog
