/*
 * Sums up the active deliveries in two lines of text and decides when to ask the server about
 * them. update sorts them into on the road, being unloaded and waiting in boxes, shows the most
 * pressing of these, and then hands over to ask_for_news. Both share _poll_left, which update may
 * shorten and ask_for_news counts down and sets anew.
 */
#include "game/hud/delivery_banner.h"

#include "game/common/unloading_order.h"
#include "game/hud/hud_looks.h"
#include "session/deliveries.h"
#include "session/game_net.h"

#include <algorithm>

namespace {

constexpr int64_t LONGEST_SHOWN_S = 600, SHOWN_INSTEAD_S = 180;  // a far arrival is no countdown worth watching
constexpr float READY_POLL_S = 4, PENDING_POLL_S = 5, DUE_POLL_S = 0.5f;
constexpr int64_t ASK_BEFORE_S = 2;

bool pending(const Delivery& delivery) { return delivery.status == id("pending"); }

}  // namespace

DeliveryBanner::DeliveryBanner() : Panel("DeliveryBanner") {
    set_pointer_mode(PointerMode::ignore);
    join(id("hud_deliveries"));
    StyleBox box = UIT::hud_farm_panel(12);
    box.margin = {UIT::hud_px(12), UIT::hud_px(7)};
    set_box(box);
    auto* lines = add<ColumnBox>(UIT::hud_px(2));
    _main = hud::add_text(*lines, 13, {1, 0.86f, 0.42f});
    _sub = hud::add_text(*lines, 10, {0.88f, 0.92f, 0.82f, 0.95f});
    for (Label* line : {_main, _sub}) line->set_text_align(TextAlign::center);
    set_shown(false);
}

void DeliveryBanner::show(const Text& main, const Text& sub) {
    set_shown(true);
    _main->set_text(main);
    _sub->set_text(sub);
}

void DeliveryBanner::update(GameNet& net, float delta_s) {
    const auto& deliveries = net.deliveries.active_deliveries;
    // Leaving here also skips ask_for_news, so the poll timer stands still while offline or
    // without deliveries.
    if (deliveries.empty() || !net.is_online()) return set_shown(false);

    const auto now = static_cast<int64_t>(net.server_time());
    int on_the_road = 0, at_the_gate = 0, waiting = 0, boxes = 0;
    int64_t soonest = INT64_MAX;
    for (const Delivery& delivery : deliveries) {
        if (pending(delivery)) {
            ++on_the_road;
            const int64_t left = std::max<int64_t>(0, delivery.deliver_at - now);
            // An overdue delivery counts as 0 rather than negative. 600 s left stays 600, but 900
            // is entered as 180.
            soonest = std::min(soonest, left > LONGEST_SHOWN_S ? SHOWN_INSTEAD_S : left);
        } else if (const int left = delivery.box_count - delivery.boxes_claimed; delivery.ready() && left > 0) {
            // Boxes of an order that is just being unloaded are not yet offered for collection, so
            // they stay out of the sum.
            if (UnloadingOrder::is(*tree(), delivery.delivery_id)) {
                ++at_the_gate;
                continue;
            }
            ++waiting;
            boxes += left;
        }
    }
    const int orders = on_the_road + at_the_gate + waiting;
    const Text to_collect{"ui.session.boxes", {boxes}};
    const Text under_way = orders > 1 ? Text("ui.session.orders_parallel", {orders}) : Text("ui.session.truck_en_route");
    const Text more = waiting > 0 ? Text::pattern("%s · %s", {under_way, to_collect}) : under_way;
    if (at_the_gate > 0) show("ui.session.truck_unloads", waiting > 0 ? to_collect : Text("ui.session.truck_leaves_boxes"));
    else if (on_the_road > 0) show({"ui.session.truck_timer", {soonest / 60, soonest % 60}}, more);
    else if (waiting > 0) show(to_collect, waiting > 1 ? Text("ui.session.deliveries_open", {waiting}) : Text("ui.session.mailbox_open"));
    else set_shown(false);
    // ask_for_news sets the timer back to seconds after each round; this cap, applied again in the
    // next frame, keeps the rounds half a second apart while something is due. Without pending
    // deliveries soonest is INT64_MAX and nothing is shortened.
    if (soonest == 0) _poll_left = std::min(_poll_left, DUE_POLL_S);
    ask_for_news(net, delta_s);
}

void DeliveryBanner::ask_for_news(GameNet& net, float delta_s) {
    bool any_pending = false, any_ready = false;
    int64_t arrival = 0;
    for (const Delivery& delivery : net.deliveries.active_deliveries) {
        any_ready |= delivery.ready();
        if (!pending(delivery)) continue;
        any_pending = true;
        // Zero stands for no known arrival, so deliveries without a time must not win as the
        // earliest.
        if (delivery.deliver_at > 0 && (arrival == 0 || delivery.deliver_at < arrival)) arrival = delivery.deliver_at;
    }
    if (!any_pending && !any_ready) return;
    _poll_left -= delta_s;
    if (_poll_left > 0) return;
    _poll_left = any_ready ? READY_POLL_S : PENDING_POLL_S;
    // The timer is already set anew, so a far arrival is looked at again after 5 s and not in each
    // frame. With 100 s to go nothing is sent, with 2 s it is; an unknown arrival or a ready
    // delivery does not hold the request back.
    if (!any_ready && arrival > 0 && arrival - static_cast<int64_t>(net.server_time()) > ASK_BEFORE_S) return;
    net.deliveries.delivery_poll();
}
