#include "engine/physics/walking_body.h"

#include "base/flat.h"
#include "base/log.h"
#include "engine/physics/surroundings.h"
#include "engine/scene/scene_tree.h"

#include <algorithm>

namespace {

constexpr float LEAVING = 0.05f;  // m/s upward from which a body is no longer held by its floor
const Vec3 UP(0, 1, 0);

Round upright(const Vec3& feet, float radius, float height) {
    return {{feet + Vec3(0, radius, 0), feet + Vec3(0, std::max(height - radius, radius), 0)}, radius};
}

// Along the floor: as fast as on flat ground, or over an edge without losing its pace.
Vec3 along_floor(const Vec3& way, const Vec3& floor, bool edge) {
    const Vec3 h = flat(way);
    const float length = glm::length(h);
    if (length < 1e-9f) return Vec3(0);
    const Vec3 slope(h.x, -(h.x * floor.x + h.z * floor.z) / floor.y, h.z);
    return edge ? slope : slope * (length / glm::length(slope));
}

}  // namespace

// One slide, in coordinates relative to the surroundings' origin.
struct WalkingBody::Slide {
    WalkingBody& body;
    Surroundings& near;
    Vec3 feet;
    bool grounded;  // moves by the floor's rules: began on a floor, or landed, and does not jump
    Vec3 floor_normal = UP;
    bool floor_edge = false;  // it stands on an edge, whose normal is no slope
    Vec3 walls[6];            // flat ones while grounded: nobody is pressed up a steep slope or into the floor
    Vec3 faces[6];            // as the same walls really lean
    int wall_count = 0;
    bool found_floor = false, wedged = false;

    Round round() const { return upright(feet, body._radius, body._height); }
    bool is_floor(const Meeting& met) const { return body.knows_floor && met.piece->kind != Piece::Kind::being && !steep(met.gap.normal); }
    bool steep(const Vec3& normal) const { return normal.y < std::cos(body.steepest) - 1e-3f; }
    void stand_on(const Meeting& met) {
        found_floor = true;
        floor_normal = met.gap.normal;
        floor_edge = Surroundings::on_edge(*met.piece, met.gap);
        body._floor = near.hit(*met.piece, met.gap, met.share);
    }
    void rest_on(const Meeting& met) {
        stand_on(met);
        for (const BodyHit& c : body._contacts)
            if (glm::dot(c.normal, met.gap.normal) > 0.999f) return;
        body._contacts.push_back(body._floor);
    }

    void leave_overlaps();
    void add_wall(const Vec3& normal);
    Vec3 clear_of_faces(const Vec3& way) const;
    Vec3 past_wall(const Vec3& way, const Vec3& wall) const;
    Vec3 past_walls(const Vec3& way) const;
    void move(const Vec3& way);
    void settle_on_floor();
};

// Small overlaps come from doors that move and from places that were set by hand. Nobody is pressed down through his floor.
void WalkingBody::Slide::leave_overlaps() {
    const float held = feet.y;
    for (int pass = 0; pass < 8; ++pass) {
        const Piece* deepest = nullptr;
        Gap worst;
        worst.distance = -body.margin * 0.25f;
        for (const Piece& piece : near.pieces()) {
            const Gap gap = Surroundings::gap(piece, round());
            if (gap.distance < worst.distance) {
                worst = gap;
                deepest = &piece;
            }
        }
        if (!deepest) return;
        const float most = deepest->kind == Piece::Kind::being ? 0.05f : body._radius;
        feet += worst.normal * std::min(body.margin - worst.distance, most);
        if (grounded) feet.y = std::max(feet.y, held);
        if (deepest->kind == Piece::Kind::being) return;
    }
}

void WalkingBody::Slide::add_wall(const Vec3& normal) {
    if (wall_count == 6) return;
    const Vec3 upright = flat(normal);
    faces[wall_count] = normal;
    walls[wall_count++] = grounded && glm::length(upright) > 0.05f ? glm::normalize(upright) : normal;
}

