/*
 * Turns a pointer ray into a copy of one thing on the plot: a building, an animal or a tile. The
 * pick functions try their candidates in a fixed order and stop at the first one found; the rest
 * tell why a thing must stay, or whether a foundation's sides show. Since BuildPick holds its
 * thing by value, it outlives changes to the plot's lists but does not follow them. Rays here are
 * in the plot's own coordinates, like the positions of its buildings.
 */
#include "game/build_mode/pick.h"

#include "rules/animals.h"
#include "rules/building_place.h"
#include "rules/error_texts.h"
#include "rules/plot_queries.h"
#include "rules/removal.h"

#include <algorithm>

// Compares by angle: the distance beside the ray divided by the distance along it. Something 0.5 m
// off at 10 m (0.05) thus beats something 0.3 m off at 3 m (0.1).
const Building* free_thing_near(const BuildRay& ray, const Property& plot) {
    constexpr float NEAREST_M = 0.2f, SLACK_M = 0.55f, SLACK_SHARE = 0.1f, MIDDLE_M = 0.35f;
    const Building* found = nullptr;
    float best = INFINITY;
    for (const Building& building : plot.buildings) {
        if (building.place_uid <= 0) continue;
        const Vec3 middle(building.pos_x, building.pos_y + MIDDLE_M, building.pos_z);
        const float along = glm::dot(middle - ray.from, ray.way);
        // Drops what lies behind the eye, and keeps the divisor below well above zero.
        if (along <= NEAREST_M) continue;
        const float beside = glm::distance(middle, ray.at(along));
        // The slack grows with the distance: 0.55 m up to 5.5 m away, then a tenth of the way, so
        // 1 m at 10 m.
        if (beside > std::max(SLACK_M, SLACK_SHARE * along) || beside / along >= best) continue;
        best = beside / along;
        found = &building;
    }
    return found;
}

const Building* bodiless_ahead(const BuildRay& ray, const Property& plot, float nearer_than) {
    constexpr float STEP_M = 0.2f, HIGH_M = 4;
    const Building* found = nullptr;
    for (const Building& building : plot.buildings) {
        const BuildingDef& def = BuildingCatalog::def(building.building_id);
        if (def.role != BuildingRole::production || def.collision != BuildingCollision::none) continue;
        for (float along = 0; along < nearer_than; along += STEP_M) {
            const Vec3 at = ray.at(along);
            const Cell cell = PBC::local_to_cell(at);
            if (at.y < 0 || at.y > HIGH_M || !BuildingCatalog::cell_in_building(building, cell.cell_x, cell.cell_y)) continue;
            // Lowering the limit ends this walk, and lets a later building win only if the ray
            // enters it sooner.
            nearer_than = along;
            found = &building;
        }
    }
    return found;
}

Text BuildPick::name() const {
    if (const Building* b = building()) return BuildingCatalog::label(b->building_id);
    if (const Animal* a = animal()) return AnimalCatalog::label(a->animal_id);
    return tile() ? PBC::tile_label(tile()->tile_id) : Text();
}

BuildPick pick_building(const BuildRay& ray, const Property& plot, const Building* aimed) {
    const Building* meant = aimed ? aimed : free_thing_near(ray, plot);
    const auto ground = ray.ground();
    if (const Cell cell = ground ? PBC::local_to_cell(*ground) : Cell{}; !meant)
        meant = PlotQueries::building_at_cell(plot, cell.cell_x, cell.cell_y);
    return meant ? BuildPick{*meant} : BuildPick();
}

bool shows_sides(const Building& foundation, std::span<const Building> buildings) {
    constexpr float SLACK_M = 0.3f;
    constexpr Vec2 WAYS[] = {{1, 0}, {-1, 0}, {0, 1}, {0, -1}};
    const Vec2 middle = BuildingCatalog::building_local_center_xz(foundation);
    // One open side is enough. A neighbour closes a side only if its middle is one cell away and
    // its level about the same, both to within 0.3 m; a foundation 0.5 m higher leaves the side
    // open.
    return std::any_of(std::begin(WAYS), std::end(WAYS), [&](Vec2 way) {
        return std::none_of(buildings.begin(), buildings.end(), [&](const Building& b) {
            return BuildingCatalog::def(b.building_id).role == BuildingRole::foundation &&
                std::fabs(b.pos_y - foundation.pos_y) < SLACK_M &&
                glm::distance(BuildingCatalog::building_local_center_xz(b), middle + way * PBC::CELL_SIZE) < SLACK_M;
        });
    });
}

BuildPick pick_to_delete(const BuildRay& ray, const Property& plot, const Building* aimed, const Animal* near) {
    if (near) return {*near};
    const auto ground = ray.ground();
    if (BuildPick building = pick_building(ray, plot, aimed)) return building;
    // Comes after the buildings, since those can be found without a point on the ground.
    if (!ground) return {};
    const Cell cell = cell_in_sight(ray, *ground, plot);
    // The wall layer is looked at first, so a cell that has both gives up its wall before its
    // ground.
    for (const TileLayer layer : {TileLayer::wall, TileLayer::ground})
        if (const Tile* tile = PlotQueries::get_tile_layer(plot, cell.cell_x, cell.cell_y, layer)) return {*tile};
    return {};
}

Text stays_there(const BuildRay& ray, const Property& plot) {
    constexpr float TRUNK_M = 1.2f, STEP_M = 0.4f;  // a tree is pointed at by its trunk as often as by its foot
    if (!ray.ground()) return {};
    // How far along the ray it is at that height over the plot. From 5 m up with way.y at -0.5,
    // the 1.2 m mark is at 7.6 and the ground at 10. The ground test above must come first,
    // because this divides by way.y.
    const auto down_to = [&](float height) { return (PBC::PLOT_SURFACE_Y + height - ray.from.y) / ray.way.y; };
    // An eye lower than the trunk mark starts at itself, not behind itself.
    for (float along = std::max(0.0f, down_to(TRUNK_M)); along < down_to(0); along += STEP_M) {
        const Cell cell = PBC::local_to_cell(ray.at(along));
        if (PlotQueries::get_tree_at(plot, cell.cell_x, cell.cell_y)) return "ui.build.tree_stays";
    }
    const Cell cell = cell_in_sight(ray, *ray.ground(), plot);
    return PlotQueries::get_tile_layer(plot, cell.cell_x, cell.cell_y, TileLayer::ground) ? Text("ui.build.soil_stays") : Text();
}

Text held_down_by(const Property& plot, const BuildPick& pick) {
    if (pick.tile() && pick.tile()->crop_type) return ErrorI18n::text("harvest crop first");
    const Placement::Verdict free = pick.building() ? Placement::can_take_away(plot, *pick.building()) : Placement::Verdict();
    if (free) return {};
    // pick.building() is not tested again here: a pick without a building has the default verdict,
    // which must count as free.
    switch (BuildingCatalog::def(pick.building()->building_id).role) {
    case BuildingRole::warehouse: return "ui.build_mode.wh_not_empty";
    case BuildingRole::silo: return "ui.build_mode.silo_not_empty";
    case BuildingRole::animal_pen: return "ui.build_mode.animals_out";
    default: return ErrorI18n::text(free.why_not);
    }
}
