// The vehicles that players buy and drive: the shop's entry and all figures that the drivable one is built from.
// What a player's own vehicle has of upgrades, paint, fuel and damage lies over these.
#pragma once

#include "base/id.h"
#include "base/math.h"
#include "base/text.h"

#include <array>
#include <span>
#include <vector>

namespace VehicleCatalog {

enum class Category : uint8_t { cars, tractors, harvesters };

// Positions are in the model's own units: multiply by visual_scale.
struct Wheel {
    Vec3 pos;
    bool steer;
    const char* model;  // path in the packaged data
    float scale;
};

struct VehicleDef {
    IdName vehicle;
    int price;
    Category category = Category::cars;
    bool admin_only = false;  // for sale to admins only; owners keep seeing it

    const char* model;
    float visual_scale;
    float model_yaw_deg;
    float body_lift;             // of the body above its ground-aligned place, m
    float ground_clearance = 0;  // m

    // Driving: m/s, figures of strength, kg, and the sideways speed that the tyres take away each second.
    float max_speed, acceleration, turn_speed, brake, mass, lateral_grip;
    float max_tilt_deg;  // of the body on uneven ground
    float fuel_tank;     // litres

    Vec3 collision_size;  // width, height, length
    Vec3 seat_offset;     // of the driver from the chassis; the sign of x is the side to get out
    float seat_height;

    // Front wheels first. Empty when the wheels are parts of the body's model.
    std::array<Wheel, 4> wheels{};
    bool embedded_wheels = true;
    float wheel_scale = 1;    // of all wheels, multiplied by visual_scale
    float wheel_yaw_deg = 0;  // wheels with negative x turn by a further 180 degrees

    bool factory_colors = false;  // the model carries four bodies, "..._V1" to "..._V4", to choose from
    bool show_driver = false;     // in an open seat
    float camera_distance = 0;    // 0: the drive camera's own
    float camera_focus_y = 0;
};

std::span<const Id> all_ids();          // sorted
const VehicleDef* get_def(Id vehicle);  // nullptr: no vehicle
inline bool has(Id vehicle) { return get_def(vehicle) != nullptr; }
// What the shop offers.
std::vector<Id> catalog_ids(bool is_admin = false, std::span<const Id> owned = {});
bool is_admin_only(Id vehicle);
Text display_name(Id vehicle);
int price(Id vehicle);  // 0 for what is no vehicle
bool has_factory_colors(Id vehicle);
bool is_farm_machine(Id vehicle);  // pulls implements

}  // namespace VehicleCatalog
