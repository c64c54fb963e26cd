/*
 * Lays a curtain and a panel over the game and counts down to a server restart. The constructor
 * builds the controls once; show_now() then sets their texts, visibility and darkness from
 * _restart_at and _kicked, each frame and after each refresh(). Whether it can be put away is
 * decided by dismissable() alone, which the button, the curtain and the close keys all ask. On
 * entering and leaving the tree it has the mouse mode worked out anew.
 */
#include "game/ui_kit/restart_modal.h"

#include "base/time.h"
#include "engine/input/input.h"
#include "game/common/session_service.h"
#include "game/ui_kit/game_ui_state.h"
#include "game/ui_kit/widgets.h"

RestartModal::RestartModal(int64_t restart_at, bool kicked) : Control("RestartModal"), _restart_at(restart_at), _kicked(kicked) {
    fill_parent();
    set_order(100);
    set_pointer_mode(PointerMode::take);
    join(id("blocks_gameplay"));
    _curtain = add<ColorRect>(Color(0.02f, 0.05f, 0.03f));
    _curtain->fill_parent();

    StyleBox glass = UIT::lobby_glass(22);
    glass.fill = {0.04f, 0.08f, 0.06f, 0.97f};
    glass.border = UIT::C_LOBBY_GOLD.with_alpha(0.28f);
    glass.margin = {UIT::hud_px(24), UIT::hud_px(22), UIT::hud_px(24), UIT::hud_px(20)};
    auto* panel = add<Panel>(glass);
    panel->pin({0.5f, 0.5f}, {0, 0}, {static_cast<float>(UIT::hud_pxi(440)), 0});
    auto* rows = panel->add<ColumnBox>(static_cast<float>(UIT::hud_pxi(12)));
    const float size = UIT::hud_size();  // it stands over the world, and must be read

    add_label(*rows, "ui.restart.badge", 11 * size, UIT::C_LOBBY_GOLD)->set_text_align(TextAlign::center);
    Label* title = add_paragraph(*rows, "ui.restart.title", 20 * size, UIT::C_TEXT);
    title->set_face(FontFace::bold);
    title->set_text_align(TextAlign::center);
    add_paragraph(*rows, "ui.restart.body", 12 * size, UIT::C_LOBBY_MUTED)->set_text_align(TextAlign::center);
    _countdown = add_label(*rows, {}, 14 * size, UIT::C_LOBBY_GOLD);
    _countdown->set_text_align(TextAlign::center);

    // The text is left empty here, since show_now() picks it by the state of things.
    _button = add_button(*rows, {}, ButtonLook::lobby, [this] { free(); });
    // Each state has its own box. Only sizes are changed on a copy, so the colours of the lobby
    // look stay.
    for (const ControlState state : {ControlState::normal, ControlState::hover, ControlState::pressed, ControlState::hover_pressed}) {
        StyleBox box = _button->box(state);
        box.margin = {static_cast<float>(UIT::hud_pxi(14)), static_cast<float>(UIT::hud_pxi(6))};
        box.radius = static_cast<float>(UIT::hud_pxi(10));
        box.shadow_size = static_cast<float>(UIT::hud_pxi(3));
        _button->set_box(state, box);
    }
    _button->set_min_height(static_cast<float>(UIT::hud_pxi(32)));
    _button->set_font_size(static_cast<float>(UIT::hud_pxi(12)));
    run_frames();
}

void RestartModal::enter() {
    // Listens early, to get the close keys ahead of later listeners. They are taken even while the
    // notice cannot be put away; otherwise they would act on what lies behind it.
    if (Input* input = tree()->service<Input>())
        input->listen(InputStage::early, this, [this](const InputEvent& event) {
            if (!event.is_press(Key::escape) && !GameUIState::is_close_ui_pressed(event, tree()->service<Gui>())) return false;
            if (dismissable()) free();
            return true;
        });
    GameUIState::restore_mouse_mode(*tree());
    show_now();
}

void RestartModal::leave_tree() {
    if (Input* input = tree()->service<Input>()) input->stop_listening(this);
    // Put off until the notice is out of the tree, as it blocks gameplay while it is still in it.
    // The tree is captured by itself, since the notice may no longer exist by then.
    tree()->defer(nullptr, [tree = tree()] { GameUIState::restore_mouse_mode(*tree); });
}

void RestartModal::refresh(int64_t restart_at, bool kicked) {
    _restart_at = restart_at;
    _kicked = kicked;
    show_now();
}

int64_t RestartModal::seconds_left() const {
    // An unknown time counts as 0 seconds left: no countdown, and never late enough to give up.
    if (_restart_at <= 0) return 0;
    const GameNet* net = game_net_if_any(this);
    // The server's clock where there is a session, so that a wrong clock on the player's computer
    // does not shift the countdown.
    return _restart_at - static_cast<int64_t>(net ? net->server_time() : unix_time());
}

void RestartModal::frame(float) {
    // Goes by itself from 11 seconds past the restart. A player who was sent out keeps the notice
    // until he closes it.
    if (!_kicked && seconds_left() < -GIVES_UP_SEC) free();  // nobody may be held behind it for good
    else show_now();
}

void RestartModal::show_now() {
    const int64_t left = seconds_left();
    _countdown->set_shown(left > 0);
    // Whole minutes, rounded down: 179 seconds read as 2 minutes and 90 as 1. Below 90 it counts
    // in seconds.
    if (left >= 90) _countdown->set_text(Text("ui.hud.restart_in_min", {std::max<int64_t>(1, left / 60)}));
    else if (left > 0) _countdown->set_text(Text("ui.hud.restart_in_sec", {left}));
    // Unless the player was sent out, the button goes when 20 seconds are left: at 21 it is still
    // there.
    _button->set_shown(dismissable());
    _curtain->set_opacity(!dismissable() || _kicked ? 0.88f : 0.35f);  // the world stays in sight while there is time
    _button->set_text(_kicked || left <= 0 ? "ui.restart.ok" : "ui.restart.keep_playing");
}
