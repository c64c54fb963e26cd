// What a placed building does besides standing there: one file a function, each with a maker that looks at the
// building and adds what it needs. What changes with the record is a BuildingPart below the building; the rest are
// plain nodes.
//
//   void add_sails(FarmBuilding& building) {
//       if (Node3D* sails = ...) building.add<Sails>(*sails)->follow(building.record());
//   }
//
// A new function is one more file and its maker's name in PARTS (farm_building.cpp).
#pragma once

#include "game/buildings/farm_building.h"

constexpr float PARK_RING = PBC::CELL_SIZE * 0.32f;  // the radius of the ring where one parks

class BuildingPart : public Node3D {
public:
    using Node3D::Node3D;
    // The record as it is now, at each change that leaves place and form as they are.
    virtual void follow(const Building& now) = 0;
};

void add_body(FarmBuilding& building);    // what one bumps into
void add_ladder(FarmBuilding& building);  // climbed instead
void add_door(FarmBuilding& building);    // swings about its hinge
void add_den(FarmBuilding& building);     // where the pet sleeps
void add_seat(FarmBuilding& building);    // of a bench
void add_sails(FarmBuilding& building);   // of the windmill
void add_rings(FarmBuilding& building);   // where its owner stands or parks to use it
void add_lamps(FarmBuilding& building);
void add_pot_fire(FarmBuilding& building);
void add_fire_glow(FarmBuilding& building);   // of campfires, by night
void add_waterfall(FarmBuilding& building);   // of a rock garden
void add_craft_sign(FarmBuilding& building);  // what is ready to be fetched
