// GrowthCountdowns: how long the crops and young trees around the player still take, as texts floating over them.
// A few labels are shared by whatever stands near; a far cell costs nothing. A child of the player.
#pragma once

#include "base/text.h"
#include "engine/render/signs.h"
#include "records/past_event.h"
#include "records/plot.h"

#include <span>
#include <vector>

class GameNet;

// What a countdown says, and nothing where there is none to show. `now` is the server's time.
Text crop_countdown(const Tile& tile, double now, std::span<const PastEvent> events, bool greenhouse);
Text tree_countdown(const Tree& tree, double now);

class GrowthCountdowns : public Node {
public:
    GrowthCountdowns() : Node("GrowthCountdowns") { run_frames(); }

private:
    struct Wanted {
        Vec3 at;
        Text text;
        float distance;
    };
    void frame(float delta_s) override;
    void collect(const GameNet& net, int slot, const Vec3& eye, std::vector<Wanted>& wanted) const;
    void leave_room(std::vector<Wanted>& wanted) const;

    std::vector<Label3D*> _labels;
    std::vector<Wanted> _wanted;
    float _wait = 0;
};
