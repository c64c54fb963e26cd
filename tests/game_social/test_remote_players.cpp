/*
 * Tests how other players are shown, from the records the session holds to the figures in the
 * world. A test changes a record, tells it as a patch and runs frames; the avatars then glide,
 * walk, climb, sit or step aside by themselves. Where records are removed by hand, the change has
 * to be announced with user 0, or the figures would not learn of it. The camera matters too, since
 * distance and sight decide how much work a figure gets and whether it gives way to the view.
 */
#include "engine/render/camera3d.h"
#include "engine/render/draw_world.h"
#include "engine/render/plan.h"
#include "engine/render/signs.h"
#include "engine/scene/scene_tree.h"
#include "game/common/bench_seat.h"
#include "game/common/ladder_zone.h"
#include "game/common/session_service.h"
#include "game/social/avatar.h"
#include "game/social/remote_players.h"
#include "session/players.h"

#include <gtest/gtest.h>

#include <optional>

namespace {

struct Street : testing::Test {
    SceneTree tree;
    // The members are set up from top to bottom: the session exists before the world, and the
    // world before what is put into it.
    GameNet& net = tree.add_service<SessionService>(GameNetOptions{})->net;
    World3D* world = tree.root().add<World3D>();
    RemotePlayers* all = world->add<RemotePlayers>();
    Camera3D* camera = world->add<Camera3D>();

    Street() {
        camera->set_position({0, 2, -5});
        camera->look_at({0, 1, 0});
        camera->make_current();
    }
    RemotePlayer person(int64_t user_id, const Vec3& place) {
        RemotePlayer p;
        p.user_id = user_id;
        p.username = "Ana";
        p.x = place.x, p.y = place.y, p.z = place.z;
        return p;
    }
    void tell(const RemotePlayer& player) {
        auto news = Patch<RemotePlayer>::whole(player);
        net.players.patch(news);
    }
    void go(float seconds) {
        // The half rounds to the nearest whole frame, because the product may come out just below
        // it. 0.05 s are 3 frames, and STEP_S is exactly one.
        for (int i = 0; i < static_cast<int>(seconds * 60 + 0.5f); ++i) tree.run_frame(STEP_S);
    }
    // Works only after frames have run since the first news, for before that there is no avatar to
    // ask.
    std::string clip(int64_t user_id) { return all->avatar(user_id)->visual().rig()->clips().current(); }
};

}  // namespace

TEST_F(Street, aPlayerWalksEvenlyBetweenTheTold) {
    RemotePlayer ana = person(7, {30, 0, 0});
    tell(ana);
    go(0.05f);
    EXPECT_EQ(all->avatar(7)->position(), Vec3(30, 0, 0));  // too far off to glide there
    ana.x = 0;
    tell(ana);
    go(0.5f);
    float slowest = 100, fastest = 0;
    for (int beat = 0; beat < 12; ++beat) {
        // 2.8 m/s for 0.18 s is about 0.5 m per piece of news. The 11 frames between two of them
        // last a little longer, 0.183 s, so the news are not quite in step with the frames.
        ana.z += 2.8f * 0.18f;
        tell(ana);
        for (int i = 0; i < 11; ++i) {
            const float before = all->avatar(7)->position().z;
            go(STEP_S);
            // The first three beats are for getting under way. Evenness is measured from the
            // fourth on.
            if (beat < 3) continue;
            slowest = std::min(slowest, (all->avatar(7)->position().z - before) * 60);
            fastest = std::max(fastest, (all->avatar(7)->position().z - before) * 60);
            EXPECT_EQ(clip(7), "ual1/Walk");
        }
    }
    EXPECT_GT(slowest, 2.2f);
    EXPECT_LT(fastest, 3.4f);
    EXPECT_NEAR(all->avatar(7)->visual().world_yaw(), 0, 0.05f);
    go(1);
    EXPECT_EQ(clip(7), "ual1/Idle");
    // Once no more news come he stands on the last told place and has not run past it.
    EXPECT_NEAR(all->avatar(7)->position().z, ana.z, 0.001f);

    net.players.remote_players.clear();
    net.players.remote_player_changed(0);
    go(0.05f);
    EXPECT_EQ(all->avatar_count(), 0);
}

