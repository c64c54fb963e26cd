// A soft disc of light on the ground: for lamps that find no place in the picture, and for ground too coarse to show one.
#pragma once

#include "base/color.h"
#include "engine/render/model_instance.h"

class Lamp;

MeshInstance& add_light_pool(Node3D& under, const Color& color, float radius);
// How much of it is seen: where the lamp itself lights the picture, a whole pool upon its light would be brighter than noon.
float pool_share(const Lamp& lamp);
