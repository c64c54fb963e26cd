/*
 * Puts vehicles into small worlds built from boxes, meshes and water, and checks how they get out
 * of trouble, what harms them and how they are drawn. A test usually makes a Course, adds
 * obstacles and drives the vehicle step by step without running the tree; where frames or other
 * nodes matter, the tree is run too. Forward is +z at yaw 0, a pedal of -1 drives ahead and +1
 * brakes and then reverses. The tests for rigs, implements and lamps need no driving, and the last
 * one feeds session messages to a manager instead of using a Course.
 */
#include "base/fitted.h"
#include "engine/physics/static_body.h"
#include "engine/render/camera3d.h"
#include "engine/render/plan.h"
#include "engine/resources/load.h"
#include "game/common/farm_water_query.h"
#include "game/common/placing.h"
#include "game/common/session_service.h"
#include "game/vehicles/mechanic_npc.h"
#include "game/vehicles/vehicle_manager.h"
#include "game/vehicles/vehicle_rig.h"
#include "rules/implements.h"
#include "session/line.h"
#include "tests/game_vehicles/course.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>

namespace {

// Drives in the steps, as the game does.
struct Hand : Node {
    // Without run_steps() the tree would have no steps to pass on, and the vehicle would stand
    // still while frames run.
    explicit Hand(FarmVehicle& v) : vehicle(v) { run_steps(); }
    void step(float delta_s) override { vehicle.drive(input, delta_s); }
    FarmVehicle& vehicle;
    Vec2 input{0, -1};
};

}  // namespace

// At any frame rate vehicle and driver are drawn from one moment between two steps, in a curve too.
TEST(Vehicle, glidesEvenlyWithItsDriver) {
    // One rate is below the 60 steps a second and one above: at 30 a frame spans two steps, at 144
    // many frames fall between two steps.
    for (const float rate : {30.0f, 144.0f}) {
        SCOPED_TRACE(rate);
        Course course(id("tractor_blue"));
        auto* hand = course.world->add<Hand>(*course.vehicle);
        // Runs whole frames at the chosen rate and calls each after every one, so that it sees
        // what would be drawn then.
        const auto frames = [&](float seconds, auto&& each) {
            for (int i = 0; i < static_cast<int>(seconds * rate); ++i) {
                course.tree.run_frame(1 / rate);
                each();
            }
        };
        // Twelve seconds to reach a steady speed and three more to settle in the curve; otherwise
        // gaining speed would count as uneven gliding.
        frames(12, [] {});
        hand->input = {0.6f, -1};
        frames(3, [] {});
        const auto chassis = [&] { return course.vehicle->look().world_matrix(); };
        Mat4 before = chassis();
        // The driver's place in the chassis's own space. It must stay the same within 2 mm,
        // however the two move through the world.
        const Vec3 seat = transform_point(glm::inverse(before), course.player->figure().world_position());
        float shortest = 100, longest = 0, least_turn = 100, most_turn = 0;
        frames(1, [&] {
            const Mat4 now = chassis();
            // Multiplied by the rate, the way of one frame becomes metres per second and the turn
            // below radians per second, so both rates share the same limits.
            const float way = glm::distance(Vec3(now[3]), Vec3(before[3])) * rate;
            // The min keeps rounding from handing acos a value above 1, which would give NaN.
            const float turn = std::acos(std::min(glm::dot(glm::normalize(Vec3(now[2])), glm::normalize(Vec3(before[2]))), 1.0f)) * rate;
            shortest = std::min(shortest, way);
            longest = std::max(longest, way);
            least_turn = std::min(least_turn, turn);
            most_turn = std::max(most_turn, turn);
            before = now;
            EXPECT_LT(glm::distance(transform_point(glm::inverse(now), course.player->figure().world_position()), seat), 0.002f);
        });
        // A frame that showed the vehicle where it was before would make the shortest way zero and
        // the ratio boundless, so this catches any stutter.
        EXPECT_LT(longest / shortest, 1.04f);
        EXPECT_LT(most_turn / least_turn, 1.15f);
    }
}

