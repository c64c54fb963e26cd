/*
 * Checks what the people of one town see of their neighbours, their land and the passing day. In
 * several tests one guest acts and another, who asked for nothing, must have been sent the news;
 * last() on that second guest is then the real check. The longer tests move the server on in small
 * steps and read and empty the guest's heard list after each, so that nothing is counted twice.
 * Farms are fetched through the same request that a client uses.
 */
#include "tests/server/town.h"

#include "rules/building_place.h"
#include "rules/placement.h"
#include "rules/plot_grid.h"
#include "rules/plot_queries.h"

#include <map>
#include <set>

namespace {

// Reads the farm back from the JSON of the answer, so the checks see what a player's client would
// get and not what the server holds.
Property fetch(Guest& guest, int slot) {
    Property plot;
    from_json(guest.ask(R"({"op":"fetch_plot","slot_id":)" + std::to_string(slot) + "}", "property_update")["property"], plot);
    return plot;
}

}  // namespace

// A farm that nobody could have built, or that names what no catalog knows, would break a player's client.
TEST(Town, LivedInFarmsAreSoundFarms) {
    auto server = open_town({.farms = 60});
    Guest guest(*server);
    const Json welcome = guest.join("Ana");
    int farms = 0;
    for (int slot = 0; slot < 100; ++slot) {
        // Free slots are passed over; the count at the end makes sure that all 60 farms were
        // looked at.
        if (plot_of(welcome, slot)["state"].text() != "OWNED_ACTIVE") continue;
        ++farms;
        const Property plot = fetch(guest, slot);
        std::set<std::pair<int, int>> taken;
        // Tiles, trees and buildings share one set of cells, so a tree under a house fails just
        // like two crops in one place. insert() reports false for a cell that is already there.
        const auto take = [&](int x, int y, std::string_view what) {
            EXPECT_TRUE(PBC::is_valid_cell(x, y) && taken.insert({x, y}).second) << slot << ": " << what << " at " << x << "," << y;
        };
        for (const Tile& tile : plot.tiles) take(tile.cell_x, tile.cell_y, tile.crop_type.text());
        for (const Tree& tree : plot.trees) take(tree.cell_x, tree.cell_y, tree.tree_kind.text());
        for (const Building& building : plot.buildings) {
            EXPECT_TRUE(BuildingCatalog::is_known(building.building_id));
            // It stands on cells that its house has taken already, and would be counted as a
            // collision.
            if (building.place_uid > 0) continue;  // a door in its house
            for (const Cell cell : BuildingCatalog::footprint_cells(building)) take(cell.cell_x, cell.cell_y, building.building_id.text());
        }
        for (const Animal& animal : plot.animals) {
            // There may be no pen at all under the animal, so the pointer is tested before its
            // kind is.
            const Building* pen = PlotQueries::pen_at_cell(plot, animal.cell_x, animal.cell_y);
            EXPECT_TRUE(pen && BuildingCatalog::accepts_animal(pen->building_id, animal.animal_id))
                << slot << ": " << animal.animal_id.text();
        }
        for (const Paint& paint : plot.paints) EXPECT_TRUE(paint.texture_id);
        EXPECT_FALSE(plot.display_name.empty());
        EXPECT_GT(plot.trees.size(), 10u);
    }
    EXPECT_EQ(farms, 60);
}