// Up over a sill or down a slope, beside a wall that leans a little into that way: as far off it as it takes, or it would
// hold the body there. Along the floor, or an edge underfoot would.
Vec3 WalkingBody::Slide::clear_of_faces(const Vec3& way) const {
    constexpr float LEAVES = 0.5f;
    Vec3 clear = way;
    for (int i = 0; i < wall_count; ++i) {
        if (walls[i].y != 0) continue;
        const Vec3 off = along_floor(walls[i], floor_normal, floor_edge);
        const float into = glm::dot(clear, faces[i]), leaves = glm::dot(off, faces[i]);
        if (into < 0 && leaves > LEAVES) clear -= off * (into / leaves);
    }
    return clear;
}

Vec3 WalkingBody::Slide::past_wall(const Vec3& way, const Vec3& wall) const {
    const float into = glm::dot(way, wall);
    if (into >= 0) return way;
    if (!body.knows_floor || wall.y < 0.01f || !steep(wall)) return way - wall * into;
    // Down a slope too steep to stand on, never up it.
    const Vec3 side = glm::normalize(flat(wall)), fall(0, way.y, 0);
    const Vec3 level = flat(way) - side * std::min(glm::dot(way, side), 0.0f);
    return level + (way.y < 0 ? fall - wall * glm::dot(fall, wall) : fall);
}

// The way as it may go on: along one wall, else along the edge between two, else not at all. Always made from
// the whole wish, so that a corner holds still.
Vec3 WalkingBody::Slide::past_walls(const Vec3& way) const {
    const float into = -1e-4f * glm::length(way);
    auto free = [&](const Vec3& v) {
        return std::none_of(walls, walls + wall_count, [&](const Vec3& wall) { return glm::dot(v, wall) < into; });
    };
    if (free(way)) return way;
    for (int i = 0; i < wall_count; ++i)
        if (const Vec3 v = past_wall(way, walls[i]); free(v)) return v;
    for (int i = 0; i < wall_count; ++i) {
        for (int k = 0; k < i; ++k) {
            const Vec3 edge = glm::cross(walls[i], walls[k]);
            const float length = glm::length(edge);
            if (length < 1e-3f) continue;
            const Vec3 v = edge * (glm::dot(way, edge) / (length * length));
            if (free(v) && v.y <= std::max(way.y, 0.0f) + 1e-6f) return v;
        }
    }
    return Vec3(0);
}

void WalkingBody::Slide::move(const Vec3& whole) {
    Vec3 wish = whole;
    float left = 1;
    const float began = feet.y;
    for (int i = 0; i < 6; ++i) {
        Vec3 way = past_walls(wish) * left;
        if (grounded) way = clear_of_faces(along_floor(way, floor_normal, floor_edge));
        if (glm::dot(way, way) < 1e-12f) break;
        const Meeting met = near.meet(round(), way, body.margin);
        feet += way * met.share;
        if (!met) break;
        left *= 1 - met.share;
        body._contacts.push_back(near.hit(*met.piece, met.gap, met.share));
        if (!is_floor(met) || body.velocity.y > LEAVING) {
            add_wall(met.gap.normal);
            continue;
        }
        stand_on(met);
        if (grounded) continue;
        grounded = true;
        wish = flat(wish);
        const int count = std::exchange(wall_count, 0);
        for (int k = 0; k < count; ++k) add_wall(Vec3(walls[k]));
    }
    // Wedged between steep faces, it stands on them.
    if (!grounded && body.knows_floor && wall_count > 1 && whole.y < 0 && began - feet.y < -whole.y * 0.01f) {
        found_floor = wedged = true;
        body._floor = body._contacts.back();
        body._floor.normal = UP;
    }
}

// Down to a floor that fell away, or to the one the body stands on.
void WalkingBody::Slide::settle_on_floor() {
    const float reach = grounded ? std::max(body.snap, 2 * body.margin) : 2 * body.margin;
    const Vec3 before = feet;
    found_floor = false;
    // Already on one: a wall beside it must not hide it.
    for (const Piece& piece : near.pieces()) {
        const Meeting touched{&piece, 0, Surroundings::gap(piece, round())};
        if (touched.gap.distance <= body.margin * 1.5f && is_floor(touched)) return rest_on(touched);
    }
    Vec3 down(0, -reach, 0);
    for (int i = 0; i < 3; ++i) {
        const Meeting met = near.meet(round(), down, body.margin);
        if (!met) break;
        feet += down * met.share;
        if (is_floor(met)) return rest_on(met);
        if (met.piece->kind == Piece::Kind::being) break;
        const Vec3 n = met.gap.normal;
        const float onward = glm::dot(flat(n), flat(body.velocity));
        if (grounded && onward < 0 && Surroundings::on_edge(*met.piece, met.gap)) {
            // Lifted half over a step: its edge carries the body until it is up.
            stand_on(met);
            body._floor.normal = UP;
            floor_edge = false;
            return;
        }
        // Off the edge of a stair in the direction of the walk, never back: just as far as it takes to get past.
        if (!grounded || onward <= 0) break;
        const Vec3 side = glm::normalize(flat(n));
        const float past = body._radius + 2 * body.margin - glm::dot(feet - met.gap.point, side);
        if (past > body._radius * 0.3f) break;
        feet += side * past * near.meet(round(), side * past, body.margin).share;
        down *= 1 - met.share;
    }
    feet = before;
}

