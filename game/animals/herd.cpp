/*
 * Moves animals about a plane so that they keep out of each other, out of vehicles and within
 * their pens. Bodies are lines with a radius, and room_at turns pen, visitors and neighbours into
 * one number that is negative on overlap. The caller advances one animal at a time: it is pushed
 * off vehicles first, then rests until its idle time is over, set_out picks a target, and later
 * calls walk there step by step. Places are indices into the member list; the visitors are read
 * here but not changed.
 */
#include "game/animals/herd.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

constexpr float ARRIVED_M = 0.07f, SHORTEST_WALK_M = 0.12f;
constexpr int TRIES = 32;
constexpr float BRUSH = 0.3f;  // share of its width: so far one squeezes past another
constexpr float HURRY = 5;     // times as fast

// An animal seen from above: a line from tail to nose with something around it.
struct Outline {
    Vec2 tail, nose;
    float half;
};

// With nose 0.5 and half 0.2 the line ends 0.3 ahead and its rounding reaches to 0.5. One wider
// than long shrinks to a circle instead of turning inside out. Yaw 0 looks along +y, hence
// atan2(x, y) elsewhere.
Outline outline(const Herd::Member& animal, const Herd::Stance& stance) {
    const Vec2 ahead(std::sin(stance.yaw), std::cos(stance.yaw));
    return {stance.at - ahead * std::max(animal.tail - animal.half, 0.0f), stance.at + ahead * std::max(animal.nose - animal.half, 0.0f),
            animal.half};
}

// With the ground that it soon comes over.
Outline outline(const Comer& comer) {
    const Vec2 end = comer.way * (comer.half.y - comer.half.x);
    return {comer.middle - end, comer.middle + end + comer.way * (comer.speed * Comer::NOTICED_S), comer.half.x};
}

float distance_to_line(Vec2 point, Vec2 from, Vec2 to) {
    const Vec2 way = to - from;
    const float long2 = glm::dot(way, way);
    const float share = long2 > 0 ? clamp(glm::dot(point - from, way) / long2, 0.0f, 1.0f) : 0;
    return glm::distance(point, from + way * share);
}

float side_of(Vec2 point, Vec2 from, Vec2 to) { return (to.x - from.x) * (point.y - from.y) - (to.y - from.y) * (point.x - from.x); }

// Lines that do not cross are nearest to each other at one of their four ends, so four distances
// are enough. Two side by side at 0.5 with half 0.2 each leave 0.1; crossing ones give minus both
// halves, the lowest there is.
float gap(const Outline& a, const Outline& b) {
    const bool cross = side_of(a.tail, b.tail, b.nose) * side_of(a.nose, b.tail, b.nose) < 0 &&
        side_of(b.tail, a.tail, a.nose) * side_of(b.nose, a.tail, a.nose) < 0;
    const float lines = cross ? 0
                              : std::min({distance_to_line(a.tail, b.tail, b.nose), distance_to_line(a.nose, b.tail, b.nose),
                                          distance_to_line(b.tail, a.tail, a.nose), distance_to_line(b.nose, a.tail, a.nose)});
    return lines - a.half - b.half;
}

float reach(const Herd::Member& animal) { return std::max(animal.nose, animal.tail); }

// Below 0 as far as it sticks out.
float room_in(const Rect& pen, const Outline& animal) {
    if (pen.w <= 0 || pen.h <= 0) return 1e9f;
    const Vec2 low = glm::min(animal.tail, animal.nose) - animal.half, high = glm::max(animal.tail, animal.nose) + animal.half;
    return std::min({low.x - pen.x, low.y - pen.y, pen.x + pen.w - high.x, pen.y + pen.h - high.y});
}

