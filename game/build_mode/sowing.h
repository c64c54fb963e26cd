// Sowing: the beds that were clicked with a seed in hand. One motion sows one of them; what is clicked meanwhile waits
// its turn, whatever is chosen next, and is seen there as it will grow.
#pragma once

#include "engine/scene/node3d.h"
#include "game/build_mode/spots.h"
#include "game/plots/placement_ghost.h"

#include <deque>

class Sowing : public Node3D {
public:
    Sowing();

    void sow(int slot_id, Id seed, const BuildSpot& spot);
    bool waits(int slot_id, Cell cell) const;
    bool at_work() const { return _figure_left > 0; }  // the figure is to be seen
    Signal<> began_or_ended;

private:
    struct Bed {
        int slot;
        Id seed;
        Cell cell;
        Weak<PlacementGhost> ghost;
    };
    void frame(float delta_s) override;
    void begin(const Bed& bed);
    void sow_first();

    std::deque<Bed> _beds;  // the first one's motion runs while `_sown_in` is above 0
    float _sown_in = 0, _pause_left = 0, _figure_left = 0;
};
