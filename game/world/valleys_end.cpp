/*
 * Checks every half second how far the driven vehicle, or else the player on foot, is from the
 * nearest edge of the world, and shows a toast as each nearer stage is reached.
 */
#include "game/world/valleys_end.h"

#include "engine/terrain/terrain.h"
#include "game/common/driving.h"
#include "game/ui_kit/game_toast.h"

#include <algorithm>

void ValleysEnd::ready() {
    every(0.5f, [this] {
        constexpr float AT_WALL_M = 9, SLOWED_M = 45, LEFT_WALL_M = 25, TURNED_M = 120;
        const Node3D* vehicle = driven_vehicle(*tree());
        const Node3D* who = vehicle ? vehicle : tree()->first<Node3D>(id("player"));
        if (!who) return;
        const Vec3 at = who->world_position();
        const float left = Terrain::HALF - std::max(std::fabs(at.x), std::fabs(at.z));
        // Going back past 25 m lets the wall speak again, but the slowing notice returns only
        // beyond 120 m.
        if (left > LEFT_WALL_M) _told = std::min(_told, left > TURNED_M ? Told::nothing : Told::slowed);
        const Told now = left < AT_WALL_M ? Told::stands : vehicle && left < SLOWED_M ? Told::slowed : Told::nothing;
        if (now <= _told) return;
        _told = now;
        toast(this, ToastKind::info, "ui.world.ends");
    });
}
