// MenuGamePage: who plays, what the interact key would do here, what goes on in the valley and how long it lasts.
#pragma once

#include "game/ui_kit/fold_box.h"
#include "game/ui_kit/widgets.h"

class GameNet;

class MenuGamePage : public FoldBox {
public:
    MenuGamePage();
    void refresh();
    void order();   // opens the shop that delivers, for whoever has a letterbox
    Signal<> left;  // for another window

    static std::string neighbours(const GameNet& net);  // who else is there, by their names
    static const char* avatar(const GameNet* net);      // the HUD's key of the player's picture

private:
    void build_people(ColumnBox& column);
    void build_event(ColumnBox& column);
    void build_order(ColumnBox& column);
    void show_people(const GameNet* net);
    void show_event(const GameNet* net);

    Control *_user, *_dot;
    Picture *_avatar, *_hero, *_phase;
    Label *_name, *_online, *_neighbours, *_hint, *_badge, *_title, *_text, *_clock, *_left;
    Panel *_hints, *_event, *_order;
};
