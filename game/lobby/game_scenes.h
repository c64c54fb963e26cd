// GameScenes: the service that knows which scene runs, the lobby or the world, and the way between them. It follows
// the session: who signs out, is sent out or wants back to the lobby finds it. In the browser the world is set aside
// meanwhile and comes back at once; elsewhere it is made anew.
//
//   tree.add_service<GameScenes>([] { return make_world(); })->show_lobby();
#pragma once

#include "engine/scene/scene_tree.h"
#include "game/lobby/login_prefs.h"

class WorldScene;

class GameScenes : public Node {
public:
    using MakeWorld = Callback<std::unique_ptr<WorldScene>()>;
    explicit GameScenes(MakeWorld make_world, std::unique_ptr<PasswordStore> passwords = system_password_store());
    ~GameScenes() override;

    void show_lobby();
    void enter_world();  // the session is a full one
    bool has_parked_world() const { return bool(_parked); }

private:
    void enter() override;
    void leave_world(bool for_good);

    MakeWorld _make_world;
    LoginPrefs _prefs;  // here, since what the keyring keeps may outlast a lobby
    std::unique_ptr<Node> _parked;
};
