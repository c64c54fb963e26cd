// Small pictures, drawn without a window and looked at where it matters.
#include "base/log.h"
#include "base/time.h"
#include "engine/render/camera3d.h"
#include "engine/render/environment.h"
#include "engine/render/lights.h"
#include "engine/render/model_instance.h"
#include "engine/render/picture_queue.h"
#include "engine/render/renderer.h"
#include "engine/render/view3d.h"
#include "engine/scene/scene_tree.h"
#include "engine/window/window.h"

#include <gtest/gtest.h>

namespace {

constexpr IVec2 SIZE(160, 90);

// Draws a world of its own for each test, while one hidden window and one renderer serve the whole
// suite. What a test changes in the renderer therefore stays for the next one, unlike changes to
// tree, world, camera or environment.
struct Picture : testing::Test {
    static void SetUpTestSuite() {
        std::string error;
        window = Window::open({.size = SIZE, .hidden = true}, error);
        ASSERT_TRUE(window) << error;
        renderer = std::make_unique<Renderer>();
    }
    static void TearDownTestSuite() {
        // The reverse of the order in SetUpTestSuite: the renderer goes while its window is still
        // open.
        renderer.reset();
        window.reset();
    }
    static std::unique_ptr<Window> window;
    static std::unique_ptr<Renderer> renderer;

    SceneTree tree;
    World3D* world = tree.root().add<World3D>();
    Camera3D* camera = world->add<Camera3D>();
    Environment* environment = world->add<Environment>();

    // Black background and no fog, so that whatever colour a test finds comes from the things it
    // has placed.
    void SetUp() override {
        environment->sky = SkyKind::color;
        environment->background = {0, 0, 0};
        environment->fog = false;
        camera->make_current();
    }
    // Runs one frame of the tree, draws it and reads one pixel. The place is given in fractions of
    // the picture, from 0 up to but not including 1. Each call also moves time on by 0.016 s.
    Vec3 pixel(Vec2 at) {
        tree.run_frame(0.016f);
        renderer->draw_frame(tree, SIZE, {});
        return of(renderer->read_picture(SIZE), at);
    }
    // Row times width plus column, times 4 bytes. The middle of a picture of 160 by 90 is row 45,
    // column 80, so byte (45 * 160 + 80) * 4 = 29120. The colours come back as 0 to 255.
    static Vec3 of(const Image& image, Vec2 at) {
        const auto* p =
            &image.rgba[(size_t(at.y * static_cast<float>(image.height)) * image.width + size_t(at.x * static_cast<float>(image.width))) *
                        4];
        return Vec3(p[0], p[1], p[2]);
    }
    // Unlit, so the colour shows without any lamp in the world.
    static Material plain(const Color& color) {
        Material m;
        m.color = color;
        m.unlit = true;
        return m;
    }
};
std::unique_ptr<Window> Picture::window;
std::unique_ptr<Renderer> Picture::renderer;

}  // namespace

TEST_F(Picture, things_stand_where_the_camera_sees_them) {
    world->add<MeshInstance>(box_mesh(Vec3(1)), plain({1, 0, 0}))
        ->set_position({-1.5f, 0, 4});  // +x lies to the left when looking along +z
    world->add<MeshInstance>(box_mesh(Vec3(1)), plain({0, 1, 0}))->set_position({1.5f, 0, 4});
    EXPECT_GT(pixel({0.68f, 0.5f}).x, 150);
    EXPECT_GT(pixel({0.32f, 0.5f}).y, 150);
    EXPECT_EQ(pixel({0.5f, 0.05f}), Vec3(0));
}

TEST_F(Picture, a_wall_shades_the_ground) {
    auto* sun = world->add<SunLight>();
    sun->set_direction(radians(45), 0);  // from +z, behind the wall
    world->add<MeshInstance>(plane_mesh(40, 40), Material{});
    // The wall is 4 m high and the sun stands at 45 degrees, so its shadow reaches about 4 m
    // towards -z. The point at z = -2 lies in it, the one at z = -6 does not.
    world->add<MeshInstance>(box_mesh({6, 4, 0.3f}), Material{})->set_position({0, 2, 0});
    camera->set_position({0, 12, -8});
    camera->look_at({0, 0, -3});
    // to_screen() gives pixels and pixel() wants fractions, hence the division by the size.
    const Vec2 size(SIZE), shaded = camera->to_screen({0, 0, -2}, size) / size, lit = camera->to_screen({0, 0, -6}, size) / size;
    const Vec3 dark = pixel(shaded), bright = pixel(lit);
    EXPECT_LT(dark.x, bright.x * 0.85f);
    EXPECT_GT(dark.z, dark.x) << "shade is cool, never black";
    EXPECT_GT(dark.x, 30);
}

