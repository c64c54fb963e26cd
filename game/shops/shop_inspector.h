// ShopInspector: the shop's right column. The chosen thing, how many of it, what they cost, and the button that buys.
#pragma once

#include "game/shops/shop_catalog.h"
#include "game/ui_kit/widgets.h"

class GameNet;
class UnifiedShopUI;

class ShopInspector : public Panel {
public:
    explicit ShopInspector(UnifiedShopUI& window);
    void show(const GameNet& net);
    void fit_below(const Control& goods);  // on a phone held upright
    Button* primary() const { return _primary; }

private:
    struct Deed {
        Text text;
        bool possible = false;
    };
    void build_amount(ColumnBox& rows, ColumnBox& rest);
    void build_colors(ColumnBox& rows);
    void show_entry(const ShopEntry* entry);
    void show_amount(const ShopEntry* entry);
    void show_cart(const GameNet& net);
    bool heads_order() const;
    Deed primary_deed(const GameNet& net, const ShopEntry* entry) const;
    Deed secondary_deed(const GameNet& net) const;

    UnifiedShopUI& _window;
    std::string _key;  // whose picture is shown, in which colour
    int _color = 1;
    std::string _paint;
    StatRows _stats;
    ScrollBox* _scroll;
    Label *_other = nullptr, *_hint, *_name, *_about, *_price, *_price_title, *_status, *_caution;
    Control *_picture, *_price_row;
    std::vector<Control*> _amount;
    GridBox* _stat_grid;
    NumberField* _qty = nullptr;
    std::vector<std::pair<int, Button*>> _presets;
    ColumnBox *_cart, *_colors = nullptr;
    bool _upright = false;  // a phone
    int64_t _ordered = 0;   // units that the shown order has
    Label* _colors_title = nullptr;
    std::vector<Button*> _color_buttons;
    Button *_primary, *_secondary;
};
