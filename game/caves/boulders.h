// Boulders: the loose rocks around the hills. One that is broken is gone for everybody, and comes back where it stood.
#pragma once

#include "engine/physics/static_body.h"
#include "engine/render/model_instance.h"
#include "rules/mines.h"

class Boulders : public Node3D {
public:
    Boulders() : Node3D("Boulders") {}

    void show(const std::vector<int32_t>& broken);  // all others stand
    bool stands(int anchor) const { return _standing.contains(anchor); }
    // One blow here: it gets smaller. True when that was the last it could take.
    bool strike(int anchor);

private:
    struct Standing {
        Node3D* node;
        int hits_left = Mines::BOULDER_HITS;
    };
    std::unordered_map<int, Standing> _standing;
};
