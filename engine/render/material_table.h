// Equal materials are one object, so that what looks the same is drawn together. Main thread only.
#pragma once

#include "engine/models/model.h"

struct SharedMaterial {
    Material value;
    uint32_t number;  // its own for the whole run
};
using MaterialPtr = std::shared_ptr<const SharedMaterial>;

MaterialPtr share_material(const Material& material);
const MaterialPtr& plain_material();
