// Nodes that play one sound at a time. A new sound cuts the former; a player that leaves the tree falls silent.
//
//   play_once(*this, click, {.bus = id("SFX"), .db = -3});                   // frees itself when over
//   auto* song = add<SoundPlayer3D>(SoundReach{.farthest = 28, .unit = 10});
//   song->play(music, {.db = 2, .loop = true});
#pragma once

#include "base/signal.h"
#include "engine/audio/audio.h"

struct PlaySound {
    Id bus = id("SFX");
    float db = 0;
    float pitch = 1;           // also the speed
    bool loop = false;         // of this player; the sound itself knows nothing of it
    float from = 0;            // seconds
};

// What both kinds of players do.
class SoundSource {
public:
    explicit SoundSource(Node& owner) : _owner(&owner) {}
    ~SoundSource() { stop(); }

    void play(SoundPtr sound, const PlaySound& how = {});
    void stop();
    void set_paused(bool on);
    void set_db(float db);
    void set_pitch(float pitch);
    void jump_to(float seconds);

    bool playing() const { return _number != 0; }    // also while paused
    bool paused() const { return _paused; }
    float position() const;                          // seconds, as far as it was mixed
    float db() const { return _how.db; }
    float pitch() const { return _how.pitch; }
    const SoundPtr& sound() const { return _sound; }

    Signal<> finished;         // the sound came to its end; stop() and a new sound do not tell it

private:
    friend class Audio;
    Node* _owner;
    SoundPtr _sound;
    PlaySound _how;
    uint32_t _number = 0;      // of the mixer's voice; 0: silent
    bool _paused = false;
};

class SoundPlayer : public Node, public SoundSource {
public:
    explicit SoundPlayer(std::string name = {}) : Node(std::move(name)), SoundSource(static_cast<Node&>(*this)) {}

protected:
    void left() override;
};

struct SoundReach {
    float farthest = 28;       // metres; silent from there on
    float unit = 10;           // full loudness up to here, half of it at twice the distance
};

// Fades with the distance from the ear and comes from its side.
class SoundPlayer3D : public Node3D, public SoundSource {
public:
    explicit SoundPlayer3D(const SoundReach& reach = {}, std::string name = {})
        : Node3D(std::move(name)), SoundSource(static_cast<Node&>(*this)), reach(reach) {}

    SoundReach reach;

protected:
    void left() override;
};

// Plays a sound below the node and frees the player when it is over.
SoundPlayer* play_once(Node& parent, SoundPtr sound, const PlaySound& how = {});
SoundPlayer3D* play_once_at(Node& parent, const Vec3& world_place, SoundPtr sound, const SoundReach& reach, const PlaySound& how = {});
// A little louder or softer, higher or lower each time: -6 to +2 dB, pitch 0.96 to 1.04.
PlaySound varied(PlaySound how = {});
