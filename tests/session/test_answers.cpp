/*
 * Checks how the session's mirrors of profile, deliveries, world, vehicles, pets and achievements
 * follow the server's messages, and which notices come of them. A test signs in through Played,
 * often with extra fields in the welcome, speaks as the server with say(), and then reads the
 * mirror or what its listeners collected. Much turns on absent fields, which leave a value alone
 * in one message and clear it in another.
 */
#include "session/achievements.h"
#include "session/connection.h"
#include "session/deliveries.h"
#include "session/notices.h"
#include "session/pets.h"
#include "session/profile.h"
#include "session/vehicles.h"
#include "session/world.h"
#include "tests/session/scripted_server.h"

// The welcome sets the base of 500 gold and 10 xp without a signal; later messages tell the new
// amount and its difference from the one before.
TEST(Profile, onlyChangesAfterTheFirstProfileAreTold) {
    Played game;
    std::vector<std::string> told;
    game.net.profile.gold_changed.connect(
        [&](int64_t now, int64_t difference) { told.push_back("gold " + std::to_string(now) + " " + std::to_string(difference)); });
    game.net.profile.xp_changed.connect([&](int64_t, int64_t difference) { told.push_back("xp " + std::to_string(difference)); });
    game.sign_in(R"(,"xp":10,"tutorial_hud_done":true)");
    EXPECT_TRUE(told.empty());
    EXPECT_TRUE(game.net.profile.tutorial_hud_done);
    game.say(R"({"op":"sync","gold":520,"x":1,"y":2,"z":3})");
    game.say(R"({"op":"harvest_ok","gold":500,"xp":25})");
    game.say(R"({"op":"level_up","gold":501,"xp":26,"level":4})");
    // From 500, gold goes to 520, 500 and 501, and xp from 10 to 25 and 26. The order counts too:
    // harvest_ok tells gold before xp, level_up xp before gold.
    EXPECT_EQ(told, (std::vector<std::string>{"gold 520 20", "gold 500 -20", "xp 15", "xp 1", "gold 501 1"}));
    // None of the three messages carries the flag, and after them it is false, so the welcome's
    // value does not last.
    EXPECT_FALSE(game.net.profile.tutorial_hud_done);
    EXPECT_FALSE(game.net.profile.saved_spawn) << "only a welcome says where the player stood";
    game.net.connection.logout();
    game.sign_in();
    // Neither the logout nor the second welcome adds a signal: after a logout the next profile is
    // a first one again.
    EXPECT_EQ(told.size(), 5u);
}

TEST(Answers, areInTheMirrorBeforeAnybodyHearsOfThem) {
    Played game;
    game.sign_in();
    std::string heard;
    // The listener reads the inventory and the notices at the moment of the signal, so the test
    // fails if action_ok comes before either is up to date.
    game.net.action_ok.connect([&](Id op, const AnswerPatch& answer) {
        heard = std::string(op.text()) + " " + std::to_string(answer.value.qty) + " " +
            std::to_string(game.net.profile.inventory_qty(id("seed_wheat"))) + (game.notices.empty() ? "" : " noticed");
    });
    game.say(R"({"op":"shop_ok","gold":490,"inventory":[{"item_id":"seed_wheat","qty":5}],"item_id":"seed_wheat","qty":5})");
    EXPECT_EQ(heard, "shop_ok 5 5 noticed");
}

