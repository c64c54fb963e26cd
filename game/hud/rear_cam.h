// What lies behind a vehicle that is backed up: a live picture at the upper edge, with guides that bend with the steering.
// It stays until the vehicle goes forward again or has stood for some seconds, and costs nothing while it is not shown.
#pragma once

#include "engine/gui/gui_layer.h"
#include "engine/gui/shapes.h"

class Camera3D;
class FarmVehicle;
class View3D;

class RearCamGuides : public Control {
public:
    RearCamGuides() : Control("RearCamGuides") {}
    void set_steer(float steer);  // -1..1

private:
    void draw(Painter& painter) override;
    float _steer = 0;
};

class RearCam : public GuiLayer {
public:
    RearCam();
    void update(const FarmVehicle* vehicle);  // nullptr: nobody drives

private:
    void make();

    View3D* _view = nullptr;  // made when first needed
    Weak<Camera3D> _eye;      // in the world
    Control *_panel = nullptr, *_box = nullptr;
    RearCamGuides* _guides = nullptr;
    bool _latched = false;
    double _moved_s = 0;
    float _drawn_in = 0;  // of the eye, from the vehicle's middle
};
