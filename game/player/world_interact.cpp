/*
 * Turns the interact key, left clicks and the touch button into deeds. The key goes through the
 * chain of `offers`, a left click through the sorted clicks until one takes it, and the touch
 * button may try both. A taken click stays in _held, and frame asks its `again` until that
 * declines or the button is let go. Deeds note their time and place for hand_unread and
 * still_at_work. _player is set in enter, so the offers must not be asked before that.
 */
#include "game/player/world_interact.h"

#include "base/flat.h"
#include "game/common/driving.h"
#include "game/common/interactable.h"
#include "game/common/session_service.h"
#include "game/player/local_player.h"
#include "game/program_services/touch_input.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/game_ui_state.h"
#include "rules/map.h"
#include "session/connection.h"

#include <algorithm>

constexpr float READS_S = 2.5f, GONE_ON_M = 1;

WorldInteract::WorldInteract() : Node("WorldInteract") {
    run_frames();
    offers.add_step(OfferStep::stand_up, [this]() -> std::optional<Offer> {
        if (!_player->is_sitting()) return {};
        return Offer{{"ui.offer.stand_up"}, [this] {
                         _player->stand_up();
                         return true;
                     }};
    });
    // At the wheel the chain ends here: nobody sows from his seat.
    offers.add_step(OfferStep::driving, [this]() -> std::optional<Offer> {
        // On foot this step answers nothing. At the wheel it gives an Offer even with nothing
        // near, since ends_chain needs one to travel in.
        if (!driven_vehicle(*tree())) return {};
        Offer offer = nearest_interactable(true).value_or(Offer{});
        offer.ends_chain = true;
        return offer;
    });
    offers.add_step(OfferStep::town, [this] { return nearest_interactable(false); });
    offers.add_step(OfferStep::water, [this]() -> std::optional<Offer> {
        const auto* touch = tree()->service<TouchInput>();
        if (!_player->is_swimming() || (touch && touch->ui_active)) return {};  // thumbs stay above the water
        return Offer{.prompt = "ui.offer.dive", .deed = [] { return false; }, .only_tells = true};
    });
}

WorldInteract* WorldInteract::of(const Node* node) {
    LocalPlayer* player = LocalPlayer::of(node);
    return player ? player->child<WorldInteract>("WorldInteract") : nullptr;
}

void WorldInteract::enter() {
    _player = above<LocalPlayer>();
    auto* input = tree()->service<Input>();
    if (!input) return;
    input->listen(InputStage::late, this, [this](const InputEvent& event) { return key(event); });
    // A release counts wherever it happens, also over a window.
    input->listen(InputStage::early, this, [this](const InputEvent& event) {
        if (!event.is_release(MouseButton::left)) return false;
        // While the touch button holds the click, a release of the mouse button must not end it;
        // frame does that once interact_held is false.
        if (!_by_hand) _held = nullptr;
        _pointed = false;
        return false;
    });
}

void WorldInteract::leave_tree() {
    _held = nullptr;
    _pointed = _by_hand = false;
    if (auto* input = tree()->service<Input>()) input->stop_listening(this);
}

// Goes in before the first click with a greater place, so equal places keep the order in which
// they were added: with 10, 20 and 40 there, another 20 lands before the 40. Each Click has its
// own allocation, so _held stays valid when the vector grows.
void WorldInteract::add_click(ClickStep place, Callback<bool()> click, Callback<bool()> again) {
    const auto after = std::find_if(_clicks.begin(), _clicks.end(), [&](const auto& c) { return c->place > place; });
    _clicks.insert(after, std::make_unique<Click>(Click{place, std::move(click), std::move(again)}));
}

bool WorldInteract::blocked() const {
    return GameUIState::blocks_gameplay(*tree()) || GameUIState::keys_held(*tree()) || (_player && _player->is_flying());
}

bool WorldInteract::try_primary_interact() {
    GameNet* net = game_net_if_any(this);
    if (blocked() || !net) return false;
    // Offline, the press only calls come_back; it counts as not done, and no offer is taken.
    if (net->is_online()) return offers.take();
    net->connection.come_back();
    return false;
}

// A guest who wants to help learns why nothing happens.
void WorldInteract::tell_whose_land() {
    const GameNet* net = game_net_if_any(this);
    const int slot = MC::slot_at_world(_player->position());
    if (slot < 0 || blocked() || driven_vehicle(*tree()) || !net || !net->is_online() || net->is_my_slot(slot)) return;
    toast(this, ToastKind::info, "ui.toast.hint.not_your_plot");
}

