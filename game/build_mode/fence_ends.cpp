#include "game/build_mode/fence_ends.h"

#include "base/flat.h"
#include "rules/building_place.h"

#include <cmath>

using namespace BuildingCatalog;

std::array<Vec2, 2> fence_ends(Id piece) {
    struct Length {
        Id piece;
        float half_m;
    };
    static constexpr Length STRAIGHT[] = {
        {id("building_decor_fence_01"), 1.2f},       {id("building_decor_fence_02"), 1.2f},       {id("building_decor_fence_03"), 1.2f},
        {id("building_decor_fence_white_01"), 1.2f}, {id("building_decor_fence_white_02"), 1.2f}, {id("building_decor_md_fence_06"), 1.0f},
        {id("building_decor_md_fence_07"), 1.0f},    {id("building_decor_cc_fence_01"), 1.5f},    {id("building_decor_cc_fence_02"), 1.5f},
        {id("building_decor_cc_fence_03"), 1.5f},    {id("building_decor_cc_fence_04"), 1.5f},    {id("building_decor_mp_fence_01"), 1.25f},
        {id("building_decor_mp_fence_02"), 1.25f},   {id("building_decor_mp_fence_03"), 1.25f},   {id("building_decor_mp_fence_04"), 1.25f},
        {id("building_decor_mp_fence_05"), 1.25f},   {id("building_decor_mp_fence_06"), 1.25f},   {id("building_decor_tc_fence_03"), 1.0f},
        {id("building_decor_tc_fence_05"), 1.0f},
    };
    for (const Length& row : STRAIGHT)
        if (row.piece == piece) return {Vec2(-row.half_m, 0), Vec2(row.half_m, 0)};
    if (piece == id("building_decor_tc_fence_04") || piece == id("building_decor_tc_fence_06"))
        return {Vec2(-1.04f, 0.96f), Vec2(0.96f, -1.04f)};
    return {};
}

Vec2 joined_to_fence(Id piece, const FreePlace& wanted, std::span<const Building> buildings) {
    constexpr float REACH_M = 1.25f, SAME_PLACE_M = 0.5f;
    const auto mine = fence_ends(piece);
    Vec2 best = wanted.middle;
    float least = mine[0] == mine[1] ? 0 : REACH_M;
    for (const Building& b : buildings) {
        const auto ends = fence_ends(b.building_id);
        if (ends[0] == ends[1] || !has_free_position(b)) continue;
        const Vec2 middle(b.pos_x, b.pos_z);
        for (const Vec2& end : ends) {
            for (const Vec2& own : mine) {
                const Vec2 there = middle + rotate_offset_xz_deg(end, b.rot_y) - rotate_offset_xz_deg(own, wanted.yaw);
                const float away = glm::distance(there, wanted.middle);
                if (away >= least || glm::distance(there, middle) < SAME_PLACE_M) continue;
                least = away;
                best = there;
            }
        }
    }
    return best;
}
