/*
 * Tests how a figure plays clips and what may change its pose afterwards: modifiers, attached
 * nodes, garments, limbs and feet. Most tests use an arm of three bones and two short clips made
 * in memory, so the place of the hand can be worked out by hand; one loads real people. A frame
 * first poses the figure from its clip, then tells its listeners, then runs the modifiers, and the
 * tests read the pose after that.
 */
#include "base/files.h"
#include "engine/animation/limb_modifiers.h"
#include "engine/scene/scene_tree.h"

#include <gtest/gtest.h>

namespace {

// An arm: shoulder, elbow and hand, each half a metre beyond the one before, along x.
std::shared_ptr<Model> arm(std::vector<std::string> names = {"Shoulder", "Elbow", "Hand"}) {
    auto model = std::make_shared<Model>();
    Skin skin;
    for (size_t i = 0; i < names.size(); ++i) {
        // Each bone hangs on the one before it, and the first has -1 for no parent.
        model->skeleton.bones.push_back({names[i], static_cast<int>(i) - 1, {{i ? 0.5f : 0.0f, 0, 0}}});
        skin.bones.push_back(static_cast<int>(i));
        // Undoes the bone's place at rest: the third bone rests at x = 1 and is moved back by 1.
        skin.to_bone.push_back(glm::translate(Mat4(1), {-0.5f * static_cast<float>(i), 0, 0}));
    }
    model->skins.push_back(skin);
    return model;
}

std::shared_ptr<const Clip> turning(std::string name, int bone, float degrees, float length) {
    auto clip = std::make_shared<Clip>();
    clip->name = std::move(name);
    clip->length = length;
    BoneTrack track;
    track.bone = bone;
    // Two keys only: no turn at the start, the full turn about z at the end. Halfway through a 90
    // degree clip the bone stands at 45.
    track.rotation_times = {0, length};
    track.rotations = {Quat(1, 0, 0, 0), from_angles({0, 0, radians(degrees)})};
    clip->tracks.push_back(track);
    return clip;
}

// Each test gets a fresh tree. Finished clips of all figures are written into the one text `told`,
// each with an exclamation mark, so that order and number can be checked together.
struct Animation : testing::Test {
    SceneTree tree;
    World3D* world = tree.root().add<World3D>();
    std::shared_ptr<Model> model = arm();
    std::shared_ptr<Model> clips = std::make_shared<Model>();
    std::string told;

    Animation() {
        // Bone 0 here is the elbow, which is bone 1 in the figure. Were tracks matched by number,
        // Bend would turn the shoulder. Wave turns only the hand bone, which leaves the hand's
        // place as it is.
        clips->skeleton = arm({"Elbow", "Hand", "Tail"})->skeleton;  // other bones in another order
        clips->clips = {turning("Bend", 0, 90, 1), turning("Wave", 1, 90, 0.5f)};
    }
    Rig* figure() {
        Rig* rig = world->add<Rig>(model);
        rig->clips().add_library("a", clips);
        rig->clips().finished.connect(rig, [this](const std::string& key) { told += key + "!"; });
        return rig;
    }
    void frames(int n) {
        for (int i = 0; i < n; ++i) tree.run_frame(0.1f);
    }
    static Vec3 hand(Rig* rig) { return rig->pose().global_position(2); }
};

}  // namespace

TEST_F(Animation, oneFiguresSingleRunNeverEndsAnothersLoop) {
    Rig *runs = figure(), *once = figure();
    EXPECT_TRUE(runs->clips().play("a/Bend", {ClipLoop::always}));
    EXPECT_TRUE(once->clips().play("a/Bend", {ClipLoop::once}));
    // An unknown clip is refused, and the one that is playing goes on undisturbed.
    EXPECT_FALSE(once->clips().play("a/Dance"));
    // 1.3 s with a clip of 1 s: the loop is at 0.3 in its second round, while the single run has
    // ended and told so once.
    frames(13);
    EXPECT_EQ(told, "a/Bend!");
    EXPECT_EQ(runs->clips().current(), "a/Bend");
    EXPECT_NEAR(runs->clips().position(), 0.3f, 1e-4f);
    EXPECT_EQ(once->clips().current(), "");
    EXPECT_EQ(once->clips().assigned(), "a/Bend");
    EXPECT_LT(glm::distance(hand(once), {0.5f, 0.5f, 0}), 1e-4f);  // it holds its last pose
}

