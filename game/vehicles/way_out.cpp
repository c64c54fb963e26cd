#include "game/vehicles/way_out.h"

#include "base/flat.h"

namespace {

constexpr float APART_M = 0.4f, ROLLS = 0.3f;  // places are remembered so far apart, while it goes faster than that
constexpr size_t MOST = 16;
constexpr float STANDS = 0.35f, SAME_PLACE_M = 2;
constexpr float TRIES_S = 0.7f, TRIED_S = 0.25f;  // in vain this way, and before that the other way ...
constexpr float LONG_S = 2, AGAIN_S = 0.3f;       // ... or for so long this way alone
constexpr float HELPS_M = 1.6f, PACE = 1.5f, REACH_M = 3;

}  // namespace

void WayOut::remember(const WheeledBody& body) {
    const Transform& here = body.place();
    if (!body.grounded() || flat_length(body.velocity) < ROLLS) return;
    if (!_came_by.empty() && glm::distance(_came_by.back().position, here.position) < APART_M) return;
    if (_came_by.size() == MOST) _came_by.erase(_came_by.begin());
    _came_by.push_back(here);
}

// Forgets how it rocked to and fro since. Nobody is drawn through a car that has parked behind him meanwhile, nor back when he
// wants to go ahead.
bool WayOut::leads_out(const Node3D& vehicle, WheeledBody& body, int wish) {
    const Vec3 ahead = body.place().rotation * Vec3(0, 0, static_cast<float>(wish));
    for (size_t i = _came_by.size(); i-- > 0;) {
        const Vec3 way = _came_by[i].position - body.place().position;
        const float far = glm::length(way);
        if (far > REACH_M) return false;
        if (far < APART_M / 2 || glm::dot(way, ahead) < 0.3f * far) continue;
        if (!body.fits(vehicle, _came_by[i])) return false;
        _came_by.resize(i + 1);
        return true;
    }
    return false;
}

std::optional<Transform> WayOut::step(const Node3D& vehicle, WheeledBody& body, int wish, float delta_s) {
    const Transform here = body.place();
    if (glm::distance(here.position, _tries_at) > SAME_PLACE_M) {
        _tries_at = here.position;
        _blocked_s[0] = _blocked_s[1] = 0;
    }
    if (wish == 0) _helps_m = 0;
    if (_helps_m <= 0) {
        remember(body);
        if (wish == 0 || flat_length(body.velocity) > STANDS) return {};
        float& this_way = _blocked_s[wish < 0];
        this_way += delta_s;
        if (this_way < (_blocked_s[wish > 0] < TRIED_S ? LONG_S : TRIES_S)) return {};
        this_way -= AGAIN_S;
        _helps_m = HELPS_M;
    }
    if (!leads_out(vehicle, body, wish)) {
        _helps_m = 0;
        return {};
    }
    const Transform& to = _came_by.back();
    const float left = glm::distance(here.position, to.position), moves = std::min(PACE * delta_s, left);
    const float share = left > 1e-4f ? moves / left : 1;
    _helps_m -= std::max(moves, 0.001f);
    const Transform next{lerp(here.position, to.position, share), glm::slerp(here.rotation, to.rotation, share), Vec3(1)};
    return next;
}