void WorldInteract::frame(float delta_s) {
    const bool free = !blocked();
    // A holding hand keeps the time at its full 2.5 s, so the countdown begins when it lets go.
    _unread_s = _by_hand ? READS_S : std::max(0.0f, _unread_s - delta_s);
    auto* touch = tree()->service<TouchInput>();
    if (touch && free && touch->consume(TouchPress::interact)) press_hand();
    if (_by_hand && !touch->interact_held) {
        _by_hand = false;
        _held = nullptr;
    }
    // A click without `again` is dropped in the first free frame. While blocked nothing is asked
    // and _held stays, so the work can go on afterwards if the button is still down.
    if (_held && free && !(_held->again && _held->again())) _held = nullptr;
}

// The hand also strikes with the tool in it, when there is nothing else to do. Below it stands what it does, also where others
// have a key of its own for that.
void WorldInteract::press_hand() {
    // Read before the deed, which may change what is offered.
    const auto told = offers.now();
    // An offer with by_hand lets the clicks go first; otherwise the offer goes first and the
    // clicks are the fallback. Where strike is not reached, _by_hand keeps what go_on may have set
    // during the deed.
    const bool done = told && told->by_hand ? (_by_hand = strike()) || told->by_hand() : try_primary_interact() || (_by_hand = strike());
    if (!done) tell_whose_land();
    else if (hand_unread() || (told && !told->prompt.empty() && !told->by_hand)) remember_deed();
}

void WorldInteract::remember_deed() {
    _unread_s = READS_S;
    _worked_at = _player->position();
}

// _worked_at starts at infinity, so before the first deed the distance test fails.
bool WorldInteract::still_at_work() const { return hand_unread() || flat_distance(_player->position(), _worked_at) < GONE_ON_M; }

bool WorldInteract::key(const InputEvent& event) {
    if (event.is_press(Key::e)) {
        const auto told = offers.now();
        const bool done = try_primary_interact();
        if (!done) tell_whose_land();
        else if (hand_unread() || (told && !told->prompt.empty())) remember_deed();
        return done;
    }
    if (!event.is_press(MouseButton::left) || blocked()) return false;
    _pointed = true;
    return strike();
}

Vec2 WorldInteract::aim_point() const {
    const auto* input = tree()->service<Input>();
    const auto* touch = tree()->service<TouchInput>();
    if (!input) return {};
    // The middle is only for the touch button: (640, 360) in a window of 1280 by 720. A press into
    // the world has set _pointed and uses its own place.
    return touch && touch->ui_active && !_pointed ? input->window_size() / 2.0f : input->pointer();
}

bool WorldInteract::points() const {
    const auto* input = tree()->service<Input>();
    return _pointed && input && !input->mouse_captured();
}

// Takes over the holding without calling `click`. Unless the touch button is held and a click
// stands at that place, nothing changes.
void WorldInteract::go_on(ClickStep place) {
    const auto* touch = tree()->service<TouchInput>();
    const auto click = std::find_if(_clicks.begin(), _clicks.end(), [&](const auto& c) { return c->place == place; });
    if (!touch || !touch->interact_held || click == _clicks.end()) return;
    _held = click->get();
    _by_hand = true;
}

bool WorldInteract::strike() {
    for (const auto& click : _clicks)
        if (click->click()) {
            if (click->place != ClickStep::land) remember_deed();
            _held = click.get();
            return true;
        }
    return false;
}

// Only the nearest is asked: when it refuses, no other of the town is.
std::optional<Offer> WorldInteract::nearest_interactable(bool driving) const {
    const Node3D* vehicle = driving ? driven_vehicle(*tree()) : nullptr;
    const Vec3 here = vehicle ? vehicle->world_position() : _player->position();
    Weak<Node> best;
    float nearest = INFINITY;
    for (Node* node : tree()->group(id("interactable"))) {
        const auto* thing = dynamic_cast<Interactable*>(node);
        if (!thing || thing->used_by() == (driving ? UsedBy::feet : UsedBy::wheels)) continue;
        const float distance = glm::distance(here, thing->interact_position());
        if (distance > thing->interact_distance() || distance >= nearest) continue;
        nearest = distance;
        best = node;
    }
    if (!best) return {};
    // The offer may be taken after the thing has gone: the weak reference is then null, the cast
    // gives nullptr, and the deed answers false.
    return Offer{dynamic_cast<Interactable*>(best.get())->interact_prompt(), [best] {
                     auto* thing = dynamic_cast<Interactable*>(best.get());
                     return thing && thing->try_interact();
                 }};
}
