/*
 * Tries each pairing of an end of the held piece with an end of a standing fence, and takes the
 * smallest move that makes two ends meet. Only the middle moves, the yaw stays as wanted.
 */
#include "game/build_mode/fence_ends.h"

#include "base/flat.h"
#include "rules/building_place.h"

using namespace BuildingCatalog;

Vec2 joined_to_fence(Id piece, const FreePlace& wanted, std::span<const Building> buildings) {
    constexpr float REACH_M = 1.25f, SAME_PLACE_M = 0.5f;
    const auto& mine = def(piece).fence_ends;
    // Equal ends give no direction to join along.
    if (mine[0] == mine[1]) return wanted.middle;
    Vec2 best = wanted.middle;
    float least = REACH_M;
    for (const Building& b : buildings) {
        const auto& ends = def(b.building_id).fence_ends;
        if (ends[0] == ends[1] || !has_free_position(b)) continue;
        const Vec2 middle(b.pos_x, b.pos_z);
        for (const Vec2& end : ends) {
            for (const Vec2& own : mine) {
                const Vec2 there = middle + rotate_offset_xz_deg(end, b.rot_y) - rotate_offset_xz_deg(own, wanted.yaw);
                const float away = glm::distance(there, wanted.middle);
                // Two like pieces can also meet by lying on each other: with ends at -1 and 1 and
                // the same yaw, 1 on 1 gives the neighbour's own middle, -1 on 1 a place 2
                // further.
                if (away >= least || glm::distance(there, middle) < SAME_PLACE_M) continue;
                least = away;
                best = there;
            }
        }
    }
    return best;
}
