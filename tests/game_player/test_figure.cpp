/*
 * Moves one player figure through states of motion and checks which clip plays and how fast, where
 * the body turns, and what it wears or holds. go() hands over the same Locomotion before each
 * frame; the results are read back from the clip player or from named nodes below the figure.
 * Deeds, tools, gear and looks are set by direct calls between the frames. The steps of a test
 * share that figure, so a check often rests on the state that the steps before it have left
 * behind.
 */
#include "engine/render/model_instance.h"
#include "engine/scene/scene_tree.h"
#include "game/player/figure.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <set>

namespace {

struct Figures : testing::Test {
    SceneTree tree;
    World3D* world = tree.root().add<World3D>();
    PlayerVisual* figure = world->add<PlayerVisual>();

    ClipPlayer& clips(PlayerVisual* of = nullptr) { return (of ? of : figure)->rig()->clips(); }
    std::string now(PlayerVisual* of = nullptr) { return clips(of).current(); }
    void go(float seconds, const Locomotion& doing) {
        for (int i = 0, frames = static_cast<int>(seconds * 60 + 0.5f); i < frames; ++i) {
            figure->set_locomotion(doing);
            tree.run_frame(STEP_S);
        }
    }
    // Whether something with that name is to be seen on the figure.
    bool shows(const char* name) {
        // A thing that is missing and one that is hidden both count as not shown.
        const auto* thing = figure->find<Node3D>(name);
        return thing && thing->shown();
    }
    ModelPtr hair() { return figure->find<ModelInstance>("Hair")->model(); }
    const Locomotion stands{}, walks{.moving = true, .face_dir = {1, 0, 0}, .move_speed = 2.8f},
        sprints{.moving = true, .sprinting = true, .face_dir = {1, 0, 0}, .move_speed = 7.3f};
};

}  // namespace

TEST_F(Figures, theLegsKeepPaceWithTheGround) {
    EXPECT_EQ(now(), "");  // a new one is a statue
    // clang-format off
    const struct { Locomotion doing; const char* clip; float speed; } cases[] = {
        {stands, "ual1/Idle", 1},
        {{.moving = true, .move_speed = 2.8f}, "ual1/Walk", 1},
        {{.moving = true, .move_speed = 1}, "ual1/Walk", 0.85f},
        {{.moving = true, .move_speed = 5}, "ual1/Walk", 1.35f},
        {{.moving = true, .move_speed = 0}, "ual1/Walk", 1},
        {{.moving = true, .move_speed = 2.1f, .swimming = true}, "ual1/Swim_Fwd", 0.75f},
        {{.move_speed = 0, .swimming = true}, "ual1/Swim_Idle", 1},
        {{.moving = true, .airborne = true, .move_speed = 2.8f}, "ual1/Walk", 1},  // ashore with a hop
        {{.airborne = true, .falling = true}, "ual1/Jump_Loop", 1},
        {stands, "ual1/Idle", 1},
    };
    // clang-format on
    for (const auto& c : cases) {
        // The walk clip runs at 1 for 2.8 m/s. By that measure 1 m/s would give 0.36 and 5 m/s
        // 1.79, but the clip is held between 0.85 and 1.35. A speed of 0 while moving plays at 1.
        // The rows follow one another on the same figure, so their order matters: the airborne row
        // has to come out of the water.
        go(0.1f, c.doing);
        EXPECT_EQ(now(), c.clip);
        EXPECT_FLOAT_EQ(clips().speed(), c.speed) << c.clip << c.doing.move_speed;
    }
}

