// The player on its feet: speeds, jumps and obstacles, by keys in a small world.
#include "engine/terrain/terrain_view.h"
#include "game/common/holds_keys.h"
#include "game/common/session_service.h"
#include "game/effects/footsteps.h"
#include "game/player/arrival.h"
#include "game/player/step_beside.h"
#include "session/connection.h"
#include "session/profile.h"
#include "tests/game_player/on_foot.h"

namespace {

// Each test starts at the origin on flat, hard ground with its top at y = 0, looking toward +z.
struct Walking : OnFoot {
    void SetUp() override {
        box({0, -1, 0}, {200, 2, 200});
        come({0, 0, 0});
    }
};

}  // namespace

// While the world is built under its loading screen he is nowhere: the server would keep a place deep below the town.
TEST_F(Walking, neitherFallsNorIsSeenBeforeThereIsGround) {
    player->free();
    // The ground that SetUp() made goes too, so the new player has nothing at all below him.
    tree.root().find<StaticBody>()->free();
    player = world->add<LocalPlayer>();
    run(1);
    PlayerPose pose;
    EXPECT_FALSE(player->player_pose(pose));
    EXPECT_EQ(at(), Vec3(0));
    box({0, -1, 0}, {200, 2, 200});
    // This call alone puts him into the world: the pose is there at once, with no frame in
    // between.
    player->ground_ready({{3, 0, 0}, from_yaw(0), Vec3(1)});
    EXPECT_TRUE(player->player_pose(pose));
    EXPECT_EQ(pose.position.x, 3);
}

TEST_F(Walking, walksAndRunsAtTheirSpeeds) {
    EXPECT_NEAR(at().y, 0, 0.02f);
    key(Key::w, true);
    // Time to get up to speed, left out of the measured second.
    run(0.5f);
    const Vec3 begin = at();
    const auto* steps = player->find<FootstepSfx>();
    const int steps_before = steps->steps();
    run(1);
    EXPECT_NEAR(glm::distance(at(), begin), 2.8f, 0.03f);
    EXPECT_NEAR(steps->steps() - steps_before, 3.5f, 0.6f);  // two a cycle of 0.57 s
    EXPECT_GT(at().z, begin.z);                              // ahead, as it was placed
    key(Key::left_shift, true);
    run(2);
    const Vec3 running = at();
    run(1);
    EXPECT_NEAR(glm::distance(at(), running), 7.3f, 0.05f);
    key(Key::w, false);
    run(1);
    EXPECT_NEAR(glm::length(player->velocity), 0, 0.01f);
}

TEST_F(Walking, jumpsOnceAndAsHighAsItShould) {
    key(Key::space, true);
    float highest = 0;
    int rises = 0;
    for (int i = 0; i < 90; ++i) {
        const float before = at().y;
        run(STEP_S);
        highest = std::max(highest, at().y);
        if (i == 20) {
            key(Key::space, false);
            key(Key::space, true);
        }  // in the air: forgotten before the landing
        // Counts only the frame in which he passes 0.1 m on the way up, so one jump is one rise
        // however long it lasts.
        rises += before < 0.1f && at().y >= 0.1f;
    }
    EXPECT_NEAR(highest, 1.2f, 0.08f);
    EXPECT_EQ(rises, 1);
    EXPECT_FALSE(player->is_jumping());
}

