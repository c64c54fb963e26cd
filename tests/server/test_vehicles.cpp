/*
 * Sends JSON requests to a town server through one or more guests and checks what comes back about
 * vehicles: where they stand, what they hold, and what is paid for them. A guest reports a
 * position, takes a vehicle out, reports sitting in it, and then works, fills or sells with it;
 * many requests are refused if an earlier step is left out. Refusals are read from the msg of the
 * same kind of answer that tells of success. Gold, fuel and cargo carry over from check to check,
 * so the lines of a test cannot be reordered freely.
 */
#include "tests/server/town.h"

#include "base/files.h"
#include "rules/economy.h"
#include "rules/map.h"

#include <filesystem>

namespace {

// Gives back an empty value when no row fits, so callers can test for is_null or is_object. Both
// the vehicle and the owner must match: the lists of a player's own vehicles are searched with
// owner 0, while world_vehicles also shows those of others and needs the owner's id.
Json vehicle_in(const Json& list, std::string_view vehicle, int64_t owner = 0) {
    for (const Json& row : list.items())
        if (row["vehicle_id"].text() == vehicle && row["user_id"].whole() == owner) return row;
    return {};
}
// Builds a request at the position of another JSON object, such as a parked vehicle or the welcome
// message. The formatted part leaves the object open; more is then added as further members and
// must come without a leading comma, because the comma is put in here. The coordinates are rounded
// to three decimals.
std::string at(const Json& place, const char* op, const std::string& more) {
    char text[200];
    std::snprintf(text, sizeof text, R"({"op":"%s","x":%.3f,"y":%.3f,"z":%.3f,"rot_y":0.5)", op, place["x"].number(), place["y"].number(),
                  place["z"].number());
    return text + (more.empty() ? "}" : "," + more + "}");
}

}  // namespace

// A tractor is driven off, seen by a neighbour, left, and stands there with its fuel after a restart.
TEST(Vehicles, AMachineStaysWhereItWasLeft) {
    const std::string folder = std::filesystem::temp_directory_path() / "tillbrook_test_vehicles";
    // The folder has a fixed name and outlives a run. Without this, the vehicles saved by the run
    // before would be loaded, and the first checks would find the tractor already moved and half
    // empty.
    remove_folder(folder);
    const ServerOptions options{.folder = folder, .settled = true, .with = "machines"};
    {
        auto server = open_town(options);
        Guest ana(*server), bea(*server);
        const Json welcome = ana.join("Ana");
        const Json parked = vehicle_in(welcome["farm_park"], "tractor_blue");
        ASSERT_TRUE(parked.is_object());
        bea.join("Bea");
        // She has joined but not yet reported where she is, so the same request that succeeds
        // below is refused here. The presence sent next puts her exactly at the parked tractor.
        EXPECT_EQ(ana.ask(at(parked, "spawn_vehicle", R"("vehicle_id":"tractor_blue")"), "vehicle_ok")["msg"].text(),
                  "sin tu posición (mueve un poco)");
        ana.say(at(parked, "presence", ""));
        const Json out = ana.ask(at(parked, "spawn_vehicle", R"("vehicle_id":"tractor_blue")"), "vehicle_ok");
        EXPECT_TRUE(out["vehicle_spawn"]["spawned"].flag());
        EXPECT_EQ(out["vehicle_spawn"]["fuel_liters"].number(), 90);
        EXPECT_TRUE(vehicle_in(out["farm_park"], "tractor_blue").is_null());

        // Levels only fall, and nobody hears of what he may not do.
        ana.heard.clear();
        // In both pairs the second value is higher than the first and must be ignored. Nothing is
        // checked here except that no error came; the levels of 50 and 70 are read after the
        // restart.
        for (const char* said : {R"({"op":"tutorial_board"})", R"({"op":"vehicle_fuel_sync","fuel_liters":50})",
                                 R"({"op":"vehicle_fuel_sync","fuel_liters":80})", R"({"op":"vehicle_hp_sync","body_hp":70})",
                                 R"({"op":"vehicle_hp_sync","body_hp":100})"})
            ana.say(said);
        EXPECT_TRUE(ana.last("error").is_null());

        // The harvester was not taken out, so the claim to sit in it is not passed on and the
        // neighbour sees her on foot. The next message names the tractor that is out, and that one
        // is believed.
        ana.say(R"({"op":"presence","x":40,"y":6,"z":50,"rot_y":2,"in_vehicle":true,"vehicle_id":"harvester_blue"})");
        EXPECT_FALSE(bea.last("presence_update")["in_vehicle"].flag());
        ana.say(R"({"op":"presence","x":40,"y":6,"z":50,"rot_y":2,"in_vehicle":true,"vehicle_id":"tractor_blue"})");
        EXPECT_EQ(bea.last("presence_update")["vehicle_id"].text(), "tractor_blue");
        // She is on foot again and two metres further on. The tractor must keep the last place it
        // was driven to, x 40, and not follow her to 42.
        ana.say(R"({"op":"presence","x":42,"y":6,"z":50,"rot_y":2})");
        EXPECT_NEAR(vehicle_in(bea.last("world_vehicles")["world_vehicles"], "tractor_blue", welcome["user_id"].whole())["x"].number(), 40,
                    0.01);
    }
    // The block above has ended, so the guests and the first server are gone before this one opens
    // the same folder. What it knows of the tractor can only come from what was saved there.
    auto server = open_town(options);
    Guest ana(*server);
    const Json back = ana.ask(R"({"op":"login","username":"Ana","password":"wheat and corn"})", "welcome")["vehicle_spawn"];
    EXPECT_EQ(back["vehicle_id"].text(), "tractor_blue");
    EXPECT_NEAR(back["z"].number(), 50, 0.01);
    EXPECT_EQ(back["fuel_liters"].number(), 50);
    EXPECT_EQ(back["body_hp"].whole(), 70);
}

