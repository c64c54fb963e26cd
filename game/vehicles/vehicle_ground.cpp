// How a vehicle stands on the ground where no springs carry it: parked, somebody else's, or without its rig.
#include "game/common/ground.h"
#include "game/common/things.h"
#include "game/vehicles/farm_vehicle.h"

#include <algorithm>

namespace {

constexpr float GRAVITY = 30, BOUNCE = 0.28f, HARD_LANDING = 6;
constexpr float WHEEL_DOWN = 0.14f, WHEEL_UP = 0.091f;
constexpr float FLY_SPEED = 7, CREST_RISE = 1, LAUNCH_MIN = 2.4f, LAUNCH_MAX = 9;
constexpr float AIR_GAP = 0.5f;  // somebody else's vehicle flies above this

// Takes the share of the angle still missing; capped at 1, so a long step ends on the target.
float toward_angle(float from, float to, float share) { return lerp_angle(from, to, clamp(share, 0.0f, 1.0f)); }

}  // namespace

// With the ground given, nothing is searched and the vehicle stands level at that height. Without
// it snap_to_ground finds the height and, for one's own vehicle, the slope.
void FarmVehicle::put_at(const Vec3& place, float yaw, std::optional<float> ground) {
    _way_out = {};  // nobody came here by it
    set_transform({place, from_yaw(yaw), Vec3(1)});
    if (!ground) return snap_to_ground();
    set_position({place.x, height_on(*ground), place.z});
    _ground_before = *ground;
    _glide->jump();
}

// Keeps place and yaw and works out height and tilt anew, then brings pose, rig and _glide into
// line. stop_motion has to come before _ground_before is written, because it clears that field.
void FarmVehicle::snap_to_ground(float from_above) {
    const float yaw = this->yaw();
    const Vec3 place = position();
    set_rotation(from_yaw(yaw));
    float ground = ground_at(place, from_above);
    // Parked on a slope it stands as its springs would let it stand.
    if (_use == Use::own && _look->wheels().size() >= 4) {
        constexpr float STEP_M = 0.5f;  // what is higher or lower is a wall or an edge
        float heights[4];
        for (size_t i = 0; i < 4; ++i) {
            const Vec3& hub = _look->wheels()[i].hub;
            const float there = ground_at(place + from_yaw(yaw) * Vec3(hub.x, 0, hub.z), from_above);
            // A wheel beside a wall or over an edge counts as standing at the middle's height:
            // with the middle at 10 and one wheel at 10.8, that wheel is taken as 10 and does not
            // tilt the vehicle.
            heights[i] = std::fabs(there - ground) < STEP_M ? there : ground;
        }
        const Vec3 &front = _look->wheels()[0].hub, &rear = _look->wheels()[2].hub;
        // Wheels come as front left, front right, rear left, rear right. Higher ground in front
        // gives a negative pitch, which lifts the nose: 0.3 m over 3 m is about -0.1 rad. The
        // divisor is at least 1 m, so hubs close together cannot make it steep.
        const float pitch = std::atan2((heights[2] + heights[3] - heights[0] - heights[1]) / 2, std::max(front.z - rear.z, 1.0f));
        const float roll = std::atan2((heights[1] + heights[3] - heights[0] - heights[2]) / 2, std::max(2 * std::fabs(front.x), 1.0f));
        ground = (heights[0] + heights[1] + heights[2] + heights[3]) / 4;
        set_rotation(from_yaw(yaw) * from_angles({pitch, 0, roll}));
    }
    stop_motion();
    _ground_before = ground;
    // The slope is in the rotation now, so the pose keeps only the resting pitch. Steering and
    // rolled distance stay, or the wheels would visibly jump.
    _pose = {.pitch = _look->rest_pitch(), .turned = _pose.turned, .rolled_m = _pose.rolled_m};
    _pose_before = _pose;
    _look->show(_pose);
    set_position({place.x, height_on(ground), place.z});
    if (_body) _body->put_at({position(), rotation(), Vec3(1)});
    _glide->jump();
}

void FarmVehicle::mind_beds() {
    // A bed of 0.28 m under one of four wheels moves the mean by 0.07 m. The comparison is with
    // the last call, whose mean is replaced each time.
    constexpr float CHANGED_M = 0.04f;  // a bed under one wheel makes more
    const auto& wheels = _look->wheels();
    if (wheels.empty()) return;
    float ground = 0;
    for (const auto& wheel : wheels) {
        const Vec3 at = to_world({wheel.hub.x, 0, wheel.hub.z});
        ground += wheel_ground_at(at.x, at.z) / static_cast<float>(wheels.size());
    }
    if (std::fabs(ground - std::exchange(_parked_on, ground)) > CHANGED_M) snap_to_ground();
}

// The first thing below that a vehicle can stand on: no wall, no trunk, no other vehicle.
float FarmVehicle::ground_at(const Vec3& place, float from_above) const {
    // Looks first from from_above over the place to 24 m below it, which finds the floor under a
    // roof. If that fails it searches the whole column, then takes the bare terrain, and at last
    // the given height, so there is always an answer.
    if (!world()) return place.y;
    const PhysicsWorld& things = PhysicsWorld::of(*this);
    const auto look = [&](Vec3 from, float to) -> std::optional<float> {
        constexpr int MOST = 12;
        for (int i = 0; i < MOST && from.y > to; ++i) {
            const BodyHit hit = things.ray(from, {from.x, to, from.z}, {VEHICLE_GROUND_MASK, {this, _collider}});
            if (!hit) return {};
            const ThingKind kind = kind_of(hit.thing);
            const bool carries = kind != ThingKind::tree && kind != ThingKind::vehicle && kind != ThingKind::rock;
            // 0.55 allows slopes up to about 57 degrees. A share of 0 means that the ray began
            // inside something, which is no surface to stand on.
            if (carries && hit.normal.y >= 0.55f && hit.share > 0) return hit.point.y;
            // Goes on 0.3 m below what cannot carry; MOST ends the search in a tall pile of such
            // things.
            from.y = hit.point.y - 0.3f;
        }
        return {};
    };
    if (const auto near = look(place + Vec3(0, from_above, 0), place.y - 24)) return *near;
    if (const auto any = look({place.x, 2000, place.z}, -200)) return *any;
    const float ground = height_at_raw(find_terrain(this), place.x, place.z);
    return std::isnan(ground) ? place.y : ground;
}

