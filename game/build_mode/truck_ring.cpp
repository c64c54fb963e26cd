/*
 * Shows a see-through, unlit ring at a building's truck checkpoint. The look and size are set once
 * on construction; show_for() then decides by the building's role whether the ring is seen, and
 * where.
 */
#include "game/build_mode/truck_ring.h"

#include "game/buildings/building_part.h"
#include "game/effects/checkpoint_marker.h"
#include "rules/building_place.h"

static Material look() {
    Material look;
    look.color = CheckpointMarker::preset_color(id("truck")).with_alpha(0.9f);
    look.unlit = look.both_sides = true;
    look.blend = Blend::blended;
    look.priority = 1;  // seen through the store, too
    return look;
}

TruckRing::TruckRing() : MeshInstance(CheckpointMarker::ring(), "TruckRing") {
    set_material(look());
    set_scale({PARK_RING, 1, PARK_RING});
    set_settings({.casts_shadow = false, .receives_shadow = false});
}

void TruckRing::show_for(Id building) {
    const BuildingRole role = BuildingCatalog::def(building).role;
    set_visible(role == BuildingRole::warehouse || role == BuildingRole::silo);
    // The offset is in the building's own frame, so the parent node has to carry the building's
    // position and turn. A hidden ring keeps its old place until it is shown again.
    if (visible()) set_position(BuildingCatalog::truck_checkpoint_local_offset(building) + Vec3(0, 0.3f, 0));  // above the beds
}
