/*
 * Builds the lists of models, pictures, sounds and town places that the content must have, with
 * the sizes, triangle counts and named parts asked of them. Many rows are written out here; others
 * take paths, scales or sizes from the game's catalogs and follow these when they change. The
 * model helpers append to one shared vector, whose order counts in one place: a wheel is left out
 * when an earlier row already has its path. Each list is made on the first call and kept
 * unchanged, so the returned spans stay valid.
 */
#include "tools/check_content/wanted.h"

#include "rules/achievements.h"
#include "rules/animals.h"
#include "rules/appearance.h"
#include "rules/building_catalog.h"
#include "rules/clothes.h"
#include "rules/implements.h"
#include "rules/plot_fences.h"
#include "rules/trees.h"
#include "rules/vehicles.h"

#include <iterator>
#include <sstream>
#include <vector>

namespace {

// Splits at any run of white space, and an empty text gives no words. A name can therefore hold no
// space, and where a list goes on over several literals each must end with one, or two names would
// join into one.
std::vector<std::string> words(const char* text) {
    std::istringstream in(text);
    return {std::istream_iterator<std::string>(in), {}};
}

// Largest width and depth of a placed building, and what else its users count on.
struct BuildingLimit {
    Id id;
    // Written as width, depth, height, while a row's size is x, height, z: add_buildings swaps the
    // last two.
    float width, depth, height;  // height 0: free
    const char* parts = "";
};
// clang-format off
constexpr BuildingLimit BUILDING_LIMITS[] = {
    {id("building_barn_l1"), 7.3f, 7.3f, 0},      {id("building_coop_l1"), 5, 5, 0},
    {id("building_storage_l1"), 9.9f, 10.02f, 0}, {id("building_silo_l1"), 4.8f, 3.4f, 0},
    {id("building_greenhouse_l1"), 7.5f, 5, 0},   {id("building_windmill_l1"), 5, 3.8f, 0},
    {id("building_generator"), 5, 3.8f, 0},       {id("building_parking_lot"), 5, 7.5f, 0.2f},
    {id("building_door_01"), 0.95f, 0.08f, 2.05f}, {id("building_door_02"), 0.95f, 0.08f, 2.05f},
};
// clang-format on

// The pieces of the house kit join each other only when their sizes are exact.
void ask_of_kit_piece(WantedModel& row, const BuildingDef& d) {
    // A wall's depth follows from how far its model is set back: an offset of -0.2 asks for 0.2 m,
    // and no offset for 0.13 m.
    const float deep = d.model_offset.z ? -d.model_offset.z : 0.13f;
    // Overwrites the size, fit and triangles that add_buildings put into the row, so it must run
    // after the row is made and before the rules that outrank it.
    switch (d.kit_piece) {
    case KitPiece::wall: row.size = {d.target_span_m, 3, deep}, row.fit = Fit::exact, row.triangles = 250; break;
    case KitPiece::floor: row.size = {2.5f, 0.08f, 2.5f}, row.fit = Fit::exact, row.triangles = 120; break;
    case KitPiece::foundation: row.size = {2.5f, 1, 2.5f}, row.fit = Fit::exact, row.triangles = 120; break;
    case KitPiece::ceiling: row.size = {2.76f, 0.6f, 2.76f}, row.fit = Fit::at_most, row.triangles = 120; break;
    // Depth 0 stays free even with an exact fit; width and height alone must agree.
    case KitPiece::door_frame: row.size = {1.3f, 2.25f, 0}, row.fit = Fit::exact, row.triangles = 200; break;
    case KitPiece::door: row.size = {1.1f, 2.1f, 0.3f}, row.fit = Fit::at_most, row.triangles = 200; break;
    case KitPiece::stairs:
        // Stairs without a ground foot keep Fit::any, so nothing but their triangles is limited.
        if (d.ground_foot) row.size = {2, 1, 1.6f}, row.fit = Fit::exact;
        row.triangles = 400;
        break;
    case KitPiece::none: break;
    }
}

// Each building starts with a loose row, any size and 3100 triangles, which the later steps
// narrow. A later step overwrites an earlier one, so their order decides which limit holds when
// several apply.
void add_buildings(std::vector<WantedModel>& all) {
    using namespace BuildingCatalog;
    const auto listed = [](Ids ids, Id id) { return std::find(ids.begin(), ids.end(), id) != ids.end(); };
    for (Id building : all_ids()) {
        const BuildingDef& d = def(building);
        // A building without a model of its own is passed over whole, its extra model included.
        if (d.model.empty()) continue;
        const bool house = d.role == BuildingRole::house && listed(house_prefab_ids(), building);
        // The stairs are matched by the beginning of their name, so each variant that begins so
        // falls under the kit's limit without being listed.
        const bool tropical = listed(house_kit_ids(), building) || building.text().starts_with("building_tropical_stairs");
        const auto limit = std::find_if(std::begin(BUILDING_LIMITS), std::end(BUILDING_LIMITS),
                                        [&](const BuildingLimit& l) { return l.id == building; });
        const bool kit = d.kit_piece != KitPiece::none, lamp = d.role == BuildingRole::light;
        // Decides two things: whether the building leaves the "decor" family, and whether its
        // inside is checked for free room further down.
        const bool now = house || tropical || kit || lamp || d.ladder || d.pet_den || limit != std::end(BUILDING_LIMITS) ||
            listed(facility_ids(), building);
        WantedModel row{std::string(d.model),
                        kit || lamp || d.ladder || d.pet_den ? "house kit, lamps and ladders"
                            : now                            ? "farm buildings"
                                                             : "decor",
                        Vec3(0),
                        d.scale,
                        Fit::any,
                        3100};
        // Does nothing for a building that is no kit piece.
        ask_of_kit_piece(row, d);
        // A lamp with a power cost of 2 may have 1200 triangles, one with a cost of 1 or 0 only
        // 400. It must also have a part named "Bulb".
        if (lamp) row.parts = "Bulb", row.triangles = d.power_cost > 1 ? 1200 : 400;
        if (d.ladder || d.pet_den) row.triangles = 400;
        // The 0 in the middle leaves the height free; only the ground it covers is bounded.
        if (house) row.size = {10, 0, 10}, row.fit = Fit::at_most;
        if (tropical) row.size = {7.5f, 0, 7.5f}, row.fit = Fit::at_most;
        // Comes last so that a building's own limit beats the general ones. The barn's 7.3, 7.3, 0
        // becomes the size 7.3, 0, 7.3: any height on a foot of at most 7.3 by 7.3 m.
        if (limit != std::end(BUILDING_LIMITS)) row.size = {limit->width, limit->height, limit->depth}, row.fit = Fit::at_most;
        // A picture for the shops is asked for when the building has a price and its model is a
        // .glb file; a free one needs none.
        row.sold = d.price > 0 && row.path.ends_with(".glb");
        // A half width of 0 means that there is no inside to keep clear, and the row keeps its
        // default room.
        if (now && d.interior_half_w > 0 && d.role != BuildingRole::house_floor) {
            // The offset is a point on the ground, so its y is the z of the model.
            const Vec3 middle(d.interior_offset.x, 0, d.interior_offset.y), half(d.interior_half_w, 0, d.interior_half_d);
            const float high = d.role == BuildingRole::warehouse ? 4.0f : d.interior_max_y;
            // The box is drawn in by 1 cm at the sides and the floor, so that walls and floors
            // lying just on its border don't count as standing in the room. A half width of 3 m
            // around 0 gives x from -2.99 to 2.99, and a floor at 0.2 starts it at 0.21.
            row.room.low = middle - half + Vec3(0.01f, d.interior_floor_y + 0.01f, 0.01f);
            row.room.high = middle + half + Vec3(-0.01f, high, -0.01f);
        }
        all.push_back(row);
        // The extra model shares family and scale with the main one but none of its limits: any
        // size, no parts, no picture, and 800 triangles.
        if (!d.extra_model.empty()) all.push_back({std::string(d.extra_model), row.family, Vec3(0), d.scale, Fit::any, 800});
    }
}

void add_plants(std::vector<WantedModel>& all) {
    // Both are indexed by stage, and the heights hold after scaling. The last stage may be 1.62 m
    // high at a scale of 0.65, so the file's own model may reach about 2.49 m.
    const float scales[] = {0.35f, 0.5f, 0.65f}, highest[] = {0.26f, 1.07f, 1.62f};
    // The names are parts of file names, so their capitals matter. Three stages each give
    // WheatPlant_01.glb to WheatPlant_03.glb, 60 rows for the 20 crops.
    for (const std::string& crop : words("Wheat Corn Carrot Potato Onion Strawberry Tomato Watermelon SweetPepper Pepper Grape Pumpkin "
                                         "Sunflower Eggplant Pineapple Mango Garlic Yuca Coffee Cocoa"))
        for (int stage = 0; stage < 3; ++stage)
            all.push_back({"assets/models/crops/" + crop + "Plant_0" + std::to_string(stage + 1) + ".glb", "crops",
                           Vec3(1.42f, highest[stage], 1.42f), Vec3(scales[stage]), Fit::at_most, 310, "", true});
    const float tree_heights[] = {1.59f, 2.19f, 2.95f};
    for (const char* kind : {"lumber", "fruit_apple", "fruit_banana", "fruit_coconut", "fruit_achiote"})
        for (int stage = 0; stage < 3; ++stage) {
            // The cast relies on the first three values of TreeStage being 0, 1 and 2 in order of
            // growth, as the heights above are.
            const auto model = TreeCatalog::stage_model(static_cast<TreeStage>(stage), Id::of(kind));
            // Each stage is asked for twice, as it is and without fruit, under the same height and
            // scale. The strings are copies, so the rows don't depend on the catalog's storage.
            for (const std::string& path : {std::string(model.path), TreeCatalog::path_without_fruit(model)})
                all.push_back({path, "trees of a plot", Vec3(0, tree_heights[stage], 0), Vec3(model.scale), Fit::at_most, 430, "", true});
        }
    for (const std::string& name :
         words("Tree_02 Tree_03 Tree_04 Tree_05 Plant_01 Plant_02 Grass_03 Grass_04 Rock_02 Rock_03 Rock_04 Stump_01"))
        all.push_back({"assets/models/nature/" + name + ".glb", "countryside", Vec3(0), Vec3(1), Fit::any, 430, "", true});
    // Unlike the rocks and plants around them, these may have several meshes and materials.
    for (const char* name : {"mine_frame", "mine_gate", "mine_lantern"})
        all.push_back({"assets/models/nature/" + std::string(name) + ".glb", "countryside", Vec3(0), Vec3(1), Fit::any, 430});
    for (int i = 1; i <= 5; ++i)
        all.push_back({"assets/On_build/decoration/vegetation/BigRock_0" + std::to_string(i) + ".glb", "countryside", Vec3(0), Vec3(1),
                       Fit::any, 430, "", true});
}

void add_small_things(std::vector<WantedModel>& all) {
    const std::string farm = "assets/models/farm/";
    // An exact fit allows 4 %, so a side of 2.7 m may measure from about 2.59 to 2.81 m.
    all.push_back({farm + "grid_ground_brown.glb", "tiles", {2.7f, 0.35f, 2.7f}, Vec3(1), Fit::exact, 100, "", true});
    all.push_back({farm + "floor.glb", "tiles", {2.7f, 0.06f, 2.7f}, Vec3(1), Fit::exact, 200, "", true});
    all.push_back({farm + "wall.glb", "tiles", {2.55f, 2.2f, 0.1f}, Vec3(1), Fit::exact, 200, "", true});
    // A style may lack its straight piece or its corner, and then only the other is asked for.
    // Both must have the style's height, while their length and thickness are free.
    for (const auto& style : PlotFenceCatalog::all_styles()) {
        if (!style.model.empty())
            all.push_back({std::string(style.model), "fences", {0, style.target_h, 0}, Vec3(1), Fit::exact, 210, "", true});
        if (!style.corner_model.empty())
            all.push_back({std::string(style.corner_model), "fences", {0, style.target_h, 0}, Vec3(1), Fit::exact, 310, "", true});
    }
    all.push_back({"assets/On_build/decoration/fences/FenceBig_03.glb", "fences", {0, 1.35f, 0}, Vec3(1), Fit::exact, 260});
    // Both names must be found in the model, besides the height.
    all.push_back({"assets/models/props/mailbox_complete.glb", "fences", {0, 1.3f, 0}, Vec3(1), Fit::exact, 500, "Mailbox_02 Mailbox_03"});
    const struct {
        Id id;
        float height;
    } heights[] = {{id("animal_cow"), 1.45f}, {id("animal_hen"), 0.4f}, {id("animal_pig"), 0.8f}, {id("animal_sheep"), 0.95f}};
    // An animal that the catalog doesn't know gives no row. For the others only the height counts,
    // after the catalog's scale: a cow may stand from about 1.39 to 1.51 m.
    for (const auto& [animal, height] : heights)
        if (const auto* d = AnimalCatalog::def(animal))
            all.push_back({d->model, "farm animals", {0, height, 0}, Vec3(d->scale), Fit::exact, 1500, "", false, true});
    for (const char* tool : {"tools/axe_1", "tools/hammer", "tools/pickaxe"})
        all.push_back({"assets/models/" + std::string(tool) + ".glb", "tools", Vec3(4.9f), Vec3(1), Fit::at_most, 800});
    all.push_back({farm + "Props/Gas_01.glb", "tools", {0, 0.4f, 0}, Vec3(1), Fit::exact, 800});
}

void add_people(std::vector<WantedModel>& all) {
    for (const char* body : {"human_male_1", "men_farm", "woman_farm", "velmora_base/bodies/Superhero_Female_FullBody_3"})
        all.push_back({"assets/models/player/" + std::string(body) + ".glb", "people", {0, 1.8f, 0}, Vec3(1), Fit::any, 6000, "Body"});
    // Each piece may have two models, and an empty path means that there is none. The first
    // character is read at once, so the catalog must give an empty text and not a null pointer.
    for (const auto& gear : ClothingCatalog::all())
        for (const char* model : {gear.model, gear.model_female})
            if (*model) all.push_back({model, "clothes", Vec3(0), Vec3(1), Fit::any, 3000, "", false, true});
    // For clip files the parts are names of animations. The 0 for triangles leaves the limit to
    // the family.
    all.push_back({"assets/animations/velmora/ual1/UAL1.glb", "clips", Vec3(0), Vec3(1), Fit::any, 0,
                   "Idle Walk Sprint Sprint_Enter Sprint_Exit Jump_Start Jump_Loop Jump_Land Swim_Idle Swim_Fwd Sitting_Enter Sitting_Idle "
                   "Sitting_Exit Driving Dance"});
    all.push_back({"assets/animations/velmora/ual2/UAL2.glb", "clips", Vec3(0), Vec3(1), Fit::any, 0,
                   "TreeChopping Mining Melee_Combo PickUp_Kneeling Farm_Harvest Farm_PickingTree Farm_ScatteringSeeds Farm_PlantSeed "
                   "Farm_Watering Drink"});
}

void add_vehicles(std::vector<WantedModel>& all) {
    for (const Id vehicle : VehicleCatalog::all_ids()) {
        // The definition is used without a test, which relies on all_ids() naming only vehicles
        // that get_def() knows.
        const VehicleCatalog::VehicleDef& d = *VehicleCatalog::get_def(vehicle);
        // The model may stand out beyond its collision box by these margins in all: a box of 2 by
        // 1.5 by 4 m allows 3.25 by 2.15 by 4.75 m.
        WantedModel row{d.model, "vehicles", d.collision_size + Vec3(1.25f, 0.65f, 0.75f), Vec3(d.visual_scale), Fit::at_most, 2500};
        // The collision box lies along the vehicle as it drives, the size along the file's own
        // axes. For a model made a quarter turn off, 3.25 by 4.75 on the ground becomes 4.75 by
        // 3.25. A degree or less counts as not turned.
        if (std::fabs(d.model_yaw_deg) > 1) std::swap(row.size.x, row.size.z);
        // The first condition that holds decides, so factory colors ask for wheels and bodies
        // whatever the other flags say. A front window is asked for in every case but a shown
        // driver without factory colors or embedded wheels.
        row.parts = d.factory_colors ? "Wheel_FL Wheel_FR Wheel_RL Wheel_RR Window_front Body_V1 Body_V2 Body_V3 Body_V4"
            : d.embedded_wheels      ? "Wheel_FL Wheel_FR Wheel_RL Wheel_RR Window_front"
            : d.show_driver          ? ""
                                     : "Window_front";
        row.sold = true;
        all.push_back(row);
        // Such a vehicle carries its wheels in its own model, so no files for them are asked for.
        if (d.embedded_wheels) continue;
        // Looks through all rows so far, so a wheel that several vehicles or several axles share
        // is listed once.
        for (const auto& wheel : d.wheels)
            if (std::none_of(all.begin(), all.end(), [&](const WantedModel& other) { return other.path == wheel.model; }))
                all.push_back({wheel.model, "wheels", Vec3(1), Vec3(1), Fit::at_most, 260, "", true});
    }
    // The width must match the cells worked in one pass, at 2.5 m a cell: three cells ask for 7.5
    // m. Height and length are free.
    for (const auto& d : FarmImplementCatalog::all())
        all.push_back({d.model, "implements", Vec3(2.5f * static_cast<float>(d.work_cells), 0, 0), Vec3(d.ground_scale), Fit::exact, 1200,
                       "rotor", false, true});
}

void add_animals(std::vector<WantedModel>& all) {
    // Only the height is bounded, at 1 m after scaling; the parts are the clips the model must
    // bring along.
    for (Id pet : PetCatalog::all_ids())
        all.push_back({PetCatalog::def(pet)->model, "pet and wildlife", Vec3(0, 1, 0), Vec3(PetCatalog::def(pet)->scale), Fit::at_most,
                       1500, "Idle Walk Run Threaten GivePaw Sit SittingIdle LieDown LyingIdle Sleep"});
    for (Id species : WildlifeCatalog::all_ids())
        all.push_back({WildlifeCatalog::def(species)->model, "pet and wildlife", Vec3(0, 2.2f, 0),
                       Vec3(WildlifeCatalog::def(species)->scale), Fit::at_most, 1500, "Idle Idle_2 Walk Gallop"});
}

}  // namespace

