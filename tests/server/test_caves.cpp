/*
 * Checks digging in the hills and chipping at boulders, taking places and amounts from the same
 * mine rules instead of writing them down here. A guest has to stand near and hold the pickaxe
 * before a blow counts, so tests move and equip her first and try the refusals on the way. What
 * one guest does is then looked for in the messages of another, and in one case in a second server
 * opened on the same folder.
 */
#include "rules/mines.h"
#include "tests/server/town.h"

namespace {

// The extra text goes in just before the closing brace, so it must bring its own leading comma.
std::string at_point(const char* op, const Vec3& p, const std::string& more = "") {
    return std::string("{\"op\":\"") + op + "\",\"x\":" + Json(double(p.x)).str() + ",\"y\":" + Json(double(p.y)).str() +
        ",\"z\":" + Json(double(p.z)).str() + more + "}";
}

// A place in a hill's rock where a blow takes something, and the message for it.
struct Dig {
    Vec3 point;
    std::vector<int32_t> cells;
    // Starts in the middle of the hill at height 1.5 and moves 1 along x until a blow takes at
    // least 8 cells. The cells are set in the condition itself, so they belong to the point where
    // the search ends. The hill must have such a place on that line, as nothing else stops the
    // loop.
    explicit Dig(const Mines::Hill& hill, Vec3 from = {Mines::SIDE / 2, 1.5f, Mines::SIDE / 2}) {
        for (; (cells = Mines::cells_of_blow(hill, hill.corner + from)).size() < 8; from.x += 1) {}
        point = hill.corner + from;
    }
    // Zero means no extra cell, so cell number 0 cannot be asked for this way.
    std::string text(const Mines::Hill& hill, int more = 0) const {
        std::string list;
        for (const int32_t cell : cells) list += (list.empty() ? "" : ",") + std::to_string(cell);
        if (more) list += "," + std::to_string(more);
        return at_point("cave_dig", point, ",\"cave_id\":\"" + std::string(hill.cave_id) + "\",\"dig_cells\":[" + list + "]");
    }
};

void stand_at(Guest& who, const Vec3& p) { who.say(at_point("presence", p)); }
void take_pick(Guest& who) { who.say(R"({"op":"equip_tool","item_id":"tool_pickaxe"})"); }

}  // namespace

// What is dug stays dug: for those who are there, for who comes later, and after the town has slept.
TEST(Caves, HolesAreEverybodysAndLast) {
    // Both servers below use this folder. The first one lives in an inner block, so it is gone
    // before the second opens and the holes can come only from what was kept there.
    const OwnFolder folder("caves");
    const Mines::Hill& hill = Mines::hills()[0];
    const Dig blow(hill);
    {
        auto server = open_town({.folder = folder.path, .with = "land,things"});
        Guest ana(*server), ben(*server);
        ana.join("Ana");
        ben.join("Ben");
        stand_at(ana, blow.point);
        EXPECT_EQ(ana.ask(blow.text(hill), "none")["msg"].text(), "need pickaxe equipped");
        take_pick(ana);
        stand_at(ana, blow.point + Vec3(0, 0, 20));
        // 20 away the blow is answered with the state of the holes; 5 away, further down, is near
        // enough.
        EXPECT_EQ(ana.ask(blow.text(hill), "cave_digs_state")["cave_digs"]["Cave_04"].size(), 0u) << "too far: the hill as it is";
        stand_at(ana, blow.point + Vec3(0, 0, 5));
        ben.heard.clear();
        // A cell of the outer rock is not in it, whatever is asked for.
        ana.say(blow.text(hill, Mines::cell_number(Mines::SIDE / 2, 0, 6)));
        EXPECT_EQ(ben.last("cave_dig")["dig_cells"].size(), blow.cells.size());
        EXPECT_EQ(ana.last("cave_dig")["dig_cells"].size(), blow.cells.size());
    }
    auto server = open_town({.folder = folder.path});
    Guest cleo(*server);
    cleo.join("Cleo");
    // Cleo asked for nothing: the holes reach her with joining.
    const Json digs = cleo.last("cave_digs_state")["cave_digs"];
    EXPECT_EQ(digs["Cave_04"].size(), blow.cells.size());
    EXPECT_TRUE(digs.has("Cave_08")) << "every hill is named";
}

TEST(Caves, BouldersGiveStoneAndComeBack) {
    auto server = open_town({.with = "land,things"});
    Guest ana(*server), ben(*server);
    ana.join("Ana");
    ben.join("Ben");
    take_pick(ana);
    // Anchors count from one, so the boulder at index 2 is rock_anchor 3 in the messages.
    const Mines::Boulder& rock = Mines::boulders()[2];
    const std::string chip = at_point("cave_rock_chip", rock.place),
                      end = R"({"op":"cave_rock_break","cave_id":"yard_caves","rock_anchor":3,"rock_path":"/etc/passwd","rock_scale":99})";
    EXPECT_EQ(ana.ask(chip, "cave_mine_ok")["msg"].text(), "too far to chip rock");
    stand_at(ana, rock.place + Vec3(2, 0, 0));
    // Taken as the starting count, since the bag may hold stone already; the next blow is measured
    // against it.
    const int64_t stone = qty_of(ana.ask(chip, "cave_mine_ok")["inventory"], "item_stone");
    server->advance(0.6);
    EXPECT_EQ(qty_of(ana.ask(chip, "cave_mine_ok")["inventory"], "item_stone"), stone + Mines::STONE_PER_HIT);
    ana.say(chip);
    EXPECT_EQ(ana.ask(chip, "cave_mine_ok")["msg"].text(), "espera un momento");
    ana.say(end);
    EXPECT_EQ(ben.last("cave_rock_break")["rock_path"].text(), rock.model) << "not what the client says";
    EXPECT_EQ(ana.ask(chip, "cave_mine_ok")["op"].text(), "") << "nothing is left there";
    server->advance(Mines::BOULDER_BACK_S + 1);
    EXPECT_EQ(ben.last("cave_rock_respawn")["rock_anchor"].whole(), 3);
}

// A stone truck that stands by is loaded; without room there and in the bag nothing is struck off.
TEST(Caves, StoneGoesIntoTheTruck) {
    auto server = open_town({.with = "gold=900000,level=60,land,things"});
    Guest ana(*server);
    ana.join("Ana");
    take_pick(ana);
    const Mines::Boulder& rock = Mines::boulders()[0];
    ana.stand(0, 20);
    ana.say(R"({"op":"buy_vehicle","vehicle_id":"truck_rocks"})");
    // The truck is brought out 3 from the boulder, where Ana stands too, so that it counts as
    // standing by.
    const Vec3 near = rock.place + Vec3(3, 0, 0);
    stand_at(ana, near);
    EXPECT_EQ(ana.ask(at_point("spawn_vehicle", near, R"(,"vehicle_id":"truck_rocks")"), "vehicle_ok")["op"].text(), "vehicle_ok");
    const Json answer = ana.ask(at_point("cave_rock_chip", rock.place), "cave_mine_ok");
    EXPECT_EQ(answer["msg"].text(), "truck");
    // The truck was empty, so its cargo is exactly one blow's worth.
    EXPECT_EQ(qty_of(answer["vehicle_cargo"], "item_stone"), Mines::STONE_PER_HIT);
}
