// What the owner sees over the ground of a plot: the grid while building, and the land that is not bought yet.
#pragma once

#include "engine/render/camera3d.h"
#include "engine/scene/node3d.h"
#include "rules/plot_expansion.h"

#include <vector>

class InstanceStore;
class Label3D;
class PlotLockedOverlay;

// Words over a plot lie over the lines of its cells, which are drawn after most that one sees through.
inline constexpr int OVER_GRID = 21;

// Glowing lines between the cells, faint where the land is still closed, with a strong one around what is open. With an edge,
// also around the two cells before the gate that arches may reach into. Lines too thin to be drawn where the eye is are wider
// and fainter instead: they would fall into strokes.
class PlotGridOverlay : public Node3D {
public:
    explicit PlotGridOverlay(const PlotLockedOverlay& land);
    void show_grid(bool on, bool with_edge = false);

private:
    void draw();
    void add_line(const Vec3& middle, float length, bool along_x, bool border = false);
    float strength_of(const Vec3& middle, bool along_x) const;
    void frame(float delta_s) override;
    struct Line {
        Vec3 middle;
        float length;
        bool along_x, border;
        float strength;
    };
    std::vector<Line> _lines;
    InstanceStore* _drawn = nullptr;
    Vec3 _seen_from{INFINITY}, _seen_way{0};
    float _seen_px = 0;
    bool _with_edge = false;
    const PlotLockedOverlay& _land;
    PlotExpansion::CellSet _open;  // as drawn
};

// Darkens the land that is locked, softly toward its border, with signs along it. Drawn anew only when other cells are.
class PlotLockedOverlay : public Node3D {
public:
    PlotLockedOverlay();
    void sync(const Property& plot, bool on);
    const PlotExpansion::CellSet& open_land() const { return _unlocked; }
    static bool offers_land(SceneTree& tree, const Camera3D::Ray& pointer);  // a sign that is pointed at

private:
    struct Sign {
        Node3D *node, *lock;
        Label3D* caption;
    };
    void draw();
    void frame(float delta_s) override;
    void add_sign(const Vec3& at);
    std::vector<Sign> _signs;
    PlotExpansion::CellSet _unlocked;  // as drawn
    bool _drawn = false;
};