// A car is lent by the garage: it goes back there when its owner is gone.
TEST(Vehicles, ACarGoesBackToTheGarage) {
    auto server = open_town({.settled = true, .with = "machines,gold=1000"});
    auto ana = std::make_unique<Guest>(*server);
    ana->join("Ana");
    const std::string pickup = R"({"op":"spawn_vehicle","vehicle_id":"car_07","x":10,"y":6,"z":10,"rot_y":0})";
    const std::string here = R"({"op":"presence","x":8,"y":6,"z":8,"rot_y":0})";
    // Asks for the present state afresh instead of reading an older answer, which may date from
    // before a purchase.
    const auto out = [&](Guest& who) { return who.ask(R"({"op":"sync"})", "sync")["vehicle_spawn"]["spawned"].flag(); };
    ana->say(here);
    EXPECT_TRUE(ana->ask(pickup, "vehicle_ok")["vehicle_spawn"]["spawned"].flag());
    ana->say(R"({"op":"vehicle_fuel_sync","fuel_liters":12.5})");

    // Left without its closing brace, so that the lobby login can add a member to the same text;
    // plain logins add the brace themselves.
    const std::string log_in = R"({"op":"login","username":"Ana","password":"wheat and corn")";
    ana.reset();
    server->advance(60);
    ana = std::make_unique<Guest>(*server);
    EXPECT_TRUE(ana->ask(log_in + "}", "welcome")["vehicle_spawn"]["spawned"].flag()) << "a short outage";
    ana.reset();
    // Sixty seconds away left the car standing, 130 must send it back. The limit lies between the
    // two, so a change to it has to stay in that range or these tests must change with it.
    for (int i = 0; i < 130; ++i) server->advance(1);
    ana = std::make_unique<Guest>(*server);
    EXPECT_FALSE(ana->ask(log_in + "}", "welcome")["vehicle_spawn"]["spawned"].flag());

    ana->say(here);
    // The tank keeps its 12.5 liters through the stay in the garage; taking the car out again does
    // not fill it.
    EXPECT_EQ(ana->ask(pickup, "vehicle_ok")["vehicle_spawn"]["fuel_liters"].number(), 12.5);
    // She stays connected this time but only looks on from the lobby. That counts as being away:
    // 60 seconds are forgiven, 130 are not, just as when the connection was closed.
    const std::string to_lobby = log_in + R"(,"lobby_spectate":true})";
    ana->ask(to_lobby, "welcome");
    server->advance(60);
    EXPECT_TRUE(ana->ask(log_in + "}", "welcome")["vehicle_spawn"]["spawned"].flag()) << "a page loaded anew";
    ana->ask(to_lobby, "welcome");
    for (int i = 0; i < 130; ++i) server->advance(1);
    const Json back = ana->ask(log_in + "}", "welcome");
    EXPECT_FALSE(back["vehicle_spawn"]["spawned"].flag()) << "a long stay in the lobby";
    EXPECT_EQ(back["garaged"].text(), "car_07");
    EXPECT_EQ(ana->ask(log_in + "}", "welcome")["garaged"].text(), "") << "told once";
    ana->say(here);
    ana->ask(pickup, "vehicle_ok");
    // Buying does not take the new car out, so the old one is still on the road afterwards. Only
    // the spawn request that follows changes one for the other.
    ana->ask(R"({"op":"buy_vehicle","vehicle_id":"car_sm02"})", "vehicle_ok");
    EXPECT_TRUE(out(*ana));
    const Json other = ana->ask(R"({"op":"spawn_vehicle","vehicle_id":"car_sm02","x":6,"y":6,"z":6,"rot_y":0,"at_dealer":true})",
                                "vehicle_ok");
    // Of 1,000 gold 720 are left, so the second car took 280. The refusals below rest on this
    // state: car_sm02 is owned by now, and 720 is too little for car_sm03.
    EXPECT_EQ(other["gold"].whole(), 720);
    EXPECT_EQ(other["vehicle_spawn"]["vehicle_id"].text(), "car_sm02");
    EXPECT_EQ(other["vehicle_spawn"]["spawn_slot"].whole(), 1);
    // A machine that is left stays in the park, but the car that was exchanged must not turn up
    // there.
    EXPECT_TRUE(vehicle_in(other["farm_park"], "car_07").is_null());

    // clang-format off
    const struct { const char* request; const char* refusal; } CASES[] = {
        {R"({"op":"buy_vehicle","vehicle_id":"car_sm02"})", "already owned"},
        {R"({"op":"buy_vehicle","vehicle_id":"car_luxury_pickup"})", "unknown vehicle"},
        {R"({"op":"buy_vehicle","vehicle_id":"car_sm03"})", "insufficient gold"},
        {R"({"op":"spawn_vehicle","vehicle_id":"car_sm03","x":8,"y":6,"z":8})", "vehicle not owned"},
        {R"({"op":"spawn_vehicle","vehicle_id":"car_07","x":80,"y":6,"z":8})", "vehicle too far"},
        {R"({"op":"spawn_vehicle","vehicle_id":"car_07","x":900,"y":6,"z":8,"at_dealer":true})", "vehicle too far"},
    };
    // clang-format on
    for (const auto& [request, refusal] : CASES) EXPECT_EQ(ana->ask(request, "vehicle_ok")["msg"].text(), refusal) << request;
}

