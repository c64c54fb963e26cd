// Drawn3D: the base of nodes that appear in the picture. It tells the world's list of drawn things (DrawWorld)
// when the node comes, goes, moves or hides; nothing is done for a node that stands still.
#pragma once

#include "engine/scene/node3d.h"

class DrawWorld;

class Drawn3D : public Node3D {
public:
    using Node3D::Node3D;
    ~Drawn3D() override;

protected:
    void entering() override;
    void left() override;
    void moved() override;
    void shown_changed() override;

    // Called with _draw set. make_rows is also called anew after rows_changed().
    virtual void make_rows() = 0;
    virtual void drop_rows() = 0;
    virtual void place_rows() = 0;  // the node's place or visibility changed
    void rows_changed();            // what is drawn changed: other mesh, material, settings
    void rows_moved();              // only where or how bright

    DrawWorld* _draw = nullptr;  // nullptr outside a world

private:
    friend class DrawWorld;
    enum class Due : uint8_t { nothing, place, make };
    Due _due = Due::nothing;
    int _due_index = -1;
};
