#include "game/build_mode/pick.h"

#include "rules/animals.h"
#include "rules/building_place.h"
#include "rules/plot_queries.h"

#include <algorithm>

namespace {

// Lamps, signs and flower pots are small: one need not hit them.
const Building* free_thing_near(const BuildRay& ray, const Property& plot) {
    constexpr float NEAREST_M = 0.2f, SLACK_M = 0.55f, SLACK_SHARE = 0.1f, MIDDLE_M = 0.35f;
    const Building* found = nullptr;
    float best = INFINITY;
    for (const Building& building : plot.buildings) {
        if (building.place_uid <= 0) continue;
        const Vec3 middle(building.pos_x, building.pos_y + MIDDLE_M, building.pos_z);
        const float along = glm::dot(middle - ray.from, ray.way);
        if (along <= NEAREST_M) continue;
        const float beside = glm::distance(middle, ray.at(along));
        if (beside > std::max(SLACK_M, SLACK_SHARE * along) || beside / along >= best) continue;
        best = beside / along;
        found = &building;
    }
    return found;
}

}  // namespace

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
    if (!meant) return {};
    // Of equal pieces on each other the uppermost goes, so that nothing is left hanging.
    for (const Building& b : plot.buildings)
        if (meant->place_uid <= 0 && b.building_id == meant->building_id && b.cell_x == meant->cell_x && b.cell_y == meant->cell_y &&
            b.rotation == meant->rotation && b.pos_y > meant->pos_y)
            meant = &b;
    return {*meant};
}

BuildPick pick_to_delete(const BuildRay& ray, const Property& plot, const Building* aimed, const Animal* near) {
    if (near) return {*near};
    const auto ground = ray.ground();
    if (BuildPick building = pick_building(ray, plot, aimed)) return building;
    if (!ground) return {};
    const Cell cell = PBC::local_to_cell(*ground);
    for (const TileLayer layer : {TileLayer::wall, TileLayer::ground}) {
        const Tile* tile = PlotQueries::get_tile_layer(plot, cell.cell_x, cell.cell_y, layer);
        if (tile && !tile->crop_type) return {*tile};
    }
    return {};
}

std::string_view held_down_by(const Property& plot, const Building& building) {
    switch (BuildingCatalog::def(building.building_id).role) {
    case BuildingRole::warehouse: return plot.storage_used > 0 ? "ui.build_mode.wh_not_empty" : "";
    case BuildingRole::silo: return plot.silo_used > 0 ? "ui.build_mode.silo_not_empty" : "";
    case BuildingRole::animal_pen: return PlotQueries::count_animals_in_pen_building(plot, building) > 0 ? "ui.build_mode.animals_out" : "";
    default: return "";
    }
}
