/*
 * Asks the registered steps in order of their place and picks or carries out the best offer. Each
 * query calls the steps anew, so a step must only describe its deed and never do it while being
 * asked.
 */
#include "game/player/offers.h"

#include <algorithm>

void Offers::add_step(OfferStep place, Step step) {
    // Inserts before the first greater place, so steps with equal places stay in the order they
    // were added.
    const auto after = std::find_if(_rows.begin(), _rows.end(), [&](const Row& row) { return row.place > place; });
    _rows.insert(after, {place, std::move(step)});
}

// One without a word has nothing to do here: it only answers when nobody else does.
static int wait_of(const Offer& offer) { return offer.prompt.empty() || offer.gives_way ? 2 : offer.only_tells ? 1 : 0; }

bool BestOffer::add(std::optional<Offer> next) {
    const bool last = next && next->ends_chain;
    // Strictly less, so the earlier of two equals stays: waits of 2, 1, 1, 0 leave the first 1
    // until the 0 replaces it and ends the search.
    if (next && (!_best || wait_of(*next) < wait_of(*_best))) _best = std::move(next);
    return last || (_best && wait_of(*_best) == 0);
}

std::optional<Offer> Offers::now() const {
    BestOffer best;
    for (const Row& row : _rows)
        if (best.add(row.step())) break;
    return best.take();
}

std::optional<Offer> Offers::by_interact_key() const {
    BestOffer best;
    for (const Row& row : _rows) {
        auto offer = row.step();
        const bool last = offer && offer->ends_chain;
        // Offers left out here can still end the chain.
        if (offer && !offer->only_tells && !offer->prompt.empty()) best.add(std::move(offer));
        if (last) break;
    }
    return best.take();
}

std::optional<Offer> Offers::by_own_key(const Text& told) const {
    for (const Row& row : _rows) {
        auto offer = row.step();
        if (offer && offer->only_tells && offer->prompt.str().starts_with('[') && !(offer->prompt == told)) return offer;
        if (offer && offer->ends_chain) break;
    }
    return {};
}

bool Offers::take() const {
    std::vector<Offer> later;
    for (const Row& row : _rows) {
        auto offer = row.step();
        if (!offer) continue;
        const bool last = offer->ends_chain;
        // What can wait is kept until every ready deed met has refused; ends_chain stops the
        // asking, but not these.
        if (wait_of(*offer) > 0) later.push_back(std::move(*offer));
        else if (offer->deed && offer->deed()) return true;
        if (last) break;
    }
    std::stable_sort(later.begin(), later.end(), [](const Offer& a, const Offer& b) { return wait_of(a) < wait_of(b); });
    // Stops at the first deed that succeeds; a missing deed counts as a refusal.
    return std::any_of(later.begin(), later.end(), [](const Offer& offer) { return offer.deed && offer.deed(); });
}
