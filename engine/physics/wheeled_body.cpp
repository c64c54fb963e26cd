#include "engine/physics/wheeled_body.h"

#include "base/flat.h"
#include "engine/physics/surroundings.h"

#include <algorithm>
#include <utility>

namespace {

constexpr float SPRING_END = 0.25f;                       // of a spring's upper end above the hub at rest
constexpr float STIFFNESS = 180;                          // of all springs together, 1/s²
constexpr float DAMPING_IN = 0.85f, DAMPING_OUT = 0.95f;  // 1: no swinging at all
constexpr float MOST_LOAD = 25;                           // of one spring, m/s² of the whole mass
constexpr float AIR_DAMPING = 1.2f;                       // of turning, 1/s
constexpr float LEAN = 0.5f, DIP = 0.7f;                  // how far a curve and the brake tilt the body, whatever its size
constexpr float STEADY = 0.62f;                           // of the rear tyres' grip is used up by steering
constexpr float BOUNCE = 0.1f, SCRAPE = 0.3f;
constexpr float CARRIES_Y = 0.3f;  // no wheel runs up what is steeper, however much the body leans
constexpr float EDGE_Y = 0.8f;     // ground that is steeper is the edge of something
constexpr float WALL_Y = 0.5f;     // what the body meets more steeply is a wall
constexpr float TOP_Y = 0.9f;      // and a box whose edge it meets so, unless it lies on top
constexpr float ROUND_M = 0.3f;    // radius of the body's edges
constexpr int HALVES = 2;          // steps within a step, at least

Vec3 along(const Vec3& v, const Vec3& normal) {  // the unit vector in the ground's plane
    const Vec3 in = v - normal * glm::dot(v, normal);
    const float length = glm::length(in);
    return length > 1e-5f ? in / length : Vec3(0);
}

}  // namespace

WheeledBody::WheeledBody(Build build, const Transform& place) : _build(std::move(build)), _place(place), _near(new Surroundings) {
    const Vec3& size = _build.size;
    _center = {0, 0.08f * size.y, 0};
    _inertia = Vec3(size.y * size.y + size.z * size.z, size.x * size.x + size.z * size.z, size.x * size.x + size.y * size.y) *
        (_build.mass / 12);
    float front = 0, rear = 0, track = 0;
    int fronts = 0, rears = 0;
    for (const WheelPlace& at : _build.wheels) {
        _wheels.push_back({.at = at});
        (at.hub.z > 0 ? front : rear) += at.hub.z;
        ++(at.hub.z > 0 ? fronts : rears);
        track += std::fabs(at.hub.x);
    }
    _bottom = _build.clearance;
    if (!fronts || !rears) return;
    front /= static_cast<float>(fronts);
    rear /= static_cast<float>(rears);
    _wheelbase = std::max(front - rear, 1.0f);
    _half_track = std::max(track / static_cast<float>(_wheels.size()), 0.4f);
    const float on_front = clamp(-rear / _wheelbase, 0.2f, 0.8f), one_spring = STIFFNESS / static_cast<float>(_wheels.size());
    for (Wheel& wheel : _wheels) {
        const float share = wheel.at.hub.z > 0 ? on_front / static_cast<float>(fronts) : (1 - on_front) / static_cast<float>(rears);
        wheel.carried = share * _build.gravity / one_spring;
        // What stands higher than a spring's end cannot be climbed: the body has to meet it.
        _bottom = std::min(_bottom, wheel.at.hub.y + SPRING_END);
    }
}

WheeledBody::~WheeledBody() = default;

void WheeledBody::put_at(const Transform& place) {
    _place = place;
    velocity = spin = Vec3(0);
}

bool WheeledBody::grounded() const {
    return std::any_of(_wheels.begin(), _wheels.end(), [](const Wheel& wheel) { return wheel.grounded; });
}

Vec3 WheeledBody::center() const { return _place.position + _place.rotation * _center; }
Vec3 WheeledBody::turned_by(const Vec3& twist) const { return _place.rotation * ((glm::inverse(_place.rotation) * twist) / _inertia); }
void WheeledBody::push(const Vec3& impulse, const Vec3& from_center) {
    velocity += impulse / _build.mass;
    spin += turned_by(glm::cross(from_center, impulse));
}
float WheeledBody::resistance(const Vec3& direction, const Vec3& from_center) const {
    return 1 / _build.mass + glm::dot(glm::cross(turned_by(glm::cross(from_center, direction)), from_center), direction);
}

