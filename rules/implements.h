// The five field implements, and the poses that developers fit them with by eye.
#pragma once

#include "base/id.h"
#include "base/math.h"
#include "base/text.h"

#include <optional>
#include <span>

namespace FarmImplementCatalog {

enum class Mount : uint8_t { tractor, harvester };
enum class FieldMode : uint8_t { plow, clear, harvest, sow };
Id mode_name(FieldMode mode);  // as requests and records say it

struct ImplementDef {
    IdName implement;
    const char* model;  // path in the packaged data
    Mount mount;        // what pulls it
    FieldMode field_mode;
    int work_cells;  // 2: the cell under the machine and one beside it
    int price;
    float ground_scale;      // of the model, hitched and parked
    float ground_y;          // of the parked model above the plot
    float hitch_lift;        // added to the offset when hitched
    Vec3 offset;             // of the hitched model from the chassis; -z is behind the machine
    Vec2 low, high;          // what the parked model covers around the point that it hangs by, x and z in metres
    Vec3 rotation{0, 0, 0};  // of the hitched model, radians
};

std::span<const ImplementDef> all();  // in the shop's order, without fitted poses
std::span<const Id> all_ids();        // sorted
bool has(Id implement);
const ImplementDef* built_in(Id implement);  // nullptr: no implement
// With its fitted pose.
std::optional<ImplementDef> get_def(Id implement);
Text display_name(Id implement);

}  // namespace FarmImplementCatalog

// Whatever in the table makes no sense is passed over.
namespace ImplementHitchOverrides {

constexpr const char* PATH = "resources/vehicles/implement_hitch_overrides.json";  // in the packaged data

FarmImplementCatalog::ImplementDef apply(FarmImplementCatalog::ImplementDef def);

}  // namespace ImplementHitchOverrides
