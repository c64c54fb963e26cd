// StationKeys: what the interact key does at the buildings of one's own plot that have a window. It does what one came
// for: a finished cheese is fetched, and only a cold pot opens its window. Mending and storing stay with the hands
// (game/farming/hand_work.h).
#pragma once

#include "engine/scene/node.h"
#include "game/player/offers.h"
#include "records/plot.h"

class StationKeys : public Node {
public:
    StationKeys() : Node("StationKeys") {}

private:
    void ready() override;
    std::optional<Offer> offer();
    std::optional<Offer> inside_offer() const;
    std::optional<Offer> craft_offer(int slot, const Vec3& at);
    Offer craft_offer(int slot, const Building& station);
    Offer store_offer(int slot, bool silo, bool is_full);
};
