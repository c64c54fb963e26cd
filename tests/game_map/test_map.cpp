/*
 * Checks how the valley map turns directions, follows a drag, marks the guide's goal and keeps its
 * names apart. The first test calls the projection alone. The others sign a Kit in, put a
 * WorldMapView into its scene, open it with M and let some time pass before they read where its
 * labels stand on the screen.
 */
#include "game/map/valley.h"
#include "game/map/world_map_view.h"
#include "session/plots.h"
#include "tests/game_ui_kit/kit.h"

#include <gtest/gtest.h>

namespace {

// North is +z and west is +x: whoever turns right sees the map turn left.
TEST(Map, WhatLiesOnOnesRightLiesOnTheRight) {
    // On the map y grows downwards, so what lies ahead comes out as {0, -1}. In the last case one
    // faces west, has south on the left and gets {-1, 0}.
    const Vec2 north{0, 1}, east{-1, 0}, south{0, -1}, west{1, 0};
    const struct {
        Vec2 way, to, on_map;
    } cases[] = {{north, north, {0, -1}}, {north, east, {1, 0}}, {east, south, {1, 0}}, {south, west, {1, 0}}, {west, south, {-1, 0}}};
    for (const auto& c : cases) EXPECT_LT(glm::distance(valley::on_map(c.to, c.way), c.on_map), 0.001f) << c.way.x << ' ' << c.way.y;
}

TEST(Map, OpensAtTheTownGoesWithTheHandAndStopsAtItsEdge) {
    Kit kit;
    kit.tree.add_service<GameLocale>("en");
    kit.sign_in();
    auto* map = kit.tree.scene()->add<WorldMapView>();
    // Looks the label up anew at each call, because its place changes; a missing label gives an
    // empty rectangle.
    const auto town = [&] {
        const Control* name = kit.hand.find("The town");
        return name ? name->screen_rect() : Rect{};
    };
    kit.press(Key::m);
    kit.pass(0.3f);
    ASSERT_TRUE(map->is_open());
    const Rect before = town();
    kit.hand.drag({500, 400}, {560, 430});
    kit.pass(0.1f);
    EXPECT_NEAR(town().x - before.x, 60, 2);
    EXPECT_NEAR(town().y - before.y, 30, 2);
    // Three drags of 600 would carry the town 1800 to the right, but the edge must hold it within
    // 120 of where it began.
    for (int i = 0; i < 3; ++i) kit.hand.drag({300, 400}, {900, 400});
    kit.pass(0.1f);
    const float farthest = town().x - before.x;
    EXPECT_LT(farthest, 120);
    // Closing and opening again drops the drag and puts the town back in its first place.
    kit.press(Key::m);
    kit.press(Key::m);
    kit.pass(0.3f);
    EXPECT_NEAR(town().x, before.x, 1);
    kit.press(Key::x);
    kit.frame();
    EXPECT_FALSE(map->is_open());
}

TEST(Map, MarksWhereTheGuideLeads) {
    Kit kit;
    kit.tree.add_service<GameLocale>("en");
    kit.sign_in();
    auto* place = kit.tree.scene()->add<Node3D>();
    // The map finds the goal through this group, so a bare node can stand in for the guide's pin.
    // Its x of -500 lies to the east.
    place->join(id("guide_pin"));
    place->set_position({-500, 0, 300});
    auto* map = kit.tree.scene()->add<WorldMapView>();
    kit.press(Key::m);
    kit.pass(0.3f);
    const Control *mark = map->find<Control>("Task"), *north = kit.hand.find("N");
    ASSERT_TRUE(mark && north);
    EXPECT_TRUE(mark->shown());
    EXPECT_GT(mark->screen_rect().x, north->screen_rect().x + 50) << "the east is at the right";
    place->set_visible(false);
    kit.frame();
    EXPECT_FALSE(mark->shown()) << "she leads nowhere";
}

// On an upright phone the town's name has little room between the quarters', and makes room for the player, who stands there.
TEST(Map, NoNameLiesOnAnother) {
    Kit kit({360, 780});
    kit.tree.add_service<GameLocale>("es");
    kit.sign_in();
    kit.net.connection.user_id = 7;
    AnswerPatch news;
    // The owner is the user id set above, which makes slot 10 the player's own.
    news.set(&Answer::property, Patch<Property>::whole({.slot_id = 10, .state = SlotState::owned_active, .owner_id = 7}));
    kit.net.plots.apply_changes(news);
    kit.tree.scene()->add<WorldMapView>();
    kit.press(Key::m);
    kit.pass(0.3f);
    std::vector<Rect> names;
    for (const char* name : {"El pueblo", "Campos del noroeste", "Campos del noreste", "Campos del suroeste", "Campos del sureste"}) {
        const Control* label = kit.hand.find(name);
        ASSERT_TRUE(label) << name;
        // Each name is held against those before it, so five names give all ten pairs.
        for (const Rect& other : names) EXPECT_TRUE(other.intersection(label->screen_rect()).empty()) << name;
        names.push_back(label->screen_rect());
    }
}

}  // namespace
