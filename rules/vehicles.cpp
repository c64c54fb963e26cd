/*
 * Holds the figures of each vehicle in one compile-time table and answers questions about them by
 * id. The small queries fetch the row through get_def and fall back to false or 0 when there is
 * none, so an unknown id raises no error. Wheels with models of their own are written as two
 * axles, which wheels() mirrors into four. BY_ID, IDS and NAMES are all derived from VEHICLES, so
 * they follow a new row by themselves.
 */
#include "rules/vehicles.h"

#include "rules/id_table.h"
#include "rules/items.h"

#include <algorithm>

namespace VehicleCatalog {
namespace {

// The harvester and the tractor share both tyre models, the thin one in front and the thick one at
// the rear.
constexpr const char* THIN_TYRE = "assets/models/vehicles/farm_blue/Tractor_Tire_1.glb";
// Their rear axles also enlarge this model, by 1.2 and 1.18, through Axle::scale.
constexpr const char* THICK_TYRE = "assets/models/vehicles/farm_blue/Tractor_Tire_2.glb";

// One pair of wheels as a table row writes it. Both wheels get the same height, place along the
// vehicle, model and scale; only the sign of x differs.
struct Axle {
    // x is half the distance between the two wheels. Keep it positive, because the wheel with
    // negative x is the one that turns by a further 180 degrees. The harvester's front 0.3 at
    // visual_scale 5.5 gives 1.65, so its front wheels stand 3.3 apart. In the rows z is positive
    // in front and negative at the rear.
    float x, y, z;
    const char* model;
    // For this axle alone, while wheel_scale holds for all four wheels. Rows such as "truck_plane"
    // leave it out and get 1.
    float scale = 1;
};
// The order is fixed: front pair, then rear pair, each with negative x first, and only the front
// pair steers. This does not touch embedded_wheels, which is true by default, so each row that
// calls it also sets that to false. It must stay constexpr, because VEHICLES needs the result at
// compile time.
constexpr std::array<Wheel, 4> wheels(const Axle& front, const Axle& rear) {
    // The braces open, from outside in, the std::array, the plain array within it, a Wheel and its
    // Vec3. The harvester's front axle lands at x -0.3 and 0.3, both with z 0.28.
    return {{{{-front.x, front.y, front.z}, true, front.model, front.scale},
             {{front.x, front.y, front.z}, true, front.model, front.scale},
             {{-rear.x, rear.y, rear.z}, false, rear.model, rear.scale},
             {{rear.x, rear.y, rear.z}, false, rear.model, rear.scale}}};
}

// Sorted by id.
// clang-format off
constexpr VehicleDef VEHICLES[] = {
    {.vehicle = "car_06", .price = 8000,
     .model = "assets/models/vehicles/orange_pickup.glb",
     .visual_scale = 4.6f, .model_yaw_deg = 90.0f, .body_lift = 0.06f, .ground_clearance = 0.1f,
     .max_speed = 15.8f, .acceleration = 40.0f, .turn_speed = 2.3f, .brake = 36.0f, .mass = 2300.0f,
     .lateral_grip = 26.0f, .max_tilt_deg = 18.0f, .fuel_tank = 60.0f,
     .collision_size = {2.3f, 1.9f, 4.8f}, .seat_offset = {0.5f, 0.7f, 0.3f}, .seat_height = 1.55f},
    {.vehicle = "car_07", .price = 10000,
     .model = "assets/models/vehicles/red_pickup.glb",
     .visual_scale = 4.6f, .model_yaw_deg = 90.0f, .body_lift = 0.06f, .ground_clearance = 0.1f,
     .max_speed = 17.0f, .acceleration = 42.0f, .turn_speed = 2.4f, .brake = 38.0f, .mass = 2200.0f,
     .lateral_grip = 28.0f, .max_tilt_deg = 18.0f, .fuel_tank = 65.0f,
     .collision_size = {2.2f, 1.9f, 4.6f}, .seat_offset = {0.45f, 0.7f, 0.35f}, .seat_height = 1.55f},
    {.vehicle = "car_luxury_pickup", .price = 55000, .admin_only = true,
     .model = "assets/models/vehicles/luxury_pickup.glb",
     .visual_scale = 1.0f, .model_yaw_deg = 90.0f, .body_lift = 0.05f,
     .max_speed = 33.3f, .acceleration = 48.0f, .turn_speed = 2.2f, .brake = 40.0f, .mass = 2600.0f,
     .lateral_grip = 30.0f, .max_tilt_deg = 16.0f, .fuel_tank = 80.0f,
     .collision_size = {2.4f, 1.9f, 5.5f}, .seat_offset = {0.55f, 0.7f, 0.35f}, .seat_height = 1.55f,
     .wheels = wheels({1.05f, 0.5f, 1.7f, "assets/models/vehicles/luxury_truck_wheel.glb"},
                      {1.05f, 0.5f, -1.8f, "assets/models/vehicles/luxury_truck_wheel.glb"}),
     .embedded_wheels = false, .wheel_scale = 1.0f, .wheel_yaw_deg = 90.0f},
    {.vehicle = "car_pink_pickup", .price = 16000,
     .model = "assets/models/vehicles/pink_pickup.glb",
     .visual_scale = 4.6f, .model_yaw_deg = 90.0f, .body_lift = 0.06f, .ground_clearance = 0.1f,
     .max_speed = 16.5f, .acceleration = 40.0f, .turn_speed = 2.2f, .brake = 36.0f, .mass = 2400.0f,
     .lateral_grip = 26.0f, .max_tilt_deg = 18.0f, .fuel_tank = 70.0f,
     .collision_size = {2.3f, 1.9f, 4.8f}, .seat_offset = {0.5f, 0.7f, 0.3f}, .seat_height = 1.55f},
    {.vehicle = "car_sm02", .price = 280,
     .model = "assets/models/vehicles/sm_bundle/SM_Vehicles_02_V1.glb",
     .visual_scale = 1.4f, .model_yaw_deg = 0.0f, .body_lift = 0.05f,
     .max_speed = 16.0f, .acceleration = 38.0f, .turn_speed = 2.2f, .brake = 34.0f, .mass = 2000.0f,
     .lateral_grip = 24.0f, .max_tilt_deg = 16.0f, .fuel_tank = 55.0f,
     .collision_size = {2.0f, 1.35f, 4.2f}, .seat_offset = {0.4f, 0.55f, 0.2f}, .seat_height = 1.4f,
     .factory_colors = true},
    {.vehicle = "car_sm03", .price = 5500,
     .model = "assets/models/vehicles/sm_bundle/SM_Vehicles_03_V1.glb",
     .visual_scale = 1.4f, .model_yaw_deg = 0.0f, .body_lift = 0.05f,
     .max_speed = 25.0f, .acceleration = 48.0f, .turn_speed = 2.5f, .brake = 40.0f, .mass = 1600.0f,
     .lateral_grip = 30.0f, .max_tilt_deg = 16.0f, .fuel_tank = 58.0f,
     .collision_size = {2.1f, 1.3f, 4.4f}, .seat_offset = {0.4f, 0.55f, 0.2f}, .seat_height = 1.25f,
     .factory_colors = true},
    {.vehicle = "car_sm05", .price = 11000,
     .model = "assets/models/vehicles/sm_bundle/SM_Vehicles_05_V1.glb",
     .visual_scale = 1.4f, .model_yaw_deg = 0.0f, .body_lift = 0.05f,
     .max_speed = 26.5f, .acceleration = 48.0f, .turn_speed = 2.5f, .brake = 40.0f, .mass = 1600.0f,
     .lateral_grip = 30.0f, .max_tilt_deg = 16.0f, .fuel_tank = 60.0f,
     .collision_size = {2.15f, 1.28f, 4.5f}, .seat_offset = {0.4f, 0.55f, 0.2f}, .seat_height = 1.25f},
    {.vehicle = "car_sm06", .price = 9000,
     .model = "assets/models/vehicles/sm_bundle/SM_Vehicles_06_V1.glb",
     .visual_scale = 1.4f, .model_yaw_deg = 0.0f, .body_lift = 0.05f,
     .max_speed = 26.0f, .acceleration = 48.0f, .turn_speed = 2.5f, .brake = 40.0f, .mass = 1600.0f,
     .lateral_grip = 30.0f, .max_tilt_deg = 16.0f, .fuel_tank = 58.0f,
     .collision_size = {2.1f, 1.3f, 4.5f}, .seat_offset = {0.4f, 0.55f, 0.2f}, .seat_height = 1.25f,
     .factory_colors = true},
    {.vehicle = "car_sm07", .price = 15000,
     .model = "assets/models/vehicles/sm_bundle/SM_Vehicles_07_V1.glb",
     .visual_scale = 1.4f, .model_yaw_deg = 0.0f, .body_lift = 0.05f,
     .max_speed = 27.5f, .acceleration = 48.0f, .turn_speed = 2.5f, .brake = 40.0f, .mass = 1600.0f,
     .lateral_grip = 30.0f, .max_tilt_deg = 16.0f, .fuel_tank = 62.0f,
     .collision_size = {2.1f, 1.25f, 4.4f}, .seat_offset = {0.4f, 0.55f, 0.2f}, .seat_height = 1.25f},
    {.vehicle = "car_sm08", .price = 7000,
     .model = "assets/models/vehicles/sm_bundle/SM_Vehicles_08_V1.glb",
     .visual_scale = 1.4f, .model_yaw_deg = 0.0f, .body_lift = 0.05f,
     .max_speed = 25.5f, .acceleration = 48.0f, .turn_speed = 2.5f, .brake = 40.0f, .mass = 1600.0f,
     .lateral_grip = 30.0f, .max_tilt_deg = 16.0f, .fuel_tank = 56.0f,
     .collision_size = {2.05f, 1.22f, 4.3f}, .seat_offset = {0.4f, 0.55f, 0.2f}, .seat_height = 1.25f,
     .factory_colors = true},
    {.vehicle = "car_sm09", .price = 25000,
     .model = "assets/models/vehicles/sm_bundle/SM_Vehicles_09_V1.glb",
     .visual_scale = 1.4f, .model_yaw_deg = 0.0f, .body_lift = 0.05f,
     .max_speed = 18.0f, .acceleration = 38.0f, .turn_speed = 2.2f, .brake = 34.0f, .mass = 2000.0f,
     .lateral_grip = 24.0f, .max_tilt_deg = 16.0f, .fuel_tank = 70.0f,
     .collision_size = {2.2f, 1.7f, 4.3f}, .seat_offset = {0.4f, 0.55f, 0.2f}, .seat_height = 1.4f,
     .factory_colors = true},
    {.vehicle = "car_sm10", .price = 13000,
     .model = "assets/models/vehicles/sm_bundle/SM_Vehicles_10_V1.glb",
     .visual_scale = 1.4f, .model_yaw_deg = 0.0f, .body_lift = 0.05f,
     .max_speed = 27.0f, .acceleration = 48.0f, .turn_speed = 2.5f, .brake = 40.0f, .mass = 1600.0f,
     .lateral_grip = 30.0f, .max_tilt_deg = 16.0f, .fuel_tank = 60.0f,
     .collision_size = {2.1f, 1.25f, 4.4f}, .seat_offset = {0.4f, 0.55f, 0.2f}, .seat_height = 1.25f},
    {.vehicle = "car_sm11", .price = 17000,
     .model = "assets/models/vehicles/sm_bundle/SM_Vehicles_11_V1.glb",
     .visual_scale = 1.4f, .model_yaw_deg = 0.0f, .body_lift = 0.05f,
     .max_speed = 28.0f, .acceleration = 48.0f, .turn_speed = 2.5f, .brake = 40.0f, .mass = 1600.0f,
     .lateral_grip = 30.0f, .max_tilt_deg = 16.0f, .fuel_tank = 62.0f,
     .collision_size = {2.15f, 1.22f, 4.5f}, .seat_offset = {0.4f, 0.55f, 0.2f}, .seat_height = 1.25f},
    {.vehicle = "car_sm14", .price = 18000,
     .model = "assets/models/vehicles/sm_bundle/SM_Vehicles_14_V1.glb",
     .visual_scale = 1.4f, .model_yaw_deg = 0.0f, .body_lift = 0.05f,
     .max_speed = 26.0f, .acceleration = 48.0f, .turn_speed = 2.5f, .brake = 40.0f, .mass = 1600.0f,
     .lateral_grip = 30.0f, .max_tilt_deg = 16.0f, .fuel_tank = 58.0f,
     .collision_size = {2.1f, 1.35f, 4.5f}, .seat_offset = {0.4f, 0.55f, 0.2f}, .seat_height = 1.25f,
     .factory_colors = true},
    {.vehicle = "car_tubicon", .price = 60000,
     .model = "assets/models/vehicles/tubicon.glb",
     .visual_scale = 1.0f, .model_yaw_deg = -90.0f, .body_lift = 0.08f,
     .max_speed = 30.0f, .acceleration = 46.0f, .turn_speed = 2.3f, .brake = 42.0f, .mass = 2400.0f,
     .lateral_grip = 32.0f, .max_tilt_deg = 20.0f, .fuel_tank = 75.0f,
     .collision_size = {2.2f, 1.85f, 4.6f}, .seat_offset = {0.45f, 0.65f, 0.25f}, .seat_height = 1.5f,
     .wheels = wheels({0.95f, 0.42f, 1.35f, "assets/models/vehicles/tire_tubicon.glb"},
                      {0.95f, 0.42f, -1.25f, "assets/models/vehicles/tire_tubicon.glb"}),
     .embedded_wheels = false, .wheel_scale = 1.0f, .wheel_yaw_deg = 90.0f},
    {.vehicle = "harvester_blue", .price = 38000, .category = Category::harvesters,
     .model = "assets/models/vehicles/farm_blue/Blue_Harvester.glb",
     .visual_scale = 5.5f, .model_yaw_deg = 90.0f, .body_lift = 0.02f, .ground_clearance = -0.12f,
     .max_speed = 8.0f, .acceleration = 18.0f, .turn_speed = 2.45f, .brake = 32.0f, .mass = 5200.0f,
     .lateral_grip = 20.0f, .max_tilt_deg = 12.0f, .fuel_tank = 120.0f,
     .collision_size = {3.0f, 2.6f, 5.8f}, .seat_offset = {0.1f, 1.75f, 0.25f}, .seat_height = 1.75f,
     .wheels = wheels({0.3f, 0.1f, 0.28f, THIN_TYRE, 1.0f},
                      {0.34f, 0.12f, -0.28f, THICK_TYRE, 1.2f}),
     .embedded_wheels = false, .wheel_scale = 0.24f, .wheel_yaw_deg = 90.0f, .show_driver = true,
     .camera_distance = 8.5f, .camera_focus_y = 1.55f},
    {.vehicle = "tractor_blue", .price = 95000, .category = Category::tractors,
     .model = "assets/models/vehicles/farm_blue/Blue_Tractor_1.glb",
     .visual_scale = 4.2f, .model_yaw_deg = 90.0f, .body_lift = 0.08f,
     .max_speed = 10.0f, .acceleration = 24.0f, .turn_speed = 2.6f, .brake = 34.0f, .mass = 3800.0f,
     .lateral_grip = 24.0f, .max_tilt_deg = 16.0f, .fuel_tank = 90.0f,
     .collision_size = {2.6f, 2.4f, 4.4f}, .seat_offset = {0.15f, 1.55f, 0.1f}, .seat_height = 1.55f,
     .wheels = wheels({0.32f, 0.12f, 0.32f, THIN_TYRE, 1.0f},
                      {0.36f, 0.14f, -0.3f, THICK_TYRE, 1.18f}),
     .embedded_wheels = false, .wheel_scale = 0.27f, .wheel_yaw_deg = 90.0f, .show_driver = true},
    {.vehicle = "truck_plane", .price = 40000,
     .model = "assets/models/vehicles/truck_plane.glb",
     .visual_scale = 1.0f, .model_yaw_deg = -90.0f, .body_lift = 0.1f,
     .max_speed = 13.5f, .acceleration = 24.0f, .turn_speed = 2.5f, .brake = 32.0f, .mass = 4200.0f,
     .lateral_grip = 22.0f, .max_tilt_deg = 12.0f, .fuel_tank = 100.0f,
     .collision_size = {2.6f, 2.2f, 6.2f}, .seat_offset = {0.55f, 0.85f, 1.1f}, .seat_height = 1.75f,
     .wheels = wheels({1.1f, 0.48f, 1.85f, "assets/models/vehicles/truck_plane_tire.glb"},
                      {1.1f, 0.48f, -1.95f, "assets/models/vehicles/truck_plane_tire.glb"}),
     .embedded_wheels = false, .wheel_scale = 1.0f, .wheel_yaw_deg = 0.0f},
    {.vehicle = "truck_rocks", .price = 70000,
     .model = "assets/models/vehicles/heavy_duty_truck.glb",
     .visual_scale = 5.5f, .model_yaw_deg = 0.0f, .body_lift = 0.12f, .ground_clearance = 0.08f,
     .max_speed = 12.5f, .acceleration = 22.0f, .turn_speed = 2.5f, .brake = 30.0f, .mass = 5200.0f,
     .lateral_grip = 20.0f, .max_tilt_deg = 11.0f, .fuel_tank = 110.0f,
     .collision_size = {2.4f, 2.2f, 5.6f}, .seat_offset = {0.5f, 0.85f, 0.9f}, .seat_height = 1.75f,
     .wheels = wheels({0.18f, 0.09f, 0.28f, "assets/models/vehicles/truck_plane_tire.glb"},
                      {0.18f, 0.09f, -0.3f, "assets/models/vehicles/truck_plane_tire.glb"}),
     .embedded_wheels = false, .wheel_scale = 0.182f, .wheel_yaw_deg = 0.0f},
};
// clang-format on
constexpr IdTable BY_ID(VEHICLES, &VehicleDef::vehicle);
// Serves all_ids, which promises sorted ids. That rests on the order of the rows, so a new row
// goes in at its sorted place: a "car_sm12" between "car_sm11" and "car_sm14".
constexpr auto IDS = ids_of(VEHICLES, &VehicleDef::vehicle);
const RegisterIds NAMES(VEHICLES, &VehicleDef::vehicle);

}  // namespace

// A view of a constexpr array: it owns nothing and stays valid for the whole run, so callers may
// keep it.
std::span<const Id> all_ids() { return IDS; }
// The queries below build on this. The pointer is borrowed, so do not delete it, and test it for
// nullptr before reading a figure.
const VehicleDef* get_def(Id vehicle) { return BY_ID.find(vehicle); }

// Walks the table, not `owned`, so the result has the table's order, holds no id twice and leaves
// out owned ids that are no vehicles. A player who is no admin gets each row but
// "car_luxury_pickup", and that one too once he owns it.
std::vector<Id> catalog_ids(bool is_admin, std::span<const Id> owned) {
    std::vector<Id> ids;
    // `owned` is searched only for an admin-only row and a player who is no admin; the cheaper
    // tests settle the rest.
    for (const VehicleDef& def : VEHICLES)
        if (!def.admin_only || is_admin || std::find(owned.begin(), owned.end(), def.vehicle.id) != owned.end()) ids.push_back(def.vehicle);
    return ids;
}

// False for an unknown id as well, so false alone does not show that the vehicle exists; has()
// tells that.
bool is_admin_only(Id vehicle) {
    const VehicleDef* def = get_def(vehicle);
    return def && def->admin_only;
}

// The table holds no names: the vehicle's id goes to item_name like that of an item.
Text display_name(Id vehicle) { return item_name(vehicle); }

// The base price, without upgrades or paint. VehicleUpgradeCatalog::range_cost builds on it: 10000
// for "car_07" makes the first tank step (10000 + 18) / 36 = 278. The 0 of an unknown id makes its
// upgrades cost 0 too, so test has() where gold is charged.
int price(Id vehicle) {
    const VehicleDef* def = get_def(vehicle);
    return def ? def->price : 0;
}

// Ask this flag, not the model's path: the path of "car_sm05" also ends in "_V1", yet it has no
// bodies to choose from. paint_valid accepts "factory:2" without knowing the vehicle, so whether
// the model carries that body is answered only here.
bool has_factory_colors(Id vehicle) {
    const VehicleDef* def = get_def(vehicle);
    return def && def->factory_colors;
}

// Whatever is not in cars counts, so a new category would be a farm machine without a change here.
// "truck_plane" and "truck_rocks" set no category, which makes them cars, and give false.
bool is_farm_machine(Id vehicle) {
    const VehicleDef* def = get_def(vehicle);
    return def && def->category != Category::cars;
}

}  // namespace VehicleCatalog
