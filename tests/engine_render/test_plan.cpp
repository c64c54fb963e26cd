/*
 * Builds small worlds, plans a picture of them without drawing it, and checks the lists and counts
 * in the plan. Each test changes nodes, calls draw() and then reads what is opaque, what is
 * see-through, how many objects are seen and how many triangles they cost. World and plan live
 * through all draws of one test, so a draw can depend on those before it, and the tests on detail
 * rest on that. The particle tests also run frames of the tree, because particles live by time and
 * not by draws.
 */
#include "engine/render/camera3d.h"
#include "engine/render/instance_store.h"
#include "engine/render/model_instance.h"
#include "engine/render/particles.h"
#include "engine/render/plan.h"
#include "engine/render/shadow_places.h"
#include "engine/scene/scene_tree.h"

#include <gtest/gtest.h>
#include <glm/gtc/packing.hpp>

namespace {

MeshPtr ball(int segments) { return std::make_shared<MeshData>(sphere_mesh(0.5f, segments, segments / 2)); }

struct World : testing::Test {
    SceneTree tree;
    World3D* world = tree.root().add<World3D>();
    Camera3D* camera = world->add<Camera3D>();  // at the origin, looking along +z
    Plan plan;

    // Only the first setting, the triangle budget, is given; the others keep their defaults. The
    // plan is the same object each time and is filled anew by every draw.
    void draw(int budget = 200000, std::span<const PlanShadow> shadows = {}) {
        plan_picture(world->part<DrawWorld>(), view_of(*camera, {1280, 720}), shadows, {budget}, plan);
    }
};

}  // namespace

TEST_F(World, only_what_is_seen_is_drawn) {
    const MeshPtr mesh = ball(12);
    auto* before = world->add<MeshInstance>(mesh);
    before->set_position({0, 0, 5});
    world->add<MeshInstance>(mesh)->set_position({0, 0, -5});
    auto* near_only = world->add<MeshInstance>(mesh);
    near_only->set_position({1, 0, 30});
    // Shown only up to 20 m: at z = 30 it drops out of the first picture, and at z = 10 it is in
    // the second.
    near_only->set_settings({.far_m = 20});
    auto* other_layer = world->add<MeshInstance>(mesh);
    other_layer->set_position({-1, 0, 5});
    other_layer->set_settings({.layers = layer(20)});
    camera->layers = ~layer(20);
    draw();
    // Of five spheres one is left: the second lies behind the camera, the third is too far and the
    // fourth is on a layer the camera leaves out.
    EXPECT_EQ(plan.objects, 1);

    near_only->set_position({1, 0, 10});
    camera->layers = ~0u;
    draw();
    EXPECT_EQ(plan.objects, 3);
    EXPECT_EQ(plan.draw_calls(), 1) << "one mesh with one look is one call";

    before->set_visible(false);
    other_layer->free();
    draw();
    EXPECT_EQ(plan.objects, 1);
    // The count has to be right both straight after free() and once a frame of the tree has run.
    tree.run_frame(0);
    draw();
    EXPECT_EQ(plan.objects, 1);
}