TEST_F(Walking, climbsWhatALegCanClimb) {
    // How high he can step depends on the surface as well: 0.7 m is too much when it is hard, but
    // not when it is soil.
    const struct {
        float height;
        Surface surface;
        bool climbs;
    } cases[] = {
        {0.4f, Surface::hard, true},
        {0.7f, Surface::hard, false},
        {0.7f, Surface::soil, true},
        {0.9f, Surface::soil, false},
    };
    for (const auto& c : cases) {
        auto* step = box({0, c.height / 2, 3}, {4, c.height, 2}, c.surface);
        // The step reaches from z = 2 to z = 4. In 0.95 s at 2.8 m/s he makes at most 2.66 m, to
        // about z = 3.2: far enough to be up on it, not far enough to be down again behind it.
        player->put_at({0, 0, 0.5f});
        key(Key::w, true);
        run(0.95f);
        EXPECT_EQ(at().y > c.height - 0.05f, c.climbs) << c.height << " at " << at().z;
        key(Key::w, false);
        // He has to stand still before the step is taken away, and to be back on the ground before
        // the next one comes.
        run(0.3f);
        step->free();
        run(0.5f);
    }
}

TEST_F(Walking, jumpsShortlyAfterAnEdgeAndShortlyBeforeTheGround) {
    // A block 4 m high whose edge is at z = 2.
    box({0, 2, 0}, {4, 4, 4});
    for (const float late_s : {0.05f, 0.3f}) {
        player->put_at({0, 4, 1});
        player->face({0, 0, 1});
        key(Key::w, true);
        while (player->on_floor() || at().z < 1.5f) run(STEP_S);
        // The loop above ends with his first frame in the air, so one step of the delay is already
        // spent.
        run(late_s - STEP_S);
        const float edge = at().y;
        key(Key::space, true);
        run(0.1f);
        // 0.05 s after the edge the jump still counts and he is higher than at the press; after
        // 0.3 s it does not, and he falls on.
        EXPECT_EQ(at().y > edge, late_s < 0.1f) << late_s;
        key(Key::space, false);
        key(Key::w, false);
        run(2.5f);
    }
}

TEST_F(Walking, aLongFallShakesAndHoldsTheFeet) {
    float fallen = 0;
    player->landed.connect([&](float height) { fallen = height; });
    player->put_at({0, 0, 0});
    // put_at() sets him on the ground first, then he is lifted off it without a jump; the fall
    // counts from here.
    player->set_position({0, 3, 0});
    run(0.6f);
    EXPECT_NEAR(fallen, 3, 0.3f);
    const Vec3 before = at();
    // The key stays down throughout: the feet are held at first, then let him go without a new
    // press.
    key(Key::w, true);
    run(0.1f);
    EXPECT_NEAR(glm::distance(at(), before), 0, 0.01f);
    run(1.5f);
    EXPECT_GT(glm::distance(at(), before), 1);
}

// Behind the cupboard there is room for him, and nearer, but no way out.
TEST_F(Walking, stepsBesideWhatAppearsToWhereHeCanWalkOn) {
    // Between this wall and the cupboard a gap 1 m deep is left, from z = -1.6 to -0.6, but at the
    // cupboard's sides there is only 0.1 m. The place to find is therefore in front, beyond z = 1.
    box({0, 1.5f, -1.7f}, {6, 3, 0.2f});
    for (const float side : {-1.3f, 1.3f}) box({side, 1.5f, 0}, {0.2f, 3, 6});
    const StaticBody* cupboard = box({0, 1, 0.1f}, {2.2f, 2, 1.4f});
    EXPECT_FALSE(has_room(*player, at()));
    // Moves the player itself, as the changed at() below shows.
    EXPECT_TRUE(step_beside(*player, at(), 2.5f, {cupboard}));
    EXPECT_GT(at().z, 1);
    EXPECT_TRUE(has_room(*player, at()));
}