TEST_F(Animation, whatAClipsEndStartsIsNotLost) {
    Rig* rig = figure();
    // Starts the next clip from within the signal that the last one ended. Were the ending tidied
    // up only after the signal, it would wipe out the new clip.
    rig->clips().finished.connect(rig, [rig](const std::string& key) {
        if (key == "a/Bend") rig->clips().play("a/Wave", {ClipLoop::once, 1, 0, 0});
    });
    // At double speed the clip of 1 s is over after five frames. The six frames after that are
    // enough for Wave with its 0.5 s.
    rig->clips().play("a/Bend", {ClipLoop::once, 2});
    frames(5);
    EXPECT_EQ(rig->clips().current(), "a/Wave");
    frames(6);
    EXPECT_EQ(told, "a/Bend!a/Wave!");
    EXPECT_LT(glm::distance(hand(rig), {1, 0, 0}), 1e-4f);  // the elbow is straight again
}

TEST_F(Animation, pausedFrozenAndSteppedByHand) {
    Rig* rig = figure();
    rig->clips().play("a/Bend", {ClipLoop::always});
    rig->clips().pause();
    rig->clips().jump_to(0.5f);
    // While paused, a jump moves only the clip's position, so the pose is asked for by hand. At 45
    // degrees the hand is 0.5 * sin 45 = 0.35 up.
    rig->pose_now();
    const Vec3 halfway = hand(rig);
    EXPECT_GT(halfway.y, 0.3f);
    frames(3);
    EXPECT_EQ(hand(rig), halfway);
    EXPECT_EQ(rig->clips().current(), "");
    rig->clips().resume();
    // With either rate the frames no longer move the clip. At 3 the clip moves through advance(),
    // and at 1 it is the other way round: frames count and advance() does nothing.
    for (const int rate : {0, 3}) {
        rig->set_rate(rate);
        frames(3);
        EXPECT_NEAR(rig->clips().position(), 0.5f, 1e-4f);
    }
    rig->advance(0.05f);
    EXPECT_NEAR(rig->clips().position(), 0.55f, 1e-4f);
    rig->set_rate(1);
    rig->advance(0.05f);
    EXPECT_NEAR(rig->clips().position(), 0.55f, 1e-4f);
    // A hidden figure's clip runs on, from 0.55 to 0.65. Shown again, it is at 0.75, and 0.75 * 90
    // gives the 67.5 degrees below.
    rig->set_visible(false);
    frames(1);
    EXPECT_NEAR(rig->clips().position(), 0.65f, 1e-4f);
    rig->set_visible(true);
    frames(1);
    EXPECT_NEAR(std::atan2(hand(rig).y, hand(rig).x - 0.5f), radians(67.5f), 0.02f);
}

TEST_F(Animation, aBlendDelaysNothing) {
    Rig* rig = figure();
    rig->clips().play("a/Bend", {ClipLoop::once});
    frames(11);
    rig->clips().play("a/Wave", {.loop = ClipLoop::once, .blend_s = 0.15f});
    EXPECT_EQ(rig->clips().current(), "a/Wave");
    // A fifth of the blend is done, so the arm is still mostly bent, although Wave is already the
    // current clip. Two frames later the blend is over and the elbow straight.
    tree.run_frame(0.03f);
    EXPECT_GT(hand(rig).y, 0.4f);
    frames(2);
    EXPECT_LT(std::fabs(hand(rig).y), 0.01f);
}

TEST_F(Animation, modifiersRunInOrderAfterTheClipAndAttachmentsFollow) {
    struct Add : PoseModifier {
        float more;
        explicit Add(float m) : more(m) {}
        void modify(Pose& pose, float) override {
            const Vec3 p = pose.local(0).position;
            // Doubling before adding makes the order visible: with the two modifiers swapped the
            // result would be (1 * 2 + 10) * 2 + 1 = 25 and not 16.
            pose.set_local_position(0, Vec3(p.x * 2 + more, p.y, p.z));
        }
    };
    Rig* rig = figure();
    rig->set_position({0, 0, 7});
    Node3D* hoe = rig->attach("Hand")->add<Node3D>("hoe");
    EXPECT_EQ(rig->attach("Tail"), nullptr);
    // Runs before the modifiers and gives them the same start in each frame. Without it the
    // shoulder would rest at 0.
    rig->posed.connect(rig, [rig](float) { rig->pose().set_local_position(0, {1, 0, 0}); });
    rig->add_modifier<Add>(1);
    Add* last = rig->add_modifier<Add>(10);
    rig->clips().play("a/Bend");
    frames(2);
    EXPECT_NEAR(rig->pose().global_position(0).x, 16, 1e-4f);  // (1 * 2 + 1) * 2 + 10, from anew each frame
    EXPECT_LT(glm::distance(hoe->world_position(), rig->to_world(hand(rig))), 1e-4f);
    rig->remove_modifier(last);
    frames(1);
    EXPECT_NEAR(rig->pose().global_position(0).x, 3, 1e-4f);
}

