/*
 * Lays a hose of short straight pieces along a curve, anew with each call. The first reach() after
 * a put_back() fixes both ends: it hides the resting hose nearest to the pump and finds the filler
 * by casting rays at the triangles of the vehicle's body. Later calls keep these ends and work out
 * only the sag and the bend around the person. Being visible marks the hose as in use, so
 * put_back() must come before another pump or vehicle.
 */
#include "game/vehicles/fuel_hose.h"

#include "base/flat.h"
#include "engine/physics/gap.h"
#include "engine/render/instance_store.h"
#include "game/vehicles/farm_vehicle.h"

#include <algorithm>
#include <span>

static constexpr float THICK_M = 0.03f, SAGS_M = 0.35f, LOWEST_M = 0.06f, FILLER_M = 0.9f, BEFORE_M = 0.8f;
static constexpr Vec3 PUMP_END{0.36f, 0.5f, -0.1f};  // on the pump's model

// Where the body is first met on the way, as its share; above 1: nowhere.
static float body_on_way(const ModelInstance& body, const Vec3& from, const Vec3& way) {
    float first = INFINITY;
    for (int i = 0; i < body.part_count(); ++i) {
        const MeshPtr& mesh = body.model()->parts[static_cast<size_t>(i)].mesh;
        if (!mesh || !body.part_shown(i)) continue;
        const Mat4 to_part = glm::inverse(body.world_matrix() * body.part_matrix(i));
        // Start and way are mapped alike and the way keeps its scaled length, so a share found in
        // the part's space holds in the world too: 0.4 is 40 percent of the way in both.
        const Vec3 start = transform_point(to_part, from), along = transform_direction(to_part, way);
        for (size_t t = 0; t + 2 < mesh->indices.size(); t += 3) {
            const auto corner = [&](size_t c) { return mesh->positions[mesh->indices[t + c]]; };
            first = std::min(first, ray_to_triangle(start, along, corner(0), corner(1), corner(2)));
        }
    }
    return first;
}

// On the side toward the pump, as far back as no wheel is before it; or at the end toward it.
static FuelHose::Filler filler_of(const FarmVehicle& vehicle, const Vec3& pump) {
    const VehicleLook& look = vehicle.look();
    const Box3 box = look.bounds();
    const Vec3 seen = look.to_local(pump);
    const float y = box.low.y + FILLER_M;
    const auto met = [&](const Vec3& outside, const Vec3& inside) -> std::optional<FuelHose::Filler> {
        const Vec3 from = look.to_world(outside), way = look.to_world(inside) - from;
        const float share = look.body() ? body_on_way(*look.body(), from, way) : 0;
        if (share > 1) return {};
        return FuelHose::Filler{from + way * share, from - glm::normalize(way) * BEFORE_M};
    };
    const bool beside = seen.x < box.low.x || seen.x > box.high.x;
    // Tries places from 22 to 76 percent of the length, counted from low.z: in a box from -2 to 2
    // the first is at -1.12.
    for (float back = 0.22f; beside && back < 0.8f; back += 0.06f) {
        const float z = lerp(box.low.z, box.high.z, back);
        const bool free = std::none_of(look.wheels().begin(), look.wheels().end(), [&](const VehicleLook::Wheel& wheel) {
            // Compares height and length only, so the wheels of the far side count as well.
            return std::hypot(wheel.hub.y - y, wheel.hub.z - z) < wheel.radius + 0.1f;
        });
        if (!free) continue;
        if (const auto at = met({clamp(seen.x, box.low.x, box.high.x), y, z}, {box.center().x, y, z})) return *at;
    }
    const Vec3 end = glm::clamp(Vec3(seen.x, y, seen.z), box.low, box.high);
    // If this ray misses too, both points are the one on the box, so the hose still has an end to
    // go to.
    return met(end, {end.x, y, box.center().z}).value_or(FuelHose::Filler{look.to_world(end), look.to_world(end)});
}

