/*
 * Turns a building id into the list of lights that Lamps hangs up. Entries of the table at PATH
 * come first; a known building without any gets a single light from its catalog record.
 * read_light() fills in what an entry omits, holds numbers within bounds and turns the table's
 * directions into those of LampLight. Flares of equal shape share a mesh.
 */
#include "game/buildings/light_rig.h"

#include "base/fitted.h"
#include "base/text.h"
#include "rules/building_catalog.h"

#include <algorithm>
#include <map>

namespace {

float number_of(const Json& value, float usual) { return static_cast<float>(value.number(usual)); }

Vec3 vector_of(const Json& light, const char* key, const Vec3& usual) { return light.has(key) ? fitted_vector(light[key]) : usual; }

// The same shape is one mesh, however many lamps stand there.
MeshPtr bulb_mesh(const std::string& kind, const Vec3& size) {
    static std::map<std::tuple<std::string, float, float, float>, MeshPtr> made;
    // A new key yields an empty pointer in the map, which the assignment at the end fills through
    // this reference.
    MeshPtr& mesh = made[{kind, size.x, size.y, size.z}];
    if (mesh) return mesh;
    // Sizes of zero or below count as not given.
    const auto or_usual = [](float value, float usual) { return value > 0.001f ? value : usual; };
    MeshData shape;
    if (kind == "capsule") {
        shape = capsule_mesh(or_usual(size.x, 0.1f), or_usual(size.y, 0.28f), 16, 8);
    } else if (kind == "sphere") {
        const float radius = or_usual(size.x, 0.12f), height = or_usual(size.y, radius * 2);
        shape = sphere_mesh(radius, 16, 8);
        // Stretches the ball to the wanted height: radius 0.1 and height 0.3 give a factor of 1.5.
        // finish() comes after it because the positions have changed.
        for (Vec3& at : shape.positions) at.y *= height / (radius * 2);
        shape.finish();
    } else if (kind == "cylinder") {
        const float top = or_usual(size.x, 0.1f);
        shape = cylinder_mesh(or_usual(size.z, top), top, or_usual(size.y, 0.2f));
    } else {
        // Any other kind, a missing one included, becomes a box.
        shape = box_mesh(glm::dot(size, size) > 0.0001f ? size : Vec3(0.62f, 0.42f, 0.05f));
    }
    mesh = std::make_shared<MeshData>(std::move(shape));
    return mesh;
}

LampLight read_light(const Json& from) {
    LampLight light;
    const bool spot = lower_case(from["type"].text()) == "spot";
    light.place.position = vector_of(from, "pos", Vec3(0));
    // The table's lights shine along their -z.
    light.place.rotation = fitted_turn(from[from.has("rot_deg") ? "rot_deg" : "rot"]) * from_yaw(PI);
    light.energy = clamp(number_of(from["energy"], 4), 0.0f, 100.0f);
    light.range_m = clamp(number_of(from["range"], 12), 0.1f, 300.0f);
    // Fewer than three numbers leave the default colour of LampLight.
    if (const Json& c = from["color"]; c.size() >= 3)
        light.color = {number_of(c[size_t(0)], 1), number_of(c[size_t(1)], 1), number_of(c[size_t(2)], 1)};
    // Other types keep a cone of 0 and shine all around. The limits keep a spot above 0 and below
    // a right angle; the usual 45 degrees become about 0.785.
    if (spot) light.cone = radians(clamp(number_of(from["spot_angle"], 45), 1.0f, 89.0f));
    // Unless the entry says otherwise, spots have a flare and other lights have none.
    if (!from["has_flare"].flag(spot)) return light;
    light.bulb = bulb_mesh(from["flare_mesh"].text(), vector_of(from, "flare_size", {0.62f, 0.42f, 0.05f}));
    Vec3 scale = vector_of(from, "flare_scale", Vec3(1));
    // A scale of zero would make the flare vanish, so it counts as not given.
    if (scale == Vec3(0)) scale = Vec3(1);
    const Vec3 beside = vector_of(from, "flare_pos", {0, 0, -0.06f});
    // The light was turned by half a circle, so its flare is turned as well: the usual offset of
    // -0.06 along z becomes +0.06, which is in front of the light.
    light.bulb_place = {from_yaw(PI) * beside, from_yaw(PI) * fitted_turn(from["flare_rot_deg"]), scale};
    return light;
}

}  // namespace

std::vector<LampLight> LightRig::read_lights(const Json& building) {
    std::vector<LampLight> lights;
    for (const Json& light : building["lights"].items())
        if (light.is_object()) lights.push_back(read_light(light));
    // Entries that are not objects are passed over, so the result may be empty.
    return lights;
}

std::vector<LampLight> LightRig::lights_of(Id building_id) {
    std::vector<LampLight> lights = read_lights((*fitted_table(PATH))[building_id.text()]);
    const BuildingDef& def = BuildingCatalog::def(building_id);
    // Catalog lights shine all around and have no bulb; an unknown id gets no light at all.
    if (lights.empty() && BuildingCatalog::is_known(building_id))
        lights.push_back({.place = {.position = {0, def.light_height, 0}}, .energy = def.light_energy, .range_m = def.light_range});
    return lights;
}