TEST_F(World, a_crown_before_the_player_lets_him_shine_through) {
    // The camera looks along +z and the player counts as standing 4 m ahead, so what lies nearer
    // may have to give way.
    camera->open_m = 4;
    const struct {
        const char* where;
        Vec3 at, scale;
        bool gives_way;
        // How many calls are expected in the opaque and in the see-through list. 0 and 0 means the
        // thing is left out altogether, as around the eye.
        size_t whole, veiled;
    } cases[] = {{"between", {0.1f, 0, 2.5f}, Vec3(1), true, 0, 1},
                 {"around the eye", {0, 0, 0.1f}, Vec3(1), true, 0, 0},
                 {"a post beside the eye", {0.6f, 0, 0.5f}, {0.2f, 4, 0.2f}, true, 0, 0},
                 {"high above", {0, 1.5f, 2.5f}, Vec3(1), true, 1, 0},
                 {"above, but hanging down", {0, 1.4f, 2.5f}, {1, 6, 1}, true, 0, 1},
                 {"behind the player", {0, 0, 6}, Vec3(1), true, 1, 0},
                 {"close beside him", {0.75f, 0, 2.5f}, Vec3(1), true, 1, 0},
                 {"solid", {0.1f, 0, 2}, Vec3(1), false, 1, 0}};
    for (const auto& c : cases) {
        auto* crown = world->add<MeshInstance>(ball(12));
        crown->set_transform({.position = c.at, .scale = c.scale});
        crown->set_settings({.gives_way = c.gives_way});
        draw();
        EXPECT_EQ(plan.opaque.size(), c.whole) << c.where;
        EXPECT_EQ(plan.see_through.size(), c.veiled) << c.where;
        // Must go before the next case, whose counts are for one sphere alone.
        crown->free();
    }
    // Now the player is only 0.5 m ahead, so the partner at 1.6 m stands beyond him and stays
    // solid.
    camera->open_m = 0.5f;
    auto* partner = world->add<MeshInstance>(ball(12));
    partner->set_transform({.position = {0, 0, 1.6f}, .scale = {0.5f, 2, 0.5f}});
    partner->set_settings({.gives_way = true});
    draw();
    EXPECT_EQ(plan.opaque.size(), 1u) << "he stands with his back to a wall and somebody before him";
    partner->free();
    camera->open_m = 4;
    auto* felled = world->add<MeshInstance>(ball(12));
    felled->set_position({0.1f, 0, 3});
    felled->set_settings({.gives_way = true});
    // The point lies within the sphere. At z = 3 it would otherwise give way, being nearer than 4
    // m.
    camera->aims_at = Vec3(0, 0.2f, 3);
    draw();
    EXPECT_EQ(plan.opaque.size(), 1u) << "he aims at it";
}

TEST_F(World, a_large_thing_stays_solid_for_whoever_stands_on_its_rim) {
    camera->open_m = 4;
    auto* station = world->add<Node3D>();
    auto* machine = station->add<MeshInstance>(ball(12));
    machine->set_settings({.gives_way = true});
    // The box around the station decides, not the small sphere in its middle. At z = 4.5 the
    // sphere's centre is beyond the player, yet the box reaches from 2 to 7 and he stands 2 m
    // inside it, so the machine fades. At 6.2 the box begins at 3.7, only 0.3 m before him, and
    // the machine stays solid.
    machine->give_way_with(*station, {Vec3(-2.5f), Vec3(2.5f)});
    for (const auto& [z, whole] : {std::pair{6.2f, 1u}, {4.5f, 0u}, {3.0f, 0u}}) {
        station->set_position({0, 0, z});
        draw();
        EXPECT_EQ(plan.opaque.size(), whole) << z;
    }
}

TEST_F(World, a_wheel_fades_with_its_vehicle_however_far_it_has_rolled) {
    camera->open_m = 4;
    auto* vehicle = world->add<Node3D>();
    vehicle->set_position({0, 0, 2.5f});
    auto* wheel = vehicle->add<MeshInstance>(ball(12));
    wheel->set_settings({.gives_way = true});
    // The box is in the vehicle's space and reaches from z = 1.5 to 7.5 in the world. The wheel
    // stands at z = 7, behind the player at 4 m, and fades only because the vehicle does.
    wheel->give_way_with(*vehicle, {Vec3(-1), {1, 1, 5}});
    // No turn, about a quarter and about half a turn, in radians. The box must not roll with the
    // wheel, or its long end would swing away.
    for (const float rolled : {0.0f, 1.6f, 3.1f}) {
        wheel->set_transform({{0, -1, 4.5f}, from_angles({rolled, 0, 0}), Vec3(0.5f)});
        draw();
        EXPECT_EQ(plan.opaque.size(), 0u) << rolled;
        EXPECT_EQ(plan.see_through.size(), 1u) << rolled;
    }
    // The box now begins at z = 7, beyond the player, so the wheel is solid again.
    vehicle->set_position({0, 0, 8});
    draw();
    EXPECT_EQ(plan.opaque.size(), 1u);
}

TEST_F(World, glass_before_the_player_fades_like_the_wall_around_it) {
    camera->open_m = 4;
    auto* pane = world->add<MeshInstance>(ball(12));
    Material glass;
    glass.blend = Blend::blended;
    pane->set_material(glass);
    pane->set_settings({.gives_way = true});
    // Glass is see-through anyway, so counting calls would tell nothing; the fading is read from
    // the alpha in the packed tint. The pane is the only object, hence index 0, and a pane that is
    // not drawn gives 0, which the test below for more than 0 would catch.
    const auto alpha = [&](float z) {
        pane->set_position({0, 0, z});
        draw();
        return plan.instances.empty() ? 0 : glm::unpackHalf4x16(plan.instances[0].tint).w;
    };
    EXPECT_EQ(alpha(8), 1);
    const float before = alpha(2);
    EXPECT_GT(before, 0);
    EXPECT_LT(before, 0.5f);
}