TEST_F(Street, showsLooksDeedsAndNames) {
    RemotePlayer ana = person(7, {0, 0, 0});
    ana.username = "Ana\n[b]Luz[/b]";
    ana.character_gender = Gender::female;
    ana.equipped_gear = {.shirt = id("shirt_basic"), .tool = id("tool_axe")};
    tell(ana);
    go(0.1f);
    Avatar* avatar = all->avatar(7);
    // The line break becomes a blank, so the name stays on one line, and the markup is shown as
    // typed instead of taking effect.
    EXPECT_EQ(avatar->child<Label3D>("NameTag")->text().str(), "Ana [b]Luz[/b]");
    EXPECT_TRUE(avatar->find<Node3D>("shirt_basic")->shown());
    EXPECT_TRUE(avatar->find("ToolAttach"));

    ana.action_clip = "TreeChopping";
    // The number marks a deed as new. Without another number the same clip in the record does not
    // start again.
    ana.action_seq = 3;
    tell(ana);
    go(0.3f);
    EXPECT_EQ(clip(7), "ual2/TreeChopping");
    go(1.2f);
    EXPECT_TRUE(avatar->child("HammerSfx3D"));  // its blow was heard
    ana.talking = true;                         // the same deed, told again, is not done again
    tell(ana);
    go(0.1f);
    EXPECT_EQ(clip(7), "ual1/Idle");

    ana.in_vehicle = true;
    tell(ana);
    go(0.1f);
    // Only the figure is hidden; the avatar itself stays, with the name on it.
    EXPECT_FALSE(avatar->visual().shown());
    EXPECT_TRUE(avatar->child<Label3D>("NameTag")->shown()) << "one reads who drives, and what he says";
    ana.creator_sing = "play";
    ana.in_vehicle = false;
    tell(ana);
    go(0.1f);
    EXPECT_EQ(clip(7), "ual1/Dance");
}

// Nothing in the records says that someone climbs.
TEST_F(Street, whoRisesOnALadderClimbs) {
    world->add<LadderZone>(Vec3(1, 5, 0.6f), 4.7f)->set_position({0, 2.5f, 0});
    RemotePlayer ana = person(7, {0, 0.1f, 0});
    tell(ana);
    go(0.5f);
    EXPECT_EQ(clip(7).find("Climb"), std::string::npos) << "stands at its foot";
    for (int i = 0; i < 10; ++i) {
        // 0.2 m each 0.1 s is 2 m/s upwards, from 0.1 to 2.1 m and still within the ladder's
        // height. The rising beside a ladder is the only hint there is.
        ana.y += 0.2f;
        tell(ana);
        go(0.1f);
    }
    EXPECT_NE(clip(7).find("Climb"), std::string::npos) << clip(7);
    go(2);
    // Asks for the assigned clip, not the current one, since a climber at rest need not have a
    // clip running.
    EXPECT_NE(all->avatar(7)->visual().rig()->clips().assigned().find("Climb"), std::string::npos) << "rests halfway, and holds on";
    ana.z = -3, ana.y = 0;
    tell(ana);
    go(2);
    EXPECT_EQ(clip(7).find("Climb"), std::string::npos) << clip(7);
}

TEST_F(Street, onlyTheNearestPlaceTheirFeetAndTheUnseenStandStill) {
    // Fourteen in a row straight ahead, from 1.5 to 21 m. Number 20 is far off in the same
    // direction, number 21 behind the camera.
    for (int i = 1; i <= 14; ++i) tell(person(i, {0, 0, static_cast<float>(i) * 1.5f}));
    tell(person(20, {0, 0, 40}));
    tell(person(21, {0, 0, -30}));
    go(1);
    int feet = 0;
    for (int i = 1; i <= 14; ++i) feet += all->avatar(i)->has_foot_ik;
    // Ten of the fourteen may place their feet, and they are the nearest: number 1 does, number 11
    // just misses.
    EXPECT_EQ(feet, 10);
    EXPECT_TRUE(all->avatar(1)->has_foot_ik);
    EXPECT_FALSE(all->avatar(11)->has_foot_ik);
    EXPECT_EQ(all->avatar(20)->anim_tick(), 3);
    EXPECT_EQ(all->avatar(21)->anim_tick(), 0);
    // Moving number 3 far away frees one place, and number 11 is next in line for it.
    tell(person(3, {0, 0, 45}));
    go(0.6f);
    EXPECT_TRUE(all->avatar(11)->has_foot_ik);
    EXPECT_FALSE(all->avatar(3)->has_foot_ik);

    // Far ones move as fast as near ones, in fewer steps.
    const float before = all->avatar(20)->visual().rig()->clips().position();
    // The clip has to move on by the same half second as the clock. The tolerance of 0.06 leaves
    // room for a step that is not due yet.
    go(0.5f);
    EXPECT_NEAR(all->avatar(20)->visual().rig()->clips().position() - before, 0.5f, 0.06f);
}

