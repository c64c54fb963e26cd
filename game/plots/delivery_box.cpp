/*
 * Shows one box with its prompt and keeps track of whether it waits or is being opened. A timer
 * refreshes the prompt from the player's place, and nearest picks among the boxes that at_hand
 * allows. After open, the box stays in `opening` until its owner removes it, or free_again makes
 * it wait once more.
 */
#include "game/plots/delivery_box.h"

#include "engine/render/signs.h"
#include "engine/resources/load.h"
#include "game/common/session_service.h"
#include "game/plots/plot_mailbox.h"
#include "session/deliveries.h"

constexpr float REACH = 4, SEEN_BEYOND_M = 1.2f, ANSWER_LIMIT_S = 5, LOOK_EVERY_S = 0.15f;

DeliveryBox::DeliveryBox(int64_t delivery_id, const Vec3& mailbox, const std::string& model, const Vec3& size)
    : Node3D("DeliveryBox"), _delivery_id(delivery_id), _mailbox(mailbox) {
    join(id("delivery_box"));
    add<ModelInstance>(load<Model>(model), "Visual")->set_scale(size);
    _prompt = add<Label3D>("ui.delivery.open",
                           LabelStyle{.size = 28, .color = {1, 1, 1, 0.92f}, .outline = 8, .outline_color = {0, 0, 0, 0.75f}}, "Prompt");
    _prompt->set_position({0, 1.35f, 0});
    _prompt->set_visible(false);
    every(LOOK_EVERY_S, [this] { refresh_prompt(); });
}

// Whoever stands at the mailbox opens all that lies beside it, the farthest too, before he reads the newspaper.
bool DeliveryBox::at_hand(const Vec3& from) const {
    return waits() && (glm::distance(from, world_position()) <= REACH || glm::distance(from, _mailbox) <= PlotMailbox::REACH_M);
}

DeliveryBox* DeliveryBox::nearest(SceneTree& tree, const Vec3& from) {
    DeliveryBox* best = nullptr;
    float least = INFINITY;
    for (Node* node : tree.group(id("delivery_box"))) {
        auto* box = dynamic_cast<DeliveryBox*>(node);
        // A box out of reach counts as infinitely far and so never wins. At the mailbox the
        // distance is still measured to the box itself.
        const float away = box && box->at_hand(from) ? glm::distance(from, box->world_position()) : INFINITY;
        if (away >= least) continue;
        least = away;
        best = box;
    }
    return best;
}

void DeliveryBox::refresh_prompt() {
    const auto* player = inside() ? tree()->first<Node3D>(id("player")) : nullptr;
    const Vec3 from = player ? player->world_position() : Vec3(0);
    // The prompt shows from 5.2 m, a little before the box can be opened at 4 m; at the mailbox it
    // shows for every waiting box.
    _prompt->set_visible(player && waits() && (at_hand(from) || glm::distance(from, world_position()) <= REACH + SEEN_BEYOND_M));
}

void DeliveryBox::open(int box_index) {
    // State and number are set before the claim goes out, so an answer finds them through
    // is_opening.
    _state = State::opening;
    _index = box_index;
    refresh_prompt();
    game_net(this).deliveries.claim_delivery_box(_delivery_id, box_index);
    after(ANSWER_LIMIT_S, [this, box_index] {
        // Does nothing if the box waits again or is being opened under another number by then.
        if (is_opening(box_index)) free_again();
    });
}

void DeliveryBox::free_again() {
    _state = State::waits;
    refresh_prompt();
}
