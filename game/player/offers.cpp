#include "game/player/offers.h"

#include <algorithm>

void Offers::add_step(OfferStep place, Step step) {
    const auto after = std::find_if(_rows.begin(), _rows.end(), [&](const Row& row) { return row.place > place; });
    _rows.insert(after, {place, std::move(step)});
}

std::optional<Offer> Offers::now() const {
    for (const Row& row : _rows)
        if (auto offer = row.step()) return offer;
    return {};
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