// Where nothing would hold him any more: under the land, and beyond its end.
TEST_F(Walking, fromUnderTheLandHeComesBackToWhereHeStood) {
    for (const bool land : {false, true}) {
        if (land) {
            // Four flat tiles, two by two. Every height is 0, level with the top of the box.
            auto ground = std::make_shared<Terrain>();
            for (int i = 0; i < 4; ++i)
                ground->add({.x = 1 + i % 2,
                             .z = 1 + i / 2,
                             .heights = std::vector<float>(256 * 256),
                             .controls = std::vector<uint32_t>(256 * 256)});
            auto scene = std::make_unique<TerrainView>();
            scene->share(ground);
            tree.set_scene(std::move(scene));
        }
        player->put_at({3, 0, 5});
        // He must have stood here for a while first: this is the place he is to be brought back
        // to.
        run(0.3f);
        // The box reaches down to y = -2, so at -3 he is below it with nothing to land on.
        player->set_position({3, -3, 5});
        // With land above him he must be back within 1 s; without any it may take 3 s.
        run(land ? 1 : 3);
        EXPECT_LT(glm::distance(at(), Vec3(3, 0, 5)), 0.1f) << land << " at " << at().y;
        EXPECT_TRUE(player->on_floor());
    }
}

TEST_F(Walking, runsOutOfBreathAndHasItBack) {
    key(Key::w, true);
    key(Key::left_shift, true);
    run(1);
    player->set_driving(true);  // with the keys still held
    player->vitals().stamina = 50;
    run(2);
    // Driving gives breath back in spite of the held keys: 10 in 2 s, so 5 a second.
    EXPECT_NEAR(player->vitals().stamina, 60, 0.5f);
    player->set_driving(false);
    // Enough for the first half second of running, but not for one and a half.
    player->vitals().stamina = 12;
    run(0.5f);
    EXPECT_TRUE(player->is_sprinting());
    run(1);
    const Vec3 out_of_breath = at();
    run(1);  // the key held: no stumbling from run to run
    EXPECT_NEAR(glm::distance(at(), out_of_breath), 2.8f, 0.03f);
    // The held key starts a new run only after the breath has grown for a while, not at the first
    // bit of it.
    run(2.5f);
    EXPECT_TRUE(player->is_sprinting());
}

TEST_F(Walking, eatsOneMealAtATime) {
    GameNet& net = tree.add_service<SessionService>(GameNetOptions{})->net;
    net.profile.inventory = {{id("crop_apple"), 2}};
    Vitals& vitals = player->vitals();
    EXPECT_FALSE(vitals.try_eat()) << "nobody there to give it";
    net.connection.state = ConnectionState::authenticated;
    EXPECT_TRUE(vitals.try_eat());
    // There is a second apple, so it is the meal still going on that refuses this one.
    EXPECT_FALSE(vitals.try_eat());
    const Vec3 before = at();
    key(Key::w, true);
    run(0.5f);
    EXPECT_NEAR(glm::distance(at(), before), 0, 0.01f) << "stands still over it";
    // The meal is over by now, 3.5 s after it began, so only the car can be the reason for the
    // next refusal.
    run(3);
    player->set_driving(true);
    EXPECT_FALSE(vitals.try_eat(id("crop_apple"))) << "from the bag, too, one eats standing up";
    player->set_driving(false);
    EXPECT_TRUE(vitals.try_eat());
    run(3);
    net.profile.inventory.clear();
    EXPECT_FALSE(vitals.try_eat());
}

// Steps go by the view, so a view that followed them would lead in a circle.
TEST_F(Walking, theViewFollowsOnlyAWayAhead) {
    // Just the way obliquely ahead may turn the view; the others leave it within half a degree.
    // With w and d he goes at 45 degrees, and the lean others see is the sine of that, 0.707.
    const struct {
        std::vector<Key> keys;
        float least_turn, most_turn;  // degrees in four seconds
        float lean;                   // as others see it
    } cases[] = {{{Key::d}, 0, 0.5f, 0},
                 {{Key::a}, 0, 0.5f, 0},
                 {{Key::s, Key::d}, 0, 0.5f, 0},
                 {{Key::w}, 0, 0.5f, 0},
                 {{Key::w, Key::d}, 30, 100, 0.707f}};
    for (const auto& c : cases) {
        player->put_at({0, 0, 0});
        player->face({0, 0, 1});
        const float before = player->camera().yaw_deg();
        for (Key k : c.keys) key(k, true);
        run(4);
        PlayerPose pose;
        EXPECT_TRUE(player->player_pose(pose));
        const float turned = std::fabs(player->camera().yaw_deg() - before);
        EXPECT_GE(turned, c.least_turn) << static_cast<int>(c.keys[0]);
        EXPECT_LE(turned, c.most_turn) << static_cast<int>(c.keys[0]);
        EXPECT_NEAR(pose.strafe_lean, c.lean, 0.01f);
        for (Key k : c.keys) key(k, false);
        // Lets him come to a stop before the next case puts him back at the start.
        run(0.5f);
    }
}