std::span<const WantedModel> wanted_models() {
    // A static inside the function is filled once, on the first call, even when several threads
    // call at the same time.
    static const auto all = [] {
        std::vector<WantedModel> rows;
        add_plants(rows);
        add_small_things(rows);
        add_buildings(rows);
        add_people(rows);
        add_vehicles(rows);
        add_animals(rows);
        return rows;
    }();
    return all;
}

std::span<const WantedPicture> wanted_pictures() {
    static const auto all = [] {
        std::vector<WantedPicture> rows;
        // Makes one row for each word, as before + name + after, all with the same family and
        // size. It writes into the vector above, so it can only be used inside this lambda.
        const auto many = [&](const std::string& before, const char* names, const char* after, const char* family, IVec2 size) {
            for (const std::string& name : words(names)) rows.push_back({before + name + after, family, size});
        };
        const std::string icons = "assets/ui/icons/", ground = "assets/terrain/textures/";
        // The 20 crops of the fields and the four fruits of the trees. The list is used for crops
        // and seeds alike, so a name added here asks for two pictures.
        constexpr const char* CROPS =
            "wheat corn carrot potato onion strawberry tomato watermelon sweet_pepper pepper grape pumpkin sunflower "
            "eggplant pineapple mango garlic yuca coffee cocoa apple banana achiote coconut";
        many(icons + "items/crop_", CROPS, ".png", "item icons", {128, 128});
        many(icons + "items/seed_", CROPS, ".png", "item icons", {128, 128});
        many(icons + "items/",
             "seed_tree tool_axe tool_hammer tool_pickaxe item_wood item_stone item_salt tile_soil tile_floor tile_wall craft_scarf "
             "animal_cow animal_hen animal_pig animal_sheep shirt_generic pants_generic shoes_generic",
             ".png", "item icons", {128, 128});
        many(icons + "items/building_", "barn_l1 barn_l2 coop_l1 greenhouse_l1 silo_l1 storage_l1 storage_l2 windmill_l1", ".png",
             "item icons", {128, 128});
        many(icons + "items/product_",
             "bacon beef butter cheese_herb cheese_spicy cheese_white cheese_yellow chicken egg flour fuel lamb milk pork wool "
             "yarn yogurt yogurt_banana yogurt_grape yogurt_mango yogurt_strawberry",
             ".png", "item icons", {128, 128});
        many(icons + "dishes/dish_",
             "apple_juice apple_pie bacon_eggs bacon_sandwich banana_smoothie coconut_snack corn_bread fried_egg fruit_bowl "
             "grape_juice lamb_roast meat_stew milk_porridge pork_steak potato_stew roast_chicken roasted_sunflower sunflower_oil "
             "tomato_soup "
             "watermelon_juice wheat_meal",
             ".png", "dish icons", {128, 128});
        many(icons + "hud/",
             "avatar_farmer avatar_farmer_female bag box build car dealership festival friends fuel gold hunger lock logo_wheat market "
             "meals online_dot play "
             "quest quit settings stamina star supermarket town wardrobe wholesale cat_seeds cat_tools cat_materials cat_buildings "
             "cat_animals "
             "cat_products cat_other",
             ".png", "HUD icons", {128, 128});
        // Stands alone because its size differs from the other HUD icons, which are square.
        rows.push_back({icons + "hud/npc_farmer_female.png", "HUD icons", {288, 464}});
        many(icons + "world/", "day afternoon night rain drought shortage abundance", ".png", "world icons", {128, 128});
        rows.push_back({icons + "world/lock.png", "world icons", {64, 64}});
        // The paths come from the catalog, and 0 by 0 accepts a badge of any size.
        for (const auto& badge : AchievementCatalog::all_defs()) rows.push_back({badge.icon, "achievement badges", {0, 0}});
        // Each name needs its color and its normal map in the same size: the 8 grounds give 16
        // pictures and the 11 parcel paints 22.
        for (const char* kind : {"_albedo.png", "_normal.png"}) {
            many(ground, "grass_real grass_stylized sand_wavy cliff_rocks rock_eroded ground104 cobblestone_stylized canyon_terracotta",
                 kind, "terrain textures", {1024, 1024});
            many(ground + "parcela_",
                 "dirt path stones grass_flowers pebbles stones_flat barn_wood warehouse_concrete silo_metal sand_fine sand_coarse", kind,
                 "paints", {512, 512});
        }
        // Outside the loop, since these paints are asked for without a normal map.
        many(ground + "found_", "red_brick terracotta stone white_plaster wood_planks fieldstone clean_concrete slate", "_albedo.png",
             "paints", {512, 512});
        const std::string chrome = "assets/ui/chrome/";
        many(chrome, "pause_panel_9", ".png", "frames", {192, 192});
        many(chrome, "pause_inset_9", ".png", "frames", {96, 96});
        many(chrome, "pause_fill_gold pause_fill_dark pause_fill_quit", ".png", "frames", {192, 48});
        many(chrome, "hud_player_badge_frame", ".png", "frames", {936, 330});
        many(chrome, "hud_vitals_frame_part1", ".png", "frames", {592, 170});
        many(chrome, "hud_vitals_frame_part2", ".png", "frames", {341, 116});
        many(chrome, "hud_quest_bubble", ".png", "frames", {588, 180});
        many(chrome, "hud_quest_mark", ".png", "frames", {50, 50});
        many(chrome, "hud_hotbar_frame", ".png", "frames", {1016, 254});
        rows.push_back({"assets/ui/spin/spin_icon.png", "frames", {128, 128}});
        rows.push_back({"assets/branding/tillbrook_logo.png", "frames", {512, 512}});
        many("assets/ui/lobby/welcome/welcome_",
             "01_parcela 02_cosecha 03_animales 04_construccion 05_camion 06_concesionario 07_supermercado "
             "08_festival 09_mapa 10_boutique 11_plaza 12_atardecer",
             ".png", "welcome pictures", {512, 512});
        return rows;
    }();
    return all;
}

