// GameMenu: the small window that the close key opens when there is nothing else to close: go on, to the lobby, quit.
// The world goes on behind it.
#pragma once

#include "game/ui_kit/game_window.h"

class GameMenu : public GameWindow {
public:
    GameMenu();

private:
    void enter() override;
    void leave_tree() override;
    void build(ColumnBox& body) override;
    void on_open() override;

    ConnectionId _listening = 0;
};
