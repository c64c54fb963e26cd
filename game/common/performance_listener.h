// Told when the player turns performance mode on or off; found by its group ("multimesh_props", "world_terrain" ...).
#pragma once

class PerformanceListener {
public:
    virtual ~PerformanceListener() = default;
    virtual void set_performance_mode(bool on) = 0;
};
