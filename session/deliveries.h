// Online orders on their way to the player's plot.
#pragma once

#include "base/signal.h"
#include "records/messages/news.h"

#include <vector>

class GameNet;

class Deliveries {
public:
    explicit Deliveries(GameNet& net) : _net(net) {}

    static constexpr int MAX_ACTIVE_DELIVERIES = 3;

    std::vector<Delivery> active_deliveries;  // in the order received
    // The one that single views show: the first ready one, else the first. nullptr: none.
    const Delivery* active_delivery() const;
    int delivery_slots_left() const;

    void shop_order(const std::vector<ItemLine>& lines);
    void delivery_poll();
    void claim_delivery_box(int64_t delivery_id, int box_index = 0);

    Signal<const Delivery*> delivery_changed;  // the active one, nullptr for none
    Signal<const Delivery&> delivery_ready;
    Signal<const AnswerPatch&> delivery_claim_ok;

    // --- For the session itself ---
    void start();
    void apply(AnswerPatch& news);
    void clear();  // and tells it

private:
    void on_status(AnswerPatch& news, bool tell_ready);
    GameNet& _net;
};
