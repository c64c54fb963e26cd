// Every vehicle drives one course: straight, brakes, coasting, a circle, a kerb, a ramp, a slope and a wall.
#include "tests/game_vehicles/course.h"

#include <gtest/gtest.h>

#include <cstdio>

namespace {

// Both ends count as inside.
struct Limits {
    float low, high;
    bool hold(float value) const { return value >= low && value <= high; }
};

class Driven : public testing::TestWithParam<Id> {};

}  // namespace

// Each part has a Course of its own, so no speed or damage carries over from one to the next. The
// figures gathered on the way are printed and judged at the end.
TEST_P(Driven, theCourse) {
    const Id id = GetParam();
    const VehicleCatalog::VehicleDef& def = *VehicleCatalog::get_def(id);
    const float top = def.max_speed;

    Course straight(id);
    // Height at rest on the flat floor; the kerb part compares with it again.
    const float parked_at = straight.vehicle->position().y;
    straight.drive({0, 0}, 2);
    EXPECT_NEAR(straight.vehicle->position().y, parked_at, 0.004f) << "getting in moved it";
    float to_speed = 0, shifts = 0;
    int gear = 1;
    // Each pass is one step, and to_speed adds up the time. The 15 s only end the loop for a
    // vehicle that never gets there.
    for (; straight.speed() < 0.9f * top && to_speed < 15; to_speed += STEP) {
        straight.drive({0, -1}, STEP * 0.5f);
        if (straight.vehicle->gear() == gear) continue;
        gear = straight.vehicle->gear();
        ++shifts;
        // The gears share the speed range evenly: with a top of 20, second comes in at 4, third at
        // 8 and fifth at 16, give or take 0.4.
        EXPECT_NEAR(straight.speed(), top / 5 * static_cast<float>(gear - 1), top * 0.02f);
    }
    // The loop ends at 90% of the top speed and fifth begins at 80%, so all four shifts fall
    // within it.
    EXPECT_EQ(shifts, 4);
    straight.rush();
    EXPECT_NEAR(straight.speed(), top, top * 0.03f);
    EXPECT_NEAR(straight.vehicle->position().x, 0, 0.5f) << "it pulls aside";

    float from = straight.vehicle->position().z;
    straight.drive({0, 0}, 40);
    const float rolls = straight.vehicle->position().z - from;
    EXPECT_LT(straight.speed(), 0.05f);

    straight.rush();
    from = straight.vehicle->position().z;
    float dips = 0;
    // The same pedal also backs the vehicle out, so the loop ends at 0.5 m/s, before braking can
    // turn into reversing. At most 5 s are given.
    for (int i = 0; i < 300 && straight.speed() > 0.5f; ++i) {
        straight.drive({0, 1}, STEP * 0.5f);
        dips = std::max(dips, straight.dip());
    }
    const float stops = straight.vehicle->position().z - from;

    Course circle(id);
    circle.rush();
    float leans = 0, slowest = 1, slides = 1;
    for (int i = 0; i < 600; ++i) {
        circle.drive({1, -1}, STEP * 0.5f);
        // The first second is left out, as the vehicle is still going from straight ahead into the
        // circle.
        if (i > 60) leans = std::max(leans, std::fabs(circle.lean()));
        slowest = std::min(slowest, circle.upright());
        const Vec3 way = circle.vehicle->velocity();
        // Cosine of the angle between where it moves and where it points, seen from above. The
        // limit of 0.85 allows a drift of about 32 degrees.
        if (i > 60) slides = std::min(slides, glm::dot(glm::normalize(Vec3(way.x, 0, way.z)), circle.vehicle->ahead()));
    }
    EXPECT_GT(slowest, 0.9f) << "tips over";
    EXPECT_GT(slides, 0.85f) << "spins";

    // Both reverse for 5 s in all, one straight and one with its wheels turned, so their speeds
    // can be compared.
    Course back(id), bend(id);
    back.drive({0, 1}, 5);
    bend.drive({1, 1}, 2);
    EXPECT_GT(std::fabs(bend.vehicle->yaw()), 0.2f) << "backs out straight";
    bend.drive({1, 1}, 3);
    EXPECT_GT(bend.speed(), 0.85f * back.speed()) << "its turned wheels hold it back in reverse";

    // It rolls up at about 5 m/s, with the pedal down only below that, first to one length before
    // the edge and then until its middle is half a length past it.
    Course kerb(id);
    kerb.box({0, 0, 130}, {60, 0.24f, 200});  // from z = 30 on, 12 cm high
    while (kerb.vehicle->position().z < 30 - def.collision_size.z) kerb.drive({0, kerb.speed() < 5 ? -1.0f : 0.0f}, STEP * 0.5f);
    while (kerb.vehicle->position().z < 30 + def.collision_size.z / 2) kerb.drive({0, kerb.speed() < 5 ? -1.0f : 0.0f}, STEP * 0.5f);
    // The springs get 0.6 s to settle; the half second after that is measured.
    kerb.drive({0, 0}, 0.6f);
    float calm_low = INFINITY, calm_high = -INFINITY;
    for (int i = 0; i < 30; ++i) {
        kerb.drive({0, 0}, STEP * 0.5f);
        calm_low = std::min(calm_low, kerb.vehicle->position().y);
        calm_high = std::max(calm_high, kerb.vehicle->position().y);
    }
    EXPECT_LT(calm_high - calm_low, 0.01f) << "still swings after the kerb";
    EXPECT_NEAR(calm_low, parked_at + 0.12f, 0.01f);
    EXPECT_EQ(kerb.vehicle->body_hp(), 100);

    Course ramp(id);
    // Tilted by 10 degrees with the far end up, about 1.1 m above the floor, so the vehicle drops
    // off there and has to land unharmed.
    ramp.box({0, 0, 200}, {20, 0.2f, 12}, {-10, 0, 0});
    for (int i = 0; i < 3000 && ramp.vehicle->position().z < 230; ++i) ramp.drive({0, -1}, STEP * 0.5f);
    EXPECT_EQ(ramp.vehicle->body_hp(), 100);
    EXPECT_GT(ramp.upright(), 0.9f);
    EXPECT_GT(ramp.vehicle->position().z, 215);

    Course slope(id);
    // The centre is worked out so that the near top edge comes to lie about 3 cm below the floor
    // at z = 9.7, which leaves no step at the foot of the slope.
    slope.box({0, -1 + 30 * std::sin(radians(15)), 10 + 30 * std::cos(radians(15))}, {20, 2, 60}, {-15, 0, 0});
    // The slope is about 4 m high at z = 25, so this starts above its surface and not inside it.
    slope.vehicle->put_at({0, 6, 25}, 0);
    slope.vehicle->stop_motion();
    float climbs = 0;
    for (; slope.vehicle->position().z < 50 && climbs < 15; climbs += STEP) slope.drive({0, -1}, STEP * 0.5f);
    EXPECT_LT(climbs, 15) << "cannot climb";

    Course wall(id);
    wall.box({0, 2, 120}, {40, 4, 0.3f});
    // The way to the wall at top speed, plus 5 s for getting up to it: a top of 20 gives 5.5 + 5 =
    // 10.5 s.
    wall.drive({0, -1}, 110 / top + 5);
    EXPECT_LT(wall.vehicle->position().z, 120);
    EXPECT_GT(wall.vehicle->position().z, 110);
    EXPECT_LT(wall.vehicle->body_hp(), 100);
    EXPECT_GT(wall.upright(), 0.9f);

    std::printf("%-18s 90%% %.1f s  top %.1f  rolls %.0f m  stops %.1f m  leans %.1f  dips %.1f  hill %.1f s  wall %d HP\n", id.c_str(),
                to_speed, top, rolls, stops, leans, dips, climbs, wall.vehicle->body_hp());
    EXPECT_TRUE((Limits{0.8f, 6}.hold(leans))) << leans;
    // The local id hides the function of that name, hence the leading colons.
    if (id == ::id("car_07")) {
        EXPECT_TRUE((Limits{3, 4}.hold(to_speed)) && (Limits{60, 90}.hold(rolls)) && stops < 12 && (Limits{2, 5}.hold(leans)));
    } else if (id == ::id("tractor_blue")) {
        EXPECT_TRUE((Limits{3.5f, 5}.hold(to_speed)) && (Limits{20, 35}.hold(rolls)) && stops < 5 && (Limits{1, 4}.hold(leans)));
    }
}

// The range is put together from two calls, so all_ids() must return the same container each time.
// The ids' texts become test names, which GoogleTest wants unique and free of spaces and
// punctuation.
INSTANTIATE_TEST_SUITE_P(Vehicles, Driven, testing::ValuesIn(VehicleCatalog::all_ids().begin(), VehicleCatalog::all_ids().end()),
                         [](const auto& info) { return std::string(info.param.text()); });
