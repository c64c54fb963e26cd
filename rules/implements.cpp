/*
 * The implements are a constant table, indexed by id, on which fitted values from a data file may
 * be laid. built_in and all give the rows as they stand here, while get_def gives a copy with its
 * fitting applied, so the two can differ in offset, rotation, lift and ground figures. Whatever
 * places a model by its fitting has to go through get_def.
 */
#include "rules/implements.h"

#include "base/fitted.h"
#include "rules/id_table.h"
#include "rules/items.h"

#include <algorithm>
#include <array>

namespace FarmImplementCatalog {
namespace {

// clang-format off
constexpr ImplementDef IMPLEMENTS[] = {
    {"implement_disk_harrow", "assets/models/vehicles/farm_blue/Disk_Harrow_Tractor.glb", Mount::tractor,
     FieldMode::plow, 1, 4500, 3.0f, 0.02f, 0.1f, {0.0f, 0.35f, -2.4f}, {-1.25f, -0.85f}, {1.25f, 0.41f}},
    {"implement_rotary_tiller", "assets/models/vehicles/farm_blue/Blue_Rotary_Tiller.glb", Mount::tractor,
     FieldMode::plow, 2, 5500, 3.0f, 0.02f, 0.0f, {0.0f, 0.02f, -2.2f}, {-1.26f, -1.3f}, {3.76f, 0.41f}},
    {"implement_planter", "assets/models/vehicles/farm_blue/Agricultural_Planter.glb", Mount::tractor,
     FieldMode::sow, 2, 8000, 3.0f, 0.02f, 0.1f, {0.0f, 0.4f, -2.6f}, {-1.23f, -1.04f}, {3.73f, 0.4f}},
    {"implement_bucket", "assets/models/vehicles/farm_blue/Excavator_Bucket.glb", Mount::tractor,
     FieldMode::clear, 2, 3500, 3.0f, 0.02f, 0.15f, {0.0f, 0.5f, 2.0f}, {-1.25f, -1.56f}, {3.75f, 1.68f}},
    {"implement_harvest_header", "assets/models/vehicles/farm_blue/Blue_Harvest_Header.glb", Mount::harvester,
     FieldMode::harvest, 2, 12000, 3.5f, 0.02f, 0.12f, {0.0f, 0.45f, 2.8f}, {-1.25f, -0.42f}, {3.75f, 1.5f}},
};
// clang-format on
constexpr IdTable BY_ID(IMPLEMENTS, &ImplementDef::implement);
const RegisterIds NAMES(IMPLEMENTS, &ImplementDef::implement);
// Must stand in the order of FieldMode's values, because mode_name uses the value as an index.
const std::array<IdName, 4> MODES{"plow", "clear", "harvest", "sow"};
const RegisterIds MODE_NAMES(MODES);

}  // namespace

Id mode_name(FieldMode mode) { return MODES[static_cast<size_t>(mode)]; }

std::span<const ImplementDef> all() { return IMPLEMENTS; }

// Sorted by text once, on the first call, and kept, so the span stays valid. The table's own
// order, which all() shows, is left alone.
std::span<const Id> all_ids() {
    static const auto sorted = [] {
        auto ids = ids_of(IMPLEMENTS, &ImplementDef::implement);
        std::sort(ids.begin(), ids.end(), by_text);
        return ids;
    }();
    return sorted;
}

bool has(Id implement) { return BY_ID.has(implement); }
const ImplementDef* built_in(Id implement) { return BY_ID.find(implement); }

// An unknown id gives an empty optional and never reaches the fitted table.
std::optional<ImplementDef> get_def(Id implement) {
    const ImplementDef* def = built_in(implement);
    return def ? std::optional(ImplementHitchOverrides::apply(*def)) : std::nullopt;
}

Text display_name(Id implement) { return item_name(implement); }

}  // namespace FarmImplementCatalog

namespace ImplementHitchOverrides {
namespace {

// Anything but a number leaves the value as it was, so an entry may hold only the figures it
// changes.
void read_number(const Json& json, float& value) {
    if (json.is_number()) value = static_cast<float>(json.number());
}

}  // namespace

// The definition comes in by value, so the constant row is never written to. Each field is passed
// along as its own default: an entry with just a number for hitch_lift leaves ground_scale and
// ground_y as built in.
FarmImplementCatalog::ImplementDef apply(FarmImplementCatalog::ImplementDef def) {
    // Kept in a named variable because entry below may refer into it until the last read.
    const FittedTable table = fitted_table(PATH);
    const Json& entry = (*table)[def.implement.text];
    def.offset = fitted_vector(entry["offset"], def.offset);
    def.rotation = fitted_vector(entry["rotation"], def.rotation);
    read_number(entry["hitch_lift"], def.hitch_lift);
    read_number(entry["ground_scale"], def.ground_scale);
    read_number(entry["ground_y"], def.ground_y);
    return def;
}

}  // namespace ImplementHitchOverrides
