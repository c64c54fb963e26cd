#include "records/plot.h"

// clang-format off
// On one plot much can stand and lie that needs no cell of its own.
TB_SPARSE_FIELDS(Tile,
    TB_LOOK(cell_x), TB_LOOK(cell_y), TB_LOOK(tile_id), TB_LOOK(layer), TB_LOOK(rotation), TB_LOOK(durability),
    TB_LOOK(crop_type), TB_LOOK(crop_stage), TB_LOOK(planted_at))

TB_SPARSE_FIELDS(Building,
    TB_LOOK(building_id), TB_LOOK(cell_x), TB_LOOK(cell_y), TB_LOOK(rotation), TB_LOOK(place_uid),
    TB_LOOK(pos_x), TB_LOOK(pos_y), TB_LOOK(pos_z), TB_LOOK(rot_y), TB_LOOK(durability), TB_LOOK(paint_id),
    TB_LOOK(lit), TB_LOOK(auto_night), TB_LOOK(powered_on), TB_LOOK(mill_spinning), TB_LOOK(fuel_state), TB_LOOK(lit_at),
    TB_LOOK(craft_out_id), TB_LOOK(craft_out_qty), TB_LOOK(craft_ready_at), TB_LOOK(craft_started_at))

TB_SPARSE_FIELDS(Tree,
    TB_LOOK(cell_x), TB_LOOK(cell_y), TB_LOOK(stage), TB_LOOK(tree_kind), TB_LOOK(planted_at),
    TB_FIELD(last_collect_at), TB_FIELD(wood_left))

TB_SPARSE_FIELDS(Animal,
    TB_LOOK(cell_x), TB_LOOK(cell_y), TB_LOOK(animal_id), TB_LOOK(stack_idx), TB_LOOK(last_collect_at))

TB_SPARSE_FIELDS(Implement,
    TB_LOOK(place_uid), TB_LOOK(implement_id), TB_LOOK(x), TB_LOOK(y), TB_LOOK(z), TB_LOOK(rot_y),
    TB_LOOK(seed_type))

TB_SPARSE_FIELDS(Paint,
    TB_LOOK(cell_x), TB_LOOK(cell_y), TB_LOOK(texture_id))

TB_SPARSE_FIELDS(PaintStamp,
    TB_FIELD(id), TB_LOOK(x), TB_LOOK(z), TB_LOOK(radius), TB_LOOK(strength), TB_LOOK(shape),
    TB_LOOK(texture_id))

TB_FIELDS(ItemLine,
    TB_LOOK(item_id), TB_LOOK(qty))

TB_FIELDS(Cell,
    TB_LOOK(cell_x), TB_LOOK(cell_y))

TB_FIELDS(Property,
    TB_FIELD(slot_id), TB_FIELD(state), TB_FIELD(owner_id), TB_FIELD(display_name), TB_FIELD(name_changed_at),
    TB_FIELD(revision), TB_FIELD(detail_loaded), TB_FIELD(tiles), TB_UP_TO(20000, buildings), TB_FIELD(trees),
    TB_FIELD(animals), TB_FIELD(implements), TB_FIELD(paints), TB_UP_TO(20000, paint_stamps), TB_FIELD(stored),
    TB_FIELD(silo_used), TB_FIELD(storage_used), TB_FIELD(barn_level), TB_FIELD(storage_level),
    TB_FIELD(silo_level), TB_FIELD(silo_capacity), TB_FIELD(storage_capacity), TB_FIELD(cold_tier),
    TB_FIELD(fence_style), TB_FIELD(expansion_packs), TB_FIELD(unlocked_cells), TB_FIELD(crop_stage),
    TB_FIELD(power_status), TB_FIELD(power_capacity), TB_FIELD(power_used), TB_FIELD(generator_level),
    TB_FIELD(power_debt), TB_FIELD(power_bill_est), TB_FIELD(station_level), TB_FIELD(unpaid_mornings))
