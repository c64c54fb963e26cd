// LobbyScene: the first scene of the game, and the one to which everything leads back. It lays out the lobby and hands
// what the flow decides to whoever shows it: the creator, the modals, the way into the world.
#pragma once

#include "game/lobby/lobby_flow.h"
#include "game/lobby/side_nav.h"
#include "game/ui_kit/widgets.h"

class CharacterCreator;
class PlayPanel;
class TownBackdrop;
class UpdateModal;

class LobbyScene : public Control {
public:
    LobbyScene(GameNet& net, LoginPrefs& prefs);  // both outlive it
    LobbyFlow& flow() { return _flow; }

private:
    void enter() override;
    void ready() override;
    void frame(float delta_s) override;
    void build();
    void build_main();
    void build_badge(Node& rows);
    void build_play_page(Node& pages);
    struct Room {
        bool for_views = false, for_news = false;
        bool operator==(const Room&) const = default;
    };
    Room room_beside() const;
    bool small() const;
    bool upright() const;
    void build_banner();
    void show_tab(MenuTab tab);
    void refresh();
    void greet(const Text& text);
    void welcome();
    void show_update(const std::string& version, bool force);

    GameNet& _net;
    LoginPrefs& _prefs;
    LobbyFlow _flow;
    TownBackdrop* _town;
    Control* _main = nullptr;
    CharacterCreator* _creator = nullptr;
    SideNav* _nav;
    std::array<Control*, 3> _pages;  // by MenuTab
    MenuTab _tab = MenuTab::play;
    PlayPanel* _play;
    Panel *_badge, *_banner = nullptr;
    Label *_name, *_greeting, *_version, *_download;
    Weak<Tween> _banner_life;
    Weak<UpdateModal> _update;
    Room _room;
    bool _outgrown = false, _small = false, _upright = false, _voice_armed = false;
};
