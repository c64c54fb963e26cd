/*
 * Puts an animated figure on a physical walking body and checks where its feet come to rest on
 * flat ground, boxes, slopes and a ledge. The go() of the fixture drives everything: each step
 * sets the velocity, slides the body and only then runs a frame of the tree, so the feet are
 * fitted to the place the body has reached. The tests then read bones in world space and compare
 * heights, tilt and the strength of the correction. The body falls onto what is below it, so
 * things are built first and the figure is let down afterwards.
 */
#include "base/files.h"
#include "engine/footing/foot_ik.h"
#include "engine/physics/walking_body.h"
#include "engine/scene/scene_tree.h"

#include <gtest/gtest.h>

namespace {

constexpr float ANKLE = 0.12f;  // above the sole of the game's people

// A person reduced to what the feet ask of it. It says it is not moving even while the body walks,
// so a test of walking has to show its effect by other means than this answer.
struct Figure : Node3D, HasFeet {
    bool allowed = true;
    bool wants_foot_ik() const override { return allowed; }
    bool moving() const override { return false; }
};

struct Standing : testing::Test {
    SceneTree tree;
    World3D* world = tree.root().add<World3D>();
    WalkingBody* body = world->add<WalkingBody>(0.4f, 1.8f);
    Figure* figure = body->add<Figure>();
    Rig* rig = nullptr;
    FootIk* feet = figure->add<FootIk>();

    Standing() {
        // Static, so the model and the clips are read once and shared by all tests of the run.
        static const auto man = read("assets/models/player/human_male_1.glb"), clips = read("assets/animations/velmora/ual1/UAL1.glb");
        rig = figure->add<Rig>(man);
        rig->clips().add_library("ual1", clips);
        rig->clips().play("ual1/Idle", {ClipLoop::always});
        feet->bind(rig);
        feet->set_enabled(true);
        // One unit thick with its middle at -0.5, which puts the ground at height 0.
        box({0, -0.5f, 0}, {60, 1, 60});
    }
    static ModelPtr read(const char* path) { return read_glb(read_file(data_path(path)).value_or(""), path).model; }
    StaticBody* box(const Vec3& center, const Vec3& size, const Vec3& degrees = Vec3(0)) {
        auto* made = world->add<StaticBody>(BodyLook{}, box_shape(size));
        made->set_transform({center, from_angles(degrees * (PI / 180)), Vec3(1)});
        return made;
    }
    void go(float seconds, const Vec3& velocity = Vec3(0)) {
        // Sixty steps to the second; the added half rounds, so that 40 / 60 s gives 40 steps even
        // if the float falls a little short.
        for (int i = 0; i < static_cast<int>(seconds * 60 + 0.5f); ++i) {
            // On the floor the fall starts again from 0. In the air each step adds 0.43, about 26
            // units per second squared at sixty steps.
            body->velocity = velocity + Vec3(0, body->on_floor() ? 0 : body->velocity.y - 0.43f, 0);
            body->slide();
            tree.run_frame(STEP_S);
            // Keeps the greatest offset of either foot over the whole time, since a short jerk
            // would be gone by the end. Tests set it back to 0 before a new stretch.
            for (int f = 0; f < 2; ++f) most_offset = std::max(most_offset, std::fabs(feet->foot(f).offset));
        }
    }
    // Stands at a place until all has come to rest.
    void stand(const Vec3& place, float yaw_degrees = 0) {
        // Places lie a little above the ground, and the body falls the rest of the way within the
        // two seconds.
        body->set_position(place);
        figure->set_yaw(radians(yaw_degrees));
        go(2);
    }
    Vec3 place(int bone) { return rig->to_world(rig->pose().global_position(bone)); }
    // Reckons straight down from the ankle, so it is exact for a level foot and a little off for a
    // tilted one.
    float sole(int foot) { return place(feet->foot(foot).foot).y - ANKLE; }
    float lean(int foot) {  // of the foot, in degrees from upright
        // The foot bone of this rig has its z axis pointing up when the sole is level.
        const Vec3 up = Mat3(rig->world_matrix()) * (rig->pose().global_rotation(feet->foot(foot).foot) * Vec3(0, 0, 1));
        // Rounding can push the value just past 1, for which acos would give no number.
        return degrees(std::acos(clamp(glm::normalize(up).y, -1.0f, 1.0f)));
    }
    float most_offset = 0;
};

}  // namespace