TEST(Town, PeopleSeeAndHearEachOther) {
    auto server = open_town();
    Guest ana(*server), bea(*server);
    const int64_t ana_id = ana.join("Ana")["user_id"].whole();
    bea.join("Bea");
    ana.say(R"({"op":"presence","x":1,"y":6,"z":1,"sprinting":true})");
    const Json seen = bea.last("presence_update");
    EXPECT_EQ(seen["user_id"].whole(), ana_id);
    EXPECT_EQ(seen["username"].text(), "Ana");
    EXPECT_EQ(seen["appearance"]["skin"].text(), "tan");  // with the first one comes the look
    // Whoever moves is not told of her own place.
    EXPECT_TRUE(ana.last("presence_update").is_null());
    ana.say(R"({"op":"presence","x":1.2,"y":6,"z":1})");
    // The look is sent once, and left out of the updates that follow.
    EXPECT_FALSE(bea.last("presence_update").has("appearance"));

    // Almost 99 away is out of earshot; the next place, about 3 away, is within it.
    bea.say(R"({"op":"presence","x":100,"y":6,"z":1})");
    ana.say(R"({"op":"chat_say","channel":"nearby","msg":"anybody here?"})");
    EXPECT_TRUE(bea.last("chat_nearby").is_null());
    bea.say(R"({"op":"presence","x":4,"y":6,"z":1})");
    ana.say(R"({"op":"chat_say","channel":"nearby","msg":"hi"})");
    EXPECT_EQ(bea.last("chat_nearby")["msg"].text(), "hi");
    // The speaker gets her own words back, unlike her own place.
    EXPECT_EQ(ana.last("chat_nearby")["username"].text(), "Ana");

    // A whisper is refused until the friendship is accepted, and the refusal comes under the op of
    // a whisper.
    EXPECT_EQ(ana.ask(R"({"op":"chat_say","channel":"whisper","target_username":"bea","msg":"psst"})", "chat_whisper")["msg"].text(),
              "solo amigos (susurro)");
    ana.say(R"({"op":"friend_request","target_username":"bea"})");
    const Json asked = bea.last("friend_ping")["friend_requests"][0];
    EXPECT_EQ(asked["from_name"].text(), "Ana");
    bea.say(R"({"op":"friend_accept","target_user_id":)" + std::to_string(ana_id) + "}");
    EXPECT_TRUE(ana.last("friend_ping")["friends"][0]["online"].flag());
    ana.say(R"({"op":"chat_say","channel":"whisper","target_username":"bea","msg":"psst"})");
    EXPECT_EQ(bea.last("chat_whisper")["msg"].text(), "psst");

    // From the lobby one hears nobody.
    bea.ask(R"({"op":"login","username":"Bea","password":"wheat and corn","lobby_spectate":true})", "welcome");
    // Bea is signed in, but as a spectator she counts as offline, for the friends' list and for
    // whispers.
    EXPECT_FALSE(ana.last("friend_ping")["friends"][0]["online"].flag());
    EXPECT_EQ(ana.ask(R"({"op":"chat_say","channel":"whisper","target_username":"bea","msg":"psst"})", "chat_whisper")["msg"].text(),
              "player offline");

    server->close_line(ana);
    // The others hear that a line has closed only when the server moves on.
    server->advance(0.01);
    EXPECT_EQ(bea.last("presence_leave")["user_id"].whole(), ana_id);
}

// Whichever lots are bought: the warehouse that came with an earlier level is no news.
TEST(Town, ANewLevelNamesWhatItOpens) {
    auto server = open_town({.with = "gold=5000,level=5,admin"});
    Guest ana(*server);
    ana.join("Ana");
    ana.say(R"({"op":"admin_cmd","msg":"xp 310"})");
    ana.say(R"({"op":"request_land","slot_id":42})");
    const Json up = ana.last("level_up");
    EXPECT_EQ(up["level"].whole(), 6);
    // An exact match, so nothing else may be named beside the lot.
    EXPECT_EQ(up["msg"].text(), "Lote III de parcela");
}

TEST(Town, LandIsBoughtOnceAndNamedRarely) {
    auto server = open_town();
    Guest ana(*server), bea(*server);
    const int64_t gold = ana.join("Ana")["gold"].whole();
    bea.join("Bea");
    // The spaces around the name are there to be cut off.
    const Json land = ana.ask(R"({"op":"request_land","slot_id":42,"plot_name":"  El Nido  "})", "land_ok");
    EXPECT_EQ(land["property"]["display_name"].text(), "El Nido") << land.str();
    EXPECT_EQ(land["gold"].whole(), gold - 100);
    EXPECT_EQ(bea.last("property_update")["property"]["state"].text(), "OWNED_ACTIVE");
    EXPECT_EQ(bea.ask(R"({"op":"request_land","slot_id":42})", "land_ok")["msg"].text(), "slot not available");
    // Slot 43 is free, but one plot is all that Ana may own.
    EXPECT_EQ(ana.ask(R"({"op":"request_land","slot_id":43})", "land_ok")["msg"].text(), "already own max plots");
    EXPECT_EQ(bea.ask(R"({"op":"rename_plot","slot_id":42,"plot_name":"Mine"})", "rename_ok")["msg"].text(), "no es tu parcela");
    EXPECT_EQ(ana.ask(R"({"op":"rename_plot","slot_id":42,"plot_name":"El Pino"})", "rename_ok")["property"]["display_name"].text(),
              "El Pino");
    // The name given with the purchase didn't count as a change, so the first rename passed; the
    // second has to wait.
    EXPECT_EQ(ana.ask(R"({"op":"rename_plot","slot_id":42,"plot_name":"El Nido"})", "rename_ok")["msg"].text(),
              "podrás cambiar el nombre en 30 d");
    // Whoever names the revision she already has gets a short answer in place of the whole farm.
    const int64_t revision = ana.ask(R"({"op":"fetch_plot","slot_id":42})", "property_update")["property"]["revision"].whole();
    const std::string again = R"({"op":"fetch_plot","slot_id":42,"revision":)" + std::to_string(revision) + "}";
    EXPECT_EQ(bea.ask(again, "property_not_modified")["slot_id"].whole(), 42);
}