TEST(Vehicle, burnsBreaksAndStops) {
    Course course(id("car_sm02"));
    FarmVehicle& car = *course.vehicle;
    course.drive({0, -1}, 60);
    // A full tank of 55 lasts 10 km, so 1000 m should burn 5.5. It drives straight from z = 0, so
    // z is the way it went.
    EXPECT_NEAR(55 - car.fuel(), course.vehicle->position().z / 10000 * 55, 0.02f);

    const struct {
        float speed;
        int harm;
    } HITS[] = {{0.5f, 0}, {1, 1}, {2, 2}, {2.5f, 3}, {10, 14}, {25, 28}};
    // Harm does not grow evenly with speed: 10 costs 14 points, while 25 costs only 28.
    for (const auto& hit : HITS) {
        car.set_body_hp(100, false);
        // Lets the pause after the last hit run out, or the first hit of this round would not
        // count either.
        course.drive({0, 0}, 0.5f);
        car.hit(hit.speed);
        car.hit(hit.speed);  // too soon to count
        EXPECT_EQ(100 - car.body_hp(), hit.harm) << hit.speed;
    }

    // A window opened at full speed: it stands, and goes on from there unharmed.
    car.set_body_hp(100, false);
    course.rush();
    // Holding still must take the speed away without counting as a crash. If the speed were kept,
    // the half second below would carry the car much further than 2 m.
    for (int i = 0; i < 60; ++i) car.hold_still();
    const float z = car.position().z;
    course.drive({0, -1}, 0.5f);
    EXPECT_LT(car.position().z - z, 2);
    EXPECT_EQ(car.body_hp(), 100);

    // With the pedal down throughout, only the empty tank can bring it to a stop.
    car.set_fuel(0);
    course.drive({0, -1}, 30);
    EXPECT_LT(course.speed(), 0.1f);
}

// At a field's end, at half its speed, a machine comes round into the next strip.
TEST(Vehicle, theHandbrakeSwingsItsTail) {
    // Both runs are the same but for the handbrake: 1.5 s to gain speed, then 2 s at full lock
    // with a little less than full pedal. The result is how far it came round, in degrees to
    // either side.
    const auto turned = [](bool handbrake) {
        Course course(id("tractor_blue"));
        course.drive({0, -1}, 1.5f);
        course.drive({1, -0.6f}, 2, handbrake);
        EXPECT_GT(course.upright(), 0.95f);
        return degrees(std::fabs(course.vehicle->yaw()));
    };
    EXPECT_GT(turned(true), 140);
    EXPECT_LT(turned(false), 90);
}

TEST(Vehicle, nobodyGetsOutIntoAWall) {
    Course course(id("car_07"));
    // Reaches from x = 1.6 to 2.2, so there is no room to stand beside the seat and the driver has
    // to come out on the other side.
    course.box({1.9f, 1, 0}, {0.6f, 2, 8});  // on the seat's side
    course.vehicle->dismount();
    EXPECT_LT(course.player->position().x, -1.5f);
    EXPECT_FALSE(course.player->is_driving());
    // He has to be back in before the next dismount can show anything.
    EXPECT_TRUE(course.vehicle->mount(*course.player));
    course.box({-1.9f, 1, 0}, {0.6f, 2, 8});
    // With both sides closed, what remains is the place behind the car.
    course.vehicle->dismount();
    EXPECT_LT(course.player->position().z, -2.5f);
}

TEST(Vehicle, itsMechanicKneelsWhereHeHasRoom) {
    Course course(id("car_07"));
    // Each call brings a new mechanic into the world and gives him 5 s to reach his place. Boxes
    // from earlier calls stay, so the choice narrows from one call to the next.
    const auto kneels_at = [&] {
        auto* mechanic = course.world->add<MechanicNpc>(*course.vehicle);
        for (int i = 0; i < 300; ++i) course.tree.run_frame(STEP);
        return mechanic->position();
    };
    // With nothing in the way he kneels in front of the car.
    EXPECT_GT(kneels_at().z, 2.5f);
    course.box({0, 1, 3}, {0.4f, 2, 0.4f});  // what it hit
    course.box({6, 1, 0}, {0.4f, 2, 9});
    EXPECT_LT(kneels_at().x, -1.5f);
    // Now both flanks are closed as well as the front, so he has to go behind.
    course.box({-2, 1, 0}, {0.4f, 2, 9});
    course.box({2, 1, 0}, {0.4f, 2, 9});
    EXPECT_LT(kneels_at().z, -2.5f);
}

