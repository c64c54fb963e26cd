// TownBackdrop: the town in evening light behind the lobby, under a veil of dark green glass. Until the town stands, and
// for those who have no content yet, there is the glass alone. Where a processor draws, the town is a still picture.
// Whoever is in the real town walks and drives in this one, too: the live views look at them.
#pragma once

#include "engine/gui/containers.h"
#include "engine/gui/shapes.h"

class Camera3D;
class Node3D;
class View3D;
class WorldScene;

class TownBackdrop : public Control {
public:
    // The lobby's own view, held; or a shot of the live views by its number; or gliding from shot to shot for ever.
    static constexpr int LOBBY_VIEW = -2, ALL_SHOTS = -1;
    explicit TownBackdrop(int shot = LOBBY_VIEW);
    bool raised() const { return _raised; }  // all that is seen has come
    Camera3D* eye(size_t number);            // one more view of the town, once it is raised; made when first asked for

private:
    void ready() override;
    void frame(float delta_s) override;
    Task raise_town();
    Task add_neighbours();
    Task draw_still();
    Task glide();
    void aim();
    void fit();

    ColorRect* _glass;
    Picture* _picture;
    WorldScene* _town = nullptr;
    View3D* _view = nullptr;
    Camera3D* _camera = nullptr;
    std::vector<Node*> _neighbours;  // painted: in the large picture alone
    Node3D* _people = nullptr;       // who is in the real town
    std::vector<Camera3D*> _eyes;
    const int _shot;
    Vec3 _eye, _target;
    float _drift_s = 0;
    bool _raised = false, _still = false;
};
