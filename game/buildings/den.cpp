/*
 * Buildings defined as pet dens join the group "pet_den".
 */
#include "game/buildings/building_part.h"

void add_den(FarmBuilding& building) {
    if (building.def().pet_den) building.join(id("pet_den"));
}
