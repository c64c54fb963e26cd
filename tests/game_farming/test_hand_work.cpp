// What the interact key offers on one's own farm, by what stands there and what one carries.
#include "base/time.h"
#include "engine/input/input.h"
#include "game/common/session_service.h"
#include "game/farming/hand_work.h"
#include "game/player/local_player.h"
#include "game/player/world_interact.h"
#include "game/plots/farm_plots.h"
#include "game/program_services/touch_input.h"
#include "rules/building_place.h"
#include "rules/items.h"
#include "rules/plot_grid.h"
#include "session/connection.h"
#include "session/plots.h"
#include "session/profile.h"

#include <gtest/gtest.h>

namespace {

// Farm, beds, trees, animals and buildings in these tests are all placed from this one slot and
// cell.
constexpr int SLOT = 0;
constexpr Cell HERE{10, 10};

// A small game with one farm and one player. Members are made in the order they are declared, and
// each is built from those above it, so the tree has to stay first and the player before its
// interact part.
struct Farm {
    SceneTree tree;
    GameNet& net = tree.add_service<SessionService>(GameNetOptions{})->net;
    World3D* world = tree.root().add<World3D>();
    FarmPlots* farms = world->add<FarmPlots>();
    LocalPlayer* player = world->add<LocalPlayer>();
    WorldInteract* interact = player->add<WorldInteract>();