TEST_F(Picture, many_lamps_light_a_wall_and_never_burn_it_out) {
    world->add<MeshInstance>(box_mesh({2, 2, 0.3f}), Material{})->set_position({0, 0, 4});
    float darker = pixel({0.5f, 0.5f}).z;
    for (int i = 0; i < 8; ++i) {
        auto* lamp = world->add<Lamp>();
        lamp->set_position({static_cast<float>(i) * 0.4f - 1.4f, 0, 2});
        // Blue is the weakest part of this light, and it is the channel the test reads.
        lamp->color = {1, 0.92f, 0.75f};
        lamp->energy = 3.5f;
        lamp->range_m = 10;
        camera->lamps = {};  // which chooses anew, and fades none in
        const float now = pixel({0.5f, 0.5f}).z;
        // The brightness so far may be missed by one step of 255, for rounding; beyond that no
        // added lamp may darken the wall.
        EXPECT_GE(now + 1, darker) << "lamp " << i;
        darker = now;
    }
    EXPECT_GT(darker, 120);
    EXPECT_LT(darker, 250);
}

TEST_F(Picture, negative_scale_keeps_the_outside_outside) {
    // A half turn about y, written as a scale.
    auto* box = world->add<MeshInstance>(box_mesh(Vec3(2)), plain({0, 0, 1}));
    // Two negative factors cancel out, so this is a true turn and the faces keep their winding.
    // The scale of -1, 1, 1 further down mirrors the box and reverses the winding. If the wrong
    // faces were left out then, the red box inside would show and the blue would be missing.
    box->set_transform({{0, 0, 5}, {1, 0, 0, 0}, {-1, 1, -1}});
    world->add<MeshInstance>(box_mesh(Vec3(1)), plain({1, 0, 0}))->set_position({0, 0, 5});  // hidden inside
    EXPECT_GT(pixel({0.5f, 0.5f}).z, 150);
    box->set_scale(Vec3(-1, 1, 1));
    EXPECT_GT(pixel({0.5f, 0.5f}).z, 150);
    box->set_scale(Vec3(1));
    EXPECT_GT(pixel({0.5f, 0.5f}).z, 150);
}

TEST_F(Picture, views_have_worlds_of_their_own) {
    auto* view = tree.root().add<View3D>(64, 64);
    view->clear_background = true;
    view->world().add<MeshInstance>(box_mesh(Vec3(1)), plain({1, 1, 0}))->set_position({0, 0, 3});
    Image taken;
    // The picture is not there yet; it is delivered while pixel() draws below. Had it not come,
    // the check of the width would stop the test before an empty image is read.
    view->take_picture([&](const Image& image) { taken = image; });
    EXPECT_EQ(pixel({0.5f, 0.5f}), Vec3(0)) << "the window's world knows nothing of it";
    ASSERT_EQ(taken.width, 64);
    EXPECT_GT(of(taken, {0.5f, 0.5f}).x, 150);
    // The fourth byte is the alpha of the first pixel, which is 0 because the background is
    // cleared.
    EXPECT_EQ(taken.rgba[3], 0) << "nothing stands in its corner";
}

