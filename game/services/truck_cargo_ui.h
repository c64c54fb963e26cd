// TruckCargoUI: goods into the vehicle from a store, and out of it or of the bag at a place that buys them.
//
//   open_window(this, "TruckCargoUI", {.slot = slot, .detail = "silo"});     // loads, from "warehouse", "silo", "inventory"
//   open_window(this, "TruckCargoUI", {.detail = "grain_elevator"});         // sells there
#pragma once

#include "game/ui_kit/game_window.h"
#include "rules/economy.h"
#include "rules/truck_cargo.h"

class TruckCargoUI : public GameWindow {
public:
    TruckCargoUI();
    bool open_for(const Visit& visit) override;
    Text answer() const override;

    bool prepare_tutorial_target(Id target, int count) override;  // "direct_sell_crop", "direct_sell_wood"
    Control* tutorial_target(Id) override { return is_open() && !_act->disabled() ? _act : nullptr; }

private:
    enum class Mode : uint8_t { load, sell, direct };
    class Row;
    void ready() override;
    void build(ColumnBox& body) override;
    void refresh() override;
    void on_close() override;
    void frame(float delta_s) override;

    Id vehicle() const;
    TruckCargo::Items items() const;
    int64_t there(Id item) const;     // units
    int64_t on_offer(Id item) const;  // packs, or units of a direct sale
    int64_t most(Id item) const;      // of these that can be chosen
    bool under_way() const { return _left_s > 0 || _asked; }
    Market market() const;  // whose prices hold
    int64_t gold_of(Id item, int64_t count, const Market& market) const;
    int64_t total(const Market& market) const;
    void agree();
    int64_t capacity() const;
    int64_t chosen_kg() const;
    int64_t chosen(Id item) const;
    void choose(Id item, int64_t count);
    void act();
    void forget_rows();
    void refresh_rows();
    void forget_spoiled();
    Text price_line(Id item) const;
    Text why_empty() const;
    Text sold_elsewhere() const;
    Text where_lots_pay() const;

    Mode _mode = Mode::load;
    int _slot = -1;
    Id _place;  // source or site
    TruckCargo::Selection _chosen;
    MarketStock _agreed_stock;  // while a sale is under way, as the window showed it
    Id _agreed_event;
    float _left_s = 0, _silent_s = 0;
    bool _asked = false, _brings_nothing = false;  // whoever drove here has only what is in the bag
    Label *_about = nullptr, *_room = nullptr, *_empty = nullptr, *_hint = nullptr, *_total = nullptr;
    ColumnBox* _list = nullptr;
    std::vector<Row*> _rows;
    ProgressBar* _bar = nullptr;
    Button* _act = nullptr;
};
