/*
 * Picks the lamps that light a picture and fades them in and out. choose() weighs each lamp that
 * could matter into a list of wishes, one for standing lamps and one for passing ones, and
 * share_out() then matches each list with the lamps held since the picture before. Both append to
 * the same list of places, which is also what share_of() searches until the next choose().
 */
#include "engine/render/lamp_places.h"

#include "engine/render/lights.h"

#include <algorithm>

constexpr float FADE_S = 0.5f, STAYS = 1.4f;  // how much better another must be to drive one from its place
constexpr size_t PASSING = 2;                 // places for those that pass
constexpr float THROUGH_WALLS = 0.15f;

float LampPlaces::share_of(const Lamp& lamp) const {
    for (const Place& place : _places)
        if (place.lamp == &lamp) return place.share;
    return 0;
}

bool LampPlaces::Kind::holds(const Lamp* lamp) const {
    return std::any_of(held.begin(), held.end(), [&](const Held& h) { return h.lamp == lamp; });
}

const std::vector<LampPlaces::Place>& LampPlaces::choose(std::span<Light3D* const> lights, const Vec3& eye, const Vec3& forward,
                                                         size_t room, double now_s) {
    const double passed = now_s - _chosen_s;
    // After a gap of a second or more, or when the clock has gone back, held lamps are forgotten
    // and a step of 1 brings the new ones to full strength at once.
    const bool watched = passed >= 0 && passed < 1;
    _chosen_s = now_s;
    // With 0.1 s between pictures the step is 0.2, so a full fade takes five pictures.
    const float step = watched ? static_cast<float>(passed) / FADE_S : 1;
    _room = move_toward(_room, indoors ? 1 : 0, step);
    // Halfway into a room, at 0.5, lamps outside still give 0.575 of their light.
    const float from_outside = lerp(1, THROUGH_WALLS, _room);
    for (Kind* kind : {&_standing, &_passing}) {
        kind->wishes.clear();
        if (!watched) kind->held.clear();
    }
    for (const Light3D* one : lights) {
        const auto* lamp = dynamic_cast<const Lamp*>(one);
        if (!lamp || !lamp->shown() || lamp->energy <= 0.001f || lamp->range_m <= 0) continue;
        const Vec3 way = lamp->world_position() - eye;
        if (glm::dot(way, forward) < -lamp->range_m) continue;  // lights only what lies behind
        // From afar its light is a speck that would cost as much as any.
        const float away = glm::length(way), through = lamp->indoors_only ? _room : lamp->in_house ? 1 : from_outside;
        // Full up to 9 times the range and gone at 13 times: a lamp of 10 m range fades between 90
        // m and 130 m.
        const float share = (1 - smoothstep(9, 13, away / lamp->range_m)) * through;
        if (share <= 0) continue;
        // With energy 1 and range 10, a lamp 4 m away is worth 2 and one 19 m away 0.5.
        const float worth = lamp->energy * share * lamp->range_m / (1 + away);
        Kind& kind = lamp->passes ? _passing : _standing;
        kind.wishes.push_back({lamp, kind.holds(lamp) ? worth * STAYS : worth, share});
    }
    _places.clear();
    // Of 8 places 6 are for standing lamps and 2 for passing ones, even if none passes. The
    // minimum also keeps the subtraction below from wrapping around when there is room for fewer
    // than 2.
    const size_t passing = std::min(PASSING, room);
    share_out(_standing, room - passing, step);
    share_out(_passing, passing, step);
    return _places;
}

void LampPlaces::share_out(Kind& kind, size_t room, float step) {
    std::vector<Held>& held = kind.held;
    std::vector<Wish>& wishes = kind.wishes;
    const size_t wanted = std::min(room, wishes.size());
    // Only the front is sorted, but the rest stays in the list: a held lamp that has fallen behind
    // is still found there and can fade out instead of vanishing.
    std::partial_sort(wishes.begin(), wishes.begin() + static_cast<std::ptrdiff_t>(wanted), wishes.end(),
                      [](const Wish& a, const Wish& b) { return a.worth > b.worth; });
    std::erase_if(held, [&](Held& h) {
        // Held pointers are only compared until a wish of this picture confirms them, so a lamp
        // that no longer exists is dropped without being read.
        const auto wish = std::find_if(wishes.begin(), wishes.end(), [&](const Wish& w) { return w.lamp == h.lamp; });
        if (wish == wishes.end()) return true;  // dark by now
        const bool stays = static_cast<size_t>(wish - wishes.begin()) < wanted;
        h.come = clamp(h.come + (stays ? step : -step), 0.0f, 1.0f);
        if (h.come > 0) _places.push_back({h.lamp, h.come * wish->share});
        return h.come <= 0;
    });
    // Lamps that fade out still count as held, so a newcomer waits until one has reached 0.
    for (size_t i = 0; i < wanted && held.size() < room; ++i) {
        if (kind.holds(wishes[i].lamp)) continue;
        // The step can reach nearly 2 when pictures are almost a second apart, hence the limit.
        held.push_back({wishes[i].lamp, std::min(step, 1.0f)});
        _places.push_back({wishes[i].lamp, held.back().come * wishes[i].share});
    }
}