// Whoever gets out stands in the corner between the two: neither hides him from behind.
TEST(Vehicle, withAnImplementItFadesOnlyWhereItHidesSomebody) {
    Course course(id("tractor_blue"));
    course.vehicle->set_implement(id("implement_planter"));
    course.vehicle->dismount();
    course.tree.run_frame(STEP);
    const Vec3 head = course.player->position() + Vec3(0, 1.4f, 0);
    auto* camera = course.world->add<Camera3D>();
    // Looks at the driver's head from the given offset, plans the picture and counts what is drawn
    // less than fully there. The camera stays in the world and is only moved, so the views can be
    // asked for in any order.
    const auto veiled = [&](const Vec3& from) {
        camera->set_position(head + from);
        camera->look_at(head);
        // Half a metre short of the head, so the distance ends before the driver himself.
        camera->open_m = glm::length(from) - 0.5f;
        Plan plan;
        plan_picture(course.world->part<DrawWorld>(), view_of(*camera, {1280, 720}), {}, {}, plan);
        return std::count_if(plan.seen.begin(), plan.seen.end(), [](const Plan::Seen& seen) { return seen.shown < 1; });
    };
    EXPECT_EQ(veiled({0, 1.6f, -4.2f}), 0);
    // The side is chosen by where he got out: with his head at positive x the camera stands at
    // negative x, and the tractor is between them.
    EXPECT_GT(veiled({head.x > 0 ? -6.0f : 6.0f, 1, 0}), 0) << "from beyond the tractor";
}

// A truck's bumper is higher than a hedge, and round: it must not climb over, to hang there for good.
TEST(Vehicle, aHedgeStopsTheHeavyOnes) {
    for (const char* name : {"truck_plane", "truck_rocks", "tractor_blue", "harvester_blue"}) {
        SCOPED_TRACE(name);
        Course course(Id{hash_text(name)});
        // The near face is at z = 14.6 and the top just under 1 m. A middle that stays below 13.5
        // has not climbed over.
        course.box({0, 0.48f, 15}, {12, 0.96f, 0.85f});
        course.drive({0, -1}, 12);
        EXPECT_LT(course.vehicle->position().z, 13.5f);
        // Stopping is not enough: a vehicle hanging on the hedge would not come back below z = 8.
        course.drive({0, 1}, 4);
        EXPECT_LT(course.vehicle->position().z, 8);
    }
}

TEST(Vehicle, backedUpToAWallItsRearCameraStaysOnThisSide) {
    Course course(id("car_07"));
    const float eye = course.vehicle->rear_camera().position.z;
    // The wall reaches from 0.3 m behind the camera's usual place to 0.1 m before it, so that
    // place is now inside the wall.
    course.box({0, 2, eye - 0.1f}, {12, 4, 0.4f});
    // The camera is asked for anew, as its place depends on what stands around the vehicle at that
    // moment.
    EXPECT_GT(course.vehicle->rear_camera().position.z, eye + 0.2f);
}

TEST(Vehicle, itsRearCameraSeesWhatStandsBehindAWheel) {
    for (const char* name : {"car_07", "tractor_blue", "harvester_blue"}) {
        SCOPED_TRACE(name);
        Course course(Id{hash_text(name)});
        const Vec3 size = VehicleCatalog::get_def(Id{hash_text(name)})->collision_size;
        // Just behind the tail and 0.2 m in from the flank, about where a rear wheel would run
        // over it.
        const Vec3 post(size.x / 2 - 0.2f, 1.1f, -size.z / 2 - 0.3f);
        course.box(post, {0.2f, 2.2f, 0.2f});
        const Vec3 eye = course.vehicle->rear_camera().position, way = post - eye;
        // A post 0.6 m to the side of the camera must be more than 0.4 m behind it to be in the
        // picture.
        EXPECT_LT(way.z, -std::fabs(way.x) / 1.5f);  // half of the picture's width
    }
}

