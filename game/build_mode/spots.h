// Where the thing that the player is about to place would stand, and whether it may. The answer holds the very record
// that the server would keep, made by the same rules, so that what is shown is what gets built. Pure: no node, no
// picture. Everything is in the plot's own metres.
#pragma once

#include "game/ui_kit/icon_catalog.h"
#include "rules/placement.h"
#include "rules/plot_grid.h"

#include <optional>

inline constexpr float SEED_REACH_M = 3;  // from the player's feet to the middle of the cell that he plants

struct BuildRay {
    Vec3 from, way;  // `way` has length 1
    Vec3 at(float metres) const { return from + way * metres; }
    std::optional<Vec3> ground() const;  // where it meets the grass
};

// What a click places.
struct BuildChoice {
    ThumbKind kind = ThumbKind::tile;
    Id item = PBC::TILE_SOIL;
    int rotation = 0;      // quarter turns
    float yaw = 0;         // degrees, of what stands freely
    float lift = 0;        // metres above whatever carries it
    bool flipped = false;  // doors, gates and frames: the other way round in their socket
    bool moved = false;    // keeps the yaw that it had; what is new turns its back to the wall it is set against
    bool turned = false;   // by hand. Until then a wall closes the house that it is set on, its outside out

    bool is_free() const;  // stands anywhere, turned by degrees
    bool turns() const;
    void turn(bool quarter = false);  // by its own step, or on to the next right angle
    bool raise(int steps);            // false: such a thing stands where it stands
};

struct BuildSpot {
    Vec3 position{0};
    float yaw = 0;     // radians
    int story = 0;     // of a cozy floor, for its looks
    float taller = 1;  // see Standing
    Cell cell;         // of a building its anchor
    Building record;
    Placement::Verdict fits;
    bool half_in_air = false;  // a wide wall, past the corner of what carries it
};

struct BuildPlace {
    const Property& plot;
    PlayerView player;
    Vec3 feet{0};      // of the player
    Vec3 open_way{0};  // of the camera: from the eye toward him, past what gives way
    int story = 0;
    int level = 1;
    const Building* aimed = nullptr;  // what the pointer meets first
};

// A bed is higher than the grass: over its far edge the ray meets the ground of the cell behind it.
Cell cell_in_sight(const BuildRay& ray, const Vec3& ground, const Property& plot);
// None: the ray meets no ground where such a thing could be.
std::optional<BuildSpot> find_spot(const BuildChoice& choice, const BuildRay& ray, const BuildPlace& place);
// Where what lives can go: an animal into these cells of pens, a seed into these around the player. Empty for all else.
std::vector<Cell> living_places(const BuildChoice& choice, const BuildPlace& place);
// The highest story that can be worked on, while the player is near a cozy house; 0 elsewhere.
int highest_story(const Property& plot, const Vec3& feet);
int story_underfoot(const Property& plot, const Vec3& feet);
int story_of(const Property& plot, const Building& piece);  // on which it was set
// So far above his feet the choice would stand, over the room that he is in, or the upper story on which he works from the
// lawn; 0: he sees it from where he is.
float height_over_ceiling(const BuildChoice& choice, const BuildPlace& place);
