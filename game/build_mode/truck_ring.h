// TruckRing: lies where vehicles will load at a warehouse or silo that is about to be placed.
#pragma once

#include "engine/render/model_instance.h"

class TruckRing : public MeshInstance {
public:
    TruckRing();
    void show_for(Id building);  // hidden for all others
};