// All five buyers ask for the same spot, and the answer tells which bay they were given. The
// lowest free number is handed out, and a bay is freed when its car is reported somewhere else.
TEST(Vehicles, WhoStillSitsInHisBayKeepsIt) {
    auto server = open_town({.settled = true, .with = "gold=2000"});
    const std::string take = R"({"op":"spawn_vehicle","vehicle_id":"car_sm02","x":2,"y":6,"z":50,"rot_y":0,"at_dealer":true})";
    const auto sits = [](int x, int z) {
        return R"({"op":"presence","y":6,"rot_y":0,"in_vehicle":true,"vehicle_id":"car_sm02","x":)" + std::to_string(x) +
            ",\"z\":" + std::to_string(z) + "}";
    };
    // The earlier guests have to stay connected while later ones arrive, so they are kept here.
    // Holding them by pointer also keeps the reference in bay_for valid when the vector grows.
    std::vector<std::unique_ptr<Guest>> guests;
    const auto bay_for = [&](const char* name) {
        Guest& guest = *guests.emplace_back(std::make_unique<Guest>(*server));
        guest.join(name);
        guest.say(R"({"op":"presence","x":6,"y":6,"z":70,"rot_y":0})");
        guest.ask(R"({"op":"buy_vehicle","vehicle_id":"car_sm02"})", "vehicle_ok");
        // This reads the bay only. The guest has not reported sitting in the car yet; the test
        // does that afterwards where it matters.
        return guest.ask(take, "vehicle_ok")["vehicle_spawn"]["spawn_slot"].whole();
    };
    EXPECT_EQ(bay_for("Ana"), 1);
    guests[0]->say(sits(2, 50));
    EXPECT_EQ(bay_for("Bea"), 2);
    guests[1]->say(sits(6, 50));
    EXPECT_EQ(bay_for("Cleo"), 3);
    // Bea drives from z 50 to 80, which frees bay 2 while Ana is still in 1 and Cleo was given 3.
    // Dora must get the gap and not a fourth bay.
    guests[1]->say(sits(6, 80));
    EXPECT_EQ(bay_for("Dora"), 2);
    guests[0]->say(sits(2, 90));
    EXPECT_EQ(bay_for("Eva"), 1);
}

// Help on the road is paid when it was given, and by whoever needs it.
TEST(Vehicles, WrecksAreTowedOrMended) {
    auto server = open_town({.settled = true, .with = "machines,gold=7000"});
    Guest ana(*server);
    ana.join("Ana");
    ana.say(R"({"op":"presence","x":8,"y":6,"z":8,"rot_y":0})");
    // Both requests leave out the vehicle, since they concern the one that is out at the moment.
    const std::string tow = R"({"op":"vehicle_tow","x":-20,"y":6,"z":89,"rot_y":1})", mechanic = R"({"op":"vehicle_mechanic_call"})";
    EXPECT_EQ(ana.ask(tow, "vehicle_tow_ok")["msg"].text(), "no vehicle spawned");
    ana.ask(R"({"op":"spawn_vehicle","vehicle_id":"car_07","x":10,"y":6,"z":10,"rot_y":0})", "vehicle_ok");
    EXPECT_EQ(ana.ask(tow, "vehicle_tow_ok")["msg"].text(), "vehicle not broken");
    ana.say(R"({"op":"vehicle_hp_sync","body_hp":0})");
    EXPECT_EQ(ana.ask(R"({"op":"vehicle_tow","x":900,"y":6,"z":89})", "vehicle_tow_ok")["msg"].text(), "vehicle too far");
    // The tow takes 2,500 of the 7,000 gold and leaves the car where the request asked for it,
    // with 10 points of body, just enough to count as no longer broken.
    const Json towed = ana.ask(tow, "vehicle_tow_ok");
    EXPECT_EQ(towed["gold"].whole(), 4500);
    EXPECT_EQ(towed["vehicle_spawn"]["body_hp"].whole(), 10);
    EXPECT_EQ(towed["vehicle_spawn"]["x"].number(), -20);

    // The tow left 10 points, so the car has to be wrecked again before the mechanic can be
    // called.
    ana.say(R"({"op":"vehicle_hp_sync","body_hp":0})");
    EXPECT_EQ(ana.ask(mechanic, "vehicle_mechanic_accepted")["eta_sec"].number(), 28);
    EXPECT_EQ(ana.ask(mechanic, "vehicle_mechanic_accepted")["msg"].text(), "mechanic already called");
    // The mechanic needs 28 seconds, so 30 are enough. The result comes unasked, which is why it
    // is read with last; 4,500 less 4,000 leaves the 500 gold.
    for (int i = 0; i < 30; ++i) server->advance(1);
    const Json mended = ana.last("vehicle_mechanic_ok");
    EXPECT_EQ(mended["gold"].whole(), 500);
    EXPECT_EQ(mended["vehicle_spawn"]["body_hp"].whole(), 100);
}

