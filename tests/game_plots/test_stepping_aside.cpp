// Who stands where something new appears: free, on the same floor, on his side of the wall.
#include "engine/input/input.h"
#include "game/buildings/farm_building.h"
#include "game/player/arrival.h"
#include "game/player/local_player.h"
#include "rules/building_place.h"
#include "tests/game_plots/farm.h"

namespace {

// Fixture that puts the player on the farm, builds something on the spot where he stands and looks
// at where he ends up. The farm's record is the source: tell() and build() follow each change of
// it, and frames must run before the player's position means anything.
struct SteppingAside : testing::Test, Farm {
    LocalPlayer* player = nullptr;

    void come(const Vec3& place) {
        tree.add_service<Input>();
        player = world->add<LocalPlayer>();
        player->ground_ready({place, from_yaw(0), Vec3(1)});
        run();
    }
    void run() {
        // Thirty frames of 1/60 s are half a second, the time he gets to settle after being moved
        // or built upon.
        for (int i = 0; i < 30; ++i) tree.run_frame(1 / 60.0f);
    }
    // Puts him there, builds the thing, and takes it away again. Answers where he came to stand.
    Vec3 build_at(const Vec3& place, const Building& thing) {
        player->put_at(place);
        // He comes to rest first, so that the building meets someone standing and not someone just
        // put down.
        run();
        record.buildings.push_back(thing);
        tell();
        build();
        run();
        // Measured while the thing still stands. Once it is gone, any place would have room.
        const Vec3 at = player->position();
        EXPECT_TRUE(has_room(*player, at));
        EXPECT_TRUE(player->on_floor());
        // Takes off only what was pushed above, so a house that was in the record before stays for
        // the next round.
        record.buildings.pop_back();
        tell();
        build();
        return at;
    }
};

}  // namespace

TEST_F(SteppingAside, furniture_throws_nobody_out_of_his_house) {
    const Building house{.building_id = id("building_house_02"), .cell_x = 12, .cell_y = 8};
    const Vec3 middle = where_it_stands(house, {}, {}).position;
    come(middle + Vec3(0, 0.5f, -1));
    // Taken on bare ground, before the house exists. The house floor is then expected 0.2 higher,
    // give or take 0.05.
    const float ground = player->position().y;
    record.buildings = {house};
    tell();
    build();
    run();
    const float floor = player->position().y;
    EXPECT_NEAR(floor, ground + 0.2f, 0.05f) << "built around him, it takes him in";
    EXPECT_TRUE(BuildingCatalog::point_in_building_interior(house, player->position()));
    // Each piece gets a number of its own: 3 items at 4 places in 8 ways make 96.
    int64_t uid = 1;
    // In the room's corners and at its side walls, onto his feet and a little beside them.
    for (const Id item : {id("building_decor_tk_shelf_01"), id("building_decor_tk_sink_01"), id("building_decor_tk_stove_01")})
        for (const Vec2& stands : {Vec2(-1.9f, -2.0f), Vec2(1.9f, -2.0f), Vec2(-1.9f, 0.2f), Vec2(1.9f, 0.2f)})
            for (int i = 0; i < 8; ++i) {
                SCOPED_TRACE(std::string(item.text()) + " " + std::to_string(i) + " at " + std::to_string(stands.x));
                const Vec3 place = middle + Vec3(stands.x, floor, stands.y);
                // The first four rounds put the piece right onto him, the other four 0.4 towards
                // smaller z, each time in four quarter turns. Round 5, for example, is shifted and
                // turned by 90 degrees.
                const Vec3 at = build_at(place,
                                         {.building_id = item,
                                          .place_uid = uid++,
                                          .pos_x = place.x,
                                          .pos_y = floor,
                                          .pos_z = place.z - (i < 4 ? 0 : 0.4f),
                                          .rot_y = 90.0f * static_cast<float>(i % 4)});
                // The unchanged height rules out that he was lifted onto the furniture or dropped
                // below the floor.
                EXPECT_NEAR(at.y, floor, 0.05f);
                EXPECT_TRUE(BuildingCatalog::point_in_building_interior(house, at));
            }
}

TEST_F(SteppingAside, whole_buildings_leave_one_on_his_feet) {
    come({0, 0.5f, 0});
    for (const Id item : {id("building_house_03"), id("building_silo_l1"), id("building_barn_l1")})
        for (const float x : {-3.0f, -1.5f, 0.0f, 1.5f, 3.0f}) {
            SCOPED_TRACE(std::string(item.text()) + " at " + std::to_string(x));
            // Half of x serves as z, so the start moves along a slanted line, from (-3, -1.5) to
            // (3, 1.5). A height below 1 means that he was not set down on top of the building.
            EXPECT_LT(build_at({x, 0.2f, x / 2}, {.building_id = item, .cell_x = 13, .cell_y = 13}).y, 1);
        }
}
