// PlayerBadge: who one is, how far one has come, and what one owns, in the upper left corner. Toasts float gold and
// experience from its two marked amounts.
#pragma once

#include "engine/gui/containers.h"
#include "engine/gui/shapes.h"
#include "engine/gui/text_controls.h"

class GameNet;

class PlayerBadge : public ColumnBox {
public:
    PlayerBadge();
    void refresh(const GameNet& net);
    Vec2 full_size() const { return _badge->min_size(); }  // online
    Signal<> spins_pressed;

private:
    void build_badge();

    Panel* _offline;
    Control* _badge;
    Picture* _avatar;
    ProgressBar* _bar;
    Label *_name, *_score, *_level, *_gold, *_spins;
};
