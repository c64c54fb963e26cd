/*
 * Gathers the building tables and the numbered kit pieces into one catalog that answers lookups by
 * id and lists ids by group. The Catalog is built once, at start or at an earlier first call: each
 * record is completed, stored and entered in a hash table, and the ids collected on the way are
 * joined into the larger lists. After that it is constant and is read without a lock. Kit pieces
 * it does not hold are made on demand and kept in a separate map under a mutex. The last functions
 * work out the scale and offset of a model from its bounds.
 */
#include "rules/building_catalog.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <deque>
#include <mutex>
#include <string>
#include <unordered_map>
#include <vector>

#include "rules/building_tables.h"

namespace BuildingCatalog {
namespace {

// Put before the model paths that the tables give in short form.
constexpr std::string_view MODEL_ROOT = "assets/models/farm/";
// Compared with the squared diagonal: bounds less than 0.01 across count as having no size.
constexpr float NO_SIZE_SQUARED = 0.0001f;

// clang-format off
constexpr Subcat HOUSE_SUBCATS[] = {
    {"all", "building.house_cat.all"},
    {"prefab", "building.house_cat.prefab"},
    {"foundation", "building.house_cat.foundation"},
    {"walls", "building.house_cat.walls"},
    {"floors", "building.house_cat.floors"},
    {"stairs", "building.house_cat.stairs"},
    {"ceilings", "building.house_cat.ceilings"},
    {"frames", "building.house_cat.frames"},
    {"doors", "building.house_cat.doors"},
    {"kit", "building.house_cat.kit"},
};
// clang-format on

// clang-format off
constexpr Subcat DECOR_SUBCATS[] = {
    {"all", "building.decor_cat.all"},
    {"arches", "building.decor_cat.arches", DecorCat::arches},
    {"bags", "building.decor_cat.bags", DecorCat::bags},
    {"barrels", "building.decor_cat.barrels", DecorCat::barrels},
    {"boxes", "building.decor_cat.boxes", DecorCat::boxes},
    {"furniture", "building.decor_cat.furniture", DecorCat::furniture},
    {"kitchen", "building.decor_cat.kitchen", DecorCat::kitchen},
    {"crafting", "building.decor_cat.crafting", DecorCat::crafting},
    {"fences", "building.decor_cat.fences", DecorCat::fences},
    {"fountains", "building.decor_cat.fountains", DecorCat::fountains},
    {"garden", "building.decor_cat.garden", DecorCat::garden},
    {"plants", "building.decor_cat.plants", DecorCat::plants},
    {"rocks", "building.decor_cat.rocks", DecorCat::rocks},
    {"tools", "building.decor_cat.tools", DecorCat::tools},
    {"signs", "building.decor_cat.signs", DecorCat::signs},
    {"market", "building.decor_cat.market", DecorCat::market},
    {"paths", "building.decor_cat.paths", DecorCat::paths},
    {"fantasy", "building.decor_cat.fantasy"},
};
// clang-format on

using IdList = std::vector<Id>;

void append(IdList& list, const IdList& more) { list.insert(list.end(), more.begin(), more.end()); }

// Joins in the order of the arguments and keeps duplicates.
template <class... Lists> IdList joined(const Lists&... lists) {
    IdList all;
    (append(all, lists), ...);
    return all;
}

// A row as others see it: with its id, and with the full paths of its models.
BuildingDef finished(BuildingDef row) {
    // An empty path stays empty, so a missing model can still be told by it. Paths that begin with
    // "assets/" or "scenes/" are complete; "x.glb" becomes "assets/models/farm/x.glb".
    const auto packaged = [](std::string_view path) {
        if (path.empty() || path.starts_with("assets/") || path.starts_with("scenes/")) return path;
        // The record holds views, not strings, so the joined path must be stored where it outlasts
        // this call.
        return building_tables::keep(std::string(MODEL_ROOT).append(path));
    };
    row.model = packaged(row.model);
    row.extra_model = packaged(row.extra_model);
    return row;
}

// Owns the records and the lists of ids. The constructor fills everything; afterwards the object
// is reached through a const reference, so its records and lists stay as they are.
class Catalog {
public:
    Catalog();

    // Rules walk over all buildings of a plot and look at each one's record: the quickest way counts here.
    const BuildingDef* find(Id id) const { return _slots[slot_of(id)].def; }

