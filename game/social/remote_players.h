// RemotePlayers: all other players of the session as figures in the world. One message of presence touches one
// figure, once a frame. The nearest ones find the ground with their feet; far ones move at a third of the frames,
// and unseen ones not at all.
#pragma once

#include "game/common/people.h"

#include <unordered_map>
#include <vector>

class Avatar;
class GameNet;
class LocalPlayer;

class RemotePlayers : public Node3D, public ShowsPeople {
public:
    RemotePlayers();

    int foot_ik_max = 10;      // at most so many ...
    float foot_ik_range = 25;  // ... and only so near to the camera, in metres
    float anim_far_range = 30;
    int anim_far_div = 3;

    Avatar* avatar(int64_t user_id) const;  // nullptr: not here
    Node3D* person(int64_t user_id) const override;
    int avatar_count() const { return static_cast<int>(_avatars.size()); }

private:
    struct View;  // of the camera, in this frame
    void ready() override;
    void frame(float delta_s) override;
    void mark(int64_t user_id);
    void update(GameNet& net);
    void update_one(GameNet& net, int64_t user_id);
    void choose_feet(const View& view);
    Vec3 room_beside_others(const Avatar& one, const LocalPlayer* me) const;

    std::unordered_map<int64_t, Avatar*> _avatars;  // children
    std::vector<int64_t> _changed;
    bool _all_changed = false;
    float _refresh_s = 0;
};