TEST_F(Picture, a_queue_takes_many_pictures) {
    auto* queue = tree.root().add<PictureQueue>();
    auto* page = tree.root().add<Node>();
    auto* closed = tree.root().add<Node>();
    std::vector<int> reds;
    // The fourth request belongs to closed, which is freed before any frame runs, so only six
    // pictures come. The maker takes i by value, as it is called long after the loop has ended.
    for (int i = 0; i < 7; ++i)
        queue->take(
            i == 3 ? closed : page, 32,
            [i](World3D& stage, Camera3D&) {
            stage.add<MeshInstance>(box_mesh(Vec3(1)), plain({static_cast<float>(i + 1) / 8, 0, 0}))->set_position({0, 0, 2});
            },
            [&](const Image& image) { reds.push_back(image.rgba[(16 * 32 + 16) * 4]); });
    closed->free();
    // Called only to let frames pass; the pixel itself is of no interest.
    for (int frame = 0; frame < 6; ++frame) pixel({0, 0});
    ASSERT_EQ(reds.size(), 6u) << "nobody waits for the fourth any more";
    EXPECT_TRUE(std::is_sorted(reds.begin(), reds.end()));
    // Red grows from 1/8 for the first model to 7/8 for the last, so an order mixed up or a model
    // left standing would show.
    EXPECT_LT(reds[0] + 20, reds[5]) << "each shows its own model";
    EXPECT_EQ(queue->waiting(), 0);
}

TEST_F(Picture, the_interface_lies_over_the_world) {
    CanvasList list;
    // Two triangles cover the left half, 80 by 90 pixels, in full green. The clip below keeps the
    // upper 45 rows, so only the upper left quarter is painted, and the three pixels test inside,
    // below and beside it.
    list.vertices = {{0, 0, 0, 0, 0xFF00FF00}, {80, 0, 1, 0, 0xFF00FF00}, {80, 90, 1, 1, 0xFF00FF00}, {0, 90, 0, 1, 0xFF00FF00}};
    list.indices = {0, 1, 2, 0, 2, 3};
    list.batches = {{.clip = {0, 0, 160, 45}, .first = 0, .count = 6}};
    const CanvasList* lists[] = {&list};
    renderer->draw_frame(tree, SIZE, lists);
    const Image image = renderer->read_picture(SIZE);
    EXPECT_EQ(of(image, {0.25f, 0.25f}), Vec3(0, 255, 0));
    EXPECT_EQ(of(image, {0.25f, 0.75f}), Vec3(0)) << "cut off by its clip";
    EXPECT_EQ(of(image, {0.75f, 0.25f}), Vec3(0));
}

// What weak machines leave off must still work.
TEST_F(Picture, every_setting_draws) {
    world->add<SunLight>()->set_direction(radians(50), 0.5f);
    world->add<Lamp>()->set_position({0, 2, 3});
    world->add<MeshInstance>(box_mesh(Vec3(2)), Material{})->set_position({0, 0, 5});
    environment->glow = environment->ambient_shade = environment->fog = true;
    for (const SkyKind sky : {SkyKind::procedural, SkyKind::panorama, SkyKind::clear}) {
        environment->sky = sky;
        // Three skies with four settings each make twelve pictures. The default settings come
        // last, which leaves the shared renderer as the other tests expect it.
        for (const RenderSettings& s : {RenderSettings{.glow = true, .ambient_shade = true}, RenderSettings{.scale = 0.72f, .samples = 2},
                                        RenderSettings{.cascades = 3}, RenderSettings{}}) {
            renderer->set_settings(s);
            EXPECT_GT(pixel({0.5f, 0.5f}).y, 40);
        }
    }
}

TEST_F(Picture, who_fades_in_shallow_water_still_stands_in_it) {
    Material surface;
    surface.shader = id("stylized_water");
    surface.blend = Blend::blended;
    surface.parameters = {{id("color_shallow"), {0, 0, 1, 1}}, {id("color_deep"), {0, 0, 1, 1}}, {id("water_look"), {0.6f, 0, 0.5f, 0}}};
    world->add<MeshInstance>(plane_mesh(20, 20), surface)->set_settings({.sorting_offset = -20});
    world->add<SunLight>()->set_direction(radians(60), 0);
    camera->set_position({0, 3, -4});
    camera->look_at({0, 0, 0});
    // The distance from the camera to the point it looks at: 3 up and 4 back make 5. The post
    // stands nearer than that and gives way.
    camera->open_m = 5;
    // Both points lie on the front of the post, at z = -1.2, one half a metre above the water and
    // one as far below.
    const Vec2 size(SIZE), above = camera->to_screen({0, 0.5f, -1.2f}, size) / size,
                           below = camera->to_screen({0, -0.5f, -1.2f}, size) / size;
    auto* post = world->add<MeshInstance>(box_mesh({0.4f, 2, 0.4f}), plain({1, 0, 0}));
    post->set_position({0, 0, -1});
    post->set_settings({.gives_way = true});
    // The same two pixels are taken with the post and without it. Above the water the red post
    // must lower the green; below it must add red but leave the green nearly as it was, since the
    // water still lies over it.
    const Vec3 above_it = pixel(above), below_it = pixel(below);
    post->set_visible(false);
    const Vec3 water_above = pixel(above), water_below = pixel(below);
    EXPECT_LT(above_it.y, water_above.y - 25) << "it fades, and is there";
    EXPECT_GT(below_it.x, water_below.x + 15) << "it goes on below ...";
    EXPECT_NEAR(below_it.y, water_below.y, 12) << "... under the water";
}