void WheeledBody::step(const Node3D& node, float delta_s) {
    if (!node.world() || delta_s <= 0) return;
    gather(node, delta_s);
    std::erase_if(_passes, [this](const BodyRow* row) {
        return std::none_of(_near->pieces().begin(), _near->pieces().end(), [row](const Piece& piece) { return piece.row == row; });
    });
    // Nothing may pass through a wall within one part of the step.
    const int parts = clamp(static_cast<int>(std::ceil(glm::length(velocity) * delta_s / (ROUND_M * 0.7f))), HALVES, 8);
    const float part_s = delta_s / static_cast<float>(parts);
    for (int i = 0; i < parts; ++i) {
        press_springs(node, part_s);
        velocity.y -= _build.gravity * part_s;
        hold_tyres(part_s);
        const float speed = flat_length(velocity);
        if (grounded() && speed > 0.4f) velocity -= flat(velocity) * std::min(drag * part_s / speed, 1.0f);
        spin *= std::max(0.0f, 1 - AIR_DAMPING * part_s);
        meet_things(part_s);
        const Vec3 before = center();
        const float turn = glm::length(spin);
        if (turn > 1e-6f) _place.rotation = glm::normalize(glm::angleAxis(turn * part_s, spin / turn) * _place.rotation);
        _place.position = before + velocity * part_s - _place.rotation * _center;
    }
}

void WheeledBody::press_springs(const Node3D& node, float delta_s) {
    const PhysicsWorld& things = PhysicsWorld::of(node);
    const Vec3 up = _place.rotation * Vec3(0, 1, 0), middle = center();
    const float count = static_cast<float>(_wheels.size()), stiffness = _build.mass * STIFFNESS / count;
    const float damping = _build.mass * 2 * std::sqrt(STIFFNESS) / count;
    for (Wheel& wheel : _wheels) {
        const Vec3 top = _place.position + _place.rotation * (wheel.at.hub + Vec3(0, SPRING_END, 0));
        const float reach = SPRING_END + wheel.at.radius, longest = reach + wheel.carried;
        BodyHit hit = things.ray(top, top - up * longest, {mask, {&node}});
        // Within what it passes, a wheel stands on what is below that.
        if (hit && hit.share <= 0 && !_passes.empty()) hit = things.ray(top, top - up * longest, {mask, {&node, hit.node}});
        const float sunk = hit.surface == Surface::soil ? sinks : 0, way = hit.share * longest + sunk;
        wheel.grounded = hit && hit.share > 0 && way < longest && glm::dot(hit.normal, up) > 0.2f && hit.normal.y > CARRIES_Y;
        wheel.raised = wheel.grounded ? reach - way : -wheel.carried;
        wheel.load = 0;
        if (!wheel.grounded) continue;
        wheel.point = hit.point;
        // The edge of a bed or kerb lifts a wheel; it does not push it back.
        wheel.normal = glm::dot(hit.normal, up) > EDGE_Y ? hit.normal : up;
        const Vec3 arm = top - middle;
        const float closing = -glm::dot(speed_at(hit.point - middle), wheel.normal);
        const float force = stiffness * (wheel.carried + wheel.raised) + damping * (closing > 0 ? DAMPING_IN : DAMPING_OUT) * closing;
        wheel.load = clamp(force, 0.0f, _build.mass * MOST_LOAD);
        push(wheel.normal * (wheel.load * delta_s), arm - up * glm::dot(arm, up));
    }
}

