/*
 * Checks the tutorial from the player's side: which windows, lights, pins, arrows and words he
 * gets for a given quest, and where he is led on foot or by car. Guided puts a quest into the
 * profile, adds the guide to a scene and lets time pass; tell() then plays a later change of that
 * quest. The tests of words call guide_words alone. Those of the ways move a point in small steps
 * along around_fence or Roads and ask anew at each step, so a wrong turn anywhere on the way
 * shows.
 */
#include "engine/input/input.h"
#include "engine/render/camera3d.h"
#include "game/tutorial/guide_words.h"
#include "game/tutorial/roads.h"
#include "game/tutorial/screen_arrow.h"
#include "game/tutorial/spotlight.h"
#include "game/tutorial/tutorial_guide.h"
#include "game/tutorial/tutorial_pin.h"
#include "game/tutorial/tutorial_ui.h"
#include "game/tutorial/waypoints.h"
#include "game/ui_kit/widgets.h"
#include "rules/map.h"
#include "session/profile.h"
#include "tests/game_ui_kit/kit.h"

#include <gtest/gtest.h>

namespace {

// One window that a step needs, with one thing to press.
struct Counter : GameWindow {
    // With close_on_ground a press beside the window would close it, which is what the spotlight
    // has to prevent further below.
    Counter() : GameWindow("RealtorUI", {.title = "x", .width = 400, .height = 300, .close_on_ground = true}) {}
    void build(ColumnBox& body) override {
        button = add_button(body, Text::plain("Buy"), ButtonLook::primary, [] {});
    }
    // The count goes up before it turns into the bool, so the answer is true from the first call
    // on, and a test can read how often the guide has asked.
    bool prepare_tutorial_target(Id, int) override { return ++prepared; }
    Control* tutorial_target(Id) override { return button; }
    Button* button = nullptr;
    int prepared = 0;
};

// Kit is the base and therefore ready first, which lets the members below add their nodes to its
// tree. The nodes belong to the scene: these references and pointers hold only while that scene
// lives.
struct Guided : Kit {
    Counter& window = *tree.scene()->add<Counter>();
    TutorialUI& tour = *tree.scene()->add<TutorialUI>();
    TutorialGuide* guide = nullptr;

    // The quest is in the profile before the guide is added, and quest_changed is not sent. The
    // guide thus starts with a quest it was never told about, as when the first news came before
    // the player entered.
    explicit Guided(const Quest& begins) {
        sign_in();
        net.profile.tutorial_hud_done = true;
        net.profile.active_quest = begins;
        guide = tree.scene()->add<TutorialGuide>();
        pass(0.2f);
    }
    // The profile is written before the signal goes out, so a listener finds the same quest in the
    // profile as in the message.
    void tell(const Quest& quest) {
        net.profile.active_quest = quest;
        net.profile.quest_changed(quest);
        pass(0.2f);
    }
    // child() gives a pointer, null if there is no such window, so this turns false again only
    // once the closed window has left the scene.
    bool celebrates() { return tree.scene()->child("TutorialComplete"); }
};

// Waypoint and target are the same for each step; only the trigger and the window differ. Without
// a window the step has nothing for the spotlight to frame.
Quest step(const char* trigger, const char* window = "") {
    return {.quest_id = "tutorial",
            .trigger = trigger,
            .step = 2,
            .total_steps = 17,
            .waypoint = "city_hall",
            .spotlight_ui = window,
            .spotlight_target = "buy_land"};
}
const Quest DONE{.quest_id = "tutorial", .completed = true, .step = 17, .total_steps = 17};

}  // namespace

// A finished quest alone is no reason to celebrate: it takes the change from an open step to DONE.
// The first player starts with DONE and gets nothing; the second sees the step before it and gets
// the window once, not again when DONE is repeated.
TEST(Guide, CelebratesTheLastStepOnce) {
    Guided old(DONE);
    old.tell(DONE);
    EXPECT_FALSE(old.celebrates()) << "he has known it all for long";
    Guided fresh(step("sell_wood"));
    EXPECT_FALSE(fresh.celebrates());
    fresh.tell(DONE);
    ASSERT_TRUE(fresh.celebrates()) << "though the first news came before he entered";
    fresh.tree.scene()->child<GameWindow>("TutorialComplete")->close();
    // The closed window needs a frame to leave the scene, or the last check would find the old
    // one.
    fresh.frame();
    fresh.tell(DONE);
    EXPECT_FALSE(fresh.celebrates());
}

