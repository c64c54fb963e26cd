/*
 * Builds the description and the figures that a shop shows for a building. about_role() picks a
 * text from zone, kit piece and role, and item_purpose() replaces it when it has something to say.
 * The rows follow in reading order, partly from the record and partly from the DOES table. The
 * helpers that pick a key return an empty string for \"nothing to say\", and building_words() then
 * leaves the row out. In the chains of conditions the first match wins, so their order is part of
 * the result.
 */
#include "game/shops/building_words.h"

#include "game/ui_kit/item_purpose.h"
#include "game/ui_kit/uit.h"
#include "rules/progression.h"

#include <cmath>

namespace {

// A footprint of 1 by 1 gets a wording of its own; 2 by 3 is given as two numbers.
Text size_of(const BuildingDef& def) {
    if (def.footprint_w * def.footprint_h == 1) return "shop.stat.val.one_cell";
    return {"shop.stat.val.size_cells", {def.footprint_w, def.footprint_h}};
}
// What it holds before it is upgraded.
Text space_of(const BuildingDef& def) {
    // Silos and warehouses have separate capacity rules, both asked here for level 1 with the
    // bonus of this building. The row thus shows a whole capacity, not the bonus alone.
    return Text::pattern("%'d",
                         {def.role == BuildingRole::silo ? ProgressionCatalog::silo_capacity(1, def.storage_bonus)
                                                         : ProgressionCatalog::warehouse_capacity(1, def.storage_bonus)});
}

// An empty id adds neither placeholder nor name, so the two always match in number: two animals
// give \"%s, %s\". The comma depends on the pattern so far, not on the position, so a leading
// empty id leaves no stray comma.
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
// What a building is good for, beside the figures that its record holds.
const struct { Id building; const char* label; const char* value; } DOES[] = {
    {id("building_greenhouse_l1"), "shop.stat.effect", "shop.stat.val.whole_plot"},
    {id("building_greenhouse_l1"), "shop.stat.spoil", "shop.stat.val.no"},
    {id("building_windmill_l1"), "shop.stat.input", "shop.stat.val.wheat_corn_silo"},
    {id("building_windmill_l1"), "shop.stat.output", "shop.stat.val.flour_out"},
    {id("building_windmill_l1"), "shop.stat.rate", "shop.stat.val.rate_30h"},
    {id("building_parking_lot"), "shop.stat.slots", "shop.stat.val.2_vehicles"},
    {id("building_parking_lot"), "shop.stat.account", "shop.stat.val.max_2"},
};
// clang-format on

// The kind of what one builds with; facilities are told apart by what they do.
const char* kind_of_piece(const BuildingDef& def) {
    switch (def.role) {
    case BuildingRole::house: return "shop.stat.val.house";
    case BuildingRole::house_floor: return "shop.stat.val.floor";
    case BuildingRole::foundation: return "shop.stat.val.foundation";
    case BuildingRole::stairs: return "shop.stat.val.stairs";
    case BuildingRole::roof: return "shop.stat.val.roof";
    case BuildingRole::decor:
        // A door is named first, then decor that belongs to no kit. Decor that is a kit piece gets
        // no type row.
        return def.house_door ? "shop.stat.val.house_door" : def.kit_piece == KitPiece::none ? "shop.stat.val.decor" : "";
    default: return "";
    }
}

// Names one requirement, though a record may have several: the more specific ones stand first. A
// door that needs a frame and also a floor, for instance, reports the frame. Move a line and such
// buildings change their text.
const char* needs_first(const BuildingDef& def) {
    // The zones are compared as a whole, so this holds only for what may stand indoors and nowhere
    // else.
    if (def.place_zones == ZONE_HOUSE_INTERIOR) return "shop.stat.val.ready_house";
    if (def.place_zones == ZONE_WAREHOUSE_INTERIOR) return "item.building_storage_l1.name";
    if (def.requires_diy_walls) return "shop.stat.val.wall_beside";
    if (def.requires_door_frame) return def.house_door ? "shop.stat.val.door_frame" : "shop.stat.val.arch";
    if (def.power_cost > 0) return "item.building_generator.name";
    if (def.requires_floor || def.role == BuildingRole::roof) return "shop.stat.val.tropical_floor";
    if (def.requires_diy_support) return "shop.stat.val.diy_support";
    if (std::string_view(def.id.text).starts_with("building_stone_stairs")) return "shop.stat.val.diy_foundation";
    return def.role == BuildingRole::stairs ? "shop.stat.val.free_place" : "";
}

const char* about_stairs(const BuildingDef& def) {
    const std::string_view building = def.id.text;
    // Straight means no sideways shift at all and more than 2 along y, in either direction: (0,
    // -3) is straight, (0, 2) and (1, 3) are not.
    const bool straight = def.walk_end.x == 0 && std::fabs(def.walk_end.y) > 2;  // beside two cells of stairs one needs one at each end
    if (building.starts_with("building_cozy_stairs"))
        return !def.requires_diy_support ? "shop.desc.front_steps" : straight ? "shop.desc.straight_stairs" : "shop.desc.cozy_stairs";
    if (building.starts_with("building_stone_stairs")) return "shop.desc.stone_stairs";
    return building.starts_with("building_wood_stairs") ? "shop.desc.wood_stairs" : "shop.desc.stairs";
}

// Zone and kit piece are asked before the role, since pieces of one role can need different texts.
const char* about_role(const BuildingDef& def) {
    if (def.place_zones == ZONE_HOUSE_INTERIOR) return "shop.desc.indoors";
    // Must stand before the test for kit walls below, which would otherwise catch the walls that
    // are placed freely as well.
    if (def.placement_mode == PlaceMode::free && (def.kit_piece == KitPiece::wall || def.kit_piece == KitPiece::foundation))
        return "shop.desc.loose_piece";
    if (def.kit_piece == KitPiece::wall) return "shop.desc.kit_wall";
    if (def.kit_piece == KitPiece::floor) return "shop.desc.kit_floor";
    if (def.kit_piece == KitPiece::door_frame) return "shop.desc.kit_frame";
    switch (def.role) {
    case BuildingRole::animal_pen: return "shop.desc.pen_generic";
    case BuildingRole::warehouse: return "shop.desc.warehouse_generic";
    case BuildingRole::silo: return "shop.desc.silo_generic";
    case BuildingRole::house: return def.requires_floor ? "shop.desc.house_tropical" : "shop.desc.house_prefab";
    case BuildingRole::house_floor: return "shop.desc.house_floor";
    case BuildingRole::foundation: return "shop.desc.foundation";
    case BuildingRole::stairs: return about_stairs(def);
    // A roof that rests on walls is described as a ceiling.
    case BuildingRole::roof: return def.requires_diy_walls ? "shop.desc.ceiling" : "shop.desc.roof";
    case BuildingRole::decor:
        return def.house_door ? "shop.desc.house_door" : def.place_zones == ZONE_PLOT_YARD ? "shop.desc.decor_yard" : "shop.desc.decor";
    default: return "shop.desc.place_tab";
    }
}

}  // namespace

