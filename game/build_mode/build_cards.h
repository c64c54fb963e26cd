// The cards of the build panel, side by side in one long row. Only those in view exist, so that three hundred cost no
// more than ten.
#pragma once

#include "game/build_mode/build_catalog.h"
#include "game/ui_kit/uit.h"

#include <map>

// What a card says beside its picture.
struct CardLook {
    Text name, amount, tip;
    Color tint, amount_color;
    bool owned = true, selected = false;
};

class BuildCard : public Panel {
public:
    static float width();
    explicit BuildCard(const CatalogItem& item);
    void show_look(const CardLook& look);

private:
    void restyle();
    CardLook _look;
    Label *_name, *_amount;
};

class BuildCards : public ScrollBox {
public:
    BuildCards();

    Callback<CardLook(const CatalogItem&)> look_of;  // asked for each card in view
    Signal<const CatalogItem&> picked;

    void show_items(std::vector<CatalogItem> items);
    const std::vector<CatalogItem>& items() const { return _items; }
    void refresh_looks();
    void bring_into_view(const CatalogItem& item);

private:
    void fill();
    float pitch() const;

    Control* _row;
    std::vector<CatalogItem> _items;
    std::map<size_t, BuildCard*> _cards;  // by their place in the list
};