// In the browser the world waits aside while its player is in the lobby.
TEST(Guide, HearsWhatIsToldMeanwhile) {
    Guided at(step("land", "RealtorUI"));
    // The scene is out of the tree, but this pointer keeps it alive, so at.guide stays valid. The
    // news comes in just that gap, and the guide must have taken it in by the time the scene is
    // back.
    std::unique_ptr<Node> world = at.tree.take_scene();
    at.net.profile.active_quest = DONE;
    at.net.profile.quest_changed(DONE);
    at.tree.set_scene(std::move(world));
    at.pass(0.6f);
    EXPECT_FALSE(at.guide->place());
    EXPECT_FALSE(at.celebrates());
}

TEST(Guide, FramesWhatCanBePressedAndHoldsNobody) {
    Guided at(step("land", "RealtorUI"));
    at.window.open();
    at.pass(0.3f);
    auto& light = *at.guide->child<Spotlight>("Spotlight");
    EXPECT_TRUE(light.shown());
    EXPECT_EQ(at.window.prepared, 1) << "not in every frame";
    const Gui& gui = *at.tree.service<Gui>();
    const Rect place = at.window.frame_rect();
    // Five pixels inside the left edge, at half height, lies the window itself: the light must not
    // catch presses there.
    EXPECT_EQ(gui.control_at({place.x + 5, place.y + place.h / 2})->layer(), &at.window) << "the window is free";
    // The corner lies outside the window. The light takes the press in its place, so
    // close_on_ground does not come into play.
    EXPECT_EQ(gui.control_at({5, 5})->layer(), &light) << "and not closed by mistake";
    // A button that cannot be pressed is not framed, and one frame is enough for the light to go
    // out.
    at.window.button->set_disabled(true);
    at.frame();
    EXPECT_FALSE(light.shown());
    at.window.button->set_disabled(false);
    // The new step names no window, so the guide has to close the one it needed before.
    at.tell(step("buy_soil"));
    EXPECT_FALSE(at.window.is_open()) << "its step is done";
    EXPECT_FALSE(light.shown());
}

TEST(Guide, ThePinNeverFillsTheView) {
    Kit at;
    auto* eye = at.tree.scene()->add<Camera3D>();
    eye->make_current();
    auto* pin = at.tree.scene()->add<TutorialPin>();
    const Node3D& needle = *pin->child("Pin")->child<Node3D>("Needle");
    // From here the camera is about 6.7 m from the pin (3 up, 6 back) and the needle shows. At the
    // second place it is about 3.2 m away, and the needle must hide.
    eye->set_position({0, 3, -6});
    pin->point_at(Vec3(0));
    EXPECT_TRUE(needle.visible());
    eye->set_position({0, 3, -1});
    at.frame();
    EXPECT_FALSE(needle.visible());
}