// Tyres let nothing slide aside that they can hold. They hold at the body's middle height; how much it tilts by that is
// chosen for the eye, not by a centre of mass that nobody knows.
void WheeledBody::hold_tyres(float delta_s) {
    struct Hold {
        Wheel* wheel;
        Vec3 ahead, aside, arm;
        float most, most_brake, held = 0, braked = 0;
    };
    Hold holds[8];
    int count = 0;
    const Vec3 up = _place.rotation * Vec3(0, 1, 0), middle = center();
    const Vec3 forward = _place.rotation * Vec3(0, 0, 1);
    const float speed = std::fabs(glm::dot(velocity, forward)), wheels = static_cast<float>(_wheels.size());
    float turned = steering;
    if (keeps_lane && speed > 1) {
        const float tightest = std::atan(_wheelbase * STEADY * rear_grip * _build.gravity / (speed * speed));
        turned = clamp(turned, -tightest, tightest);
    }
    // Sliding sideways it must not trip over its own wheels.
    const float trips = 0.55f * _build.gravity * _half_track / std::max(_side_pull, 1.0f);
    const float lean_arm = std::min(LEAN * _half_track * _half_track, trips), dip_arm = DIP * _wheelbase * _wheelbase / 4;
    const float bend = std::tan(turned);
    for (Wheel& wheel : _wheels) {
        if (!wheel.grounded || count == 8) continue;
        const float own = _build.one_middle ? std::atan2(_wheelbase * bend, _wheelbase + wheel.at.hub.x * bend) : turned;
        const Quat turn = glm::angleAxis(wheel.at.steers ? -own : 0.0f, up);
        Hold& hold = holds[count++] = {.wheel = &wheel};
        hold.ahead = along(turn * forward, wheel.normal);
        hold.aside = glm::cross(wheel.normal, hold.ahead);
        const Vec3 arm = wheel.point - middle;
        hold.arm = arm - up * glm::dot(arm, up);
        hold.most = (wheel.at.steers ? front_grip : rear_grip) * wheel.load * delta_s;
        const float driven = clamp(engine / wheels * delta_s, -hold.most, hold.most);
        push(hold.ahead * driven, hold.arm - up * dip_arm);
        hold.most_brake = engine == 0 ? std::min(brake / wheels * delta_s * 60, hold.most) : 0;
        if (locked_rear && !wheel.at.steers) {
            // A locked tyre rubs against the way it slides, whatever that is.
            const Vec3 sliding = speed_at(hold.arm);
            const float aside = std::fabs(glm::dot(sliding, hold.aside)), all = std::hypot(aside, glm::dot(sliding, hold.ahead));
            hold.most *= clamp((aside + 0.05f) / (all + 0.05f), 0.0f, 1.0f);
        }
    }
    for (int round = 0; round < 6; ++round) {
        for (int i = 0; i < count; ++i) {
            Hold& h = holds[i];
            const auto stop = [&](const Vec3& way, float most, float& so_far, float tilt_arm) {
                const float wish = so_far - glm::dot(speed_at(h.arm), way) / resistance(way, h.arm);
                const float now = clamp(wish, -most, most);
                push(way * (now - so_far), h.arm - up * tilt_arm);
                so_far = now;
            };
            stop(h.ahead, h.most_brake, h.braked, dip_arm);
            stop(h.aside, h.most, h.held, lean_arm);
        }
    }
    float held = 0;
    for (int i = 0; i < count; ++i) held += holds[i].held;
    _side_pull = lerp(_side_pull, std::fabs(held) / (_build.mass * delta_s), 0.3f);
}

void WheeledBody::gather(const Node3D& node, float delta_s) {
    const Vec3 half{_build.size.x / 2, std::max(_build.size.y - _bottom, 0.5f) / 2, _build.size.z / 2};
    const Vec3 middle{0, _bottom + half.y, 0};
    Box3 region = transform_box(_place.matrix(), {middle - half, middle + half});
    const Vec3 reach = glm::abs(velocity) * delta_s + 0.25f;
    region.low -= reach;
    region.high += reach;
    _near->gather(PhysicsWorld::of(node).inside(), region, {mask | LAYER_KERB, {&node}});
}

struct WheeledBody::Touch {
    Vec3 arm, normal;
    float depth, pushed = 0;
};

