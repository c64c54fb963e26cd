// PlotDoor: the leaf of a door or a gate. It swings about its hinge and shows what the record says: whoever opens it by
// hand sees it swing at once, and the server's answer then changes nothing more. While it swings it has no body, so
// that it pushes nobody.
//
// All doors of the world are found by their group, "plot_door".
#pragma once

#include "game/buildings/building_part.h"

class BodyStore;

class PlotDoor : public BuildingPart {
public:
    explicit PlotDoor(FarmBuilding& building);

    const FarmBuilding& building() const { return _building; }
    bool is_open() const { return _open; }
    void set_open(bool open);
    void follow(const Building& now) override { set_open(now.powered_on); }

    bool swings_with(const PlotDoor&) const;  // the other leaf of a gate, or a second door in the same doorway
    // That from which somebody at this place could open it; nullptr when none is in reach.
    static PlotDoor* nearest(SceneTree& tree, const Vec3& from);

private:
    void enter() override;
    float wanted_yaw() const;
    void turn(float yaw);

    const FarmBuilding& _building;
    Node3D& _leaf;
    BodyStore* _body;
    Transform _closed;
    Vec3 _hinge{0};
    float _yaw = 0;
    bool _open;
    Weak<Tween> _swing;
};
