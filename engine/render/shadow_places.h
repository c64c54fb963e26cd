// Where the sun's shadow maps lie in the world.
#pragma once

#include "engine/render/plan.h"

constexpr float SHADOW_REACH_M = 60;  // casters that far toward the sun throw their shadow into a map

// Cascades around what the camera sees, laid so that they do not shimmer when it moves.
void place_shadows(const PlanView& view, const Vec3& light_way, float distance, const float splits[3], int size, std::span<PlanShadow> out);
// One map of that radius around a point.
void place_around(const Vec3& center, const Vec3& light_way, float radius, int size, PlanShadow& out);
