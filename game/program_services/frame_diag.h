// Writes a line to the log when a frame took too long, with where its time went and where the player stood, so that
// a stall can be matched to a place in the world.
#pragma once

#include "engine/scene/node.h"

class FrameDiag : public Node {
public:
    struct DrawCost {
        float setup_ms = 0;  // the renderer's own time on the processor
        int objects = 0;
    };
    // `draw_cost` answers for the last picture; without one these figures are 0.
    explicit FrameDiag(Callback<DrawCost()> draw_cost = {});

    std::string last_line;  // "" before the first stall

private:
    void frame(float delta_s) override;
    void write_line(int64_t frame_us);

    Callback<DrawCost()> _draw_cost;
    int64_t _frame_at_us, _second_at_us;
    int64_t _line_at_ms = 0;    // 0: none yet
    int _frames = 0, _fps = 0;  // of this second, of the last
};
