/*
 * Checks the client's mirror of the plots: how records and patches from the server change it, what
 * is kept on disk between starts, and what requests go out. Most tests start from a Farmer, feed
 * in a message and compare the new version of the plot, the slots that were signalled or the last
 * request. A version that someone holds is not altered by later messages, so before and after can
 * be compared row by row through their revisions. Cached plots belong to one server and world, and
 * their revision lets a fetch be answered without sending the interior again.
 */
#include "base/compress.h"
#include "session/connection.h"
#include "session/held_plot.h"
#include "session/plot_cache.h"
#include "session/plots.h"
#include "session/profile.h"
#include "session/vehicles.h"
#include "session/world.h"
#include "tests/damage.h"
#include "tests/session/scripted_server.h"

#include <fstream>
#include <functional>

namespace {

// The tests count on these rows and their order: tiles 0 and 1 share cell (3,4) on different
// layers, and tile 2 is the ripe wheat at (5,4). Revision 41 and the 30 stored wheat come back in
// expected requests and sums.
constexpr const char* FARM = R"({"slot_id":0,"owner_id":7,"state":"OWNED_ACTIVE","revision":41,"detail_loaded":true,
    "tiles":[{"cell_x":3,"cell_y":4,"tile_id":"tile_soil"},{"cell_x":3,"cell_y":4,"tile_id":"tile_wall","layer":"wall"},
             {"cell_x":5,"cell_y":4,"tile_id":"tile_soil","crop_type":"seed_wheat","crop_stage":"READY"}],
    "trees":[{"cell_x":9,"cell_y":9,"stage":"MATURE","tree_kind":"lumber","wood_left":5}],
    "implements":[{"place_uid":5,"implement_id":"implement_plow"}],"stored":[{"item_id":"crop_wheat","qty":30}]})";

// Signed in with a farm whose interior is known.
struct Farmer : Played {
    std::vector<int> changed;
    Farmer() {
        sign_in("", FARM);
        // Connected after the sign-in, so the signals of the welcome itself are not in the list.
        net.plots.property_changed.connect([this](const Property& plot) { changed.push_back(plot.slot_id); });
    }
    const Property& farm() { return net.plots.get_slot_property(0); }
};

}  // namespace

TEST(Plots, aRecordChangesWhatItNamesAndIsToldOnceAFrame) {
    Farmer game;
    game.server->send(R"({"op":"sow_ok","gold":490,"property":{"slot_id":0,"display_name":"El Tilo","state":""}})");
    game.server->send(R"({"op":"tick_plot_ok","property":{"slot_id":0,"detail_loaded":false,"power_debt":3}})");
    game.server->send(R"({"op":"tick_plot_ok","property":{}})");
    game.frame();
    // Three messages were read in one frame, but the plot is signalled once.
    EXPECT_EQ(game.changed, std::vector<int>{0});
    EXPECT_EQ(game.farm().display_name, "El Tilo");
    // An empty state changes nothing, and neither does detail_loaded false take away an interior
    // that is already known.
    EXPECT_EQ(game.farm().state, SlotState::owned_active);
    EXPECT_TRUE(game.farm().detail_loaded);
    EXPECT_EQ(game.farm().power_debt, 3);
    EXPECT_EQ(game.farm().tiles.size(), 3u);

    // A record with its interior says so of every list but the implements.
    game.say(
        R"({"op":"property_update","property":{"slot_id":0,"detail_loaded":true,"tiles":[{"cell_x":1,"cell_y":1,"tile_id":"tile_floor"}]}})");
    EXPECT_EQ(game.farm().tiles.size(), 1u);
    // The record didn't name any trees, but with detail_loaded true a missing list means an empty
    // one. Without that flag, as above, missing lists stay as they were.
    EXPECT_TRUE(game.farm().trees.empty());
    EXPECT_EQ(game.farm().implements.size(), 1u);
    EXPECT_EQ(game.net.plots.get_tile(0, 3, 4), nullptr);
    ASSERT_NE(game.net.plots.get_tile(0, 1, 1), nullptr);
}