// What the player is told, by the answer and what it changed.
TEST(Notices, nameWhatHappened) {
    for (const char* texts : {"session", "items"}) translations().add_csv(*read_file("content/texts/" + std::string(texts) + ".csv"));
    struct Case {
        const char* message;
        // Empty stands for no notice. Waits keep their two largest units: 7196 s is 1 h, 59 min
        // and 56 s and shows as 1h 59m, while 91 s shows as 1m 31s.
        const char* shown;
    };
    // clang-format off
    const Case cases[] = {
        {R"({"op":"harvest_ok","inventory":[{"item_id":"crop_wheat","qty":7}]})", "Cosechaste Trigo ×4"},
        {R"({"op":"harvest_ok","inventory":[{"item_id":"crop_carrot","qty":2}]})", "Cosechaste Zanahorias ×2"},
        {R"({"op":"harvest_ok","msg":"spoil_clear"})", "Se había estropeado. La tierra queda libre"},
        {R"({"op":"harvest_ok"})", "¡Cosecha lista!"},
        {R"({"op":"land_ok","property":{"slot_id":12}})", "¡Parcela #12 es tuya! -100 de oro"},
        {R"({"op":"tree_chop_ok","qty":3,"wood_left":2})", "+3 de madera · quedan 2"},
        {R"({"op":"vehicle_refuel_ok","gold":465,"finalize":false})", ""},
        {R"({"op":"vehicle_refuel_ok","gold":465,"finalize":true,"gold_spent":0})", "Cargaste combustible · -35 de oro"},
        {R"({"op":"building_repair_ok","engine_pct":60})", "Reparado al 60 %"},
        {R"({"op":"paint_ok"})", ""},
        {R"({"op":"error","msg":"insufficient gold"})", "Te falta oro. Vende una cosecha y vuelve"},
        {R"({"op":"error","msg":"espera 12s más"})", "Todavía no. Espera 12s más"},
        {R"({"op":"error","msg":"espera 91s"})", "Todavía no. Espera 1m 31s"},
        {R"({"op":"error","msg":"espera 7196s"})", "Todavía no. Espera 1h 59m"},
        {R"({"op":"error","msg":"espera 5401s"})", "Todavía no. Espera 1h 30m"},
        {R"({"op":"error","msg":"no tree here"})", ""},
        {R"({"op":"error","msg":"%s %n %d"})", "%s %n %d"},
        {R"({"op":"order_ok","gold_spent":40,"ship_gold":5,"delivery_id":3})", "Pedido cobrado  ·  -40 oro (envío 5)  ·  llega en ~3 min"},
        {R"({"op":"delivery_claim_ok","delivery_id":3,"delivery_status":"done"})", "Caja abierta"},
        {R"({"op":"item_spoil","msg":"Se ESTROPEÓ tu leche"})", "Se ESTROPEÓ tu leche"},
        {R"({"op":"item_spoil","msg":"Se estropeó: Milk","spoiled":[{"item_id":"product_milk","qty":2}]})", "Se estropeó: Leche ×2"},
        {R"({"op":"item_spoil","msg":"hola"})", ""},
        {R"({"op":"power_bill_notice","msg":"Corte de luz","qty":120})", "Te cortamos la luz: debes 120 de oro. Paga en el ayuntamiento"},
        {R"({"op":"power_bill_notice","msg":"Corte de luz"})", "Corte de luz"},
        {R"({"op":"milestone_ok","msg":""})", ""},
        {R"({"op":"admin_err"})", "El comando no funcionó"},
    };
    // clang-format on
    for (const Case& c : cases) {
        // A new game for each case, so that no case changes the inventory or gold that the next is
        // measured against.
        Played game;
        // Amounts in the notices are differences from this start: wheat going from 3 to 7 reads
        // ×4, and gold going from 500 to 465 reads -35.
        game.sign_in(R"(,"inventory":[{"item_id":"crop_wheat","qty":3}])");
        // Whatever the sign-in raised is dropped, so that the first notice left is the case's own.
        game.notices.clear();
        game.say(c.message);
        EXPECT_EQ(game.notices.empty() ? "" : game.notices[0].text.str(), c.shown) << c.message;
    }
}

TEST(Notices, tellABuildingThatMovedOnce) {
    translations().add_csv(*read_file("content/texts/session.csv"));
    Played game;
    game.sign_in();
    game.notices.clear();
    // Says that the next removal and placing belong together, so the pair gives one notice. The
    // pair uses it up, and the second removal is told as a plain one.
    game.net.notices.building_moves();
    game.say(R"({"op":"building_remove_ok"})");
    game.say(R"({"op":"building_place_ok"})");
    game.say(R"({"op":"building_remove_ok"})");
    ASSERT_EQ(game.notices.size(), 2u);
    EXPECT_EQ(game.notices[0].text.str(), "¡Cambiado de sitio!");
    EXPECT_EQ(game.notices[1].text.str(), "Quitado: vuelve a tu inventario");
}

TEST(Deliveries, areMergedAndToldWhenTheyArrive) {
    Played game;
    game.sign_in(R"(,"deliveries":[{"delivery_id":1,"status":"pending"},{"delivery_id":2,"status":"done"},{"delivery_id":0}])");
    auto& deliveries = game.net.deliveries;
    EXPECT_EQ(deliveries.delivery_slots_left(), 2);
    std::vector<int64_t> arrived;
    deliveries.delivery_ready.connect([&](const Delivery& delivery) { arrived.push_back(delivery.delivery_id); });
    game.say(R"({"op":"delivery_ready","delivery_id":3,"delivery_status":"ready"})");
    // Delivery 1 turns ready through a status message, which does not count as an arrival, so the
    // signal has told of 3 alone.
    game.say(R"({"op":"delivery_status","delivery_id":1,"delivery_status":"ready"})");
    EXPECT_EQ(arrived, std::vector<int64_t>{3});
    EXPECT_EQ(deliveries.active_delivery()->delivery_id, 1);
    game.say(R"({"op":"delivery_claim_ok","delivery_id":1,"boxes_claimed":3})");
    // Just 3 is left after 1 is claimed: neither 2, which came as done, nor the record with id 0
    // is in the list.
    EXPECT_EQ(deliveries.active_deliveries.size(), 1u);
    game.say(R"({"op":"delivery_none"})");
    EXPECT_EQ(deliveries.active_delivery(), nullptr);
}

