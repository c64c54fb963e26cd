// PlotDeliveries: keeps one DeliveryShow in the world for each of the player's orders that has arrived, and lets the
// interact key open its boxes. Orders that waited already when the player came need no truck any more.
#pragma once

#include "engine/scene/node3d.h"
#include "game/player/offers.h"

#include <map>
#include <set>

class DeliveryShow;

class PlotDeliveries : public Node3D {
public:
    PlotDeliveries() : Node3D("PlotDeliveryController") {}

private:
    void enter() override { remember(); }
    void ready() override;
    void remember();  // what waits here already
    void sync();
    std::optional<Offer> offer();

    std::map<int64_t, DeliveryShow*> _shows;
    std::set<int64_t> _waited;
};
