// What a vehicle in the world is built from: the catalog's figures, with whatever was fitted on the model laid over them.
// The fitted ones stand in one table (base/fitted.h), which is asked for each vehicle built.
#pragma once

#include "base/color.h"
#include "engine/models/model.h"
#include "rules/vehicles.h"

#include <string>
#include <vector>

struct VehicleWheel {
    Vec3 pos{0};  // in the model's own units
    bool steer = false;
    std::string model;  // "": the vehicle has none of its own there
    float scale = 1;
};

struct VehicleLamp {
    Vec3 pos{0};  // on the chassis, metres
    float scale = 1;
    Vec3 turn_deg{0};
};

struct VehicleRig {
    VehicleCatalog::VehicleDef def;
    std::vector<VehicleWheel> wheels;  // the front pair first, of each pair the one at negative x; empty: the model's own
    std::vector<VehicleLamp> lamps;    // empty: two at the model's front
    std::string lamp_shape = "sphere";
    Color light{1, 0.94f, 0.78f}, bulb{1, 0.95f, 0.75f};
    float lamp_energy = 2.6f, lamp_range_m = 28, lamp_angle_deg = 35;
    Vec3 seat_turn{0};  // radians
};

namespace VehicleRigOverrides {

constexpr const char* PATH = "resources/vehicles/rig_overrides.json";  // in the packaged data
constexpr Color DEFAULT_LIGHT{1, 0.94f, 0.78f}, DEFAULT_BULB{1, 0.95f, 0.75f};

VehicleRig plain(const VehicleCatalog::VehicleDef& def);
VehicleRig apply(const VehicleCatalog::VehicleDef& def);

// A lamp's bulb, its face toward +z.
MeshData bulb_mesh(std::string_view shape);
Quat bulb_turn(std::string_view shape);

}  // namespace VehicleRigOverrides
