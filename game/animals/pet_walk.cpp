// How a dog gets about: behind its person, home, and around what is in the way.
#include "base/flat.h"
#include "base/random.h"
#include "engine/render/camera3d.h"
#include "game/animals/dog_figure.h"
#include "game/animals/farm_pet.h"
#include "game/common/farm_water_query.h"
#include "game/common/ground.h"
#include "game/common/people.h"
#include "rules/map.h"

#include <algorithm>

namespace {

constexpr float GRAVITY = 28, STEP_M = 0.35f, PADDLE_DEPTH = 0.5f;
constexpr float TRAIL_M = 0.7f;  // between two of the person's footprints
// At one footprint each 0.7 m the trail reaches back about 49 m; beyond that the oldest is
// dropped.
constexpr size_t TRAIL_LENGTH = 70;
constexpr float LEAP_M = 22, LEAP_PAUSE_S = 1.2f;
constexpr float FAR_FROM_HOME_M = 40, HOMESICK_S = 10;

Vec3 turned(const Vec3& v, float angle) { return from_yaw(angle) * v; }

// Over its feet; not a number where there is none.
float water_over(const Node3D& dog) { return farm_water_query::sample_surface_y(&dog, dog.position()) - dog.position().y; }

}  // namespace

// --- the person ---

// Remembers where the person went and which way it last walked: turning on the spot sends no dog round it.
void FarmPet::watch_person() {
    // No delta is handed in, so each call counts as a sixtieth of a second, and the speeds are
    // right only if it is called at that rate.
    constexpr float STEP_S = 1.0f / 60;
    if (!_person) return;
    const Vec3 now = _person->world_position();
    _heard_s += STEP_S;
    const Vec3 way = now - _person_at;
    const float far = flat_length(way);
    // _person_at stays where it is until 12 cm have come together, so slow steps add up instead of
    // being lost one by one.
    if (far < 0.12f) {
        if ((_person_still_s += STEP_S) > 0.3f) _person_speed = 0;
        // After 0.3 s of standing the clock is set back in each call, or the long pause would make
        // the next speed far too small.
        if (_person_still_s > 0.3f) _heard_s = 0;
        return;
    }
    // A jump of 5 m or more is no walking: the new place is taken over below, but heading and
    // speed stay as they were.
    if (far < 5) {
        _heading = flat_way(way);
        const float speed = far / _heard_s;
        // Moves 40 % of the way to the measured speed: from 0 towards 5 m/s it gives 2, then 3.2.
        _person_speed += (speed - _person_speed) * 0.4f;
    }
    _person_at = now;
    _heard_s = _person_still_s = 0;
    if (_mode != Mode::follow) return;
    if (_trail.empty() || glm::distance(_trail.back(), now) > TRAIL_M) _trail.push_back(now);
    if (_trail.size() > TRAIL_LENGTH) _trail.pop_front();
}

// In the person's vehicle nobody sees it. Afterwards it stands on the side where the driver does not get out.
bool FarmPet::ride() {
    const bool rides = _mode == Mode::follow && !_told && _rider && _person && _rider->rides();
    if (rides) {
        // The dog is carried along unseen, and the last seat remembered tells where to set it down
        // after the ride.
        _seat = _person->world_position();
        set_position(_seat);
        if (!std::exchange(_riding, true)) {
            end_rest();
            _emote = Emote::none;
            _figure->stand();
            set_visible(false);
        }
        return true;
    }
    if (!std::exchange(_riding, false)) return false;
    set_visible(true);
    // The way from the driver to the seat is continued to the other side: seat at x = 10, driver
    // out at x = 12, so the dog is put at x = 8. If the two are too close together or too far
    // apart for that, a fixed 1.6 m is taken.
    const Vec3 driver = _person ? _person->world_position() : _seat + Vec3(1.6f, 0, 0);
    Vec3 aside = _seat - driver;
    aside.y = 0;
    if (glm::length(aside) < 0.5f || glm::length(aside) > 6) aside = Vec3(1.6f, 0, 0);
    put(free_spot(Vec3(_seat.x, driver.y, _seat.z) + aside));
    _trail.clear();
    return false;
}