WalkingBody::WalkingBody(float radius, float height, std::string name) : Node3D(std::move(name)), _radius(radius), _height(height) {
    _look.being = true;
}

WalkingBody::~WalkingBody() = default;

void WalkingBody::set_look(const BodyLook& look) {
    _look = look;
    if (_row) _row->look = look;
}

ShapePtr WalkingBody::feet_capsule() const { return capsule_shape(_radius, _height, Vec3(0, _height / 2, 0)); }

void WalkingBody::entering() {
    Node3D::entering();
    if (world()) _row = PhysicsWorld::of(*this).inside().add(this, feet_capsule(), _look);
}

void WalkingBody::left() {
    if (_row) PhysicsWorld::of(*this).inside().remove(_row);
    _row = nullptr;
    Node3D::left();
}

void WalkingBody::moved() {
    if (_row) PhysicsWorld::of(*this).inside().change(_row);
}

bool WalkingBody::met_wall() const {
    return std::any_of(_contacts.begin(), _contacts.end(), [](const BodyHit& c) { return c.normal.y < WALL_BELOW; });
}

void WalkingBody::slide(float delta_s) {
    _contacts.clear();
    if (!finite(velocity) || !finite(delta_s)) {
        log_warning("[physics] %s was given a speed that is no number; it stands still", name_of(*this).c_str());
        velocity = Vec3(0);
        return;
    }
    const Vec3 place = world_position(), way = velocity * delta_s;
    const bool grounded = _on_floor && knows_floor && velocity.y <= LEAVING;
    const float reach = glm::length(way) + 4 * margin;
    const Vec3 around(_radius + reach, reach, _radius + reach);
    PhysicsWorld::Inside& inside = PhysicsWorld::of(*this).inside();
    Surroundings& near = *inside.near;
    near.gather(inside, {place - around - Vec3(0, grounded ? snap : 0, 0), place + around + Vec3(0, _height, 0)}, {mask, {this}, true});

    Slide slide{*this, near, place - near.origin(), grounded};
    slide.leave_overlaps();
    if (grounded) {
        slide.floor_normal = _floor.normal;
        slide.floor_edge = _floor_edge;
    }
    slide.move(grounded ? flat(way) : way);
    if (knows_floor && velocity.y <= LEAVING && !slide.wedged) slide.settle_on_floor();

    _on_floor = slide.found_floor;
    _floor_edge = slide.floor_edge;
    if (!_on_floor) _floor = {};
    // A slope turns the way upward, but lifts nobody faster than he rose: whoever hopped against one and kept walking would
    // never come down on it.
    const float rose = std::max(velocity.y, 0.0f);
    velocity = slide.past_walls(velocity);
    velocity.y = _on_floor ? 0 : std::min(velocity.y, rose);
    set_world_position(slide.feet + near.origin());
}

BodyHit WalkingBody::would_meet(const Vec3& offset, const Vec3& way) const {
    if (!finite(offset) || !finite(way)) return {};
    const Round start = upright(world_position() + offset, _radius, _height);
    Box3 region = start.bounds();
    region.add(start.moved(way).bounds());
    region.low -= margin;
    region.high += margin;
    PhysicsWorld::Inside& inside = PhysicsWorld::of(*this).inside();
    Surroundings& near = *inside.near;
    near.gather(inside, region, {mask, {this}, true});
    const Round round = start.moved(-near.origin());
    Meeting first;
    first.gap.distance = 0;
    for (const Piece& piece : near.pieces())
        if (const Gap gap = Surroundings::gap(piece, round); gap.distance < first.gap.distance) first = {&piece, 0, gap};
    if (!first) first = near.meet(round, way, margin);
    return first ? near.hit(*first.piece, first.gap, first.share) : BodyHit{};
}

