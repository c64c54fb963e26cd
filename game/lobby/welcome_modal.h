// WelcomeModal: greets a player with twelve pictures of the valley, at every start until told not to.
#pragma once

#include "game/lobby/lobby_widgets.h"

// One picture after the other, by itself, by the arrows or by a swipe.
class WelcomeCarousel : public RowBox {
public:
    WelcomeCarousel();
    void go_to(int index);  // goes round at both ends
    int index() const { return _index; }
    Signal<int> slide_changed;

private:
    void frame(float delta_s) override;
    void show_picture();
    void add_arrow(const char* sign, int step);
    bool swipe(const PointerEvent& event);

    Panel* _frame;
    Picture* _picture;
    int _index = 0;
    bool _there = false;  // its picture
    float _shown_s = 0, _swipe_from = 0;
};

class WelcomeModal : public GuiLayer {
public:
    WelcomeModal();
    void close();
    Signal<bool> closed;  // whether it should never come again; then it frees itself

private:
    void ready() override;
    void show_slide(int index);

    WelcomeCarousel* _carousel;
    RowBox* _dots;
    Label *_title, *_body;
    Button *_never, *_start;
};