// Under a wheel: the terrain, or a soil bed on it.
float FarmVehicle::wheel_ground_at(float x, float z) const {
    // _sunk lowers the bed's surface: halfway down, a bed of 0.28 m carries the wheel 0.14 m above
    // the terrain. Less than 1 cm above it the terrain counts, so a fully sunk vehicle no longer
    // feels beds.
    const float ground = height_at_raw(find_terrain(this), x, z), from = std::isnan(ground) ? position().y : ground;
    if (world())
        if (const BodyHit soil = PhysicsWorld::of(*this).ray({x, from + 2.5f, z}, {x, from - 4, z}, {LAYER_SOIL});
            soil && (std::isnan(ground) || soil.point.y - _sunk > ground + 0.01f))
            return soil.point.y - _sunk;
    return std::isnan(ground) ? ground_at({x, position().y, z}) : ground;
}

void FarmVehicle::follow_ground(float delta_s) {
    // Fewer than four wheels give no front, rear and sides to compare.
    if (_look->wheels().size() < 4) return snap_to_ground();
    float heights[4];
    Vec3 hubs[4];
    for (size_t i = 0; i < 4; ++i) {
        hubs[i] = _look->wheels()[i].hub;
        const Vec3 at = to_world({hubs[i].x, 0, hubs[i].z});
        heights[i] = wheel_ground_at(at.x, at.z);
    }
    const float front = (heights[0] + heights[1]) / 2, rear = (heights[2] + heights[3]) / 2, ground = (front + rear) / 2;
    const float target = height_on(ground);
    // For somebody else's vehicle flight is only read from its height; the jump itself is worked
    // out for the others alone.
    if (_use == Use::others) _airborne = position().y > target + AIR_GAP;
    else fly_or_land(ground, delta_s);

    const float wheelbase = std::max(std::fabs(hubs[0].z) + std::fabs(hubs[2].z), 1.5f), track = std::max(2 * std::fabs(hubs[0].x), 1.2f);
    const float most = radians(_rig.def.max_tilt_deg);
    // In the air it levels out to its resting pitch, and more slowly, at 4 instead of 10.
    float pitch = _look->rest_pitch(), roll = 0;
    if (!_airborne) {
        pitch -= std::atan2(front - rear, wheelbase);
        roll = std::atan2((heights[1] + heights[3] - heights[0] - heights[2]) / 2, track);
    }
    const float share = delta_s * (_airborne ? 4.0f : 10.0f), gap = position().y - target;
    _pose.pitch = toward_angle(_pose.pitch, clamp(pitch, -most, most) + _dip, share);
    _pose.roll = toward_angle(_pose.roll, clamp(roll, -most, most) + _lean, share);
    // With the body above its target the wheels hang down by 0.55 of the gap: 0.2 m gives 0.11,
    // and 0.14 is the most.
    for (size_t i = 0; i < 4; ++i)
        _pose.raised[static_cast<size_t>(_look->wheels()[i].place)] = clamp(-0.65f * (heights[i] - ground) - 0.55f * gap, -WHEEL_DOWN,
                                                                            WHEEL_UP);
}

// Fast over a crest it leaves the ground, and lands with a bounce.
void FarmVehicle::fly_or_land(float ground, float delta_s) {
    delta_s = std::max(delta_s, 0.0001f);
    // How fast the ground climbs under the vehicle, not the vehicle itself. Right after a stop
    // there is nothing to compare with, and 0 keeps it from taking off.
    const float target = height_on(ground), rise = std::isnan(_ground_before) ? 0 : (ground - _ground_before) / delta_s;
    const float rise_before = std::exchange(_rise, rise);
    _ground_before = ground;
    if (!_airborne) {
        // A crest is where a climb of at least 1 m/s suddenly eases. Going from 3 to 1 m/s passes,
        // as 1 is below 0.4 * 3, and it takes off with 0.9 * 3 = 2.7 m/s.
        const bool crest = std::hypot(_velocity.x, _velocity.z) >= FLY_SPEED && rise_before >= CREST_RISE &&
            (rise < 0.4f * rise_before || rise < 0.15f);
        if (!crest) return set_position({position().x, target, position().z});
        _airborne = true;
        _velocity.y = std::max(_velocity.y, clamp(0.9f * rise_before, LAUNCH_MIN, LAUNCH_MAX));
    }
    // It falls a quarter faster while the ground drops away below it, which shortens the flight
    // downhill.
    _velocity.y -= GRAVITY * delta_s * (rise < 0 && position().y > target ? 1.25f : 1.0f);
    const float y = position().y + _velocity.y * delta_s;
    if (y > target) return set_position({position().x, y, position().z});
    set_position({position().x, target, position().z});
    // Coming down with more than 6 m/s it stays in the air and goes up with 28 percent of that: 10
    // become 2.8. A softer landing ends the flight.
    _airborne = _velocity.y < -HARD_LANDING;
    _velocity.y = _airborne ? -_velocity.y * BOUNCE : 0;
}