// --- following ---

void FarmPet::follow(float delta_s) {
    if (!_person) return hold(delta_s);
    follow_at(_def.follow_dist, delta_s);
}

// Aims for a place behind the person and a little to the right, and decides in this order: leap if
// there is no getting on, hold if near enough, else walk by the trail. It needs a person; follow()
// checks that.
void FarmPet::follow_at(float distance, float delta_s) {
    const Vec3 person = _person->world_position(), right = glm::cross(_heading, Vec3(0, 1, 0));
    const Vec3 place = person - _heading * distance + right * 0.55f;
    const float away = flat_distance(position(), place), to_person = flat_distance(position(), person);
    _leap_wait_s = std::max(0.0f, _leap_wait_s - delta_s);
    // To and fro before a fence is no way either.
    if (away < _nearest_m - 0.5f || _person_speed > 0.3f) _nearest_m = away, _no_nearer_s = 0;
    _no_nearer_s += delta_s;
    // Three signs of being lost: too far away, 5 s of halts counted below, or 6 s without getting
    // half a metre nearer. The pause keeps leaps apart.
    if ((away > LEAP_M || _lost_s > 5 || _no_nearer_s > 6) && _leap_wait_s <= 0) return leap();

    // Beside its person it is where it should be, too, as long as nobody walks.
    const bool close = _person_speed < 0.1f && to_person < distance * 1.35f && to_person > 0.8f;
    // Two limits, so that it does not start and stop at the edge: with a distance of 2 m it halts
    // within 1.1 m and sets off again beyond 2.1 m.
    _holding = close || away < distance * (_holding ? 1.05f : 0.55f);
    if (_holding) {
        _sprints = false;
        _speed = _lost_s = _stuck_s = _no_nearer_s = 0;
        _nearest_m = away;
        _trail.clear();
        // Whoever comes along finds the way free.
        if (_person_speed > 0.3f && to_person < 0.9f)
            return walk(right * (glm::dot(right, position() - person) < 0 ? -1.0f : 1.0f), 1.6f, delta_s);
        const Vec3 eyes = person + Vec3(0, 1.55f, 0);
        _figure->look_at(&eyes);
        face(person - position(), delta_s, 3.5f);
        return hold(delta_s);
    }
    _figure->look_at(nullptr);
    const float speed = follow_speed(away, distance, delta_s);
    const Vec3 next = next_on_trail(place);
    walk(next - position(), speed, delta_s);
    if (!progresses(delta_s)) {
        // progresses() says no only after half a second without headway, hence 0.5 here. Setting
        // _look_s to 0 has the way looked at again in the next step.
        _lost_s += 0.5f;
        _look_s = 0;
    } else if (_stuck_s == 0) {
        // progresses() also says yes while it is still waiting; only a _stuck_s of 0 means that
        // ground was really gained, and only that clears the count.
        _lost_s = 0;
    }
}

// Picks the pace by how many follow distances are missing. With 2 m, it sprints from 6.8 m until
// it is within 4 m, goes faster than its run beyond 11 m, and slows down below 2.7 m: at 1.9 m to
// 0.675 of the speed, at 1.1 m to 0.35.
float FarmPet::follow_speed(float away, float distance, float delta_s) {
    if (away < 2 * distance) _sprints = false;
    else if (away > 3.4f * distance) _sprints = true;
    float speed = _sprints ? _def.run_speed : _def.follow_speed;
    // Must outpace the person, or the gap would never close: at 10 m/s the dog does at least 11.2.
    if (away > 5.5f * distance) speed = std::max(1.12f * _def.run_speed, _person_speed * 1.08f + 0.4f);
    else if (_sprints) speed = std::max(speed, std::min(_person_speed, speed + (away - 3.4f * distance)));
    if (away < 1.35f * distance) {
        speed *= 0.35f + 0.65f * clamp((away - 0.55f * distance) / (0.8f * distance), 0.0f, 1.0f);
        _sprints = false;
    }
    // From standing it has its speed at once; later changes are smoothed.
    if (_speed <= 0.01f) _speed = speed;
    else _speed += (speed - _speed) * std::min(1.0f, 6 * delta_s);
    return _speed;
}