TEST(Vehicle, whoIsThrownBackByAWallDoesNotReverse) {
    Course course(id("car_07"));
    course.box({0, 2, 40}, {12, 4, 1});
    bool thrown_back = false;
    for (int i = 0; i < 600; ++i) {
        const float before = course.vehicle->position().z;
        // Half a step's time still makes one full step, so no moment of the bounce is missed.
        course.drive({0, -1}, STEP / 2);
        // Counts only moving back faster than 0.5 m/s, which a mere tremble at the wall does not
        // reach.
        thrown_back |= course.vehicle->position().z < before - 0.5f * STEP;
        EXPECT_FALSE(course.vehicle->is_reversing());
    }
    // Without a real bounce the checks in the loop would have shown nothing.
    EXPECT_TRUE(thrown_back);
    // The pedal is what tells the two apart: moving back because the driver asks for it does count
    // as reversing.
    course.drive({0, 1}, 1);
    EXPECT_TRUE(course.vehicle->is_reversing());
}

// With two wheels on the ledge before a house it leans on the wall, and must not drive up that.
TEST(Vehicle, noWheelRunsUpAWall) {
    for (const char* name : {"car_luxury_pickup", "car_sm02", "car_sm07", "car_sm09", "car_sm14"})
        for (const float turn : {15.0f, 25.0f, 35.0f}) {
            Course course(Id{hash_text(name)});
            // The ledge begins at x = 5 and the wall at x = 6.2, which leaves 1.2 m: room for the
            // wheels of one side only.
            course.box({10, 0.25f, 40}, {10, 0.5f, 100});
            course.box({11.2f, 4, 40}, {10, 8, 100});
            course.vehicle->put_at({0, 0, 0}, radians(turn));
            float upright = 1;
            for (int i = 0; i < 50; ++i) {
                course.drive({0, -1}, 0.1f);
                // Sampled every 0.1 s for 5 s, so a tilt that rights itself again is still
                // noticed. The limit of 0.7 is about 45 degrees.
                upright = std::min(upright, course.upright());
            }
            EXPECT_GT(upright, 0.7f) << name << " " << turn;
        }
}

// Driven into the open shed at full speed, between its posts, logs and sawdust, it must get out again, also when its driver
// got out there and in again.
TEST(Vehicle, noneStaysInTheSawmill) {
    const ModelPtr shed = load<Model>("assets/models/town/sawmill.glb");
    for (const char* name : {"car_06", "car_07", "car_sm03", "car_sm07", "car_sm09"}) {
        Course course(Id{hash_text(name)});
        // The model's meshes all go into one body, each where the model places it, so the car
        // meets the real gaps between the posts. Parts without a mesh are passed over.
        auto* body = course.world->add<StaticBody>(BodyLook{LAYER_GROUND});
        for (int part = 0; part < static_cast<int>(shed->parts.size()); ++part)
            if (const MeshPtr& mesh = shed->parts[part].mesh) body->add_shape(mesh_shape(*mesh), place_in_model(*shed, part));
        FarmVehicle& car = *course.vehicle;
        for (const float turn : {-60.0f, -30.0f, 0.0f, 30.0f, 60.0f})
            for (const float aside : {-2.4f, 0.0f, 2.4f}) {
                const float yaw = PI + radians(turn);
                // The same car serves for all the starts, so the damage of the last run has to go
                // first.
                car.set_body_hp(100);
                // The offset is turned along with the car: it starts 15 m back on its own line and
                // heads for the shed, passing its middle by the amount of aside.
                car.put_at(from_yaw(yaw) * Vec3(aside, 0, -15), yaw);
                course.drive({0, -1}, 4.2f);
                const Vec3 in = car.position();
                // Only the middle runs change the driver, so both ways of going on are covered.
                if (aside == 0) {
                    car.dismount();
                    car.mount(*course.player);
                }
                float out = 0;
                // Back, forward and back again. The greatest distance counts, not the last, since
                // the forward part may bring it in again.
                for (const float pedal : {1.0f, -1.0f, 1.0f}) {
                    course.drive({0, pedal}, 3);
                    out = std::max(out, glm::distance(car.position(), in));
                }
                EXPECT_GT(out, 3) << name << " from " << turn << " " << aside << " at " << in.x << " " << in.z;
            }
    }
}