TEST(Plots, treesGrowByTheClock) {
    Farmer game;
    const int64_t now = static_cast<int64_t>(game.net.world.get_server_time());
    game.say(
        R"({"op":"tree_plant_ok","tree_patch":{"slot_id":0,"cell_x":1,"cell_y":1,"stage":"SAPLING","tree_kind":"lumber","planted_at":)" +
        std::to_string(now) + "}}");
    // Held to compare the tree at (9,9), row 0, which must not get a new revision when only the
    // sapling grows.
    const PlotPtr before = game.net.plots.plot(0);
    const auto stage = [&] { return game.net.plots.get_tree_at(0, 1, 1)->stage; };
    game.pass(50);
    EXPECT_EQ(stage(), TreeStage::sapling);
    game.changed.clear();
    game.pass(15);
    // No message came: after 65 s in all the client itself moves the stage on and signals the
    // plot. At 50 s it was still a sapling, and at 195 s it is mature.
    EXPECT_EQ(stage(), TreeStage::young);
    EXPECT_EQ(game.changed, std::vector<int>{0});
    EXPECT_EQ(game.net.plots.plot(0)->trees.rows[0], before->trees.rows[0]);
    game.pass(130);
    EXPECT_EQ(stage(), TreeStage::mature);
}

TEST(Plots, rowsThatLookTheSameKeepTheirRevision) {
    Farmer game;
    const PlotPtr before = game.net.plots.plot(0);
    game.say(R"({"op":"harvest_ok","tile_patch":{"slot_id":0,"cell_x":5,"cell_y":4}})");
    const PlotPtr after = game.net.plots.plot(0);
    EXPECT_EQ(before->record.tiles[2].crop_stage, CropStage::ready) << "who holds a version keeps it";
    // The patch names the cell but no crop, and that clears the crop.
    EXPECT_EQ(after->record.tiles[2].crop_stage, CropStage::none);
    EXPECT_EQ(after->tiles.rows[0], before->tiles.rows[0]);
    EXPECT_NE(after->tiles.rows[2], before->tiles.rows[2]);
    // A list gets a new revision as soon as one of its rows does, while the untouched trees keep
    // theirs. Whoever draws the plot can skip a list, or a row, whose number is unchanged.
    EXPECT_NE(after->tiles.list, before->tiles.list);
    EXPECT_EQ(after->trees.list, before->trees.list);

    // The whole record again, with its tiles in another order and one more: the old ones are still the same.
    game.say(R"({"op":"property_update","property":{"slot_id":0,"tiles":[{"cell_x":8,"cell_y":8,"tile_id":"tile_soil"},
        {"cell_x":5,"cell_y":4,"tile_id":"tile_soil"},{"cell_x":3,"cell_y":4,"tile_id":"tile_soil"}]}})");
    const PlotPtr last = game.net.plots.plot(0);
    // Rows are matched by cell and not by index: (5,4) moves from row 2 to row 1 and (3,4) from
    // row 0 to row 2, both with their revisions.
    EXPECT_EQ(last->tiles.rows[1], after->tiles.rows[2]);
    EXPECT_EQ(last->tiles.rows[2], after->tiles.rows[0]);
    EXPECT_NE(last->tiles.list, after->tiles.list);
}

