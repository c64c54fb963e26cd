// Brush: painting the ground of one's own plot while the button is held. What was painted goes out in portions on the
// way, and the rest when the stroke ends, wherever the pointer is by then. The first refusal ends the stroke.
#pragma once

#include "engine/scene/node3d.h"
#include "records/messages/requests.h"
#include "rules/paint_strokes.h"

#include <vector>

class GameNet;

class Brush : public Node3D {
public:
    Brush();

    struct Settings {
        PaintCatalog::Tool tool = PaintCatalog::Tool::spray;
        float radius = PaintCatalog::SPRAY_RADIUS_DEFAULT, strength = 1;
        StampShape shape = StampShape::circle;
        bool operator==(const Settings&) const = default;
    };
    Settings settings;

    // Everything in the plot's own metres.
    void begin(int slot_id, Id paint, bool erase);
    void stroke(Vec2 local);
    void end();
    bool painting() const { return _painting; }

    // What it would paint from here, see-through. None: nothing to see.
    void show(std::optional<Vec2> local, int slot_id, Id paint, bool erase);
    bool would_paint() const { return _fits; }

private:
    void enter() override;
    std::vector<Cell> cells_around(Vec2 local) const;
    bool can_paint(Cell cell) const;
    bool carries_paint(Cell cell) const;
    bool erases() const { return _erase || !PaintCatalog::def(_paint) || PaintCatalog::def(_paint)->clear; }
    void show_sprayed();  // on the ground, at once
    void send();

    int _slot = -1;
    Id _paint;
    bool _erase = false, _painting = false, _fits = false;
    std::vector<Cell> _cells, _sent;  // of this stroke
    std::vector<PaintPoint> _points;
    size_t _sprayed = 0;  // stamps along these points that are seen already

    struct Shown {
        Settings settings;
        bool fits = false, erase = false;
        size_t cells = 0;
        std::vector<Cell> waiting;  // of this stroke, around the brush
        bool operator==(const Shown&) const = default;
    };
    std::optional<Shown> _shown;
};