std::vector<WheeledBody::Touch> WheeledBody::touches() const {
    std::vector<Touch> touches;
    if (_near->pieces().empty()) return touches;
    // The box's edges are bars with a radius, its corners balls: a wall is met at both ends, a post anywhere.
    const float height = std::max(_build.size.y - _bottom, 0.5f), radius = std::min(ROUND_M, height / 2);
    const float x = std::max(_build.size.x / 2 - radius, 0.05f), z = std::max(_build.size.z / 2 - radius, 0.05f);
    const float lower = _bottom + radius, upper = _bottom + height - radius;
    const Vec3 middle = center(), up = _place.rotation * Vec3(0, 1, 0);
    const auto look = [&](const Vec3& from, const Vec3& to) {
        const Round round{
            {_place.position + _place.rotation * from - _near->origin(), _place.position + _place.rotation * to - _near->origin()}, radius};
        for (const Piece& piece : _near->pieces()) {
            const Box3 mine = round.bounds();
            if (piece.bounds.low.x > mine.high.x || piece.bounds.low.y > mine.high.y || piece.bounds.low.z > mine.high.z ||
                piece.bounds.high.x < mine.low.x || piece.bounds.high.y < mine.low.y || piece.bounds.high.z < mine.low.z)
                continue;
            if (std::find(_passes.begin(), _passes.end(), piece.row) != _passes.end()) continue;
            Gap gap = Surroundings::gap(piece, round);
            if (gap.distance >= 0) continue;
            // Out of the ground is up, also for a corner that has come below it: a long body on a steep bank.
            if (gap.normal.y < 0 && piece.row->shape->kind == Shape::Kind::heights) {
                gap.normal = -gap.normal;
                gap.distance = -std::fabs(gap.distance + radius) - radius;
            }
            Vec3 arm = gap.point + _near->origin() - middle;
            // A wall stops the whole body, not its upper edge alone: it must not rear up, nor roll over a hedge on its round bumper.
            const bool edge = piece.kind == Piece::Kind::box && Surroundings::on_edge(piece, gap);
            if (std::fabs(glm::dot(gap.normal, up)) < (edge ? TOP_Y : WALL_Y)) {
                arm -= up * (glm::dot(arm, up) * 0.9f);
                gap.normal = along(gap.normal, up);
            }
            touches.push_back({arm, gap.normal, -gap.distance});
        }
    };
    for (const float y : {lower, upper}) {
        for (const float side : {-1.0f, 1.0f}) {
            look({side * x, y, -z}, {side * x, y, z});
            look({-x, y, side * z}, {x, y, side * z});
            for (const float end : {-1.0f, 1.0f}) look({side * x, y, end * z}, {side * x, y, end * z});
        }
        if (upper - lower < radius / 2) break;
    }
    return touches;
}

bool WheeledBody::fits(const Node3D& node, const Transform& place) {
    constexpr float SCRATCH_M = 0.08f;
    const Transform before = std::exchange(_place, place);
    gather(node, 0);
    const std::vector<Touch> there = touches();
    _place = before;
    return std::none_of(there.begin(), there.end(), [](const Touch& touch) { return touch.depth > SCRATCH_M; });
}

// Its wheels climb a rock, or jump a hedge, and the body hangs on that. What stands before or beside it does not reach so far in.
void WheeledBody::let_over() {
    constexpr float EDGE_M = 0.5f, LIES_M = 0.05f, LOW_M = 2, NARROW_M = 3;
    const float aside = std::max(_build.size.x / 2 - EDGE_M, 0.1f), ends = std::max(_build.size.z / 2 - EDGE_M - aside, 0.1f);
    const auto at = [&](float z) { return _place.position + _place.rotation * Vec3(0, _bottom + aside, z) - _near->origin(); };
    const Round inside{{at(-ends), at(ends)}, aside};
    for (const Piece& piece : _near->pieces()) {
        const Vec3 size = piece.row->shape->bounds.size() * glm::abs(piece.row->scale);
        const bool low = piece.row->look.layer == LAYER_KERB || piece.row->bounds.high.y < _place.position.y + LOW_M;
        const bool narrow = std::min(size.x, size.z) < NARROW_M;
        if (low && narrow && Surroundings::gap(piece, inside).distance < LIES_M &&
            std::find(_passes.begin(), _passes.end(), piece.row) == _passes.end())
            _passes.push_back(piece.row);
    }
}

void WheeledBody::meet_things(float delta_s) {
    std::vector<Touch> touches = this->touches();
    if (touches.empty()) return;
    for (int round = 0; round < 8; ++round) {
        for (Touch& touch : touches) {
            const float into = glm::dot(speed_at(touch.arm), touch.normal);
            const float wish = touch.pushed - (into < -1 ? 1 + BOUNCE / 8 : 1.0f) * into / resistance(touch.normal, touch.arm);
            const float now = std::max(wish, 0.0f);
            push(touch.normal * (now - touch.pushed), touch.arm);
            touch.pushed = now;
        }
    }
    for (Touch& touch : touches) {
        const Vec3 speed = speed_at(touch.arm), sliding = speed - touch.normal * glm::dot(speed, touch.normal);
        const float length = glm::length(sliding);
        if (length < 1e-4f) continue;
        const Vec3 way = sliding / length;
        push(way * -std::min(length / resistance(way, touch.arm) / static_cast<float>(touches.size()), SCRAPE * touch.pushed), touch.arm);
    }
    // Out of what it is in, a good part of the way at a time.
    Vec3 out(0);
    for (const Touch& touch : touches)
        if (const float left = touch.depth - 0.005f - glm::dot(out, touch.normal); left > 0) out += touch.normal * left;
    _place.position += out * 0.5f;
}
