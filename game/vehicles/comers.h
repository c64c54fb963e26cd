// Comers: whom animals make way for, and what a delivery truck goes round. People, vehicles and what these pull, each a box on the
// ground, and where it goes.
#pragma once

#include "engine/scene/node3d.h"

#include <array>
#include <vector>

struct Comer {
    static constexpr float NOTICED_S = 2.5f;  // so long before it is there

    Vec2 middle, ahead, half;  // half: to its side and to its front
    Vec2 way;
    float speed;
    bool drives;  // nothing stands in it

    bool comes_to(Vec2 place, float room) const;  // or is there
    // Somebody who lies from tail to nose, so wide on each side: whether he is in it, and the ways out, the shortest first.
    bool holds(Vec2 tail, Vec2 nose, float wide) const;
    std::array<Vec2, 4> ways_out(Vec2 tail, Vec2 nose, float wide) const;
};

// Those near a place in the world.
void find_comers(SceneTree& tree, const Vec3& place, float near_m, std::vector<Comer>& found);