// Without full care nothing is tested and each way counts as free, as walk() then moves the dog
// without physics, too.
bool FarmPet::clear_way(const Vec3& to) const { return _care != Care::full || clear_between(position(), to); }

// Sweeps a ball of 0.22 m at 0.62 m above the feet. Its lower edge is at 0.40 m, just over STEP_M,
// so a step that the dog can climb does not block the way.
bool FarmPet::clear_between(const Vec3& from, const Vec3& to) const {
    if (std::abs(to.y - from.y) > 0.6f || flat_distance(from, to) > 14) return false;
    constexpr Vec3 BREAST{0, STEP_M + 0.27f, 0};
    return !PhysicsWorld::of(*this).sweep(from + BREAST, to + BREAST, 0.22f, {.mask = PET_MASK, .except = {this}});
}

// Straight ahead where the way is free, else where the person walked: that led through the door.
Vec3 FarmPet::next_on_trail(const Vec3& goal) {
    while (!_trail.empty() && flat_distance(_trail.front(), position()) < 0.45f) _trail.pop_front();
    // Sweeps cost time, so the answer is kept for 0.15 s, which is nine calls.
    if ((_look_s -= 1.0f / 60) <= 0) {
        _look_s = 0.15f;
        const Vec3 person = _person->world_position();
        // The person must be in reach as well as the goal: the place behind it can be free while a
        // wall stands between the two.
        _way_is_clear = clear_way(goal) && (_care != Care::full || clear_way(person));
        // Corners that need not be walked out.
        if (!_way_is_clear)
            for (size_t ahead : {size_t(12), size_t(5), size_t(2)})
                if (_trail.size() > ahead && clear_way(_trail[ahead])) {
                    // The front is the oldest footprint, so this drops all before the one that can
                    // be reached directly. The farthest is tried first.
                    _trail.erase(_trail.begin(), _trail.begin() + static_cast<std::ptrdiff_t>(ahead));
                    break;
                }
    }
    return _way_is_clear || _trail.empty() ? goal : _trail.front();
}

// Only the angle to the camera counts, about 57 degrees to each side; what a wall hides is still
// in the picture. Without a camera nothing is.
bool FarmPet::in_picture(const Vec3& place) const {
    const Camera3D* camera = tree() ? Camera3D::current_of(*tree()) : nullptr;
    if (!camera) return false;
    const Vec3 way = place + Vec3(0, 0.4f, 0) - camera->world_position();
    const float far = glm::length(way);
    return far < 1 || glm::dot(way / far, camera->forward()) > 0.55f;  // wider than any screen
}

// What no way solves. It comes running from where nobody looks, rather not from behind another fence.
void FarmPet::leap() {
    // Set before the search, so that a search in vain is not repeated in each step either.
    _leap_wait_s = LEAP_PAUSE_S;
    const Vec3 person = _person->world_position();
    std::optional<Vec3> spot;
    for (auto step = _trail.rbegin(); step != _trail.rend() && !spot; ++step)
        if (const float far = flat_distance(*step, person); far > 5 && far < 18 && !in_picture(*step)) spot = *step;
    // Four rounds of eight directions, beginning behind the person: at 9 m, then 5 m, with a clear
    // way to the person; then both again without asking for one.
    for (int i = 0; i < 32 && !spot; ++i) {
        Vec3 place = person - turned(_heading, TAU / 8 * static_cast<float>(i)) * (i % 16 < 8 ? 9.0f : 5.0f);
        place.y = ground_below({place.x, person.y, place.z});
        if (!in_picture(place) && fits(place) && (i >= 16 || clear_between(place, person))) spot = place;
    }
    if (!spot) return;
    put({spot->x, std::abs(spot->y - person.y) < 3 ? spot->y : person.y, spot->z});
    while (!_trail.empty() && flat_distance(_trail.front(), *spot) > 1) _trail.pop_front();
    _holding = _sprints = false;
    _lost_s = _stuck_s = _no_nearer_s = 0;
    // Starts the measure afresh at the limit, so that the first steps from the new spot count as
    // getting nearer.
    _nearest_m = LEAP_M;
}

