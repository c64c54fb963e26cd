// ShopCard: one thing of a shop in its grid.
#pragma once

#include "game/shops/shop_catalog.h"
#include "game/ui_kit/widgets.h"

class ShopCard : public Panel {
public:
    explicit ShopCard(float size);
    // `tag` stands over the picture: owned, tried on. Cheap when little has changed.
    void show_entry(const ShopEntry& entry, bool selected, const Color& accent, const Text& tag);
    const std::string& key() const { return _key; }
    Id category() const { return _category; }
    Signal<> picked;

private:
    std::string _key, _paint;
    Id _worn;
    Id _item, _category;
    int _variant = 1;
    float _size;
    Control *_picture, *_lock;
    Label *_name, *_price, *_tag, *_stock;
};
// What draws an entry, wherever it is shown.
std::unique_ptr<Control> shop_picture(const ShopEntry& entry, Vec2 size);
