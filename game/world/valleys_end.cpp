#include "game/world/valleys_end.h"

#include "engine/terrain/terrain.h"
#include "game/common/driving.h"
#include "game/ui_kit/game_toast.h"

void ValleysEnd::ready() {
    every(0.5f, [this] {
        constexpr float ON_FOOT_M = 14, DRIVING_M = 45, TURNED_M = 120;
        const Node3D* vehicle = driven_vehicle(*tree());
        const Node3D* who = vehicle ? vehicle : tree()->first<Node3D>(id("player"));
        if (!who) return;
        const Vec3 at = who->world_position();
        const float left = Terrain::HALF - std::max(std::fabs(at.x), std::fabs(at.z));
        if (left < (vehicle ? DRIVING_M : ON_FOOT_M) && !std::exchange(_told, true)) toast(this, ToastKind::info, "ui.world.ends");
        if (left > TURNED_M) _told = false;
    });
}