// Wheels climb a rock, which then stands between them, before a hedge: every vehicle gets away again.
TEST(Vehicle, noneStaysOnARock) {
    // One shape is made from the mesh and shared by all the courses below; only the transform
    // scales it.
    const ShapePtr rock = mesh_shape(*load<Model>("assets/models/nature/Rock_03.glb")->largest_part()->mesh);
    for (const Id id : VehicleCatalog::all_ids())
        for (const float scale : {0.9f, 1.1f, 1.4f})
            for (const float along : {-1.0f, 0.0f, 1.0f}) {
                Course course(id);
                const float nose = VehicleCatalog::get_def(id)->collision_size.z / 2;
                // The vehicle already stands at the origin, so the rock comes up under or close to
                // it, as when a vehicle has climbed onto it.
                course.world->add<StaticBody>(BodyLook{}, rock)->set_transform({{0.2f, 0, along}, from_yaw(1.2f), Vec3(scale)});
                if (along == 0)  // parked there before the rock had a kerb
                    course.world->add<StaticBody>(BodyLook{LAYER_KERB}, rock)
                        ->set_transform({{0.2f, 0, along}, from_yaw(1.2f), Vec3(scale, 5 * scale, scale)});
                // The hedge's face is a little over half a metre before the nose, which leaves no
                // way out ahead.
                course.box({0, 0.48f, nose + 1}, {12, 0.96f, 0.85f});
                course.drive({0, -1}, 2);
                // Nine seconds in reverse must take it 4 m behind its start; turning its wheels on
                // the rock would not.
                course.drive({0, 1}, 9);
                EXPECT_LT(course.vehicle->position().z, -4) << id.c_str() << " on " << scale << " at " << along;
            }
}

TEST(Vehicle, standsUpAfterAFallOnItsRoof) {
    Course course(id("car_07"));
    // The turn by PI about its long axis puts it on its roof, 3 m above the floor.
    course.vehicle->set_transform({{60, 3, 0}, from_angles({0, 0.5f, PI}), Vec3(1)});  // far enough to take its rig along
    // No pedal and no steering: it has to right itself.
    course.drive({0, 0}, 4);
    EXPECT_GT(course.upright(), 0.99f);
    // It gets up where it fell and is not taken back to where it started.
    EXPECT_NEAR(course.vehicle->position().x, 60, 2);
}

// A lake takes nobody in: at full speed it stops with its roof above the water, unhurt, and comes out by itself.
TEST(Vehicle, stopsInDeepWater) {
    struct Lake : Node, WaterSurface {
        // The surface is at 4 m everywhere, also over dry land, so how deep the water is depends
        // on the ground alone.
        float sample_surface_y(const Vec3&) const override { return 4; }
    };
    for (const char* name : {"car_07", "tractor_blue", "harvester_blue"}) {
        SCOPED_TRACE(name);
        Course course(Id::of(name));
        course.world->add<Lake>()->join(id("farm_water"));
        course.box({0, 3, -50}, {60, 6, 100});
        // Joins the bank's top at z = 0 and falls from 6 m to the floor at z = 20. It goes under
        // water near z = 6.7, where it is 4 m high.
        course.box({0, 2.52f, 9.86f}, {60, 1, 20.88f}, {16.7f, 0, 0});
        course.vehicle->put_at({0, 6, -25}, 0);
        course.drive({0, -1}, 20);
        // It must really have left the flat bank, or the checks on height and harm would mean
        // nothing.
        EXPECT_GT(course.vehicle->position().z, 0);
        // At this height it is no more than 1.8 m below the surface, so it stopped on the slope
        // and did not roll on to the bed.
        EXPECT_GT(course.vehicle->position().y, 2.2f);
        EXPECT_EQ(course.vehicle->body_hp(), 100);
        course.drive({0, 1}, 8);
        EXPECT_LT(course.vehicle->position().z, -2);
    }
}