TEST(Town, EverybodyHearsWhoseLandIsTaken) {
    auto server = open_town({.farms = 60, .players = 100, .with = "land"});
    Guest ana(*server), bea(*server);
    const Json before = ana.join("Ana");
    // Land comes with joining in this town, so Ana, who was there before, must hear of it without
    // asking.
    const int64_t slot = own_plot(bea.join("Bea"))["slot_id"].whole(-1);
    const Json plot = ana.last("property_update")["property"];
    EXPECT_EQ(plot["slot_id"].whole(-1), slot);
    EXPECT_EQ(plot["state"].text(), "OWNED_ACTIVE");
    const Json now = ana.ask(R"({"op":"ping"})", "pong");
    EXPECT_EQ(now["registered"].whole(), before["registered"].whole() + 1);
    // The 60 farms count as registered, and Ana and Bea make 62.
    EXPECT_EQ(now["registered"].whole(), 62) << "of " << now["max_players"].whole();
}

TEST(Town, TimeAndWeatherPass) {
    auto server = open_town({.farms = 5, .players = 3});
    Guest ana(*server);
    ana.join("Ana");
    std::set<std::string> events;
    // 1440 steps of a minute are 86400 s, a whole day of the server's time, in which every kind of
    // event must have come up.
    for (int minute = 0; minute < 24 * 60; ++minute) {
        server->advance(60);
        for (const Json& news : ana.heard)
            if (news["op"].text() == "world_state") events.insert(news["world_event"].text());
        ana.heard.clear();
    }
    EXPECT_EQ(events.size(), 7u);  // six, and none
    // The list was just emptied, so the place read below comes from neighbours walking during
    // these two short steps.
    server->advance(0.2);
    server->advance(0.2);
    EXPECT_FALSE(ana.last("presence_update").is_null());
    ana.say(R"({"op":"presence","x":1,"y":6,"z":1})");
    server->advance(1800);
    // The default of 100 makes the check fail if no hunger was told.
    EXPECT_LT(ana.last("vitals_sync")["hunger"].number(100), 80);
}

// Simulated neighbours meet at the same corners all day, and their names stand above them.
TEST(Town, NobodyStandsInAnybody) {
    auto server = open_town({.farms = 5, .players = 24});
    Guest ana(*server);
    ana.join("Ana");
    // The last place told of everybody on foot, by user id. Places must be remembered, as not
    // everybody has to be in the news of every step.
    std::map<int64_t, Vec2> on_foot;
    int met = 0, inside = 0;
    for (int step = 0; step < 2500; ++step) {
        server->advance(0.2);
        for (const Json& news : ana.heard) {
            const int64_t who = news["user_id"].whole();
            const Vec2 at(news["x"].number(), news["z"].number());
            // Whoever left, rides, or is more than 50 from the middle is dropped, or an old place
            // would go on being compared with the others.
            if (news["op"].text() == "presence_leave" || news["in_vehicle"].flag() || glm::length(at) > 50) on_foot.erase(who);
            else if (news["op"].text() == "presence_update") on_foot[who] = at;
        }
        ana.heard.clear();
        for (const auto& [a, here] : on_foot)
            for (const auto& [b, there] : on_foot) {
                // With a < b a pair is counted once and nobody is compared with himself. It counts
                // again in each step, so two people standing together for 10 s add 50.
                met += a < b && glm::distance(here, there) < 2;
                inside += a < b && glm::distance(here, there) < 0.6f;
            }
    }
    // Without enough meetings the next check would say little. With 600 met, fewer than 12 may be
    // closer than 0.6.
    EXPECT_GT(met, 500);
    EXPECT_LT(inside, met / 50);
}
