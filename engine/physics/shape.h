// Shape: the form of a body, made once and shared by every body that has it. Scale is the body's affair: it
// may differ by axis and mirror. All are centred on the origin unless told otherwise; metres.
#pragma once

#include "base/math.h"

#include <memory>
#include <span>
#include <vector>

struct MeshData;

// Heights on a square grid, the first row lies at the lowest z. Cells are cut from (x, z) to (x+1, z+1).
struct HeightGrid {
    int size = 0;                                       // heights along one side
    float spacing = 1;                                  // metres between neighbours
    std::shared_ptr<const std::vector<float>> heights;  // size * size, x runs first; one that is no number is a hole
    Vec3 corner{0};                                     // where the first stands, its height counted from corner.y
    std::vector<bool> hard;                             // which of them are paved: there the body's surface is Surface::hard; may be empty
};

class Shape;
using ShapePtr = std::shared_ptr<const Shape>;

ShapePtr box_shape(const Vec3& size);
ShapePtr sphere_shape(float radius);
ShapePtr capsule_shape(float radius, float height, const Vec3& center = Vec3(0));  // upright; the height from end to end
ShapePtr cylinder_shape(float radius, float height);                               // upright
ShapePtr hull_shape(std::span<const Vec3> points);                                 // the convex body around them
// Its triangles, hit from both sides. Kept once for each geometry, as long as somebody uses it. A house takes ten
// milliseconds: whoever needs one soon may have it made on another thread.
ShapePtr mesh_shape(const MeshData& mesh);
ShapePtr height_shape(HeightGrid grid);
// nullptr, with a line in the log, when sizes are no numbers or nothing is left of the body.
