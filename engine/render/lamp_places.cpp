#include "engine/render/lamp_places.h"

#include "engine/render/lights.h"

#include <algorithm>

constexpr float FADE_S = 0.5f, STAYS = 1.4f;  // how much better another must be to drive one from its place

float LampPlaces::share_of(const Lamp& lamp) const {
    for (const Place& place : _places)
        if (place.lamp == &lamp) return place.share;
    return 0;
}

const std::vector<LampPlaces::Place>& LampPlaces::choose(std::span<Light3D* const> lights, const Vec3& eye, const Vec3& forward,
                                                         size_t room, double now_s) {
    const double passed = now_s - _chosen_s;
    const bool watched = passed >= 0 && passed < 1;
    _chosen_s = now_s;
    if (!watched) _held.clear();
    const float step = watched ? static_cast<float>(passed) / FADE_S : 1;
    const auto held = [&](const Lamp* lamp) {
        return std::find_if(_held.begin(), _held.end(), [&](const Held& h) { return h.lamp == lamp; });
    };

    _wishes.clear();
    for (const Light3D* one : lights) {
        const auto* lamp = dynamic_cast<const Lamp*>(one);
        if (!lamp || !lamp->shown() || lamp->energy <= 0.001f || lamp->range_m <= 0) continue;
        const Vec3 way = lamp->world_position() - eye;
        if (glm::dot(way, forward) < -lamp->range_m) continue;  // lights only what lies behind
        // From afar its light is a speck that would cost as much as any.
        const float away = glm::length(way), share = lamp->always ? 1 : 1 - smoothstep(9, 13, away / lamp->range_m);
        if (share <= 0) continue;
        const float worth = (lamp->always ? 1e6f : 0) + lamp->energy * share * lamp->range_m / (1 + away);
        _wishes.push_back({lamp, held(lamp) == _held.end() ? worth : worth * STAYS, share});
    }
    const size_t wanted = std::min(room, _wishes.size());
    std::partial_sort(_wishes.begin(), _wishes.begin() + static_cast<std::ptrdiff_t>(wanted), _wishes.end(),
                      [](const Wish& a, const Wish& b) { return a.worth > b.worth; });

    _places.clear();
    std::erase_if(_held, [&](Held& h) {
        const auto wish = std::find_if(_wishes.begin(), _wishes.end(), [&](const Wish& w) { return w.lamp == h.lamp; });
        if (wish == _wishes.end()) return true;  // dark by now
        const bool stays = static_cast<size_t>(wish - _wishes.begin()) < wanted;
        h.come = clamp(h.come + (stays ? step : -step), 0.0f, 1.0f);
        if (h.come > 0) _places.push_back({h.lamp, h.come * wish->share});
        return h.come <= 0;
    });
    for (size_t i = 0; i < wanted && _held.size() < room; ++i) {
        if (held(_wishes[i].lamp) != _held.end()) continue;
        _held.push_back({_wishes[i].lamp, std::min(step, 1.0f)});
        _places.push_back({_wishes[i].lamp, _held.back().come * _wishes[i].share});
    }
    return _places;
}
