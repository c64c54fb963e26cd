// WorkChip: a small plate above the dashboard with what is being done to the vehicle, and how far it is.
#pragma once

#include "engine/gui/gui_layer.h"

class Label;
class Panel;
class ProgressBar;

class WorkChip : public GuiLayer {
public:
    explicit WorkChip(std::string name);
    void show(Text text, float share);  // 0..1
    void hide() { set_shown(false); }

private:
    void frame(float delta_s) override;
    Panel* _panel;
    Label* _text;
    ProgressBar* _bar;
};
