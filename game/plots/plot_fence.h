// PlotFence: the fence around a plot with its gate toward the street. The classic one is made of beams in the colours
// of the plot's state; the others repeat a model along the edges.
#pragma once

#include "engine/scene/node3d.h"
#include "game/plots/copies.h"
#include "records/plot.h"

#include <vector>

class PlotFence : public Node3D {
public:
    PlotFence(int slot_id, Id style, SlotState state);

    Id style() const { return _style; }
    void set_state(SlotState state);  // colours the classic fence

    // False while its models still load, which asking starts.
    static bool models_loaded(Id style);

private:
    struct Beam {
        Transform place;
        bool dark;
    };
    void add_beams();
    void add_model(const struct FenceLook& look);
    void add_run(Copies::Group& piece, const struct FenceLook& look, Vec2 from, Vec2 to, float yaw, Vec2 outward);
    float add_corners(const struct FenceLook& look);
    void add_gate_posts();
    void add_body(int slot_id);

    Id _style;
    SlotState _state;
    Copies* _copies;
    std::vector<Beam> _beams;
    std::vector<Copy> _beam_copies;
};