TEST(World, followsTheServersClockSmoothly) {
    Played game;
    EXPECT_DOUBLE_EQ(game.net.world.get_server_time(), unix_time());
    game.sign_in(R"(,"server_time":1800000500)");
    const double before = game.net.world.get_server_time();
    // One second of difference moves the clock by 0.05, so that it does not leap; a difference of
    // nearly a minute is taken over whole below.
    game.net.world.sync_clock(before + 1);
    EXPECT_NEAR(game.net.world.get_server_time(), before + 0.05, 1e-3);
    game.net.world.sync_clock(before + 60);
    EXPECT_NEAR(game.net.world.get_server_time(), before + 60, 1e-3);
    // Turning the machine's clock must not move the server's time once that is known.
    shift_unix_time(9999);
    EXPECT_NEAR(game.net.world.get_server_time(), before + 60, 1e-3);
}

// What is dug or broken anywhere but in the mines is nothing, and so is a blow without a line.
TEST(World, keepsTheMines) {
    Played game;
    game.sign_in();
    auto& world = game.net.world;
    // Of the three cells 5 alone is kept, -3 and 99999999 being out of range, and north is not a
    // mine.
    game.say(R"({"op":"cave_digs_state","cave_digs":{"Cave_04":[5,-3,99999999],"north":[7]}})");
    // 5 is known already and given twice, so the blow adds 4 alone, after what the server told.
    world.cave_dig("Cave_04", {4, 5, 5}, Vec3(0));
    EXPECT_EQ(world.get_cave_digs("Cave_04"), (std::vector<int32_t>{5, 4}));
    EXPECT_TRUE(world.get_cave_digs("north").empty());
    game.say(R"({"op":"cave_rock_break","cave_id":"yard_caves","rock_anchor":7,"rock_path":"../../etc/passwd","rock_scale":900})");
    game.say(R"({"op":"cave_rock_break","cave_id":"yard_caves","rock_anchor":-1})");
    EXPECT_EQ(world.get_cave_dead_rocks(), std::vector<int32_t>{7});
    game.say(R"({"op":"cave_rocks_state"})");
    EXPECT_TRUE(world.get_cave_dead_rocks().empty());
    game.server->cut();
    game.frame();
    world.cave_dig("Cave_04", {6}, Vec3(0));
    world.cave_rock_break(7);
    EXPECT_EQ(world.get_cave_digs("Cave_04").size(), 2u);
    EXPECT_TRUE(world.get_cave_dead_rocks().empty());

    // The blow that went down with the line is asked for again; what the server then refuses is rock.
    const auto* before_the_blow = R"({"op":"cave_digs_state","cave_digs":{"Cave_04":[5]}})";
    game.pass(3);
    game.say(Played::welcome());
    game.say(before_the_blow);
    // The server's list lacks 4, yet 4 stays while its blow is still unanswered; the same list
    // after the second ask takes it away.
    EXPECT_EQ(world.get_cave_digs("Cave_04"), (std::vector<int32_t>{5, 4}));
    game.asked();
    game.pass(1.5);
    const auto again = game.asked();
    EXPECT_TRUE(std::any_of(again.begin(), again.end(), [](const Json& ask) { return ask["op"].text() == "cave_dig"; }));
    game.say(before_the_blow);
    EXPECT_EQ(world.get_cave_digs("Cave_04"), std::vector<int32_t>{5});
}