// What a machine's implement does to the cells beside it: two seeds for two beds, two ripe beds into the hopper, and from
// there into the silo. Nothing is made or lost on the way.
TEST(Vehicles, MachinesWorkTheField) {
    auto server = open_town({.settled = true, .with = "land,machines,things"});
    Guest ana(*server);
    const Json me = ana.join("Ana");
    const Json plot = own_plot(me);
    const int64_t slot = plot["slot_id"].whole();
    const MC::GridPos grid = MC::id_to_grid(static_cast<int>(slot));
    const Vec3 middle = MC::slot_to_world(grid.gx, grid.gy);
    // Ends in a comma, so it has to be followed by another member wherever it is put in.
    const std::string of_plot = R"("slot_id":)" + std::to_string(slot) + ",";
    // Goes there on foot, takes the machine out and then sits down in it, in this order: a vehicle
    // is given only to someone whose position is known and near, and field work needs a driver.
    // The offsets x and z are counted from the middle of the plot, while the messages carry world
    // coordinates.
    const auto drive = [&](const std::string& machine, float x, float z) {
        char at[160];
        std::snprintf(at, sizeof at, R"("x":%.2f,"y":6,"z":%.2f,"rot_y":0)", middle.x + x, middle.z + z);
        ana.say(R"({"op":"presence",)" + std::string(at) + "}");
        ana.ask(R"({"op":"spawn_vehicle","vehicle_id":")" + machine + "\"," + at + "}", "vehicle_ok");
        ana.say(R"({"op":"presence","in_vehicle":true,"vehicle_id":")" + machine + "\"," + at + "}");
    };
    // Takes the new implement to be the last one in the list and returns its place_uid as text,
    // ready to be joined into the hitch request. If the list is empty it gives \"0\", and the
    // later hitch check shows the server's message.
    const auto put = [&](const char* implement, float x) {
        const Json placed = ana.ask(R"({"op":"place_implement","item_id":")" + std::string(implement) + "\"," + of_plot + R"("x":)" +
                                        std::to_string(x) + R"(,"y":0,"z":30})",
                                    "implement_place_ok");
        const auto& all = placed["property"]["implements"].items();
        return all.empty() ? std::string("0") : std::to_string(all[all.size() - 1]["place_uid"].whole());
    };
    const std::string tiller = put("implement_rotary_tiller", 2), planter = put("implement_planter", -4),
                      header = put("implement_harvest_header", 8);
    const auto hitch = [&](const std::string& uid) {
        return ana.ask(R"({"op":"vehicle_hitch",)" + of_plot + R"("x":0,"y":0,"z":30,"place_uid":)" + uid + "}", "implement_hitch_ok");
    };
    // Two free cells near the middle of the gate's side.
    const auto work = [&](const char* mode, int x = 13, int y = 22) {
        const std::string a = std::to_string(x), b = std::to_string(x + 1), row = std::to_string(y);
        return ana.ask(R"({"op":"vehicle_field_work","field_mode":")" + std::string(mode) + "\"," + of_plot + R"("cell_x":)" + a +
                           R"(,"cell_y":)" + row + R"(,"field_cells":[{"cell_x":)" + a + R"(,"cell_y":)" + row + R"(},{"cell_x":)" + b +
                           R"(,"cell_y":)" + row + "}]}",
                       "field_work_ok");
    };
    EXPECT_EQ(hitch(tiller)["msg"].text(), "debes ir en el vehículo");
    drive("tractor_blue", 0, 28);
    // The header belongs to the harvester, so the tractor must refuse it even though it stands
    // within reach.
    EXPECT_EQ(hitch(header)["msg"].text(), "acercate a un implemento compatible");
    const Json hitched = hitch(tiller);
    EXPECT_EQ(hitched["vehicle_hitch"]["field_mode"].text(), "plow") << tiller << hitched["msg"].text();
    EXPECT_EQ(work("harvest")["msg"].text(), "no llevas implemento");
    EXPECT_EQ(work("plow", 13, 2)["msg"].text(), "invalid cell") << "far from the machine";
    const Json plowed = work("plow");
    ASSERT_EQ(plowed["tile_patches"].size(), 2u);
    EXPECT_EQ(qty_of(plowed["inventory"], "tile_soil"), 20) << "soil comes out of the ground";
    // Seven rows here and row 22 before make eight rows, or 16 cells. Row 22 is then plowed once
    // more, and as it has no grass left to turn, no patches come back.
    for (int row = 15; row < 22; ++row) work("plow", 13, row);
    EXPECT_EQ(work("plow")["tile_patches"].size(), 0u) << "nothing to do is no error";

    // Three implements were placed. The planter is now on the tractor, the tiller has been put
    // back and the header was never taken, so two remain on the plot.
    EXPECT_EQ(hitch(planter)["property"]["implements"].size(), 2u) << "the tiller stays behind";
    // Sowing fails although she has wheat seed, because the planter has not been told which seed
    // to use.
    EXPECT_EQ(work("sow")["msg"].text(), "no tienes ese item");
    ana.ask(R"({"op":"planter_set_seed","seed_type":"seed_wheat",)" + of_plot + R"("x":0})", "planter_seed_ok");
    // Taken from the answer to the first plowing, before any seed was used, so that the difference
    // of two belongs to the next call alone.
    const int64_t seeds = qty_of(plowed["inventory"], "seed_wheat");
    EXPECT_EQ(qty_of(work("sow")["inventory"], "seed_wheat"), seeds - 2);

    for (int row = 15; row < 22; ++row) work("sow", 13, row);
    // Eight hours are enough for the wheat to ripen. They pass second by second, which makes this
    // the longest loop in the test.
    for (int i = 0; i < 8 * 3600; ++i) server->advance(1);
    drive("harvester_blue", 2, 28);
    hitch(header);
    const Json reaped = work("harvest");
    // The yield of one row of two cells, used as the measure for the rest: the silo must end up
    // with eight times this amount, so the rows all have to give the same.
    const int64_t wheat = qty_of(reaped["vehicle_cargo"], "crop_wheat");
    EXPECT_EQ(wheat, reaped["qty"].whole());
    EXPECT_GE(wheat, 4);
    for (int row = 15; row < 22; ++row) work("harvest", 13, row);
    const std::string unload = R"({"op":"vehicle_unload",)" + of_plot + R"("in_vehicle":true})";
    EXPECT_EQ(ana.ask(unload, "vehicle_unload_ok")["msg"].text(), "necesitas almacén o silo");
    const Json silo = ana.ask(
        R"({"op":"place_building","item_id":"building_silo_l1","cell_x":17,"cell_y":20,)" + of_plot + R"("rotation":0})",
        "building_place_ok");
    ASSERT_EQ(silo["op"].text(), "building_place_ok") << silo["msg"].text();
    drive("harvester_blue", 9, 22);
    const Json unloaded = ana.ask(unload, "vehicle_unload_ok");
    EXPECT_EQ(qty_of(unloaded["property"]["stored"], "crop_wheat"), 8 * wheat) << unloaded["msg"].text();
    EXPECT_EQ(unloaded["vehicle_cargo"].size(), 0u);

    // Thirty make a pack: loaded from the silo, sold in town.
    const std::string load = R"({"op":"vehicle_load","load_source":"silo",)" + of_plot + R"("loads":[{"item_id":"crop_wheat","packs":)";
    EXPECT_EQ(ana.ask(load + "2}]}", "vehicle_load_ok")["msg"].text(), "no tienes suficientes");
    EXPECT_EQ(ana.ask(load + "-1}]}", "vehicle_load_ok")["msg"].text(), "línea inválida");
    const Json loaded = ana.ask(load + "1}]}", "vehicle_load_ok");
    EXPECT_EQ(qty_of(loaded["vehicle_cargo"], "crop_wheat"), 30);
    EXPECT_EQ(qty_of(loaded["property"]["stored"], "crop_wheat"), 8 * wheat - 30);
    const std::string sale = R"({"op":"vehicle_sell_cargo","sell_site":"grain_elevator","loads":[{"item_id":"crop_wheat","packs":1}]})";
    EXPECT_EQ(ana.ask(sale, "vehicle_sell_ok")["msg"].text(), "solo en el pueblo");
    // The same sale was refused at the plot; only the driver's position has changed.
    ana.say(R"({"op":"presence","in_vehicle":true,"vehicle_id":"harvester_blue","x":90,"y":6,"z":0})");
    const Json sold = ana.ask(sale, "vehicle_sell_ok");
    EXPECT_GT(sold["gold_reward"].whole(), 0) << sold["msg"].text();
    EXPECT_EQ(sold["gold"].whole(), loaded["gold"].whole() + sold["gold_reward"].whole());
    EXPECT_EQ(sold["vehicle_cargo"].size(), 0u);
    EXPECT_EQ(ana.ask(sale, "vehicle_sell_ok")["msg"].text(), "no tienes suficientes");
}

