/*
 * Holds the table of wearable gear and answers what a piece costs, who may wear it and where it
 * sits on the body. Lookups by id go through BY_ID to the rows of ITEMS, while SLOTS ties each
 * slot to its bones, its label and the field of EquippedGear that stores it. The choice of items
 * for a slot and the cleaning of a loadout share one rule, fits, so a piece that is offered to a
 * gender also survives the cleaning for it. The tables are constant, and the spans and pointers
 * handed out refer straight into them.
 */
#include "rules/clothes.h"

#include "rules/id_table.h"
#include "rules/items.h"

#include <algorithm>

namespace ClothingCatalog {
namespace {

// clang-format off
constexpr GearDef ITEMS[] = {
    {.gear = "shirt_basic", .slot = GearSlot::shirt, .gender = Gender::female, .price = 0,
     .color = {0.78f, 0.72f, 0.58f}, .model_female = "assets/models/clothes/shirts/shirt_female_1.2.glb",
     .keep_material = true},
    {.gear = "shirt_red", .slot = GearSlot::shirt, .gender = Gender::unknown, .price = 55,
     .color = {0.78f, 0.18f, 0.14f}},
    {.gear = "shirt_blue", .slot = GearSlot::shirt, .gender = Gender::unknown, .price = 55,
     .color = {0.22f, 0.38f, 0.72f}},
    {.gear = "shirt_plaid", .slot = GearSlot::shirt, .gender = Gender::male, .price = 70,
     .color = {0.72f, 0.18f, 0.14f}, .model = "assets/models/clothes/shirts/franela_plaid.glb",
     .keep_material = true},
    {.gear = "shirt_coffee", .slot = GearSlot::shirt, .gender = Gender::male, .price = 70,
     .color = {0.42f, 0.28f, 0.18f}, .model = "assets/models/clothes/shirts/franela_plaid.glb",
     .keep_material = true, .albedo = "assets/models/clothes/shirts/franela_coffee.jpg"},
    {.gear = "pants_basic", .slot = GearSlot::pants, .gender = Gender::female, .price = 0,
     .color = {0.42f, 0.4f, 0.36f}, .model_female = "assets/models/clothes/pants/women_pants_female_1.2.glb",
     .keep_material = true},
    {.gear = "pants_denim", .slot = GearSlot::pants, .gender = Gender::unknown, .price = 60,
     .color = {0.28f, 0.38f, 0.58f}},
    {.gear = "pants_khaki", .slot = GearSlot::pants, .gender = Gender::unknown, .price = 55,
     .color = {0.62f, 0.56f, 0.38f}},
    {.gear = "pants_blue", .slot = GearSlot::pants, .gender = Gender::male, .price = 65,
     .color = {0.22f, 0.32f, 0.52f}, .model = "assets/models/clothes/pants/pants_blue.glb",
     .keep_material = true},
    {.gear = "pants_brown", .slot = GearSlot::pants, .gender = Gender::male, .price = 65,
     .color = {0.42f, 0.28f, 0.16f}, .model = "assets/models/clothes/pants/pants_blue.glb",
     .keep_material = true, .albedo = "assets/models/clothes/pants/pants_brown.jpg"},
    {.gear = "pants_overalls", .slot = GearSlot::pants, .gender = Gender::unknown, .price = 95,
     .color = {0.42f, 0.48f, 0.72f}, .model_female = "assets/models/clothes/pants/overalls.glb",
     .keep_material = true, .box = {50, 58, 30}},
    {.gear = "helmet_straw", .slot = GearSlot::helmet, .gender = Gender::female, .price = 45,
     .color = {0.85f, 0.72f, 0.38f}, .model_female = "assets/models/clothes/hats/Women_farmer_hat_1.2.glb",
     .keep_material = true, .box = {36, 18, 36}},
    {.gear = "helmet_leather", .slot = GearSlot::helmet, .gender = Gender::unknown, .price = 80,
     .color = {0.45f, 0.28f, 0.16f}, .model_female = "assets/models/clothes/hats/helmet_leather.glb",
     .keep_material = true, .box = {34, 20, 34}},
    {.gear = "helmet_mining", .slot = GearSlot::helmet, .gender = Gender::unknown, .price = 120,
     .color = {1.0f, 0.82f, 0.12f}, .model_female = "assets/models/clothes/hats/helmet_mining.glb",
     .keep_material = true, .box = {38, 22, 34}},
    {.gear = "helmet_cap", .slot = GearSlot::helmet, .gender = Gender::male, .price = 40,
     .color = {0.22f, 0.16f, 0.12f}, .model = "assets/models/clothes/hats/cap_brown.glb",
     .keep_material = true},
    {.gear = "gloves_cloth", .slot = GearSlot::gloves, .gender = Gender::unknown, .price = 35,
     .color = {0.72f, 0.68f, 0.6f}, .box = {12, 14, 10}},
    {.gear = "gloves_leather", .slot = GearSlot::gloves, .gender = Gender::unknown, .price = 70,
     .color = {0.42f, 0.26f, 0.14f}, .box = {13, 15, 11}},
    {.gear = "gloves_rubber", .slot = GearSlot::gloves, .gender = Gender::unknown, .price = 50,
     .color = {0.72f, 0.15f, 0.12f}, .box = {12, 16, 10}},
    {.gear = "shoes_basic", .slot = GearSlot::shoes, .gender = Gender::female, .price = 0,
     .color = {0.32f, 0.28f, 0.24f},
     .model_female = "assets/models/clothes/shoes/farmer_boots_female_1.2.glb", .keep_material = true,
     .box = {14, 10, 28}},
    {.gear = "shoes_leather", .slot = GearSlot::shoes, .gender = Gender::unknown, .price = 65,
     .color = {0.42f, 0.26f, 0.14f}, .box = {15, 12, 30}},
    {.gear = "shoes_boots", .slot = GearSlot::shoes, .gender = Gender::unknown, .price = 90,
     .color = {0.28f, 0.22f, 0.18f}, .box = {16, 14, 32}},
    {.gear = "shoes_work", .slot = GearSlot::shoes, .gender = Gender::male, .price = 80,
     .color = {0.32f, 0.22f, 0.14f}, .model = "assets/models/clothes/shoes/boots_brown.glb",
     .keep_material = true},
    {.gear = "shoes_rubber", .slot = GearSlot::shoes, .gender = Gender::unknown, .price = 45,
     .color = {0.15f, 0.15f, 0.15f}, .box = {14, 11, 29}},
};
// clang-format on
constexpr IdTable BY_ID(ITEMS, &GearDef::gear);
// Built from the same rows and the same key as BY_ID, so a row added to ITEMS reaches both without
// further work.
const RegisterIds NAMES(ITEMS, &GearDef::gear);

// Bones that SLOTS refers to by these arrays. Gloves and shoes name a left and a right bone, the
// other slots a single one.
constexpr const char* HEAD[] = {"Head"};
constexpr const char* CHEST[] = {"Spine02"};
constexpr const char* HANDS[] = {"LeftHand", "RightHand"};
constexpr const char* HIPS[] = {"Hips"};
constexpr const char* FEET[] = {"LeftFoot", "RightFoot"};

// clang-format off
constexpr SlotFit SLOTS[] = {
    {GearSlot::helmet, "helmet", HEAD, {0, 24, 0}, {1, 1, 1}, 22, &EquippedGear::helmet},
    {GearSlot::shirt, "shirt", CHEST, {0, 6, 0}, {1.12f, 1, 1.35f}, 62, &EquippedGear::shirt},
    {GearSlot::gloves, "gloves", HANDS, {0, 0, 0}, {1, 1, 1}, 14, &EquippedGear::gloves},
    {GearSlot::pants, "pants", HIPS, {0, -43, 0}, {1, 1, 1}, 86, &EquippedGear::pants},
    {GearSlot::shoes, "shoes", FEET, {0, 3, 4}, {1, 1, 1}, 12, &EquippedGear::shoes},
};
// clang-format on

bool fits(const GearDef& item, Gender gender) {
    // Gender::unknown means different things on the two sides. On an item it leaves the piece to
    // female wearers: shirt_red passes for them and for nobody else. As the wearer's gender it
    // admits the pieces marked male or female, such as shirt_plaid and shirt_basic, and refuses
    // the unmarked ones.
    switch (gender) {
    case Gender::male: return item.gender == Gender::male;
    case Gender::female: return item.gender != Gender::male;
    case Gender::unknown: return item.gender != Gender::unknown;
    }
    // Reached only by a value outside the three enumerators. As the switch has no default, a
    // compiler can warn when a gender is added.
    return false;
}

}  // namespace

std::span<const SlotFit> slots() { return SLOTS; }
// A second bone name to try for the shirt's bone. The literal repeats the one in CHEST, so both
// must change together. Other bones get an empty string, never null.
const char* bone_fallback(std::string_view bone) { return bone == "Spine02" ? "Chest" : ""; }

// Rows are told apart by gear, not by model: shirt_coffee and shirt_plaid share one model file and
// differ in albedo and colour.
std::span<const GearDef> all() { return ITEMS; }
// Gives null for an id that has no row, which price and sanitize_loadout both test for.
const GearDef* get_def(Id gear) { return BY_ID.find(gear); }

int price(Id gear) {
    const GearDef* def = get_def(gear);
    // An unknown id costs 0, just like the free basics, so a price of 0 alone does not prove that
    // the piece exists.
    return def ? def->price : 0;
}

Text display_name(Id gear) { return item_name(gear); }

// The slot's number is used as an index, so the rows of SLOTS must stand in the order of the
// enumerators, starting at 0. For the shirt the key is "clothing.slot.shirt".
Text slot_label(GearSlot slot) { return Text("clothing.slot." + std::string(SLOTS[static_cast<size_t>(slot)].name)); }

// These are the three rows priced 0, but the list is kept apart from the prices: another free
// default needs an entry here as well as its row.
bool is_free_default(Id gear) { return gear == id("shirt_basic") || gear == id("pants_basic") || gear == id("shoes_basic"); }

std::vector<Id> items_for_slot(GearSlot slot, Gender gender) {
    std::vector<Id> ids;
    for (const GearDef& item : ITEMS)
        if (item.slot == slot && fits(item, gender)) ids.push_back(item.gear);
    // The result does not depend on the order of the table. For male shirts the loop collects
    // shirt_plaid before shirt_coffee, and by_text then settles their order.
    std::sort(ids.begin(), ids.end(), by_text);
    return ids;
}

EquippedGear sanitize_loadout(const EquippedGear& loadout, Gender gender) {
    EquippedGear clean = loadout;
    // Walks the fields through the member pointers in SLOTS, so a new field in EquippedGear is
    // checked only once it has a row there.
    for (const SlotFit& slot : SLOTS) {
        const GearDef* def = get_def(loadout.*slot.worn);
        // A refused piece leaves its field empty; no default is put in its place. A male loadout
        // with shirt_basic and shoes_work loses the shirt, which is marked female, and keeps the
        // shoes. A field that was empty before ends up empty either way.
        if (!def || !fits(*def, gender)) clean.*slot.worn = {};
    }
    return clean;
}

}  // namespace ClothingCatalog