TEST(Plots, patchesOfTilesAndTrees) {
    Farmer game;
    auto& plots = game.net.plots;
    game.say(R"({"op":"field_work_ok","tile_patches":[{"slot_id":0,"cell_x":3,"cell_y":4,"crop_type":"seed_corn","crop_stage":"SEEDLING"},
        {"slot_id":0,"cell_x":6,"cell_y":6,"tile_id":"tile_soil"}]})");
    EXPECT_EQ(plots.get_tile(0, 3, 4)->crop_type, id("seed_corn"));
    // A patch without a layer goes to the ground tile; the wall in the same cell is left alone.
    EXPECT_EQ(plots.get_tile_layer(0, 3, 4, TileLayer::wall)->tile_id, id("tile_wall"));
    EXPECT_EQ(plots.get_tile(0, 6, 6)->durability, 100);
    EXPECT_TRUE(plots.is_tiles_only_delta(0));
    // Cell (6,6) was new too, but its patch brought a tile_id and so was enough to make the tile.
    // The one for (7,7) below brings only a crop.
    EXPECT_TRUE(game.asked().empty());

    // A cell that the mirror doesn't know: it has missed something and asks for the plot, whatever its revision.
    game.say(R"({"op":"sow_ok","tile_patches":[{"slot_id":0,"cell_x":7,"cell_y":7,"crop_type":"seed_corn"}]})");
    EXPECT_EQ(game.last_asked(), R"({"op":"fetch_plot","slot_id":0})");

    game.say(R"({"op":"tree_chop_ok","tree_patch":{"slot_id":0,"cell_x":9,"cell_y":9,"wood_left":2}})");
    EXPECT_EQ(plots.get_tree_at(0, 9, 9)->wood_left, 2);
    // A tree patch keeps what it doesn't name, here the stage, unlike a tile patch, where a
    // missing crop clears it.
    EXPECT_EQ(plots.get_tree_at(0, 9, 9)->stage, TreeStage::mature);
    EXPECT_TRUE(plots.is_trees_only_delta(0));
    game.say(R"({"op":"tree_chop_ok","tree_patch":{"slot_id":0,"cell_x":9,"cell_y":9,"remove":true}})");
    EXPECT_EQ(plots.get_tree_at(0, 9, 9), nullptr);
    // One signal for each of the four messages so far, though the first carried two patches.
    EXPECT_EQ(game.changed.size(), 4u);
    game.say(R"({"op":"sow_ok","tile_patch":{"slot_id":0,"cell_x":3,"cell_y":4},"tree_patch":{"slot_id":0,"cell_x":1,"cell_y":1}})");
    // Tiles and trees changed in one message, so someone who redraws only the trees would miss the
    // tile.
    EXPECT_FALSE(plots.is_trees_only_delta(0));

    // Nothing is known of other plots' interiors, and there are only a hundred plots.
    game.changed.clear();
    game.say(R"({"op":"sow_ok","tile_patch":{"slot_id":5,"cell_x":1,"cell_y":1},"tree_patch":{"slot_id":100,"cell_x":1,"cell_y":1}})");
    game.say(R"({"op":"property_update","property":{"slot_id":100,"owner_id":7}})");
    EXPECT_TRUE(game.changed.empty());
}

TEST(Plots, anUnansweredSprayLeavesNoTrace) {
    Farmer game;
    auto& plots = game.net.plots;
    const std::vector<PaintStamp> stamps{{.x = 1, .z = 2, .texture_id = id("paint_red")}};
    // The stamp shows at once, before any answer; the request that follows is what the server
    // accepts or refuses.
    const auto spray = [&] {
        plots.apply_paint_stamps_local(0, stamps);
        plots.paint_spray(0, id("paint_red"), {{1, 2}});
        EXPECT_EQ(plots.get_paint_stamps(0).size(), 1u);
        game.frame();
    };
    spray();
    game.say(R"({"op":"error","msg":"not your plot"})");
    // An error takes back the stamp that was only assumed.
    EXPECT_TRUE(plots.get_paint_stamps(0).empty());
    spray();
    game.say(R"({"op":"paint_ok","property":{"slot_id":0,"paint_stamps":[{"id":12,"x":1,"z":2}]}})");
    // The server's list replaces the local stamp and isn't added to it, so there is one stamp and
    // it has the server's id.
    ASSERT_EQ(plots.get_paint_stamps(0).size(), 1u);
    EXPECT_EQ(plots.get_paint_stamps(0)[0].id, 12);
    plots.apply_paint_stamps_local(0, stamps);
    game.pass(3);
    plots.cache().finish();
    // The second stamp was never confirmed, so the file holds only the one with id 12. finish()
    // comes first because saved plots are on disk only after it.
    EXPECT_EQ(plots.cache().load_plot(0)->paint_stamps.size(), 1u);
}

