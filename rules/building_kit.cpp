// The cozy house kit: every piece's record follows from its name.
#include <deque>
#include <mutex>
#include <string>

#include "rules/building_tables.h"
#include "rules/plot_grid.h"

namespace {

using namespace BuildingCatalog;

constexpr uint8_t YARD_AND_HOUSE = ZONE_PLOT_YARD | ZONE_HOUSE_INTERIOR;

using building_tables::keep;

// Label and model are views, so text put together here must be stored before the temporary string
// is gone.
std::string_view keep(std::string_view before, std::string_view number, std::string_view after = "") {
    return keep(std::string(before).append(number).append(after));
}

BuildingDef piece(KitPiece kind, BuildingRole role, int price, float half_w, float half_d) {
    BuildingDef def;
    def.kit_piece = kind;
    def.role = role;
    def.unlock_level = 1;
    def.price = price;
    def.place_half_w = half_w;
    def.place_half_d = half_d;
    return def;
}

void place_freely(BuildingDef& def, uint8_t zones, float max_y, int snap_yaw_deg) {
    def.placement_mode = PlaceMode::free;
    def.place_zones = zones;
    def.max_place_y = max_y;
    def.snap_yaw_deg = snap_yaw_deg;
}

BuildingDef wall(std::string_view family, std::string_view variant, bool free) {
    // Variant 02 is two cells wide, and price, half width and span all follow from that; the
    // variant is compared as text, leading zero included.
    const int cells = variant == "02" ? 2 : 1;
    const float span = static_cast<float>(cells) * PBC::CELL_SIZE;
    BuildingDef def = piece(KitPiece::wall, BuildingRole::decor, DIY_PRICE_WALL * cells, span / 2, 0.08f);
    def.label = keep("Pared cozy ", variant, free ? " libre" : "");
    def.model = keep(std::string("Buildings/cozy/SM_Walls_Wall").append(family).append("_").append(variant).append(".glb"));
    def.decor_cat = DecorCat::walls;
    def.stack_group = StackGroup::diy;
    def.footprint_w = cells;
    def.target_span_m = span - 2 * DIY_WALL_EDGE_INSET;  // that line meets the next one at a corner
    def.door_wall = variant == "03" || variant == "04";
    def.model_offset.y = -DIY_WALL_SILL;
    def.collision = def.door_wall ? BuildingCollision::mesh : BuildingCollision::box;
    // The negative x and z scales amount to a half turn, and the z offsets then set each model
    // back in line.
    if (variant == "05" || variant == "06" || variant == "07") {  // modelled facing the other way
        def.scale = {-1.0f, 1.0f, -1.0f};
        def.model_offset.z = variant == "05" ? -0.17f : variant == "06" ? -0.16f : -0.13f;
    }
    // A free wall turns in steps of 15 degrees and may stand anywhere in its zones; the other kind
    // is bound to the edges of the grid.
    if (free) {
        place_freely(def, YARD_AND_HOUSE, 4.0f, 15);
    } else {
        def.grid_edge = true;
    }
    return def;
}

BuildingDef door_frame(std::string_view number) {
    BuildingDef def = piece(KitPiece::door_frame, BuildingRole::decor, DIY_PRICE_DOOR_FRAME, 0.65f, 0.15f);
    def.label = keep("Marco cozy ", number);
    def.model = keep("Buildings/cozy/Doors/SM_Doors_DoorFrame_", number, ".glb");
    def.decor_cat = DecorCat::doors;
    def.door_frame = true;
    def.collision = BuildingCollision::mesh;
    place_freely(def, YARD_AND_HOUSE, 4.0f, 90);
    return def;
}

BuildingDef door(std::string_view number) {
    BuildingDef def = piece(KitPiece::door, BuildingRole::decor, DIY_PRICE_DOOR, 0.55f, 0.15f);
    def.label = keep("Puerta cozy ", number);
    def.model = keep("Buildings/cozy/Doors/SM_Doors_Door_", number, ".glb");
    def.decor_cat = DecorCat::doors;
    def.interactive_door = true;
    def.house_door = true;
    // Together with house_door this makes it hang in a cozy frame yet count among house doors,
    // kept by its middle and not by its hinge.
    def.requires_door_frame = true;
    def.door_hinge = DoorHinge::min_x;
    def.scale.z = 0.75f;
    def.collision = BuildingCollision::mesh;
    place_freely(def, YARD_AND_HOUSE, 4.0f, 90);
    return def;
}

BuildingDef ceiling(std::string_view number) {
    BuildingDef def = piece(KitPiece::ceiling, BuildingRole::roof, DIY_PRICE_CEILING, 1.25f, 1.25f);
    def.label = keep("Techo cozy ", number);
    def.model = keep("Buildings/cozy/SM_Walls_Ceiling_", number, ".glb");
    def.stack_group = StackGroup::diy;
    def.requires_diy_walls = true;
    def.collision = BuildingCollision::box;
    return def;
}

BuildingDef floor(std::string_view number) {
    BuildingDef def = piece(KitPiece::floor, BuildingRole::decor, DIY_PRICE_FLOOR, 1.25f, 1.25f);
    def.label = keep("Piso cozy ", number);
    def.model = keep("Buildings/cozy/SM_Walls_Floor_", number, ".glb");
    def.decor_cat = DecorCat::floors;
    def.stack_group = StackGroup::diy;
    def.scale.y = 0.4f;
    def.target_span_m = PBC::CELL_SIZE;
    def.collision = BuildingCollision::box;
    return def;
}

// Steps up to a foundation: scaled to be exactly as tall as one.
BuildingDef exterior_stairs(std::string_view label, std::string_view model, float mesh_height) {
    BuildingDef def = piece(KitPiece::stairs, BuildingRole::stairs, DIY_PRICE_EXTERIOR_STAIRS, 1.0f, 0.8f);
    def.label = label;
    def.model = model;
    def.decor_cat = DecorCat::paths;
    def.ground_foot = true;
    // The mesh's own height cancels out: mesh_height * k is the foundation's height, whichever
    // model is used. Width and depth take the same factor, so the proportions hold.
    const float k = DIY_FOUNDATION_HEIGHT / mesh_height;
    def.scale = {2.4f * k, k, 1.2f * k};
    def.collision = BuildingCollision::mesh;
    place_freely(def, ZONE_PLOT_YARD, 2.0f, 15);
    return def;
}

BuildingDef stairs(std::string_view number) {
    struct Exterior {
        std::string_view number, label, model;
        float mesh_height;
    };
    // clang-format off
    static constexpr Exterior EXTERIOR[] = {
        {"05", "Escaleras exteriores ladrillo", "Buildings/diy/stairs/staircase_brick.glb", 0.9746f},
        {"06", "Escaleras exteriores beige", "Buildings/diy/stairs/staircase_beige.glb", 0.9707f},
        {"07", "Escaleras exteriores azules", "Buildings/diy/stairs/staircase_blue.glb", 0.9707f},
        {"08", "Escaleras exteriores deluxe", "Buildings/diy/stairs/staircase_deluxe.glb", 0.9121f},
        {"09", "Escaleras exteriores blancas", "Buildings/diy/stairs/staircase_white.glb", 0.8535f},
        {"10", "Escaleras exteriores madera", "Buildings/diy/stairs/wooden_stair_premium.glb", 0.9043f},
    };
    // clang-format on
    for (const Exterior& row : EXTERIOR) {
        // Label and model of these rows are string literals, which live as long as the program and
        // need no keep.
        if (row.number == number) return exterior_stairs(row.label, row.model, row.mesh_height);
    }
    BuildingDef def = piece(KitPiece::stairs, BuildingRole::stairs, DIY_PRICE_STAIRS, 1.25f, 2.8f);
    def.label = keep("Escaleras cozy ", number);
    def.model = keep("Buildings/cozy/SM_Walls_Stairs_", number, ".glb");
    def.decor_cat = DecorCat::paths;
    def.stack_group = StackGroup::diy;
    def.requires_diy_support = true;
    def.walk_top_y = 3.0f;
    // Where the walk ends differs by model; a number other than 03 or 04 gets the straight
    // flight's (0, -2.47).
    def.walk_end = number == "04" ? Vec2(0, 1.5f) : number == "03" ? Vec2(-1.25f, -1.25f) : Vec2(0, -2.47f);
    def.target_width_m = PBC::CELL_SIZE;
    def.collision = BuildingCollision::mesh;
    place_freely(def, ZONE_PLOT_YARD, 8.0f, 15);
    return def;
}

BuildingDef foundation(bool free) {
    BuildingDef def = piece(KitPiece::foundation, BuildingRole::foundation, DIY_PRICE_FOUNDATION, 1.25f, 1.25f);
    def.label = free ? "Cimiento libre" : "Cimiento";
    def.model = "Buildings/diy/foundation_block_01.glb";
    def.paintable = true;
    def.collision = BuildingCollision::box;
    if (free) place_freely(def, ZONE_PLOT_YARD, 2.0f, 90);
    return def;
}

// Names may come from a server and end up in a path: a number is one or two digits and nothing else.
bool is_number(std::string_view text) {
    const auto digit = [](char c) { return c >= '0' && c <= '9'; };
    // The size is tested first, since front and back of an empty text are undefined; for a single
    // digit both look at the same character.
    return (text.size() == 1 || text.size() == 2) && digit(text.front()) && digit(text.back());
}

// Cuts the prefix off in place and leaves the text untouched on a mismatch, so the callers can try
// one prefix after another.
bool take_prefix(std::string_view& text, std::string_view prefix) {
    if (!text.starts_with(prefix)) return false;
    text.remove_prefix(prefix.size());
    return true;
}

std::optional<BuildingDef> wall_def(std::string_view rest) {
    const bool free = rest.ends_with("_free");
    // Five is the length of _free: 01_02_free becomes 01_02, then family 01 and variant 02.
    if (free) rest.remove_suffix(5);
    const size_t cut = rest.find('_');
    if (cut == rest.npos) return {};
    const std::string_view family = rest.substr(0, cut);
    const std::string_view variant = rest.substr(cut + 1);
    // A further underscore ends up in the variant, so 01_02_03 is refused here.
    if (!is_number(family) || !is_number(variant)) return {};
    return wall(family, variant, free);
}

// Checks the form of a name and not whether its model exists: building_cozy_floor_99 gets a record
// like any other number.
std::optional<BuildingDef> derive(std::string_view name) {
    if (name == "building_foundation_01") return foundation(false);
    if (name == "building_foundation_free_01") return foundation(true);
    if (name == "building_stone_stairs_01") {
        return exterior_stairs("Escaleras de piedra", "Buildings/diy/stone_stair_house.glb", 0.830078f);
    }
    std::string_view rest = name;
    if (!take_prefix(rest, "building_cozy_")) return {};
    if (take_prefix(rest, "wall_")) return wall_def(rest);

    struct Family {
        std::string_view prefix;
        BuildingDef (*make)(std::string_view number);
    };
    static constexpr Family FAMILIES[] = {
        {"door_frame_", door_frame}, {"door_", door}, {"ceiling_", ceiling}, {"floor_", floor}, {"stairs_", stairs},
    };
    for (const Family& family : FAMILIES) {
        // The first prefix that fits decides, so door_frame_ must stand before door_: otherwise
        // door_frame_01 would be cut to frame_01, fail as a number and be refused.
        if (take_prefix(rest, family.prefix)) { return is_number(rest) ? std::optional(family.make(rest)) : std::nullopt; }
    }
    return {};
}

}  // namespace

namespace building_tables {

// Stores the text for the rest of the run. A deque does not move its elements when it grows at the
// end, so earlier views stay valid; in a vector, short strings would move with their characters.
// The lock guards the growth, as the store is shared by all callers.
std::string_view keep(std::string text) {
    static std::mutex mutex;
    static std::deque<std::string> texts;
    const std::lock_guard lock(mutex);
    return texts.emplace_back(std::move(text));
}

// Each successful call stores its texts anew, even for a name seen before, so keep the record
// instead of asking again.
std::optional<BuildingDef> kit_def(std::string_view name) {
    std::optional<BuildingDef> def = derive(name);
    if (def) {
        def->id.id = Id::of(name);
        // The name passed in may be a passing view without a closing zero; the stored copy lasts
        // and has one, so a bare pointer to it is enough.
        def->id.text = keep(std::string(name)).data();
    }
    return def;
}

}  // namespace building_tables
