// The farm's big buildings and the hand-modelled pieces: facilities, houses, the tropical kit, wooden
// stairs and doors, lights. The order of the rows is the order in the build panel.
#include "rules/building_tables.h"

namespace {

// Shared by both corrals, so a change here reaches the small and the large one together; the coop
// names its hen in its own row. The array's size is written out: a fourth animal does not compile
// until the 3 is raised, while taking one away without lowering it leaves a default Id at the end.
// The list is constexpr because the table that uses it is, so its ids are worked out at compile
// time.
constexpr std::array<Id, 3> BARN_ANIMALS{id("animal_cow"), id("animal_pig"), id("animal_sheep")};

// The two capitals in the coop's model path are Cyrillic, as in the file's name.
// clang-format off
constexpr BuildingDef FACILITIES[] = {
    {.id = "building_barn_l1", .label = "Corral", .model = "Buildings/Barn_02.glb",
     .role = BuildingRole::animal_pen, .unlock_level = 1, .price = 350, .footprint_w = 3, .footprint_h = 3,
     .scale = Vec3(1.1f), .collision = BuildingCollision::mesh, .animals = BARN_ANIMALS, .animal_slots = 8,
     .animals_per_cell = 2, .animal_yard_rows = 1},
    {.id = "building_barn_l2", .label = "Corral grande", .model = "Buildings/Barn_02.glb",
     .role = BuildingRole::animal_pen, .unlock_level = 3, .price = 450, .footprint_w = 3, .footprint_h = 3,
     .scale = Vec3(1.12f), .collision = BuildingCollision::mesh, .animals = BARN_ANIMALS, .animal_slots = 12,
     .animals_per_cell = 2, .animal_yard_rows = 1},
    {.id = "building_coop_l1", .label = "Gallinero", .model = "Buildings/СhickenСoop_01.glb",
     .role = BuildingRole::animal_pen, .unlock_level = 2, .price = 180, .footprint_w = 2, .footprint_h = 2,
     .scale = Vec3(1.75f), .collision = BuildingCollision::mesh, .animals = {id("animal_hen")},
     .animal_slots = 8, .animals_per_cell = 2, .animal_yard_rows = 1,
     .checkpoint_offset = Vec3(0.0f, 0.0f, 2.85f)},
    {.id = "building_storage_l1", .label = "Almacén", .model = "Buildings/Barn_01.glb",
     .role = BuildingRole::warehouse, .unlock_level = 1, .price = 150, .footprint_w = 3, .footprint_h = 3,
     .scale = Vec3(1.1f), .collision = BuildingCollision::mesh, .interior_half_w = 4.7f,
     .interior_half_d = 4.8f, .storage_bonus = 100, .truck_checkpoint_offset = Vec3(0.0f, 0.0f, 6.2f)},
    {.id = "building_storage_l2", .label = "Almacén grande", .model = "Buildings/Barn_01.glb",
     .role = BuildingRole::warehouse, .unlock_level = 4, .price = 320, .footprint_w = 3, .footprint_h = 3,
     .scale = Vec3(1.12f), .collision = BuildingCollision::mesh, .interior_half_w = 4.8f,
     .interior_half_d = 4.9f, .storage_bonus = 200, .truck_checkpoint_offset = Vec3(0.0f, 0.0f, 6.4f)},
    {.id = "building_silo_l1", .label = "Silo", .model = "Buildings/Elevator_01.glb",
     .role = BuildingRole::silo, .unlock_level = 3, .price = 280, .footprint_w = 2, .footprint_h = 2,
     .scale = Vec3(0.55f), .model_offset = Vec3(0.0f, 0.0f, 0.65f), .collision = BuildingCollision::mesh,
     .storage_bonus = 40, .checkpoint_offset = Vec3(-0.55f, 0.0f, 2.5f),
     .truck_checkpoint_offset = Vec3(0.0f, 0.0f, 2.5f), .browse_checkpoint_offset = Vec3(0.55f, 0.0f, 2.5f)},
    {.id = "building_greenhouse_l1", .label = "Invernadero", .model = "Buildings/Greenhouse_01.glb",
     .role = BuildingRole::production, .unlock_level = 4, .price = 500, .footprint_w = 3, .footprint_h = 2,
     .scale = Vec3(0.5f)},
    {.id = "building_windmill_l1", .label = "Molino", .model = "Buildings/Windmill_01.glb",
     .extra_model = "Buildings/Windmill_02.glb", .role = BuildingRole::production, .unlock_level = 5,
     .price = 650, .footprint_w = 2, .footprint_h = 2, .scale = Vec3(0.45f),
     .checkpoint_offset = Vec3(0.0f, 0.0f, 2.2f)},
    {.id = "building_generator", .label = "Estación eléctrica", .model = "Buildings/power_light_station.glb",
     .role = BuildingRole::generator, .unlock_level = 1, .price = 3000, .footprint_w = 2, .footprint_h = 3,
     .scale = Vec3(2.2f), .collision = BuildingCollision::mesh, .checkpoint_offset = Vec3(0.0f, 0.0f, 2.2f)},
    {.id = "building_parking_lot", .label = "Estacionamiento", .model = "Buildings/parking_lot_individual.glb",
     .role = BuildingRole::parking, .unlock_level = 1, .price = 7500, .footprint_w = 3, .footprint_h = 2,
     .scale = Vec3(10.0f, 4.0f, 7.5f), .model_yaw_deg = 90.0f, .collision = BuildingCollision::mesh,
     .checkpoint_offset = Vec3(0.0f, 0.0f, 2.4f)},
};
// clang-format on

// clang-format off
constexpr BuildingDef HOUSES[] = {
    {.id = "building_house_01", .label = "Casa de madera I", .model = "Buildings/House_02.glb",
     .role = BuildingRole::house, .unlock_level = 2, .price = 35000, .footprint_w = 4, .footprint_h = 4,
     .scale = Vec3(1.1f), .collision = BuildingCollision::mesh, .interior_half_w = 2.85f,
     .interior_half_d = 2.85f, .interior_offset = Vec2(-0.78f, -1.02f), .interior_max_y = 2.5f,
     .interior_floor_y = 0.33f},
    {.id = "building_house_05", .label = "Casa de madera blanca", .model = "Buildings/House_05.glb",
     .role = BuildingRole::house, .unlock_level = 2, .price = 38000, .footprint_w = 4, .footprint_h = 4,
     .scale = Vec3(1.1f), .collision = BuildingCollision::mesh, .interior_half_w = 2.5f,
     .interior_half_d = 2.5f, .interior_offset = Vec2(0.0f, -1.39f), .interior_max_y = 2.5f,
     .interior_floor_y = 0.33f},
    {.id = "building_house_02", .label = "Casa de madera II", .model = "Buildings/House_01.glb",
     .role = BuildingRole::house, .unlock_level = 3, .price = 50000, .footprint_w = 4, .footprint_h = 4,
     .scale = Vec3(1.1f), .collision = BuildingCollision::mesh, .interior_half_w = 2.5f,
     .interior_half_d = 2.5f, .interior_offset = Vec2(0.0f, -1.39f), .interior_max_y = 2.5f,
     .interior_floor_y = 0.33f},
    {.id = "building_house_03", .label = "Casa de madera III", .model = "Buildings/House_03.glb",
     .role = BuildingRole::house, .unlock_level = 4, .price = 65000, .footprint_w = 4, .footprint_h = 4,
     .scale = Vec3(1.05f), .collision = BuildingCollision::mesh, .interior_half_w = 3.1f,
     .interior_half_d = 3.1f, .interior_offset = Vec2(0.0f, -1.47f), .interior_max_y = 2.6f,
     .interior_floor_y = 0.32f},
    {.id = "building_house_04", .label = "Casa de madera grande", .model = "Buildings/House_04.glb",
     .role = BuildingRole::house, .unlock_level = 5, .price = 100000, .footprint_w = 4, .footprint_h = 4,
     .scale = Vec3(1.05f), .collision = BuildingCollision::mesh, .interior_half_w = 3.2f,
     .interior_half_d = 3.2f, .interior_offset = Vec2(0.0f, -1.2f), .interior_max_y = 2.8f,
     .interior_floor_y = 0.32f},
};
// clang-format on

// clang-format off
constexpr BuildingDef WOODEN_DOORS[] = {
    {.id = "building_door_01", .label = "Puerta de madera I", .model = "Buildings/Door_01.glb",
     .role = BuildingRole::decor, .decor_cat = DecorCat::doors, .unlock_level = 1, .price = 500,
     .footprint_w = 1, .footprint_h = 1, .placement_mode = PlaceMode::free, .max_place_y = 3.0f,
     .scale = Vec3(1.1f, 1.1f, 1.05f), .collision = BuildingCollision::mesh, .interactive_door = true,
     .house_door = true, .door_hinge = DoorHinge::max_x, .door_open_sign = -1.0f},
    {.id = "building_door_02", .label = "Puerta de madera II", .model = "Buildings/Door_02.glb",
     .role = BuildingRole::decor, .decor_cat = DecorCat::doors, .unlock_level = 1, .price = 800,
     .footprint_w = 1, .footprint_h = 1, .placement_mode = PlaceMode::free, .max_place_y = 3.0f,
     .scale = Vec3(1.1f, 1.1f, 1.05f), .collision = BuildingCollision::mesh, .interactive_door = true,
     .house_door = true, .door_hinge = DoorHinge::max_x, .door_open_sign = -1.0f},
};
// clang-format on

// clang-format off
constexpr BuildingDef TROPICAL_KIT[] = {
    {.id = "building_tropical_floor_01", .label = "Piso tropical I",
     .model = "Buildings/tropical/TropicalHouseFloor_01.glb", .role = BuildingRole::house_floor,
     .stack_group = StackGroup::tropical, .unlock_level = 2, .price = 2500, .footprint_w = 3, .footprint_h = 3,
     .scale = Vec3(1.0f), .collision = BuildingCollision::mesh, .interior_half_w = 3.1f,
     .interior_half_d = 3.1f, .interior_max_y = 2.4f, .interior_floor_y = 1.57f},
    {.id = "building_tropical_floor_02", .label = "Piso tropical II",
     .model = "Buildings/tropical/TropicalHouseFloor_02.glb", .role = BuildingRole::house_floor,
     .stack_group = StackGroup::tropical, .unlock_level = 3, .price = 4000, .footprint_w = 3, .footprint_h = 3,
     .scale = Vec3(1.0f), .collision = BuildingCollision::mesh, .interior_half_w = 3.1f,
     .interior_half_d = 3.1f, .interior_max_y = 2.4f, .interior_floor_y = 1.57f},
    {.id = "building_tropical_house_01", .label = "Casa tropical I",
     .model = "Buildings/tropical/TropicalHouse_01.glb", .role = BuildingRole::house,
     .stack_group = StackGroup::tropical, .unlock_level = 2, .price = 8000, .footprint_w = 3, .footprint_h = 3,
     .requires_floor = true, .scale = Vec3(1.0f), .collision = BuildingCollision::mesh,
     .interior_half_w = 2.7f, .interior_half_d = 2.7f, .interior_max_y = 2.4f},
    {.id = "building_tropical_house_02", .label = "Casa tropical II",
     .model = "Buildings/tropical/TropicalHouse_02.glb", .role = BuildingRole::house,
     .stack_group = StackGroup::tropical, .unlock_level = 3, .price = 14000, .footprint_w = 3,
     .footprint_h = 3, .requires_floor = true, .scale = Vec3(1.0f), .collision = BuildingCollision::mesh,
     .interior_half_w = 2.7f, .interior_half_d = 2.7f, .interior_max_y = 2.4f},
    {.id = "building_tropical_house_03", .label = "Casa tropical III",
     .model = "Buildings/tropical/TropicalHouse_03.glb", .role = BuildingRole::house,
     .stack_group = StackGroup::tropical, .unlock_level = 4, .price = 22000, .footprint_w = 3,
     .footprint_h = 3, .requires_floor = true, .scale = Vec3(1.0f), .collision = BuildingCollision::mesh,
     .interior_half_w = 2.7f, .interior_half_d = 2.7f, .interior_max_y = 2.5f},
    {.id = "building_tropical_roof_01", .label = "Techo tropical I",
     .model = "Buildings/tropical/TropicalRoof_01.glb", .role = BuildingRole::roof,
     .stack_group = StackGroup::tropical, .unlock_level = 2, .price = 12000, .footprint_w = 3,
     .footprint_h = 3, .requires_floor = true, .scale = Vec3(1.0f), .collision = BuildingCollision::mesh},
    {.id = "building_tropical_roof_01_01", .label = "Techo tropical I-B",
     .model = "Buildings/tropical/TropicalRoof_01_01.glb", .role = BuildingRole::roof,
     .stack_group = StackGroup::tropical, .unlock_level = 3, .price = 15000, .footprint_w = 3,
     .footprint_h = 3, .requires_floor = true, .scale = Vec3(1.0f), .collision = BuildingCollision::mesh},
    {.id = "building_tropical_roof_02", .label = "Techo tropical II",
     .model = "Buildings/tropical/TropicalRoof_02.glb", .role = BuildingRole::roof,
     .stack_group = StackGroup::tropical, .unlock_level = 4, .price = 20000, .footprint_w = 3,
     .footprint_h = 3, .requires_floor = true, .scale = Vec3(1.0f), .collision = BuildingCollision::mesh},
};
// clang-format on

// clang-format off
constexpr BuildingDef TROPICAL_STAIRS[] = {
    {.id = "building_tropical_stairs_01", .label = "Escaleras tropicales I",
     .model = "Buildings/tropical/TropicalHouseStairs_01.glb", .role = BuildingRole::stairs,
     .stack_group = StackGroup::tropical, .unlock_level = 2, .price = 8000, .footprint_w = 1, .footprint_h = 2,
     .requires_floor = true, .scale = Vec3(1.0f), .collision = BuildingCollision::mesh},
    {.id = "building_tropical_stairs_02", .label = "Escaleras tropicales II",
     .model = "Buildings/tropical/TropicalHouseStairs_02.glb", .role = BuildingRole::stairs,
     .stack_group = StackGroup::tropical, .unlock_level = 3, .price = 10000, .footprint_w = 1,
     .footprint_h = 2, .requires_floor = true, .scale = Vec3(1.0f), .collision = BuildingCollision::mesh},
};
// clang-format on

// clang-format off
constexpr BuildingDef WOODEN_STAIRS[] = {
    {.id = "building_wood_stairs_01", .label = "Escaleras de madera I",
     .model = "Props/dungeon/WoodStairs_01.glb", .role = BuildingRole::stairs, .decor_cat = DecorCat::paths,
     .unlock_level = 2, .price = 7500, .footprint_w = 1, .footprint_h = 1, .placement_mode = PlaceMode::free,
     .place_zones = ZONE_PLOT_YARD | ZONE_HOUSE_INTERIOR, .max_place_y = 4.0f, .scale = Vec3(100.0f),
     .ladder = true},
    {.id = "building_wood_stairs_02", .label = "Escaleras de madera II",
     .model = "Props/dungeon/WoodStairs_02.glb", .role = BuildingRole::stairs, .decor_cat = DecorCat::paths,
     .unlock_level = 2, .price = 8500, .footprint_w = 1, .footprint_h = 1, .placement_mode = PlaceMode::free,
     .place_zones = ZONE_PLOT_YARD | ZONE_HOUSE_INTERIOR, .max_place_y = 4.0f, .scale = Vec3(100.0f),
     .ladder = true},
    {.id = "building_wood_stairs_03", .label = "Escaleras de madera III",
     .model = "Props/dungeon/WoodStairs_03.glb", .role = BuildingRole::stairs, .decor_cat = DecorCat::paths,
     .unlock_level = 3, .price = 9500, .footprint_w = 1, .footprint_h = 1, .placement_mode = PlaceMode::free,
     .place_zones = ZONE_PLOT_YARD | ZONE_HOUSE_INTERIOR, .max_place_y = 5.0f, .scale = Vec3(100.0f),
     .ladder = true},
};
// clang-format on

// clang-format off
constexpr BuildingDef LIGHTS[] = {
    {.id = "building_light_path", .label = "Farol de camino", .model = "Buildings/steampunk_lamp.glb",
     .role = BuildingRole::light, .unlock_level = 1, .price = 300, .footprint_w = 1, .footprint_h = 1,
     .placement_mode = PlaceMode::free, .max_place_y = 2.5f, .scale = Vec3(1.4f),
     .collision = BuildingCollision::box, .checkpoint_offset = Vec3(0.0f, 0.0f, 0.8f), .power_cost = 1,
     .light_energy = 3.5f, .light_range = 10.0f, .light_height = 2.6f},
    {.id = "building_light_street", .label = "Farol de calle", .model = "Buildings/street_lamp_small.glb",
     .role = BuildingRole::light, .unlock_level = 1, .price = 420, .footprint_w = 1, .footprint_h = 1,
     .placement_mode = PlaceMode::free, .max_place_y = 2.5f, .scale = Vec3(1.5f),
     .collision = BuildingCollision::box, .checkpoint_offset = Vec3(0.0f, 0.0f, 0.85f), .power_cost = 1,
     .light_energy = 4.5f, .light_range = 12.0f, .light_height = 2.4f, .tall_m = 3.4f},
    {.id = "building_light_small", .label = "Farol clásico", .model = "Buildings/old_style_lamp.glb",
     .role = BuildingRole::light, .unlock_level = 1, .price = 550, .footprint_w = 1, .footprint_h = 1,
     .placement_mode = PlaceMode::free, .max_place_y = 3.0f, .scale = Vec3(2.6f),
     .collision = BuildingCollision::box, .checkpoint_offset = Vec3(0.0f, 0.0f, 1.2f), .power_cost = 1,
     .light_energy = 5.0f, .light_range = 14.0f, .light_height = 5.2f, .tall_m = 6.1f},
    {.id = "building_light_industrial", .label = "Torre de luz",
     .model = "Buildings/mobile_lighting_tower.glb", .role = BuildingRole::light, .unlock_level = 2,
     .price = 2400, .footprint_w = 2, .footprint_h = 2, .placement_mode = PlaceMode::free, .max_place_y = 4.0f,
     .scale = Vec3(4.725f), .collision = BuildingCollision::mesh, .checkpoint_offset = Vec3(0.0f, 0.0f, 2.0f),
     .power_cost = 6, .light_energy = 16.0f, .light_range = 55.0f, .light_height = 21.0f, .tall_m = 22.6f},
    {.id = "building_light_beacon", .label = "Faro de parcela", .model = "Buildings/fantasy_lamp.glb",
     .role = BuildingRole::light, .unlock_level = 3, .price = 5250, .footprint_w = 3, .footprint_h = 3,
     .placement_mode = PlaceMode::free, .max_place_y = 4.0f, .scale = Vec3(12.0f),
     .collision = BuildingCollision::mesh, .checkpoint_offset = Vec3(0.0f, 0.0f, 2.8f), .power_cost = 12,
     .light_energy = 22.0f, .light_range = 80.0f, .light_height = 45.0f, .tall_m = 52.3f},
};
// clang-format on

// clang-format off
constexpr BuildingDef PETS[] = {
    {.id = "building_pet_den", .label = "Caseta Aslan", .model = "assets/models/pets/aslan_house.glb",
     .role = BuildingRole::decor, .decor_cat = DecorCat::pets, .unlock_level = 1, .price = 0,
     .admin_only = true, .pet_den = true, .footprint_w = 2, .footprint_h = 2,
     .placement_mode = PlaceMode::free, .scale = Vec3(2.45f), .collision = BuildingCollision::mesh},
};
// clang-format on
}  // namespace

