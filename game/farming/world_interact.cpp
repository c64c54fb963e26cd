/*
 * Turns a press into a deed. The interact key and the touch button both end in
 * try_primary_interact, which lets the list of offers take one, while a left click goes straight
 * to the hands. Each of these ways asks blocked first. The constructor fills the list with steps
 * that read _player, so they can be asked only after enter has set it.
 */
#include "game/farming/world_interact.h"

#include "game/common/interactable.h"
#include "game/common/session_service.h"
#include "game/common/touch_input.h"
#include "game/farming/hand_work.h"
#include "game/player/local_player.h"
#include "game/ui_kit/game_ui_state.h"

#include <algorithm>

WorldInteract::WorldInteract() : Node("WorldInteract"), _hands(add<HandWork>()) {
    run_frames();
    offers.add_step(OfferStep::stand_up, [this]() -> std::optional<Offer> {
        if (!_player->is_sitting()) return {};
        return Offer{{"ui.offer.stand_up", "Levantarse"}, [this] {
                         _player->stand_up();
                         return true;
                     }};
    });
    offers.add_step(OfferStep::fruit, [this] { return _hands->fruit_offer(); });
    offers.add_step(OfferStep::own_plot, [this] { return _hands->plot_offer(); });
    offers.add_step(OfferStep::town, [this] {
        return nearest_interactable({id("delivery_box"), id("shop"), id("wholesale"), id("wardrobe"), id("realtor"), id("dealership"),
                                     id("tutorial"), id("gas_station"), id("mailbox"), id("sawmill"), id("construction"),
                                     id("grain_elevator"), id("supermarket_unload")});
    });
}

WorldInteract* WorldInteract::of(const Node* node) {
    LocalPlayer* player = LocalPlayer::of(node);
    return player ? player->child<WorldInteract>("WorldInteract") : nullptr;
}

void WorldInteract::enter() {
    _player = above<LocalPlayer>();
    _hands->set_player(_player);
    if (auto* input = tree()->service<Input>())
        input->listen(InputStage::late, this, [this](const InputEvent& event) { return key(event); });
}

void WorldInteract::leave_tree() {
    // The listener holds this object, so it has to go when the node leaves the tree.
    if (auto* input = tree()->service<Input>()) input->stop_listening(this);
}

bool WorldInteract::blocked() const {
    return GameUIState::blocks_gameplay(*tree()) ||
        std::any_of(_blocks.begin(), _blocks.end(), [](const auto& blocks) { return blocks(); });
}

bool WorldInteract::try_primary_interact() {
    GameNet* net = game_net_if_any(this);
    if (blocked() || !net) return false;
    // Offline, the press is spent on coming back to the server: no offer is taken and the result
    // is false.
    if (net->is_online()) return offers.take();
    net->connection.come_back();
    return false;
}

void WorldInteract::frame(float) {
    auto* touch = tree()->service<TouchInput>();
    // blocked is asked before consume, so a touch press made during a block is not used up here.
    if (touch && !blocked() && touch->consume(TouchPress::interact)) try_primary_interact();
}

bool WorldInteract::key(const InputEvent& event) {
    if (event.is_press(Key::e)) return try_primary_interact();
    if (event.is_press(MouseButton::left) && !blocked()) return _hands->collect_aimed_animal();
    return false;
}

// Only the nearest is asked: when it refuses, no other of the town is.
std::optional<Offer> WorldInteract::nearest_interactable(std::initializer_list<Id> groups) const {
    Weak<Node> best;
    float nearest = INFINITY;
    for (Id group : groups)
        for (Node* node : tree()->group(group)) {
            const auto* thing = dynamic_cast<Interactable*>(node);
            if (!thing) continue;
            const float distance = glm::distance(_player->position(), thing->interact_position());
            // Each thing has its own reach: one at 2.0 with a reach of 1.5 is passed over even
            // when nothing else is near. At equal distance the first one found stays.
            if (distance > thing->interact_distance() || distance >= nearest) continue;
            nearest = distance;
            best = node;
        }
    if (!best) return {};
    return Offer{{"ui.offer.use", "Usar"}, [best] {
                     // The offer can outlive the thing, so it keeps a weak reference and looks
                     // again at the press; a null fails the cast and the deed returns false.
                     auto* thing = dynamic_cast<Interactable*>(best.get());
                     return thing && thing->try_interact();
                 }};
}
