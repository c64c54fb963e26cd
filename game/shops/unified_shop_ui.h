// UnifiedShopUI: the one window of all shops. Opened by name, with the shop in `detail`:
//
//   open_window(this, "UnifiedShopUI", {.detail = "food"});       // clothing, vehicles, wholesale, delivery, fuel
//
// Cards and prices follow the session while one looks. One request is under way at a time, and only its own answer, a
// refusal that can be its own, a lost line or the time ends it.
#pragma once

#include "game/shops/boutique.h"
#include "game/ui_kit/game_window.h"
#include "records/messages/news.h"

class FittingRoom;
class ShopInspector;
class ShopShelf;
class ShopTabs;
class VehicleShowroom;

class UnifiedShopUI : public GameWindow {
public:
    UnifiedShopUI();
    ~UnifiedShopUI() override;
    bool open_for(const Visit& visit) override;

    // --- what one does here ---
    void pick(const std::string& key);
    void set_tab(Id tab);
    void set_qty(int64_t qty);
    void primary();
    void secondary();
    void remove_from_cart(Id item);
    void toggle_view();  // of the dealer: cards, or one vehicle on a turntable
    void pick_factory_color(int variant);

    // --- what the right column shows ---
    const std::string& shop() const { return _shop; }
    bool short_screen() const;
    Id tab() const { return _tab; }
    const ShopHead& head() const { return _head; }
    const ShopEntry* selected() const;
    bool has_cards() const { return _has_cards; }
    int64_t qty() const { return _qty; }
    int64_t qty_cap(const ShopEntry& entry) const;  // 1: no choice
    int64_t price(const ShopEntry& entry) const;    // of that many, shipping included
    bool has_enough(const ShopEntry& entry) const;  // his plot takes no more of it
    bool waiting() const { return _waits_for != Wait::nothing; }
    const Text& status() const { return _status; }
    Text answer() const override { return _status; }
    const std::vector<ItemLine>& cart() const { return _cart; }
    int64_t cart_total() const;
    const Outfit& draft() const { return _draft; }
    int factory_color() const;  // 1 to 4 of the selected vehicle, 0 where there is no choice

    bool prepare_tutorial_target(Id target, int count) override;
    Control* tutorial_target(Id target) override;

private:
    enum class Wait : uint8_t { nothing, purchase, outfit, vehicle };
    void entering() override;
    bool open_by_key() override;
    void build(ColumnBox& body) override;
    void refresh() override;
    void on_open() override;
    void on_close() override;
    void remade() override;
    void frame_to_screen();
    float fitting_width() const;
    std::optional<Vec2> own_vehicle_at() const;  // the one in the world
    void show_accent();
    void make_tabs();
    void fill_cards();
    void show_fitting();
    void show_view();
    bool step(int by, bool around);
    bool key(const InputEvent& event);

    void wait_for(Wait what, Text status);
    void end_wait(Text status);
    void on_answer(Id op, const AnswerPatch& news);
    void on_refusal(const std::string& text);
    void next_step();
    void take_out(Id vehicle);
    const ShopEntry* guided() const;
    bool held_by_guide(const std::string& key);

    std::string _shop = "food";
    ShopHead _head;
    Visit _visit;
    std::vector<ShopEntry> _entries;
    Id _tab = id("all");
    std::string _selected;    // its key; that of a thing that is gone: nothing is chosen
    bool _has_cards = false;  // under this tab
    int64_t _qty = 1;
    std::vector<ItemLine> _cart;  // of an order
    bool _turntable = false;
    int _factory_color = 1;  // that was chosen for the vehicle of ...
    std::string _colored;
    Outfit _draft;
    std::vector<OutfitStep> _steps;                          // still to be asked for
    Wait _waits_for = Wait::nothing, _late = Wait::nothing;  // _late: given up, and its answer may still come
    uint32_t _wait_number = 0;
    Text _status;
    Id _guided;  // what the guide has sent the player here for; none: nothing

    Label *_subtitle = nullptr, *_gold = nullptr;
    Panel* _sign = nullptr;
    FittingRoom* _fitting = nullptr;
    ShopTabs* _tabs = nullptr;
    ShopShelf* _shelf = nullptr;
    Button* _view = nullptr;
    VehicleShowroom* _showroom = nullptr;
    ShopInspector* _inspector = nullptr;
    ConnectionId _keys = 0;
};