// The way back in for who turns beside the pen's edge: aside, as far as its nose or tail would stick out.
Vec2 way_in(const Rect& pen, const Outline& animal) {
    // Too far to the low side gives a positive part, too far to the high side a negative one: in a
    // pen from 0 to 4, a body from -0.3 to 0.7 gets +0.3. One longer than the pen can get both at
    // once.
    if (pen.w <= 0 || pen.h <= 0) return {0, 0};
    const Vec2 low = glm::min(animal.tail, animal.nose) - animal.half, high = glm::max(animal.tail, animal.nose) + animal.half;
    return glm::max(Vec2(pen.x, pen.y) - low, 0.0f) - glm::max(high - Vec2(pen.x + pen.w, pen.y + pen.h), 0.0f);
}

}  // namespace

const Gait& gait_of(Id animal) {
    static constexpr Gait HEN{0.42f, 0.42f, 0.05f, 0.1f, 11}, PIG{0.48f, 0.65f, 0.045f, 0.14f, 7.5f}, COW{0.38f, 0.8f, 0.035f, 0.05f, 6},
        SHEEP{0.44f, 0.72f, 0.04f, 0.08f, 8}, OTHER{0.5f, 0.7f, 0.04f, 0.07f, 8};
    if (animal == id("animal_hen")) return HEN;
    if (animal == id("animal_pig")) return PIG;
    if (animal == id("animal_cow")) return COW;
    if (animal == id("animal_sheep")) return SHEEP;
    return OTHER;
}

int Herd::add(const Member& member) {
    // Filling a gap or growing at the end leaves the places of the others as they are. A member
    // needs a gait, since a missing one marks a gap.
    auto free = std::find_if(_members.begin(), _members.end(), [](const Member& m) { return !m.gait; });
    if (free == _members.end()) free = _members.insert(free, Member{});
    *free = member;
    free->phase = _chance.range(0, 2 * PI);
    rest(*free);
    const int place = static_cast<int>(free - _members.begin());
    const Stance stands = free_place(place);
    free->at = stands.at;
    free->yaw = stands.yaw;
    return place;
}

void Herd::keep_in(int place, const Rect& pen) {
    Member& member = _members[place];
    // The same pen again disturbs nobody. With a new one the walk ends and the idle time is over,
    // so the next advance looks for a target inside.
    if (std::exchange(member.pen, pen) == pen) return;
    member.walking = false;
    member.idle_s = 0;
}

// Erasing would shift the places behind it. The place must not be advanced until add has filled it
// again.
void Herd::remove(int place) { _members[place].gait = nullptr; }

void Herd::rest(Member& member) {
    member.walking = false;
    member.idle_s = _chance.range(1.8f, 4.5f);
}

float Herd::room_at(int place, const Stance& stance) const {
    const Member& me = _members[place];
    const Outline mine = outline(me, stance);
    float least = room_in(me.pen, mine);
    for (const Comer& visitor : visitors) least = std::min(least, gap(mine, outline(visitor)));
    for (int i = 0; i < static_cast<int>(_members.size()); ++i) {
        const Member& other = _members[i];
        if (i == place || !other.gait) continue;
        const Vec2 apart = other.at - stance.at;
        // Whoever is farther than both reaches and the least so far cannot lower it: with reaches
        // of 0.5 each and 0.4 found, anybody beyond 1.4 is skipped.
        const float far = reach(me) + reach(other) + std::max(least, 0.0f);
        if (least < 1e8f && glm::dot(apart, apart) > far * far) continue;
        least = std::min(least, gap(mine, outline(other, {other.at, other.yaw})));
    }
    return least;
}

