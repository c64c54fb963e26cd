/*
 * Builds the shop text of a building from its record: one description and a list of figures. The
 * role gives a general description, which a row of ALONE replaces if the id is listed there. The
 * figures are then appended in the order in which they are to be read, each under its own
 * condition, so a plain piece may end up with few rows or none. It keeps no state and asks nothing
 * but the record and the item labels.
 */
#include "game/shops/building_copy.h"

#include "game/ui_kit/uit.h"

namespace {

Text size_of(const BuildingDef& def) { return {"shop.stat.val.size_cells", {def.footprint_w, def.footprint_h}}; }
// The sign is fixed, so this suits positive values only: 50 gives \"+50\", but -3 would give
// \"+-3\". The caller checks for a bonus above 0 first.
Text plus(int value) { return Text::plain("+" + std::to_string(value)); }

// Pattern and names grow together, one placeholder for one name. Empty ids are skipped before
// either grows: two animals and an empty place give \"%s, %s\" with two names.
Text animals_of(const BuildingDef& def) {
    std::string pattern;
    std::vector<TextArg> names;
    for (const Id animal : def.animals) {
        if (!animal) continue;
        pattern += pattern.empty() ? "%s" : ", %s";
        names.emplace_back(UIT::item_label(animal));
    }
    return Text::pattern(pattern, std::move(names));
}

// clang-format off
const struct { Id building; const char* about; } ALONE[] = {
    {id("building_barn_l1"), "shop.desc.barn_l1"},             {id("building_barn_l2"), "shop.desc.barn_l2"},
    {id("building_coop_l1"), "shop.desc.coop_l1"},             {id("building_storage_l1"), "shop.desc.storage_l1"},
    {id("building_storage_l2"), "shop.desc.storage_l2"},       {id("building_silo_l1"), "shop.desc.silo_l1"},
    {id("building_greenhouse_l1"), "shop.desc.greenhouse_l1"}, {id("building_windmill_l1"), "shop.desc.windmill_l1"},
    {id("building_parking_lot"), "shop.desc.parking_lot"},
};
// clang-format on

const char* about_stairs(std::string_view building) {
    if (building.starts_with("building_cozy_stairs")) return "shop.desc.cozy_stairs";
    if (building.starts_with("building_stone_stairs")) return "shop.desc.stone_stairs";
    return building.starts_with("building_wood_stairs") ? "shop.desc.wood_stairs" : "shop.desc.stairs";
}

// Roles without a text of their own, parking among them, end in the default; the parking lot gets
// its real text from ALONE.
const char* about_role(const BuildingDef& def) {
    switch (def.role) {
    case BuildingRole::animal_pen: return "shop.desc.pen_generic";
    case BuildingRole::warehouse: return "shop.desc.warehouse_generic";
    case BuildingRole::silo: return "shop.desc.silo_generic";
    case BuildingRole::house: return def.requires_floor ? "shop.desc.house_tropical" : "shop.desc.house_prefab";
    case BuildingRole::house_floor: return "shop.desc.house_floor";
    case BuildingRole::foundation: return "shop.desc.foundation";
    case BuildingRole::stairs: return about_stairs(def.id.text);
    case BuildingRole::roof: return "shop.desc.roof";
    case BuildingRole::decor: return def.house_door ? "shop.desc.house_door" : "shop.desc.decor";
    default: return "shop.desc.place_tab";
    }
}

}  // namespace

BuildingCopy building_copy(const BuildingDef& def) {
    BuildingCopy copy{about_role(def), {}};
    // Runs after the role has been asked, so that the text for the one building wins over the text
    // for its kind.
    for (const auto& row : ALONE)
        if (row.building == def.id) copy.about = row.about;
    if (def.role == BuildingRole::animal_pen) copy.stats.emplace_back("shop.stat.for", animals_of(def));
    if (def.animal_slots > 0) copy.stats.emplace_back("shop.stat.capacity", Text("shop.stat.val.n_animals", {def.animal_slots}));
    if (def.storage_bonus > 0) copy.stats.emplace_back("shop.stat.space", plus(def.storage_bonus));
    if (def.animal_slots > 0 || def.storage_bonus > 0) copy.stats.emplace_back("shop.stat.upgrade", "shop.stat.val.upgrade_u");
    if (def.id == id("building_greenhouse_l1")) copy.stats.emplace_back("shop.stat.growth", Text::plain("+25%"));
    if (def.id == id("building_windmill_l1")) copy.stats.emplace_back("shop.stat.rate", "shop.stat.val.rate_30h");
    if (def.role == BuildingRole::parking) copy.stats.emplace_back("shop.stat.account", "shop.stat.val.max_2");
    // At most one requirement is shown, and the floor goes before the support if a record asks for
    // both.
    if (def.requires_floor) copy.stats.emplace_back("shop.stat.requires", "shop.stat.val.tropical_floor");
    else if (def.requires_diy_support) copy.stats.emplace_back("shop.stat.requires", "shop.stat.val.diy_support");
    // Cells mean something only to what is placed on the grid, so other pieces show no size.
    if (def.placement_mode == PlaceMode::grid) copy.stats.emplace_back("shop.stat.size", size_of(def));
    return copy;
}
