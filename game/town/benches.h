// Benches: sitting down with the interact key on whatever bench stands near: on one's land, or a place whose settings say
// "seat": "bench". Beside one's own mailbox or door the one is meant that is looked at. `Benches` is a child of the player.
#pragma once

#include "engine/resources/places.h"
#include "game/common/bench_seat.h"

class Benches : public Node {
public:
    Benches() : Node("Benches") {}

private:
    void enter() override;
    BenchSeat* nearest() const;  // with a free place
    bool other_meant(const BenchSeat& seat) const;
    bool _listening = false;
};

void add_benches(PlaceMakers& makers);