// To unload takes half a minute, in which prices move: what was agreed is paid, what was made up or is long past is not.
TEST(Vehicles, ALoadIsPaidAsAgreed) {
    auto server = open_town({.settled = true, .with = "machines,hopper"});
    Guest ana(*server);
    const Json me = ana.join("Ana");
    ana.stand(me["x"].number(), me["z"].number());
    const Json out = ana.ask(at(me, "spawn_vehicle", R"("vehicle_id":"harvester_blue")"), "vehicle_ok");
    ASSERT_EQ(out["op"].text(), "vehicle_ok") << out["msg"].text();
    ana.say(R"({"op":"presence","in_vehicle":true,"vehicle_id":"harvester_blue","x":90,"y":6,"z":0})");
    const auto wait = [&](int seconds) {
        for (int i = 0; i < seconds; ++i) server->advance(1);
    };
    // Works out what 30 wheat bring right now, using the server's own formula on the stock it
    // reports. The running event is not read from the answer, so the caller has to pass it; left
    // out, the price is that of an ordinary day.
    const auto worth = [&](Id event = {}) {
        MarketStock stock;
        const Json now = ana.ask(R"({"op":"sync"})", "sync");
        for (const Json& line : now["market_stock"].items()) stock[Id::of(line["item_id"].text())] = line["qty"].whole();
        return TownEconomy::sell_total_gold(id("crop_wheat"), 30, {&stock, event});
    };
    // Sells one pack and names the sum that the client believes it was promised. The hopper has to
    // hold three packs, since this is called three times.
    const auto paid = [&](int64_t agreed) {
        const Json sold = ana.ask(
            R"({"op":"vehicle_sell_cargo","sell_site":"grain_elevator","loads":[{"item_id":"crop_wheat","packs":1}],"gold":)" +
                std::to_string(agreed) + "}",
            "vehicle_sell_ok");
        return sold["gold_reward"].whole();
    };
    wait(2);
    const int64_t agreed = worth();
    ASSERT_GT(agreed, 0);
    ASSERT_TRUE(server->call_event(id("price_boom")));
    // The boom changes the price after the sum was fixed, but 30 seconds later the old sum still
    // counts.
    wait(30);
    EXPECT_EQ(paid(agreed), agreed);
    // Computed before the sale and kept in a variable, because the price depends on the stock and
    // the order in which the arguments of a check are evaluated is not fixed. A million was never
    // a price here, so the present one is paid.
    int64_t now = worth(id("price_boom"));
    EXPECT_EQ(paid(1000000), now);
    // The agreed sum is now about 100 seconds old and no longer counts. The time allowed must
    // therefore lie between the 30 seconds above and this.
    wait(70);
    now = worth(id("price_boom"));
    EXPECT_EQ(paid(agreed), now);
}

