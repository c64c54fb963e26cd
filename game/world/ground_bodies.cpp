/*
 * Gives solid bodies to a terrain's ground, edges, stones and trees. A job reads the ground in
 * slices and turns it into one shape at the end, while walls and stones are built once and handed
 * to the caller. Trees share a fixed pool of cylinders: collect() lists the trunks, and a timed
 * refill moves the cylinders to those nearest the player.
 */
#include "game/world/ground_bodies.h"

#include "base/log.h"
#include "engine/resources/load.h"
#include "engine/scene/scene_tree.h"
#include "engine/terrain/terrain_view.h"
#include "game/world/terrain_slots.h"
#include "rules/map.h"

#include <algorithm>

constexpr float REACH_M = 42, TICK_SEC = 0.35f, CYL_RADIUS = 0.45f, CYL_HEIGHT = 2.6f;
#ifdef __EMSCRIPTEN__
constexpr int POOL = 64;
#else
constexpr int POOL = 96;
#endif

// As fine as the picture: feet stand where the eye sees the ground.
GroundShape::GroundShape(std::shared_ptr<const Terrain> terrain)
    : _terrain(std::move(terrain)),
      _grid{.size = Terrain::GRID, .spacing = Terrain::SPACING, .corner = {-Terrain::HALF, 0, -Terrain::HALF}} {}

// Each call reads at most 64 rows of ground kinds and returns false until the grid is full; the
// size of _grid.hard is the only record of how far it got. The last call adds the heights and
// gives the grid away to the shape.
bool GroundShape::step() {
    constexpr size_t ROWS = 64;
    const size_t side = static_cast<size_t>(_grid.size), most = std::min(_grid.hard.size() + ROWS * side, side * side);
    _grid.hard.reserve(side * side);
    while (_grid.hard.size() < most) {
        const int at = static_cast<int>(_grid.hard.size());
        // Grid points past the last sample repeat it, so control() is not asked for a place beyond
        // SAMPLES - 1.
        const int x = std::min(at % _grid.size, Terrain::SAMPLES - 1), z = std::min(at / _grid.size, Terrain::SAMPLES - 1);
        const uint32_t control = _terrain->control(x, z);
        _grid.hard.push_back((Terrain::blend(control) < 0.5f ? Terrain::base_layer(control) : Terrain::overlay_layer(control)) ==
                             PAVED_SLOT);
    }
    if (most < side * side) return false;
    _grid.heights = _terrain->heights();
    if (_terrain->active_regions() < Terrain::REGIONS * Terrain::REGIONS) {  // level ground in place of what is missing
        // The gaps are filled in a copy, because the terrain holds the same heights. With no
        // heights at all, the grid starts as NAN throughout and becomes level plains.
        auto whole = _grid.heights ? std::make_shared<std::vector<float>>(*_grid.heights)
                                   : std::make_shared<std::vector<float>>(side * side, NAN);
        for (float& height : *whole)
            if (std::isnan(height)) height = MC::H_PLAINS;
        _grid.heights = std::move(whole);
    }
    shape = height_shape(std::move(_grid));
    return true;
}

std::unique_ptr<StaticBody> make_border_walls() {
    // LONG reaches past the map by THICK at both ends, so the walls overlap at the corners and
    // leave no gap there.
    constexpr float THICK = 8, HIGH = 400, LONG = 2 * Terrain::HALF + 2 * THICK;
    auto walls = std::make_unique<StaticBody>(BodyLook{}, nullptr, Transform{}, "MapBorderWalls");
    for (const float side : {-Terrain::HALF, Terrain::HALF}) {
        walls->add_shape(box_shape({LONG, HIGH, THICK}), {.position = {0, 150, side}});
        walls->add_shape(box_shape({THICK, HIGH, LONG}), {.position = {side, 150, 0}});
    }
    return walls;
}

// With rocks set it visits solid plants of kind "rock", otherwise all other solid ones. Absent
// regions and kind numbers outside the list are passed over.
template <class Use> static void each_solid(const Terrain& terrain, bool rocks, Use&& use) {
    const auto& kinds = terrain.foliage_kinds();
    for (int r = 0; r < Terrain::REGIONS * Terrain::REGIONS; ++r) {
        const TerrainRegion* region = terrain.region(r % Terrain::REGIONS, r / Terrain::REGIONS);
        if (!region) continue;
        for (const FoliagePlace& plant : region->foliage)
            if (plant.kind < kinds.size() && kinds[plant.kind].solid && (kinds[plant.kind].kind == "rock") == rocks) use(plant);
    }
}

std::unique_ptr<BodyStore> make_stones(const Terrain& terrain) {
    auto stones = std::make_unique<BodyStore>("Stones");
    std::vector<ShapePtr> shapes(terrain.foliage_kinds().size());
    each_solid(terrain, true, [&](const FoliagePlace& stone) {
        // Stones of one kind share a shape, built when the first of them turns up; turn and scale
        // belong to each body. A model without a part yields no body.
        ShapePtr& shape = shapes[stone.kind];
        if (!shape)
            if (const ModelPart* part = load<Model>(terrain.foliage_kinds()[stone.kind].model)->largest_part())
                shape = mesh_shape(*part->mesh);
        if (shape) stones->add_body(shape, {stone.position, from_yaw(stone.yaw), Vec3(stone.scale)});
    });
    return stones;
}

TreeTrunks::TreeTrunks(const TerrainView& terrain) : BodyStore("TreeTrunks"), _terrain(terrain) {
    join(id("wild_trees"));
    const ShapePtr cylinder = cylinder_shape(CYL_RADIUS, CYL_HEIGHT);
    // Layer 0 keeps a cylinder out of all collisions until it gets a trunk. refill() addresses
    // these bodies as 0 to POOL - 1, so they must be the first in the store.
    for (int i = 0; i < POOL; ++i) add_body(cylinder, {}, {.layer = 0});
    collect();
}

void TreeTrunks::collect() {
    _trunks.clear();
    each_solid(_terrain.terrain(), false, [this](const FoliagePlace& tree) { _trunks.push_back(tree.position); });
    // Makes the next frame refill at once instead of waiting out the current tick.
    _left = 0;
    run_frames(!_trunks.empty());
    log_info("[WorldTreeCol] troncos: %d · pool: %d", trunk_count(), POOL);
}

void TreeTrunks::frame(float delta_s) {
    _left -= delta_s;
    if (_left > 0) return;
    _left = TICK_SEC;
    if (const auto* player = tree()->first<Node3D>(id("player"))) refill(player->world_position());
}

void TreeTrunks::refill(const Vec3& around) {
    std::vector<std::pair<float, const Vec3*>> near;
    for (const Vec3& trunk : _trunks) {
        // Squared distance on the flat, height ignored: a trunk 30 m east and 30 m south gives
        // 1800, more than 42 * 42 = 1764, and is left out.
        const float dx = trunk.x - around.x, dz = trunk.z - around.z, away = dx * dx + dz * dz;
        if (away <= REACH_M * REACH_M) near.emplace_back(away, &trunk);
    }
    if (near.size() > POOL) {
        // Only which trunks are nearest matters, not their order, so a full sort is spared. The
        // pointers in near lead into _trunks and hold for this call only.
        std::nth_element(near.begin(), near.begin() + POOL, near.end());
        near.resize(POOL);
    }
    for (int i = 0; i < POOL; ++i) {
        const bool used = i < static_cast<int>(near.size());
        if (used) set_place(i, {.position = *near[i].second + Vec3(0, CYL_HEIGHT / 2, 0)});
        set_layer(i, used ? LAYER_FADES : 0);
    }
}
