/*
 * Decides from downward rays how far one foot is lifted and how its sole is tilted. look first
 * works out planted, then the ground below heel, toes and ankle, then the highest top under the
 * sole; the helpers read these fields, so that order matters. A foot with ground is planted, one
 * with an end over an edge is rolled. Both results are scaled by planted, so a foot that the clip
 * holds in the air is left to the clip.
 */
#include "engine/footing/ground_probe.h"

#include "base/flat.h"

#include <algorithm>

namespace {

constexpr float RAY_UP = 0.55f, RAY_DOWN = 0.95f;
constexpr float MAX_LIFT = 0.5f, MAX_DROP = 0.55f;
const float MAX_TILT = radians(32), HANG = radians(24);
constexpr float HEEL = 0.08f, TOE = 0.12f, REACH_ON = 0.04f;
constexpr float WALL_NY = 0.35f, FLAT_NY = 0.92f;
constexpr float PEEK = 0.1f, RAY_EPS = 0.02f, SOLE_SIDE = 0.07f;
constexpr int RAY_STEPS = 4;
constexpr float LEVEL = 0.04f, LEDGE = 0.05f, ABOVE = 0.03f;  // height differences that mean something
const Vec3 UP(0, 1, 0);

}  // namespace

// Heights count from the figure's floor: from 0.55 below to 0.5 above.
bool FootIk::Probe::reachable(const Ground& g) const { return g.found && g.point.y - floor >= -MAX_DROP && g.point.y - floor <= MAX_LIFT; }
// A normal's y of 0.35 is a slope of about 70 degrees; steeper faces are walls and carry no foot.
bool FootIk::Probe::top(const Ground& g) const { return reachable(g) && g.normal.y >= WALL_NY; }

FootIk::Probe::Ground FootIk::Probe::cast(const Vec3& from, const Vec3& to) const {
    const BodyHit hit = world.ray(from, to, filter);
    return {static_cast<bool>(hit), hit.point, hit.normal};
}

// The ground under a point: past steep faces, and over the one that was met first.
FootIk::Probe::Ground FootIk::Probe::below(const Vec3& point) const {
    Vec3 from = point + UP * RAY_UP;
    const Vec3 to = point - UP * RAY_DOWN;
    Ground first;
    // Each further ray starts just under the last hit, so it does not meet the same face again.
    // The step count bounds the work on stacked surfaces.
    for (int i = 0; i < RAY_STEPS && from.y > to.y; ++i) {
        const Ground hit = cast(from, to);
        if (!hit.found) break;
        if (!first.found) first = hit;
        if (top(hit)) return hit;
        from = hit.point - UP * RAY_EPS;
    }
    // Only a wall was met within reach. Its normal points outward, so a second look 0.1 behind the
    // face may find the top it belongs to. A normal without a level part gives no direction.
    if (!reachable(first) || flat_length(first.normal) < 0.01f) return {};
    const Vec3 beyond = first.point - glm::normalize(flat(first.normal)) * PEEK;
    const Ground over = cast(beyond + UP * RAY_UP, beyond - UP * RAY_DOWN);
    return top(over) ? over : Ground{};
}

FootIk::Probe::Ground FootIk::Probe::prefer_below_ankle(const Ground& hit) const {
    // A flat top over 0.04 higher than the ground under the ankle is a step beside the foot, so
    // the ankle's ground wins. A sloping hit is kept, since height differences are natural there.
    const bool too_high = top(under_ankle) && hit.point.y - under_ankle.point.y > LEVEL && hit.normal.y >= FLAT_NY;
    return too_high ? under_ankle : hit;
}

// The highest top under the sole.
FootIk::Probe::Ground FootIk::Probe::find_sole_top(const Vec3& toe_point) const {
    // Square to the facing, to catch an edge under either side of the sole.
    const Vec3 side = Vec3(-facing.z, 0, facing.x) * SOLE_SIDE;
    Ground best = top(under_ankle) ? under_ankle : Ground{};
    for (const Vec3& point : {ankle + side, ankle - side, toe_point})
        if (const Ground hit = below(point); top(hit) && (!best.found || hit.point.y > best.point.y)) best = hit;
    return best.found ? prefer_below_ankle(best) : best;
}

float FootIk::Probe::offset_from(const Ground& hit) const {
    constexpr float MOST_SOLE_LIFT = 0.1f, LEAST_SOLE = 0.08f, KNEE_ROOM = 0.18f;
    // lift would bring the sole exactly onto the hit. With floor and hit at 0, the ankle at 0.05
    // and the toes at 0, sole is 0.08 and the foot rises 0.03. On a step of 0.2 the step's height
    // wins over the limited lift.
    const float sole = std::max(ankle.y - toes.y, LEAST_SOLE), lift = hit.point.y - ankle.y + sole;
    const float offset = std::max(hit.point.y - floor, std::min(lift, MOST_SOLE_LIFT));
    // Keeps the ankle below the hips with room for a bent knee; infinite hips lift this limit.
    return std::min(offset, hips - KNEE_ROOM - ankle.y);
}

Vec3 FootIk::Probe::sole_normal(const Ground& hit) const {
    const Vec3 n = glm::length(hit.normal) < 0.1f ? UP : glm::normalize(hit.normal);
    const Vec3 axis = glm::cross(UP, n);
    const float sine = glm::length(axis);
    // On level ground the axis has no length and could not be normalised.
    if (sine < 1e-4f) return UP;
    // The tilt is limited before it is scaled: a slope of 40 degrees with planted at 0.5 tilts the
    // sole by 16.
    return glm::angleAxis(std::min(std::atan2(sine, n.y), MAX_TILT) * planted, axis / sine) * UP;
}

