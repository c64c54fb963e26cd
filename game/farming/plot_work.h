// PlotWork: what every kind of work by hand on one's own plot begins with: the ground below the player, a motion that
// others see, too, and a word about what is missing. Its kinds hang below the player.
#pragma once

#include "engine/scene/node.h"
#include "game/player/offers.h"
#include "records/plot.h"

class GameNet;
class LocalPlayer;

struct OwnGround {
    int slot;
    Cell cell;
    Vec3 origin;
    bool on_grid;
};

class PlotWork : public Node {
protected:
    using Node::Node;
    void enter() override;

    GameNet& net() const;
    std::optional<OwnGround> own_ground() const;  // none: not on the own plot
    Vec3 middle_of(int slot, Cell cell) const;    // at the player's height
    float play(const char* clip, const Vec3& place);
    Offer warning(const char* key, bool throttled = true);
    // What gives something again and again: now, or in so many seconds.
    Offer fetch(Id product, double left_s, Callback<bool()> deed) const;
    Callback<bool()> in_vain(Callback<bool()> deed) const;  // its prompt says how long it still takes

    LocalPlayer* _player = nullptr;

private:
    double _warned_until_s = 0;
};
