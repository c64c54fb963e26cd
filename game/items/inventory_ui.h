// InventoryUI: the bag. Slots in the player's own order, and beside them what the chosen item is and what one can do with
// it. Quantities are the server's: the window asks, and shows what comes back.
#pragma once

#include "game/common/has_page.h"
#include "game/items/inv_order.h"
#include "game/ui_kit/game_window.h"

class ItemInspector;
class TabRow;

class InventoryUI : public GameWindow, public HasPage {
public:
    InventoryUI();

    static int slots_for_level(int level);

    // --- what one does here; pages and buttons call the same ---
    void set_tab(Id tab);
    Id selected() const { return _selected; }
    void select(Id item);
    void swap(Id a, Id b);
    void use(Id item);                           // what the main button does
    void confirm_discard(Id item, int64_t qty);  // asks first

    const char* page_name() const override { return "inv"; }
    Json page_snapshot() override;
    void page_deed(const PageDeed& deed) override;

private:
    class Slot;
    void build(ColumnBox& body) override;
    void refresh() override;
    void on_open() override;
    void on_close() override;
    void build_grid(ColumnBox& column);
    void build_ground(ColumnBox& column);
    bool key(const InputEvent& event);
    bool build_key(const InputEvent& event);
    bool build_chosen();
    void step_selection(int by);

    Json page_row(const ItemLine& line);

    void show_chosen();
    void take_new_items();
    std::vector<ItemLine> entries() const;  // of the tab, in order
    void fill_header();
    void fill_grid(bool pop_in);

    std::vector<Id> _order;
    Id _tab = id("all"), _selected;
    TabRow* _tabs = nullptr;
    Label *_slots_used = nullptr, *_gold = nullptr, *_level = nullptr;
    ScrollBox* _scroll = nullptr;
    Container* _grid = nullptr;
    std::vector<Slot*> _slots;  // the first ones are in use, the others hidden
    ItemInspector* _inspector = nullptr;
    ConnectionId _keys = 0, _build_key = 0;
};
