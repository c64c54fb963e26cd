#include "game/player/room_lamps.h"

#include "engine/render/draw_world.h"
#include "engine/render/lights.h"
#include "rules/building_diy.h"
#include "session/held_plot.h"

void RoomLamps::mark(const Node3D& player, const HeldPlot& plot, const Vec3& origin) {
    const auto& lights = player.world()->part<DrawWorld>().lights;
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
