// NightFireflies: small green lights that drift about by night. As a child of the player they follow him, more of them by
// water and among trees; attach_swarm hangs a swarm to a place, which shines while the player is near.
#pragma once

#include "engine/render/particles.h"
#include "game/common/performance_listener.h"

class NightFireflies : public Node3D {
public:
    explicit NightFireflies(bool follow_player = true);
    // Does nothing where there is one already.
    static void attach_swarm(Node3D& parent, const Vec3& local_position = {0, 1.2f, 0});

    int wanted() const;  // by what was last seen around
    bool shining() const { return _lights->emitting(); }

private:
    void frame(float delta_s) override;
    void look_about();
    bool far_from_rooms(const Vec3& place) const;
    bool near_water() const;
    bool near_trees() const;

    bool _follows, _by_water = false, _by_trees = false;
    float _wait = 0;
    Particles* _lights;
};
