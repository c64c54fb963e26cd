// What the shop's window asks the server for: one purchase, sale or order at a time, and how it went.
#include "game/common/driving.h"
#include "game/common/refusals.h"
#include "game/common/session_service.h"
#include "game/shops/unified_shop_ui.h"
#include "rules/error_texts.h"
#include "rules/item_lines.h"
#include "rules/own_player.h"
#include "rules/placement.h"
#include "rules/vehicle_upgrades.h"
#include "session/deliveries.h"
#include "session/profile.h"
#include "session/vehicles.h"

namespace {

// Seconds that a request may stay unanswered before wait_for() gives it up.
constexpr float ANSWER_S = 5;

// What the server may say to a purchase, a sale or an order. All else is about something else.
constexpr std::string_view REFUSALS[] = {"already owned",
                                         "el pueblo no recompra hoy lo que te vendió",
                                         "máximo 2 estacionamientos por cuenta",
                                         "sin parcela",
                                         "sin pedido",
                                         "sin tu posición (mueve un poco)",
                                         "solo casas, decoración y luces por pedido online",
                                         "solo un almacén por parcela",
                                         "solo un silo por parcela",
                                         "solo una estación eléctrica por parcela",
                                         "vende cereales en el elevador de granos",
                                         "ya tienes 3 pedidos en camino",
                                         "aún no desbloqueada",
                                         "gear_id required",
                                         "insufficient gold",
                                         "invalid gear slot",
                                         "inventario lleno",
                                         "item not owned",
                                         "item/qty inválido",
                                         "no se puede vender aquí",
                                         "no tienes ese item",
                                         "no tienes suficientes",
                                         "not connected",
                                         "plato no disponible (faltan ingredientes)",
                                         "qty required",
                                         "qty too high",
                                         "sin stock en el supermercado",
                                         "solo en el pueblo",
                                         "unknown item",
                                         "unknown vehicle"};

}  // namespace

// Marks the window as busy, shows the status and starts the clock. Callers do this before they
// send, so that the answer finds the wait in place.
void UnifiedShopUI::wait_for(Wait what, Text status) {
    _waits_for = what;
    _status = std::move(status);
    // Each wait has its own number. If the first is answered after 2 seconds and a second begins,
    // the clock of the first still runs out at 5, sees a newer number and leaves the second alone.
    after(ANSWER_S, [this, number = ++_wait_number] {
        if (!waiting() || number != _wait_number) return;
        const Wait what = _waits_for;
        end_wait("ui.shop.no_reply");
        // Set after end_wait(), which clears it. An answer that comes after the time is up can
        // then still be recognised by on_answer().
        _late = what;
        game_net(this).request_sync();  // shows what really happened
    });
    refresh_soon();
}

// Also drops the outfit steps not yet sent. If the second of three is refused, the first stays
// done and the third is never asked for.
void UnifiedShopUI::end_wait(Text status) {
    _waits_for = _late = Wait::nothing;
    _steps.clear();
    _status = std::move(status);
    refresh_soon();
}

void UnifiedShopUI::primary() {
    const ShopEntry* entry = selected();
    GameNet& net = game_net(this);
    // One request at a time: answers are matched by kind alone, so two at once could not be told
    // apart.
    if (waiting()) return;
    if (_shop == "clothing") {
        // The whole outfit is checked before the first step goes out, so that it does not stop
        // halfway for want of gold: at a total of 150 and 140 in hand nothing is sent.
        if (Boutique::total(Boutique::lines(_draft, net.profile)) > net.me.gold) return;
        _steps = Boutique::steps(_draft, net.profile);
        // With no change there is nothing to send; next_step() would take the empty queue for a
        // finished purchase.
        return _steps.empty() ? void() : next_step();
    }
    if (!entry || entry->locked()) return;
    // Where a quantity can be chosen it counts, otherwise the fixed lot of the entry.
    const int64_t count = qty_cap(*entry) > 1 ? _qty : entry->qty;
    if (_shop == "delivery") {
        add_items(_cart, entry->item, _qty);
        _status = {"ui.shop.added", {_qty}};
        return refresh();
    }
    if (entry->kind == ShopEntry::Kind::sell) {
        wait_for(Wait::purchase, "ui.shop.selling_lot");
        return net.profile.town_sell(entry->item, entry->qty);
    }
    // An owned vehicle is taken out rather than bought again, so this stands before the price is
    // checked.
    if (entry->kind == ShopEntry::Kind::vehicle && net.vehicles.owns_vehicle(entry->item)) return take_out(entry->item);
    if (price(*entry) > net.me.gold || has_enough(*entry)) return;
    if (entry->kind == ShopEntry::Kind::vehicle) {
        wait_for(Wait::vehicle, "ui.shop.buying");
        const int color = factory_color();
        // Colour 0 means that none was chosen, and is sent as an empty id.
        return net.vehicles.buy_vehicle(entry->item, color ? Id::of(VehicleUpgradeCatalog::encode_factory(color)) : Id{});
    }
    wait_for(Wait::purchase, "ui.shop.buying");
    net.profile.shop_buy(entry->item, count);
}