bool WalkingBody::step_up(const Vec3& direction, float highest, float reach) { return try_step(direction, highest, reach, nullptr); }

bool WalkingBody::step_up(const Vec3& direction, float highest, Surface only_on, float reach) {
    return try_step(direction, highest, reach, &only_on);
}

bool WalkingBody::try_step(const Vec3& direction, float highest, float reach, const Surface* only_on) {
    constexpr float TOO_STEEP = 0.45f, FLAT = 0.005f, CLEAR = 0.02f, ALONG = 0.3f, OFF_IT = 0.1f, JUTS_OUT = 0.2f;
    const Vec3 ahead = flat(direction);
    const float length = glm::length(ahead);
    if (!(length > 0.01f)) return false;
    Vec3 aside(0);
    const auto over = [&](const Vec3& way) {
        return would_meet(aside + Vec3(0, highest, 0), way * (_radius + reach) - Vec3(0, 2 * highest, 0));
    };
    const Vec3 way = ahead / length;
    BodyHit met = over(way);
    // What juts out of the wall beside him at the height of his head keeps nobody on the stairs.
    if (met && !met.being && met.share == 0 && flat_length(met.normal) > 0) {
        const Vec3 side = flat_way(met.normal);
        const float past = _radius + 2 * margin - glm::dot(world_position() - met.point, side);
        if (past > 0 && past < JUTS_OUT) {
            aside = side * past;
            met = over(way);
        }
    }
    if (met && !met.being && met.normal.y < TOO_STEEP) {
        // A post or a rail beside the step turns the way, as it does for whoever slides along it.
        const Vec3 side = flat_way(met.normal), past = way - side * glm::dot(way, side);
        if (glm::length(past) > ALONG) met = over(glm::normalize(past + side * OFF_IT));
    }
    if (!met || met.being || met.normal.y < TOO_STEEP || (only_on && met.surface != *only_on)) return false;
    // Going down, the edge just left behind is no step.
    if (glm::dot(flat(met.point - world_position()), ahead) <= 0) return false;
    const float rise = met.point.y - world_position().y;
    if (rise <= FLAT || rise > highest) return false;
    const Vec3 up(0, rise + CLEAR, 0);
    if (aside != Vec3(0) && !would_meet(up, Vec3(0))) aside = Vec3(0);
    set_world_position(world_position() + up + aside);
    velocity.y = 0;
    return true;
}

// --- looks between two steps ---

static Quat turn_of(const Node3D& node) {
    const Mat3 m(node.world_matrix());
    return glm::quat_cast(Mat3(glm::normalize(m[0]), glm::normalize(m[1]), glm::normalize(m[2])));
}

BetweenSteps::BetweenSteps(std::string name, bool turns) : Node3D(std::move(name)), _turns(turns) {
    run_steps(true, 10000);
    run_frames(true, -10000);
}

void BetweenSteps::jump() {
    _fresh = true;
    if (!_held) set_transform({});
}

void BetweenSteps::set_held(bool on) {
    _held = on;
    _fresh = true;
    set_transform({});
}

void BetweenSteps::step(float) {
    const auto* body = dynamic_cast<const Node3D*>(parent());
    if (!body || _held) return;
    constexpr float LEAP = 2;
    const Vec3 place = body->world_position();
    const bool leaps = _fresh || glm::distance(place, _now) > LEAP;
    _before = leaps ? place : _now;
    _now = place;
    if (_turns) {
        const Quat turn = turn_of(*body);
        _turn_before = leaps ? turn : _turn_now;
        _turn_now = turn;
    }
    _fresh = false;
}

void BetweenSteps::frame(float) {
    const auto* body = dynamic_cast<const Node3D*>(parent());
    if (!body || _fresh || _held) return;
    // A body moved since its last step, by a teleport for one, is shown where it is.
    if (body->world_position() != _now) return set_transform({});
    const float share = tree()->step_fraction();
    Transform between{body->to_local(lerp(_before, _now, share))};
    if (_turns && _turn_before != _turn_now) between.rotation = glm::inverse(_turn_now) * glm::slerp(_turn_before, _turn_now, share);
    set_transform(between);
}