TEST_F(Figures, aSprintBeginsWithAPushAndEndsWithABrake) {
    go(0.1f, walks);
    go(0.05f, sprints);
    EXPECT_EQ(now(), "ual1/Sprint_Enter");
    EXPECT_TRUE(figure->is_sprint_enter_locked());
    EXPECT_FALSE(figure->is_sprint_speed_ready());
    // After 0.15 s of sprint the lock is off and the speed is ready, though the change to the
    // Sprint clip is only checked 0.3 s later.
    go(0.1f, sprints);
    EXPECT_FALSE(figure->is_sprint_enter_locked());
    EXPECT_TRUE(figure->is_sprint_speed_ready());
    go(0.3f, sprints);
    EXPECT_EQ(now(), "ual1/Sprint");
    go(0.05f, walks);
    EXPECT_EQ(now(), "ual1/Sprint_Exit");
    go(0.3f, walks);
    EXPECT_EQ(now(), "ual1/Walk");

    // Given up during the push: no brake. Over an edge and down again: no new push.
    go(0.05f, sprints);
    // 0.02 s is a single frame (1.2 + 0.5, cut down to 1), so the clip has to change at once.
    go(0.02f, stands);
    EXPECT_EQ(now(), "ual1/Idle");
    go(0.5f, sprints);
    Locomotion leaps = sprints;
    leaps.airborne = true;
    figure->start_jump();
    go(0.3f, leaps);
    EXPECT_EQ(now(), "ual1/Jump_Start");
    // The speed stays ready in the air, so one frame after landing he is in Sprint again, not in
    // Sprint_Enter.
    EXPECT_TRUE(figure->is_sprint_speed_ready());
    go(0.02f, sprints);
    EXPECT_EQ(now(), "ual1/Sprint");
}

TEST_F(Figures, eachDeedLastsItsOwnTime) {
    auto* other = world->add<PlayerVisual>();
    // With true the deed goes on until clear_action(); the same deed without it is over on the
    // other figure within 2.1 s.
    EXPECT_GT(other->play_action("Farm_Watering", true), 1);
    const float length = figure->play_action("Attack");
    // The name of a deed is not that of its clip: Attack plays TreeChopping, and Harvest further
    // down plays PickUp_Kneeling.
    EXPECT_EQ(now(), "ual2/TreeChopping");
    go(length * 0.7f, walks);
    // In lengths of the clip: the second deed starts at 0.7, so the first would have ended at 1.0.
    // The next check is at 1.4, where the chopping must still go on; the second ends at 1.7, and
    // the last check at 1.8 finds the walk.
    figure->play_action("Attack");  // the first one's end must not cut it short
    go(length * 0.7f, walks);
    EXPECT_EQ(now(), "ual2/TreeChopping");
    go(length * 0.4f, walks);
    EXPECT_EQ(now(), "ual1/Walk");

    EXPECT_GT(figure->play_action("Farm_Watering"), 1);
    go(2.1f, stands);
    EXPECT_EQ(now(), "ual1/Idle");
    EXPECT_EQ(now(other), "ual2/Farm_Watering");  // whose can still pours
    other->clear_action();
    EXPECT_EQ(now(other), "ual1/Idle");
    EXPECT_EQ(figure->play_action("Harvest"), clips().length_of("ual2/PickUp_Kneeling"));
    // An unknown name returns 0 and leaves the clip that is playing as it is.
    EXPECT_EQ(figure->play_action("../../etc"), 0);
    EXPECT_EQ(now(), "ual2/PickUp_Kneeling");

    figure->set_anim_tick(0);  // out of sight: the deed ends all the same
    go(2, stands);
    figure->set_anim_tick(1);
    go(0.05f, walks);
    EXPECT_EQ(now(), "ual1/Walk");
}

TEST_F(Figures, sitsGetsUpAndDrives) {
    go(0.1f, stands);
    figure->start_sit();
    // Walking during the first 0.3 s does not break off the sitting down.
    go(0.3f, walks);
    EXPECT_EQ(now(), "ual1/Sitting_Enter");
    go(0.6f, stands);
    EXPECT_EQ(now(), "ual1/Sitting_Idle");
    EXPECT_FALSE(figure->wants_foot_ik());
    // A deed done on the seat falls back to Sitting_Idle, not to standing.
    EXPECT_GT(figure->play_action("Drink"), 0.5f);
    go(1.3f, stands);
    EXPECT_EQ(now(), "ual1/Sitting_Idle");
    figure->end_sit();
    go(0.3f, stands);
    EXPECT_EQ(now(), "ual1/Sitting_Exit");  // to its end ...
    go(0.6f, stands);
    EXPECT_EQ(now(), "ual1/Idle");
    // Driving counts as sitting, and end_sit() ends it just the same.
    figure->start_drive();
    EXPECT_TRUE(figure->is_sitting());
    figure->end_sit();
    go(0.05f, walks);
    EXPECT_EQ(now(), "ual1/Walk");  // ... unless it walks away
}

