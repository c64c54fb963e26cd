/*
 * Builds the rig of a vehicle in two layers: plain() takes the catalog's figures as they are, and
 * apply() starts from that and lays the fitted table's entry over it, field by field. A vehicle
 * without an entry comes out just as plain() made it. The lamp shape is kept as text, which
 * bulb_mesh() and bulb_turn() look up separately, so their lists of names have to agree.
 */
#include "game/vehicles/vehicle_rig.h"

#include "base/fitted.h"

#include <algorithm>

namespace VehicleRigOverrides {
namespace {

// A missing or wrongly typed entry leaves the value as it was, so the catalog's figure stands.
void read_number(const Json& entry, std::string_view key, float& value) {
    if (entry[key].is_number()) value = static_cast<float>(entry[key].number());
}
Color read_color(const Json& json, const Color& otherwise) {
    // Three numbers are enough: the fourth, alpha, has 1 as its fallback. A shorter list gives the
    // whole of the other colour, not a mix.
    if (!json.is_list() || json.size() < 3) return otherwise;
    return {static_cast<float>(json[0].number()), static_cast<float>(json[1].number()), static_cast<float>(json[2].number()),
            static_cast<float>(json[3].number(1))};
}

}  // namespace

// The lamp range grows with the square of the top speed. The usual 28 holds up to a max_speed of
// 12 (22 + 144 / 24 = 28), while 24 gives 22 + 576 / 24 = 46.
VehicleRig plain(const VehicleCatalog::VehicleDef& def) {
    VehicleRig rig;
    // A copy, so apply() can change figures in it while the catalog keeps its own.
    rig.def = def;
    // One must see farther than the way it takes to stop.
    rig.lamp_range_m = std::max(rig.lamp_range_m, 22 + def.max_speed * def.max_speed / 24);
    if (!def.embedded_wheels)
        for (const VehicleCatalog::Wheel& wheel : def.wheels)
            rig.wheels.push_back({wheel.pos, wheel.steer, wheel.model ? wheel.model : "", wheel.scale});
    return rig;
}

VehicleRig apply(const VehicleCatalog::VehicleDef& def) {
    VehicleRig rig = plain(def);
    const FittedTable table = fitted_table(PATH);
    const Json& entry = (*table)[def.vehicle.text];
    if (!entry.is_object()) return rig;
    if (entry.has("headlights")) {
        for (const Json& lamp : entry["headlights"].items()) {
            if (!lamp.is_object()) continue;
            rig.lamps.push_back({fitted_vector(lamp["pos"]), static_cast<float>(lamp["scale"].number(1)), fitted_vector(lamp["rot"])});
        }
    }
    // Gathered apart, since rig.wheels is still read for the models. The count of wheels taken so
    // far is the index, so a skipped entry shifts nothing; a fifth wheel on a vehicle with four
    // gets an empty model.
    std::vector<VehicleWheel> wheels;
    for (const Json& wheel : entry["wheels"].items()) {
        if (!wheel.is_object()) continue;
        // Each place keeps its own tyre: those of a tractor differ.
        const std::string model = wheels.size() < rig.wheels.size() ? rig.wheels[wheels.size()].model : "";
        wheels.push_back({fitted_vector(wheel["pos"]), wheel["steer"].flag(), model, static_cast<float>(wheel["scale"].number(1))});
    }
    // One usable wheel replaces the whole list: with four in the catalog and two here, two remain.
    if (!wheels.empty()) rig.wheels = std::move(wheels);
    if (entry["headlight_shape"].is_text()) rig.lamp_shape = entry["headlight_shape"].text();
    if (entry.has("headlight_light_color")) rig.light = read_color(entry["headlight_light_color"], DEFAULT_LIGHT);
    if (entry.has("headlight_bulb_color")) rig.bulb = read_color(entry["headlight_bulb_color"], DEFAULT_BULB);
    read_number(entry, "body_lift", rig.def.body_lift);
    read_number(entry, "ground_clearance", rig.def.ground_clearance);
    rig.def.seat_offset = fitted_vector(entry["seat_offset"], rig.def.seat_offset);
    rig.seat_turn = fitted_vector(entry["seat_rotation"], rig.seat_turn);
    return rig;
}

static std::string small_letters(std::string_view text) {
    std::string small(text);
    std::transform(small.begin(), small.end(), small.begin(), [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; });
    return small;
}

// A ring about the upright axis, like the other round ones.
static MeshData ring_mesh(float inner, float outer, int sides, int around) {
    MeshData mesh;
    const float middle = (inner + outer) / 2, thick = (outer - inner) / 2;
    for (int i = 0; i < sides; ++i)
        for (int k = 0; k < around; ++k) {
            const float a = TAU * static_cast<float>(i) / static_cast<float>(sides),
                        b = TAU * static_cast<float>(k) / static_cast<float>(around);
            const float away = middle + thick * std::cos(b);
            mesh.positions.push_back({away * std::cos(a), thick * std::sin(b), away * std::sin(a)});
            // The remainders close the ring both ways: with 12 sides, side 12 is side 0 again.
            // Some corners name points that are pushed only in later rounds; they all exist once
            // the loops end.
            const auto at = [&](int side, int turn) { return static_cast<uint32_t>(side % sides * around + turn % around); };
            for (const uint32_t corner : {at(i, k), at(i, k + 1), at(i + 1, k + 1), at(i, k), at(i + 1, k + 1), at(i + 1, k)})
                mesh.indices.push_back(corner);
        }
    mesh.surfaces.push_back({0, static_cast<uint32_t>(mesh.indices.size())});
    mesh.finish();
    return mesh;
}

MeshData bulb_mesh(std::string_view shape) {
    const std::string name = small_letters(shape);
    if (name == "box") return box_mesh({0.14f, 0.14f, 0.1f});
    if (name == "capsule") return capsule_mesh(0.055f, 0.16f);
    if (name == "cylinder") return cylinder_mesh(0.07f, 0.07f, 0.08f, 12);
    if (name == "ring" || name == "torus") return ring_mesh(0.045f, 0.085f, 12, 16);
    if (name == "disc" || name == "disk" || name == "lens") return cylinder_mesh(0.075f, 0.075f, 0.02f, 16);
    // Also reached by "sphere", the rig's default, and by a name that isn't listed above.
    return sphere_mesh(0.08f, 10, 6);
}

Quat bulb_turn(std::string_view shape) {
    const std::string name = small_letters(shape);
    const bool upright = name == "cylinder" || name == "capsule" || name == "disc" || name == "disk" || name == "lens" || name == "ring" ||
        name == "torus";
    // The round meshes stand along y; a quarter turn about x brings that to +z, where the lamp
    // faces.
    return upright ? glm::angleAxis(PI / 2, Vec3(1, 0, 0)) : Quat(1, 0, 0, 0);
}

}  // namespace VehicleRigOverrides