    IdList facilities, admin, lights, prefabs, wooden_doors, tropical_kit, walls, ceilings, floors, foundations, stone_stairs, cozy_stairs,
        door_frames, cozy_doors, house_parts, houses, stairs, decor, all;
    // One list for each row of HOUSE_SUBCATS, at the same index; by_decor_subcat follows
    // DECOR_SUBCATS in the same way.
    std::array<IdList, std::size(HOUSE_SUBCATS)> by_house_subcat;
    std::array<IdList, std::size(DECOR_SUBCATS)> by_decor_subcat;

private:
    Id add(const BuildingDef& def);
    IdList add_rows(std::span<const BuildingDef> rows);
    IdList add_kit(const char* pattern, int count);
    IdList add_walls();
    void add_decor();

    struct Slot {
        Id id;
        const BuildingDef* def = nullptr;
    };

    // The id's slot, or the free one where it belongs. Most slots stay free.
    size_t slot_of(Id id) const {
        // The shift leaves the top 11 bits of a 32-bit product, 0 to 2047, which fits the 2048
        // slots. Change the size and the shift together.
        size_t at = id.hash * 0x9E3779B1u >> 21;
        while (_slots[at].def && _slots[at].id != id) at = (at + 1) % _slots.size();
        return at;
    }

    // The slots point into this container. A deque leaves its elements in place when it grows at
    // the end; a vector would move them and break the pointers.
    std::deque<BuildingDef> _records;
    std::array<Slot, 2048> _slots;
};

// The order matters: joined copies ids, so a list must be filled before it goes into a larger one.
Catalog::Catalog() {
    facilities = add_rows(building_tables::facilities());
    admin = add_rows(building_tables::pets());
    lights = add_rows(building_tables::lights());
    prefabs = add_rows(building_tables::houses());
    wooden_doors = add_rows(building_tables::wooden_doors());
    tropical_kit = add_rows(building_tables::tropical_kit());
    walls = add_walls();
    ceilings = add_kit("building_cozy_ceiling_%02d", 15);
    floors = add_kit("building_cozy_floor_%02d", 15);
    foundations = joined(add_kit("building_foundation_%02d", 1), add_kit("building_foundation_free_%02d", 1));
    stone_stairs = add_kit("building_stone_stairs_%02d", 1);
    cozy_stairs = add_kit("building_cozy_stairs_%02d", 10);
    door_frames = add_kit("building_cozy_door_frame_%02d", 10);
    cozy_doors = add_kit("building_cozy_door_%02d", 10);

    house_parts = joined(foundations, stone_stairs, floors, cozy_stairs, walls, ceilings, tropical_kit);
    houses = joined(prefabs, wooden_doors, door_frames, cozy_doors, tropical_kit, walls, ceilings, floors, cozy_stairs, foundations,
                    stone_stairs);
    // The tropical and wooden stairs are added here and belong to no house list; they reach "all"
    // through "stairs".
    stairs = joined(add_rows(building_tables::tropical_stairs()), add_rows(building_tables::wooden_stairs()), stone_stairs, cozy_stairs);
    // The entries must stand in the order of HOUSE_SUBCATS, since ids_of pairs the two by index.
    by_house_subcat = {houses,      prefabs,     foundations,
                       walls,       floors,      joined(stone_stairs, cozy_stairs),
                       ceilings,    door_frames, joined(wooden_doors, cozy_doors),
                       tropical_kit};
    add_decor();
    // Needs the decor list from add_decor. The stone and cozy stairs come in twice, through houses
    // and through stairs, so whoever counts or shows these ids has to expect repeats.
    all = joined(facilities, admin, houses, stairs, decor, lights);
}

// Stores the completed record first, so that the slot points to the copy that stays. If an id is
// added again, slot_of finds its old slot and the later record takes it over.
Id Catalog::add(const BuildingDef& def) {
    const BuildingDef& record = _records.emplace_back(finished(def));
    register_id(record.id.text);
    _slots[slot_of(record.id)] = {record.id, &record};
    return record.id;
}

IdList Catalog::add_rows(std::span<const BuildingDef> rows) {
    IdList ids;
    for (const BuildingDef& row : rows) ids.push_back(add(row));
    return ids;
}

// Numbers start at 1 and the patterns pad them to two digits: a count of 15 for the floors gives
// "building_cozy_floor_01" to "building_cozy_floor_15".
IdList Catalog::add_kit(const char* pattern, int count) {
    IdList ids;
    for (int number = 1; number <= count; ++number) {
        char name[64];
        std::snprintf(name, sizeof name, pattern, number);
        // The result is used without a test, so kit_def must know each name in the range; check
        // that before raising a count.
        ids.push_back(add(*building_tables::kit_def(name)));
    }
    return ids;
}

// Makes 15 x 7 x 2 = 210 walls, each followed by its "_free" twin: "building_cozy_wall_1_01", then
// "building_cozy_wall_1_01_free". The family is not padded, the variant is.
IdList Catalog::add_walls() {
    IdList ids;
    for (int family = 1; family <= 15; ++family) {
        for (int variant = 1; variant <= 7; ++variant) {
            for (const char* ending : {"", "_free"}) {
                char name[64];
                std::snprintf(name, sizeof name, "building_cozy_wall_%d_%02d%s", family, variant, ending);
                ids.push_back(add(*building_tables::kit_def(name)));
            }
        }
    }
    return ids;
}

void Catalog::add_decor() {
    const IdList farm_props = add_rows(building_tables::farm_props());
    const IdList fantasy = add_rows(building_tables::fantasy());
    decor = joined(farm_props, fantasy, add_rows(building_tables::beds()), add_rows(building_tables::rocks()),
                   add_rows(building_tables::indoor_plants()), add_rows(building_tables::vegetation()));
    // Runs after all decor rows are added, because the filter looks their records up by id.
    for (size_t i = 0; i < by_decor_subcat.size(); ++i) {
        const Subcat& subcat = DECOR_SUBCATS[i];
        if (subcat.id == "all") {
            by_decor_subcat[i] = decor;
        } else if (subcat.id == "fantasy") {
            // Fantasy is known by the table its rows come from; its subcategory names no DecorCat
            // to filter by.
            by_decor_subcat[i] = fantasy;
        } else {
            std::copy_if(decor.begin(), decor.end(), std::back_inserter(by_decor_subcat[i]),
                         [&](Id id) { return find(id)->decor_cat == subcat.decor_cat; });
        }
    }
    // Old plots hold the bucket under the name of its second model.
    const Id second = Id::of("building_decor_bucket_02");
    // The slot carries the old id but points to the first bucket's record, so def() of the old
    // name returns a record whose id is the first one. The old id enters no list and is thus not
    // offered.
    _slots[slot_of(second)] = {second, find(id("building_decor_bucket_01"))};
}

const Catalog& catalog() {
    // Being local, it is built at the first call, even if that comes from the start-up code of
    // another source file.
    static const Catalog instance;
    return instance;
}

// Ids are sent and saved as text, so the names must be known before the first lookup.
const Catalog& made_at_start = catalog();

// Pieces of the kit beyond those on offer, as plots of a newer server may hold them.
const BuildingDef* find_foreign_piece(Id building_id) {
    // This map grows while the program runs, unlike the catalog, so each access goes through the
    // lock.
    static std::mutex mutex;
    static std::unordered_map<Id, BuildingDef> pieces;
    const std::string_view name = building_id.text();
    // Tested before the lock, so other unknown ids neither wait nor reach kit_def.
    if (!name.starts_with("building_cozy_")) return nullptr;
    const std::lock_guard lock(mutex);
    const auto known = pieces.find(building_id);
    if (known != pieces.end()) return &known->second;
    std::optional<BuildingDef> def = building_tables::kit_def(name);
    if (!def) return nullptr;
    // References into an unordered_map survive its growth, so the pointer stays good after the
    // lock is released. Names that kit_def refuses are not remembered and are asked again each
    // time.
    return &pieces.emplace(building_id, finished(*def)).first->second;
}

// The catalog comes first, as it needs no lock; the slower way is left to ids it does not hold.
const BuildingDef* find(Id building_id) {
    const BuildingDef* known = catalog().find(building_id);
    return known ? known : find_foreign_piece(building_id);
}

// An empty name means the first list, which is "all" in both tables; an unknown one gives an empty
// result.
template <size_t N> Ids ids_of(const Subcat (&subcats)[N], const std::array<IdList, N>& lists, std::string_view wanted) {
    if (wanted.empty()) return lists[0];
    for (size_t i = 0; i < N; ++i) {
        if (subcats[i].id == wanted) return lists[i];
    }
    return {};
}

}  // namespace

// Never fails: an unknown id gets a shared blank record. Use is_known to tell the two apart.
const BuildingDef& def(Id building_id) {
    static constexpr BuildingDef UNKNOWN;
    const BuildingDef* known = find(building_id);
    return known ? *known : UNKNOWN;
}

bool is_known(Id building_id) { return find(building_id) != nullptr; }

Text label(Id building_id) {
    const BuildingDef& record = def(building_id);
    // A known building is named by its record's id, so an old bucket is called like the first one.
    // The blank record has an empty id, and then the text of the asked id is used.
    const std::string_view name = record.id.text[0] ? record.id.text : building_id.text();
    const std::string_view fallback = record.label.empty() ? name : record.label;
    return Text(std::string("item.").append(name).append(".name"), fallback);
}

Ids facility_ids() { return catalog().facilities; }
Ids admin_ids() { return catalog().admin; }
Ids light_ids() { return catalog().lights; }
Ids house_prefab_ids() { return catalog().prefabs; }
Ids house_door_ids() { return catalog().wooden_doors; }
Ids house_kit_ids() { return catalog().tropical_kit; }
Ids cozy_wall_ids() { return catalog().walls; }
Ids cozy_ceiling_ids() { return catalog().ceilings; }
Ids cozy_floor_ids() { return catalog().floors; }
Ids foundation_ids() { return catalog().foundations; }
Ids stone_stairs_ids() { return catalog().stone_stairs; }
Ids cozy_stairs_ids() { return catalog().cozy_stairs; }
Ids cozy_door_frame_ids() { return catalog().door_frames; }
Ids cozy_door_ids() { return catalog().cozy_doors; }
Ids house_part_ids() { return catalog().house_parts; }
Ids house_ids() { return catalog().houses; }
Ids stairs_ids() { return catalog().stairs; }
Ids decor_ids() { return catalog().decor; }
Ids all_ids() { return catalog().all; }

std::span<const Subcat> house_subcats() { return HOUSE_SUBCATS; }
std::span<const Subcat> decor_subcats() { return DECOR_SUBCATS; }

Ids house_ids_for_subcat(std::string_view subcat) {
    // "parts" is accepted as another name of "kit".
    return ids_of(HOUSE_SUBCATS, catalog().by_house_subcat, subcat == "parts" ? "kit" : subcat);
}

Ids decor_ids_for_subcat(std::string_view subcat) { return ids_of(DECOR_SUBCATS, catalog().by_decor_subcat, subcat); }

// Searches the whole fantasy list at each call.
bool is_fantasy_decor(Id building_id) {
    const Ids fantasy = decor_ids_for_subcat("fantasy");
    return std::find(fantasy.begin(), fantasy.end(), building_id) != fantasy.end();
}

bool role_needs_upkeep(BuildingRole role) {
    return role == BuildingRole::warehouse || role == BuildingRole::silo || role == BuildingRole::animal_pen ||
        role == BuildingRole::production;
}

// Fits the model to the size its record asks for. The target width goes to the shorter horizontal
// side and takes precedence; the target span goes to the longer one. With sides of 2 and 4, a
// width of 1 gives 1 / 2 = 0.5, and a span of 8 gives 8 / 4 = 2. Without a target the record's own
// scale stays.
Vec3 model_scale_for_aabb(const BuildingDef& def, const Vec3& aabb_size) {
    Vec3 scale = def.scale;
    // Bounds without size say nothing about the model, so the record's scale is used as it is.
    if (glm::dot(aabb_size, aabb_size) < NO_SIZE_SQUARED) return scale;
    float horizontal = 0.0f;
    if (def.target_width_m > 0.0f) {
        // The lower limit of 0.01 keeps a flat model from dividing by zero.
        horizontal = def.target_width_m / std::max(std::min(aabb_size.x, aabb_size.z), 0.01f);
    } else if (def.target_span_m > 0.0f) {
        horizontal = def.target_span_m / std::max(std::max(aabb_size.x, aabb_size.z), 0.01f);
    }
    if (horizontal > 0.0f) {  // a mirrored model stays mirrored
        scale.x = std::copysign(horizontal, scale.x);
        scale.z = std::copysign(horizontal, scale.z);
    }
    // Height is set apart from the width: the model's walking surface, at walk_top_y, must land at
    // wall height plus floor lift, whatever the horizontal scale.
    if (def.walk_top_y > 0.0001f) scale.y = (DIY_WALL_HEIGHT + DIY_FLOOR_LIFT) / def.walk_top_y;
    return scale;
}

Vec3 visual_model_offset(const BuildingDef& def, const Box3& bounds, const Vec3& scale) {
    const Vec3 size = bounds.size();
    if (glm::dot(size, size) < NO_SIZE_SQUARED) return def.model_offset;
    Vec3 foot = bounds.center();
    foot.y = bounds.low.y;
    // A house door stays centred: its node swings it about the hinge.
    if (!def.house_door && def.door_hinge == DoorHinge::min_x) foot.x = bounds.low.x;
    if (!def.house_door && def.door_hinge == DoorHinge::max_x) foot.x = bounds.high.x;
    Vec3 offset = def.model_offset;
    if (def.kit_piece == KitPiece::wall) {
        // Walls are aligned by their high z side instead of their middle, and that side ends up
        // the inset short of the record's offset.
        foot.z = bounds.high.z;
        offset.z -= DIY_WALL_EDGE_INSET;
    }
    return offset - foot * scale;
}

}  // namespace BuildingCatalog
