// What both maps know: where the player is and looks, the places that have a name, and which way things lie. Points of
// the ground are (x, z) in metres; +z is north and +x is west.
#pragma once

#include "base/text.h"
#include "engine/gui/control.h"

class Label;
class Node;

namespace valley {

struct Place {
    const char* name;
    Vec2 at;
};
extern const std::array<Place, 7> PLACES;
const Place& nearest_place(Vec2 point);  // the first of equals

struct Seen {
    Vec2 at{0};
    Vec2 way{0, 1};  // where the player looks, or the vehicle goes; length 1
};
Seen player_now(const Node* from);  // the town's centre, looking north, while there is no player

// From the middle of a map to a point, in metres: to the right and down, with `way` pointing up. What lies on one's right
// lies on the right.
Vec2 on_map(Vec2 from_middle, Vec2 way = {0, 1});

Label* add_name(Control& map, Text text, float size);
void center(Control& what, Vec2 middle);  // in its parent
// Where the name of a place at that point stands: above the player's marker rather than on it.
Vec2 clear_of(Vec2 marker, float marker_size, Vec2 name, Vec2 name_size);

}  // namespace valley

// The player on a map: an arrow with a white dot.
class MapMarker : public Control {
public:
    explicit MapMarker(float size);
    void point(float radians);  // from upward, growing to the right

private:
    void draw(Painter& painter) override;
    float _turn = 0;
};
