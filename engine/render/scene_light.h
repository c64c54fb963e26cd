// The light of a world, worked out for the shaders: sun, sky above, ground below, fog, lamps. Tuned by eye; change it
// with the workbench open (tools/look), at noon, in the evening and at night.
#pragma once

#include "base/color.h"
#include "engine/render/shaders.h"

inline Vec3 light(const Color& c) { return c.rgb() * c.rgb(); }  // as much as shaders reckon with

class Camera3D;
class DrawWorld;
class Environment;
class SunLight;
struct FarLand;

void fill_light(const Environment& environment, const SunLight* sun, FrameBlock& block);
// What land fades into where the picture ends, which `tone` tells already.
void fill_land_end(const FarLand* land, FrameBlock& block);
// The lamps that matter most to this picture; their count.
int fill_lamps(const DrawWorld& world, Camera3D& camera, double now_s, FrameBlock& block);
