/*
 * Sorts the lamps of the world into those inside a house and those outside, and keeps one warm
 * lamp of its own for the bought room in which the player stands at night. Both work in the plot's
 * own space, so `origin` is taken off before the catalog is asked and added again to place the
 * lamp.
 */
#include "game/player/room_lamps.h"

#include "engine/render/draw_world.h"
#include "engine/scene/scene_tree.h"
#include "game/common/town_hour.h"
#include "game/ui_kit/game_ui_state.h"
#include "rules/building_diy.h"
#include "session/held_plot.h"

#include <algorithm>

void RoomLamps::mark(const Node3D& player, const HeldPlot& plot, const Vec3& origin) {
    const auto& lights = player.world()->part<DrawWorld>().lights;
    // Sorting asks the catalog about each lamp, so it is done again only when the buildings' list
    // or the number of lights differs from last time.
    if (_buildings == plot.buildings.list && _lights == lights.size()) return;
    _buildings = plot.buildings.list;
    _lights = lights.size();
    for (Light3D* light : lights) {
        auto* lamp = dynamic_cast<Lamp*>(light);
        const auto* foot = lamp ? dynamic_cast<const Node3D*>(lamp->parent()) : nullptr;  // a tall one shines above its room
        if (!foot) continue;
        lamp->in_house = BuildingCatalog::in_a_house(plot.record.buildings, foot->world_position() - origin);
    }
}

void RoomLamps::light_room(const Node3D& player, const HeldPlot& plot, const Vec3& origin) {
    constexpr float BELOW_CEILING_M = 0.5f, REACHES = 2.2f;  // times as far as the walls
    const bool night = town_hour(&player).night();
    const auto room = night ? BuildingCatalog::bought_room(plot.record.buildings, player.world_position() - origin) : std::nullopt;
    if (!_warm) {
        // The lamp is made on the first night in such a room; afterwards it is only shown, hidden
        // and moved.
        if (!room) return;
        _warm = player.tree()->scene()->add<Lamp>("RoomLight");
        _warm->color = {1, 0.78f, 0.46f};
        _warm->energy = 1.2f;
        _warm->specular = 0;
    }
    _warm->set_visible(room.has_value());
    // Set on every call, whatever mark() decided for this lamp.
    _warm->in_house = true;
    _warm->indoors_only = !GameUIState::keys_held(*player.tree());  // who builds there looks in from outside
    if (!room) return;
    // Measured by the longer side: a room with halves of 3 and 2 m gets a range of 6.6 m.
    _warm->range_m = std::max(room->half.x, room->half.y) * REACHES;
    _warm->set_position(origin + Vec3(room->center.x, room->max_y - BELOW_CEILING_M, room->center.y));
}

void RoomLamps::leave_room() {
    if (_warm) _warm->indoors_only = true;
}
