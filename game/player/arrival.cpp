/*
 * Finds a spot where the player's body can stand and puts him there. arrive and come_down both end
 * in stand_near, which tries the wished spot first and then rings around it, while the helpers ask
 * terrain, physics, houses, caves, water and the other players. arrive refuses a point without
 * land and lets go of seat and wheel before it moves him. come_down pulls the point inside the
 * world's edge instead and does not let go by itself. When no spot suits, the wished one is taken
 * all the same.
 */
#include "game/player/arrival.h"

#include "base/flat.h"
#include "game/common/caves.h"
#include "game/common/driving.h"
#include "game/common/farm_water_query.h"
#include "game/common/ground.h"
#include "game/common/session_service.h"
#include "game/player/local_player.h"
#include "rules/building_place.h"
#include "session/players.h"

#include <algorithm>
#include <optional>

namespace {

// Serves twice: for the directions in which is_free looks for a way out, and for the spots on each
// ring of stand_near.
constexpr int WAYS = 16;
constexpr float EDGE_M = Terrain::HALF - 6;  // the world's walls are as thick as that
// Rings lie 0.7 m apart up to 24 m, so 34 rings of 16 spots, 544 in all, are tried at the worst.
constexpr float RING_M = 0.7f, FARTHEST_M = 24, OPEN_M = 7;
constexpr float APART_M = 1;
constexpr float ABOVE_M = 1.2f;  // a floor so far above the feet is still stepped onto

// A height that is not a number means that there is no terrain. The edge is tested first, so the
// terrain is not asked beyond it.
bool on_land(const LocalPlayer& player, float x, float z) {
    return std::fabs(x) < EDGE_M && std::fabs(z) < EDGE_M && !std::isnan(height_at_raw(find_terrain(&player), x, z));
}

// The first floor below that height, and never one under the ground.
Vec3 floor_below(const LocalPlayer& player, const Vec3& from) {
    const float ground = height_at(find_terrain(&player), from.x, from.z);
    // From y 10 over ground at 2 the ray runs from 11.2 down to 1. From y -5 the ground counts
    // instead, and it starts at 3.2.
    const float top = std::max(from.y, ground) + ABOVE_M;
    const BodyHit hit = PhysicsWorld::of(player).ray({from.x, top, from.z}, {from.x, ground - 1, from.z}, {player.mask});
    return {from.x, hit ? hit.point.y : ground, from.z};
}

bool in_a_house(const LocalPlayer& player, const Vec3& place) {
    const GameNet* net = game_net_if_any(&player);
    const int slot = net ? MC::slot_at_world(place) : -1;
    // Buildings are kept in their plot's own coordinates, so the plot's origin is taken off first.
    // Without a session, or off the plots, the slot is -1 and he is in no house.
    return slot >= 0 && BuildingCatalog::point_in_any_interior(net->property(slot).buildings, place - net->plot_origin(slot));
}

// Room for the body, and a way out of there that is as high as he is.
bool is_free(const LocalPlayer& player, const Vec3& feet) {
    if (!has_room(player, feet)) return false;
    if (in_a_house(player, feet) || in_cave(*player.tree(), feet)) return true;  // there is a door, or a way in
    const PhysicsWorld& bodies = PhysicsWorld::of(player);
    const auto open = [&](const Vec3& from, const Vec3& way) { return !bodies.ray(from, from + way * OPEN_M, {player.mask}); };
    const Vec3 chest = feet + Vec3(0, player.height() / 2, 0), head = feet + Vec3(0, player.height(), 0);
    // One direction is enough, but chest and head must both be open in it for 7 m. Inside a closed
    // silo all 16 fail.
    for (int i = 0; i < WAYS; ++i)
        if (const Vec3 way = way_around(i, WAYS); open(chest, way) && open(head, way)) return true;
    return false;
}

// All newcomers begin at one spot: two who come together stand side by side.
bool somebody_there(const LocalPlayer& player, const Vec3& feet) {
    const GameNet* net = game_net_if_any(&player);
    if (!net) return false;
    const auto& others = net->players.remote_players;
    return std::any_of(others.begin(), others.end(),
                       [&](const auto& other) { return glm::distance(other.second.position(), feet) < APART_M; });
}

// Over deep water one swims.
bool swims_there(LocalPlayer& player, const Vec3& floor) {
    const MC::WaterQuery water = farm_water_query::query_at(&player, floor + Vec3(0, 0.5f, 0));
    // With the floor at 0 and a height of 1.8, water up to 1.5 leaves him standing, while water up
    // to 2 makes him swim.
    if (!water.in_water || water.surface_y - floor.y < player.height()) return false;
    player.put_at(floor);
    // Comes after put_at, so that this height is the one that stays: the feet hang a fixed depth
    // below the surface.
    player.set_position({floor.x, water.surface_y - PlayerWater::FLOAT_FEET_BELOW, floor.z});
    return true;
}

void stand_near(LocalPlayer& player, const Vec3& from) {
    const Vec3 wished = floor_below(player, from);
    if (swims_there(player, wished)) return;
    const auto suits = [&](const Vec3& feet) { return is_free(player, feet) && !somebody_there(player, feet); };
    if (suits(wished)) return player.put_at(wished);
    for (float away = RING_M; away <= FARTHEST_M; away += RING_M)
        for (int i = 0; i < WAYS; ++i) {
            // Keeps the height of the starting point, so beside a roof or a bridge the floor is
            // again looked for from up there.
            const Vec3 beside = from + way_around(i, WAYS) * away;
            if (!on_land(player, beside.x, beside.z)) continue;
            if (const Vec3 place = floor_below(player, beside); suits(place)) return player.put_at(place);
        }
    // Nothing suited within 24 m. He still has to be somewhere, so he gets the first spot, free or
    // not.
    player.put_at(wished);
}

}  // namespace

bool has_room(const LocalPlayer& player, const Vec3& feet, const Node* thing) {
    const PhysicsWorld& bodies = PhysicsWorld::of(player);
    const float radius = player.radius() * 0.9f;  // beside a wall he may stand
    // Three balls stand for the body: low, middle and top. The lowest one ends 0.12 m above the
    // feet, so the floor and small bumps do not count as a wall.
    for (const float up : {radius + 0.12f, player.height() / 2, player.height() - radius})
        for (const BodyHit& met : bodies.touching(feet + Vec3(0, up, 0), radius, {player.mask}, 16))
            if (!thing || met.node->is_below(thing)) return false;
    return true;
}

void let_go(LocalPlayer& player) {
    if (Driving* driving = driving_of(*player.tree())) driving->leave_vehicle();
    player.stand_up();
}

bool arrive(LocalPlayer& player, float x, float z) {
    // Tested before let_go, so that a refusal leaves him in his seat.
    if (!on_land(player, x, z)) return false;
    let_go(player);
    stand_near(player, {x, height_at(find_terrain(&player), x, z), z});
    return true;
}

void come_down(LocalPlayer& player, Vec3 from) {
    from.x = clamp(from.x, -EDGE_M, EDGE_M);
    from.z = clamp(from.z, -EDGE_M, EDGE_M);
    stand_near(player, from);
}
