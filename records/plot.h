// A plot as the server keeps it and both sides exchange it. Positions are metres from the plot's centre.
#pragma once

#include "base/json.h"

#include <cstdint>
#include <string>
#include <vector>

enum class SlotState : uint8_t { vacant, owned_active, owned_inactive, blocked };
TB_CHOICES(SlotState, "VACANT", "OWNED_ACTIVE", "OWNED_INACTIVE", "BLOCKED")

enum class TileLayer : uint8_t { ground, wall };
TB_CHOICES(TileLayer, "ground", "wall")

enum class CropStage : uint8_t { none, seedling, growing, ready, spoiled };
TB_CHOICES(CropStage, "", "SEEDLING", "GROWING", "READY", "SPOILED")

enum class TreeStage : uint8_t { sapling, young, mature };
TB_CHOICES(TreeStage, "SAPLING", "YOUNG", "MATURE")

struct Tile {
    int32_t cell_x = -1, cell_y = -1;
    Id tile_id;
    TileLayer layer = TileLayer::ground;
    int32_t rotation = 0;  // quarter turns
    int32_t durability = 100;
    Id crop_type;  // a seed
    CropStage crop_stage = CropStage::none;
    int64_t planted_at = 0;
};
TB_RECORD(Tile);

struct Building {
    Id building_id;
    int32_t cell_x = 0, cell_y = 0;  // the corner with the smallest cells, at every rotation
    int32_t rotation = 0;            // quarter turns
    int64_t place_uid = 0;           // 0: stands on cells
    float pos_x = 0, pos_y = 0, pos_z = 0;
    float rot_y = 0;  // degrees
    int32_t durability = 100;
    Id paint_id;
    bool lit = false, auto_night = false;
    bool powered_on = false;  // of a door: it stands open
    bool mill_spinning = false;
    Id fuel_state = id("none");  // of a cooking pot: none, logs or charcoal
    int64_t lit_at = 0;
    Id craft_out_id;  // what a craft station is making; no id when it rests
    int32_t craft_out_qty = 0;
    int64_t craft_ready_at = 0, craft_started_at = 0;
};
TB_RECORD(Building);

struct Tree {
    int32_t cell_x = 0, cell_y = 0;
    TreeStage stage = TreeStage::sapling;
    Id tree_kind;
    int64_t planted_at = 0, last_collect_at = 0;
    int32_t wood_left = 0;
};
TB_RECORD(Tree);

struct Animal {
    int32_t cell_x = 0, cell_y = 0;
    Id animal_id;
    int32_t stack_idx = 0;
    int64_t last_collect_at = 0;
};
TB_RECORD(Animal);

struct Implement {
    int64_t place_uid = 0;
    Id implement_id;
    float x = 0, y = 0, z = 0;
    float rot_y = 0;  // radians
    Id seed_type;
};
TB_RECORD(Implement);

struct Paint {
    int32_t cell_x = 0, cell_y = 0;  // -1 to 28: the rim counts
    Id texture_id;
};
TB_RECORD(Paint);

enum class StampShape : uint8_t { circle, square };
TB_CHOICES(StampShape, "circle", "square")

struct PaintStamp {
    int64_t id = 0;  // 0: not confirmed by the server yet
    float x = 0, z = 0, radius = 1, strength = 1;
    StampShape shape = StampShape::circle;
    Id texture_id;
};
TB_RECORD(PaintStamp);

struct ItemLine {
    Id item_id;
    int64_t qty = 0;
};
TB_RECORD(ItemLine);

struct Cell {
    int32_t cell_x = -1, cell_y = -1;
    bool operator==(const Cell&) const = default;
};
TB_RECORD(Cell);

struct Property {
    int32_t slot_id = -1;
    SlotState state = SlotState::vacant;
    int64_t owner_id = 0;
    std::string display_name;  // the name the owner gave the plot
    int64_t name_changed_at = 0;
    int64_t revision = 0;       // of the server's own counting; 0: unknown
    bool detail_loaded = true;  // false: a stub without its interior lists
    std::vector<Tile> tiles;
    std::vector<Building> buildings;
    std::vector<Tree> trees;
    std::vector<Animal> animals;
    std::vector<Implement> implements;
    std::vector<Paint> paints;
    std::vector<PaintStamp> paint_stamps;
    std::vector<ItemLine> stored;  // warehouse and silo together
    int32_t silo_used = 0, storage_used = 0;
    int32_t barn_level = 1, storage_level = 1, silo_level = 1;
    std::optional<int32_t> silo_capacity, storage_capacity;  // as the server states them; none: by level and buildings
    std::string cold_tier;
    Id fence_style;
    std::vector<Id> expansion_packs;
    std::vector<Cell> unlocked_cells;
    CropStage crop_stage = CropStage::none;
    std::string power_status = "ok";
    int32_t power_capacity = 0, power_used = 0, generator_level = 0;
    int64_t power_debt = 0, power_bill_est = 0;
    // Kept by the server alone: the station's level, which stays with the land, and how long a debt stands.
    int32_t station_level = 1, unpaid_mornings = 0;
};
TB_RECORD(Property);
