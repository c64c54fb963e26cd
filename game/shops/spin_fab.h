// SpinFab: the prize wheel's button over the HUD, for whoever has no touch controls. It rests while one builds.
#pragma once

#include "engine/gui/gui_layer.h"

class SpinFab : public GuiLayer {
public:
    SpinFab();

private:
    void enter() override;
    void frame(float delta_s) override;

    Control* _button = nullptr;
    float _time_s = 0;
};
