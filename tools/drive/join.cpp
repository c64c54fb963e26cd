// `join`: from the lobby into the world by the lobby's own controls, as its player would. Who is still known presses
// one button; others sign in, and whom the server does not know registers and makes a character.
#include "tools/drive/script.h"

std::string Drive::join(const Command& c) {
    const std::string& name = c.words[1];
    const std::string password = "secret-" + name;
    GuiScript& hand = player().hand();
    const auto in_world = [&] { return player().scene_ready("world"); };
    const auto find = [&](const std::string& control) { return player().scene() == "login" ? hand.find(control) : nullptr; };
    const auto press = [&](const std::string& control) { return until([&] { return hand.press(control); }, 5); };
    // The large button can be pressed again when the server has answered.
    const auto enter = [&] {
        if (!press("Play")) return false;
        run_for(0.2);
        until(
            [&] {
            const Control* play = find("Play");
            return in_world() || find("Confirm") || (play && !play->disabled());
            },
            60);
        return true;
    };

    if (!until([&] { return player().scene_ready("login"); }, 30)) return "not in the lobby";
    run_for(0.5);
    if (find(tr("ui.lobby.welcome.skip"))) press(tr("ui.lobby.welcome.skip"));
    if (find("User") && (!hand.type_into("User", name) || !hand.type_into("Password", password))) return hand.why();
    if (!enter()) return hand.why();
    if (!in_world() && !find("Confirm")) {
        if (!press("Register") || !until([&] { return find("Email"); }, 2)) return hand.why();
        if (!hand.type_into("Email", name + "@farm.example") || !hand.type_into("PasswordAgain", password)) return hand.why();
        if (!enter()) return hand.why();
    }
    if (find("Confirm")) {
        if (find(tr("ui.char.tos"))) press(tr("ui.char.tos"));
        if (!press("Confirm")) return hand.why();
    }
    return until(in_world, 60) ? "" : "the world is not ready";
}