TEST_F(Standing, flatGroundChangesNothing) {
    go(40 / 60.0f);
    EXPECT_GT(feet->influence(), 0.5f);
    go(2);
    // The same bones are read with the correction and, after it is switched off, without it. No
    // frame runs in between, so the clip stands at the same moment and any difference comes from
    // the correction.
    const Vec3 with[] = {place(feet->foot(0).foot), place(feet->foot(1).foot), place(feet->foot(0).lower), place(feet->foot(1).lower)};
    EXPECT_LT(lean(0), 2);
    feet->set_enabled(false);
    const Vec3 without[] = {place(feet->foot(0).foot), place(feet->foot(1).foot), place(feet->foot(0).lower), place(feet->foot(1).lower)};
    // The first two are feet and may differ by 0.005, the last two are the bones above them and
    // may differ by 0.025.
    for (int i = 0; i < 4; ++i) EXPECT_LT(glm::distance(with[i], without[i]), i < 2 ? 0.005f : 0.025f) << i;
    feet->set_enabled(true);
    most_offset = 0;
    rig->clips().play("ual1/Walk", {ClipLoop::always});
    go(2, {0, 0, 2.8f});
    EXPECT_GT(feet->influence(), 0.5f);
    EXPECT_LT(most_offset, 0.012f);
    rig->clips().play("ual1/Sprint", {ClipLoop::always});
    // At a sprint the correction has to withdraw, while at the walk above it stays more than half
    // in force; in neither may the feet be shifted noticeably on flat ground.
    go(2, {0, 0, 7.3f});
    EXPECT_LT(feet->influence(), 0.2f);
    EXPECT_LT(most_offset, 0.012f);
}

// The tops follow from middle plus half the height: 0.14 + 0.14 = 0.28 for the box, 0.09 + 0.09 =
// 0.18 for the curbs. The slab begins at z = 1.05 - 0.5 = 0.55, ahead of the feet, and so must
// lift neither of them.
TEST_F(Standing, onThingsOfManyHeights) {
    // clang-format off
    const struct { const char* what; Vec3 center, size; float yaw, left_sole, right_sole; } cases[] = {
        {"a box under the left foot", {0.35f, 0.14f, 0}, {0.5f, 0.28f, 1}, 0, 0.28f, 0},
        {"a thin tile under the left foot", {0.5f, 0.019f, 0}, {0.9f, 0.038f, 1}, 0, 0.038f, 0},
        {"a slab ahead", {0, 0.04f, 1.05f}, {2, 0.08f, 1}, 0, 0, 0},
        {"a curb, along it", {0, 0.09f, 0}, {0.5f, 0.18f, 4}, 0, 0.18f, 0.18f},
        {"a curb, across it", {0, 0.09f, 0}, {4, 0.18f, 0.5f}, 0, 0.18f, 0.18f},
    };
    // clang-format on
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        StaticBody* thing = box(c.center, c.size);
        stand({0, 0.5f, 0}, c.yaw);
        EXPECT_NEAR(sole(0), c.left_sole, 0.03f);
        EXPECT_NEAR(sole(1), c.right_sole, 0.03f);
        EXPECT_LT(lean(0), 12);
        EXPECT_LT(lean(1), 12);
        // Removed before the next case, which would otherwise stand on both.
        thing->free();
    }
}

TEST_F(Standing, solesLieOnSlopes) {
    // Slope, then the least and the greatest tilt of the foot. Up to 30 degrees the sole follows
    // the ground; at 45 it stays between 30 and 36, as an ankle bends only so far.
    for (const auto& [slope, least, most] : {std::array<float, 3>{15, 12, 18}, {30, 28, 33}, {45, 30, 36}}) {
        SCOPED_TRACE(slope);
        StaticBody* ramp = box({0, 1, 0}, {8, 0.2f, 8}, {slope, 0, 0});
        // Turned by 30 degrees, so the feet meet the slope at an angle and not straight on.
        stand({0, 1.6f, 0}, 30);
        for (int i = 0; i < 2; ++i) {
            EXPECT_GT(lean(i), least);
            EXPECT_LT(lean(i), most);
        }
        ramp->free();
    }
}

// One foot over a drop: it hangs, and the weight goes to the other.
TEST_F(Standing, atALedge) {
    // Its edge is at -5.02 + 5 = -0.02 and its top at 3, so the middle of the body is just beyond
    // the edge and one foot has nothing below it.
    box({-5.02f, 1.5f, 0}, {10, 3, 10});
    stand({0, 3.1f, 0});
    // The ground ends just left of x = 0, so the foot with positive x is the one over the drop.
    const int over = place(feet->foot(0).foot).x > 0 ? 0 : 1;
    EXPECT_GT(lean(over), 12);
    EXPECT_LT(lean(1 - over), 12);
    // The hips move towards negative x, where the ground is.
    EXPECT_LT(feet->pelvis_side().x, -0.02f);
    EXPECT_NEAR(sole(1 - over), 3, 0.03f);
}

TEST_F(Standing, notWhenItMayNotAndNotAfterItsModel) {
    go(1);
    figure->allowed = false;
    go(2);
    EXPECT_LT(feet->influence(), 0.01f);
    // The feet still refer to this rig when it goes. The steps that follow have no check of their
    // own: getting through them is the test, and so it is for the model without bones.
    rig->free();
    go(0.1f);
    feet->bind(figure->add<Rig>(std::make_shared<Model>()));  // without legs
    feet->set_enabled(true);
    go(0.1f);
}