FootIk::Sample FootIk::Probe::plant(const Ground& hit) const { return {offset_from(hit) * planted, sole_normal(hit), planted, false}; }

FootIk::Sample FootIk::Probe::roll(float offset, bool toes_down) const {
    const float angle = HANG * planted;
    // Leaning the normal forward turns the toes down, leaning it back turns them up. The last
    // value marks the foot as hanging, which makes FootIk shift the pelvis.
    return {offset, UP * std::cos(angle) + facing * (toes_down ? std::sin(angle) : -std::sin(angle)), planted, true};
}

// A planted foot whose ankle is over a thin edge that the rays miss stays on the figure's own floor.
bool FootIk::Probe::rescue(Sample& sample) const {
    constexpr float NEAR_FLOOR = 0.06f;
    // A foot in the air, or one with ground below its ankle, needs no rescue. sample is changed
    // only on success.
    if (planted < 0.5f || top(under_ankle)) return false;
    const Vec3 side(-facing.z, 0, facing.x);
    Ground best;
    for (const Vec3& way : {facing, -facing, side, -side}) {
        const Ground hit = below(ankle + way * TOE);
        if (reachable(hit) && std::fabs(hit.point.y - floor) < NEAR_FLOOR && (!best.found || hit.point.y > best.point.y)) best = hit;
    }
    if (best.found) sample = plant(best);
    return best.found;
}

// Heel or toes stand on something, the other end sticks out.
FootIk::Sample FootIk::Probe::half_supported(const Ground& held, bool toes_down) const {
    // The held end lies on a flat ledge with flat ground lower down under the ankle: the foot
    // steps down instead of hanging from the ledge.
    const bool off_the_ledge = top(under_ankle) && held.point.y - under_ankle.point.y > LEDGE && held.normal.y >= FLAT_NY &&
        under_ankle.normal.y >= FLAT_NY;
    if (off_the_ledge) return plant(under_ankle);
    if (top_of_sole.found && top_of_sole.point.y - held.point.y > ABOVE) return plant(prefer_below_ankle(top_of_sole));
    // Ground well below the floor would pull the foot down, so floor height nearby is tried first.
    if (Sample saved; held.point.y < floor - LEVEL && rescue(saved)) return saved;
    return roll(offset_from(held) * planted, toes_down);
}

FootIk::Sample FootIk::Probe::look(bool& on_lip) {
    constexpr float PLANTED_GAP = 0.13f, LIFTED_GAP = 0.3f;
    // 1 up to 0.13 above the floor, 0 from 0.3 on; an ankle at 0.215 gives 0.5.
    planted = 1 - clamp((ankle.y - floor - PLANTED_GAP) / (LIFTED_GAP - PLANTED_GAP), 0.0f, 1.0f);

    const Vec3 to_toes = flat(toes - ankle);
    const float foot_length = glm::length(to_toes);
    // Too short a foot, or one without toes, gives no direction of its own and takes the figure's.
    const Vec3 along = foot_length >= REACH_ON ? to_toes / foot_length : facing;
    const Vec3 toe_point = ankle + along * (foot_length >= REACH_ON ? std::max(foot_length + REACH_ON, TOE) : TOE);
    const Vec3 heel_point = ankle - along * std::max(HEEL + REACH_ON, TOE);
    const Ground heel = below(heel_point), toe = below(toe_point);
    // Must be set before find_sole_top and the other helpers that compare with it.
    under_ankle = below(ankle);
    if (!reachable(heel) && !reachable(toe)) return top(under_ankle) ? plant(under_ankle) : roll(0, true);
    top_of_sole = find_sole_top(toe_point);
    if (!reachable(toe)) return half_supported(heel, true);
    if (!reachable(heel)) return half_supported(toe, false);

    // Both ends stand: on one slope, or on two levels?
    const float length = flat_length(toe_point - heel_point), heel_y = heel.point.y, toe_y = toe.point.y;
    // How much a slope climbs between the two points: at 45 degrees, as much as their distance.
    auto rise = [&](const Vec3& n) { return n.y < 0.25f ? 0.0f : flat_length(n) / n.y * length; };
    // The margin is smaller while the foot is already on a lip, so it does not flip between both
    // states at the limit.
    const float slope = std::max(rise(heel.normal), rise(toe.normal)) + (on_lip ? 0.025f : 0.04f);
    const bool one_plane = glm::dot(heel.normal, toe.normal) > 0.94f;
    // On a flat step of 0.15 the slope explains only 0.04, so it is a lip. On a ramp of 30 degrees
    // with points 0.3 apart it explains about 0.21, more than the rise of 0.17.
    on_lip = toe_y - heel_y > LEDGE && (!one_plane || toe_y - heel_y > slope);
    if (on_lip) return roll(offset_from(toe) * planted, false);
    const bool steps_off = heel_y - toe_y > LEDGE && heel_y - toe_y > slope && heel.normal.y > FLAT_NY && toe.normal.y > FLAT_NY;
    // The higher end carries the foot, except when it steps off a flat edge: then the lower toes
    // do.
    Ground chosen = steps_off || toe_y > heel_y ? toe : heel;
    if (top_of_sole.found && top_of_sole.point.y - chosen.point.y > ABOVE && heel_y - toe_y <= LEDGE) chosen = top_of_sole;
    chosen = prefer_below_ankle(chosen);
    if (Sample saved; chosen.point.y < floor - LEVEL && rescue(saved)) return saved;
    return plant(chosen);
}
