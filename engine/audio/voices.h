// The main thread's side of the mixer: who plays on which voice, and what it was told last.
#pragma once

#include "engine/audio/mixer.h"
#include "engine/audio/sound_player.h"

#include <deque>

class SoundDevice;

struct Voices {
    struct Voice {
        SoundSource* source = nullptr;  // nullptr: nobody asks any more, but the mixer may still read the sound
        SoundPtr sound;                 // none: the voice is free
        Vec2 told{0};
    };

    Voices();
    ~Voices();

    int start(SoundSource& source, int bus);  // -1 when all voices are busy
    void let_go(int voice);
    void tell(const MixOrder& order);
    void follow_ear(const Node3D* ear);  // loudness of all, as it is heard now
    void hear_of_ends();
    void pass_silently(float seconds);  // time goes on without a device

    Mixer mixer{48000};
    std::array<Voice, Mixer::VOICES> all;
    std::deque<MixOrder> waiting;  // the queue was full
    std::unique_ptr<SoundDevice> device;
    float silent_left = 0;
};