// Several are put on one spot: each stands as near to it as it can.
Herd::Stance Herd::free_place(int place) const {
    constexpr float STEP_M = 0.3f, FARTHEST_M = 6;
    constexpr int AROUND = 12, TURNS = 4;
    const Member& me = _members[place];
    Stance best{me.at, me.yaw};
    float most = room_at(place, best);
    const float farthest = me.pen.w > 0 ? FARTHEST_M : me.gait->radius;
    // Rings 0.3 apart, each with 12 directions and 4 headings 45 degrees apart: i = 6 is direction
    // 1, turned by 90. It stops at the first free place; if there is none, the one with the most
    // room is kept. A hen without a pen gets a single ring, as 0.6 is beyond its radius of 0.42.
    for (float away = STEP_M; most < 0 && away < farthest; away += STEP_M)
        for (int i = 0; i < AROUND * TURNS && most < 0; ++i) {
            const float angle = 2 * PI * static_cast<float>(i / TURNS) / AROUND;
            const Stance there{me.at + Vec2(std::sin(angle), std::cos(angle)) * away, me.yaw + PI / TURNS * static_cast<float>(i % TURNS)};
            if (const float room = room_at(place, there); room > most) {
                most = room;
                best = there;
            }
        }
    return best;
}

// It turns where it stands, then goes straight. Who finds less than `enough` looks no further.
float Herd::least_room_on_way(int place, const Stance& there, float enough) const {
    constexpr int TURNS = 4;
    const Member& me = _members[place];
    float least = 1e9f;
    Vec2 from = me.at;
    for (int i = 1; i <= TURNS && least >= enough; ++i) {
        const float yaw = lerp_angle(me.yaw, there.yaw, static_cast<float>(i) / TURNS);
        const Vec2 aside = way_in(me.pen, outline(me, {from, yaw}));
        // advance slides a turning animal in from the fence as well. One farther out than its own
        // reach is not moved here, as that would skip ground it still has to walk.
        if (glm::length(aside) < reach(me)) from += aside;
        least = std::min(least, room_at(place, {from, yaw}));
    }
    // One sample per body length: 2.5 m for an animal 1 m long makes 3.
    const int steps = static_cast<int>(std::ceil(glm::distance(from, there.at) / (me.nose + me.tail)));
    for (int i = 1; i <= steps && least >= enough; ++i)
        least = std::min(least, room_at(place, {glm::mix(from, there.at, static_cast<float>(i) / static_cast<float>(steps)), there.yaw}));
    return least;
}

bool Herd::is_wanted(int place, const Stance& there) const {
    const Member& me = _members[place];
    const Outline mine = outline(me, there);
    return std::any_of(_members.begin(), _members.end(), [&](const Member& other) {
        if (&other == &me || !other.gait || !other.walking) return false;
        const Vec2 way = other.target - other.at;
        return gap(mine, outline(other, {other.target, std::atan2(way.x, way.y)})) < 0;
    });
}

// Whoever stands in another may leave, but gets no deeper into anybody. Of the free ways it takes one that lies ahead.
void Herd::set_out(int place) {
    Member& me = _members[place];
    const float now = room_at(place, {me.at, me.yaw});
    // With half 0.2 it may brush 0.12 deep on its way; one already 0.1 deep may go to 0.22.
    const float enough = std::min(now, 0.0f) - 2 * BRUSH * me.half;
    float least_turn = 1e9f, most_room = now;
    for (int i = 0; i < TRIES && least_turn > PI / 2; ++i) {
        Vec2 spot;
        if (me.pen.w > 0 && me.pen.h > 0 && i % 2) {  // in a full pen only what is near can be reached
            // The cone widens with the tries, from about 6 degrees to each side at the first to
            // 174 at the last, so ways ahead come first.
            const float turn = _chance.range(-PI, PI) * static_cast<float>(i) / TRIES, far = _chance.range(0.3f, 2.5f);
            spot = me.at + Vec2(std::sin(me.yaw + turn), std::cos(me.yaw + turn)) * far;
        } else if (me.pen.w > 0 && me.pen.h > 0) {
            spot = {_chance.range(me.pen.x, me.pen.x + me.pen.w), _chance.range(me.pen.y, me.pen.y + me.pen.h)};
        } else {
            const float angle = _chance.range(0, 2 * PI), far = _chance.range(0.2f, me.gait->radius);
            spot = me.home + Vec2(std::cos(angle), std::sin(angle)) * far;
        }
        const Vec2 way = spot - me.at;
        if (glm::length(way) < SHORTEST_WALK_M) continue;
        const Stance there{spot, std::atan2(way.x, way.y)};
        // Capped at 0, so for one that is stuck the first wholly free spot cannot be beaten by a
        // roomier one.
        const float turn = std::fabs(angle_difference(me.yaw, there.yaw)), room = std::min(room_at(place, there), 0.0f);
        // Stuck animals go for the most room, free ones for the smallest turn among free spots.
        // These cheap tests come before the walk is sampled.
        if (now < 0 ? room <= most_room : room < 0 || turn >= least_turn) continue;
        if (is_wanted(place, there) || least_room_on_way(place, there, enough) < enough) continue;
        me.target = spot;
        me.walking = true;
        if (now < 0) most_room = room;
        else least_turn = turn;
    }
    if (!me.walking) rest(me);
}