TEST_F(World, the_material_in_effect) {
    auto mesh = std::make_shared<MeshData>(box_mesh(Vec3(1)));
    Material own, surface, whole;
    own.name = "own", surface.name = "surface", whole.name = "whole";
    mesh->materials = {own};
    // The box's 36 indices are split into two surfaces of 18, both with material 0, so each draw
    // gives two names.
    mesh->surfaces = {{0, 18, 0}, {18, 18, 0}};
    mesh->finish();
    auto* box = world->add<MeshInstance>(mesh);
    box->set_position({0, 0, 5});
    auto shown = [&] {
        draw();
        std::vector<std::string> names;
        for (const DrawCall& call : plan.opaque) names.push_back(world->part<DrawWorld>().kinds()[call.kind].material->value.name);
        // Sorted because the order of the calls does not matter here.
        std::sort(names.begin(), names.end());
        return names;
    };
    using Names = std::vector<std::string>;
    EXPECT_EQ(shown(), (Names{"own", "own"}));
    box->set_surface_override(0, 1, surface);
    EXPECT_EQ(shown(), (Names{"own", "surface"}));
    // An override for the whole mesh wins over the one for surface 1, which in turn wins over the
    // mesh's own material.
    box->set_override(0, whole);
    EXPECT_EQ(shown(), (Names{"whole", "whole"}));
    EXPECT_EQ(box->material(0, 1).name, "whole");
    box->clear_overrides();
    EXPECT_EQ(shown(), (Names{"own", "own"}));
}

TEST_F(World, order_of_priorities_and_of_see_through_things) {
    const MeshPtr mesh = ball(8);
    auto put = [&](float z, int priority, Blend blend) {
        Material m;
        m.priority = priority;
        m.blend = blend;
        auto* node = world->add<MeshInstance>(mesh);
        node->set_material(m);
        node->set_position({0, 0, z});
    };
    put(4, 2, Blend::opaque);
    put(9, -2, Blend::opaque);
    put(3, 0, Blend::blended);
    put(8, 0, Blend::blended);
    put(20, 10, Blend::blended);
    draw();
    ASSERT_EQ(plan.opaque.size(), 2u);
    // The lower priority comes first, although its sphere stands at z = 9 and the other at z = 4.
    EXPECT_EQ(world->part<DrawWorld>().kinds()[plan.opaque[0].kind].material->value.priority, -2);
    std::vector<float> depths;
    for (const DrawCall& call : plan.see_through)
        for (uint32_t i = 0; i < call.count; ++i) depths.push_back(plan.instances[call.first + i].rows[2].w);
    // Priority goes before depth: the two of priority 0 run from far to near, 8 then 3, and the
    // farthest comes last because its priority is 10.
    EXPECT_EQ(depths, (std::vector<float>{8, 3, 20}));
}

TEST_F(World, soft_things_of_a_kind_near_each_other_are_drawn_in_one_call) {
    const MeshPtr mesh = ball(8);
    Material mist, spray;
    mist.blend = spray.blend = Blend::blended;
    spray.roughness = 0.5f;
    for (int i = 0; i < 6; ++i) {
        auto* drop = world->add<MeshInstance>(mesh);
        drop->set_material(i % 2 ? mist : spray);
        drop->set_position({0, 0, 8 + 0.1f * static_cast<float>(i)});
        // The materials alternate from z = 8.0 to 8.5, so strict sorting by depth would need six
        // calls. With a step of 4 m such small differences no longer count, and each material gets
        // one call.
        drop->set_settings({.sorting_step = 4});
    }
    draw();
    ASSERT_EQ(plan.see_through.size(), 2u);
    EXPECT_EQ(plan.see_through[0].count + plan.see_through[1].count, 6u);
}

