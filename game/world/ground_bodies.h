// What makes the land solid: its heights, the trunks of its trees near the player, and walls where the map ends.
#pragma once

#include "base/jobs.h"
#include "engine/physics/static_body.h"

class Terrain;
class TerrainView;

// The whole ground as one shape, with a height wherever the terrain has one. It takes a million of them, so it is
// work for a job; the shape is there when it is done. The terrain stands still meanwhile.
class GroundShape : public Job {
public:
    explicit GroundShape(std::shared_ptr<const Terrain> terrain);
    ShapePtr shape;

private:
    bool step() override;
    std::shared_ptr<const Terrain> _terrain;
    HeightGrid _grid;
};
std::unique_ptr<StaticBody> make_border_walls();

// Rocks and stumps, as they are seen.
std::unique_ptr<BodyStore> make_stones(const Terrain& terrain);

// The forest has more trees than bodies are worth: a few cylinders follow the player from trunk to trunk.
class TreeTrunks : public BodyStore {
public:
    explicit TreeTrunks(const TerrainView& terrain);  // which outlives it

    int trunk_count() const { return static_cast<int>(_trunks.size()); }
    void collect();  // anew from the terrain

private:
    void frame(float delta_s) override;
    void refill(const Vec3& around);

    const TerrainView& _terrain;
    std::vector<Vec3> _trunks;
    float _left = 0;
};
