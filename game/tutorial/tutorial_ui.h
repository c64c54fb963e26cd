// TutorialUI: the tour of the screen that the guide begins with. Eight cards, read one after the other, frame what they
// speak of; the HUD lies bright above the dark meanwhile. The server hears of it when the last card was read; whoever
// leaves before sees it from the start again.
#pragma once

#include "game/ui_kit/game_window.h"

class RichText;

class TutorialUI : public GameWindow {
public:
    TutorialUI();
    int page() const { return _page; }
    void turn(int by);  // beyond the last card the tour is done

private:
    void build(ColumnBox& body) override;
    void refresh() override;
    void on_open() override;
    void on_close() override;
    void frame(float delta_s) override;
    void lay_out();
    Rect target() const;
    GuiLayer* hud() const;
    void explain(std::string_view thumb);  // shows that touch control beside the card; "": none
    bool key(const InputEvent& event);

    int _page = 0, _hud_number = 0, _thumbs_number = 0;
    uint64_t _opened_in = 0;  // the frame, whose press turns no card
    ConnectionId _keys = 0;
    GuiLayer *_dark, *_ring_layer;
    Panel* _ring;
    Rect _ringed;
    float _top = -1;
    bool _at_left = false;
    Label *_title = nullptr, *_number = nullptr;
    RichText* _words = nullptr;
    Button *_previous = nullptr, *_next = nullptr;
};
