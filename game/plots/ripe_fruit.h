// RipeFruit: a picture of the fruit over each tree of one plot that can be picked now. It asks once a second.
#pragma once

#include "engine/scene/node3d.h"
#include "records/plot.h"

class Sprite3D;

class RipeFruit : public Node3D {
public:
    explicit RipeFruit(int slot_id);
    // `top`: above the foot of the tree, in the plot's metres. Lumber and young trees have no sign.
    void put(const Tree& tree, const Vec3& top);
    void take(Cell cell);

private:
    struct Sign {
        Cell cell;
        Sprite3D* picture;
    };
    void look();
    bool ripe(Cell cell) const;

    int _slot_id;
    std::vector<Sign> _signs;
};
