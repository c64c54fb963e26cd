// LiveViews: small windows into the town as it is now, at the right of the Play page. They look into the backdrop's town,
// where the players of the real one walk and drive. One is drawn after the other.
#pragma once

#include "game/ui_kit/widgets.h"

class GameNet;
class TownBackdrop;
class View3D;

// Where a view looks from, as resources/lobby/lobby_camera_shots.json tells.
struct LobbyShot {
    std::string label_key, label;  // the second where there is no key
    Vec3 pos{0, 12, 20}, at{0, 6, 0};
    float fov = 50;  // vertical, in degrees
};
std::vector<LobbyShot> lobby_shots();  // never empty

class LiveViews : public ColumnBox {
public:
    static constexpr Vec2 PICTURE{284, 140};  // of each window, design pixels

    LiveViews(TownBackdrop& town, GameNet& net);  // both outlive it

private:
    struct Window {
        LobbyShot shot;
        Label *caption, *waits;
        Picture* picture;
        View3D* view = nullptr;
    };
    void frame(float delta_s) override;
    void add_window(LobbyShot shot);
    void open_windows();
    void tell_count();

    TownBackdrop& _town;
    GameNet& _net;
    std::vector<Window> _windows;
    size_t _next = 0;
    float _wait_s = 0, _count_wait_s = 0;
    bool _open = false;
};