TEST_F(Figures, turnsTowardItsWayAndStaysThere) {
    go(1, walks);
    // Yaw 0 looks along +z, as reset_facing() below shows, so a way along +x is a quarter turn.
    EXPECT_NEAR(figure->world_yaw(), PI / 2, 0.02f);
    go(0.5f, stands);
    EXPECT_NEAR(figure->world_yaw(), PI / 2, 0.02f);
    figure->reset_facing({0, 0, 1});
    EXPECT_NEAR(figure->world_yaw(), 0, 0.001f);
    Locomotion leans = walks;
    leans.strafe_lean = 1;
    go(2, leans);
    // Column 1 of the matrix is the figure's own up. The arc cosine of its y is the tilt away from
    // upright, about 10.2 degrees at a lean of 1.
    const Vec3 up(figure->world_matrix()[1]);
    EXPECT_NEAR(degrees(std::acos(up.y)), 10.2f, 0.3f);
    EXPECT_GT(up.z, 0.1f);  // going +x, +z is on the right
    go(1, {.moving = true, .face_dir = {1, 0, 0}, .swimming = true, .dive_pitch = 1});
    // Column 2 is the way ahead, and its y is the sine of the pitch: a dive_pitch of 1 points 0.62
    // rad downward, about 35 degrees.
    EXPECT_NEAR(std::asin(figure->world_matrix()[2].y), -0.62f, 0.01f);
}

TEST_F(Figures, theHandHoldsWhatWasWantedLast) {
    figure->apply_tool(id("tool_axe"));
    tree.run_frame(0.3f);
    auto held = [&] {
        const auto* tool = figure->find<ModelInstance>("ToolAttach");
        return tool ? tool->model()->path : "";
    };
    EXPECT_EQ(held(), "assets/models/tools/axe_1.glb");
    figure->apply_tool(id("tool_hammer"));
    // The pickaxe is wanted only 0.05 s after the hammer, when that change may still be under way;
    // the last wish has to win.
    tree.run_frame(0.05f);
    figure->apply_tool(id("tool_pickaxe"));
    for (int i = 0; i < 30; ++i) tree.run_frame(STEP_S);
    EXPECT_EQ(held(), "assets/models/tools/pickaxe.glb");
    // No frame passes before the check: the other body must have the tool in its hand at once.
    figure->apply_character_gender(Gender::female);
    EXPECT_EQ(held(), "assets/models/tools/pickaxe.glb");
    // Swimming puts the tool away without forgetting it. It comes back ashore with no new
    // apply_tool().
    for (const bool swims : {true, false}) {
        figure->set_locomotion({.swimming = swims});
        for (int i = 0; i < 30; ++i) tree.run_frame(STEP_S);
        EXPECT_EQ(held(), swims ? "" : "assets/models/tools/pickaxe.glb");
    }
    figure->apply_tool(id("tool_axe"));
    // Takes back the axe before a single frame has passed, so the axe must not turn up afterwards
    // either.
    figure->apply_tool({});
    for (int i = 0; i < 30; ++i) tree.run_frame(STEP_S);
    EXPECT_EQ(held(), "");
    figure->apply_tool(Id::of("tool_shovel"));
    EXPECT_EQ(held(), "");
}

