// ShopTabs: the sorts of goods of the open shop, one of which is chosen.
#pragma once

#include "base/signal.h"
#include "engine/gui/containers.h"
#include "game/shops/shop_catalog.h"

class ShopTabs : public ScrollBox {
public:
    ShopTabs();
    void show(const std::vector<ShopTab>& tabs, Id chosen, const Color& accent);
    void choose(Id tab);
    void hold_to(Id tab);                                 // the others are pale; none: all answer
    void lie_in_columns(int columns, float most_height);  // on an upright phone

    Signal<Id> picked;

private:
    GridBox* _grid;
    Color _accent;
};
