#include "game/player/offers.h"

#include <algorithm>

void Offers::add_step(OfferStep place, Step step) {
    const auto after = std::find_if(_rows.begin(), _rows.end(), [&](const Row& row) { return row.place > place; });
    _rows.insert(after, {place, std::move(step)});
}

std::optional<Offer> Offers::now() const {
    std::optional<Offer> first;
    for (const Row& row : _rows) {
        auto offer = row.step();
        if (!offer || (first && !offer->only_tells)) continue;
        // What the key would do without a word leaves room for what is only told.
        if (!first || !offer->prompt.empty()) first = std::move(offer);
        if (!first->prompt.empty() || first->ends_chain) break;
    }
    return first;
}

bool Offers::take() const {
    for (const Row& row : _rows) {
        const auto offer = row.step();
        if (!offer) continue;
        if (offer->deed && offer->deed()) return true;
        if (offer->ends_chain) return false;
    }
    return false;
}