    Farm() {
        player->add<HandWork>();
        // Time stands still here, and the cases count back from this same number to say how long
        // ago something was collected.
        hold_clocks(1'800'000'000);
        // The same user that tell() names as owner, which makes the farm one's own.
        net.connection.user_id = 7;
    }
    // Brings a farm in as an answer from the server does, as a patch that holds the whole
    // property. The cases of a test share one game, so each must replace the farm of the one
    // before.
    void tell(Property farm) {
        farm.slot_id = SLOT;
        farm.owner_id = 7;
        farm.detail_loaded = true;
        AnswerPatch news;
        std::vector<Patch<Property>> all;
        all.push_back(Patch<Property>::whole(std::move(farm)));
        news.set(&Answer::properties, std::move(all));
        net.plots.apply_all(news);
    }
    void stand_at(const Vec3& place) { player->set_position(place); }
    // Two ways of having nothing: "none" means there is no offer at all, an empty string means
    // there is one whose prompt has no key, as on one's own ground with nothing to do.
    std::string offers() {
        const auto offer = interact->offers.now();
        return offer ? offer->prompt.key() : "none";
    }
};

// A bed without a stage has no crop type either: that is the empty bed in which one can sow.
Tile bed(CropStage stage = CropStage::none) {
    return {.cell_x = HERE.cell_x,
            .cell_y = HERE.cell_y,
            .tile_id = PBC::TILE_SOIL,
            .crop_type = stage == CropStage::none ? Id() : id("seed_wheat"),
            .crop_stage = stage};
}
Tree tree_here(TreeStage stage, Id kind) { return {.cell_x = HERE.cell_x, .cell_y = HERE.cell_y, .stage = stage, .tree_kind = kind}; }

}  // namespace

TEST(HandWork, offersWhatTheCellAndTheBagAllow) {
    const ItemLine seeds{id("seed_wheat"), 3};
    // The cow stands one cell toward +x, so it is beside whoever stands on HERE.
    const Animal cow{.cell_x = HERE.cell_x + 1, .cell_y = HERE.cell_y, .animal_id = id("animal_cow")};
    Animal milked = cow;
    // Collected 5 s ago, so there is nothing to fetch yet.
    milked.last_collect_at = 1'800'000'000 - 5;
    const Building coop{.building_id = id("building_coop_l1"), .cell_x = HERE.cell_x, .cell_y = HERE.cell_y};
    // On the cell of the coop itself and just as recently collected, so that no egg comes before
    // the offer to place an animal.
    const Animal hen{
        .cell_x = HERE.cell_x, .cell_y = HERE.cell_y, .animal_id = id("animal_hen"), .last_collect_at = milked.last_collect_at};
    // clang-format off
    const struct { const char* name; Property farm; std::vector<ItemLine> bag; const char* offer; } cases[] = {
        {"a bed and seeds", {.tiles = {bed()}}, {seeds}, "ui.offer.sow"},
        {"a bed", {.tiles = {bed()}}, {}, "ui.interact.no_seeds"},
        {"growing", {.tiles = {bed(CropStage::growing)}}, {seeds}, ""},
        {"ripe", {.tiles = {bed(CropStage::ready)}}, {seeds}, "ui.offer.harvest"},
        {"spoiled", {.tiles = {bed(CropStage::spoiled)}}, {seeds}, "ui.offer.clear_crop"},
        {"apples", {.trees = {tree_here(TreeStage::mature, id("fruit_apple"))}}, {}, "ui.offer.pick_fruit"},
        {"no apples yet", {.trees = {tree_here(TreeStage::young, id("fruit_apple"))}}, {}, "ui.interact.fruit_growing"},
        {"a young trunk", {.trees = {tree_here(TreeStage::young, id("lumber"))}}, {}, "ui.interact.tree_not_mature"},
        {"a trunk without an axe", {.trees = {tree_here(TreeStage::mature, id("lumber"))}}, {}, "ui.interact.need_axe_use"},
        {"a cow beside one", {.animals = {cow}}, {}, "ui.offer.fetch"},
        {"a milked cow", {.animals = {milked}}, {}, "ui.offer.product_again"},
        {"a milked cow before one that is not", {.animals = {milked, cow}}, {}, "ui.offer.fetch"},
        {"a hen for a full corner of the coop, and a cow", {.buildings = {coop}, .animals = {hen, hen}, .unlocked_cells = {HERE, {HERE.cell_x + 1, HERE.cell_y}}}, {{id("animal_cow"), 1}, {id("animal_hen"), 1}}, "ui.offer.place_animal"},
        {"a growing bed beside a cow", {.tiles = {bed(CropStage::growing)}, .animals = {cow}}, {seeds}, "ui.offer.fetch"},
        {"a bed beside a cow", {.tiles = {bed()}, .animals = {cow}}, {seeds}, "ui.offer.sow"},
    };
    // clang-format on
    Farm game;
    // What one stands on and what stands beside are weighed against each other: an empty bed with
    // seeds in the bag comes before the cow, but a growing bed, which has nothing to offer, leaves
    // the key to her. A milked cow does not hide one that is ready, even if she is first in the
    // list.
    for (const auto& c : cases) {
        game.tell(c.farm);
        game.net.profile.inventory = c.bag;
        game.stand_at(game.net.plots.plot_origin(SLOT) + PBC::cell_to_local(HERE));
        EXPECT_EQ(game.offers(), c.offer) << c.name;
    }
    // Away from the farm there is no offer at all, not even the empty one.
    game.stand_at({0, 6, 0});
    EXPECT_EQ(game.offers(), "none") << "in town";
}

// Looking decides at a distance, touching decides close by. One stands a cell away on the -z side,
// so facing +z is facing the bed, and turning round loses the offer.
TEST(HandWork, harvestsFromBesideTheBedThatOneLooksAt) {
    Farm game;
    game.tell({.tiles = {bed(CropStage::ready)}});
    game.stand_at(game.net.plots.plot_origin(SLOT) + PBC::cell_to_local(HERE) - Vec3(0, 0, PBC::CELL_SIZE));
    game.player->face({0, 0, 1});
    EXPECT_EQ(game.offers(), "ui.offer.harvest");
    game.player->face({0, 0, -1});
    EXPECT_EQ(game.offers(), "");
    // Only the place changes, 0.7 m toward the bed; one still looks away from it.
    game.stand_at(game.player->position() + Vec3(0, 0, 0.7f));
    EXPECT_EQ(game.offers(), "ui.offer.harvest") << "touching it";
}

// By touch the hand opens the window in which land is bought: only for whoever means that land.
TEST(HandWork, offersClosedLandToWhomeverLooksAtIt) {
    Farm game;
    // The offer to unlock land is tried here with the touch controls on.
    game.tree.add_service<TouchInput>()->ui_active = true;
    game.net.profile.level = 9;
    const Cell next{HERE.cell_x + 1, HERE.cell_y};  // toward +x
    // Both cells are open, and places are measured from the second. So -x looks back over open
    // land to HERE, while +z looks at closed land.
    const Property farm{.unlocked_cells = {HERE, next}};
    Property with_bed = farm;
    // The bed lies on HERE: 0.8 m toward -x from the middle of the next cell one touches it, and
    // that outweighs the closed land ahead.
    with_bed.tiles = {bed(CropStage::growing)};
    const struct {
        const char* name;
        Property farm;
        Vec3 off, ahead;
        const char* offer;
    } cases[] = {
        {"looks at it", farm, {0, 0, 0}, {0, 0, 1}, "ui.plot.unlock"},
        {"looks along open land", farm, {0, 0, 0.9f}, {-1, 0, 0}, ""},
        {"stands on it", farm, {0, 0, 3}, {0, 0, 1}, "ui.plot.unlock"},
        {"touches a bed", with_bed, {-0.8f, 0, 0}, {0, 0, 1}, ""},
    };
    for (const auto& c : cases) {
        game.tell(c.farm);
        game.stand_at(game.net.plots.plot_origin(SLOT) + PBC::cell_to_local(next) + c.off);
        // Each case sets the way one looks anew, since the player is the same throughout and would
        // keep the last one.
        game.player->face(c.ahead);
        EXPECT_EQ(game.offers(), c.offer) << c.name;
    }
}

// A newcomer stands beside the tree, not in it; what is not ripe keeps nobody from the bed next to it.
TEST(HandWork, picksFromTheNearestRipeTreeInReach) {
    const ItemLine seeds{id("seed_wheat"), 3};
    // The tree's reach ends between 2.5 and 2.7 m. A ripe tree within it comes before sowing; one
    // that is picked or young leaves the key to the bed at 2.5 m, and tells of its next fruit only
    // when one stands close, at 0.5 m.
    const struct {
        TreeStage stage;
        int64_t picked_ago_s;  // 0: never
        float beside_m;
        const char* offer;
    } cases[] = {
        {TreeStage::mature, 0, 2.5f, "ui.offer.pick_fruit"}, {TreeStage::mature, 0, 2.7f, "ui.offer.sow"},
        {TreeStage::mature, 60, 2.5f, "ui.offer.sow"},       {TreeStage::mature, 60, 0.5f, "ui.offer.fruit_again"},
        {TreeStage::young, 0, 2.5f, "ui.offer.sow"},
    };
    Farm game;
    game.net.profile.inventory = {seeds};
    for (const auto& c : cases) {
        Tree tree = tree_here(c.stage, id("fruit_apple"));
        // Without a time of picking the tree keeps its default, which stands for never picked.
        if (c.picked_ago_s) tree.last_collect_at = 1'800'000'000 - c.picked_ago_s;
        Tile soil = bed();
        // The bed goes one cell toward +x, the way beside_m leads, so walking off from the tree
        // brings one to it.
        ++soil.cell_x;
        game.tell({.tiles = {soil}, .trees = {tree}});
        game.stand_at(game.net.plots.plot_origin(SLOT) + PBC::cell_to_local(HERE) + Vec3(c.beside_m, 0, 0));
        EXPECT_EQ(game.offers(), c.offer) << c.picked_ago_s << " " << c.beside_m;
    }
}

// What was asked for is not offered once more before the answer is there, unless that says no; nor does the same key put
// a hen from the bag in at once.
TEST(HandWork, offersAnEggOnlyOnce) {
    Farm game;
    // The first hen is just ready at 240 s. The other was collected 2 s later and so lacks 2 s,
    // which is the time the prompt must show once the first egg has been asked for.
    const Animal hen{.cell_x = HERE.cell_x, .cell_y = HERE.cell_y, .animal_id = id("animal_hen"), .last_collect_at = 1'800'000'000 - 240};
    Animal younger = hen;
    younger.last_collect_at += 2;
    const Building coop{.building_id = id("building_coop_l1"), .cell_x = HERE.cell_x, .cell_y = HERE.cell_y};
    game.tell({.buildings = {coop}, .animals = {hen, younger}, .unlocked_cells = {HERE}});
    // With a hen in the bag, placing it would be the next thing to offer if the wait for the
    // second egg did not come first.
    game.net.profile.inventory = {{id("animal_hen"), 1}};
    game.stand_at(game.net.plots.plot_origin(SLOT) + PBC::cell_to_local(HERE));
    const auto offer = game.interact->offers.now();
    ASSERT_EQ(offer->prompt.key(), "ui.offer.fetch");
    // Does what the key would do. No answer follows, so the first hen must count as asked for from
    // here on.
    offer->deed();
    // The whole text is compared, not just its key, since the product and the seconds left are
    // what matters.
    EXPECT_TRUE(game.interact->offers.now()->prompt == Text("ui.offer.product_again", {item_name(id("product_egg")), "2s"}));
    // The refusal frees the claim, and the same egg is offered again.
    game.net.refused("bag full");
    EXPECT_EQ(game.offers(), "ui.offer.fetch");
}

// Whatever another one gives first: only what is ready comes before that.
TEST(HandWork, offersWhatTheAnimalBeforeOneGives) {
    Farm game;
    const int64_t now = 1'800'000'000;
    // Wool takes 420 s: 5 have passed, so 415 are left, told as 6m 55s.
    const Animal sheep{.cell_x = HERE.cell_x, .cell_y = HERE.cell_y, .animal_id = id("animal_sheep"), .last_collect_at = now - 5};
    // The cow is first in the list and, ready at 300 s at the latest, has at most 100 s to go.
    // Still the sheep is told of, because one stands on its cell: nearness counts before the
    // shorter wait.
    Animal cow{.cell_x = HERE.cell_x + 1, .cell_y = HERE.cell_y, .animal_id = id("animal_cow"), .last_collect_at = now - 200};
    game.stand_at(game.net.plots.plot_origin(SLOT) + PBC::cell_to_local(HERE));
    game.tell({.animals = {cow, sheep}});
    EXPECT_TRUE(game.interact->offers.now()->prompt == Text("ui.offer.product_again", {item_name(id("product_wool")), "6m 55s"}));
    // Now the milk is ready, and that comes before the wool one would have to wait for.
    cow.last_collect_at = now - 300;
    game.tell({.animals = {cow, sheep}});
    EXPECT_TRUE(game.interact->offers.now()->prompt == Text("ui.offer.fetch", {item_name(id("product_milk"))}));
}

// The tree stands a cell away, as far as the axe in the hand reaches.
TEST(HandWork, offersToFellTheRipeTrunkBesideOne) {
    const Id axe = id("tool_axe");
    // With the axe in hand the trunk comes before sowing, but a ripe bed underfoot comes before
    // the trunk. Without it the trunk says nothing from a cell away, and the bed has its say, be
    // it only that seeds are missing.
    const struct {
        TreeStage stage;
        Id tool;
        std::vector<Tile> beds;
        const char* offer;
        int seeds = 3;
    } cases[] = {
        {TreeStage::mature, axe, {}, "ui.offer.chop"},
        {TreeStage::mature, {}, {}, ""},
        {TreeStage::young, axe, {}, ""},
        {TreeStage::mature, axe, {bed()}, "ui.offer.chop"},
        {TreeStage::mature, axe, {bed(CropStage::growing)}, "ui.offer.chop"},
        {TreeStage::mature, axe, {bed(CropStage::ready)}, "ui.offer.harvest"},
        {TreeStage::mature, {}, {bed()}, "ui.offer.sow"},
        {TreeStage::mature, {}, {bed()}, "ui.interact.no_seeds", 0},
    };
    Farm game;
    for (const auto& c : cases) {
        Tree trunk = tree_here(c.stage, id("lumber"));
        // One cell toward +x from the player, who stands on HERE, where the beds are.
        ++trunk.cell_x;
        game.tell({.tiles = c.beds, .trees = {trunk}});
        // The axe is in the bag in every case, so what decides is whether it is also in the hand.
        game.net.profile.inventory = {{axe, 1}};
        if (c.seeds > 0) game.net.profile.inventory.push_back({id("seed_wheat"), c.seeds});
        game.net.profile.equipped_gear.tool = c.tool;
        game.stand_at(game.net.plots.plot_origin(SLOT) + PBC::cell_to_local(HERE));
        // The difference of the pointers is the number of the case, counted from 0.
        EXPECT_EQ(game.offers(), c.offer) << &c - cases;
    }
}

// A damaged building comes first: at 60 the storage asks for a hammer even with wood to put in,
// and with the hammer in hand offers the repair. Whole again, it takes wood if there is some. The
// lamp stores nothing, so when whole it has nothing to offer.
TEST(HandWork, offersToMendAndToStoreAtABuildingsRing) {
    const ItemLine wood{id("item_wood"), 5};
    const Id hammer = id("tool_hammer"), lamp = id("building_light_path"), store = id("building_storage_l1");
    // clang-format off
    const struct { Id building; int durability; Id tool; std::vector<ItemLine> bag; const char* offer; } cases[] = {
        {store, 100, {}, {wood}, "ui.offer.store"},
        {store, 100, {}, {}, ""},
        {store, 60, {}, {wood}, "ui.interact.need_hammer"},
        {store, 60, hammer, {wood, {hammer, 1}}, "ui.offer.repair"},
        {lamp, 60, hammer, {wood, {hammer, 1}}, "ui.offer.repair"},
        {lamp, 100, hammer, {wood, {hammer, 1}}, ""},
    };
    // clang-format on
    Farm game;
    for (const auto& c : cases) {
        game.tell({.buildings = {{.building_id = c.building, .cell_x = HERE.cell_x, .cell_y = HERE.cell_y, .durability = c.durability}}});
        game.net.profile.inventory = c.bag;
        game.net.profile.equipped_gear.tool = c.tool;
        // The ring has its own place by building and cell, so one must stand there and not in the
        // middle of the cell.
        game.stand_at(BuildingCatalog::checkpoint_world_pos(c.building, HERE.cell_x, HERE.cell_y, game.net.plots.plot_origin(SLOT)));
        EXPECT_EQ(game.offers(), c.offer) << c.building.text() << " " << c.durability << " " << c.tool.text();
    }
}
