// HeroRail: what there is to do in the valley, one short slide after the other.
#pragma once

#include "engine/gui/containers.h"
#include "rules/lobby_content.h"

class ColorRect;
class Label;

class HeroRail : public Container {
public:
    HeroRail();

private:
    void frame(float delta_s) override;
    void advance();
    void show_slide();

    std::vector<LobbyContent::Story> _slides;
    size_t _index = 0;
    float _held_s = 0;
    Control *_window, *_content;
    RowBox* _dots;
    Label *_badge, *_title, *_body;
    ColorRect* _bar;
    Weak<Tween> _change;
};
