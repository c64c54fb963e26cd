// `join`: from wherever the client is into the world. Until the lobby stands, straight through the session.
#include "tools/drive/script.h"

#include "game/world/world_scene.h"

std::string Drive::join(const Command& c) {
    GameNet& net = player().net();
    if (!net.is_online()) {
        net.connection.register_user(c.words[1], "secret-" + c.words[1], Gender::male, {}, true);
        if (!until([&] { return net.is_online(); }, 15)) return "not signed in";
    }
    if (!net.profile.character_ready) {
        net.profile.complete_character(Gender::male);
        if (!until([&] { return net.profile.character_ready; }, 5)) return "the character is not taken";
    }
    player().client().tree().set_scene(make_game_world(player().client()));
    net.set_scene(Scene::world);
    return until([&] { return player().scene_ready("world"); }, 60) ? "" : "the world is not ready";
}
