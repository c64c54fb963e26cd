/*
 * Swaps the scene tree between lobby and world and keeps the session's own scene mark in step.
 * That mark is what leave_world() goes by, so a signal that comes while the lobby runs builds no
 * second lobby. Both ways restore the mouse mode once the new scene is in place.
 */
#include "game/lobby/game_scenes.h"

#include "game/common/session_service.h"
#include "game/lobby/lobby_scene.h"
#include "game/lobby/world_entry.h"
#include "game/ui_kit/game_ui_state.h"
#include "game/ui_kit/outside.h"
#include "game/world/world_scene.h"
#include "session/connection.h"
#include "session/telemetry.h"

GameScenes::GameScenes(MakeWorld make_world, std::unique_ptr<PasswordStore> passwords)
    : Node("GameScenes"), _make_world(std::move(make_world)), _prefs(std::move(passwords)) {}

GameScenes::~GameScenes() = default;

void GameScenes::enter() {
    Connection& connection = game_net(this).connection;
    connection.lobby_wanted.connect(this, [this] { leave_world(false); });
    connection.world_left.connect(this, [this] { leave_world(true); });
}

void GameScenes::leave_world(bool for_good) {
    // Done before the check below: a world set aside has to go even when the lobby is already
    // showing.
    if (for_good) _parked.reset();
    GameNet& net = game_net(this);
    if (net.scene() != Scene::world) return;
    net.telemetry.world_loading_ended();
    // The reason for a failed entry lives in the world scene, so it is noted before the lobby
    // replaces that.
    const auto* world = dynamic_cast<const WorldScene*>(tree()->scene());
    if (world && !world->failure().empty()) note_failed_entry(world->failure());
    if (outside::WEB && !for_good) _parked = tree()->take_scene();
    show_lobby();
}

void GameScenes::show_lobby() {
    GameNet& net = game_net(this);
    net.set_scene(Scene::login);
    tree()->set_scene(std::make_unique<LobbyScene>(net, _prefs));
    GameUIState::restore_mouse_mode(*tree());
}

void GameScenes::enter_world() {
    GameNet& net = game_net(this);
    net.set_scene(Scene::world);
    if (_parked) {
        // The move leaves `_parked` empty, so has_parked_world() is false from here on.
        tree()->set_scene(std::move(_parked));
        net.telemetry.report_ftue("world_ready");
    } else {
        tree()->set_scene(_make_world());
    }
    GameUIState::restore_mouse_mode(*tree());
}
