// AdminNoclip: whoever looks after the town flies: through walls, over roofs, as smoothly as the screen draws. It moves the
// player's body and looks through a camera of its own; where the flight ends he comes down and stands. A child of the player.
#pragma once

#include "engine/input/input.h"
#include "engine/scene/node3d.h"

class Camera3D;
class GuiLayer;
class Lamp;
class LocalPlayer;

class AdminNoclip : public Node3D {
public:
    AdminNoclip();
    static AdminNoclip* of(const Node* node);

    static constexpr float FLY_SPEED = 18, FLY_SPRINT = 42, NOCLIP_EYE_Y = 1.55f;

    bool is_noclip_active() const { return _flying; }
    void set_noclip(bool on);
    Signal<bool> noclip_changed;

    // A ghost sees through its own eyes, with a veil and an aura; photos are taken from behind the own figure or without it.
    enum class View : uint8_t { ghost, behind, eyes };
    void set_view(View view);
    Camera3D* eye() const { return _eye; }  // after the first flight

private:
    void enter() override;
    void leave_tree() override;
    void step(float delta_s) override;
    void frame(float delta_s) override;
    bool turn(const InputEvent& event);
    void begin();
    void end();
    Vec3 ahead() const;

    LocalPlayer* _player = nullptr;
    Camera3D* _eye = nullptr;
    Lamp* _aura = nullptr;
    GuiLayer* _veil = nullptr;
    View _view = View::ghost;
    float _yaw = 0, _pitch = 0;
    bool _flying = false;
};
