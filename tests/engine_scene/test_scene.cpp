/*
 * Tests the life of nodes, deferred calls, tasks, tweens, fixed steps and transforms in a scene
 * tree. Nodes and callbacks append short marks to one global string, and story() hands it over and
 * empties it, so a check sees just what happened since the last one. Time passes only when a test
 * calls run_frame(), mostly through frames(), which makes the order of marks repeatable.
 */
#include "engine/scene/node3d.h"
#include "engine/scene/scene_tree.h"

#include <gtest/gtest.h>

namespace {

std::string g_story;

// Marks are + for entering, ! for ready, the bare name for a frame and - for leaving.
struct Teller : Node {
    // Lower priorities get their frame first and equal ones go in tree order: with b at -1, the
    // nodes a, b, c write "bac".
    explicit Teller(std::string name, int priority = 0) : Node(std::move(name)) { run_frames(true, priority); }
    void enter() override { g_story += "+" + name(); }
    void ready() override { g_story += "!" + name(); }
    void frame(float) override { g_story += name(); }
    void leave_tree() override { g_story += "-" + name(); }

    // Each number is written before the sleep, so count(2) needs one more frame after its last
    // number before it ends.
    Task count(int to) {
        for (int i = 0; i < to; ++i) {
            g_story += std::to_string(i);
            co_await next_frame();
        }
    }
    Task both() {
        co_await count(2);
        g_story += "x";
        co_await seconds(0.1f);
        g_story += "y";
    }
    Task replace_me() {
        // Starting another task under the same name ends this one, so it does not wake from the
        // sleep below.
        start(id("t"), count(1));
        co_await next_frame();
        g_story += "never";
    }
};

std::string story() { return std::exchange(g_story, {}); }

struct SceneTest : testing::Test {
    SceneTree tree;
    // The string is global and outlives a test, so leftovers have to go.
    void SetUp() override { g_story.clear(); }
    void frames(int n = 1) {
        for (int i = 0; i < n; ++i) tree.run_frame(STEP_S);
    }
};

}  // namespace

TEST_F(SceneTest, lifeAndOrder) {
    auto a = std::make_unique<Teller>("a");
    a->add<Teller>("b", -1);
    a->add<Teller>("c");
    Node* node = tree.root().add_child(std::move(a));
    // Parents enter before their children but become ready after them.
    EXPECT_EQ(story(), "+a+b+c!b!c!a");
    frames();
    EXPECT_EQ(story(), "bac");
    node->child("b")->set_mode(NodeMode::off);
    node->child("c")->move_before(node->child("b"));
    frames();
    EXPECT_EQ(story(), "ac");
    auto out = node->take_out();
    // Leaving is entering backwards: after the move the order is a, c, b, so b goes first. Being
    // off does not spare it the call.
    EXPECT_EQ(story(), "-b-c-a");
    tree.root().add_child(std::move(out));
    EXPECT_EQ(story(), "+a+c+b");  // ready only once in a life
}

TEST_F(SceneTest, freeingGivesTheNameAwayAtOnce) {
    Node* root = &tree.root();
    Weak<Node> old = root->add<Node>("Panel");
    EXPECT_EQ(root->add<Node>("Panel")->name(), "Panel2");
    // The call is tied to the node and must be dropped with it, which the empty story at the end
    // proves.
    old->defer([] { g_story += "late"; });
    old->free();
    // free() gives up the name at once, but the object lives until the next frame has run.
    EXPECT_TRUE(old);
    Node* fresh = root->add<Node>("Panel");
    EXPECT_EQ(root->child("Panel"), fresh);
    frames();
    EXPECT_FALSE(old);
    EXPECT_EQ(story(), "");
}

TEST_F(SceneTest, whatWasFreedBeforeItWasAddedGoesWithTheOthers) {
    Node parent;
    auto child = std::make_unique<Node>();
    // Freed while it has no parent, the child must still be removed by free_children() later.
    child->free();
    parent.add_child(std::move(child));
    parent.free_children();
    EXPECT_FALSE(parent.first_child());
}

TEST_F(SceneTest, deferredCallsRunInOrderUntilNoneIsLeft) {
    tree.defer(nullptr, [&] {
        g_story += "1";
        // A call deferred by a running call goes behind those already waiting, yet still runs in
        // the same frame.
        tree.defer(nullptr, [] { g_story += "3"; });
    });
    tree.defer(nullptr, [] { g_story += "2"; });
    frames();
    EXPECT_EQ(story(), "123");
}

