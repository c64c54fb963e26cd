/*
 * Finds the player a new place on a grid of 0.3 m cells around the given feet. The cells are tried
 * from the nearest outward: each needs a floor, room for his body and a clear line from the old
 * place, and then a walk from cell to cell must get far enough away. The first to pass all this
 * takes him; failing that, the nearest reachable nook does.
 */
#include "game/player/step_beside.h"

#include "game/player/local_player.h"

#include <algorithm>
#include <optional>
#include <set>

namespace {

constexpr float CELL_M = 0.3f, STEP_M = 0.5f, OFF_FLOOR_M = 0.05f, FARTHER_M = 3;
constexpr float KNEE_M = 0.6f, CHEST_M = 1.1f, HEAD_M = 1.7f;

struct Spot {
    int x = 0, z = 0;  // cells away from where he stood
    int away() const { return x * x + z * z; }
    bool operator<(const Spot& other) const { return std::pair(x, z) < std::pair(other.x, other.z); }
};

// `known` is shared by all walks of one search. A walk that fails has seen the whole pocket around
// its start, so no cell of that pocket needs a second walk.
struct Search {
    const LocalPlayer& player;
    Vec3 feet;
    BodyFilter others;  // all but what has just appeared
    int out;            // cells
    std::set<Spot> known{};

    const PhysicsWorld& bodies() const { return PhysicsWorld::of(player); }

    // The floor there, a step up or down from that height, if there is room for him.
    std::optional<Vec3> stand(const Spot& spot, float height) const {
        const Vec3 at(feet.x + CELL_M * static_cast<float>(spot.x), height, feet.z + CELL_M * static_cast<float>(spot.z));
        const BodyHit floor = bodies().ray(at + Vec3(0, STEP_M, 0), at - Vec3(0, STEP_M, 0), others);
        // Lifted 5 cm, so that the floor itself does not count as an obstacle. would_meet() is
        // given the way from where he is now, hence the subtraction.
        if (!floor || player.would_meet(floor.point + Vec3(0, OFF_FLOOR_M, 0) - player.position(), Vec3(0))) return {};
        return floor.point;
    }
    // Nothing stands between, from that height up.
    bool is_reached(const Vec3& at, float lowest) const {
        for (const float height : {KNEE_M, CHEST_M, HEAD_M})
            if (height >= lowest && bodies().ray(feet + Vec3(0, height, 0), at + Vec3(0, height, 0), others)) return false;
        return true;
    }
    // Walks on from there, outward first.
    bool leads_out(const Spot& from, const Vec3& place) {
        // Each open cell keeps the height of its own floor, so the walk can climb stairs or a
        // slope by up to 0.5 m from one cell to the next.
        std::vector<std::pair<Spot, float>> open{{from, place.y}};
        known.insert(from);
        while (!open.empty()) {
            const auto [at, height] = open.back();
            open.pop_back();
            // For out_m = 2 `out` is 7 cells, so a cell counts as outside from 49 on, which is 2.1
            // m away.
            if (at.away() >= out * out) return true;
            Spot beside[] = {{at.x + 1, at.z}, {at.x - 1, at.z}, {at.x, at.z + 1}, {at.x, at.z - 1}};
            // The farthest neighbour is pushed last and popped first, so the walk heads outward
            // before it tries the ways back.
            std::sort(std::begin(beside), std::end(beside), [](const Spot& a, const Spot& b) { return a.away() < b.away(); });
            for (const Spot& next : beside)
                if (known.insert(next).second)
                    if (const auto floor = stand(next, height)) open.emplace_back(next, floor->y);
        }
        return false;
    }
};

}  // namespace

bool step_beside(LocalPlayer& player, const Vec3& feet, float out_m, const std::array<const Node*, 3>& through) {
    Search search{player, feet, {player.mask, through}, static_cast<int>(out_m / CELL_M) + 1};
    const int far = search.out + static_cast<int>(FARTHER_M / CELL_M);
    std::vector<Spot> spots;
    for (int x = -far; x <= far; ++x)
        for (int z = -far; z <= far; ++z) spots.push_back({x, z});
    std::sort(spots.begin(), spots.end(), [](const Spot& a, const Spot& b) { return a.away() < b.away(); });
    std::optional<Vec3> nook;
    // Where all ways are full of furniture, over it.
    for (const float lowest : {KNEE_M, HEAD_M})
        for (const Spot& spot : spots) {
            // Holds in the second round too: what was walked in the first led nowhere.
            if (search.known.contains(spot)) continue;
            const auto place = search.stand(spot, feet.y);
            if (!place || !search.is_reached(*place, lowest)) continue;
            if (search.leads_out(spot, *place)) {
                player.put_at(*place);
                return true;
            }
            // The spots are sorted, so the first one kept is the nearest.
            if (!nook) nook = place;
        }
    if (nook) player.put_at(*nook);
    return nook.has_value();
}
