/*
 * Keeps the list of open orders in step with the server and tells the game when it changes.
 * Handlers registered by `start` pass answers about deliveries through `apply`, and signals follow
 * only afterwards, so that listeners find the new state. Requests merely go out; the list waits
 * for the answer.
 */
#include "session/deliveries.h"

#include "records/messages/requests.h"
#include "session/game_net.h"
#include "session/line.h"
#include "session/notices.h"
#include "session/profile.h"
#include "session/world.h"

#include <algorithm>

namespace {

constexpr size_t MOST_KEPT = 100;  // the server allows three; what it says is not trusted without end

// Folds two status words into one: `delivery_status` wins when present, and a delivery with
// neither counts as pending.
Delivery settled(Delivery delivery) {
    if (delivery.delivery_status) delivery.status = delivery.delivery_status;
    if (!delivery.status) delivery.status = id("pending");
    delivery.delivery_status = {};
    return delivery;
}

}  // namespace

void Deliveries::start() {
    Line& line = _net.line;
    line.on(Say::order_ok, [this](AnswerPatch& news) {
        _net.world.sync_clock(news.value.server_time);
        _net.apply_action_result(Say::order_ok, news);
        apply(news);
        // Counted after `apply`, so an order brought by this answer is included: one ready and two
        // not ready give 2.
        const auto comes = [](const Delivery& delivery) { return !delivery.ready(); };
        _net.notices.for_order(news.value.gold_spent, news.value.ship_gold,
                               static_cast<int>(std::count_if(active_deliveries.begin(), active_deliveries.end(), comes)));
        _net.action_ok(Say::order_ok, news);
        delivery_changed(active_delivery());
    });
    line.on(Say::delivery_ready, [this](AnswerPatch& news) { on_status(news, true); });
    line.on(Say::delivery_status, [this](AnswerPatch& news) { on_status(news, false); });
    line.on(Say::delivery_none, [this](const Patch<Nothing>&) { clear(); });
    line.on(Say::delivery_claim_ok, [this](AnswerPatch& news) {
        // Must come before the result is applied, which changes balance and inventory; the notice
        // is given the earlier state.
        const Notices::Before before{_net.profile.gold, _net.profile.inventory};
        _net.apply_action_result(Say::delivery_claim_ok, news);
        apply(news);
        _net.notices.for_box(before);
        _net.action_ok(Say::delivery_claim_ok, news);
        delivery_claim_ok(news);
        delivery_changed(active_delivery());
    });
}

// The pointer leads into the vector, so it must not be kept past the next change of the list.
const Delivery* Deliveries::active_delivery() const {
    for (const Delivery& delivery : active_deliveries)
        if (delivery.ready()) return &delivery;
    return active_deliveries.empty() ? nullptr : &active_deliveries.front();
}

// The list can hold more than the maximum, since `apply` does not enforce it: five held give 0,
// not -2.
int Deliveries::delivery_slots_left() const { return std::max(0, MAX_ACTIVE_DELIVERIES - static_cast<int>(active_deliveries.size())); }

// A list in the answer replaces everything held, and an empty one therefore clears it. Without a
// list, the answer's own fields describe at most one delivery, which is matched by id.
void Deliveries::apply(AnswerPatch& news) {
    Answer& said = news.value;
    if (news.has(&Answer::deliveries)) {
        active_deliveries.clear();
        for (Delivery& told : said.deliveries) {
            // Entries are moved out of the answer, so later users of `news` should read
            // `active_deliveries` instead.
            Delivery delivery = settled(std::move(told));
            if (delivery.delivery_id <= 0 || delivery.status == id("done") || delivery.all_claimed()) continue;
            active_deliveries.push_back(std::move(delivery));
        }
        return;
    }
    // Profiles and other answers pass through here too, often without a delivery; no positive id
    // means nothing to do.
    if (said.delivery_id <= 0) return;
    const Delivery delivery = settled({said.delivery_id, said.slot_id, said.status, said.delivery_status, said.deliver_at, said.order_items,
                                       said.box_count, said.boxes_claimed, said.ship_gold, said.gold_spent});
    // A known delivery is replaced where it stands, which keeps the order: with 4, 7, 9 held, news
    // of 7 leaves it second.
    const auto held = std::find_if(active_deliveries.begin(), active_deliveries.end(),
                                   [&](const Delivery& d) { return d.delivery_id == delivery.delivery_id; });
    // Only this one word ends a single delivery; a plain "status" is kept as it came.
    if (said.delivery_status == id("done") || delivery.all_claimed()) {
        if (held != active_deliveries.end()) active_deliveries.erase(held);
    } else if (held != active_deliveries.end()) {
        *held = delivery;
    } else if (active_deliveries.size() < MOST_KEPT) {
        active_deliveries.push_back(delivery);
    }
}

void Deliveries::on_status(AnswerPatch& news, bool tell_ready) {
    // Collected before the update, so that afterwards only new arrivals stand out: if 4 was ready
    // and now 4 and 7 are, only 7 is told.
    std::vector<int64_t> ready_before;
    for (const Delivery& delivery : active_deliveries)
        if (delivery.ready()) ready_before.push_back(delivery.delivery_id);
    _net.world.sync_clock(news.value.server_time);
    apply(news);
    if (tell_ready) {
        // Copies, because a listener to `delivery_ready` may cause the list to change while the
        // loop runs.
        std::vector<Delivery> arrived;
        for (const Delivery& delivery : active_deliveries) {
            const bool known = std::find(ready_before.begin(), ready_before.end(), delivery.delivery_id) != ready_before.end();
            if (delivery.ready() && !known) arrived.push_back(delivery);
        }
        const Delivery* active = active_delivery();
        // If the message makes nothing newly ready, the active delivery is told again, provided it
        // is ready.
        if (arrived.empty() && active && active->ready()) arrived.push_back(*active);
        for (const Delivery& delivery : arrived) delivery_ready(delivery);
    }
    delivery_changed(active_delivery());
}

void Deliveries::clear() {
    active_deliveries.clear();
    delivery_changed(nullptr);
}

void Deliveries::shop_order(const std::vector<ItemLine>& lines) { _net.line.send(Ask::shop_order, {lines}); }
void Deliveries::delivery_poll() { _net.line.send(Ask::delivery_poll); }
void Deliveries::claim_delivery_box(int64_t delivery_id, int box_index) {
    _net.line.send(Ask::claim_delivery_box, {delivery_id, box_index});
}
