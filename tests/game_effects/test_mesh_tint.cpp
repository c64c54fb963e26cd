/*
 * Checks that tints and flashes change the look of one model instance and can be taken back, while
 * others that share its mesh stay as they were. Colours are read back through material(), which
 * gives the look in force after overrides. The last test puts a flash over a tint and runs frames
 * until the flash is gone.
 */
#include "engine/scene/scene_tree.h"
#include "game/effects/hit_feedback.h"
#include "game/effects/mesh_tint.h"

#include <gtest/gtest.h>

namespace {

// A box whose upper and lower half have materials of their own.
ModelPtr two_colored() {
    // A box has 6 faces of 2 triangles, so 36 indices: each surface takes 18 of them and names its
    // material by index.
    MeshData mesh = box_mesh(Vec3(1));
    Material brick, roof;
    brick.color = {0.8f, 0.8f, 0.8f};
    brick.texture = "brick.png";
    roof.color = {0.5f, 0.2f, 0.2f};
    mesh.materials = {brick, roof};
    mesh.surfaces = {{0, 18, 0}, {18, 18, 1}};
    mesh.finish();
    return model_of(std::make_shared<MeshData>(mesh));
}

void expect_color(const Color& was, const Color& wanted) {
    EXPECT_NEAR(was.r, wanted.r, 1e-5f);
    EXPECT_NEAR(was.g, wanted.g, 1e-5f);
    EXPECT_NEAR(was.b, wanted.b, 1e-5f);
}

}  // namespace

TEST(MeshTint, each_surface_keeps_its_texture_and_tints_add_up) {
    const ModelPtr shared = two_colored();
    Node3D house;
    auto* walls = house.add<Node3D>()->add<ModelInstance>(shared);
    const auto* neighbour = house.add<ModelInstance>(shared);
    // Taken as a copy before the tint, to compare with later on.
    const Material own = neighbour->material(0, 0);

    // The tint is laid on the parent and reaches the model below it. Twice 0.5 makes a quarter:
    // green goes from 0.8 to 0.2 on the brick and from 0.2 to 0.05 on the roof, while red, times
    // 1, stays.
    MeshTint::apply_albedo_tint(walls->parent(), {1, 0.5f, 0.5f});
    MeshTint::apply_albedo_tint(walls->parent(), {1, 0.5f, 0.5f});
    expect_color(walls->material(0, 0).color, {0.8f, 0.2f, 0.2f});
    expect_color(walls->material(0, 1).color, {0.5f, 0.05f, 0.05f});
    EXPECT_EQ(walls->material(0, 0).texture, "brick.png");
    EXPECT_EQ(walls->material(0, 1).texture, "");
    EXPECT_EQ(neighbour->material(0, 0), own);

    MeshTint::clear_material_overrides(&house);
    EXPECT_EQ(walls->material(0, 0), own);
    // Setting a colour replaces what was there instead of multiplying: the roof's red of 0.5
    // becomes 0.
    MeshTint::set_albedo_color(&house, {0, 1, 0});
    expect_color(walls->material(0, 1).color, {0, 1, 0});
}

// An override set for the whole mesh carries a shader of its own, and a tint must leave it
// untouched rather than build a tinted copy over it.
TEST(MeshTint, a_named_look_over_the_whole_mesh_stays) {
    ModelInstance wall(two_colored());
    Material look;
    look.shader = id("diy_wall_parity");
    wall.set_override(0, look);
    MeshTint::apply_albedo_tint(&wall, {1, 0, 0});
    EXPECT_EQ(wall.material(0, 0), look);
}

// The flash has to give back the tinted look, not the mesh's own material. The second flash begins
// while the first still shows, so it must not take the flash for the look to restore. Ten frames
// of 0.016 s, 0.16 s in all, are enough for it to end.
TEST(HitFeedback, aFlashGivesBackTheLookItHid) {
    SceneTree tree;
    auto* house = tree.root().add<World3D>()->add<ModelInstance>(two_colored());
    MeshTint::apply_albedo_tint(house, {1, 0.5f, 0.5f});
    const Material worn = house->material(0, 1);
    HitFeedback::apply_hit_flash(house);
    HitFeedback::apply_hit_flash(house);
    EXPECT_TRUE(house->material(0, 1).unlit);
    for (int i = 0; i < 10; ++i) tree.run_frame(0.016f);
    EXPECT_EQ(house->material(0, 1), worn);
}
