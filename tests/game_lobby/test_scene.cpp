// The lobby as it stands on the screen, before the real server, played without a mouse.
#include "base/files.h"
#include "base/jobs.h"
#include "base/time.h"
#include "game/common/session_service.h"
#include "game/lobby/game_scenes.h"
#include "game/lobby/welcome_modal.h"
#include "game/player/figure.h"
#include "game/program_services/game_locale.h"
#include "game/ui_kit/display_settings.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/uit.h"
#include "game/world/world_scene.h"
#include "server/memory_town.h"
#include "session/connection.h"
#include "session/line.h"
#include "tests/engine_gui/screen.h"

#include <gtest/gtest.h>
#include <unistd.h>

namespace {

// The folder is named after the process id, so two runs at once do not write into each other's. As
// the first base of Game it is built before the screen and removed after everything in it has
// gone.
struct UserFolder {
    const std::string path = "/tmp/tillbrook_test_lobby_" + std::to_string(getpid()) + "/";
    UserFolder() {
        set_user_folder(path);
        hold_clocks(1'800'000'000);
    }
    ~UserFolder() { remove_folder(path); }
};

struct Game : UserFolder, Screen {
    std::string error;
    // The members are built in the order they stand in: error must exist before open() writes to
    // it, and the town before net, which takes the town's sockets.
    std::unique_ptr<MemoryTown> town = MemoryTown::open({.settled = true}, error);
    GameNet& net = tree.add_service<SessionService>(GameNetOptions{.sockets = &town->sockets(), .server_url = "wss://farm.example/ws"})
                       ->net;

