// A screen with the services that windows look for, a session that never connects, and a folder of its own.
#pragma once

#include "base/files.h"
#include "base/time.h"
#include "game/program_services/game_locale.h"
#include "game/common/session_service.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/uit.h"
#include "session/connection.h"
#include "tests/engine_gui/screen.h"

#include <unistd.h>

#include <string>

// The process id in the path keeps test programs that run side by side out of each other's files.
// As the first base of Kit, it sets the folder before the tree exists and removes it after the
// tree is gone.
struct UserFolder {
    const std::string path = "/tmp/tillbrook_test_ui_kit_" + std::to_string(getpid()) + "/";
    UserFolder() { set_user_folder(path); }
    ~UserFolder() { remove_folder(path); }
};

struct Kit : UserFolder, Screen {
    // Both references point into services made in the tree of Screen, a base that is complete
    // before these members are set.
    GameNet& net = tree.add_service<SessionService>(GameNetOptions{})->net;
    GameToast& toasts = *tree.add_service<GameToast>();

    explicit Kit(Vec2 size = {1280, 720}, float scale = 0.8f) : Screen(size) {
        hold_clocks(1'800'000'000);
        UIT::set_ui_scale(scale);
        go_to(Scene::world);
        frame();
    }
    Node* go_to(Scene scene) {
        auto node = std::make_unique<Node>("World");
        Node* pointer = node.get();
        tree.set_scene(std::move(node));
        net.set_scene(scene);
        return pointer;
    }
    void sign_in() { net.connection.state = ConnectionState::authenticated; }
    void pass(float seconds) {  // in frames, as it does in the game
        // The last step takes what is left: 0.12 s becomes 0.05, 0.05 and 0.02, with clock and
        // frame moved by the same amount.
        for (float left = seconds; left > 0; left -= 0.05f) {
            advance_clocks(std::min(left, 0.05f));
            frame(std::min(left, 0.05f));
        }
    }
    // Press and release go in together without a frame, so a test that needs drawing or layout
    // afterwards must call frame() itself.
    void press(Key key) {
        input.push({.letter = key, .place = key, .pressed = true});
        input.push({.letter = key, .place = key});
    }
};
