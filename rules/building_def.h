// What a building is: one record for everything a player places on a plot beside tiles, crops, trees,
// animals and implements. Records are constant; BuildingCatalog (building_catalog.h) finds them by id.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string_view>

#include "base/id.h"
#include "base/math.h"

enum class BuildingRole : uint8_t {
    none,
    warehouse,
    silo,
    animal_pen,
    production,
    decor,
    house,
    house_floor,
    foundation,
    stairs,
    roof,
    generator,
    parking,
    light,
    plant,
    furniture,
};

// GRID: on cells, turned by quarters. FREE: anywhere on the plot, turned by degrees.
enum class PlaceMode : uint8_t { grid, free };

// Bits: a building may be welcome in several zones.
enum PlaceZone : uint8_t {
    ZONE_PLOT_YARD = 1,
    ZONE_HOUSE_INTERIOR = 2,
    ZONE_WAREHOUSE_INTERIOR = 4,
};

// Kits whose pieces may share a cell.
enum class StackGroup : uint8_t { none, tropical, diy };

enum class BuildingCollision : uint8_t { none, mesh, box };

enum class DoorHinge : uint8_t { none, min_x, max_x };

enum class FridgeTier : uint8_t { none, hours, days };

enum class CraftStation : uint8_t { none, pot, sewing };

// The family a kit piece belongs to; rules ask for it instead of reading ids.
enum class KitPiece : uint8_t { none, wall, floor, ceiling, door_frame, door, stairs, foundation };

// How the build panel and the shop group small things.
enum class DecorCat : uint8_t {
    none,
    arches,
    bags,
    barrels,
    boxes,
    furniture,
    kitchen,
    crafting,
    fences,
    fountains,
    garden,
    plants,
    rocks,
    tools,
    signs,
    market,
    paths,
    walls,
    floors,
    doors,
    pets,
};

// Lengths are metres. Offsets are written in the building's own frame: from its centre at ground level,
// as it stands unturned. Footprints count cells, `footprint_w` along x and `footprint_h` along z.
struct BuildingDef {
    IdName id;
    std::string_view label;        // Spanish, shown where the tables have no translation
    std::string_view model;        // packaged path
    std::string_view extra_model;  // a second file drawn with the first; "" for most
    BuildingRole role = BuildingRole::none;
    DecorCat decor_cat = DecorCat::none;
    StackGroup stack_group = StackGroup::none;
    KitPiece kit_piece = KitPiece::none;
    int unlock_level = 99;
    int price = 0;  // gold; 0: not sold
    bool admin_only = false;
    bool pet_den = false;

    int footprint_w = 1;
    int footprint_h = 1;
    PlaceMode placement_mode = PlaceMode::grid;
    uint8_t place_zones = ZONE_PLOT_YARD;
    bool grid_edge = false;      // stands on an edge of its cell instead of the middle
    bool edge_overhang = false;  // may reach over the plot's edge at the entrance
    float max_place_y = 4.0f;
    int snap_yaw_deg = 15;
    float place_half_w = 0.4f;
    float place_half_d = 0.4f;
    Vec2 body_half{0.0f, 0.0f};         // of furniture as one sees it, for leaning it on a wall; 0: what it claims
    bool requires_floor = false;        // a tropical floor
    bool requires_diy_support = false;  // a foundation or cozy floor
    bool requires_diy_walls = false;    // cozy walls close by
    bool ground_foot = false;           // stands on the tiles of its cell

    Vec3 scale{1.0f, 1.0f, 1.0f};  // a negative component mirrors
    Vec3 model_offset{0.0f, 0.0f, 0.0f};
    float model_yaw_deg = 0.0f;
    float target_span_m = 0.0f;   // 0: off. The longer horizontal side is scaled to it
    float target_width_m = 0.0f;  // 0: off. The shorter side is, and this wins
    float walk_top_y = 0.0f;      // 0: off. The height in the model that must meet the next story
    Vec2 walk_end{0.0f, 0.0f};    // 0: off. The side on which one steps off there
    Vec2 fence_ends[2] = {};      // both 0: off. Where the next piece of a fence may join it
    BuildingCollision collision = BuildingCollision::none;

    float interior_half_w = 0.0f;  // 0: derived from the footprint
    float interior_half_d = 0.0f;
    Vec2 interior_offset{0.0f, 0.0f};
    float interior_max_y = 3.0f;
    float interior_floor_y = 0.0f;

    int storage_bonus = 0;
    std::array<Id, 3> animals{};  // unused places hold no id
    int animal_slots = 0;
    int animals_per_cell = 1;
    int animal_yard_rows = 0;

    // Derived by BuildingCatalog where a record has none.
    std::optional<Vec3> checkpoint_offset;
    std::optional<Vec3> truck_checkpoint_offset;
    std::optional<Vec3> browse_checkpoint_offset;

    int power_cost = 0;
    float light_energy = 4.0f;
    float light_range = 12.0f;
    float light_height = 2.2f;
    float tall_m = 0.0f;  // of what is taller than a story and no house: it stands where neither floor nor ceiling lies above

    bool interactive_door = false;
    bool house_door = false;
    bool door_frame = false;
    bool door_wall = false;  // a cozy wall with an opening for a door frame
    bool requires_door_frame = false;
    DoorHinge door_hinge = DoorHinge::none;
    float door_open_sign = 1.0f;
    bool ladder = false;
    FridgeTier cold_tier = FridgeTier::none;
    CraftStation craft_station = CraftStation::none;
    bool paintable = false;
};

namespace BuildingCatalog {

inline constexpr int MAX_FOOTPRINT = 4;         // cells along a side; no building is larger
inline constexpr float MAX_ROOM_REACH = 11.0f;  // from where a building stands to the end of its rooms

inline constexpr int DIY_PRICE_FLOOR = 500;
inline constexpr int DIY_PRICE_WALL = 1200;  // a cell of width
inline constexpr int DIY_PRICE_CEILING = 600;
inline constexpr int DIY_PRICE_FOUNDATION = 200;
inline constexpr int DIY_PRICE_DOOR_FRAME = 800;
inline constexpr int DIY_PRICE_DOOR = 2000;
inline constexpr int DIY_PRICE_STAIRS = 8000;
inline constexpr int DIY_PRICE_EXTERIOR_STAIRS = 7500;

inline constexpr float DIY_WALL_HEIGHT = 3.0f;  // and of a story
inline constexpr float DIY_FOUNDATION_HEIGHT = 1.0f;
inline constexpr float DIY_FLOOR_THICKNESS = 0.08f;
inline constexpr float DIY_FLOOR_LIFT = 0.025f;          // floor over its support
inline constexpr float DIY_WALL_FOOT_LIFT = 0.06f;       // wall over ground or foundation
inline constexpr float DIY_WALL_ON_FLOOR_LIFT = 0.005f;  // wall over a cozy floor
inline constexpr float DIY_WALL_SILL = 0.11f;            // what its model reaches down, so that no light shines below it
inline constexpr float DIY_WALL_EDGE_INSET = -0.02f;     // how far the line at its top stands out; its face lies on the edge
inline constexpr int DIY_MAX_STORIES = 4;
inline constexpr Vec3 COZY_FRAME_OFF{0.0f, 0.0f, -0.065f};  // frame on its wall
inline constexpr float COZY_DOOR_Z_OFF = -0.038f;           // door in its frame
inline constexpr float COZY_DOOR_Z_OFF_ARCH = 0.172f;       // door in the arched frame

}  // namespace BuildingCatalog
