/*
 * Keeps one card per entry of the open shop in a scrolling grid and reports a pick by the card's
 * key. fill() makes the cards and asks the caller's `look` how each one stands now. beside() and
 * reveal() work on the cards as fill() left them and pass over those it hid.
 */
#include "game/shops/shop_shelf.h"

#include "game/shops/shop_card.h"
#include "game/shops/shop_style.h"
#include "game/ui_kit/uit.h"

#include <algorithm>

static constexpr float CARD_W = 128;

ShopShelf::ShopShelf() : ScrollBox("Cards"), _grid(add<GridBox>(5, Vec2(UIT::px(8)))) {}

// A width of 700 gives 700 / 136 = 5 columns; narrow shelves keep 2 and wide ones stop at 9.
void ShopShelf::fit(float width) { _grid->set_columns(std::clamp(static_cast<int>(width / (CARD_W + 8)), 2, 9)); }

void ShopShelf::fill(const std::vector<ShopEntry>& entries, const Color& accent, const Callback<Look(const ShopEntry&)>& look) {
    // Cards are added here but not taken away: if there are fewer entries than before, the spare
    // cards get a default Look below, which hides them.
    while (_cards.size() < entries.size()) {
        auto* card = _grid->add<ShopCard>(CARD_W);
        card->picked.connect(this, [this, card] { picked(card->key()); });
        _cards.push_back(card);
    }
    int shown = 0;
    for (size_t i = 0; i < _cards.size(); ++i) {
        const Look now = i < entries.size() ? look(entries[i]) : Look();
        _cards[i]->set_shown(now.shown);
        if (!now.shown) continue;
        _cards[i]->show_entry(entries[i], now.chosen, accent, now.tag);
        _cards[i]->set_opacity(now.held ? ShopUiStyle::HELD : 1);
        ++shown;
    }
    const float share = shown < _grid->columns() ? 0 : 1;  // a few cards are as large as many
    for (ShopCard* card : _cards) card->set_grow(share);
}

std::string ShopShelf::beside(const std::string& key, int by, bool around) const {
    std::vector<ShopCard*> shown;
    std::copy_if(_cards.begin(), _cards.end(), std::back_inserter(shown), [](const ShopCard* card) { return card->shown(); });
    const auto now = std::find_if(shown.begin(), shown.end(), [&](const ShopCard* card) { return card->key() == key; });
    // A key that no shown card has leads to the first shown card, whatever `by` is.
    if (now == shown.end()) return shown.empty() ? "" : shown.front()->key();
    const auto count = static_cast<std::ptrdiff_t>(shown.size());
    auto to = now - shown.begin() + by;
    // Adding `count` keeps a step back from the first card in range: with 5 cards, (0 - 1 + 5) % 5
    // = 4, the last one.
    if (around && count) to = (to + count) % count;
    return to < 0 || to >= count ? "" : shown[to]->key();
}

void ShopShelf::reveal(const std::string& key) {
    for (ShopCard* card : _cards)
        if (card->shown() && card->key() == key) bring_into_view(card, UIT::px(8));
}