// Under a bridge the bank leads up against its beams, so the way out is back through deeper water. Who gets in again stays below
// the planks, and who drives on them stays above.
TEST(Vehicle, comesAwayFromUnderABridge) {
    struct River : Node, WaterSurface {
        float sample_surface_y(const Vec3&) const override { return 4; }
    };
    for (const char* name : {"car_07", "car_sm10"}) {
        SCOPED_TRACE(name);
        Course course(Id::of(name));
        FarmVehicle& car = *course.vehicle;
        course.world->add<River>()->join(id("farm_water"));
        course.box({0, 2.52f, 9.86f}, {60, 1, 20.88f}, {16.7f, 0, 0});  // the bank, from 6 m at z = 0 down to the bed
        // The planks lie between 4.3 and 4.5 m, just above the water, from the top of the bank to
        // its foot.
        course.box({0, 4.4f, 10}, {60, 0.2f, 20});
        // Starts low on the bank and faces up it, so driving ahead wedges it between slope and
        // planks.
        car.put_at({0, 0.6f, 17}, PI);
        course.drive({0, -1}, 6);
        const Vec3 held = car.position();
        EXPECT_LT(course.speed(), 0.3f);
        EXPECT_LT(held.y, 3.3f) << "not held below the planks";
        // Getting in places the car anew. The height is checked before it moves, so that a leap
        // through the planks shows at once.
        car.dismount();
        car.mount(*course.player);
        EXPECT_LT(car.position().y, 3.5f) << "came up through the planks";
        course.drive({0, -1}, 1);
        course.drive({0, 1}, 6);
        // The way out is towards greater z, down the bank and away from the beams.
        EXPECT_GT(car.position().z, held.z + 3);

        // Stands on the planks and faces the rail. Pushing against it twice, with a short run-up
        // between, must not press the car through.
        car.put_at({0, 4.5f, 6}, PI / 2);
        course.box({4, 5.5f, 6}, {0.3f, 2, 8});  // the rail
        for (const float pedal : {-1.0f, 1.0f, -1.0f}) {
            course.drive({0, pedal}, pedal < 0 ? 4 : 0.5f);
            EXPECT_GT(car.position().y, 4.3f) << "fell through the planks";
        }
    }
}

// A long body on a steep bank may come into the ground with its tail: out of that is up.
TEST(Vehicle, comesOutOfTheGround) {
    constexpr int SIZE = 65;
    auto heights = std::make_shared<std::vector<float>>();
    // A valley with its lowest line at row 32, rising 0.45 with each row to both sides, a slope of
    // about 24 degrees.
    for (int z = 0; z < SIZE; ++z)
        for (int x = 0; x < SIZE; ++x) heights->push_back(0.45f * static_cast<float>(std::abs(z - 32)));
    Course course(id("truck_plane"));
    course.world->add<StaticBody>(BodyLook{LAYER_GROUND}, height_shape({.size = SIZE, .heights = heights, .corner = {68, 0, -32}}));
    FarmVehicle& truck = *course.vehicle;
    // Starts at six heights on the bank, each with eight headings from 0 to 2.8 radians.
    for (float up = 1; up < 7; ++up)
        for (float yaw = 0; yaw < PI; yaw += 0.4f) {
            // The height follows the slope: at z = 3 it is 1.35. The truck's origin is on the
            // ground there, but its body is level, so the end that points uphill is buried.
            const Vec3 from{100, 0.45f * up, up};
            truck.set_transform({{0, 0, 0}});
            course.drive({0, 0}, STEP);  // far enough to take its rig along
            truck.set_transform({from, from_yaw(yaw), Vec3(1)});
            float out = 0;
            for (const float pedal : {1.0f, -1.0f}) {
                course.drive({0, pedal}, 3);
                // Either direction may be the free one, so the best distance from the start
                // counts.
                out = std::max(out, glm::distance(truck.position(), from));
            }
            EXPECT_GT(out, 2) << "from " << up << " " << yaw;
        }
}

// Without its rig it is moved by hand, and still knows floors from walls.
TEST(Vehicle, drivesWithoutARig) {
    Course course(id("car_07"));
    course.vehicle->lose_rig();
    course.drive({0, -1}, 4);
    EXPECT_GT(course.speed(), 14);
    // Placed 40 m ahead of wherever it has come to, so it meets the wall with the speed it has
    // gained.
    course.box({0, 2, course.vehicle->position().z + 40}, {60, 4, 1});
    course.drive({0, -1}, 5);
    EXPECT_LT(course.vehicle->body_hp(), 100);
    // The wall has to take its speed as well as harm it; a wall taken for floor would do neither.
    EXPECT_LT(course.speed(), 4);
    // It rests with its lowest wheel on the floor: if that is 0.3 m below its origin, the origin
    // is 0.3 m up.
    EXPECT_NEAR(course.vehicle->position().y, course.vehicle->look().lowest_wheel() * -1, 0.05f);
}

