/*
 * Fills a world with obstacles for walking, each a visible mesh with a matching physics body, and
 * hangs signs over them. Course::build goes through the tables here and the RAMPS and GAPS of the
 * header, and hands each entry to a small helper that adds the nodes. The floor box is 0.5 thick
 * around y = -0.25, so its top lies at y = 0 and the other heights count from there. Boxes are
 * placed by their center, which is why half heights turn up throughout.
 */
#include "tools/workshop/course.h"

#include "engine/physics/static_body.h"
#include "engine/render/model_instance.h"
#include "engine/render/signs.h"
#include "engine/resources/load.h"
#include "game/buildings/farm_building.h"
#include "game/plots/tile_vis.h"

namespace {

// clang-format off
const struct { Vec3 center, size; Color color; } BOXES[] = {
    {{20, -0.25f, 12}, {72, 0.5f, 56}, {0.34f, 0.38f, 0.32f}},    // the floor
    {{-6, 0.09f, 8}, {0.28f, 0.18f, 8}, {0.8f, 0.75f, 0.45f}},    // the curb
    {{32, 0.75f, 8}, {4, 1.5f, 4}, {0.65f, 0.35f, 0.45f}},        // drops
    {{38, 1.5f, 8}, {4, 3, 4}, {0.7f, 0.3f, 0.4f}},
    {{44, 3, 8}, {4, 6, 4}, {0.75f, 0.22f, 0.32f}},
};
constexpr float STEPS[] = {0.20f, 0.35f, 0.55f, 0.75f, 1.0f};
constexpr Vec3 ROCKS[] = {{22, 0.12f, 8}, {23.1f, 0.28f, 8.4f}, {24.2f, 0.18f, 7.6f}, {22.6f, 0.4f, 9.3f}, {23.8f, 0.22f, 9.8f}, {24.8f, 0.33f, 8.8f}};
// Matched to RAMPS by index, so a ramp added there needs a color here, or build reads past the
// end.
const Color RAMP_COLORS[] = {{0.45f, 0.7f, 0.4f}, {0.75f, 0.7f, 0.3f}, {0.85f, 0.5f, 0.25f}, {0.85f, 0.25f, 0.22f}, {0.75f, 0.22f, 0.32f}};
const struct { const char* words; Vec3 at; } SIGNS[] = {
    {"SPAWN", {0, 2.2f, -2}}, {"RAMPAS 15 / 30 / 45 / 60", {10, 2.4f, -10}}, {"ESCALONES 0.20-1.00", {10, 2.6f, 6}}, {"ESCALERA", {10, 3.4f, 14}},
    {"DESNIVEL PIES 10 / 18 / 28 / 40 cm", {10, 2.2f, 22}}, {"ROCAS", {22, 2.2f, 8}}, {"CAIDAS 1.5 / 3 / 6 m", {32, 4.2f, 8}},
    {"BORDILLO", {-6, 1.6f, 6}}, {"SOIL", {0, 2.6f, -2}}, {"COZY", {8, 2.6f, -2}}, {"FANTASY", {8, 2.2f, 6}},
};
constexpr Id COZY[] = {id("building_cozy_floor_01"), id("building_cozy_floor_02"), id("building_cozy_floor_03")};
constexpr Id FANTASY[] = {id("building_decor_fv_tile_01"), id("building_decor_fv_tile_02"), id("building_decor_fv_tile_03")};
// clang-format on

Material plain(const Color& color) {
    Material look;
    look.color = color;
    look.roughness = 0.85f;
    return look;
}

void add_box(World3D& world, const Vec3& center, const Vec3& size, const Color& color) {
    // Body and mesh get the same size and center, so feet meet what the eye sees.
    world.add<StaticBody>(BodyLook{}, box_shape(size))->set_position(center);
    world.add<MeshInstance>(box_mesh(size), plain(color))->set_position(center);
}

void add_ramp(World3D& world, const Course::Ramp& ramp, const Color& color) {
    // The length is measured along the ground, not up the slope: 8 long at 30 degrees rises 8 *
    // 0.577 = 4.62.
    const float high = ramp.length * std::tan(radians(ramp.angle_deg)), half = ramp.width / 2;
    // Relative to the foot, the middle of the low edge: 0 and 1 are that edge, 2 and 3 the ground
    // below the high end, 4 and 5 the top.
    const Vec3 corners[] = {{0, 0, -half},
                            {0, 0, half},
                            {ramp.length, 0, -half},
                            {ramp.length, 0, half},
                            {ramp.length, high, -half},
                            {ramp.length, high, half}};
    world.add<StaticBody>(BodyLook{}, hull_shape(corners))->set_position(ramp.foot);
    MeshData wedge;
    // Adds one flat side as a fan around its first corner: four corners give the triangles 0 1 2
    // and 0 2 3. Each side brings its own copies of the corners, so no vertex is shared across an
    // edge.
    const auto side = [&](std::initializer_list<int> around) {
        const auto first = static_cast<uint32_t>(wedge.positions.size());
        for (const int corner : around) wedge.positions.push_back(corners[corner]);
        for (uint32_t i = 2; i < around.size(); ++i) wedge.indices.insert(wedge.indices.end(), {first, first + i - 1, first + i});
    };
    // The slope, the upright back and the two flanks. The mesh has no underside, while the body is
    // a closed hull.
    side({0, 1, 5, 4}), side({2, 4, 5, 3}), side({0, 4, 2}), side({1, 3, 5});
    wedge.surfaces = {{0, static_cast<uint32_t>(wedge.indices.size())}};
    wedge.finish();
    Material look = plain(color);
    look.both_sides = true;
    world.add<MeshInstance>(std::move(wedge), look)->set_position(ramp.foot);
}

void add_sign(World3D& world, std::string words, const Vec3& at) {
    // Without the depth test a sign can be read through whatever stands before it.
    world.add<Label3D>(Text::plain(std::move(words)), LabelStyle{.size = 48, .color = {1, 1, 0.85f}, .outline = 8, .depth_test = false})
        ->set_position(at);
}

void add_soil(World3D& world, const Vec3& at) {
    const TileVis::TileBody& body = TileVis::body(PBC::TILE_SOIL);
    Node3D* cell = world.add<Node3D>();
    // Model and body hang below this one node, so their own offsets from TileVis count from the
    // cell and not from the world.
    cell->set_position(at);
    cell->add<ModelInstance>(load<Model>(TileVis::model_path(PBC::TILE_SOIL)))->set_transform(TileVis::model_place(PBC::TILE_SOIL));
    cell->add<StaticBody>(BodyLook{.layer = LAYER_SOIL, .surface = Surface::soil}, body.shape, body.place);
}

}  // namespace

