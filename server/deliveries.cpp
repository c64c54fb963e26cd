/*
 * Sells goods by order and hands them out in boxes at the buyer's plot. `order` checks and
 * charges, then puts a Delivery with its time of arrival into the account. `unload` marks it ready
 * once that time has come; the regular sweep, a poll and the opening of a box all call it, so
 * whichever is first does the marking. `open_box` gives out one share at a time and removes the
 * delivery with the last one.
 */
#include "server/deliveries.h"

#include "rules/item_lines.h"
#include "rules/map.h"
#include "rules/shop_prices.h"
#include "server/bag.h"
#include "server/checks.h"
#include "server/profile.h"

#include <algorithm>

namespace {

// An order that has come but is not fully unpacked still counts as under way, since it leaves the
// list with its last box.
constexpr size_t MOST_UNDER_WAY = 3, MOST_LINES = 1000;
// Together with MOST_LINES this bounds an order at 1000 * 10000 = 10 million things, so the sums
// over quantities stay far inside 64 bits.
constexpr int64_t MOST_OF_ONE = 10000, ON_THE_WAY_S = 180;
constexpr int MOST_BOXES = 3;
constexpr float MAILBOX_REACH_M = 12;  // the boxes stand before the gate

int64_t count_things(const Delivery& delivery) {
    int64_t things = 0;
    for (const ItemLine& line : delivery.order_items) things += line.qty;
    return things;
}

// One delivery told by the members that an answer has for it.
void add_delivery(const Town& town, const Delivery& delivery, AnswerPatch& news) {
    news.set(&Answer::server_time, town.now());
    news.set(&Answer::delivery_id, delivery.delivery_id);
    news.set(&Answer::slot_id, delivery.slot_id);
    news.set(&Answer::delivery_status, delivery.status);
    news.set(&Answer::deliver_at, delivery.deliver_at);
    news.set(&Answer::order_items, delivery.order_items);
    news.set(&Answer::box_count, delivery.box_count);
    news.set(&Answer::boxes_claimed, delivery.boxes_claimed);
    news.set(&Answer::ship_gold, delivery.ship_gold);
    news.set(&Answer::gold_spent, delivery.gold_spent);
}

// Two lines of one thing count as one.
Refused read_lines(const Account& me, const std::vector<ItemLine>& asked, std::vector<ItemLine>& lines) {
    if (asked.empty() || asked.size() > MOST_LINES) return "sin pedido";
    for (const ItemLine& line : asked) {
        if (line.qty <= 0) return "qty required";
        if (!ShopPrices::is_delivered(line.item_id)) return "solo casas, decoración y luces por pedido online";
        if (me.level < ShopPrices::unlock_level(line.item_id)) return "aún no desbloqueada";
        // Compares with what is left rather than adding, so a huge quantity cannot overflow. With
        // 9990 already in `lines`, 10 more pass and 11 are refused.
        if (line.qty > MOST_OF_ONE - item_qty(lines, line.item_id)) return "qty too high";
        add_items(lines, line.item_id, line.qty);
    }
    return "";
}

// Nothing of the account or the town changes until all checks have passed; a refused order leaves
// only a local Delivery behind.
Refused order(Town& town, Visitor& visitor, const ShopOrder& asked) {
    Account& me = *visitor.account;
    const Plot* plot = town.own_plot(me);
    if (!plot) return "sin parcela";
    if (me.deliveries.size() >= MOST_UNDER_WAY) return "ya tienes 3 pedidos en camino";
    Delivery delivery{.slot_id = plot->record.slot_id, .status = id("pending"), .deliver_at = town.now_s() + ON_THE_WAY_S};
    if (Refused no = read_lines(me, asked.order_items, delivery.order_items)) return no;
    // One thing comes in 1 box, two in 2, fifty in 3. It cannot be zero, as read_lines refuses
    // empty orders and quantities below 1; packed divides by it.
    delivery.box_count = static_cast<int32_t>(std::min<int64_t>(MOST_BOXES, count_things(delivery)));
    int64_t goods = 0;
    for (const ItemLine& line : delivery.order_items) {
        const int64_t price = ShopPrices::unit_price(line.item_id, {});
        goods += price * line.qty;
        // Shipping is paid per piece: if one piece cost 100 and its shipping 10, three would come
        // to 300 + 30 = 330.
        delivery.ship_gold += ShopPrices::ship_unit_cost(price) * line.qty;
    }
    delivery.gold_spent = goods + delivery.ship_gold;
    if (Refused no = can_pay(me, delivery.gold_spent)) return no;
    me.gold -= delivery.gold_spent;
    // One counter for the whole town, raised before use, so ids start above zero and do not
    // repeat. That is why keep_town must follow, and how open_box knows an id that was once given
    // out.
    delivery.delivery_id = ++town.record.last_delivery_id;
    me.deliveries.push_back(delivery);
    town.keep_town();
    town.keep(me);
    AnswerPatch news = purse(me);
    add_delivery(town, delivery, news);
    visitor.say(Say::order_ok, news);
    return "";
}

bool has_come(const Town& town, const Delivery& delivery) { return delivery.deliver_at <= town.now_s(); }

// Marks what has come since, and says whether there was any.
bool unload(Town& town, Account& who) {
    bool any = false;
    for (Delivery& delivery : who.deliveries) {
        // What is ready already is passed over, so calling this again neither saves nor reports
        // anything twice.
        if (delivery.ready() || !has_come(town, delivery)) continue;
        delivery.status = id("ready");
        any = true;
    }
    if (any) town.keep(who);
    return any;
}

void tell(Town& town, Visitor& visitor, const Op<Answer>& op) {
    AnswerPatch news;
    news.set(&Answer::server_time, town.now());
    news.set(&Answer::deliveries, visitor.account->deliveries);
    visitor.say(op, news);
}

Refused poll(Town& town, Visitor& visitor, const Nothing&) {
    if (visitor.account->deliveries.empty()) visitor.say(Say::delivery_none, Nothing{});
    else tell(town, visitor, unload(town, *visitor.account) ? Say::delivery_ready : Say::delivery_status);
    return "";
}

// How many of an order's things are in the first boxes. The first of them is never empty.
int64_t packed(const Delivery& delivery, int boxes) {
    const int64_t things = count_things(delivery);
    // Rounds up, so the earlier boxes are the fuller ones. For 7 things in 3 boxes it gives 0, 3,
    // 5 and 7, which makes boxes of 3, 2 and 2.
    return (things * boxes + delivery.box_count - 1) / delivery.box_count;
}

// Clients count opened boxes and do not say which, so each one that is opened holds the next share.
Refused open_box(Town& town, Visitor& visitor, const ClaimBox& asked) {
    Account& me = *visitor.account;
    // Lets a box be opened as soon as the time has come, without waiting for the next sweep.
    unload(town, me);
    const auto found = std::find_if(me.deliveries.begin(), me.deliveries.end(),
                                    [&](const Delivery& delivery) { return delivery.delivery_id == asked.delivery_id; });
    if (found == me.deliveries.end())
        return asked.delivery_id > 0 && asked.delivery_id <= town.record.last_delivery_id ? "pedido ya reclamado" : "sin pedido";
    Delivery& delivery = *found;
    if (!delivery.ready()) return "el envío aún no llegó";
    if (MC::slot_at_world(visitor.figure.position(), MAILBOX_REACH_M) != delivery.slot_id) return "solo dentro de tu parcela";

    int64_t from = packed(delivery, delivery.boxes_claimed), until = packed(delivery, delivery.boxes_claimed + 1);
    for (const ItemLine& line : delivery.order_items) {
        // The order is seen as one long row of things, of which this box holds `from` to `until`.
        // With lines of 4 and 3, the second box runs from 3 to 5: the first line gives 4 - 3 = 1,
        // then the window shifts by 4 to -1 and 1, and the second line gives 1.
        const int64_t taken = std::clamp<int64_t>(until, 0, line.qty) - std::clamp<int64_t>(from, 0, line.qty);
        give(me, line.item_id, taken);
        from -= line.qty;
        until -= line.qty;
    }
    ++delivery.boxes_claimed;
    const bool empty = packed(delivery, delivery.boxes_claimed) == packed(delivery, delivery.box_count);
    if (empty) {
        delivery.boxes_claimed = delivery.box_count;
        delivery.status = id("done");
    }
    town.keep(me);
    AnswerPatch news = purse(me);
    add_delivery(town, delivery, news);
    news.set(&Answer::box_index, asked.box_index);
    visitor.say(Say::delivery_claim_ok, news);
    // Done last, because `delivery` refers into this list and the answer above still reads it.
    if (empty) me.deliveries.erase(found);
    return "";
}

}  // namespace

// Looks only at those who are here; for others, the marking waits until they poll or open a box.
void arrive_deliveries(Town& town) {
    for (const auto& visitor : town.visitors)
        if (visitor->line && visitor->account && unload(town, *visitor->account)) tell(town, *visitor, Say::delivery_ready);
}

void add_deliveries(Requests& requests) {
    requests.on(Ask::shop_order, &order);
    requests.on(Ask::delivery_poll, &poll);
    requests.on(Ask::claim_delivery_box, &open_box);
}