TEST(Rigs, fittedFiguresLieOverTheCatalog) {
    const VehicleCatalog::VehicleDef& def = *VehicleCatalog::get_def(id("tractor_blue"));
    // Puts the given text in place of the fitted table, builds the tractor's rig from it and then
    // takes the table away again, so that it does not reach later rigs.
    const auto rig_of = [&](const char* text) {
        Json table;
        EXPECT_TRUE(parse_json(text, table));
        try_fitted(VehicleRigOverrides::PATH, std::make_shared<const Json>(std::move(table)));
        const VehicleRig rig = VehicleRigOverrides::apply(def);
        try_fitted(VehicleRigOverrides::PATH, nullptr);
        return rig;
    };
    VehicleRig rig = rig_of(R"({"tractor_blue": {"headlights": [{"pos": [1, 2, 3]}], "seat_offset": [0.1, 1, -0.5],
        "headlight_light_color": [1, 0.5, 0]}, "car_07": {"headlights": []}})");
    // The lamps given replace the catalog's, and the empty list given for car_07 does not touch
    // the tractor.
    EXPECT_EQ(rig.lamps.size(), 1u);
    EXPECT_EQ(rig.def.seat_offset, Vec3(0.1f, 1, -0.5f));
    EXPECT_EQ(rig.light, Color(1, 0.5f, 0));
    EXPECT_EQ(rig.wheels.size(), 4u);  // none were fitted
    // What makes no sense is passed over.
    rig = rig_of(R"({"tractor_blue": {"seat_offset": {"x": 0.4}, "wheels": [1], "headlights": [{"pos": [1, 2]}], "body_lift": "high"}})");
    // Only x was given; the missing parts become 0 and are not taken from the catalog.
    EXPECT_EQ(rig.def.seat_offset, Vec3(0.4f, 0, 0));
    EXPECT_EQ(rig.wheels.size(), 4u);
    // The lamp itself is kept, but a place with two numbers instead of three is not read.
    EXPECT_EQ(rig.lamps[0].pos, Vec3(0));
    // A text is no offset at all, so here the catalog's value stays, unlike with the half-filled
    // one above.
    EXPECT_EQ(rig_of(R"({"tractor_blue": {"seat_offset": "front"}})").def.seat_offset, def.seat_offset);
}

// Every one has red lamps behind, also under fresh paint.
// Which places are free for one is asked of the table, where there are no models.
TEST(Rigs, implementsCoverWhatTheirTableSays) {
    // The table holds the footprint seen from above, x and z, already scaled. A model reaching
    // down to (-1, -0.5) with a scale of 2 needs a low of (-2, -1). Changing a model or its scale
    // means changing the table as well.
    for (const FarmImplementCatalog::ImplementDef& def : FarmImplementCatalog::all()) {
        const Box3 box = load<Model>(def.model)->bounds();
        EXPECT_LT(glm::distance(def.low, Vec2(box.low.x, box.low.z) * def.ground_scale), 0.05f) << def.implement.text;
        EXPECT_LT(glm::distance(def.high, Vec2(box.high.x, box.high.z) * def.ground_scale), 0.05f) << def.implement.text;
    }
}

TEST(Vehicle, shinesRedBehindWhateverItsPaint) {
    World3D world;
    for (const Id vehicle : VehicleCatalog::all_ids()) {
        const VehicleRig rig = VehicleRigOverrides::apply(*VehicleCatalog::get_def(vehicle));
        auto* look = world.add<VehicleLook>(rig);
        look->build(1);
        const int red = look->body()->part("Taillights");
        // The number found is used as an index below, so a model without this part must end the
        // test here.
        ASSERT_GE(red, 0) << vehicle.text();
        // Colour and energy count together: a red emission with no energy is still dark.
        const auto shines = [&] { return look->body()->material(red).emission.r * look->body()->material(red).emission_energy > 0.5f; };
        EXPECT_FALSE(shines());
        look->light(true);
        // Painted while the lamps are lit, since new paint must neither put them out nor cover
        // them.
        look->paint(Color(0, 0.3f, 1), "gloss");
        EXPECT_TRUE(shines()) << vehicle.text();
        look->light(false);
        EXPECT_FALSE(shines());
    }
}

