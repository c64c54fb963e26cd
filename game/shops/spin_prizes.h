// SpinPrizes: what the prize wheel gives flies over the whole screen, also when its window is closed by then. A burst of
// the symbol that won, and each prize on its way to where it is kept.
#pragma once

#include "engine/canvas/canvas.h"
#include "engine/gui/gui_layer.h"
#include "records/messages/news.h"

class SpinPrizes : public GuiLayer {
public:
    explicit SpinPrizes(int number) : GuiLayer(number, "SpinPrizes") {}
    void burst(ImagePtr symbol, bool big);  // without a picture: flakes
    void fly(const SpinReward& reward, float delay_s);
};