// Stands for somebody building: while it is in the world under the name holds_keys, the view no
// longer turns after the player.
struct Builds : Node, HoldsKeys {
    bool holds_keys() const override { return true; }
};

// Who builds walks around his work and keeps it in sight.
TEST_F(Walking, theViewRestsWhileOneBuilds) {
    world->add<Builds>()->join(id("holds_keys"));
    player->face({0, 0, 1});
    const float before = player->camera().yaw_deg();
    for (Key k : {Key::w, Key::d}) key(k, true);
    run(4);
    // Shows that he really walked, or a resting view would prove nothing.
    EXPECT_GT(glm::length(at()), 5);
    EXPECT_NEAR(player->camera().yaw_deg(), before, 0.5f);
    // What he builds before his own eyes moves them nowhere, until he turns or walks on.
    for (Key k : {Key::w, Key::d}) key(k, false);
    // The view may still be moving after the walk, so its place is noted only once it has settled.
    run(3);
    const Vec3 eye = player->camera().position();
    // Half way between the eye and a point 1 m above his feet, so the wall cuts right through the
    // line of sight.
    box(lerp(eye, at() + Vec3(0, 1, 0), 0.5f), {3, 3, 0.3f});
    run(1);
    EXPECT_LT(glm::distance(player->camera().position(), eye), 0.01f);
    key(Key::s, true);
    run(0.3f);
    EXPECT_GT(glm::distance(player->camera().position(), eye), 0.5f);
}

TEST_F(Walking, theCameraStaysOnThisSideOfAWall) {
    player->face({0, 0, 1});
    // The face toward him is at z = -1.2 + 0.15 = -1.05, the bound that both checks use.
    box({0, 2, -1.2f}, {20, 4, 0.3f});
    run(0.5f);
    EXPECT_GT(player->camera().position().z, -1.05f);
    key(Key::d, true);
    Vec3 last = player->camera().position();
    for (int i = 0; i < 120; ++i) {
        run(STEP_S);
        const Vec3 now = player->camera().position();
        // 0.25 m a frame would be 15 m/s. The camera may slide along the wall with him, but not
        // jump.
        EXPECT_LT(glm::distance(now, last), 0.25f);
        EXPECT_GT(now.z, -1.05f);
        last = now;
    }
}

TEST_F(Walking, withAWallAtHisBackTheViewRisesOverThePlayer) {
    player->face({0, 0, 1});
    run(1);
    const auto head = [&] { return at() + Vec3(0, 1.6f, 0); };
    const auto eye = [&] { return player->camera().position(); };
    // Noted before the wall appears, for the view is to rise without turning.
    const Vec3 looks = player->camera().forward();
    // Its near face is at z = -0.45, which leaves the camera no room behind him, only above.
    box({0, 3, -0.6f}, {20, 6, 0.3f});
    run(2);
    EXPECT_TRUE(player->shown_at().visible());
    EXPECT_GT(eye().y, head().y + 1);
    EXPECT_GT(eye().z, -0.35f);
    EXPECT_LT(glm::distance(player->camera().forward(), looks), 0.01f);

    // The underside is at 2.3 m, so the eye has to stay below it. He is hidden meanwhile and must
    // be shown again once the roof is gone.
    auto* roof = box({0, 2.4f, 0}, {20, 0.2f, 6});  // no room there either: through his eyes
    run(1);
    EXPECT_FALSE(player->shown_at().visible());
    EXPECT_LT(eye().y, 2.2f);
    roof->free();
    run(1);
    EXPECT_TRUE(player->shown_at().visible());
}

