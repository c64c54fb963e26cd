// ServerSpin: turns a part of a model with the server's clock, so that all players see it at the same angle.
#pragma once

#include "engine/render/model_instance.h"

struct SpinStyle {
    char axis = 'y';  // of the part's own
    float speed_deg = 22, phase_deg = 0;
};

class ServerSpin : public Node {
public:
    // The model is its parent.
    ServerSpin(std::string part, const SpinStyle& style) : Node("ServerSpin"), _part(std::move(part)), _style(style) { run_frames(); }
    // In radians, 0 to a full turn.
    static float angle(const SpinStyle& style, double server_time_s);

private:
    void enter() override;
    void frame(float delta_s) override;

    std::string _part;
    SpinStyle _style;
    ModelInstance* _model = nullptr;
    int _index = -1;
    Transform _at_rest;
};