std::span<const std::string> wanted_sounds() {
    static const auto all = [] {
        auto rows = words(
            "ui/click.ogg ui/confirm.ogg ui/error.ogg ui/coins.ogg ui/spin_reel_fast.ogg ui/spin_reel_mid.ogg ui/spin_reel_slow.ogg "
            "ui/spin_jackpot.ogg world/doorOpen_1.ogg world/doorOpen_2.ogg world/doorClose_1.ogg world/doorClose_2.ogg world/cloth1.ogg "
            "world/cloth2.ogg world/cloth3.ogg world/cloth4.ogg tools/hammer_wood.ogg tools/hammer_wood_01.ogg tools/hammer_wood_02.ogg "
            "tools/pick_stone.ogg tools/pick_stone_01.ogg tools/pick_stone_02.ogg "
            "fuel/pour_loop.wav water/splash.ogg footsteps/footstep_grass_000.ogg footsteps/footstep_grass_001.ogg "
            "footsteps/footstep_grass_002.ogg footsteps/footstep_grass_003.ogg footsteps/footstep_grass_004.ogg "
            "footsteps/footstep_concrete_000.ogg footsteps/footstep_concrete_001.ogg footsteps/footstep_concrete_002.ogg "
            "footsteps/footstep_concrete_003.ogg footsteps/rpg_footstep_00.ogg modo_dios.mp3 animals/cow.ogg animals/hens.ogg "
            "pets/aslan_bark.mp3 vehicles/engine_loop.ogg vehicles/tractor_engine_loop.ogg vehicles/harvester_engine_loop.ogg");
        // Done after splitting, so the list above stays relative to the audio folder: ui/click.ogg
        // becomes assets/audio/ui/click.ogg.
        for (std::string& name : rows) name.insert(0, "assets/audio/");
        return rows;
    }();
    return all;
}

std::span<const std::string> wanted_places() {
    static const auto all = [] {
        auto rows = words(
            "Center/NPC_Point Buildings/CityHall_032/CityHall_CheckPoint Buildings/SuperMarket/Shop_checkpoint "
            "Buildings/DealerShip/Dealer_CheckPoint/hablar Buildings/DealerShip/Entrance/Parking_03_2 "
            "Buildings/DealerShip/Exit/Parking_03_2 "
            "Buildings/Gas_Station/Check_points/1 Buildings/GrainsFactory/Barn_022/Unloading_checkpoint "
            "Buildings/SawMill/LoadingDock_checkpoint Buildings/Workshop/Check_Point/1");
        // Numbered 1 to 15 without leading zeros. They must be added before the next loop, which
        // puts the town's path before every row.
        for (int i = 1; i <= 15; ++i) rows.push_back("Buildings/DealerShip/Spawns/" + std::to_string(i));
        for (std::string& path : rows) path.insert(0, "ManualLayout/Town/");
        return rows;
    }();
    return all;
}
