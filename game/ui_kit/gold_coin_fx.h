// A handful of gold coins that springs up in the middle of the screen and flies into the purse of the HUD.
// Decoration only: nothing is counted here.
#pragma once

#include "engine/gui/control.h"

class GoldCoinFx : public Control {
public:
    static constexpr int MAX_LIVE = 16;
    GoldCoinFx();
    void burst(int64_t amount);

private:
    void fly(Vec2 start, Vec2 target, float delay_s);
};
