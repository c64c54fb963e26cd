// Wildlife: deer, horses and other wild animals of the countryside. Their herds are placed once, from the world's seed; only those
// near the player have a body to be seen. They shy away from vehicles that come and step aside from people, walk round trees and
// each other, and can be touched by nobody: what does not get away in time is pushed aside.
#pragma once

#include "base/random.h"
#include "engine/scene/node3d.h"
#include "game/vehicles/comers.h"
#include "game/animals/wild_places.h"
#include "game/common/enters_world.h"

class Rig;
class TerrainView;

class Wildlife : public Node3D, public EntersWorld {
public:
    Wildlife();
    void ground_ready(const Transform& newcomers_place) override { _on_ground = true; }

    struct Beast {
        WildPlace place;  // `at` moves on
        Rig* figure = nullptr;
        Vec3 target{0};
        float yaw = 0, left_s = 0, speed = 0;  // speed: 0 stands
        float owed_s = 0, half_m = 0;          // half_m: from its middle to its nose
        bool shies = false;                    // it is on its way out of somebody's
    };
    const std::vector<Beast>& beasts() const { return _beasts; }
    int seen_count() const;

private:
    void frame(float delta_s) override;
    void place_herds();
    void stream(const Vec3& eye);
    bool show(Beast& beast);
    void live(Beast& beast, float delta_s);
    const Comer* comer_to(const Beast& beast, const Vec3& place) const;
    bool is_taken(const Beast& beast, const Vec3& next) const;
    bool touches_tree(const Beast& beast, float half_m) const;
    bool reaches(const Beast& beast, const Vec3& goal);
    void shy_away(Beast& beast, const Comer& comer);
    void push_aside(Beast& beast);
    void stand(Beast& beast);
    void set_out(Beast& beast);
    void play(Beast& beast, const char* clip, float speed = 1);

    std::vector<Beast> _beasts;
    std::vector<Comer> _comers;  // near the player, in this frame
    GroundHeight _height;
    Random _chance;
    bool _on_ground = false, _placed = false;
    float _stream_s = 0;
    uint32_t _turn = 0;
};
