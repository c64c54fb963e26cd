/*
 * Keeps the local player from being stuck in a building at his place. A floor lifts him onto its
 * top; any other piece leaves him alone if he has room and a way out. Otherwise a house may keep
 * him inside, and failing that step_beside looks for a place next to it.
 */
#include "game/plots/step_aside.h"

#include "base/flat.h"
#include "engine/render/model_instance.h"
#include "game/buildings/farm_building.h"
#include "game/player/arrival.h"
#include "game/player/local_player.h"
#include "game/player/step_beside.h"

#include <algorithm>

namespace {

constexpr int WAYS = 16;
constexpr float FARTHEST_M = 12, CHEST_M = 0.9f, PAST_M = 1, SILL_M = 0.4f;

Box3 world_box(const FarmBuilding& building) {
    Box3 box;
    for (Node* child : building.visual()->children())
        if (const auto* model = dynamic_cast<ModelInstance*>(child)) box.add(model->world_bounds());
    return box;
}

// He is in it, and wherever he turned, he would meet it. Houses have a door.
bool shuts_in(const FarmBuilding& building, const LocalPlayer& player, const Box3& box) {
    const Vec3 feet = player.position(), chest = feet + Vec3(0, CHEST_M, 0);
    // Feet less than 0.05 m under the top count as standing on it, not in it.
    const bool within = feet.x > box.low.x && feet.x < box.high.x && feet.z > box.low.z && feet.z < box.high.z && chest.y > box.low.y &&
        feet.y < box.high.y - 0.05f;
    if (!within || BuildingCatalog::is_interior_host(building.def())) return false;
    const PhysicsWorld& bodies = PhysicsWorld::of(building);
    for (int i = 0; i < WAYS; ++i) {
        // Each ray is as long as the box's diagonal, so from inside it reaches past the walls. One
        // way that meets nothing, or something else first, is enough to get out.
        const BodyHit hit = bodies.ray(chest, chest + way_around(i, WAYS) * glm::length(box.size()), {BUILDING_MASK});
        if (!hit || !hit.node->is_below(&building)) return false;
    }
    return true;
}

// Whoever stands where a floor is laid stands on it from then on.
void lift_onto(const FarmBuilding& floor, LocalPlayer& player, const Box3& box) {
    const Vec3 feet = player.position();
    // How far he is beyond the edges, negative inside. On a floor 4 m wide, feet 2.2 m from the
    // middle are 0.2 m out, and he still counts as on it if his radius is at least that.
    const Vec2 out = glm::abs(xz(feet - box.center())) - xz(box.size()) / 2.0f;
    if (std::max(out.x, out.y) > player.radius() || box.high.y <= feet.y || box.low.y >= feet.y + player.height()) return;
    const Vec3 above(feet.x, box.high.y, feet.z);
    if (!PhysicsWorld::of(floor).touches(above + Vec3(0, CHEST_M, 0), player.radius(), {PLAYER_MASK})) player.put_at(above);
}

}  // namespace

void step_aside_from(const FarmBuilding& building) {
    LocalPlayer* player = LocalPlayer::of(&building);
    if (!player || player->is_driving() || player->is_sitting() || player->is_flying() || !building.visual() || !building.world() ||
        glm::distance(player->position(), building.world_position()) > FARTHEST_M)
        return;
    const Box3 box = world_box(building);
    if (building.def().kit_piece == KitPiece::floor) return lift_onto(building, *player, box);
    // Room alone is not enough: between closed walls he may touch nothing and still be unable to
    // leave.
    if (has_room(*player, player->position(), &building) && !shuts_in(building, *player, box)) return;
    const Vec3 feet = player->position();
    // A house takes him in where its walls leave him room: its floor is a step higher.
    if (BuildingCatalog::is_interior_host(building.def()) && has_room(*player, feet + Vec3(0, SILL_M, 0))) return player->put_at(feet);
    std::array<const Node*, 3> bodies{};
    size_t count = 0;
    for (const Node* child : building.visual()->children())
        if (dynamic_cast<const StaticBody*>(child) && count < bodies.size()) bodies[count++] = child;
    // Half the diagonal of the ground it covers, and a metre more: 6 by 8 m gives 5 + 1 = 6 m.
    step_beside(*player, feet, glm::length(xz(box.size())) / 2 + PAST_M, bodies);
}