// Set to work on a bed a machine sinks in, and rises again afterwards: neither is a leap.
TEST(Vehicle, sinksIntoABedInHalfASecond) {
    Course course(id("tractor_blue"));
    FarmVehicle& tractor = *course.vehicle;
    // Its top is at 0.28 m, and it is laid where the tractor already stands.
    course.world->add<StaticBody>(BodyLook{LAYER_SOIL, Surface::soil}, box_shape({12, 0.28f, 12}), Transform{{0, 0.14f, 0}});
    course.drive({0, 0}, 2);
    // The height on top of the settled bed, from which both goals are reckoned: 0.28 m lower when
    // sinking, the same again when rising.
    const float above = tractor.position().y;
    for (const bool sinks : {true, false}) {
        const float from = tractor.position().y, to = sinks ? above - 0.28f : above;
        tractor.set_ignore_soil(sinks);
        float fastest = 0, before = from;
        for (int i = 0; i < 60; ++i) {
            course.drive({0, 0}, 1 / 60.0f);
            // The exchange returns the last height and stores the new one. Times 60 this is metres
            // per second: a drop of 0.28 m in a single step would count as 16.8.
            fastest = std::max(fastest, std::fabs(tractor.position().y - std::exchange(before, tractor.position().y)) * 60);
        }
        EXPECT_NEAR(tractor.position().y, to, 0.02f);
        EXPECT_LT(fastest, 1);
    }
}

TEST(Vehicle, parkedItStandsOnTheBedThatIsLaidBelowIt) {
    Course course(id("car_07"));
    FarmVehicle& car = *course.vehicle;
    course.drive({0, 0}, 1);
    car.dismount();
    const Vec3 parked = car.position();
    car.mind_beds();
    // Compared exactly: with no bed about, even a tiny shift would be wrong, as it could add up
    // over many calls.
    EXPECT_EQ(car.position(), parked) << "getting out moves nothing";
    auto* bed = course.world->add<StaticBody>(BodyLook{LAYER_SOIL, Surface::soil}, box_shape({12, 0.28f, 12}), Transform{{0, 0.14f, 0}});
    car.mind_beds();
    // The bed came after the car, so the car has to be lifted onto it and must not stay stuck
    // inside.
    EXPECT_NEAR(car.position().y, parked.y + 0.28f, 0.04f);
    bed->free();
    course.tree.run_frame(STEP);
    car.mind_beds();
    EXPECT_NEAR(car.position().y, parked.y, 0.04f);
}

TEST(Vehicle, aWorldThatWasSetAsideHearsWhatBecameOfTheCar) {
    SceneTree tree;
    tree.add_service<Input>();
    // The service belongs to the tree and not to the scene, so the line goes on working while the
    // world is out.
    GameNet& net = tree.add_service<SessionService>(GameNetOptions{})->net;
    net.start();
    auto made = std::make_unique<World3D>("World");
    auto* manager = made->add<VehicleManager>();
    tree.set_scene(std::move(made));
    tree.run_frame(0.1f);
    // Handed to the line as if it had just come in, so the manager gets its car the same way as in
    // play.
    net.line.dispatch(R"({"op":"vehicle_ok","vehicle_spawn":{"spawned":true,"vehicle_id":"car_07","x":0,"y":0,"z":5,"rot_y":0}})");
    // Without a car here, the last check would pass and prove nothing.
    ASSERT_TRUE(manager->active());
    // The test now owns the world, which keeps the manager alive and its pointer valid outside the
    // tree.
    std::unique_ptr<Node> world = tree.take_scene();
    // Comes while the world is in no tree. The manager must still learn that its car is gone, or
    // it would bring back one that no longer stands there.
    net.line.dispatch(R"({"op":"welcome","vehicle_spawn":{"spawned":false}})");
    tree.set_scene(std::move(world));
    tree.run_frame(0.1f);
    EXPECT_FALSE(manager->active()) << "it went into the garage";
}
