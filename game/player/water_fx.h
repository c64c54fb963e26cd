// WaterFx: what water does to the player's picture and screen: a splash, ripples around the legs, the green-blue of the
// deep, and the bar of his air. A child of the player, whose PlayerWater decides all of it. At the wheel the camera tells
// whether one is under water.
#pragma once

#include "engine/render/environment.h"
#include "engine/render/particles.h"

class GuiLayer;
class Label;
class LocalPlayer;
class ProgressBar;

class WaterFx : public Node3D {
public:
    explicit WaterFx(LocalPlayer& player);

private:
    void enter() override;
    void leave_tree() override;
    void step(float delta_s) override;
    void frame(float delta_s) override;

    float water_over_camera() const;  // in metres; below 0: it looks through air
    void stir(bool wades, bool moves);
    void show_air();
    void colour_the_deep(const Environment& air);

    LocalPlayer& _player;
    Particles *_splash = nullptr, *_ripples = nullptr;
    GuiLayer* _hud;
    ProgressBar* _bar;
    Label* _label;
    Environment _under;  // instead of the world's
    bool _waded = false, _short_of_air = false;
};
