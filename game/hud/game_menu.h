// GameMenu: what the close key opens when there is nothing else to close. Who plays and what goes on, the keys, this
// device's settings, and the ways out. The world goes on behind it.
#pragma once

#include "game/common/has_page.h"
#include "game/ui_kit/game_window.h"

class ReportWindow;
class MenuGamePage;
class MenuKeysPage;
class MicTest;
class SettingsRows;
class TabRow;

class GameMenu : public GameWindow, public HasPage {
public:
    GameMenu();
    void toggle() { is_open() ? close() : open(); }

    const char* page_name() const override { return "pause"; }
    const char* page_close_id() const override { return "continue"; }
    Json page_snapshot() override;
    void page_deed(const PageDeed& deed) override;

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
    ReportWindow& report();
    void report_bug();
    void leave_for_lobby();
    MicTest& mic_test();
    Json settings_snapshot();
    void set_amount(std::string_view key, double percent);  // of what a slider of the page sets
    void save_amounts();

    ConnectionId _listening = 0;
    Page _page = Page::game;  // stays while closed
    TabRow* _tabs = nullptr;
    Container* _pages = nullptr;
    Control* _made[3] = {};
    MenuGamePage* _game = nullptr;
    MenuKeysPage* _keys = nullptr;
    SettingsRows *_picture = nullptr, *_sound = nullptr;
    bool _unsaved = false;  // a slider of the page has just moved
};