// Each named look builds, and shows its own kind of surface.
TEST_F(Picture, named_looks) {
    int faults = 0;
    // Counts every line in the log that is more than information, so a look that draws but
    // complains fails as well. The sink holds a reference to faults and must be removed before the
    // test ends.
    const int sink = add_log_sink([&](const LogLine& line) { faults += line.kind != LogKind::info; });
    world->add<SunLight>()->set_direction(radians(60), 0);
    camera->set_position({0, 3, -0.5f});
    camera->look_at({0, 0, 0});
    auto* slab = world->add<MeshInstance>(box_mesh({2, 0.2f, 2}), Material{});
    const struct {
        Id shader;
        std::vector<std::pair<Id, Vec4>> parameters;
        Blend blend;
        bool shown;
    } looks[] = {{id("paint_stamp_round"), {{id("strength"), Vec4(1)}, {id("uv_scale"), Vec4(0.4f)}}, Blend::blended, true},
                 {id("paint_stamp_round"), {{id("strength"), Vec4(0)}, {id("uv_scale"), Vec4(0.4f)}}, Blend::blended, false},
                 {id("paint_stamp_square"), {{id("strength"), Vec4(1)}, {id("uv_scale"), Vec4(0.4f)}}, Blend::blended, true},
                 {id("grass_03_wind"), {}, Blend::opaque, true},
                 {id("diy_floor_top_only"), {{id("yoff"), Vec4(0.002f)}}, Blend::opaque, true},
                 {id("diy_floor_edge"), {{id("side_zoff"), Vec4(-0.002f)}}, Blend::opaque, true},
                 {id("diy_wall_parity"), {{id("zoff"), Vec4(0.002f)}, {id("half_len"), Vec4(1)}}, Blend::opaque, true},
                 {id("diy_foundation_paint"), {}, Blend::opaque, true},
                 {id("diy_floor_top_ghost"), {{id("ghost_color"), Vec4(0, 1, 0, 0.8f)}}, Blend::blended, true}};
    for (const auto& look : looks) {
        Material m;
        m.shader = look.shader;
        m.parameters = look.parameters;
        m.blend = look.blend;
        slab->set_material(m);
        // The background is black, so green above 60 means that the slab is seen. The stamp with
        // strength 0 must leave the pixel dark.
        EXPECT_EQ(pixel({0.5f, 0.5f}).y > 60, look.shown) << look.shader.text();
    }
    EXPECT_EQ(faults, 0);
    remove_log_sink(sink);
}

TEST_F(Picture, what_waits_for_its_shader_comes_a_little_later) {
    world->add<MeshInstance>(box_mesh(Vec3(3)), plain({0, 1, 0}))->set_position({0, 0, 4});
    auto* view = world->add<View3D>(16, 16, camera);
    view->set_when(View3D::When::once);
    // A renderer of its own has no shaders ready, unlike the shared one that earlier tests have
    // used.
    Renderer fresh;
    auto draw = [&] {
        tree.run_frame(0.016f);
        // The last argument lets the renderer leave out what still waits for its shader, and the
        // camera counts that in left_out.
        fresh.draw_frame(tree, SIZE, {}, true);
        return of(fresh.read_picture(SIZE), {0.5f, 0.5f});
    };
    draw();
    // Draws until nothing is left out and the view has taken its one picture, which turns it from
    // once to never. After 60 s the loop gives up, and the checks below fail instead of the test
    // hanging.
    const Stopwatch watch;
    while ((camera->left_out > 0 || view->when() != View3D::When::never) && watch.ms() < 60000) draw();
    EXPECT_EQ(view->when(), View3D::When::never) << "a picture that is taken once was never whole";
    EXPECT_GT(draw().y, 150);
}
