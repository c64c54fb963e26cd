// Roads: the valley's roads as the town's places name them, with the streets between the farms, and the shortest way along
// them for whoever drives after the guide's arrow.
#pragma once

#include "engine/scene/node3d.h"

#include <optional>
#include <vector>

class PlaceMakers;

class Roads : public Node3D {
public:
    using Line = std::vector<Vec2>;
    explicit Roads(const std::vector<Line>& lines);
    // Whether something stands in the way from here to there.
    using Barred = Callback<bool(Vec2 from, Vec2 to)>;
    // The point that lies so far ahead on the way. None: the rest is straight on.
    std::optional<Vec2> ahead(Vec2 from, Vec2 to, float metres, const Barred& barred = {});

private:
    struct Stretch {
        size_t from, to;  // corners
    };
    struct Corner {
        Vec2 at;
        float left = INFINITY;  // metres to the goal
        size_t next = 0;        // on the way there; itself: the goal lies on a stretch that begins here
    };
    struct Spot {
        size_t stretch = 0;
        Vec2 at{0};
    };
    struct Entry {  // where to come onto the road, and by which of its ends to go on
        Vec2 at{0};
        std::optional<size_t> corner;  // none: the goal's own stretch
        float way = INFINITY;
    };
    Entry best_entry(Vec2 from, const std::vector<Vec2>& but) const;
    size_t corner_at(Vec2 at);
    Vec2 nearest_on(const Stretch& stretch, Vec2 to) const;
    void lead_to(Vec2 goal);

    std::vector<Stretch> _stretches;
    std::vector<Corner> _corners;  // what leads to the goal is worked out once for each
    std::optional<Vec2> _goal;
    Spot _leaves;  // where one leaves the road for the goal
};

std::vector<Roads::Line> farm_streets();
void add_roads(PlaceMakers& makers);
