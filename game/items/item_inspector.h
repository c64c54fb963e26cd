// ItemInspector: the bag's right column. What the chosen item is, the one thing one mostly does with it, and three ways
// to throw it away.
#pragma once

#include "game/items/item_inspect.h"
#include "game/ui_kit/widgets.h"
#include "rules/own_player.h"

class GameNet;
class InventoryUI;

// The main thing to do with an item from the bag.
enum class ItemUse : uint8_t { none, eat, field, tool, seed, plot, build };
ItemUse use_of(Id item);
// It comes onto the plot in build mode.
inline bool is_built(ItemUse use) { return use == ItemUse::plot || use == ItemUse::field || use == ItemUse::build; }
struct ItemDeed {
    Text text, tip;  // of the button, and below it; empty: there is none
    bool main = false;
};
ItemDeed deed_of(const OwnPlayer& owner, Id item);

void show_stats(GridBox& grid, const StatRows& stats);  // in two columns; what is long takes another line

class ItemInspector : public Panel {
public:
    explicit ItemInspector(InventoryUI& window);
    void show(const GameNet& net, Id item);  // no item: the hint to choose one
    void fit_below(const Control& slots);    // on a phone held upright

private:
    void build_details(ColumnBox& rows);
    void build_deeds(ColumnBox& rows);
    void show_deed(const GameNet& net, int64_t qty);

    InventoryUI& _window;
    Id _item;
    int64_t _qty = 0;
    StatRows _stats;
    Control *_empty, *_details;
    ScrollBox* _scroll;
    ItemSlot* _preview = nullptr;
    Label *_rarity = nullptr, *_name = nullptr, *_about = nullptr, *_price = nullptr, *_tip = nullptr;
    Control* _worth = nullptr;
    GridBox* _stat_grid = nullptr;
    Button *_main_gold = nullptr, *_main_plain = nullptr, *_half = nullptr;
};