TEST_F(Figures, dressesAsItsBodyCan) {
    // The shoes are an id that gets refused, which leaves their slot empty. The hair colour below
    // is refused too, and brown takes its place.
    const EquippedGear gear{.helmet = id("helmet_cap"), .shirt = id("shirt_plaid"), .pants = id("pants_blue"), .shoes = Id::of("../boots")};
    figure->apply_gear(gear);
    figure->apply_appearance({.skin = id("deep"), .hair_id = id("long"), .hair_color = Id::of("transparent")});
    EXPECT_TRUE(shows("shirt_plaid") && shows("helmet_cap"));
    // Under a cap the long hair uses another model, the one whose name ends in _hat.
    EXPECT_TRUE(hair()->path.ends_with("hair_long_hat.glb"));
    EXPECT_EQ(figure->gear_loadout().shoes, Id{});
    EXPECT_EQ(figure->appearance().hair_color, id("brown"));

    figure->apply_character_gender(Gender::female);
    // This shirt does not show on the female body, while skin and hair style outlast the change.
    EXPECT_FALSE(shows("shirt_plaid"));
    EXPECT_TRUE(hair()->path.ends_with("Hair_Long.glb"));
    EXPECT_EQ(figure->appearance().skin, id("deep"));
    figure->apply_gear({.shirt = id("shirt_red"), .gloves = id("gloves_leather")});
    EXPECT_TRUE(shows("gloves_leather"));
    const auto* shirt = figure->find<ModelInstance>("shirt_red");
    // largest_part() points into parts, so the difference is the index that material() asks for.
    const auto cloth = static_cast<int>(shirt->model()->largest_part() - shirt->model()->parts.data());
    EXPECT_EQ(shirt->material(cloth).color, Color{});  // its tint alone is red
    figure->apply_character_gender(Gender::male);
    figure->apply_gear(gear);
    EXPECT_TRUE(shows("shirt_plaid"));
}

TEST_F(Figures, noTwoHaircutsLookTheSame) {
    for (Gender gender : {Gender::male, Gender::female}) {
        figure->apply_character_gender(gender);
        std::set<std::string> looks;
        for (Id style : {id("simple"), id("long"), id("buzzed"), id("wave")}) {
            figure->apply_appearance({.hair_id = style});
            const std::string& picture = figure->find<ModelInstance>("Hair")->material(0).texture;
            // Two haircuts may share a model as long as their textures differ. insert() reports
            // false when model and texture together have been seen before; the set starts empty
            // for each body.
            EXPECT_TRUE(looks.insert(hair()->path + picture).second) << style.text();
            if (picture.empty()) continue;
            const auto& places = hair()->parts[0].mesh->uvs;  // all in one corner, nothing of it would be seen
            // Compares u alone, so the hair has to spread over more than half of the picture's
            // width.
            const auto [low, high] = std::minmax_element(places.begin(), places.end(), [](Vec2 a, Vec2 b) { return a.x < b.x; });
            EXPECT_TRUE(places.size() && high->x - low->x > 0.5f) << style.text();
        }
    }
}

TEST_F(Figures, aDyeShowsOnTheClothesThatEverybodyHas) {
    // False as well when the mesh itself is not there, so Dyed need not exist while nothing is
    // dyed.
    const auto wears = [&](const char* mesh, const char* part) {
        const auto* body = figure->find<ModelInstance>(mesh);
        return body && body->part_shown(body->part(part));
    };
    figure->apply_gear({});
    EXPECT_TRUE(wears("Body", "hide_when_shirt_own"));
    figure->apply_appearance({.shirt_tint = id("green")});
    // The dye moves just the shirt from Body to Dyed; the trousers stay where they were. Shown on
    // both, the two would lie on top of each other.
    EXPECT_TRUE(wears("Dyed", "hide_when_shirt_own") && wears("Body", "hide_when_pants_own"));
    EXPECT_FALSE(wears("Body", "hide_when_shirt_own") || wears("Dyed", "hide_when_pants_own"));
    // A shirt of his own hides the common one on both meshes, although the tint is still set.
    figure->apply_gear({.shirt = id("shirt_plaid")});
    EXPECT_FALSE(wears("Body", "hide_when_shirt_own") || wears("Dyed", "hide_when_shirt_own"));
    figure->apply_gear({});
    figure->apply_appearance({.shirt_tint = id("none")});
    EXPECT_TRUE(wears("Body", "hide_when_shirt_own"));
    EXPECT_FALSE(wears("Dyed", "hide_when_shirt_own"));
}