TEST(PlotCache, comesBackAtTheNextStart) {
    {
        // The inner block ends this client before the next one starts, so the second can know plot
        // 4 only from disk.
        Farmer game;
        game.say(
            R"({"op":"tick_plot_ok","property":{"slot_id":4,"detail_loaded":true,"revision":12,"buildings":[{"building_id":"building_silo_l1","place_uid":3}]}})");
    }
    Played again(true);
    again.sign_in();
    auto& plots = again.net.plots;
    plots.fetch_plot(4);
    // The revision comes from the cached file. The server's answer then carries no buildings, so
    // the one found below was read from that file as well.
    EXPECT_EQ(again.last_asked(), R"({"op":"fetch_plot","slot_id":4,"revision":12})");
    again.say(R"({"op":"property_not_modified","slot_id":4})");
    ASSERT_EQ(plots.get_buildings(4).size(), 1u);
    EXPECT_EQ(plots.get_buildings(4)[0].place_uid, 3);
    EXPECT_TRUE(plots.get_slot_property(4).detail_loaded);
    plots.fetch_plot(5);
    EXPECT_EQ(again.last_asked(), R"({"op":"fetch_plot","slot_id":5})");

    // Another world counts its revisions by itself, also behind the same address.
    again.say(Played::welcome(R"(,"world_seed":9)"));
    EXPECT_EQ(plots.cache().get_plot_revision(4), 0);
    again.say(Played::welcome(R"(,"world_seed":-1)"));
    // Going back to the first seed finds revision 12 again: another world hides the cached plots
    // but doesn't delete them.
    EXPECT_EQ(plots.cache().get_plot_revision(4), 12);
    again.net.connection.disconnect_from_server();
    again.net.connection.server_url = "wss://other.example/ws";
    again.sign_in();
    // The address counts as well as the seed, so the same slot on another server starts from
    // nothing.
    EXPECT_EQ(plots.cache().get_plot_revision(4), 0);
}

// The server keeps silent about what the client says it has.
TEST(PlotCache, onlyWhatIsThereHasARevision) {
    Farmer game;
    auto& plots = game.net.plots;
    game.say(R"({"op":"property_update","property":{"slot_id":0,"revision":44,"display_name":"El Tilo"}})");
    plots.fetch_plot(0);
    // The request names 41, the revision of the interior, and not the 44 of the summary. With 44
    // the server could answer that nothing has changed, and the newer interior would never arrive.
    EXPECT_EQ(game.last_asked(), R"({"op":"fetch_plot","slot_id":0,"revision":41})") << "a summary brings no interior";

    // A folder with something in it stands where the file should go, so the write fails. A
    // revision may be named only for a plot that can be read back.
    std::filesystem::create_directories(PlotCache::get_cache_path(6) + "/in_the_way");
    game.say(R"({"op":"property_update","property":{"slot_id":6,"revision":8,"detail_loaded":true}})");
    EXPECT_EQ(plots.cache().get_plot_revision(6), 0) << "it could not be written";
}

TEST(PlotCache, damagedFilesCountAsNone) {
    Farmer game;
    PlotCache cache;
    Property plot;
    plot.slot_id = 99;
    plot.revision = 1234567;
    plot.tiles.resize(40);
    cache.save_plot(99, plot);
    cache.finish();
    const std::string good = *read_file(PlotCache::get_cache_path(99));
    Random random(3);
    for (int i = fuzz_rounds(500); i > 0; --i) {
        // The packing catches most; what is inside may be damaged as well.
        std::string text;
        ASSERT_TRUE(zstd_unpack(good, text, 1 << 20));
        // Odd rounds damage the packed file. Even ones damage the text inside and pack it again
        // properly, so the damage gets past the unpacking to the reader of the record.
        std::ofstream(PlotCache::get_cache_path(99), std::ios::binary)
            << (i % 2 ? damaged(good, random) : zstd_pack(damaged(text, random)));
        // A new cache each round has nothing in memory and must read the file.
        PlotCache fresh;
        const auto loaded = fresh.load_plot(99);
        // Some damage still leaves a readable record, so loading may succeed, but never with
        // another plot's slot.
        EXPECT_TRUE(!loaded || loaded->slot_id == 99);
    }
    cache.clear_cache(99);
    EXPECT_FALSE(cache.has_cache(99));
    EXPECT_FALSE(cache.has_cache(100));
}