TEST_F(SceneTest, tasksSleepEndAndGiveWay) {
    Teller* t = tree.root().add<Teller>("");
    // Entering wrote "+!", which is thrown away. With an empty name, frames leave no marks, so
    // what follows comes from the tasks.
    story();
    t->start(id("t"), t->both());
    // A task runs up to its first sleep as soon as it is started, without a frame.
    EXPECT_EQ(story(), "0");
    frames(2);
    EXPECT_EQ(story(), "1x");
    t->set_mode(NodeMode::off);
    // Sleep does not run down while the node is off. Seven frames are enough for it below, so
    // twenty would have ended it here.
    frames(20);
    t->set_mode(NodeMode::inherit);
    EXPECT_EQ(story(), "");
    frames(7);
    EXPECT_EQ(story(), "y");
    EXPECT_FALSE(t->busy(id("t")));
    t->start(id("t"), t->replace_me());
    frames(3);
    EXPECT_EQ(story(), "0");

    // Also outside the tree a new one takes the place of those that sleep or have yet to begin.
    t->start(id("t"), t->count(9));
    auto outside = t->take_out();
    t->start(id("t"), t->both());
    t->start(id("t"), t->count(2));
    story();
    tree.root().add_child(std::move(outside));
    frames(3);
    // Only the last task started outside begins, and it waits for the node to enter. There is no
    // "!" because the node was ready before.
    EXPECT_EQ(story(), "+01");
    t->start(id("t"), t->count(9));
    t->free();
    frames(3);
    EXPECT_EQ(story(), "0-");
}

TEST_F(SceneTest, tweensEndExactly) {
    float value = 3;
    bool ended = false;
    Node* n = tree.root().add<Node>("n");
    n->tween()
        .to([&] { return value; }, [&](float v) { value = v; }, 10, 0.1f, Ease::back_out)
        .then()
        .call([&] { g_story += "then"; })
        .on_end([&] { ended = true; });
    frames(3);
    // back_out shoots past its goal on the way, so the value is held only to a lower bound here
    // and must be exactly 10 at the end.
    EXPECT_GT(value, 3);
    EXPECT_EQ(story(), "");
    frames(5);
    EXPECT_EQ(value, 10);
    EXPECT_EQ(story(), "then");
    EXPECT_TRUE(ended);
}

TEST_F(SceneTest, slowFramesNeverPileUpSteps) {
    tree.run_frame(1.0f);
    // A frame of a whole second makes four steps and drops the rest of the time, so the next frame
    // adds just one.
    EXPECT_EQ(tree.step_number(), 4u);
    tree.run_frame(STEP_S);
    EXPECT_EQ(tree.step_number(), 5u);
}

TEST_F(SceneTest, placesFollowTheirParents) {
    auto* world = tree.root().add<World3D>("w");
    auto* a = world->add<Node3D>("a");
    auto* b = a->add<Node3D>("b");
    b->set_position({0, 0, 1});
    a->set_yaw(PI / 2);
    // A quarter turn of the parent carries the child's offset from +z to +x. Moving the parent to
    // 5 then gives 5 + 1 = 6.
    EXPECT_NEAR(b->world_position().x, 1, 1e-5);
    a->set_position({5, 0, 0});
    EXPECT_NEAR(b->world_position().x, 6, 1e-5);
    a->set_position({NAN, 0, 0});
    // A position that is not a number is refused and the last good one stays.
    EXPECT_NEAR(b->world_position().x, 6, 1e-5);
    EXPECT_EQ(b->world(), world);
    a->set_visible(false);
    EXPECT_FALSE(b->shown());
    // The goal is in world coordinates: from (6, 0, 0) it lies straight along +z, whatever the
    // parent's turn.
    b->look_at({6, 0, 5});
    EXPECT_NEAR(transform_direction(b->world_matrix(), {0, 0, 1}).z, 1, 1e-4);
}

TEST_F(SceneTest, deferredCallsThatNeverEndLeaveTheFrameItsEnd) {
    int calls = 0, others = 0;
    // A lambda cannot name itself, so a static function does the posting again.
    struct Posting {
        static void again(SceneTree& tree, int& calls) {
            ++calls;
            tree.defer(nullptr, [&tree, &calls] { again(tree, calls); });
        }
    };
    Posting::again(tree, calls);
    frames();
    const int in_one = calls;
    EXPECT_GT(in_one, 1);
    tree.defer(nullptr, [&] { ++others; });
    frames();
    EXPECT_GT(calls, in_one) << "it goes on in the next frame";
    // The endless chain must not starve a call posted by someone else, nor make it run twice.
    EXPECT_EQ(others, 1);
}
