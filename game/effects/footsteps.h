// FootstepSfx: the steps of the local player, in time with the legs, on grass or on hard ground. A child of the body;
// its owner calls tick on every fixed step.
#pragma once

#include "engine/animation/rig.h"
#include "engine/audio/sound_player.h"
#include "engine/physics/walking_body.h"

class FootstepSfx : public Node {
public:
    explicit FootstepSfx(const WalkingBody& body) : Node("FootstepSfx"), _body(body), _player(add<SoundPlayer>("FootstepPlayer")) {}

    // `legs`: whose clip they keep time with; nullptr: by the way walked.
    void tick(float delta_s, bool moving_on_floor, bool sprinting, const Rig* legs);
    int steps() const { return _steps; }

private:
    bool tick_by_clip(const ClipPlayer& clips, bool sprinting);
    void step(bool sprinting);

    const WalkingBody& _body;  // the parent, which outlives this node
    SoundPlayer* _player;
    float _walked = 0;
    int _half = -1;  // of the walk's cycle; -1: none yet
    int _steps = 0;
};