TEST_F(Animation, garmentsBendWithBonesOfTheSameName) {
    Rig* rig = figure();
    const auto glove = arm({"Hand", "Button"}), hat = arm({"Hat"});
    std::vector<Mat4> bones;
    Node3D* mesh = rig->add<Node3D>();
    // No bone of the hat is known to the figure, so there is nothing to bend it with.
    EXPECT_FALSE(rig->bend(mesh, *hat, 0, [](std::span<const Mat4>) {}));
    EXPECT_TRUE(rig->bend(mesh, *glove, 0, [&](std::span<const Mat4> m) { bones.assign(m.begin(), m.end()); }));
    rig->clips().play("a/Bend", {ClipLoop::once});
    frames(11);
    ASSERT_EQ(bones.size(), 2u);
    // The glove's first bone follows the figure's hand, which the bent elbow has brought to 0.5,
    // 0.5. The button rests half a metre beyond it, and the same turn puts it above the hand, at
    // 0.5, 1.
    EXPECT_LT(glm::distance(transform_point(bones[0], {0, 0, 0}), {0.5f, 0.5f, 0}), 1e-4f);
    EXPECT_LT(glm::distance(transform_point(bones[1], {0.5f, 0, 0}), {0.5f, 1, 0}), 1e-4f);  // the unknown one goes with the hand
    // Nothing is worked out for a hidden garment, even though another clip now changes the pose.
    // Shown again, it gets its bones with the next frame.
    mesh->set_visible(false);
    bones.clear();
    rig->clips().play("a/Wave", {ClipLoop::always});
    frames(1);
    EXPECT_TRUE(bones.empty());
    mesh->set_visible(true);
    frames(1);
    EXPECT_FALSE(bones.empty());
    // Frames after the garment is gone must get by without it.
    mesh->free();
    frames(2);
}

TEST_F(Animation, handsStayAtRest) {
    Rig* rig = figure();
    // The beginning of a bone's name is enough: this holds the elbow, so Bend leaves the arm
    // straight.
    rig->keep_at_rest({"Elb"});
    rig->clips().play("a/Bend", {ClipLoop::once});
    frames(11);
    EXPECT_LT(glm::distance(hand(rig), {1, 0, 0}), 1e-5f);
}

TEST_F(Animation, turningABoneTurnsWhatHangsOnIt) {
    Rig* rig = figure();
    Pose& pose = rig->pose();
    // The shoulder's turn lifts the elbow to 0, 0.5. The elbow is then set straight in the
    // figure's space, not relative to the shoulder, so the hand lies half a metre to its side.
    pose.set_global_rotation(0, from_angles({0, 0, PI / 2}));
    pose.set_global_rotation(1, Quat(1, 0, 0, 0));
    EXPECT_LT(glm::distance(hand(rig), {0.5f, 0.5f, 0}), 1e-5f);
    EXPECT_NEAR(rig->units_per_cm(), 0.01f, 1e-6f);
}

// The people of the game with their clips: they stand on their feet and swing their legs.
TEST_F(Animation, peopleWalk) {
    auto load = [](const char* path) { return read_glb(read_file(data_path(path)).value_or(""), path).model; };
    const auto steps = load("assets/animations/velmora/ual1/UAL1.glb");
    for (const char* body :
         {"assets/models/player/human_male_1.glb", "assets/models/player/velmora_base/bodies/Superhero_Female_FullBody_3.glb"}) {
        SCOPED_TRACE(body);
        const auto person = load(body);
        ASSERT_TRUE(person && steps);
        Rig* rig = world->add<Rig>(person);
        rig->clips().add_library("ual1", steps);
        ASSERT_TRUE(rig->clips().play("ual1/Walk", {ClipLoop::always}));
        const int foot = rig->pose().find("LeftFoot"), head = rig->pose().find("Head");
        // Gathers the path of the foot over 0.8 s. The foot must swing more than 25 cm forwards
        // and back, and stay above the ground but below half a metre.
        Box3 way;
        for (int i = 0; i < 20; ++i) {
            tree.run_frame(0.04f);
            way.add(rig->pose().global_position(foot));
            EXPECT_NEAR(rig->pose().global_position(head).y, 1.45f, 0.15f);
        }
        EXPECT_GT(way.size().z, 0.25f);
        EXPECT_GT(way.low.y, 0);
        EXPECT_LT(way.high.y, 0.5f);
    }
}