TEST_F(Street, WhoStopsWhereAnotherStandsIsShownBesideHim) {
    const Vec3 counter(0.5f, 0, 1);
    for (const int64_t who : {7, 8, 9}) tell(person(who, counter));
    go(3);
    for (const int64_t who : {8, 9})
        for (int64_t other = 7; other < who; ++other)
            EXPECT_GT(glm::distance(all->avatar(who)->position(), all->avatar(other)->position()), 0.55f) << who << other;
    EXPECT_LT(glm::distance(all->avatar(9)->position(), counter), 1.5f);
    net.players.remote_players.erase(7);
    net.players.remote_players.erase(8);
    net.players.remote_player_changed(0);
    go(3);
    // The shift is only in the picture. As soon as the place is free, he stands exactly where he
    // was told to be.
    EXPECT_EQ(all->avatar(9)->position(), counter);
}

// The view follows somebody at (0, 0, 0): whoever is beside him stays whole, from wherever one looks.
TEST_F(Street, onlyWhoHidesThePlayerOrStandsAtTheEyeGivesWay) {
    const auto shown = [&](const Vec3& looks_at, float metres, float yaw_deg, float pitch_deg, float higher = 0) {
        // Points from the one looked at to the eye. Yaw 0 puts the eye on the side of greater z,
        // yaw 90 on that of greater x, and the pitch raises it.
        const Vec3 way = from_yaw(radians(yaw_deg)) * Vec3(0, std::sin(radians(pitch_deg)), std::cos(radians(pitch_deg)));
        camera->set_position(looks_at + way * metres);
        camera->look_at(looks_at + Vec3(0, higher, 0));
        // The sight keeps leading to the player even when the camera looks at a point above him.
        camera->sight = -way;
        camera->open_m = metres - 0.5f;
        DrawWorld& draw = world->part<DrawWorld>();
        Plan plan;
        plan_picture(draw, view_of(*camera, {1280, 720}), {}, {}, plan);
        // The least visible piece counts, so a figure is whole only if each piece of it is. Should
        // none be in the picture, the answer is 0.
        std::optional<float> least;  // of his figure: the name over it always stays
        for (const Plan::Seen& seen : plan.seen)
            if (draw.settings()[draw.infos()[seen.row].settings].gives_way) least = std::min(least.value_or(1), seen.shown);
        return least.value_or(0);
    };
    const Vec3 middle(0, 0.9f, 0);
    tell(person(7, {0.7f, 0, 0}));
    go(1);
    // He stands at x 0.7, so 90 degrees is the one direction in which he comes between. It is left
    // out here and tried below.
    for (const float yaw : {0.0f, 45.0f, 60.0f, 120.0f, 135.0f, 180.0f, 270.0f}) {
        EXPECT_EQ(shown(middle, 4.5f, yaw, 25), 1) << yaw;
        EXPECT_EQ(shown(middle, 2.35f, yaw, 25), 1) << "indoors, " << yaw;
    }
    EXPECT_LT(shown(middle, 4.5f, 90, 10), 0.5f) << "he stands before him";
    EXPECT_LT(shown(middle, 4.5f, 90, 25, 0.6f), 0.5f) << "also where the player is in the picture's lower half";
    // From 4.5 m at 10 degrees the eye is at about z 4.4, so he is some 0.7 m from it.
    tell(person(7, {0.3f, 0, 3.8f}));
    go(2);
    EXPECT_EQ(shown(middle, 4.5f, 0, 10), 0) << "he stands at the eye";

    auto* bench = world->add<BenchSeat>();
    bench->set_position({0, 0, 0});
    const Vec3 me = bench->seat_origin(0), beside = bench->seat_origin(1);
    // Standing where a seat is makes him sit; the record does not mention it.
    tell(person(7, beside));
    go(3);
    ASSERT_TRUE(all->avatar(7)->visual().is_sitting());
    // From 35 degrees up one looks over the neighbour's head, so he stays whole on all 24 sides,
    // even at 90 degrees.
    for (int yaw = 0; yaw < 360; yaw += 15) EXPECT_EQ(shown(me + middle, 4.5f, static_cast<float>(yaw), 35), 1) << yaw;
    EXPECT_LT(shown(me + middle, 4.5f, 90, 5), 0.5f) << "from low down he hides whoever sits beyond";
}
