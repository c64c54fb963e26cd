// RealtorUI: where one buys the plot that a player may own, and looks after its electricity. The city hall opens it:
//
//   open_window(this, "RealtorUI", {.detail = "map"});      // or "power"
#pragma once

#include "game/services/service_window.h"

class ChipRow;
class PowerPage;
class TabRow;
class TownMap;

class RealtorUI : public ServiceWindow {
public:
    RealtorUI();
    bool open_for(const Visit& visit) override;

    // --- what one does here ---
    void select(int slot_id);
    void show_page(Id page);
    void show_own_plot();
    void act();  // the dock's button: buys, or shows the own plot

    bool prepare_tutorial_target(Id target, int count) override;
    Control* tutorial_target(Id target) override;

private:
    enum class Action : uint8_t { none, buy, show_own };
    void build(ColumnBox& body) override;
    void build_toolbar(ColumnBox& body);
    void build_dock(Node& page);
    void refresh() override;
    void on_open() override;
    void on_close() override { _slot = -1; }

    void refresh_dock();
    void offer(Action action, Text label, bool enabled, Text hint);
    bool guided_to_land() const;  // the guide sends the player here for a first plot
    float field_size() const;

    Id _page = id("map");
    int _slot = -1;  // -1: none chosen
    Action _action = Action::none;
    Label *_heading = nullptr, *_gold = nullptr, *_dock_title = nullptr, *_dock_text = nullptr;
    TabRow* _tabs = nullptr;
    Control *_legend = nullptr, *_map_page = nullptr, *_deeds = nullptr;
    Button *_find_own = nullptr, *_button = nullptr;
    TownMap* _map = nullptr;
    PowerPage* _power = nullptr;
    ChipRow* _chips = nullptr;
    TextField* _name = nullptr;
};