TEST(Plots, answersFromTheFacilities) {
    Farmer game;
    auto& plots = game.net.plots;
    // Nothing states this number: it is summed from the 30 stored wheat. Plot 9 below has no
    // record yet and answers with level 1.
    EXPECT_EQ(plots.get_plot_facility(0).silo_used, 30);
    EXPECT_EQ(plots.get_plot_facility(9).silo_level, 1);
    game.say(R"({"op":"property_update","property":{"slot_id":9,"silo_capacity":0}})");
    EXPECT_EQ(plots.get_plot_facility(9).silo_capacity, 0) << "stated, not computed";
    game.say(
        R"({"op":"tick_plot_ok","property":{"slot_id":0,"silo_capacity":50,"buildings":[{"building_id":"building_silo_l1","cell_x":2,"cell_y":2}]}})");
    game.say(R"({"op":"shop_ok","inventory":[{"item_id":"crop_wheat","qty":45}]})");
    EXPECT_EQ(plots.facility_at_cell(0, 2, 2), Facility::silo);
    // The player has 45 and the silo holds 30 of 50, so the request is cut to the 20 that still
    // fit.
    plots.deposit_storage(0, id("crop_wheat"));
    EXPECT_EQ(game.last_asked(), R"({"op":"deposit_storage","slot_id":0,"item_id":"crop_wheat","qty":20})");
    game.say(R"({"op":"deposit_ok","property":{"slot_id":0,"stored":[{"item_id":"crop_wheat","qty":50}]}})");
    // With 50 of 50 stored there is no room, so the player gets a notice and the server gets no
    // request.
    plots.deposit_storage(0, id("crop_wheat"));
    EXPECT_TRUE(game.asked().empty());
    EXPECT_TRUE(game.noticed("ui.toast.hint.silo_full"));
}

// Blank text, an empty id and a harvest cell with -1 in it are left out, while sowing sends its -1
// cell. The exact place of a building goes along only when the last argument is true. Gold for
// fuel is rounded up, so 12.01 is sent as 13.
TEST(Plots, requestsLeaveOutWhatSaysNothing) {
    Farmer game;
    auto& plots = game.net.plots;
    struct Case {
        std::function<void()> ask;
        const char* sent;
    };
    // clang-format off
    const Case cases[] = {
        {[&] { plots.request_land(3, "  "); }, R"({"op":"request_land","slot_id":3})"},
        {[&] { plots.action_sow(3); }, R"({"op":"action_sow","slot_id":3,"seed_type":"seed_wheat","cell_x":-1,"cell_y":-1})"},
        {[&] { plots.action_harvest(3, -1, 5); }, R"({"op":"action_harvest","slot_id":3})"},
        {[&] { plots.place_building(3, 1, 2, id("building_silo_l1"), 1, Vec3(9)); },
         R"({"op":"place_building","slot_id":3,"cell_x":1,"cell_y":2,"item_id":"building_silo_l1","rotation":1,"story":0})"},
        {[&] { plots.place_building(3, 1, 2, id("building_silo_l1"), 0, Vec3(1, 0, 2.5f), 90, true); },
         R"({"op":"place_building","slot_id":3,"cell_x":1,"cell_y":2,"item_id":"building_silo_l1","rotation":0,"story":0,"x":1,"y":0,"z":2.5,"rot_y":90})"},
        {[&] { plots.remove_building(3, 1, 2); }, R"({"op":"remove_building","slot_id":3,"cell_x":1,"cell_y":2})"},
        {[&] { plots.power_toggle(3, 1, 2, true, 8); }, R"({"op":"power_toggle","slot_id":3,"cell_x":1,"cell_y":2,"qty":1,"place_uid":8})"},
        {[&] { plots.erase_paint_spray(3, {{1, 2}}, 1.5f); },
         R"({"op":"erase_paint","slot_id":3,"paint_points":[{"x":1,"z":2}],"paint_radius":1.5})"},
        {[&] { game.net.vehicles.vehicle_refuel({}, 12.01, 40); }, R"({"op":"vehicle_refuel","gold_spent":13,"fuel_liters":40,"finalize":false})"},
        {[&] { game.net.profile.set_appearance({.hair_id = id("long")}); }, R"({"op":"set_appearance","appearance":{"hair_id":"long"}})"},
    };
    // clang-format on
    for (const Case& c : cases) {
        c.ask();
        // The whole text is compared, so the order of the fields counts too.
        EXPECT_EQ(game.last_asked(), c.sent);
    }
}