namespace building_tables {

// The span looks straight into the constexpr table above, which lives as long as the program, so
// callers may keep it, and its length follows the rows. The two corrals share one model and so do
// the two warehouses; a change to such a model file shows in both grades. The warehouse interiors
// follow the scale: 4.7 * 1.12 / 1.1 is about 4.8, and 4.8 * 1.12 / 1.1 about 4.9, so a new scale
// needs new interior numbers too. The silo has three checkpoints in a line, 0.55 apart, which
// would fall together if their x offsets were dropped.
std::span<const BuildingDef> facilities() { return FACILITIES; }
// The numbers in ids and model names do not run together: building_house_01 shows House_02.glb and
// building_house_02 shows House_01.glb, so look a house up by its id and not by its file. The role
// is what lets these houses have door sockets, and the id is the key under which
// house_door_sockets.json must list them. None of them requires a floor, so their sockets are
// counted from the house's own pos_y; interior_floor_y is not added there, and the authored socket
// height has to include the 0.33 or so of the raised floor.
std::span<const BuildingDef> houses() { return HOUSES; }
// Both rows differ just in id, label, model and price, so a change to how wooden doors hang or
// open belongs in both. They set house_door but not requires_door_frame: that sends them to house
// sockets, makes nearest_cozy_door_socket refuse them, and has leaf_middle_xz take their position
// as the middle of the leaf. Through interactive_door and house_door they also count as rivals of
// the kit's cozy doors: two of them within 0.9 of each other, at nearly the same height, fill the
// same opening. Their hinge is at max_x, where the cozy doors have min_x.
std::span<const BuildingDef> wooden_doors() { return WOODEN_DOORS; }
// Rows run floors, houses, roofs, in the order a house is built up. Houses and roofs require a
// floor and the floors do not, so a floor can come first. The pieces share a 3 by 3 footprint,
// scale 1 and the tropical stack group; keep these equal in a new row, or it will not line up with
// the others. The floors carry the height of 1.57, the houses name none: for their door sockets
// the height is asked of the floor beneath when the house itself is stored at about 0. Having the
// house role, they can have authored sockets too.
std::span<const BuildingDef> tropical_kit() { return TROPICAL_KIT; }
// These belong to the tropical stack group and require a floor, like the houses and roofs of the
// kit, but they stand in a table of their own and cover 1 by 2 cells, not 3 by 3. They are solid
// pieces with mesh collision and do not set ladder, unlike the wooden stairs below; nor do they
// give the walk_top_y and walk_end that the cozy stairs of the kit have. The two rows differ in
// id, label, model, unlock level and price, so a change to placement or collision has to be made
// in both.
std::span<const BuildingDef> tropical_stairs() { return TROPICAL_STAIRS; }
// These stairs set ladder and name no collision, so that field keeps the default of BuildingDef;
// the tropical stairs do the reverse. They are placed freely, and the two zone bits are joined so
// that yard and house interior are both allowed; with one bit left out the other place is lost.
// The third may be placed up to 5.0 high, the first two up to 4.0. The scale of 100 belongs to
// these particular model files, so a replacement model needs its own scale. The decor category is
// paths, although the role is stairs.
std::span<const BuildingDef> wooden_stairs() { return WOODEN_STAIRS; }
// Rows climb in price from 300 to 5250, and energy, range and power cost never fall along the way:
// the three small lamps cost 1 power, the tower 6 and the beacon 12. In the rows that give tall_m,
// light_height stays below it, as 2.4 under 3.4 or 45 under 52.3, which keeps the light within the
// lamp; hold to that in a new row. The small lamps make do with a box for collision, while the
// tower and the beacon use their mesh. The checkpoint moves outward with size, from 0.8 to 2.8, to
// stay clear of the larger bodies.
std::span<const BuildingDef> lights() { return LIGHTS; }
// The one row has a price of 0 and is marked admin_only, and the two go together: clearing the
// mark alone would leave a piece that costs nothing. Its model path starts at assets/models, while
// the other tables here name paths that start with Buildings or Props, so do not shorten it to
// match them. It is decor by role, and pet_den is what sets it apart from other decor. Placement
// is free, but no zones or greatest height are given, so those fields keep their defaults, as does
// any other field a row leaves out.
std::span<const BuildingDef> pets() { return PETS; }

}  // namespace building_tables
