/*
 * Takes a farm through its nights: lamps share what a station can give, and the morning after
 * costs gold. The first test leads one purse from paying to grace, to the cut and back again; the
 * second raises a station's level, removes the station and builds another. Time is moved by hand
 * from one hour of the town's day to the next, so the order of the calls decides which night is
 * paid for.
 */
#include "tests/server/town.h"

// Three lamps on a farm whose purse is soon empty: two shine, then none, until the bill is paid.
TEST(Power, ANightIsPaidForOrTheLightIsCut) {
    auto server = open_town({.with = "gold=25,land,things"});
    Guest ana(*server), neighbour(*server);
    const int64_t slot = own_plot(ana.join("Ana"))["slot_id"].whole(-1);
    neighbour.join("Bea");
    neighbour.say(R"({"op":"presence","x":322,"y":6,"z":362,"rot_y":0})");  // lamps are told to whoever can see them
    constexpr double DAY_S = 1200, DUSK_S = 1000, MORNING_S = 300;
    // Goes forward to the next such hour and 2 s past it. At second 302 of the day, until(300)
    // advances by 300 - 302 + 1200 + 2 = 1200, a whole day; at 302, until(1000) advances by 700.
    const auto until = [&](double time_of_day) {
        const double now = std::fmod(server->time(), DAY_S);
        server->advance(time_of_day - now + (time_of_day <= now ? DAY_S : 0) + 2);
    };
    const auto place = [&](const char* what, float x, float z) {
        return ana.ask(
            at("place_building", slot, 0, 0,
               std::string(R"(,"item_id":")") + what + R"(","x":)" + std::to_string(x) + R"(,"y":0.12,"z":)" + std::to_string(z)),
            "building_place_ok");
    };
    // Adds up the lit flags, which count as 0 or 1.
    const auto shining = [](const Json& news) {
        int count = 0;
        for (const Json& building : news["property"]["buildings"].items()) count += building["lit"].flag();
        return count;
    };
    until(MORNING_S);
    const Json tower = place("building_light_industrial", 20, 0);
    ASSERT_EQ(tower["op"].text(), "building_place_ok") << tower.str();
    // The tower is the only building so far, so it is the first in the list.
    const int64_t uid = tower["property"]["buildings"][0]["place_uid"].whole();
    const auto turn = [&](bool on) {
        return ana.ask(at("power_toggle", slot, 0, 0, R"(,"place_uid":)" + std::to_string(uid) + (on ? R"(,"qty":1)" : R"(,"qty":0)")),
                       "power_toggle_ok");
    };
    EXPECT_EQ(turn(true)["msg"].text(), "No tienes conexión a la luz - colocá una estación eléctrica");
    EXPECT_EQ(
        ana.ask(at("place_building", slot, 2, 2, R"(,"item_id":"building_generator")"), "building_place_ok")["property"]["power_capacity"]
            .whole(),
        10);
    place("building_light_industrial", 20, 12);
    const Json last = place("building_light_path", 20, 20);
    // The use counts what the lamps ask for, 6 + 6 + 1, even beyond the capacity of 10. The
    // estimate below it stops at 10.
    EXPECT_EQ(last["property"]["power_used"].whole(), 13) << last.str();
    EXPECT_EQ(last["property"]["power_bill_est"].whole(), 10);

    // Forgets the news of the building work, so that the update read next is one sent since.
    neighbour.heard.clear();
    until(DUSK_S);
    EXPECT_EQ(shining(neighbour.last("property_update")), 2) << "6 units and 1 of the 10; the second tower finds no room";

    // A night costs 7, for the units that shone and not for the 13 asked for. A purse of 25 would
    // pay three mornings, at 18, 11 and 4, and leave the loop with 4.
    int64_t gold = last["gold"].whole();
    for (; gold >= 7; gold -= 7) {
        until(MORNING_S);
        EXPECT_EQ(ana.last("power_pay_ok")["gold"].whole(), gold - 7);
    }
    // The first morning that the purse can't pay in full brings grace; two more bring the cut.
    until(MORNING_S);
    EXPECT_EQ(ana.last("power_pay_ok")["property"]["power_status"].text(), "grace");
    until(MORNING_S);
    until(MORNING_S);
    const Json cut = ana.last("power_pay_ok");
    EXPECT_EQ(cut["gold"].whole(-1), 0);
    EXPECT_EQ(cut["property"]["power_status"].text(), "cut");
    // Three mornings went unpaid, less what the purse still held: with 4 left that is 21 - 4 = 17.
    EXPECT_EQ(cut["property"]["power_debt"].whole(), 3 * 7 - gold);
    EXPECT_EQ(turn(true)["msg"].text(), "Servicio cortado por deuda - pagá en Ayuntamiento > Electricidad");
    const std::string pay = R"({"op":"power_pay_bill","slot_id":)" + std::to_string(slot) + "}";
    EXPECT_EQ(ana.ask(pay, "power_pay_ok")["msg"].text(), "insufficient gold");
    // The purse is at 0, so wheat has to be sold before the debt can be paid.
    ana.say(R"({"op":"direct_sell","item_id":"crop_wheat","qty":20,"sell_site":"grain_elevator"})");
    EXPECT_EQ(ana.ask(pay, "power_pay_ok")["property"]["power_status"].text(), "ok");
    EXPECT_EQ(shining(turn(true)), 1);
}

TEST(Power, TheStationsLevelStaysWithTheLand) {
    auto server = open_town({.with = "gold=9000,land,things"});
    Guest ana(*server);
    const int64_t slot = own_plot(ana.join("Ana"))["slot_id"].whole(-1);
    const std::string upgrade = at("generator_upgrade", slot, 0, 0);
    EXPECT_EQ(ana.ask(upgrade, "generator_upgrade_ok")["msg"].text(), "colocá una estación eléctrica primero");
    const auto place = [&](int x) {
        return ana.ask(at("place_building", slot, x, 2, R"(,"item_id":"building_generator")"), "building_place_ok");
    };
    EXPECT_EQ(place(2)["property"]["generator_level"].whole(), 1);
    EXPECT_EQ(ana.ask(upgrade, "generator_upgrade_ok")["property"]["power_capacity"].whole(), 20);
    EXPECT_EQ(ana.ask(upgrade, "generator_upgrade_ok")["gold"].whole(), 50) << "3000, then 6000; 50 came for the first building";
    // Without a station the level reads 0; the default of -1 tells that from a missing field.
    EXPECT_EQ(ana.ask(at("remove_building", slot, 2, 2), "building_remove_ok")["property"]["generator_level"].whole(-1), 0);
    // Level 1 and two upgrades made 3, and a new station in another place starts from there.
    EXPECT_EQ(place(8)["property"]["generator_level"].whole(), 3);
}