void FarmPet::put_beside_person() {
    if (!_person) return;
    const Vec3 person = _person->world_position(), right = glm::cross(_heading, Vec3(0, 1, 0));
    put(free_spot(person - _heading * 1.4f + right * 0.9f));
    _yaw = std::atan2(_heading.x, _heading.z);
    _trail.clear();
}

// --- the server's word, and home ---

void FarmPet::obey_server(float delta_s) {
    // Needs a place in _told; the caller has to see to that.
    const float away = flat_distance(position(), *_told);
    if (away < 0.65f) return idle_at_place(delta_s);
    _pause_s = 0;
    const float speed = away > 8 ? 4 : _mode == Mode::follow ? 2.4f : 1.15f;
    if (on_its_plot()) go(*_told, speed, 0.5f, delta_s);
    else walk(*_told - position(), speed, delta_s);
    // Each halt adds half a second, so the third, at 1.5, exceeds the limit and the goal is moved
    // to a spot where the dog fits.
    if (!progresses(delta_s) && (_lost_s += 0.5f) > 1.2f) {
        _lost_s = 0;
        _told = free_spot(*_told);
    }
}

// Runs to the middle of its yard and then changes to plot mode. A dog without a home changes at
// once.
void FarmPet::go_home(float delta_s) {
    if (_home < 0) return set_mode(Mode::plot);
    const Vec3 home = cell_place(yard().middle());
    const bool arrived = flat_distance(position(), home) < 1.4f;
    if (!arrived) {
        if (on_its_plot()) go(home, _def.run_speed, 0.85f, delta_s);
        else walk(home - position(), _def.run_speed, delta_s);
        if (!progresses(delta_s)) _lost_s += 0.5f;
        // It may be set down at home early if its person is over 40 m off and nobody sees it.
        // Otherwise it needs 10 s of halts, and 30 s while it is in the picture, so that it does
        // not vanish before the player's eyes.
        const bool gone = _person && flat_distance(position(), _person->world_position()) > FAR_FROM_HOME_M && !in_picture(position());
        if (!gone && _lost_s < HOMESICK_S) return;
        if (in_picture(position()) && _lost_s < 3 * HOMESICK_S) return;
        put_home();
    }
    set_mode(Mode::plot);
    came_home();
}

// --- steps ---

bool FarmPet::go(const Vec3& goal, float speed, float arrive, float delta_s) {
    if (flat_distance(position(), goal) < arrive) {
        _way.clear();
        return true;
    }
    // The route is kept until the goal has moved by more than a metre; a search in each step would
    // be wasted.
    if (_way.empty() || flat_distance(_way_to, goal) > 1) {
        _way_to = goal;
        _way = {goal};
        const Vec3 origin = plot_origin();
        std::vector<Cell> cells = yard().way(PBC::world_to_cell(origin, position()), PBC::world_to_cell(origin, goal));
        // _way is stored backwards, the goal first and the next cell last, so that pop_back takes
        // off what is reached. The first and last cells are left out: of five, cells 3, 2 and 1
        // are pushed. With no cells it goes straight to the goal.
        for (size_t i = cells.size(); i-- > 2;) _way.push_back(cell_place(cells[i - 1]));
    }
    while (_way.size() > 1 && flat_distance(position(), _way.back()) < 0.8f) _way.pop_back();
    walk(_way.back() - position(), speed, delta_s);
    return false;
}

