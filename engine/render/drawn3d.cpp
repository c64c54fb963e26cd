/*
 * Queues a node with its world's DrawWorld when it enters, moves, hides or changes its look;
 * outside a world these calls do nothing.
 */
#include "engine/render/drawn3d.h"

#include "engine/render/draw_world.h"

// The queue holds plain pointers, so a dying node must leave it.
Drawn3D::~Drawn3D() {
    if (_draw) _draw->forget(this);
}

void Drawn3D::entering() {
    Node3D::entering();
    _draw = world() ? &world()->part<DrawWorld>() : nullptr;
    rows_changed();
}

void Drawn3D::left() {
    if (_draw) {
        _draw->forget(this);
        // Needs _draw, so it is cleared only afterwards.
        drop_rows();
        _draw = nullptr;
    }
    Node3D::left();
}

void Drawn3D::moved() { rows_moved(); }
void Drawn3D::shown_changed() { rows_moved(); }
void Drawn3D::rows_changed() {
    if (_draw) _draw->due(this, Due::make);
}
void Drawn3D::rows_moved() {
    if (_draw) _draw->due(this, Due::place);
}
