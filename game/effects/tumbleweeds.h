// Tumbleweeds: balls of dry twigs that the wind rolls through the desert. Far from the player they lie still.
#pragma once

#include "base/random.h"
#include "engine/render/model_instance.h"

#include <vector>

class Tumbleweeds : public Node3D {
public:
    static constexpr Vec2 DESERT{-1500, 1300};
    static constexpr float DESERT_M = 900, RADIUS = 0.55f * 1.4f;

    explicit Tumbleweeds(int count = 6);

private:
    struct Weed {
        ModelInstance* ball;
        Vec2 way;
        float speed, wait;
    };
    void ready() override;
    void frame(float delta_s) override;
    bool place(Weed& weed);
    void roll(Weed& weed, float delta_s);

    int _wanted;
    std::vector<Weed> _weeds;
    Random _chance;
};