void FarmPet::walk(const Vec3& direction, float speed, float delta_s) {
    Vec3 way = flat_way(direction);
    if (way == Vec3(0)) return hold(delta_s);
    if (_care != Care::full) {
        // Without physics it must not overshoot: the step is no longer than what is left of the
        // way.
        Vec3 next = position() + way * std::min(speed * delta_s, flat_length(direction));
        next.y = ground_below(next);
        set_position(next);
        return face(way, delta_s, 6);
    }
    // The probe is lifted by 3 cm, so that the floor itself is not taken for an obstacle.
    if (would_meet({0, 0.03f, 0}, way * 0.28f)) {
        if (!low_enough(way)) way = around(way);
        else if (on_floor()) step_up(way, STEP_M + 0.15f);  // once it is close enough; the exact height is known already
    }
    _stood_s = 0;
    velocity.x = way.x * speed;
    velocity.z = way.z * speed;
    fall(delta_s);
    if (way != Vec3(0)) face(way, delta_s, 5.5f);
}

// Whether what is ahead is a step that it can climb.
bool FarmPet::low_enough(const Vec3& way) const {
    const Vec3 ahead = position() + way * (radius() + 0.22f);
    // Looks down from 0.9 m just in front of the body to find the top of the obstacle. No hit, or
    // a top steeper than about 63 degrees, is no step.
    const BodyHit top = PhysicsWorld::of(*this).ray(ahead + Vec3(0, 0.9f, 0), ahead + Vec3(0, 0.03f, 0),
                                                    {.mask = PET_MASK, .except = {this}});
    return top && top.normal.y > 0.45f && top.point.y - position().y <= STEP_M + 0.01f;
}

// The first way that is free for the next steps, beginning with the one along the wall.
Vec3 FarmPet::around(const Vec3& wish) {
    const auto free = [this](const Vec3& way) { return !would_meet({0, 0.03f, 0}, way * 0.5f); };
    for (const BodyHit& wall : contacts()) {
        if (wall.normal.y > WALL_BELOW) continue;
        const Vec3 out = flat_way(wall.normal);
        // Takes away the part that points into the wall: wish (0.6, 0, 0.8) against a wall facing
        // (-1, 0, 0) leaves (0, 0, 0.8). Head-on nothing is left, and _side decides between left
        // and right.
        Vec3 along = wish - out * std::min(0.0f, glm::dot(wish, out));
        along = glm::length(along) > 0.2f ? flat_way(along) : Vec3(-out.z, 0, out.x) * _side;
        if (free(along)) return along;
        break;
    }
    // Small turns first. progresses() flips _side at each halt, so the next search begins on the
    // other side.
    for (const float angle : {0.4f, -0.4f, 0.8f, -0.8f, 1.2f, -1.2f, PI / 2, -PI / 2, 2.2f, -2.2f})
        if (const Vec3 way = turned(wish, angle * _side); free(way)) return way;
    return wish;
}

bool FarmPet::afloat() const {
    constexpr float BOBS_M = 0.1f;
    // Where there is no water the comparison with not-a-number is false, so dry land needs no case
    // of its own.
    return water_over(*this) > PADDLE_DEPTH - BOBS_M;
}

bool FarmPet::stands_in_water() const {
    constexpr float PUDDLE_M = 0.1f;
    return water_over(*this) > PUDDLE_M;
}

void FarmPet::fall(float delta_s) {
    // In deep water it paddles, its back in the air.
    const float afloat = farm_water_query::sample_surface_y(this, position()) - PADDLE_DEPTH;
    // Aims to reach the floating height in one step, but at 2 m/s at most, so it rises gently from
    // below. On dry land the comparison is false and gravity applies.
    if (position().y < afloat + 0.05f) velocity.y = clamp((afloat - position().y) / delta_s, -2.0f, 2.0f);
    else velocity.y = on_floor() ? 0 : velocity.y - GRAVITY * delta_s;
    slide(delta_s);
    // Through a hole, or off the world.
    if (velocity.y < -16) put(free_spot(_person && _mode == Mode::follow ? _person->world_position() : _progress));
}