TEST_F(World, detail_gives_way_to_the_budget) {
    const MeshPtr fine = ball(48), middle = ball(16), coarse = ball(6);
    auto* store = world->add<InstanceStore>(fine, std::vector<MeshPtr>{middle, coarse});
    for (int i = 0; i < 2000; ++i)
        store->add_place({{static_cast<float>(i % 40 - 20), 0, static_cast<float>(i / 40 + 3)}, {1, 0, 0, 0}, Vec3(1)});
    draw(1 << 30);
    // What the scene costs when the budget is no limit. The check below takes the smaller of this
    // and the budget, since a scene cannot use more than it has.
    const int free = plan.triangles;
    for (const int budget : {200000, 60000, 20000}) {
        draw(budget);
        EXPECT_LE(plan.triangles, budget);
        EXPECT_GT(plan.triangles, std::min(free, budget) / 2) << "the budget is there to be used";
    }
    EXPECT_LT(plan.density, 0.05f);
}

// Every second picture draws a shadow anew, and has less left for the rest.
TEST_F(World, who_stands_still_sees_no_detail_come_and_go) {
    auto* store = world->add<InstanceStore>(ball(48), std::vector<MeshPtr>{ball(16), ball(6)});
    for (int i = 0; i < 400; ++i)
        store->add_place({{static_cast<float>(i % 20 - 10), 0, static_cast<float>(i / 20 + 3)}, {1, 0, 0, 0}, Vec3(1)});
    for (const auto& [poor, rich] : {std::pair(20000, 90000), {40000, 1 << 30}}) {
        draw(poor);
        const int shown = plan.triangles;
        for (int i = 0; i < 60; ++i) {
            // Detail may drop at once, but must not rise when a rich picture comes between poor
            // ones, or it would flicker. It starts from what the poor budget allowed.
            draw(i % 2 ? poor : rich);
            ASSERT_EQ(plan.triangles, shown) << poor << " in picture " << i;
        }
        // Sixty pictures in a row with enough room must bring the density back to its default. The
        // second pair then starts from full detail again.
        for (int i = 0; i < 60; ++i) draw(i < 20 ? rich : 1 << 30);
        EXPECT_EQ(plan.density, PlanSettings().density) << "what has room for long comes back";
    }
}

// One picture in a hundred draws the wide shadow: whoever stands still would see parts vanish in it.
TEST_F(World, a_shadow_drawn_now_and_then_takes_no_detail_from_the_picture) {
    auto* store = world->add<InstanceStore>(ball(48), std::vector<MeshPtr>{ball(16), ball(6)});
    for (int i = 0; i < 400; ++i)
        store->add_place({{static_cast<float>(i % 20 - 10), 0, static_cast<float>(i / 20 + 3)}, {1, 0, 0, 0}, Vec3(1)});
    draw(60000);
    const int without = plan.triangles;
    PlanShadow wide;
    place_around({0, 0, 20}, glm::normalize(Vec3(0.3f, -1, 0.2f)), 130, 1024, wide);
    // A shadow marked so is paid from apart_budget and not from the 60000 triangles of the
    // picture.
    wide.apart = true;
    draw(60000, {&wide, 1});
    EXPECT_EQ(plan.triangles, without);
    EXPECT_GT(plan.shadow_triangles, 0);
    EXPECT_LE(plan.shadow_triangles, PlanSettings().apart_budget);
}

TEST_F(World, a_rough_form_is_only_for_what_is_small) {
    const MeshPtr fine = ball(24), middle = ball(12);
    const auto rough = std::make_shared<MeshData>(*ball(6));
    rough->up_to_px = 50;
    auto* store = world->add<InstanceStore>(fine, std::vector<MeshPtr>{middle, rough});
    store->set_count(1);
    for (const auto& [metres, shown] : {std::pair(4.0f, middle), {30.0f, MeshPtr(rough)}}) {
        store->set_place(0, {{0, 0, metres}, {1, 0, 0, 0}, Vec3(1)});
        // The budget is just enough for the middle form. At 4 m the rough one is cheaper but too
        // large on screen for its 50 px; at 30 m it looks 7.5 times smaller and is taken.
        draw(middle->triangles());
        EXPECT_EQ(plan.triangles, shown->triangles()) << metres;
    }
}

