// ShopShelf: the cards of all that the open shop has. They stay where they are: what is under the pointer never changes its
// place while its number does.
#pragma once

#include "base/function.h"
#include "base/signal.h"
#include "engine/gui/containers.h"
#include "game/shops/shop_catalog.h"

class ShopCard;

class ShopShelf : public ScrollBox {
public:
    struct Look {
        bool shown = false, chosen = false;
        Text tag{};         // over the picture
        bool held = false;  // it cannot be chosen now
    };
    ShopShelf();
    void fill(const std::vector<ShopEntry>& entries, const Color& accent, const Callback<Look(const ShopEntry&)>& look);
    void fit(float width);  // as many columns as find room there
    int columns() const { return _grid->columns(); }

    // The card that many further on; `around`: the first one follows the last. "": there is none.
    std::string beside(const std::string& key, int by, bool around) const;
    void reveal(const std::string& key);

    Signal<const std::string&> picked;

private:
    GridBox* _grid;
    std::vector<ShopCard*> _cards;  // in the order of the entries
};
