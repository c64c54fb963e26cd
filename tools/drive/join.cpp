// `join`: from the lobby into the world, as its player would. The first time a name is registered and gets a character,
// later it signs in.
#include "tools/drive/script.h"

#include "game/lobby/lobby_scene.h"

std::string Drive::join(const Command& c) {
    auto* lobby = dynamic_cast<LobbyScene*>(player().client().tree().scene());
    if (!lobby) return "not in the lobby";
    LobbyFlow& flow = lobby->flow();             // ends with the lobby
    const auto rested = [&] { return player().scene() != "login" || !flow.busy(); };

    if (!flow.has_session()) {
        const std::string& name = c.words[1];
        const std::string password = "secret-" + name;
        flow.form = {.username = name, .email = name + "@farm.example", .password = password};
        if (!flow.signing_up()) flow.press_register();
        flow.form.password_again = password;
        flow.press_register();
        until(rested, 20);
        if (flow.step() != RegisterStep::character) {
            flow.press_sign_in();
            until(rested, 20);
            if (!flow.has_session()) return "not signed in";
        }
    }
    if (flow.step() != RegisterStep::character) {
        flow.press_play();
        until(rested, 20);
    }
    if (player().scene() == "login" && flow.step() == RegisterStep::character) {
        flow.terms_accepted = true;
        flow.confirm_character();
    }
    return until([&] { return player().scene_ready("world"); }, 60) ? "" : "the world is not ready";
}
