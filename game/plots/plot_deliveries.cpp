/*
 * Compares the session's active deliveries with the shows that stand, and adds, updates or frees
 * shows until they agree. This runs on session news and also on a timer, so a show that could not
 * be placed is tried again. remember() notes what is already ready on entering and on sign-in;
 * sync() uses that to tell new arrivals from old ones. The interact offers for boxes and for the
 * mailbox are registered here too.
 */
#include "game/plots/plot_deliveries.h"

#include "game/common/session_service.h"
#include "game/player/world_interact.h"
#include "game/plots/delivery_box.h"
#include "game/plots/delivery_show.h"
#include "game/plots/plot_mailbox.h"
#include "session/deliveries.h"

constexpr float LOOK_EVERY_S = 0.5f;  // a gate may not stand yet

void PlotDeliveries::ready() {
    GameNet* net = game_net_if_any(this);
    if (!net) return;
    net->told_anew.connect(this, [this](bool signed_in) {
        if (signed_in) remember();
    });
    net->deliveries.delivery_changed.connect(this, [this](const Delivery*) { sync(); });
    net->deliveries.delivery_claim_ok.connect(this, [this](const AnswerPatch& news) {
        const auto show = _shows.find(news.value.delivery_id);
        if (show != _shows.end()) show->second->opened(news.value.box_index);
    });
    net->refused.connect(this, [this](const std::string&) {
        // The refusal names no delivery, so all shows are told.
        for (const auto& [delivery, show] : _shows) show->refused();
    });
    every(LOOK_EVERY_S, [this] { sync(); });
    defer([this] {
        WorldInteract* interact = WorldInteract::of(this);
        if (!interact) return;
        interact->offers.add_step(OfferStep::delivery_box, [this] { return offer(); });
        interact->offers.add_step(OfferStep::mailbox, [this]() -> std::optional<Offer> {
            PlotMailbox* mailbox = PlotMailbox::preferred(*tree());
            if (!mailbox) return {};
            // The offer may outlive the mailbox. The weak reference then makes the action answer
            // false instead of touching a freed node.
            return Offer{mailbox->interact_prompt(), [held = Weak<PlotMailbox>(mailbox)] { return held && held->try_interact(); }};
        });
    });
}

// The session speaks on while the world is set aside; it looks again once it is back.
void PlotDeliveries::remember() {
    if (!game_net_if_any(this)) return;
    for (const Delivery& delivery : game_net(this).deliveries.active_deliveries)
        if (delivery.ready()) _waited.insert(delivery.delivery_id);
}

void PlotDeliveries::sync() {
    if (!inside()) return;
    std::set<int64_t> wanted;
    for (const Delivery& delivery : game_net(this).deliveries.active_deliveries) {
        if (!delivery.ready() || delivery.delivery_id <= 0 || delivery.all_claimed()) continue;
        wanted.insert(delivery.delivery_id);
        if (const auto show = _shows.find(delivery.delivery_id); show != _shows.end()) {
            show->second->follow(delivery);
        } else if (const PlotMailbox* mailbox = PlotMailbox::of_slot(*tree(), delivery.slot_id)) {
            // While the slot has no mailbox nothing is stored, and the next sync() tries again.
            // The last argument is true for a delivery that remember() has not noted.
            _shows[delivery.delivery_id] = add<DeliveryShow>(delivery, *mailbox, !_waited.count(delivery.delivery_id));
        }
    }
    // The map holds plain pointers, so the node is freed in the same step in which its entry goes.
    std::erase_if(_shows, [&](const auto& show) {
        if (wanted.count(show.first)) return false;
        show.second->free();
        return true;
    });
}

std::optional<Offer> PlotDeliveries::offer() {
    const auto* player = tree()->first<Node3D>(id("player"));
    DeliveryBox* nearest = player ? DeliveryBox::nearest(*tree(), player->world_position()) : nullptr;
    if (!nearest) return {};
    return Offer{"ui.delivery.open", [box = Weak<DeliveryBox>(nearest)] {
                     // The box knows nothing of its delivery here; its parent node is the show
                     // that can open it.
                     auto* show = box ? dynamic_cast<DeliveryShow*>(box->parent()) : nullptr;
                     return show && show->open(*box);
                 }};
}
