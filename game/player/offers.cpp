#include "game/player/offers.h"

#include <algorithm>

void Offers::add_step(OfferStep place, Step step) {
    const auto after = std::find_if(_rows.begin(), _rows.end(), [&](const Row& row) { return row.place > place; });
    _rows.insert(after, {place, std::move(step)});
}

// One without a word has nothing to do here: it only answers when nobody else does.
static bool gives_way(const Offer& offer) { return (offer.prompt.empty() || offer.gives_way) && !offer.ends_chain; }

std::optional<Offer> Offers::now() const {
    std::optional<Offer> silent;
    for (const Row& row : _rows) {
        auto offer = row.step();
        if (!offer) continue;
        if (!gives_way(*offer)) return offer;
        if (!silent) silent = std::move(offer);
    }
    return silent;
}

std::optional<Offer> Offers::by_own_key() const {
    for (const Row& row : _rows)
        if (auto offer = row.step(); offer && offer->only_tells && offer->prompt.str().starts_with('[')) return offer;
    return {};
}

bool Offers::take() const {
    std::optional<Offer> silent;
    for (const Row& row : _rows) {
        auto offer = row.step();
        if (!offer) continue;
        if (gives_way(*offer)) {
            if (!silent) silent = std::move(offer);
            continue;
        }
        if (offer->deed && offer->deed()) return true;
        if (offer->ends_chain) return false;
    }
    return silent && silent->deed && silent->deed();
}
