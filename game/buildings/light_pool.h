// A soft disc of light on the ground: for lamps that find no place in the picture, and for ground too coarse to show one.
#pragma once

#include "base/color.h"
#include "engine/render/model_instance.h"

MeshInstance& add_light_pool(Node3D& under, const Color& color, float radius);