void Course::build(World3D& world) {
    for (const auto& box : BOXES) add_box(world, box.center, box.size, box.color);
    for (size_t i = 0; i < std::size(RAMPS); ++i) {
        add_ramp(world, RAMPS[i], RAMP_COLORS[i]);
        // The same rise as in add_ramp, so the sign floats 1.1 above the top edge, halfway along
        // the ramp.
        const float high = RAMPS[i].length * std::tan(radians(RAMPS[i].angle_deg));
        add_sign(world, std::to_string(static_cast<int>(RAMPS[i].angle_deg)) + "°",
                 RAMPS[i].foot + Vec3(RAMPS[i].length / 2, high + 1.1f, 0));
    }
    // Half the height as center stands each step on the floor: 0.35 tall is centered at 0.175. At
    // 2.4 apart and 2.2 wide they leave 0.2 between them, so each is tried by itself.
    for (int i = 0; i < static_cast<int>(std::size(STEPS)); ++i)
        add_box(world, {10 + 2.4f * static_cast<float>(i), STEPS[i] / 2, 6}, {2.2f, STEPS[i], 3}, {0.4f, 0.55f, 0.75f});
    // A stair of solid blocks that all reach down to the floor. Each is 0.9 deep but 0.85 from the
    // next, so they overlap and leave no slit; the last is 8 * 0.22 = 1.76 high.
    for (int i = 0; i < 8; ++i) {
        const float high = 0.22f * static_cast<float>(i + 1);
        add_box(world, {10 + 0.85f * static_cast<float>(i), high / 2, 14}, {0.9f, high, 2.2f}, {0.5f, 0.48f, 0.72f});
    }
    // Two strips side by side along z, both standing on the floor. The left one ends at 0.12, the
    // right one at 0.12 + higher, so for 0.28 the tops are 0.12 and 0.40 and the feet differ by
    // just the stated amount.
    for (const Gap& gap : GAPS) {
        add_box(world, {-0.28f, 0.06f, gap.z}, {0.52f, 0.12f, 4.2f}, {0.7f, 0.55f, 0.3f});
        add_box(world, {0.28f, gap.higher / 2 + 0.06f, gap.z}, {0.52f, gap.higher + 0.12f, 4.2f}, {0.85f, 0.4f, 0.25f});
        add_sign(world, "+" + std::to_string(std::lround(gap.higher * 100)) + " cm", {0, gap.higher + 1.4f, gap.z - 1.6f});
    }
    // A rock's y is its center and half its height at once: 0.12 gives a box 0.24 tall that rests
    // on the floor.
    for (const Vec3& rock : ROCKS) add_box(world, rock, {0.85f, 2 * rock.y, 0.85f}, {0.5f, 0.46f, 0.42f});
    for (const float x : {-2.5f, 0.0f, 2.5f})
        for (const float z : {-2.5f, 0.0f, 2.5f}) add_soil(world, {x, 0, z});
    int next = 0;
    // Three kinds over three places in z, so each line along x repeats one kind.
    for (const float x : {5.0f, 7.5f, 10.0f})
        for (const float z : {-2.5f, 0.0f, 2.5f})
            world.add<FarmBuilding>(0, Building{.building_id = COZY[next++ % 3]}, Standing{.position = {x, 0, z}});
    next = 0;
    // Four places in z against three kinds shift the pattern by one with each x, so neighbors
    // differ in both directions.
    for (int x = 0; x < 5; ++x)
        for (int z = 0; z < 4; ++z)
            world.add<FarmBuilding>(0, Building{.building_id = FANTASY[next++ % 3]},
                                    Standing{.position = {5.2f + 0.4f * static_cast<float>(x), 0, 5.2f + 0.4f * static_cast<float>(z)}});
    for (const auto& sign : SIGNS) add_sign(world, sign.words, sign.at);
}