// Neither wall reaches the view yet; he walks until one stands right behind him.
TEST_F(Walking, theCameraComesInBeforeAWallIsInTheWay) {
    player->face({0, 0, 1});
    // Each wall is 20 m wide and centred 13 m to the side, which leaves an opening from x = -3 to
    // x = 3.
    for (const float side : {-1.0f, 1.0f}) box({side * 13, 2, -1.5f}, {20, 4, 0.3f});
    run(2);
    Vec3 last = player->camera().position() - at();
    EXPECT_LT(last.z, -3);
    key(Key::d, true);
    // 2.5 s at walking pace are about 7 m, well past the end of the opening.
    for (int i = 0; i < 150; ++i) {
        run(STEP_S);
        // Measured from the player, so his own steps do not count as a movement of the camera.
        const Vec3 now = player->camera().position() - at();
        EXPECT_LT(glm::distance(now, last), 0.4f) << at().x;
        last = now;
    }
    EXPECT_GT(last.z, -1.5f);
}

TEST_F(Walking, neitherPostNorBarBringsTheCameraIn) {
    player->face({0, 0, 1});
    run(2);
    const float before = glm::distance(player->camera().position(), at());
    // Given as offset from the player and size: a post 0.2 m thick and a bar 0.24 m high. Both
    // stand in the line of sight, yet hide little.
    const std::pair<Vec3, Vec3> things[] = {{{0, 2, -1}, {0.2f, 4, 0.2f}}, {{0, 1.05f, -0.5f}, {4.8f, 0.24f, 0.16f}}};
    for (const auto& [place, size] : things) {
        auto* thing = box(at() + place, size);
        run(0.5f);
        EXPECT_NEAR(glm::distance(player->camera().position(), at()), before, 0.1f) << size.x;
        EXPECT_TRUE(player->shown_at().visible());
        thing->free();
        run(0.5f);
    }
}

TEST_F(Walking, theCameraPassesAPostOnlyWhereThereIsRoomBehindIt) {
    player->face({0, 0, 1});
    run(2);
    const Vec3 stands = player->camera().position();
    box({0, 2, -1}, {0.2f, 4, 0.2f});
    // Fills the very place where the camera stood. The post alone would let it stay there, so now
    // it has to move by more than a metre.
    box(stands, {0.5f, 4, 0.5f});
    run(2);
    EXPECT_GT(glm::distance(player->camera().position(), stands), 1);
}

TEST_F(Walking, theCameraLooksOverTheBenchRightBehindThePlayer) {
    player->face({0, 0, 1});
    run(2);
    const float before = glm::distance(player->camera().position(), at());
    // Its top is 1 m high and its near side 0.45 m behind him, low enough for the view to pass
    // over it.
    box(at() + Vec3(0, 0.5f, -0.75f), {1.8f, 1, 0.6f});
    run(2);
    EXPECT_NEAR(glm::distance(player->camera().position(), at()), before, 0.1f);
}

TEST_F(Walking, whatOneDigsAtDoesNotGiveWay) {
    auto* view = world->add<OrbitCamera>(player);
    run(1);
    view->set_dig_aim_mode(true);
    run(1);
    // The distance goes to a point 1 m above his feet. What opens for the view has to end before
    // him, so that the place where he digs stays whole.
    EXPECT_LT(view->open_m, glm::distance(view->position(), at() + Vec3(0, 1, 0)));
}

