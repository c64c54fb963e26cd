// PlacementGhost: what would stand where the player aims, see-through: in its own green where it fits, red where not, yellow
// where it fits but he is warned.
// The owner moves and turns it; it is built anew only for another thing, so it may be told every frame.
#pragma once

#include "engine/scene/node3d.h"
#include "game/ui_kit/icon_catalog.h"

class PlacementGhost : public Node3D {
public:
    PlacementGhost() : Node3D("PlacementGhost") {}

    // Tiles, buildings, animals, implements and seeds. `story` is that of a cozy floor. What has no model shows as a tile.
    void show(ThumbKind kind, Id item, bool fits, int story = 0, bool warns = false);
    void clear();
    Box3 bounds();                    // in the world
    bool surrounds(const Vec3& eye);  // who stands within it sees nothing else

private:
    struct Form {
        ThumbKind kind;
        Id item;
        bool operator==(const Form&) const = default;
    };
    void build(const Form& form);
    void paint(bool fits, int story, bool warns);

    Form _form{};
    Id _tile;        // the tile that it shows, for want of a model too
    int _look = -1;  // as painted
};
