/*
 * Works out, from nodes listed in scene tree groups, whether the game's keys should rest and which
 * pointer mode fits. A group only names candidates: each node is cast to its interface and asked
 * for its present state, so membership alone decides nothing. Only restore_mouse_mode changes
 * something, handing the computed mode to Input if that service exists.
 */
#include "game/ui_kit/game_ui_state.h"

#include "engine/gui/gui_layer.h"
#include "game/common/blocks_gameplay.h"
#include "game/common/holds_keys.h"
#include "game/common/pointer_claim.h"
#include "game/common/session_service.h"
#include "game/program_services/touch_input.h"

#include <algorithm>

namespace GameUIState {

bool in_login_scene(SceneTree& tree) {
    const GameNet* net = game_net_if_any(&tree.root());
    return net && net->scene() == Scene::login;
}

bool blocks_gameplay(SceneTree& tree) {
    for (Node* node : tree.group(id("blocks_gameplay")))
        if (const auto* window = dynamic_cast<const BlocksGameplay*>(node); window && window->blocks_gameplay())
            return !in_login_scene(tree);
    return false;
}

bool keys_held(SceneTree& tree) {
    const auto& holders = tree.group(id("holds_keys"));
    return std::any_of(holders.begin(), holders.end(), [](Node* node) {
        const auto* holder = dynamic_cast<const HoldsKeys*>(node);
        return holder && holder->holds_keys();
    });
}

// Precedence runs from top to bottom: the login scene or a window needing the pointer, then active
// touch controls, then the claims. One held claim beats any number of shown ones, whatever their
// order; with no claim the pointer is captured.
MouseMode fitting_mouse_mode(SceneTree& tree) {
    const auto needs_pointer = [](Node* node) {
        const auto* window = dynamic_cast<const BlocksGameplay*>(node);
        return window && window->blocks_gameplay() && window->needs_pointer();
    };
    const auto& windows = tree.group(id("blocks_gameplay"));
    if (in_login_scene(tree) || std::any_of(windows.begin(), windows.end(), needs_pointer)) return MouseMode::visible;
    if (const TouchInput* touch = tree.service<TouchInput>(); touch && touch->ui_active) return MouseMode::visible;
    bool shown = false;
    for (Node* node : tree.group(id("pointer_claim"))) {
        const auto* claim = dynamic_cast<const PointerClaim*>(node);
        const auto wish = claim ? claim->pointer_wish() : PointerClaim::Wish::none;
        if (wish == PointerClaim::Wish::held) return MouseMode::captured;
        shown |= wish == PointerClaim::Wish::shown;
    }
    return shown ? MouseMode::visible : MouseMode::captured;
}

void restore_mouse_mode(SceneTree& tree) {
    if (Input* input = tree.service<Input>()) input->set_mouse_mode(fitting_mouse_mode(tree));
}

const Control* uppermost(SceneTree& tree, Id group) {
    const Control* top = nullptr;
    for (Node* node : tree.group(group)) {
        const auto* control = dynamic_cast<const Control*>(node);
        if (!control || !control->shown_on_screen()) continue;
        // Equal layer numbers go to the later node, hence >=. A control without a layer never
        // displaces a layered one, but gives way to the next shown control: none, 3, 3 ends with
        // the third.
        if (!top || !top->layer() || (control->layer() && control->layer()->number() >= top->layer()->number())) top = control;
    }
    return top;
}

bool is_close_ui_pressed(const InputEvent& event, const Gui* gui) { return event.is_press(Key::x) && !(gui && gui->typing()); }

}  // namespace GameUIState
