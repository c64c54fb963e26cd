// Every name and sentence that the rules show has a text in the packaged tables. That each text exists in all
// languages is for tools/pack_texts to say.
#include "base/files.h"
#include "rules/achievements.h"
#include "rules/animals.h"
#include "rules/appearance.h"
#include "rules/clothes.h"
#include "rules/crops.h"
#include "rules/economy.h"
#include "rules/error_texts.h"
#include "rules/implements.h"
#include "rules/items.h"
#include "rules/lobby_content.h"
#include "rules/map.h"
#include "rules/meals.h"
#include "rules/progression.h"
#include "rules/vehicle_upgrades.h"
#include "rules/vehicles.h"
#include "rules/world_time.h"
#include "tests/tables.h"

#include <gtest/gtest.h>

namespace {

void expect_text(const Text& text) { EXPECT_TRUE(text.key().empty() || has_translation(text.key())) << text.key(); }

void goods() {
    for (Id seed : CropCatalog::build_seed_ids()) {
        expect_text(CropCatalog::crop_label(seed));
        expect_text(item_name(seed));
    }
    for (Id item : TownEconomy::priced_items()) expect_text(item_name(item));
    for (Id item : MealCatalog::raw_market()) expect_text(item_name(item));
    for (const auto& dish : MealCatalog::dishes()) {
        expect_text(item_name(dish.dish));
        expect_text(MealCatalog::dish_desc(dish.dish));
    }
    for (Id animal : AnimalCatalog::all_ids()) expect_text(AnimalCatalog::label(animal));
    for (const char* item : {"tool_axe", "tool_hammer", "tool_pickaxe", "tool_fuel_can", "item_wood", "item_stone", "tile_soil",
                             "tile_floor", "tile_wall", "product_fuel", "product_yarn"})
        expect_text(item_name(Id::of(item)));
    for (auto category : InvCatalog::CAT_ORDER) expect_text(InvCatalog::category_label(category));
}

void vehicles_and_people() {
    for (Id vehicle : VehicleCatalog::all_ids()) expect_text(VehicleCatalog::display_name(vehicle));
    for (Id implement : FarmImplementCatalog::all_ids()) expect_text(FarmImplementCatalog::display_name(implement));
    for (const auto& finish : VehicleUpgradeCatalog::finishes()) expect_text(VehicleUpgradeCatalog::finish_name(finish.id));
    for (const auto& paint : VehicleUpgradeCatalog::paints()) expect_text(VehicleUpgradeCatalog::color_name(paint.id));
    for (const auto& row : AppearanceCatalog::shop_entries()) {
        expect_text(row.name);
        expect_text(row.desc);
    }
    for (const auto& field : AppearanceCatalog::fields()) expect_text(Text("ui.appearance.field." + std::string(field.name)));
    for (const auto& gear : ClothingCatalog::all()) expect_text(ClothingCatalog::display_name(gear.gear));
    for (const auto& slot : ClothingCatalog::slots()) expect_text(ClothingCatalog::slot_label(slot.slot));
}

void news() {
    for (const auto& note : LobbyContent::patch_notes()) expect_text(LobbyContent::note_text(note));
    for (const auto& slide : LobbyContent::hero_slides())
        for (const Text& text : {slide.badge, slide.title, slide.body}) expect_text(text);
    for (const auto& line : LobbyContent::highlights()) expect_text(line.title_key);
    for (const auto& line : LobbyContent::coming_soon()) {
        expect_text(line.title_key);
        expect_text(line.desc_key);
    }
    for (Id phase : WorldTimeCatalog::phase_ids()) {
        expect_text(WorldTimeCatalog::phase_label(phase));
        expect_text(Text("ui.paper.phase." + std::string(phase.text())));
    }
    for (const auto& event : WorldTimeCatalog::events()) {
        expect_text(WorldTimeCatalog::event_label(event.event));
        expect_text(WorldTimeCatalog::event_desc(event.event));
        expect_text(Text("ui.paper.event." + std::string(event.event.text)));
    }
}

}  // namespace

TEST(Texts, everythingHasAName) {
    const Tables texts;
    goods();
    vehicles_and_people();
    news();
    for (int slot : {0, 5, 50, 55}) expect_text(MC::quadrant_name(slot % MC::GRID_SIZE, slot / MC::GRID_SIZE));
    for (const auto& badge : AchievementCatalog::all_defs())
        for (const Text& text : {badge.title, badge.label, badge.desc}) expect_text(text);
    for (int level = 1; level <= ProgressionCatalog::MAX_PLAYER_LEVEL; ++level) expect_text(ProgressionCatalog::level_up_hint(level));
    for (const auto& all : {ErrorI18n::sentences(), ErrorI18n::sentences_with_names()})
        for (const auto& sentence : all) expect_text(sentence.key);
}
