// What can be aimed at, used and found near the player. The kind of a ThingRef (engine/scene/node3d.h).
#pragma once

#include "engine/scene/node3d.h"

// clang-format off
enum class ThingKind : uint16_t {
    none, soil, tile, building, tree, animal, implement, fence, mailbox, delivery_box,
    service_point, person, vehicle, pet, rock
};
// clang-format on

inline ThingRef cell_thing(ThingKind kind, int slot, int cell_x, int cell_y, int64_t uid = 0) {
    return {static_cast<uint16_t>(kind), static_cast<int16_t>(slot), static_cast<int16_t>(cell_x), static_cast<int16_t>(cell_y), uid};
}
inline ThingKind kind_of(const ThingRef& thing) { return static_cast<ThingKind>(thing.kind); }