// Wherever the way leads: two panels side by side once passed the arrow to and fro, and it ended on a third.
TEST(Guide, TheArrowKeepsClearOfPanels) {
    Kit at;
    auto* eye = at.tree.scene()->add<Camera3D>();
    eye->make_current();
    // The arrow is given no player, only a target; it finds him through this group.
    at.tree.scene()->add<Node3D>()->join(id("player"));
    auto* arrow = at.tree.scene()->add<ScreenArrow>(29);
    auto* hud = at.tree.scene()->add<GuiLayer>(28, "Panels");
    const Vec2 screen = at.tree.service<Gui>()->size();
    std::vector<Panel*> panels;
    // The parts are shares of the screen. The three on the left leave gaps of only a hundredth of
    // its height, from 0.20 to 0.21 and from 0.36 to 0.37, so an arrow pushed out of one easily
    // lands in the next.
    for (const Rect& part :
         {Rect{0, 0, 0.3f, 0.2f}, Rect{0, 0.21f, 0.35f, 0.15f}, Rect{0, 0.37f, 0.45f, 0.2f}, Rect{0.6f, 0.3f, 0.4f, 0.2f}}) {
        panels.push_back(hud->add<Panel>(StyleBox{}));
        panels.back()->place({part.x * screen.x, part.y * screen.y, part.w * screen.x, part.h * screen.y});
        // Joining this group is what marks a panel as something to keep clear of.
        panels.back()->join(id("covers_world"));
    }
    at.frame();
    for (int i = 0; i < 48; ++i) {
        // 48 steps of 7.5 degrees make a full turn: step 0 points along +z, step 12 along +x, each
        // 60 m away.
        const float turn = TAU * static_cast<float>(i) / 48;
        arrow->point_at(Vec3(std::sin(turn), 0, std::cos(turn)) * 60.0f, 0, {});
        at.frame();
        ASSERT_TRUE(arrow->shown());
        const Rect head = arrow->child<Control>("Arrowhead")->screen_rect();
        // Only the middle of the head is tested, against the screen and against the panels; its
        // edges may overlap either.
        const Vec2 middle(head.x + head.w / 2, head.y + head.h / 2);
        EXPECT_TRUE((Rect{0, 0, screen.x, screen.y}).contains(middle));
        for (const Panel* panel : panels) EXPECT_FALSE(panel->screen_rect().contains(middle)) << "turned by " << i;
    }
}

// The camera is some way behind him: what he has just passed it still sees ahead.
TEST(Guide, TheArrowPointsBackAtWhatWasPassed) {
    Kit at;
    auto* eye = at.tree.scene()->add<Camera3D>();
    eye->set_position({0, 6, 0});
    eye->make_current();
    auto* player = at.tree.scene()->add<Node3D>();
    player->join(id("player"));
    // He stands 11 m ahead of the camera, so "ahead of the camera" and "ahead of him" differ for
    // anything nearer than that.
    player->set_position(eye->forward() * 11.0f);
    auto* arrow = at.tree.scene()->add<ScreenArrow>(29);
    at.frame();
    // Gives the middle of the arrowhead as a share of the screen's height, 0 at the top and 1 at
    // the bottom. The metres count from the camera's place, not from the player's.
    const auto height = [&](float metres) {
        arrow->point_at(eye->forward() * metres, 0, {});
        at.frame();
        const Rect head = arrow->child<Control>("Arrowhead")->screen_rect();
        return (head.y + head.h / 2) / at.tree.service<Gui>()->size().y;
    };
    // 6 m before the camera is 5 m behind the player, so the arrow belongs in the lower half, as
    // it does for -60. At 60 the target is 49 m ahead of him and the arrow goes up.
    EXPECT_GT(height(6), 0.5f);
    EXPECT_GT(height(-60), 0.5f);
    EXPECT_LT(height(60), 0.5f);
}

TEST(Guide, WordsOfTheServerAreNoMarkup) {
    // Title, hint and line each carry a tag. The title must keep its brackets as they came, while
    // the body must contain neither tag in its raw form.
    const GuideWords words = guide_words({.quest_id = "other", .title = "[b]T", .hint = "[color=#f00]h", .npc_line = "[b]line"}, true);
    EXPECT_EQ(words.title, "[b]T") << "shown in a plain label";
    EXPECT_EQ(words.body.find("[b]"), std::string::npos) << words.body;
    EXPECT_EQ(words.body.find("[color=#f00]"), std::string::npos) << words.body;
}

// The warning needs three things at once: the step is sowing, he drives, and he is at home. Each
// later line takes one of them away. home counts as true unless it is set, which is why the first
// call can leave it out.
TEST(Guide, WhoeverSitsInAVehicleIsToldToGetOutBeforeSowing) {
    const std::string out = Text("err.no_puedes_sembrar_montado").str();
    EXPECT_NE(guide_words({.trigger = "sow"}, true, {.drives = true}).body.find(out), std::string::npos);
    EXPECT_EQ(guide_words({.trigger = "sow"}, true, {.drives = true, .home = false}).body.find(out), std::string::npos)
        << "he is still on the road";
    EXPECT_EQ(guide_words({.trigger = "sow"}, true).body.find(out), std::string::npos);
    EXPECT_EQ(guide_words({.trigger = "refuel"}, true, {.drives = true}).body.find(out), std::string::npos);
}