void FarmPet::hold(float delta_s) {
    if (_care != Care::full) return;
    velocity.x = velocity.z = 0;
    // A body that stands needs no physics, but now and then somebody takes the floor away.
    if (!on_floor() || _stood_s > 1.5f) _stood_s = 0;
    // On the floor physics runs for the first 0.3 s of each 1.5 s. In the air _stood_s is set to 0
    // in each call, so it goes on falling.
    if ((_stood_s += delta_s) < 0.3f) fall(delta_s);
}

void FarmPet::face(const Vec3& direction, float delta_s, float rate) {
    if (flat_length(direction) < 0.01f) return;
    _yaw = lerp_angle(_yaw, std::atan2(direction.x, direction.z), std::min(1.0f, rate * delta_s));
}

// Keeps count between calls, so it wants one call per step. It says no once for each half second
// in which the dog has not come 0.25 m from _progress.
bool FarmPet::progresses(float delta_s) {
    if (flat_distance(position(), _progress) > 0.25f) {
        _progress = position();
        _stuck_s = 0;
        return true;
    }
    if ((_stuck_s += delta_s) < 0.5f) return true;
    // Not quite 0, because follow_at() reads 0 as ground gained.
    _stuck_s = 0.001f;
    _side = -_side;
    return false;
}

// --- places ---

float FarmPet::ground_below(const Vec3& place) const {
    if (_care == Care::full) {
        const BodyHit floor = PhysicsWorld::of(*this).ray(place + Vec3(0, 0.9f, 0), place - Vec3(0, 4, 0),
                                                          {.mask = PET_MASK, .except = {this}});
        // fmax ignores not-a-number: without water the floor counts, in deep water the paddling
        // height.
        if (floor) return std::fmax(floor.point.y + 0.01f, farm_water_query::sample_surface_y(this, place) - PADDLE_DEPTH);
    }
    const float grass = MC::slot_at_world(place) >= 0 ? PBC::PLOT_SURFACE_Y : 0.0f;
    const float ground = height_at_raw(find_terrain(this), place.x, place.z);
    // Off the terrain the given height is kept, so no not-a-number gets into a position.
    if (std::isnan(ground)) return place.y;
    return std::fmax(ground + grass, farm_water_query::sample_surface_y(this, place) - PADDLE_DEPTH);
}

bool FarmPet::fits(const Vec3& place) const {
    return !PhysicsWorld::of(*this).touches(place + Vec3(0, 0.55f, 0), radius() + 0.1f, {.mask = PET_MASK, .except = {this}});
}

// Tries the wish itself, then eight places on each of four rings, the nearest first, skipping
// those 1.5 m or more above or below. If none fits the first is returned all the same, so callers
// cannot rely on the place being free.
Vec3 FarmPet::free_spot(const Vec3& wish) const {
    const auto on_ground = [this](Vec3 place) {
        place.y = ground_below(place);
        return place;
    };
    const Vec3 first = on_ground(wish);
    if (fits(first)) return first;
    for (const float far : {1.2f, 2.2f, 3.5f, 5.0f})
        for (int i = 0; i < 8; ++i) {
            const Vec3 place = on_ground(wish + turned({far, 0, 0}, -TAU / 8 * static_cast<float>(i)));
            if (std::abs(place.y - wish.y) < 1.5f && fits(place)) return place;
        }
    return first;
}

void FarmPet::put(Vec3 place) {
    place.y = ground_below(place);
    velocity = Vec3(0);
    set_position(place);
    _glide->jump();
    // progresses() must measure from here, and the old route began elsewhere, so it is dropped.
    _progress = place;
    _way.clear();
    _pace = 0;
}