// The client tells how full the tank is; the server believes what was paid for.
TEST(Vehicles, TheTankHoldsWhatWasPaid) {
    auto server = open_town({.settled = true, .with = "machines,gold=100"});
    Guest ana(*server);
    ana.join("Ana");
    ana.stand(8, 8);
    // Sends the gold spent together with the level the client claims to have reached. The two need
    // not agree, which is what the checks below try out.
    const auto refuel = [&](int gold, const char* liters) {
        return ana.ask(R"({"op":"vehicle_refuel","gold_spent":)" + std::to_string(gold) + R"(,"fuel_liters":)" + liters + "}",
                       "vehicle_refuel_ok");
    };
    EXPECT_EQ(refuel(12, "20")["msg"].text(), "no vehicle spawned");
    ana.ask(R"({"op":"spawn_vehicle","vehicle_id":"car_07","x":10,"y":6,"z":10,"rot_y":0})", "vehicle_ok");
    ana.say(R"({"op":"vehicle_fuel_sync","fuel_liters":20})");
    // At 12 gold a liter, 24 gold buy 2 liters: 20 becomes 22, whatever the claimed 65 says.
    // Paying nothing adds nothing, and 77 is one more than the 76 gold left.
    const Json paid = refuel(24, "65");
    EXPECT_EQ(paid["fuel_liters"].number(), 22);
    EXPECT_EQ(paid["gold"].whole(), 76);
    EXPECT_EQ(refuel(0, "65")["fuel_liters"].number(), 22);
    EXPECT_EQ(refuel(77, "65")["msg"].text(), "insufficient gold");
    EXPECT_EQ(refuel(-12, "65")["msg"].text(), "fuel clamp failed");
    ana.stand(300, 300);
    EXPECT_EQ(refuel(12, "65")["msg"].text(), "solo en el pueblo");
}

