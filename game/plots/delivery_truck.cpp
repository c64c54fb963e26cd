/*
 * Drives a truck along the street past people, vehicles and other trucks. Positions are offsets
 * from _stop: _along on x, _side on z. Each driving frame collects the obstacles, sets the pace by
 * the room ahead, then moves and steers; room_ahead and best_lane read what look_around gathered,
 * so that must come first. A drive ends on arrival or after too much waiting.
 */
#include "game/plots/delivery_truck.h"

#include "base/flat.h"
#include "engine/resources/load.h"
#include "engine/scene/scene_tree.h"

#include <algorithm>

namespace {

constexpr const char* MODEL = "assets/models/delivery/delivery_truck.glb";
constexpr float SECONDS = 8, OVER_M = 56;                            // so long for that way, when nothing is in it
constexpr float HALF_LONG = 2.6f, HALF_WIDE = 1.05f, ROOM_M = 0.1f;  // the last: around people
constexpr float AHEAD_M = 26, KEEPS_M = 1, BRAKES_M = 8;             // looks so far, stops so near, begins to slow down
constexpr float PASSES_M = 0.45f, TOUCHES_M = 0.1f;                  // leaves so much beside it, or at the least
constexpr float TO_GATE_M = -2.2f, FROM_GATE_M = 4.4f;               // by the gate lie boxes
constexpr float PATIENCE_S = 8;

}  // namespace

DeliveryTruck::DeliveryTruck(const Vec3& stop, float begins_m)
    : ModelInstance(load<Model>(MODEL), "Truck"), _stop(stop), _along(begins_m), _from(begins_m) {
    set_settings({.gives_way = true});  // it passes behind whoever waits at his gate
    join(id("delivery_truck"));
    run_frames();
}

void DeliveryTruck::enter() {
    look_around();
    _side = best_lane();
    place();
}

void DeliveryTruck::drive(float to_m) {
    _from = _along;
    _to = to_m;
    _share = _waited_s = 0;
    _drives = true;
}

void DeliveryTruck::frame(float delta_s) {
    if (!_drives) return;
    look_around();
    const float room = room_ahead(_side, TOUCHES_M) - KEEPS_M;
    // Speeds up over one second but slows at once: with 4 m of room the pace is at most 0.5.
    _pace = std::min(_pace + delta_s, clamp(room / BRAKES_M, 0.0f, 1.0f));
    // At full pace 56 m take 8 s and 28 m take 4 s. The lower limit of 1 avoids dividing by zero
    // when it is already there.
    const float share = std::min(1.0f, _share + delta_s * _pace * OVER_M / (SECONDS * std::max(1.0f, std::fabs(_to - _from))));
    const float along = glm::mix(_from, _to, smoothstep(0, 1, share)), metres = std::fabs(along - _along);
    if (_pace < 0.05f || metres > room) {
        // Moving does not reset this, so the 8 s are the sum of all waits in one drive. _share
        // stays as it was, and the truck goes on from the same point.
        _waited_s += delta_s;
        _drives = _waited_s < PATIENCE_S;
        return;
    }
    _share = share;
    _along = along;
    steer(metres);
    place();
    _drives = !arrived();
}

void DeliveryTruck::look_around() {
    _obstacles.clear();
    const auto add = [this](Vec2 middle, Vec2 half) {
        const Vec2 off = middle - xz(_stop);
        _obstacles.push_back({off.x - half.x, off.x + half.x, off.y - half.y, off.y + half.y});
    };
    find_comers(*tree(), _stop + Vec3(_along, 0, 0), 2 * AHEAD_M, _comers);
    for (const Comer& it : _comers) {
        // Half the size of an upright rectangle around the turned one: heading along x with half
        // (1, 2) gives (2, 1).
        const Vec2 along = glm::abs(it.ahead);
        add(it.middle, along * it.half.y + Vec2(along.y, along.x) * it.half.x + (it.drives ? 0 : ROOM_M));
    }
    for (const Node* node : tree()->group(id("delivery_truck"))) {
        const auto* truck = static_cast<const DeliveryTruck*>(node);
        if (truck != this) add(xz(truck->world_position()), {HALF_LONG, HALF_WIDE});
    }
}

float DeliveryTruck::room_ahead(float side, float margin) const {
    float room = INFINITY;
    for (const Obstacle& it : _obstacles) {
        const bool beside = it.low_z > side + HALF_WIDE + margin || it.high_z < side - HALF_WIDE - margin;
        // Distances from the truck's middle to the near and the far end, in driving direction. At
        // 10 and driving towards 0, an obstacle from 0 to 4 begins at 6 and leaves 3.4 m before
        // the bumper. What lies wholly behind is ignored; an overlap gives a negative room.
        const float begins = way() > 0 ? it.low_x - _along : _along - it.high_x, ends = begins + it.high_x - it.low_x;
        if (!beside && ends > -HALF_LONG) room = std::min(room, begins - HALF_LONG);
    }
    return room;
}

// The one nearest to the street's middle that is free as far as it looks; else the one that is free the longest.
float DeliveryTruck::best_lane() const {
    constexpr float STEP_M = 0.2f;
    float best = 0, longest = -INFINITY;
    for (float off = 0; off <= FROM_GATE_M; off += STEP_M)
        for (const float side : {off, -off}) {
            // Capping at AHEAD_M makes all lanes that are free so far equal, and the strict
            // comparison then keeps the first, nearest to the middle.
            const float room = std::min(AHEAD_M, side < TO_GATE_M ? -INFINITY : room_ahead(side, PASSES_M));
            if (room > longest) {
                longest = room;
                best = side;
            }
        }
    return best;
}

void DeliveryTruck::steer(float metres) {
    constexpr float MOST = 0.3f, TURNS = 0.08f, WITHIN_M = 4;
    // _bend is metres sideways for each metre driven, so a standing truck does not shift. A lane
    // 0.6 m away asks for 0.15; from 1.2 m on it is the full 0.3.
    _bend = move_toward(_bend, clamp((best_lane() - _side) / WITHIN_M, -MOST, MOST), TURNS * metres);
    const float side = _side + _bend * metres;
    if (room_ahead(side, TOUCHES_M) > 0) _side = side;
    else _bend = 0;
}

void DeliveryTruck::place() {
    set_position(_stop + Vec3(_along, 0, _side));
    // Without a bend the yaw is -90 degrees whichever way it drives, so it goes back without
    // turning round; way() only mirrors the slant.
    set_yaw(std::atan2(-1.0f, -way() * _bend));
}
