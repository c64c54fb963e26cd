// Every frame in every doorway, every door in every frame and in every house that takes one: no gap beside it lets one see through.
#include "engine/physics/physics_world.h"
#include "engine/scene/scene_tree.h"
#include "game/buildings/farm_building.h"
#include "rules/building_doors.h"

#include <gtest/gtest.h>

namespace {

using namespace BuildingCatalog;

// A small world to build in. put() adds each building to the records and to the scene together,
// since the catalog looks for sockets in the records while the rays meet the bodies in the scene.
struct Site {
    SceneTree tree;
    World3D* world = tree.root().add<World3D>();
    std::vector<Building> all;
    std::vector<FarmBuilding*> stand;

    FarmBuilding& put(Building building) {
        // Numbered before it is added, so the first gets 1 and none gets 0.
        building.place_uid = static_cast<int64_t>(all.size()) + 1;
        all.push_back(building);
        return *stand.emplace_back(world->add<FarmBuilding>(0, building, where_it_stands(building, all, {})));
    }
    FarmBuilding& hang(Id what, const DoorSocket& socket) {
        // The cell is worked out from the socket, but the exact place and turn are passed on too,
        // because a socket need not lie in the middle of a cell.
        const Cell cell = PBC::local_to_cell(socket.pos);
        return put({.building_id = what,
                    .cell_x = cell.cell_x,
                    .cell_y = cell.cell_y,
                    .pos_x = socket.pos.x,
                    .pos_y = socket.pos.y,
                    .pos_z = socket.pos.z,
                    .rot_y = socket.yaw});
    }
    // The widest gap through which one can look, where the closed leaf is and around it.
    float open_m(const Box3& box, float yaw_deg) const {
        // For a yaw of 0, through is (0,0,1) and along is (1,0,0): one looks through the door, the
        // other runs across its width.
        const Vec3 through = from_yaw(radians(yaw_deg)) * Vec3(0, 0, 1), along(through.z, 0, -through.x), middle = box.center();
        const Vec3 size = box.size();
        // Half the box's extent across the doorway. At yaw 0 a box 1 m wide and 0.1 m deep gives
        // 0.5.
        const float half = (std::fabs(along.x) * size.x + std::fabs(along.z) * size.z) / 2;
        constexpr float STEP_M = 0.02f, BESIDE_M = 0.1f;
        float widest = 0;
        // Starts 0.15 m up, so a slit under the leaf is not measured, and ends above its top edge.
        for (float up = box.low.y + 0.15f; up < box.high.y + BESIDE_M; up += 0.1f) {
            float gap = 0;
            for (float side = -half - BESIDE_M; side <= half + BESIDE_M; side += STEP_M) {
                const Vec3 at = Vec3(middle.x, up, middle.z) + along * side;
                const bool open = !PhysicsWorld::of(*world).ray(at + through * 0.6f, at - through * 0.6f, {BUILDING_MASK | LAYER_GROUND});
                // Only open rays side by side add up, and one that hits sets the gap back to 0.
                gap = open ? gap + STEP_M : 0;
                widest = std::max(widest, gap);
            }
        }
        return widest;
    }
};

// With rays 0.02 m apart, two open ones in a row (0.04) pass and three (0.06) fail.
constexpr float MOST_GAP_M = 0.05f;

void expect_closed(Site& site, Id door, const DoorSocket& socket, const std::string& where) {
    FarmBuilding& leaf = site.hang(door, socket);
    // Taken while the leaf still hangs, as the box is needed again after it is gone.
    const Box3 box = transform_box(leaf.visual()->world_matrix(), leaf.model_bounds());
    EXPECT_LE(site.open_m(box, socket.yaw), MOST_GAP_M) << door.text() << " in " << where;
    leaf.free();
    // Without the leaf the same place must be open, or a solid wall would pass the check above.
    EXPECT_GT(site.open_m(box, socket.yaw), 0.5f) << "no doorway for " << door.text() << " in " << where;
}

}  // namespace

TEST(Doors, fillTheOpeningsOfHouses) {
    int doors = 0;
    for (const Id house : house_ids()) {
        if (!house_has_authored_door_socket(house)) continue;
        Site site;
        site.put({.building_id = house, .cell_x = 12, .cell_y = 12});
        for (const DoorSocket& socket : house_door_sockets(site.all[0], site.all))
            for (const Id door : house_door_ids()) expect_closed(site, door, socket, std::string(house.text())), ++doors;
    }
    // If the catalog gave no houses or doors, the loops would check nothing and pass.
    EXPECT_GT(doors, 5);
}

// Each frame in each doorway, and each door in each frame.
TEST(Doors, fillTheFramesOfTheKitAndFramesItsDoorways) {
    int doors = 0, walls = 0;
    for (const Id wall : cozy_wall_ids()) {
        if (!def(wall).door_wall) continue;
        // Only the first wall with a doorway tries each door in each frame; the others stop after
        // one door that fits, which keeps the number of rays down.
        const bool first = walls++ == 0;
        for (const Id frame : cozy_door_frame_ids()) {
            Site site;
            site.put({.building_id = wall, .cell_x = 12, .cell_y = 12});
            const Vec2 at = diy_wall_anchor_xz(site.all[0]);
            const auto doorway = nearest_cozy_frame_wall_socket(site.all, {at.x, 0, at.y});
            ASSERT_TRUE(doorway) << wall.text();
            site.hang(frame, *doorway);
            for (const Id door : cozy_door_ids()) {
                // The hinge is looked for among the site's records, so the frame must be hung
                // before this.
                const auto hinge = nearest_cozy_door_socket(site.all, doorway->pos, door);
                if (!hinge) continue;
                expect_closed(site, door, *hinge, std::string(frame.text()) + " in " + std::string(wall.text()));
                ++doors;
                if (!first) break;
            }
        }
    }
    EXPECT_GT(doors, 3);
}
