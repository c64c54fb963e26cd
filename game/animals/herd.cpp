#include "game/animals/herd.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

constexpr float ARRIVED_M = 0.07f, SHORTEST_WALK_M = 0.12f;
constexpr int TRIES = 12;

float distance_to_way(Vec2 point, Vec2 from, Vec2 to) {
    const Vec2 way = to - from;
    const float long2 = glm::dot(way, way);
    const float share = long2 > 0 ? clamp(glm::dot(point - from, way) / long2, 0.0f, 1.0f) : 0;
    return glm::distance(point, from + way * share);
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
    auto free = std::find_if(_members.begin(), _members.end(), [](const Member& m) { return !m.gait; });
    if (free == _members.end()) free = _members.insert(free, Member{});
    *free = member;
    free->phase = _chance.range(0, 2 * PI);
    rest(*free);
    const int place = static_cast<int>(free - _members.begin());
    if (crowd_at(place, member.at, member.at, 0).away < wanted_gap(member)) free->idle_s *= 0.3f;  // born in a crowd
    return place;
}

void Herd::keep_in(int place, const Rect& pen) {
    Member& member = _members[place];
    if (std::exchange(member.pen, pen) == pen) return;
    member.walking = false;
    member.idle_s = 0;
}

void Herd::remove(int place) { _members[place].gait = nullptr; }

void Herd::rest(Member& member) {
    member.walking = false;
    member.idle_s = _chance.range(1.8f, 4.5f);
}

// The whole animal stays inside, not its middle alone, as far as the pen is wide enough.
Rect Herd::room_of(const Member& member) const {
    const Rect& pen = member.pen;
    const float x = std::min(member.length / 2, pen.w * 0.35f), y = std::min(member.length / 2, pen.h * 0.35f);
    return {pen.x + x, pen.y + y, pen.w - 2 * x, pen.h - 2 * y};
}

// As far from each other as they would like to stand, and as the pen lets them.
float Herd::wanted_gap(const Member& member) const {
    const float wish = member.length * 0.9f;
    if (member.pen.w <= 0 || member.pen.h <= 0) return wish;
    const auto mates = std::count_if(_members.begin(), _members.end(), [&](const Member& m) { return m.gait && m.pen == member.pen; });
    const Rect room = room_of(member);
    return std::min(wish, std::sqrt(0.45f * room.w * room.h / static_cast<float>(std::max<int64_t>(mates, 1))));
}

Herd::Crowd Herd::crowd_at(int place, Vec2 from, Vec2 spot, float gap) const {
    Crowd crowd{1e9f, false};
    for (int i = 0; i < static_cast<int>(_members.size()); ++i) {
        const Member& other = _members[i];
        if (i == place || !other.gait) continue;
        crowd.away = std::min({crowd.away, glm::distance(spot, other.at), other.walking ? glm::distance(spot, other.target) : 1e9f});
        // Whoever stands too close already may leave, but not across the other.
        const float now = glm::distance(from, other.at);
        crowd.barred = crowd.barred || distance_to_way(other.at, from, spot) < std::min(gap * 0.7f, now - 1e-5f);
    }
    return crowd;
}

void Herd::set_out(int place) {
    Member& me = _members[place];
    const float gap = me.gap = wanted_gap(me);
    const Rect room = room_of(me);
    float best = crowd_at(place, me.at, me.at, 0).away;
    const bool crowded = best < gap;
    bool found = false;
    for (int i = 0; i < TRIES; ++i) {
        Vec2 spot;
        if (room.w > 0 && room.h > 0) {
            spot = {_chance.range(room.x, room.x + room.w), _chance.range(room.y, room.y + room.h)};
        } else {
            const float angle = _chance.range(0, 2 * PI), far = _chance.range(0.2f, me.gait->radius);
            spot = me.home + Vec2(std::cos(angle), std::sin(angle)) * far;
        }
        const Crowd crowd = crowd_at(place, me.at, spot, gap);
        if (glm::distance(spot, me.at) < SHORTEST_WALK_M || crowd.barred || (crowd.away < gap && !(crowded && crowd.away > best))) continue;
        best = crowd.away;
        me.target = spot;
        found = true;
        if (crowd.away >= gap) break;
    }
    if (found) me.walking = true;
    else rest(me);
}

bool Herd::advance(int place, float delta_s) {
    Member& me = _members[place];
    if (!me.walking) {
        me.phase += 0.35f * me.gait->rate * delta_s;
        if ((me.idle_s -= delta_s) <= 0) set_out(place);
        return false;
    }
    me.phase += me.gait->rate * delta_s;
    const Vec2 way = me.target - me.at;
    const float left = glm::length(way), step = std::min(me.gait->speed * delta_s, left);
    if (left < ARRIVED_M) {
        me.at = me.target;
        rest(me);
        return true;
    }
    const Vec2 next = me.at + way * (step / left);
    // Somebody else came across: wait, and think of another way.
    if (crowd_at(place, me.at, next, me.gap).barred) {
        rest(me);
        return true;
    }
    me.at = next;
    me.yaw = lerp_angle(me.yaw, std::atan2(way.x, way.y), std::min(1.0f, 7 * delta_s));
    return true;
}
