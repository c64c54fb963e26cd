// Whatever a server sends: no crash, no hang, nothing outside the player's folder. Run it with the sanitizers on.
#include "base/compress.h"
#include "base/log.h"
#include "session/connection.h"
#include "session/profile.h"
#include "tests/damage.h"
#include "tests/session/scripted_server.h"

namespace {

// clang-format off
constexpr const char* SEEDS[] = {
    R"({"op":"welcome","user_id":7,"gold":5,"properties":[{"slot_id":0,"owner_id":7,"tiles":[{"cell_x":1,"cell_y":2,"tile_id":"tile_soil"}]}],"players":[{"user_id":2}]})",
    R"({"op":"property_update","property":{"slot_id":0,"detail_loaded":true,"tiles":[{"cell_x":1,"cell_y":2,"tile_id":"tile_soil"}],"buildings":[{"building_id":"building_silo_l1","rotation":3}]}})",
    R"({"op":"sow_ok","gold":1,"tile_patches":[{"slot_id":0,"cell_x":1,"cell_y":2,"crop_stage":"READY"}],"tree_patch":{"slot_id":0,"cell_x":3,"cell_y":3,"remove":true}})",
    R"({"op":"presence_update","user_id":9,"x":1.5,"appearance":{"skin":"tan"},"equipped_gear":{"tool":"tool_axe"}})",
    R"({"op":"cave_digs_state","cave_digs":{"a":[1,2,3]}})",
    R"({"op":"craft_pot_ok","craft_out_id":"dish_soup","craft_ready_at":90,"craft_started_at":0,"vehicle_hitch":{"vehicle_id":"t","implement_id":"p"}})",
    R"({"op":"achievement_unlocked","item_id":"a","msg":"%s%n","qty":3})",
    R"({"op":"announce","channel":"restart","restart_at":99,"server_time":5})",
    R"({"op":"session_kicked","msg":"server_restart"})",
    R"({"op":"voice_nearby","user_id":4,"voice_data":"AAAA"})",
};
// clang-format on

}  // namespace

TEST(Hostile, anyBytesAreHarmless) {
    log_to_console(false);
    Random random(11);
    Played game;
    // One round is one connection with up to 250 messages, so 10000 would give 40 rounds. The max
    // keeps one round when fuzz_rounds returns less than 250.
    for (int round = 0; round < std::max(1, fuzz_rounds(10000) / 250); ++round) {
        game.sign_in();
        game.net.set_scene(round % 2 ? Scene::world : Scene::login);
        for (int i = 0; i < 250 && !game.server->closed(); ++i) {
            std::string text = damaged(SEEDS[random.next() % std::size(SEEDS)], random);
            const bool packed = random.chance(0.1f);
            // A packed message is damaged twice, first as text and then as gzip bytes, so broken
            // input reaches the unpacking as well as the reading of what it holds.
            if (packed) text = damaged(gzip(text), random);
            game.server->send(text, packed);
            // Frames run at i = 0, 25 and so on up to 225, so messages pile up in between; the
            // frame after the loop takes what is left.
            if (i % 25 == 0) game.frame();
        }
        game.frame();
        game.net.connection.logout();
    }
    // The same client must still be able to sign in after all rounds, so nothing an earlier one
    // left behind may stand in the way.
    game.sign_in();
    EXPECT_TRUE(game.net.is_online());
    log_to_console(true);
}

TEST(Hostile, frameThatUnpacksToTooMuchIsDropped) {
    Played game;
    game.sign_in();
    const std::string bomb = gzip(R"({"op":"sync","gold":1,"msg":")" + std::string(70u << 20, 'a') + "\"}");
    EXPECT_LT(bomb.size(), 1u << 20);
    game.server->send(bomb, true);
    game.server->send(gzip(R"({"op":"sync","gold":2})"), true);
    for (int i = 0; i < 3; ++i) game.frame();  // a frame reads for a moment only
    // Gold 2 is in the second message alone, so the client has to get past the 70 MiB one and
    // still read on over the same connection.
    EXPECT_EQ(game.net.profile.gold, 2);
}

TEST(Hostile, endlessListsDoNotHang) {
    Played game;
    game.sign_in(R"(,"inventory":[{"item_id":"item_wood","qty":3}])");
    const int64_t gold = game.net.profile.gold;
    std::string many;
    // The ids run from x0 to x299999 without a repeat, so searching the whole list for each new
    // item would take time that grows with the square of its length.
    for (int i = 0; i < 300000; ++i) many += (i ? R"(,{"item_id":"x)" : R"({"item_id":"x)") + std::to_string(i) + R"(","qty":1})";
    const std::clock_t began = std::clock();  // the work, not the wait for a busy machine
    game.say(R"({"op":"shop_ok","gold":8,"inventory":[)" + many + R"(],"market_stock":[)" + many + "]}");
    EXPECT_LT(static_cast<double>(std::clock() - began) / CLOCKS_PER_SEC, 1);
    EXPECT_EQ(game.net.profile.inventory_qty(id("item_wood")), 3);
    EXPECT_EQ(game.net.profile.gold, gold);  // refused whole
}
