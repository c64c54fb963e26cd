// The game's own figure on the course: its feet find the ground, its knees bend forward, and nothing moves where it is flat.
#include "engine/animation/rig.h"
#include "engine/footing/foot_ik.h"
#include "tests/game_player/on_foot.h"
#include "tools/workshop/course.h"

namespace {

struct OnCourse : OnFoot {
    void SetUp() override {
        Course::build(*world);
        come(Course::SPAWN);
    }
    void stand(const Vec3& place, const Vec3& facing) {
        player->put_at(place);
        player->figure().reset_facing(facing);
        run(1.5f);
    }
    Vec3 bone(const char* name) { return player->figure().rig()->attach(name)->world_position(); }
    // How far the knee lies before the line from hip to ankle.
    float knee(const std::string& side) {
        const Vec3 hip = bone((side + "UpperLeg").c_str()), knee = bone((side + "LowerLeg").c_str()), ankle = bone((side + "Foot").c_str());
        return glm::dot(knee - (hip + ankle) * 0.5f, player->ahead());
    }
};

}  // namespace

TEST_F(OnCourse, feetStandOnWhatLiesBelowEach) {
    for (const char* name : {"LeftUpperLeg", "LeftLowerLeg", "LeftFoot"}) bone(name);  // followed from now on
    for (const char* name : {"RightUpperLeg", "RightLowerLeg", "RightFoot"}) bone(name);
    stand(Course::FLAT, {0, 0, -1});
    const float level = bone("LeftFoot").y - bone("RightFoot").y;
    EXPECT_LT(std::fabs(level), 0.03f);
    for (const Course::Gap& gap : Course::GAPS) {
        if (gap.higher > 0.3f) continue;  // beyond a leg's reach
        stand({0, gap.higher + 0.2f, gap.z}, {0, 0, -1});
        for (int i = 0; i < 90; ++i) {  // held in the middle: the body slides off a high edge
            player->set_position({0, gap.higher + 0.12f, gap.z});
            player->velocity = Vec3(0);
            run(STEP_S);
        }
        EXPECT_NEAR(std::fabs(bone("LeftFoot").y - bone("RightFoot").y), gap.higher, 0.06f) << gap.higher;
        for (const char* side : {"Left", "Right"}) EXPECT_GT(knee(side), -0.005f) << side << " at " << gap.higher;
    }
}

TEST_F(OnCourse, rampsAreWalkedAsFarAsFeetHold) {
    for (const Course::Ramp& ramp : Course::RAMPS) {
        const float up = ramp.length / 2 * std::tan(radians(ramp.angle_deg));
        player->put_at(ramp.foot + Vec3(ramp.length / 2, up + 0.3f, 0));
        run(1);
        const bool holds = player->position().y > up - 0.5f;
        EXPECT_EQ(holds, ramp.angle_deg < 58) << ramp.angle_deg;
    }
}