bool UnifiedShopUI::has_enough(const ShopEntry& entry) const {
    const GameNet& net = game_net(this);
    // Only plain items can be turned down here, when the player has no use for even one more.
    return entry.kind == ShopEntry::Kind::item && !Placement::has_use_for(net.property(net.my_slot()), net.me.inventory, entry.item, 1);
}

void UnifiedShopUI::secondary() {
    GameNet& net = game_net(this);
    if (waiting()) return;
    if (_shop == "clothing") {
        _draft = Boutique::worn(net.profile);
        _status = "ui.shop.look_restored";
        show_fitting();
        return refresh();
    }
    if (_shop != "delivery" || _cart.empty()) return;
    // The reasons are tried in turn and the first one is shown. A cart that costs more than the
    // gold in hand sends nothing and leaves the status as it was.
    if (net.my_slot() < 0) _status = "ui.shop.need_plot";
    else if (net.deliveries.delivery_slots_left() <= 0) _status = "ui.shop.max_orders";
    else if (cart_total() <= net.me.gold) {
        wait_for(Wait::purchase, "ui.shop.sending");
        return net.deliveries.shop_order(_cart);
    }
    refresh();
}

// The queue runs to its end, whether the window is open or not.
void UnifiedShopUI::next_step() {
    Profile& me = game_net(this).profile;
    // The last answer has come. The draft is taken afresh from the profile, so that it no longer
    // differs from what is worn.
    if (_steps.empty()) {
        end_wait("ui.shop.look_bought");
        _draft = Boutique::worn(me);
        if (is_open() && _shop == "clothing") show_fitting();
        return;
    }
    // A copy, since the erase below would leave a reference to the front dangling. Each step also
    // starts a new wait with its full time.
    const OutfitStep step = _steps.front();
    _steps.erase(_steps.begin());
    wait_for(Wait::outfit, "ui.shop.buying_look");
    switch (step.op) {
    case OutfitStep::Op::unequip: return me.unequip_gear(step.slot);
    case OutfitStep::Op::buy: return me.buy_gear(step.gear);
    case OutfitStep::Op::equip: return me.equip_gear(step.gear);
    case OutfitStep::Op::look: return me.set_appearance(_draft.look);
    }
}

void UnifiedShopUI::on_answer(Id op, const AnswerPatch& news) {
    // Without a running wait, the one that timed out last counts, so a purchase or vehicle
    // confirmed late is still reported.
    const Wait what = waiting() ? _waits_for : _late;
    // Tests the running wait only: after a timeout the queue is gone, and a late outfit answer
    // must not be read as its end.
    if (_waits_for == Wait::outfit && (op == id("outfit_ok") || op == id("appearance_ok"))) return next_step();
    if (what == Wait::vehicle && op == id("vehicle_ok")) {
        // It leaves the shelf of its kind: he follows it to where he can take it out.
        if (const std::string bought = _selected; is_open()) {
            make_tabs();  // his first car brings the garage
            set_tab(id("garage"));
            _selected = bought;
        }
        return end_wait("ui.shop.bought");
    }
    if (what != Wait::purchase) return;
    if (op == id("order_ok")) {
        _cart.clear();
        end_wait({"ui.shop.truck_charged", {news.value.gold_spent}});
    } else if (op == id("shop_ok") || op == id("sell_ok")) {
        end_wait("ui.shop.bought");
    }
}

void UnifiedShopUI::on_refusal(const std::string& text) {
    // Refusals are heard only during a wait and only if listed, so that an error from elsewhere in
    // the game does not end a purchase.
    if (waiting() && is_among(text, REFUSALS)) end_wait(ErrorI18n::text(text));
}

void UnifiedShopUI::take_out(Id vehicle) {
    Driving* garage = driving_of(*tree());
    // Without a garage, or if it declines, the window stays open with a message; it closes only
    // when the vehicle is on its way.
    if (!garage || !garage->take_out(vehicle, _visit)) {
        _status = "ui.shop.no_conn";
        return refresh();
    }
    close();
}