// Being away from home outweighs the rest, so laid changes nothing there. At home, builds and laid
// choose between four lines: neither, only building, both (leave building first), and only laid
// (now the seeds).
TEST(Guide, FirstSheSendsHimHomeAndOnceAllSoilLiesSheSpeaksOfTheSeeds) {
    const auto says = [](const GuideMoment& moment) { return guide_words({.trigger = "sow"}, true, moment).spoken; };
    EXPECT_EQ(says({.home = false}), Text("quest.tutorial.panel.sow_home").str());
    EXPECT_EQ(says({.home = false, .laid = true}), says({.home = false}));
    EXPECT_EQ(says({}), Text("quest.tutorial.panel.sow").str());
    EXPECT_EQ(says({.builds = true}), Text("quest.tutorial.panel.sow_lay").str());
    EXPECT_EQ(says({.builds = true, .laid = true}), Text("quest.tutorial.panel.sow_leave").str());
    EXPECT_EQ(says({.laid = true}), Text("quest.tutorial.panel.sow_seed").str());
}

// near = false sends him back to his land, but plants = true overrules it: where planting is
// possible already, the distance no longer matters.
TEST(Guide, WhoeverBuildsAlreadyIsNotToldToBegin) {
    const auto says = [](bool builds) { return guide_words({.trigger = "tree_plant"}, true, {.builds = builds}).spoken; };
    EXPECT_EQ(says(true), Text("quest.tutorial.panel.tree_build").str());
    EXPECT_NE(says(false), says(true));
    const auto far = guide_words({.trigger = "tree_plant"}, true, {.builds = true, .near = false});
    EXPECT_EQ(far.spoken, Text("quest.tutorial.panel.tree_far").str());
    const auto here = guide_words({.trigger = "tree_plant"}, true, {.builds = true, .near = false, .plants = true});
    EXPECT_EQ(here.spoken, Text("quest.tutorial.panel.tree_here").str()) << "any corner of his land will do";
}

// The axe in his hand alone means waiting for the tree, the grown tree alone means taking the axe,
// and only both together mean felling.
TEST(Guide, WhoeverHoldsTheAxeIsNotToldToTakeIt) {
    const auto says = [](const GuideMoment& moment) { return guide_words({.trigger = "tree_chop"}, true, moment).spoken; };
    EXPECT_EQ(says({.armed = true}), Text("quest.tutorial.panel.tree_fell_later").str());
    EXPECT_EQ(says({.grown = true, .armed = true}), Text("quest.tutorial.panel.tree_fell").str());
    EXPECT_EQ(says({.grown = true}), Text("quest.tutorial.tree_chop.grown_hint").str());
}

// The land reaches 36 m from its middle on each side. Walks go from all around to a bed inside and
// back out again, since the way in and the way out need different turns at the gate.
TEST(Guide, LeadsThroughTheGateFromEverywhere) {
    const Vec3 plot(320, 0, 360), bed = plot + Vec3(12, 0, -20);
    const auto on_land = [&](const Vec3& at) { return std::abs(at.x - plot.x) < 36 && std::abs(at.z - plot.z) < 36; };
    const auto walk = [&](Vec3 at, const Vec3& to) {
        for (int steps = 0; steps < 2000 && glm::distance(at, to) > 1; ++steps) {
            const Vec3 way = around_fence(plot, at, to).value_or(to) - at, next = at + glm::normalize(way) * 0.5f;
            // Going on or off the land counts only on the +z side, within 3.5 m of its middle. A
            // step across the border anywhere else ends the walk as failed.
            if (on_land(at) != on_land(next) && (std::abs(next.x - plot.x) > 3.5f || next.z < plot.z + 35)) return false;
            at = next;
        }
        return glm::distance(at, to) <= 1;
    };
    // The corners of the land are about 51 m from its middle, so even the nearer ring of 56 m
    // starts outside it in each direction.
    for (const float away : {56.0f, 250.0f})
        for (int i = 0; i < 32; ++i) {
            const float turn = TAU * (static_cast<float>(i) + 0.3f) / 32;
            const Vec3 there = plot + Vec3(std::cos(turn), 0, std::sin(turn)) * away;
            EXPECT_TRUE(walk(there, bed)) << "from " << i << " at " << away;
            EXPECT_TRUE(walk(bed, there)) << "to " << i << " at " << away;
        }
}

