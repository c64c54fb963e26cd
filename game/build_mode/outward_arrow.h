// OutwardArrow: lies before a wall that is about to be placed and points away from its outside; and from the front of
// furniture, whose doors the pale preview hides.
#pragma once

#include "engine/render/model_instance.h"

class OutwardArrow : public MeshInstance {
public:
    OutwardArrow();
    void show_for(Id building);  // hidden for all others
};
