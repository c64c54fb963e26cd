// RipeFruit: which trees of one plot can be picked now, with a picture of the fruit over each. It asks once a second.
#pragma once

#include "engine/scene/node3d.h"
#include "records/plot.h"

#include <functional>

class Sprite3D;

class RipeFruit : public Node3D {
public:
    explicit RipeFruit(int slot_id);
    // `top`: above the foot of the tree, in the plot's metres. Lumber and young trees have no sign.
    void put(const Tree& tree, const Vec3& top);
    void take(Cell cell);
    bool ripe(Cell cell) const;
    std::function<void(Cell cell, bool ripe)> turned;  // since it was put there

private:
    struct Sign {
        Cell cell;
        Sprite3D* picture;
        bool ripe;
    };
    void look();

    int _slot_id;
    std::vector<Sign> _signs;
};