// Whoever follows the arrow in a car stays on the roads, and never goes much farther than he must.
TEST(Guide, LeadsDriversAlongTheRoads) {
    std::vector<Roads::Line> lines = farm_streets();
    lines.push_back({{-24, 12.5f}, {-150, 12.5f}, {-280, 0}});
    lines.push_back({{-8, 12.5f}, {-8, 130}, {-12, 170}, {0, 280}});
    lines.push_back({{-280, 280}, {280, 280}});
    lines.push_back({{-24, 12.5f}, {-8, 12.5f}});
    lines.push_back({{-280, -280}, {-280, 280}});
    Roads roads(lines);
    // The limits leave room for the bends of the roads: the first way is about 485 m in a straight
    // line and may take 700, the second 608 and 900, the third 554 and 760.
    const struct {
        Vec2 from, to;
        float most_m;
    } WAYS[] = {{{-5, 90}, {322, 448}, 700}, {{322, 448}, {-98, 8}, 900}, {{-100, 30}, {-490, -364}, 760}};
    for (const auto& way : WAYS) {
        Vec2 at = way.from;
        float driven = 0;
        while (driven < way.most_m) {
            const auto ahead = roads.ahead(at, way.to, 18);
            // No answer means that the roads have nothing more to give, and the drive ends there.
            // It must then be within 36 m of the goal; a drive that uses up its metres on detours
            // fails the same check.
            if (!ahead) break;
            at += glm::normalize(*ahead - at) * 0.5f;
            driven += 0.5f;
            ASSERT_EQ(MC::slot_at_world({at.x, 0, at.y}), MC::NO_SLOT) << "over a farm at " << at.x << ", " << at.y;
        }
        EXPECT_LT(glm::distance(at, way.to), 36) << "after " << driven << " m";
    }
}

TEST(Guide, LeadsDriversAroundTheHouseBesideThePumps) {
    Roads roads({{{-24, 26}, {-24, -68}}, {{-24, 26}, {24, 26}}, {{-8, 26}, {-8, 130}}});
    // The house covers x from -25.5 to -16.5 and y from 32.5 to 40.5. The road at x = -24 ends at
    // y = 26, so a straight line from its end to the pumps would cut through the house.
    const Rect house{-25.5f, 32.5f, 9, 8};
    const Vec2 pumps(-22.5f, 55), supermarket(-31, 0);
    const std::pair<Vec2, Vec2> ways[] = {{{-14, 29}, pumps}, {{-24, 0}, pumps}, {{-20, 51}, supermarket}, {{-15, 47}, supermarket}};
    for (auto [at, to] : ways)
        for (int steps = 0; steps < 400 && glm::distance(at, to) > 1; ++steps) {
            const Vec2 way = roads.ahead(at, to, 18).value_or(to) - at;
            // The player sees the whole line to the next point, so it is tested at four places and
            // not only where he stands. The last share is the point itself.
            for (const float share : {0.25f, 0.5f, 0.75f, 1.0f}) {
                const Vec2 shown = at + way * share;
                ASSERT_FALSE(house.contains(shown)) << "from " << at.x << ", " << at.y << " by " << shown.x << ", " << shown.y;
            }
            at += glm::normalize(way) * 0.5f;
        }
}

// Whoever has backed up to a house is led round it, and does not come back to its wall.
TEST(Guide, LeadsDriversRoundTheHouseBeforeThem) {
    Roads roads({{{-24, 26}, {-24, -68}}, {{-24, 26}, {24, 26}}, {{-8, 26}, {-8, 130}}});
    const Rect house{-25.5f, 32.5f, 9, 8};
    // Looks for the house at every fiftieth of the line, which is 0.2 m apart on a line of 10 m.
    // ahead() gets it as its view of what stands in the way.
    const auto barred = [&](Vec2 from, Vec2 to) {
        for (float share = 0; share <= 1; share += 0.02f)
            if (house.contains(glm::mix(from, to, share))) return true;
        return false;
    };
    // The three starts lie 1.5, 3.5 and 0.5 m from the far wall, with the goal on the other side
    // of the house.
    for (Vec2 at : {Vec2(-22, 42), Vec2(-24, 44), Vec2(-19, 41)})
        for (int steps = 0; steps < 400 && glm::distance(at, {-31, 0}) > 1; ++steps) {
            const Vec2 way = roads.ahead(at, {-31, 0}, 18, barred).value_or(Vec2(-31, 0)) - at;
            at += glm::normalize(way) * 0.5f;
            ASSERT_FALSE(house.contains(at)) << at.x << ", " << at.y;
        }
}

