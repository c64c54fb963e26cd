/*
 * Answers the questions that handlers ask before they change anything: where somebody is, what he
 * has, and which building he means. A check gives an empty text when all is well and otherwise the
 * sentence for the player. Both public forms of is_near turn their target into a point on the plot
 * and leave the measuring to one shared function.
 */
#include "server/checks.h"

#include "base/flat.h"
#include "rules/building_place.h"
#include "rules/item_lines.h"
#include "rules/map.h"
#include "rules/plot_grid.h"
#include "server/bag.h"
#include "server/settle.h"

#include <cmath>

namespace {

// For a visitor who is not present, whose position therefore must not be used.
constexpr const char* NOWHERE = "sin tu posición (mueve un poco)";

// Takes a point in the plot's own coordinates and moves it into the world first. A distance of
// exactly the given metres still passes.
Refused is_near(const Visitor& visitor, const Plot& plot, Vec2 local, float metres, const char* too_far) {
    if (!visitor.present) return NOWHERE;
    return flat_distance(on_plot(plot.record.slot_id, local.x, local.y), visitor.figure.position()) <= metres ? "" : too_far;
}

}  // namespace

// The middle of the town is the origin of the world, so the length of the position is the distance
// from it.
Refused in_town(const Visitor& visitor) {
    if (!visitor.present) return NOWHERE;
    return flat_length(visitor.figure.position()) <= MC::TOWN_RADIUS ? "" : "solo en el pueblo";
}

Refused is_near(const Visitor& visitor, const Plot& plot, Cell cell, float metres, const char* too_far) {
    const Vec3 middle = PBC::cell_to_local(cell);
    return is_near(visitor, plot, Vec2(middle.x, middle.z), metres, too_far);
}

// Measured from the middle of the building and not from its cell, which matters for buildings
// larger than one cell.
Refused is_near(const Visitor& visitor, const Plot& plot, const Building& building, float metres, const char* too_far) {
    return is_near(visitor, plot, BuildingCatalog::building_local_center_xz(building), metres, too_far);
}

Refused can_pay(const Account& me, int64_t gold) { return me.gold >= gold ? "" : "insufficient gold"; }

Refused holds(const Account& me, Id item, int64_t qty) { return item_qty(me.inventory, item) >= qty ? "" : "no tienes ese item"; }

Refused can_carry(const Account& me, int64_t weight) { return room_in_bag(me) >= weight ? "" : "inventario lleno"; }

// The result points into the plot's list and holds only until buildings are added or removed.
Building* building_at(Plot& plot, std::optional<int64_t> place_uid, Cell cell, std::optional<Id> building_id,
                      std::optional<int32_t> rotation, std::optional<float> y) {
    // Of equal pieces at heights 0, 1 and 2, a wanted height of 1.2 picks the one at 1; without a
    // height the one at 2 wins.
    const auto is_meant = [y](const Building& a, const Building& b) {
        return y ? std::fabs(a.pos_y - *y) < std::fabs(b.pos_y - *y) : a.pos_y > b.pos_y;
    };
    Building* found = nullptr;
    for (Building& building : plot.record.buildings) {
        if (building_id && *building_id != building.building_id) continue;
        // With a number, cell, rotation and height are ignored and there is no falling back to the
        // cell. A given kind must still match.
        if (place_uid.value_or(0) > 0) {
            if (*place_uid == building.place_uid) return &building;
            continue;
        }
        if (Cell{building.cell_x, building.cell_y} != cell || (rotation && *rotation != building.rotation)) continue;
        // Only pieces of the same kind compete by height. If another kind shares the cell, the one
        // found first stays.
        const bool same = found && found->building_id == building.building_id;
        if (!found || (same && is_meant(building, *found))) found = &building;
    }
    return found;
}
