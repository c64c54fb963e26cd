// GameMenu: what the close key opens when there is nothing else to close. Who plays and what goes on, the keys, this
// device's settings, and the ways out. The world goes on behind it.
#pragma once

#include "game/ui_kit/game_window.h"

class ReportWindow;
class MenuGamePage;
class SettingsRows;
class TabRow;

class GameMenu : public GameWindow {
public:
    GameMenu();
    void toggle() { is_open() ? close() : open(); }

private:
    enum class Page : uint8_t { game, keys, settings };
    void enter() override;
    void leave_tree() override;
    void build(ColumnBox& body) override;
    void refresh() override;
    void on_open() override;
    void on_close() override;
    Task follow_clock();

    void build_ways_out(ColumnBox& body);
    Control* page(Page which);  // made when it is first seen
    void show_page(Page which);
    void report_bug();

    ConnectionId _listening = 0;
    Page _page = Page::game;  // stays while closed
    TabRow* _tabs = nullptr;
    Container* _pages = nullptr;
    Control* _made[3] = {};
    MenuGamePage* _game = nullptr;
    SettingsRows *_picture = nullptr, *_sound = nullptr;
};