    Game() : Screen({1280, 720}) {
        UIT::set_ui_scale(0.68f);
        tree.add_service<GameLocale>("es");
        tree.add_service<GameToast>();
        net.start();
        tree.add_service<GameScenes>([] { return make_world_scene(); }, std::make_unique<PasswordStore>())->show_lobby();
        run(0.5f);
    }
    // One step goes from the clocks to the town, to the session, to finished jobs and last to the
    // frame, so an answer the town gives in a step can be drawn in that same step. Time that is no
    // whole number of steps is rounded up to the next one; zero runs nothing.
    void run(float seconds) {
        for (float left = seconds; left > 0; left -= STEP_S) {
            advance_clocks(STEP_S);
            town->advance(STEP_S);
            net.poll(time_s());
            collect_jobs();
            frame(STEP_S);
        }
    }
    void enter() {
        hand.key(Key::enter);
        run(0.5f);
    }
    // Tab by tab; false when the control is never reached.
    bool go_to(std::string_view name) {
        // The focus is looked at before each Tab, so a control that already has it costs no key.
        // The bound ends the search for a name that is not there, as Tab would otherwise go round
        // without end.
        for (int i = 0; i < 60; ++i) {
            if (gui.focused() && gui.focused()->name() == name) return true;
            hand.key(Key::tab);
        }
        return false;
    }
};

TEST(LobbyScene, ANewcomerGetsIntoTheWorldByKeyboardAlone) {
    Game game;
    game.enter();  // the greeting
    ASSERT_TRUE(game.go_to("Register"));
    game.enter();
    // The words go to whatever field has the keyboard, so they must stand in the order of the
    // fields.
    for (const char* text : {"rosa", "rosa@farm.example", "trigo", "trigo"}) {
        game.hand.type(text);
        game.enter();  // on to the next field, and from the last one to the character
    }
    ASSERT_TRUE(game.go_to("Terms")) << game.hand.screen_text();
    game.hand.key(Key::space);
    ASSERT_TRUE(game.go_to("Confirm"));
    game.enter();
    game.run(1);
    // The scene on the screen and the scene the session believes in are two separate states, and
    // both must have moved on.
    EXPECT_TRUE(dynamic_cast<WorldScene*>(game.tree.scene())) << game.hand.screen_text();
    EXPECT_EQ(game.net.scene(), Scene::world);

    // Back, and in again: the one button already has the keyboard.
    game.net.connection.return_to_lobby();
    game.run(1);
    EXPECT_EQ(game.net.scene(), Scene::login);
    game.enter();
    game.enter();
    game.run(1);
    EXPECT_EQ(game.net.scene(), Scene::world);

    // Sent out of the world, one stands in the lobby.
    game.net.line.dispatch(R"({"op":"session_kicked","msg":"session_replaced"})");
    game.run(0.1f);
    EXPECT_EQ(game.net.scene(), Scene::login);
    EXPECT_TRUE(game.hand.find("User")) << game.hand.screen_text();
    // Twenty seconds go by to show that this toast does not fade in the meantime.
    game.run(20);
    EXPECT_TRUE(game.hand.shows(tr("ui.toast.kicked_replaced"))) << "still there when the player comes back to the screen";
}

TEST(LobbyScene, GrowsWithTheWindowAndKeepsWhatWasTyped) {
    Game game;
    DisplaySettings& settings = *game.tree.add_service<DisplaySettings>(nullptr, nullptr);
    settings.apply_resolution({1280, 720}, false);
    // Game showed the lobby before there were any DisplaySettings, so it is shown afresh with them
    // in place.
    game.tree.service<GameScenes>()->show_lobby();
    game.run(0.2f);
    game.enter();  // the greeting
    game.hand.type("rosa");
    // The height is kept as a number and the button is looked up again after the change, so the
    // test does not depend on the same control living on.
    const float before = game.hand.find("Play")->size().y;
    settings.apply_resolution({2560, 1440}, false);
    game.run(0.1f);
    EXPECT_GT(game.hand.find("Play")->size().y, before);
    EXPECT_NE(game.hand.screen_text().find("rosa"), std::string::npos) << game.hand.screen_text();
}

// Many garments are but a colour on the usual cloth, without a model of their own.
TEST(LobbyScene, WhatHangsInTheWardrobeIsSeenOnOneself) {
    Game game;
    game.enter();  // the greeting
    game.net.line.dispatch(R"({"op":"outfit_ok","wardrobe":["shirt_red"]})");
    // The buttons are found by their Spanish words, because Game starts the locale with "es".
    for (const char* press : {"Colección", "Ropa"}) {
        ASSERT_TRUE(game.hand.press(press)) << game.hand.screen_text();
        game.run(0.3f);
    }
    const Node* page = game.tree.scene()->find("CollectionPage");
    ASSERT_TRUE(page);
    EXPECT_TRUE(page->find<PlayerVisual>()) << game.hand.screen_text();
    // The first shirt is expected as well, though the message names just the red one.
    for (const char* garment : {"item.first_shirt.name", "item.shirt_red.name"}) EXPECT_TRUE(game.hand.shows(tr(garment))) << garment;
}

// In the browser most of the greeting's pictures come while one already looks at it.
TEST(LobbyWelcome, APictureTakesItsPlaceWhenItComes) {
    const UserFolder folder;
    Screen screen;
    auto* show = screen.add<WelcomeCarousel>();
    const std::string data = data_folder(), path = "assets/ui/lobby/welcome/welcome_05_camion.png";
    // The real picture must be read before the data folder is switched, since data_path() is used
    // again afterwards for the empty one.
    const auto bytes = read_file(data_path(path));
    ASSERT_TRUE(bytes);
    set_data_folder(folder.path + "data/");
    // Pages count from zero, so the picture numbered 05 is on page 4.
    show->go_to(4);
    screen.frame();
    EXPECT_FALSE(show->find<Picture>()->image());
    make_folders(data_path("assets/ui/lobby/welcome"));
    EXPECT_TRUE(write_file(data_path(path), *bytes));
    screen.frame();
    EXPECT_TRUE(show->find<Picture>()->image());
    // A picture that arrives must not turn the page under the reader.
    EXPECT_EQ(show->index(), 4);
    // The data folder is set for the whole process, and later tests need the real one back.
    set_data_folder(data);
}

}  // namespace