TEST_F(World, a_store_keeps_the_number_of_each_place) {
    auto* store = world->add<InstanceStore>(ball(8));
    store->set_count(3);
    for (int i = 0; i < 3; ++i) store->set_place(i, {{0, 0, 5.0f + static_cast<float>(i)}, {1, 0, 0, 0}, Vec3(1)});
    store->show(1, false);
    draw();
    EXPECT_EQ(plan.objects, 2);
    store->show(1, true);
    store->set_place(1, {{0, 0, -9}, {1, 0, 0, 0}, Vec3(1)});
    store->set_position({0, 0, 1});
    draw();
    ASSERT_EQ(plan.objects, 2);
    // Place 0 is at z = 5 and the store was moved by 1. Place 1 ends up at -8, behind the camera,
    // which leaves two objects.
    EXPECT_EQ(plan.instances[0].rows[2].w, 6);
    store->set_count(0);
    draw();
    EXPECT_EQ(plan.objects, 0);
    EXPECT_EQ(world->part<DrawWorld>().row_count(), 0);
}

TEST_F(World, points_and_pixels) {
    camera->set_position({3, 2, 1});
    camera->look_at({10, 0, 20});
    const Vec2 size(1280, 720);
    const Vec3 point(8, 1, 15);
    const Vec2 pixel = camera->to_screen(point, size);
    const Camera3D::Ray ray = camera->ray(pixel, size);
    // The cross product is zero when the point lies on the ray, so to_screen() and ray() must undo
    // each other.
    EXPECT_NEAR(glm::length(glm::cross(point - ray.from, ray.way)), 0, 1e-3);
    EXPECT_FALSE(camera->behind(point));
    EXPECT_TRUE(camera->behind({-5, 3, -20}));
    EXPECT_NEAR(camera->to_screen(Vec3(10, 0, 20), size).x, 640, 0.1);
    // What lies to the right appears to the right.
    EXPECT_GT(camera->to_screen(camera->world_position() + camera->forward() * 5.0f + camera->right(), size).x, 640);
}

TEST_F(World, particles_live_and_end) {
    ParticleStyle sparks;
    sparks.count = 40;
    sparks.life_s = {0.5f, 1};
    sparks.burst = true;
    auto* burst = world->add<Particles>(sparks);
    burst->set_position({0, 0, 6});
    sparks.burst = false;
    auto* smoke = world->add<Particles>(sparks);
    // Nothing is as high as 9 here, so kept_out never gets a particle.
    sparks.begins_at = [](const Vec3& place) { return place.y > 9; };
    auto* kept_out = world->add<Particles>(sparks);
    int ended = 0;
    burst->finished.connect([&] { ++ended; });
    world->part<DrawWorld>().seen_from({0, 0, 0}, 100);
    auto run = [&](int frames) {
        for (int i = 0; i < frames; ++i) tree.run_frame(1 / 30.0f);
    };
    run(2);
    EXPECT_EQ(burst->alive(), 40);
    EXPECT_EQ(kept_out->alive(), 0);
    draw();
    EXPECT_GE(plan.objects, 40);
    // Forty more frames are 1.33 s, longer than the longest life of 1 s: the burst is over and has
    // said so once, while the smoke is renewed all the time.
    run(40);
    EXPECT_EQ(burst->alive(), 0);
    EXPECT_EQ(ended, 1);
    EXPECT_NEAR(smoke->alive(), 40, 12);
    smoke->set_emitting(false);
    run(5);
    EXPECT_GT(smoke->alive(), 0) << "the living ones finish";
    run(30);
    EXPECT_EQ(smoke->alive(), 0);
    burst->restart();
    run(1);
    EXPECT_EQ(burst->alive(), 40);
}

TEST_F(World, no_spray_is_cut_off_by_the_water_it_falls_into) {
    ParticleStyle spray;
    spray.count = 30;
    spray.size = {0.5f, 2};
    spray.spread = 1;
    spray.local = true;
    spray.stays_over = -0.1f;
    world->add<Particles>(spray)->set_position({0, 3, 6});
    world->part<DrawWorld>().seen_from({0, 0, 0}, 100);
    for (int i = 0; i < 30; ++i) tree.run_frame(1 / 30.0f);
    draw();
    // Keeps the loop below from passing on an empty plan.
    EXPECT_GT(plan.objects, 20);
    for (const Plan::Seen& seen : plan.seen) {
        const InstanceData& place = world->part<DrawWorld>().instances()[seen.row];
        // Half the height taken from the centre gives the lower edge. The spray starts at y = 3
        // and may reach 0.1 below that, so the limit is 2.9, less a little for rounding; a drop 2
        // m high needs its centre at 3.9 or more.
        EXPECT_GE(place.rows[1].w - place.rows[1].y / 2, 2.899f);
    }
}