FuelHose::FuelHose(InstanceStore* resting) : Node3D("FuelHose"), _resting(resting) {
    Material rubber;
    rubber.color = {0.15f, 0.15f, 0.16f};
    const auto mesh = std::make_shared<MeshData>(cylinder_mesh(THICK_M, THICK_M, 1, 6));
    for (MeshInstance*& part : _parts) {
        part = add<MeshInstance>(mesh, "Hose");
        part->set_material(rubber);
    }
    set_visible(false);
}

void FuelHose::put_back() {
    if (!visible()) return;
    set_visible(false);
    if (_taken >= 0) _resting->show(std::exchange(_taken, -1), true);
}

// Bends it where somebody stands in its way; both ends stay.
static void pass_by(const Vec3& person, std::span<Vec3> hose) {
    constexpr float CLEAR_M = 0.5f, BEND = 0.3f;  // of its length, to each side
    const auto away = [&](const Vec3& place) { return glm::distance(xz(place), xz(person)); };
    const auto nearest = std::min_element(hose.begin(), hose.end(), [&](const Vec3& a, const Vec3& b) { return away(a) < away(b); });
    const float there = away(*nearest), last = static_cast<float>(hose.size() - 1);
    if (there >= CLEAR_M) return;
    // Within 2 cm the direction away from the person is too uncertain, so the bend goes square to
    // the line between the ends.
    const Vec2 way = xz(hose.back() - hose.front()), off = there > 0.02f ? xz(*nearest - person) : Vec2(way.y, -way.x);
    const Vec2 shift = glm::normalize(off) * (CLEAR_M - there);
    const float at = static_cast<float>(nearest - hose.begin()) / last;
    for (size_t i = 0; i < hose.size(); ++i) {
        // The bend fades out over 0.3 of the hose, or over less where an end is nearer. With the
        // person at 0.5, the point at 0.35 gets half of the shift.
        const float share = static_cast<float>(i) / last, room = std::min(share < at ? at : 1 - at, BEND);
        const float part = room > 0 ? smoothstep(0.0f, 1.0f, 1 - std::fabs(share - at) / room) : 0;
        hose[i] += Vec3(shift.x, 0, shift.y) * part;
    }
}

void FuelHose::reach(const FarmVehicle& vehicle, const Vec3& pump, const Vec3& person) {
    if (!visible()) {
        set_visible(true);
        _from = pump + Vec3(0, PUMP_END.y, 0);
        // Only a resting hose less than 1 m away counts; without one the start stays 0.5 m above
        // the pump's position.
        float nearest = 1;
        for (int i = 0; _resting && i < _resting->count(); ++i) {
            const Vec3 foot = _resting->to_world(_resting->place(i).position);
            const float away = glm::distance(xz(foot), xz(pump));
            if (away >= nearest) continue;
            nearest = away;
            _taken = i;
            _from = _resting->to_world(transform_point(_resting->place(i).matrix(), PUMP_END));
        }
        if (_taken >= 0) _resting->show(_taken, false);
        _to = filler_of(vehicle, _from);
    }
    std::array<Vec3, std::tuple_size_v<decltype(_parts)> + 1> places;
    for (size_t i = 0; i < places.size(); ++i) {
        const float t = static_cast<float>(i) / static_cast<float>(_parts.size());
        // The curve is drawn toward the point before the filler without touching it, which makes
        // the hose come in from outside.
        places[i] = lerp(lerp(_from, _to.before, t), lerp(_to.before, _to.at, t), t);
        // The sag is 0 at both ends, 0.26 m at a quarter of the way and 0.35 m in the middle.
        places[i].y = std::max(places[i].y - 4 * t * (1 - t) * SAGS_M, pump.y + LOWEST_M);
    }
    pass_by(person, places);
    for (size_t i = 0; i < _parts.size(); ++i) {
        const Vec3 from = to_local(places[i]), way = to_local(places[i + 1]) - from;
        const float length = std::max(glm::length(way), 0.001f);
        // The mesh is 1 long, so its scale is the length; 4 percent more lets neighbours overlap
        // where the hose bends.
        _parts[i]->set_transform({from + way / 2.0f, Quat(Vec3(0, 1, 0), way / length), Vec3(1, length * 1.04f, 1)});
    }
}
