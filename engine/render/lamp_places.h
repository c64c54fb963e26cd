// LampPlaces: a picture has room for a few lamps, and a street at night has dozens. A camera keeps here which of them
// light its picture, and how strongly: those that matter most, softly changing places as it moves. None jumps: one
// fades out before another takes its place. What drives by has places of its own, so that no house goes dark for it.
#pragma once

#include "base/math.h"

#include <span>
#include <vector>

class Lamp;
class Light3D;

class LampPlaces {
public:
    bool indoors = false;  // the eye is in a closed room: through its walls comes little of what lamps out of doors give

    struct Place {
        const Lamp* lamp;
        float share;  // of its light: less while it comes or goes, and from far away
    };
    // `now_s` is any clock. After a second without a picture the best shine at once.
    const std::vector<Place>& choose(std::span<Light3D* const> lights, const Vec3& eye, const Vec3& forward, size_t room, double now_s);

    float share_of(const Lamp& lamp) const;  // 0: it lights nothing in the picture

private:
    struct Held {
        const Lamp* lamp;
        float come;
    };
    struct Wish {
        const Lamp* lamp;
        float worth, share;
    };
    struct Kind {
        std::vector<Held> held;
        std::vector<Wish> wishes;
        bool holds(const Lamp* lamp) const;
    };
    void share_out(Kind& kind, size_t room, float step);

    Kind _standing, _passing;
    std::vector<Place> _places;
    float _room = 0;  // 1: indoors, between: on the way
    double _chosen_s = -1e9;
};