// Whatever was driven since: a machine that stands beside its owner can be filled.
TEST(Vehicles, AParkedMachineIsFilledToo) {
    auto server = open_town({.settled = true, .with = "machines,things"});
    Guest ana(*server);
    const Json parked = ana.join("Ana")["farm_park"][0];
    // The second text begins with the quote that closes the vehicle's id, so it must directly
    // follow an id. Within this test the name hides the helper function at.
    const std::string machine(parked["vehicle_id"].text()), at = R"(","x":0,"y":6,"z":0,"rot_y":0})";
    ana.stand(parked["x"].number(), parked["z"].number());
    ana.ask(R"({"op":"spawn_vehicle","vehicle_id":")" + machine + at, "vehicle_ok");
    ana.say(R"({"op":"vehicle_fuel_sync","fuel_liters":40})");
    ana.stand(8, 8);
    // Now the car is the vehicle that is out, and the machine is merely parked. The can has to
    // name it, since it can no longer be found as the current one.
    ana.ask(R"({"op":"spawn_vehicle","vehicle_id":"car_07)" + at, "vehicle_ok");
    const auto pour = [&](const std::string& vehicle) {
        return ana.ask(R"({"op":"vehicle_fuel_can","qty":2,"vehicle_id":")" + vehicle + "\"}", "vehicle_fuel_can_ok");
    };
    EXPECT_EQ(pour(machine)["msg"].text(), "vehicle too far");
    EXPECT_EQ(pour("car_06")["msg"].text(), "no vehicle spawned") << "not hers";
    ana.stand(parked["x"].number(), parked["z"].number());
    const Json filled = pour(machine);
    // The 40 liters reported before plus the 2 poured. The car must still be the vehicle that is
    // out, so filling the machine has not changed places with it.
    EXPECT_EQ(filled["fuel_liters"].number(), 42);
    EXPECT_EQ(filled["vehicle_spawn"]["vehicle_id"].text(), "car_07");
    // The new level must also be in the list of parked machines, from which a client would draw
    // it, and not just in the answer's own field.
    bool told = false;
    for (const Json& there : filled["farm_park"].items())
        told |= there["vehicle_id"].text() == machine && there["fuel_liters"].number() == 42;
    EXPECT_TRUE(told);
}

// What the workshop sells is checked and paid here; the can pours what it holds.
TEST(Vehicles, TheWorkshopAndTheCan) {
    auto server = open_town({.settled = true, .with = "machines,gold=10000"});
    Guest ana(*server);
    ana.join("Ana");
    ana.stand(8, 8);
    ana.ask(R"({"op":"shop_buy","item_id":"product_fuel","qty":5})", "shop_ok");
    ana.ask(R"({"op":"spawn_vehicle","vehicle_id":"car_07","x":10,"y":6,"z":10,"rot_y":0})", "vehicle_ok");
    const auto can = [&](int liters) {
        return ana.ask(R"({"op":"vehicle_fuel_can","finalize":true,"qty":)" + std::to_string(liters) + "}", "vehicle_fuel_can_ok");
    };
    EXPECT_EQ(can(2)["msg"].text(), "fuel clamp failed") << "a full tank";
    ana.say(R"({"op":"vehicle_fuel_sync","fuel_liters":61})");
    // The tank takes 65 liters, so at 61 there is room for 4. The request is cut to that room
    // before it is compared with the can: she asks for 6 and has only 5, yet it succeeds and
    // leaves 1.
    EXPECT_EQ(can(6)["qty"].whole(), 4) << "no more than the tank holds";
    ana.say(R"({"op":"vehicle_fuel_sync","fuel_liters":20})");
    // With 20 liters in the tank there is room enough, and 2 are more than the 1 left in the can.
    // This is refused outright, not poured in part.
    EXPECT_EQ(can(2)["msg"].text(), "sin gasolina en el bidón");
    const Json poured = can(1);
    EXPECT_EQ(poured["fuel_liters"].number(), 21);
    EXPECT_EQ(qty_of(poured["inventory"], "product_fuel"), 0);

    // Names the level wanted, not the amount to add: 10 means two steps of five from nothing, and
    // asking for 10 again changes nothing.
    const auto improve = [&](int engine, const std::string& paint) {
        return ana.ask(R"({"op":"vehicle_upgrade","vehicle_id":"car_07","engine_pct":)" + std::to_string(engine) +
                           R"(,"cargo_pct":0,"tank_pct":0,"paint_id":")" + paint + "\"}",
                       "vehicle_upgrade_ok");
    };
    EXPECT_EQ(improve(5, "")["msg"].text(), "debes ir en el vehículo");
    ana.say(R"({"op":"presence","x":10,"y":6,"z":10,"in_vehicle":true,"vehicle_id":"car_07"})");
    const int64_t gold = poured["gold"].whole();
    const Json better = improve(10, "matte:red");
    // The pickup costs 10,000: 389 and 778 for two steps, 180 for red and 90 for its finish.
    EXPECT_EQ(better["gold"].whole(), gold - 389 - 778 - 270);
    EXPECT_EQ(better["vehicle_upgrade"]["paint_id"].text(), "matte:red");
    // clang-format off
    const struct { int engine; const char* paint; const char* refusal; } CASES[] = {
        {10, "matte:red", "nothing to upgrade"}, {5, "matte:red", "upgrade only increases"}, {12, "matte:red", "invalid upgrade"},
        {10, "matte:3", "unknown paint"}, {10, "factory:2", "invalid factory paint"}, {40, "matte:red", "insufficient gold"},
    };
    // clang-format on
    for (const auto& [engine, paint, refusal] : CASES) EXPECT_EQ(improve(engine, paint)["msg"].text(), refusal) << paint;

    const std::string repair = R"({"op":"vehicle_body_repair"})";
    EXPECT_EQ(ana.ask(repair, "vehicle_body_repair_ok")["msg"].text(), "already repaired");
    ana.say(R"({"op":"vehicle_hp_sync","body_hp":90})");
    // Ten points cost 150 gold. The sum is counted from the answer to the successful upgrade, so
    // this also shows that none of the refused ones above took any gold.
    const Json mended = ana.ask(repair, "vehicle_body_repair_ok");
    EXPECT_EQ(mended["gold"].whole(), better["gold"].whole() - 150);
    EXPECT_EQ(mended["vehicle_spawn"]["body_hp"].whole(), 100);

    // The colour that it was delivered in is its original one, also after another.
    ana.ask(R"({"op":"buy_vehicle","vehicle_id":"car_sm02","paint_id":"factory:3"})", "vehicle_ok");
    ana.ask(R"({"op":"spawn_vehicle","vehicle_id":"car_sm02","x":10,"y":6,"z":10,"rot_y":0})", "vehicle_ok");
    ana.say(R"({"op":"presence","x":10,"y":6,"z":10,"in_vehicle":true,"vehicle_id":"car_sm02"})");
    // Leaves out engine, cargo and tank, so only the colour is changed. Like the other upgrades it
    // needs her to sit in the car, hence the presence just before.
    const auto paint = [&](const std::string& id) {
        return ana.ask(R"({"op":"vehicle_upgrade","vehicle_id":"car_sm02","paint_id":")" + id + "\"}", "vehicle_upgrade_ok");
    };
    EXPECT_EQ(paint("original")["msg"].text(), "nothing to upgrade");
    EXPECT_EQ(paint("gloss:red")["vehicle_upgrade"]["paint_id"].text(), "gloss:red");
    EXPECT_EQ(paint("original")["vehicle_upgrade"]["paint_id"].text(), "factory:3");
}