TEST_F(Walking, inARoomTheWallsDoNotGiveWay) {
    auto* view = world->add<OrbitCamera>(player);
    // The wall fills z = 1.4 to 1.6. A view beyond 1.6 has gone through it, one below 1.4 stays on
    // his side.
    world->add<StaticBody>(BodyLook{LAYER_TILE_FADES}, box_shape({20, 8, 0.2f}))->set_position({0, 4, 1.5f});
    run(1);
    EXPECT_GT(view->position().z, 1.6f);
    view->keep_in_room(true);
    run(1);
    EXPECT_LT(view->position().z, 1.4f);
    // Building outranks keep_in_room(), which is still on.
    world->add<Builds>()->join(id("holds_keys"));
    run(1);
    EXPECT_GT(view->position().z, 1.6f) << "but to who builds there";
}

TEST_F(Walking, inADoorwayTheViewLooksInBelowTheLintel) {
    player->face({0, 0, 1});
    run(2);
    const Vec3 before = player->camera().position();
    // The underside is 2.5 - 0.4 = 2.1 m above his feet, just 0.3 m over the point taken as his
    // head below. From its old height the view would look into the lintel.
    auto* lintel = world->add<StaticBody>(BodyLook{LAYER_TILE_FADES}, box_shape({3, 0.8f, 0.2f}));
    lintel->set_position(at() + Vec3(0, 2.5f, -0.6f));
    run(2);
    const Vec3 eye = player->camera().position(), head = at() + Vec3(0, 1.8f, 0);
    EXPECT_LT(eye.y, before.y - 0.2f);
    // Nothing of that layer may lie between the eye and the head.
    EXPECT_FALSE(PhysicsWorld::of(*player).ray(eye, head, {LAYER_TILE_FADES}));
    lintel->free();
    run(2);
    EXPECT_NEAR(player->camera().position().y, before.y, 0.05f);
}

TEST_F(Walking, theViewTurnsAwayFromADoorPostUntilThePlayerIsSeen) {
    player->face({1, 0, 0});
    run(2);
    // The inner ends are 0.65 m to either side of him, a doorway 1.3 m wide. He looks along the
    // wall, so one of its posts is right at his back.
    for (const float x : {-3.65f, 3.65f}) box(at() + Vec3(x, 1.5f, 0), {6, 3, 0.3f});
    box(at() + Vec3(0, 2.4f, 0), {2.4f, 0.5f, 0.3f});
    run(4);
    EXPECT_TRUE(player->shown_at().visible());
    // Coming in close would show him too; the distance makes sure that the view turned instead.
    EXPECT_GT(glm::distance(player->camera().position(), at()), 2);
}

// However close together they stand: they fade before it.
TEST_F(Walking, treesKeepTheFeetOutAndLetTheViewPass) {
    player->face({0, 0, 1});
    run(2);
    const float before = glm::distance(player->camera().position(), at());
    // The trunks are on the layer that fades, which the view ignores but his feet do not.
    for (const float x : {-0.6f, 0.4f})
        world->add<StaticBody>(BodyLook{LAYER_FADES}, cylinder_shape(0.45f, 2.6f))->set_position({x, 1.3f, -1.5f});
    run(0.5f);
    EXPECT_NEAR(glm::distance(player->camera().position(), at()), before, 0.1f);
    key(Key::s, true);
    run(2);
    // In 2 s of walking backwards he would be well past z = -1 if the trunks did not stop him.
    EXPECT_GT(at().z, -1);
}

TEST_F(Walking, theCameraComesToRest) {
    key(Key::w, true);
    key(Key::a, true);
    run(1.5f);
    key(Key::w, false);
    key(Key::a, false);
    // Walking obliquely has turned the view, and it is given 6 s to settle before its place is
    // noted.
    run(6);
    const Vec3 rests = player->camera().position(), looks = player->camera().forward();
    run(2);
    EXPECT_LT(glm::distance(player->camera().position(), rests), 0.002f);
    // A dot product of 0.99999 allows a turn of about a quarter of a degree.
    EXPECT_GT(glm::dot(player->camera().forward(), looks), 0.99999f);
}
