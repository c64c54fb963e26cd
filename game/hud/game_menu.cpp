#include "game/hud/game_menu.h"

#include "game/common/session_service.h"
#include "game/program_services/touch_input.h"
#include "game/ui_kit/game_ui_state.h"
#include "game/ui_kit/widgets.h"
#include "session/connection.h"
#include "session/telemetry.h"

constexpr int AFTER_ALL_WINDOWS = -1000;

GameMenu::GameMenu() : GameWindow("GameMenu", {.title = "ui.menu.title", .width = 400, .layer = 20}) {}

void GameMenu::enter() {
    Input* input = tree()->service<Input>();
    if (!input) return;
    _listening = input->listen(
        InputStage::late, this,
        [this](const InputEvent& event) {
        if (is_open() || !GameUIState::is_close_ui_pressed(event, tree()->service<Gui>())) return false;
        open();
        return true;
        },
        AFTER_ALL_WINDOWS);
}

void GameMenu::leave_tree() {
    if (Input* input = tree()->service<Input>()) input->stop_listening(_listening);
    GameWindow::leave_tree();
}

void GameMenu::build(ColumnBox& body) {
    add_paragraph(body, "ui.menu.world_keeps_running")->set_text_align(TextAlign::center);
    add_button(body, "ui.menu.continue", ButtonLook::gold, [this] { close(); })->set_name("CloseBtn");
    add_button(body, "ui.menu.exit_lobby", ButtonLook::wood, [this] {
        close();
        game_net(this).connection.return_to_lobby();
    })->set_name("LobbyBtn");
    add_button(body, "ui.menu.exit", ButtonLook::danger, [this] { UIT::exit_game(*tree()); })->set_name("ExitBtn");
    const auto* touch = tree()->service<TouchInput>();
    if (!touch || !touch->ui_active) add_paragraph(body, "ui.menu.keys", 14, UIT::C_MUTED)->set_text_align(TextAlign::center);
}

void GameMenu::on_open() {
    if (GameNet* net = game_net_if_any(this)) net->telemetry.report_ui("menu", "game_menu");
}
