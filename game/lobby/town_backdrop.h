// TownBackdrop: the town in evening light behind the lobby, under a veil of dark green glass. Until the town stands, and
// for those who have no content yet, there is the glass alone. Where a processor draws, the town is a still picture.
#pragma once

#include "engine/gui/containers.h"
#include "engine/gui/shapes.h"

class Camera3D;
class View3D;
class WorldScene;

class TownBackdrop : public Control {
public:
    TownBackdrop();

private:
    void ready() override;
    void frame(float delta_s) override;
    Task raise_town();
    void fit();

    ColorRect* _glass;
    Picture* _picture;
    WorldScene* _town = nullptr;
    View3D* _view = nullptr;
    Camera3D* _camera = nullptr;
    float _drift_s = 0;
    bool _raised = false, _still = false;
};