// A car needs its width, and six metres to turn; at the pumps it faces the house or the road.
TEST(Guide, LeavesThePumpsAsACarCan) {
    constexpr float STEP_M = 0.25f, TURNS_IN_M = 6, HALF_CAR_M = 1.1f;
    Roads roads({{{-24, 26}, {-24, -68}}, {{-24, 26}, {24, 26}}, {{-8, 26}, {-8, 130}}});
    // The house grows by half a car on each side, to x from -26.6 to -15.4 and y from 31.4 to
    // 41.6. The car can then be tested as a single point.
    const Rect house{-25.5f - HALF_CAR_M, 32.5f - HALF_CAR_M, 9 + 2 * HALF_CAR_M, 8 + 2 * HALF_CAR_M};
    for (const Vec2 to : {Vec2(-31, 0), Vec2(-8, 128), Vec2(20, 26)})
        for (const Vec2 from : {Vec2(-20.5f, 52.5f), Vec2(-19.5f, 50), Vec2(-18, 56)})
            for (const float yaw : {180.0f, 160.0f, 200.0f, 135.0f}) {
                Vec2 at = from;
                // Heading 0 looks along +y, as the sin and cos below show, so 180 degrees looks
                // from the pumps towards the house.
                float heading = radians(yaw), driven = 0;
                for (; driven < 400 && glm::distance(at, to) > 8; driven += STEP_M) {
                    const Vec2 way = roads.ahead(at, to, 18).value_or(to) - at;
                    const float off = angle_difference(heading, std::atan2(way.x, way.y));
                    // A quarter of a metre on a circle of 6 m turns the car by at most 0.042
                    // radians, about 2.4 degrees. It cannot follow a sharp corner, so the way has
                    // to leave it room.
                    heading += clamp(off, -STEP_M / TURNS_IN_M, STEP_M / TURNS_IN_M);
                    at += Vec2(std::sin(heading), std::cos(heading)) * STEP_M;
                    if (house.contains(at)) break;
                }
                EXPECT_FALSE(house.contains(at)) << "from " << from.x << ", " << from.y << " at " << yaw << " to " << to.x << ", " << to.y
                                                 << " hits " << at.x << ", " << at.y;
                // Reaching 400 m means it circled without coming within 8 m of the goal.
                EXPECT_LT(driven, 400);
            }
}

TEST(Tour, TurnsByItsKeysAndEndsAfterTheLastCard) {
    Guided at(step("land"));
    auto& hud = *at.tree.scene()->add<GuiLayer>(10, "SessionHUD");
    // The press that talks to the guide is still on its way when the tour opens.
    at.tree.service<Input>()->listen(InputStage::late, &hud, [&](const InputEvent& event) {
        if (event.is_press(Key::e) && !at.tour.is_open()) at.tour.open();
        return false;
    });
    at.press(Key::e);
    at.frame();
    ASSERT_TRUE(at.tour.is_open());
    EXPECT_EQ(at.tour.page(), 0);
    EXPECT_GT(hud.number(), 20) << "bright above the dark";
    // On the first card there is no way back, so the page goes 0, 1, 2, 1 through these four keys.
    at.press(Key::a);
    at.press(Key::e);
    at.press(Key::right);
    at.press(Key::left);
    at.pass(0.1f);
    EXPECT_EQ(at.tour.page(), 1);
    // Seven presses from page 1 are enough to go beyond the last card. The end must also put the
    // HUD back on its own layer number.
    for (int card = 0; card < 7; ++card) at.press(Key::d);
    at.pass(0.1f);
    EXPECT_FALSE(at.tour.is_open());
    EXPECT_EQ(hud.number(), 10);
}
