/*
 * Gives buildings marked as ladders a zone to climb in, sized after the scaled model.
 */
#include "game/buildings/building_part.h"
#include "game/common/ladder_zone.h"

void add_ladder(FarmBuilding& building) {
    if (!building.def().ladder) return;
    const Vec3 size = building.model_bounds().size() * glm::abs(building.visual()->scale());
    const float top = std::max(size.y, 1.6f), height = top + 0.35f;
    // Raised by half its height, the zone starts at the ground.
    building.add<LadderZone>(Vec3(clamp(std::max(size.x, size.z), 0.7f, 1.8f), height, 1.0f), top)->set_position({0, height / 2, 0.32f});
}