BuildingWords building_words(const BuildingDef& def) {
    BuildingWords words{about_role(def), {}};
    // The text is tested by its first character, so item_purpose() must return a string, empty or
    // not, but never null.
    if (const char* purpose = item_purpose(def.id); *purpose) words.about = purpose;
    if (def.role == BuildingRole::animal_pen) words.stats.emplace_back("shop.stat.for", animals_of(def));
    if (def.animal_slots > 0) words.stats.emplace_back("shop.stat.capacity", Text("shop.stat.val.n_animals", {def.animal_slots}));
    if (def.storage_bonus > 0) words.stats.emplace_back("shop.stat.space", space_of(def));
    if (def.animal_slots > 0 || def.storage_bonus > 0) words.stats.emplace_back("shop.stat.upgrade", "shop.stat.val.upgrade_u");
    if (def.id == id("building_greenhouse_l1")) words.stats.emplace_back("shop.stat.growth", Text::plain("+25%"));
    // Goes on after a match, as a building may have several rows: the windmill gets three, in
    // table order.
    for (const auto& row : DOES)
        if (row.building == def.id) words.stats.emplace_back(row.label, row.value);
    if (const char* kind = kind_of_piece(def); *kind) words.stats.emplace_back("shop.stat.type", kind);
    if (def.role == BuildingRole::house_floor) words.stats.emplace_back("shop.stat.kit", "shop.stat.val.tropical");
    // Looks at the final description, after item_purpose() had its say. Where the indoor text
    // stands, the requirement row is dropped; where another text replaced it, the row comes back.
    const bool told = words.about == Text("shop.desc.indoors");
    if (const char* needed = needs_first(def); *needed && !told) words.stats.emplace_back("shop.stat.requires", needed);
    if (def.placement_mode == PlaceMode::grid) words.stats.emplace_back("shop.stat.size", size_of(def));
    return words;
}