TEST_F(Animation, limbsReachTheirTargets) {
    Rig* rig = world->add<Rig>(model);
    rig->set_transform({{10, 0, 5}, from_yaw(1), Vec3(2)});  // the arm is 2 m long now
    auto* ik = rig->add_modifier<TwoBoneIk>(*rig);
    EXPECT_EQ(ik->add_limb("Shoulder", "Elbow", "Tail"), -1);
    ASSERT_EQ(ik->add_limb("Shoulder", "Elbow", "Hand"), 0);
    const Vec3 shoulder = rig->to_world({0, 0, 0});
    auto hand_now = [&] {
        // No clip plays here that would pose the arm anew, so each solution would otherwise start
        // from the one before.
        rig->pose().reset();
        frames(1);
        return rig->to_world(hand(rig));
    };
    ik->limb(0).has_pole = true;
    ik->limb(0).pole = shoulder + Vec3(0, 3, 0);
    // About 1.04, 1.12 and 0.22 m away, all within reach of the 2 m arm, so the hand has to arrive
    // exactly. The hand keeps its own direction whatever the arm does.
    for (const Vec3& way : {Vec3(1, 0, 0.3f), Vec3(-0.5f, 0, 1), Vec3(0.1f, 0, -0.2f)}) {
        ik->limb(0).target = shoulder + way;
        EXPECT_LT(glm::distance(hand_now(), shoulder + way), 0.001f);
        EXPECT_GT(rig->to_world(rig->pose().global_position(1)).y, 0.5f);  // the elbow points up
        EXPECT_LT(glm::distance(rig->pose().global_rotation(2) * Vec3(1, 0, 0), {1, 0, 0}), 0.001f);
    }
    ik->limb(0).target = shoulder + Vec3(0, 0, 9);
    EXPECT_LT(glm::distance(hand_now(), shoulder + Vec3(0, 0, 2)), 0.03f);  // as far as it goes
    // Without influence the arm lies as it does at rest, although the target is still set.
    ik->influence = 0;
    EXPECT_LT(glm::distance(hand_now(), rig->to_world({1, 0, 0})), 0.001f);
}

TEST_F(Animation, solesMeetTheGround) {
    Rig* rig = world->add<Rig>(model);
    rig->set_yaw(PI / 2);
    // The second foot has no bone, and the modifier must put up with that.
    auto* align = rig->add_modifier<FootAlign>(*rig, std::vector<int>{2, -1});
    const Vec3 slope = glm::normalize(Vec3(0.3f, 1, 0.1f));
    auto sole = [&] {  // as animated it looks along the figure's z, which is the world's x
        rig->pose().reset();
        frames(1);
        return from_yaw(PI / 2) * rig->pose().global_rotation(2) * Vec3(0, 0, 1);
    };
    EXPECT_LT(glm::distance(sole(), {1, 0, 0}), 0.001f);
    // Fully flattened, the foot's z axis points along the normal of the ground, which is straight
    // up as long as none was given.
    align->set_flatten(0, 1);
    EXPECT_LT(glm::distance(sole(), {0, 1, 0}), 0.001f);
    align->set_normal(0, slope);
    // There is no foot 5. The call must change nothing, and the next check shows that foot 0 keeps
    // its slope.
    align->set_normal(5, Vec3(1, 0, 0));
    EXPECT_LT(glm::distance(sole(), slope), 0.001f);
    align->set_flatten(0, 0);
    EXPECT_NEAR(glm::dot(sole(), slope), 0, 0.05f);  // tilted as a whole, it still looks along the ground
    // A normal of zero length means no ground, so the foot looks again as it was animated.
    align->set_normal(0, Vec3(0));
    EXPECT_LT(glm::distance(sole(), {1, 0, 0}), 0.001f);
}
