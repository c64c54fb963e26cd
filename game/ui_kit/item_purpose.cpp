/*
 * Maps an item's id to the key of a text through one fixed table. Several items may share a key,
 * as the beds and both storage buildings do, so a key does not lead back to a single item. What
 * comes back is a key and not the text itself, and an item without a row gives an empty string,
 * never a null pointer.
 */
#include "game/ui_kit/item_purpose.h"

#include <algorithm>

// clang-format off
static const struct { Id item; const char* key; } PURPOSES[] = {
    {id("tool_axe"), "ui.inv.desc.tool_axe"}, {id("tool_hammer"), "ui.inv.desc.tool_hammer"}, {id("tool_pickaxe"), "ui.inv.desc.tool_pickaxe"},
    {id("item_wood"), "ui.inv.desc.item_wood"}, {id("item_stone"), "ui.inv.desc.item_stone"}, {id("item_salt"), "ui.inv.desc.item_salt"},
    {id("product_milk"), "ui.inv.desc.perish_2h"}, {id("product_egg"), "ui.inv.desc.perish_2h"}, {id("product_bacon"), "ui.inv.desc.perish_3h"},
    {id("product_butter"), "ui.inv.desc.dairy_4h"},
    {id("tile_soil"), "ui.inv.desc.tile_soil"}, {id("tile_floor"), "ui.inv.desc.tile_floor"}, {id("tile_wall"), "ui.inv.desc.tile_wall"},
    {id("animal_hen"), "ui.inv.desc.animal_hen"},
    {id("building_barn_l1"), "shop.desc.barn_l1"},             {id("building_barn_l2"), "shop.desc.barn_l2"},
    {id("building_coop_l1"), "shop.desc.coop_l1"},             {id("building_storage_l1"), "shop.desc.storage_l1"},
    {id("building_storage_l2"), "shop.desc.storage_l1"},       {id("building_silo_l1"), "shop.desc.silo_l1"},
    {id("building_greenhouse_l1"), "shop.desc.greenhouse_l1"}, {id("building_windmill_l1"), "shop.desc.windmill_l1"},
    {id("building_parking_lot"), "shop.desc.parking_lot"},     {id("building_generator"), "shop.desc.generator"},
    {id("building_decor_craft_pot"), "ui.craft.pot.sub"},      {id("building_decor_craft_table"), "ui.craft.sewing.sub"},
    {id("building_decor_wh_fridge_s"), "ui.storage.cold_fridge"}, {id("building_decor_wh_fridge_l"), "ui.storage.cold_industrial"},
    {id("building_decor_tk_stove_01"), "shop.desc.house_stove"},  {id("building_decor_tk_fridge_01"), "shop.desc.house_fridge"},
    {id("building_decor_fv_bed_01"), "shop.desc.bed"},         {id("building_decor_fv_bed_02"), "shop.desc.bed"},
    {id("building_decor_dg_bed_05"), "shop.desc.bed"},         {id("building_decor_dg_bed_06"), "shop.desc.bed"},
    {id("building_decor_dg_bed_07"), "shop.desc.bed"},         {id("building_decor_dg_bed_08"), "shop.desc.bed"},
};
// clang-format on

const char* item_purpose(Id item) {
    // A plain search from the front, so the first row with the id wins and a second row for the
    // same item would never be reached.
    const auto* row = std::find_if(std::begin(PURPOSES), std::end(PURPOSES), [item](const auto& known) { return known.item == item; });
    // The end of the table is no row and must not be read, hence the test first. The keys are
    // string literals: they stay valid for the whole run, and nobody frees them.
    return row == std::end(PURPOSES) ? "" : row->key;
}