// By a vehicle that comes.
bool Herd::is_pressed(const Member& member) const {
    const Outline mine = outline(member, {member.at, member.yaw});
    return std::any_of(visitors.begin(), visitors.end(), [&](const Comer& visitor) {
        return visitor.drives && visitor.speed > member.gait->speed && gap(mine, outline(visitor)) < 0;
    });
}

// Rather within its pen, whose walls may stand beside the vehicle.
bool Herd::push_aside(Member& member) const {
    const Vec2 before = member.at;
    for (const Comer& visitor : visitors) {
        const Outline mine = outline(member, {member.at, member.yaw});
        if (!visitor.drives || !visitor.holds(mine.tail, mine.nose, mine.half)) continue;
        const auto ways = visitor.ways_out(mine.tail, mine.nose, mine.half);
        const auto within = std::find_if(ways.begin(), ways.end(), [&](Vec2 way) {
            return room_in(member.pen, {mine.tail + way, mine.nose + way, mine.half}) >= 0;
        });
        member.at += within == ways.end() ? ways[0] : *within;
    }
    return member.at != before;
}

bool Herd::advance(int place, float delta_s) {
    constexpr float STARTLED_S = 0.2f;
    Member& me = _members[place];
    const bool pushed = push_aside(me), pressed = is_pressed(me);
    if (!me.walking) {
        me.phase += 0.35f * me.gait->rate * delta_s;
        if (pressed) me.idle_s = std::min(me.idle_s, STARTLED_S);
        if ((me.idle_s -= delta_s) <= 0) set_out(place);
        return pushed;
    }
    const float hurry = pressed ? HURRY : 1;
    me.phase += me.gait->rate * std::sqrt(hurry) * delta_s;
    const Vec2 way = me.target - me.at;
    const float left = glm::length(way), heading = std::atan2(way.x, way.y);
    // It turns before it goes: nobody walks sideways.
    const float pace = hurry * me.gait->speed * std::max(std::cos(angle_difference(me.yaw, heading)), 0.0f);
    // The last 7 cm are taken at once: with the goal behind it the pace is 0, and it would not
    // arrive until it had turned.
    const float step = left < ARRIVED_M ? left : std::min(pace * delta_s, left);
    Stance next{left > 0 ? me.at + way * (step / left) : me.target, lerp_angle(me.yaw, heading, std::min(1.0f, 7 * delta_s))};
    // Turning can push nose or tail over the fence. It slides back at no more than twice its
    // walking speed, and not past the point where it fits.
    if (const Vec2 aside = way_in(me.pen, outline(me, next)); aside != Vec2(0))
        next.at += aside * std::min(1.0f, 2 * me.gait->speed * delta_s / glm::length(aside));
    // Somebody else came across: wait, and think of another way.
    if (const float room = room_at(place, next); room < -2 * BRUSH * me.half && room < room_at(place, {me.at, me.yaw}) - 1e-4f) {
        // Getting deeper is what counts, so one that is stuck can still walk out. The new stance
        // is dropped, and after the rest set_out looks for another way.
        rest(me);
        return true;
    }
    me.at = next.at;
    me.yaw = next.yaw;
    if (left < ARRIVED_M) rest(me);
    return true;
}
