#include "game/plots/step_aside.h"

#include "base/flat.h"
#include "engine/render/model_instance.h"
#include "game/buildings/farm_building.h"
#include "game/player/local_player.h"

#include <algorithm>

namespace {

constexpr int WAYS = 16;
constexpr float FARTHEST_M = 12, CHEST_M = 0.9f, ROOM_M = 0.4f;

Box3 world_box(const FarmBuilding& building) {
    Box3 box;
    for (Node* child : building.visual()->children())
        if (const auto* model = dynamic_cast<ModelInstance*>(child)) box.add(model->world_bounds());
    return box;
}

// Wherever he turned, he would meet it.
bool encloses(const FarmBuilding& building, const Vec3& chest, float reach) {
    const PhysicsWorld& bodies = PhysicsWorld::of(building);
    for (int i = 0; i < WAYS; ++i) {
        const BodyHit hit = bodies.ray(chest, chest + way_around(i, WAYS) * reach, {BUILDING_MASK});
        if (!hit || !hit.node->is_below(&building)) return false;
    }
    return true;
}

// Whoever stands where a floor is laid stands on it from then on.
void lift_onto(const FarmBuilding& floor, LocalPlayer& player, const Box3& box) {
    const Vec3 feet = player.position();
    const Vec2 out = glm::abs(xz(feet - box.center())) - xz(box.size()) / 2.0f;
    if (std::max(out.x, out.y) > player.radius() || box.high.y <= feet.y || box.low.y >= feet.y + player.height()) return;
    const Vec3 above(feet.x, box.high.y, feet.z);
    if (!PhysicsWorld::of(floor).touches(above + Vec3(0, CHEST_M, 0), player.radius(), {PLAYER_MASK})) player.put_at(above);
}

}  // namespace

void step_aside_from(const FarmBuilding& building) {
    LocalPlayer* player = LocalPlayer::of(&building);
    if (!player || player->is_driving() || !building.visual() || !building.world() ||
        glm::distance(player->position(), building.world_position()) > FARTHEST_M || BuildingCatalog::is_interior_host(building.def()))
        return;
    const Box3 box = world_box(building);
    if (building.def().kit_piece == KitPiece::floor) return lift_onto(building, *player, box);
    const Vec3 feet = player->position(), chest = feet + Vec3(0, CHEST_M, 0);
    const bool within = feet.x > box.low.x && feet.x < box.high.x && feet.z > box.low.z && feet.z < box.high.z && chest.y > box.low.y &&
        feet.y < box.high.y - 0.05f;
    if (!within || !encloses(building, chest, glm::length(box.size()))) return;

    // The nearest free place around it.
    const PhysicsWorld& bodies = PhysicsWorld::of(building);
    const float out = player->radius() + ROOM_M;
    std::optional<Vec3> best;
    for (const float farther : {0.0f, 1.5f, 3.0f}) {
        for (int i = 0; i < WAYS; ++i) {
            // Through the box's side in that direction.
            const Vec3 way = way_around(i, WAYS);
            const float to_x = std::fabs(way.x) < 1e-4f ? INFINITY : ((way.x > 0 ? box.high.x : box.low.x) - feet.x) / way.x;
            const float to_z = std::fabs(way.z) < 1e-4f ? INFINITY : ((way.z > 0 ? box.high.z : box.low.z) - feet.z) / way.z;
            const Vec3 place = feet + way * (std::min(to_x, to_z) + out + farther);
            if (bodies.touches(place + Vec3(0, CHEST_M, 0), player->radius(), {PLAYER_MASK})) continue;
            if (!best || glm::distance(place, feet) < glm::distance(*best, feet)) best = place;
        }
        if (best) return player->put_at(*best);
    }
}