// Two vehicles fit into a parking building, and it cannot be taken away over their heads.
TEST(Vehicles, AParkingBuildingHoldsTwo) {
    auto server = open_town({.settled = true, .with = "land,machines,things,gold=9000"});
    Guest ana(*server);
    const Json plot = own_plot(ana.join("Ana"));
    const MC::GridPos grid = MC::id_to_grid(static_cast<int>(plot["slot_id"].whole()));
    const Vec3 middle = MC::slot_to_world(grid.gx, grid.gy);
    // Names the building's cell for placing, parking, fetching and removing alike, so these
    // requests cannot drift apart. It has no comma at either end.
    const std::string lot = R"("slot_id":)" + std::to_string(plot["slot_id"].whole()) + R"(,"cell_x":17,"cell_y":20)";
    const Json built = ana.ask(R"({"op":"place_building","item_id":"building_parking_lot","rotation":0,)" + lot + "}", "building_place_ok");
    ASSERT_EQ(built["op"].text(), "building_place_ok") << built["msg"].text();
    char at[100];
    std::snprintf(at, sizeof at, R"("x":%.1f,"y":6,"z":%.1f,"rot_y":0)", middle.x + 10, middle.z + 26);
    const std::string here(at);
    ana.say(R"({"op":"presence",)" + here + "}");
    const auto take_out = [&](const std::string& vehicle, const std::string& more = "") {
        return ana.ask(R"({"op":"spawn_vehicle","vehicle_id":")" + vehicle + "\"," + here + more + "}", "vehicle_ok");
    };
    // Continues a spawn request and so begins with a comma and stays open, whereas park below is a
    // whole request. Without these members the car is asked for on the road and is refused while
    // it stands in the building.
    const std::string from_lot = R"(,"at_plot_park":true,)" + lot + R"(,"place_uid":0)";
    const std::string park = R"({"op":"despawn_vehicle","at_plot_park":true,)" + lot + R"(,"place_uid":0})";
    take_out("car_07");
    // The answer must show both sides of the move: the car is listed at cell 17 of the building
    // and is no longer out.
    const Json parked = ana.ask(park, "vehicle_ok");
    EXPECT_EQ(vehicle_in(parked["plot_park"], "car_07")["cell_x"].whole(), 17) << parked["msg"].text();
    EXPECT_FALSE(parked["vehicle_spawn"]["spawned"].flag());
    EXPECT_EQ(take_out("car_07")["msg"].text(), "vehicle stored in plot parking");
    EXPECT_EQ(ana.ask(R"({"op":"remove_building","building_id":"building_parking_lot",)" + lot + "}", "building_remove_ok")["msg"].text(),
              "saca los vehículos antes de quitarlo");
    EXPECT_TRUE(take_out("car_07", from_lot)["vehicle_spawn"]["spawned"].flag());

    // Whoever changes from his car to a machine finds it in a free place there.
    ana.say(R"({"op":"presence",)" + here + R"(,"in_vehicle":true,"vehicle_id":"car_07"})");
    ana.say(R"({"op":"presence",)" + here + "}");
    const Json tractor = take_out("tractor_blue");
    ASSERT_EQ(tractor["op"].text(), "vehicle_ok") << tractor["msg"].text();
    EXPECT_TRUE(vehicle_in(tractor["plot_park"], "car_07").is_object());
}