TEST(Vehicles, hitchesCargoAndSpawn) {
    Played game;
    game.sign_in(
        R"(,"vehicle_spawn":{"spawned":true,"vehicle_id":"tractor_01","fuel_liters":9},"vehicle_cargo":[{"item_id":"item_wood","qty":3}],
        "vehicle_hitches":[{"vehicle_id":"tractor_01","implement_id":"implement_plow"},{"vehicle_id":"b","implement_id":""}])");
    auto& vehicles = game.net.vehicles;
    // The pair with an empty implement_id is no hitch and is left out.
    EXPECT_EQ(vehicles.vehicle_hitches.size(), 1u);
    game.say(R"({"op":"implement_unhitch_ok","vehicle_hitch":{"implement_id":""}})");
    EXPECT_TRUE(vehicles.vehicle_hitches.empty());
    // Without vehicle_cargo, sell_ok leaves the cargo as it was, while vehicle_load_ok below means
    // an empty one.
    game.say(R"({"op":"sell_ok"})");
    EXPECT_EQ(vehicles.vehicle_cargo_qty(id("item_wood")), 3);
    game.say(R"({"op":"item_spoil","vehicle_cargo":[{"item_id":"item_wood","qty":2}],"msg":"Se estropeó"})");
    EXPECT_EQ(vehicles.vehicle_cargo_qty(id("item_wood")), 2);
    game.say(R"({"op":"vehicle_load_ok"})");
    EXPECT_EQ(vehicles.vehicle_cargo_qty(id("item_wood")), 0);
    game.say(R"({"op":"field_work_ok","fuel_liters":4.5})");
    EXPECT_EQ(vehicles.vehicle_spawn.fuel_liters, 4.5f);
    // No vehicle_id comes with it, so nothing counts as spawned although the message says so.
    game.say(R"({"op":"vehicle_ok","vehicle_spawn":{"spawned":true}})");
    EXPECT_FALSE(vehicles.vehicle_spawn.spawned);
}

TEST(Pets, areOwnedAloneOrShared) {
    Played game;
    game.sign_in();
    auto& pets = game.net.pets;
    game.say(R"({"op":"world_pets","world_pets":[{"user_id":3,"co_owner_id":7,"pet_id":"aslan","pet_mode":"follow"}]})");
    EXPECT_TRUE(pets.is_pet_co_owner());
    EXPECT_FALSE(pets.is_pet_primary());
    EXPECT_EQ(pets.pet_mode, PetMode::follow);
    game.say(R"({"op":"world_pets","world_pets":[]})");
    EXPECT_FALSE(pets.can_control_pet());
    game.say(R"({"op":"pet_ok","pet_id":"aslan"})");
    EXPECT_TRUE(pets.is_pet_primary());
}

TEST(Achievements, unlockAndProgress) {
    Played game;
    game.sign_in(R"(,"achievements":[{"id":"ach_a","progress":12,"need":50}],"ach_ceremony_v":4)");
    auto& achievements = game.net.achievements;
    int told = 0;
    achievements.achievements_changed.connect([&](const auto&) { ++told; });
    game.say(R"({"op":"achievement_progress","achievements":[{"id":"ach_a","progress":49}]})");
    EXPECT_EQ(achievements.achievements[0].progress, 49);
    game.say(R"({"op":"achievement_unlocked","item_id":"ach_a","title_label":"Sembradora"})");
    game.say(R"({"op":"achievement_unlocked","item_id":"ach_b","qty":5,"msg":"B"})");
    EXPECT_TRUE(achievements.achievements[0].unlocked);
    // Unlocking fills progress from 49 up to the need of 50, which came with the welcome and in no
    // later message.
    EXPECT_EQ(achievements.achievements[0].progress, 50);
    // An unknown id is added to the list, with qty as its progress.
    EXPECT_EQ(achievements.achievements.at(1).progress, 5);
    EXPECT_EQ(achievements.title_label, "Sembradora");
    EXPECT_EQ(told, 3);
    // The welcome already gave 4 as ach_ceremony_v, so the same number is not sent back.
    achievements.send_ach_ceremony_done(4);
    EXPECT_TRUE(game.asked().empty());
}

// What is said to be none is none; what is not said stays.
TEST(World, knowsWhenTheServerRestarts) {
    Played game;
    game.sign_in(R"(,"restart_at":1800000300)");
    const struct {
        const char* said;
        int64_t restart_at;
    } cases[] = {
        {R"({"op":"world_state","game_hour":9})", 1'800'000'300},
        {R"({"op":"world_state","restart_at":null})", 0},
        {R"({"op":"announce","channel":"restart","restart_at":1800000600})", 1'800'000'600},
        {R"({"op":"announce","channel":"restart_cancel"})", 0},
    };
    // The cases run in one game and in this order: the first has to keep the 1800000300 of the
    // welcome, and the last has to clear the time that the one before it set.
    for (const auto& c : cases) {
        game.say(c.said);
        EXPECT_EQ(game.net.world.restart_at, c.restart_at) << c.said;
    }
}
