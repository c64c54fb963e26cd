#include "base/random.h"
#include "game/caves/hill_view.h"
#include "tests/engine_physics/world.h"

#include <gtest/gtest.h>

namespace {

// One hill on level ground, and somebody with a pick.
struct Mine : testing::Test, SmallWorld {
    const Mines::Hill& plan = Mines::hills()[0];
    HillView* hill = world->add<HillView>(plan);
    WalkingBody* digger = world->add<WalkingBody>(0.4f, 1.8f, "Digger");
    std::vector<int32_t> dug;

    Mine() {
        box(plan.corner + Vec3(Mines::SIDE / 2, -0.5f, Mines::SIDE / 2), {80, 1, 80});
        hill->finish();
    }
    void dig(const std::vector<int32_t>& cells) {
        dug.insert(dug.end(), cells.begin(), cells.end());
        hill->set_dug(dug);
        hill->finish();
    }
    // As the game does: gravity, steps up, a wish that stays.
    void walk(const Vec3& wish, int steps) {
        for (int i = 0; i < steps; ++i) {
            Vec3& v = digger->velocity;
            v = {wish.x, digger->on_floor() ? std::max(v.y, 0.0f) : v.y - 26 / 60.0f, wish.z};
            if (digger->on_floor()) digger->step_up(wish, 0.55f);
            digger->slide();
        }
    }
    BodyHit look(const Vec3& way, float far) const {
        const Vec3 eye = digger->position() + Vec3(0, 1.4f, 0);
        return PhysicsWorld::of(*digger).ray(eye, eye + way * far, {.except = {digger}});
    }
};

}  // namespace

// From one hall to the other, always striking what stands before the eyes and walking on at once.
TEST_F(Mine, OneDigsAndWalksFromHallToHall) {
    digger->set_position(plan.corner + Vec3(16.5f, 0.2f, 24));
    walk({0, 0, 0}, 20);
    int blows = 0;
    for (int i = 0; i < 40 && digger->position().x < plan.corner.x + 32; ++i) {
        const BodyHit wall = look({1, 0, 0}, 2);
        if (wall) {
            const auto cells = Mines::cells_of_blow(plan, wall.point + Vec3(0.35f, 0, 0));
            ASSERT_FALSE(cells.empty()) << "at " << wall.point.x - plan.corner.x;
            dig(cells);
            ++blows;
        }
        walk({2.8f, 0, 0}, 25);
    }
    EXPECT_GT(digger->position().x, plan.corner.x + 32);
    EXPECT_LT(digger->position().y, plan.corner.y + 1);
    EXPECT_GT(blows, 2) << "there was rock between the halls";
    EXPECT_LT(blows, 9);
}

// Whoever digs away all that can be dug still stands in a hill: the sky is nowhere, nor is there a way down.
TEST_F(Mine, TheHillStaysClosed) {
    std::vector<int32_t> all;
    for (int cell = 0; cell < Mines::CELLS; ++cell)
        if (Mines::diggable(plan, cell)) all.push_back(cell);
    dig(all);
    digger->set_position(plan.corner + Vec3(24, 0.2f, 24));
    walk({0, 0, 0}, 30);
    EXPECT_NEAR(digger->position().y, plan.corner.y, 0.3f);
    Random chance(3);
    for (int i = 0; i < 2000; ++i) {
        const Vec3 way = glm::normalize(Vec3(chance.range(-1, 1), chance.range(0.45f, 1), chance.range(-1, 1)));
        const BodyHit roof = look(way, 60);
        ASSERT_TRUE(roof) << way.x << " " << way.y << " " << way.z;
        ASSERT_LT(glm::dot(roof.normal, way), 0) << "the rock is seen from within";
    }
}

// Wherever one can walk to there is room: nobody is moved while others dig.
TEST_F(Mine, NobodyIsPushedFromAWall) {
    for (int i = 0; i < 24; ++i) {
        digger->set_position(plan.corner + Vec3(16.5f, 0.2f, 24));
        const float turn = static_cast<float>(i) * PI / 12;
        walk({2.8f * std::cos(turn), 0, 2.8f * std::sin(turn)}, 180);
        EXPECT_FALSE(hill->rock().nearest_room(digger->position() - plan.corner)) << i;
    }
}

// The server closes a hole: what was dug is rock again, and who stands there has a place to go.
TEST_F(Mine, AClosedHoleIsRockAgain) {
    digger->set_position(plan.corner + Vec3(16.5f, 0.2f, 24));
    walk({2.8f, 0, 0}, 120);
    const Vec3 before = digger->position();
    dig(Mines::cells_of_blow(plan, look({1, 0, 0}, 3).point + Vec3(0.35f, 0, 0)));
    walk({2.8f, 0, 0}, 60);
    ASSERT_GT(digger->position().x, before.x + 0.5f);
    const Vec3 inside = digger->position() - plan.corner;
    EXPECT_FALSE(hill->rock().nearest_room(inside));
    dug.clear();
    dig({});
    const auto room = hill->rock().nearest_room(inside + Vec3(0.6f, 0, 0));
    ASSERT_TRUE(room);
    EXPECT_LT(glm::distance(*room, inside), 3);
}
