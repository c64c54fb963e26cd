// What hands do to a field: seeds that fly onto a bed, and bits of straw where something is picked.
#pragma once

#include "engine/scene/node3d.h"

namespace FieldFx {

constexpr float FLIGHT_S = 0.4f;  // of the seeds
constexpr int HANDFULS = 3;       // that may fly at once
void scatter_seeds(Node3D* host, int handful, const Vec3& from_hand, const Vec3& onto);
void rustle(Node3D* host, const Vec3& plant);

}  // namespace FieldFx
