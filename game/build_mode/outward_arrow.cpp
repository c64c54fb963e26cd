/*
 * Builds one flat arrow mesh in code, and sets its visibility, size and place to suit the chosen
 * building. The arrow lies in the ground plane and points along +z. show_for sets all three on
 * each call, so nothing is left over from the building before.
 */
#include "game/build_mode/outward_arrow.h"

#include "game/buildings/standing.h"
#include "rules/building_catalog.h"

static Material look() {
    Material look;
    look.color = {1, 0.9f, 0.45f, 0.95f};
    look.unlit = look.both_sides = true;
    look.blend = Blend::blended;
    look.priority = 1;  // seen through the wall, too
    return look;
}

static MeshData arrow() {
    constexpr float FROM = 0.35f, NECK = 1.15f, TIP = 2, SHAFT = 0.25f, HEAD = 0.7f;
    MeshData flat;
    for (const Vec2 at : {Vec2(-SHAFT, FROM), Vec2(SHAFT, FROM), Vec2(SHAFT, NECK), Vec2(-SHAFT, NECK), Vec2(-HEAD, NECK), Vec2(HEAD, NECK),
                          Vec2(0, TIP)}) {
        flat.positions.push_back({at.x, 0, at.y});
        flat.normals.push_back({0, 1, 0});
        flat.uvs.push_back({});
    }
    // Two triangles for the shaft and one for the head, wound so that they face up like the
    // normals.
    flat.indices = {0, 2, 1, 0, 3, 2, 4, 6, 5};
    flat.finish();
    return flat;
}

OutwardArrow::OutwardArrow() : MeshInstance(arrow(), look(), "OutwardArrow") {
    set_settings({.casts_shadow = false, .receives_shadow = false});
}

void OutwardArrow::show_for(Id building) {
    constexpr float SMALLER = 0.4f;
    const BuildingDef& def = BuildingCatalog::def(building);
    const bool indoors = def.role == BuildingRole::furniture;
    set_visible(indoors || def.kit_piece == KitPiece::wall);
    set_scale(indoors ? SMALLER : 1);
    // For furniture 2 deep the origin is at z 1, and at scale 0.4 the arrow reaches from 1.14 to
    // 1.8.
    set_position(indoors ? Vec3(0, 0.05f, drawn_size(def).z / 2) : Vec3(0, 0.3f, 0));  // above the beds
}
