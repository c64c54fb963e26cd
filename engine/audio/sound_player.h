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
    float pitch = 1;    // also the speed
    bool loop = false;  // of this player; the sound itself knows nothing of it
    float from = 0;     // seconds
};

// What both kinds of players do.
class SoundSource {
public:
    explicit SoundSource(Node& owner) : _owner(&owner) {}
    virtual ~SoundSource() { stop(); }
    SoundSource(const SoundSource&) = delete;

    // Outside the tree the sound begins on entering.
    void play(SoundPtr sound, const PlaySound& how = {});
    void stop();
    void set_paused(bool on);
    void set_db(float db) { _how.db = db; }
    void set_pitch(float pitch);  // 0.05 to 20
    void jump_to(float seconds);

    bool playing() const { return _voice >= 0 || _waiting; }  // also while paused
    bool paused() const { return _paused; }
    float position() const;  // seconds, as far as it was mixed
    float db() const { return _how.db; }
    float pitch() const { return _how.pitch; }
    const SoundPtr& sound() const { return _sound; }

    Signal<> finished;  // the sound came to its end; stop() and a new sound do not tell it

protected:
    void begin_waiting();
    // Loudness on the left and on the right, for whoever hears from there.
    virtual Vec2 heard_from(const Node3D* ear) const { return {1, 1}; }

private:
    friend struct Voices;
    Audio* audio() const;

    Node* _owner;
    SoundPtr _sound;
    PlaySound _how;
    int _voice = -1;
    bool _paused = false, _waiting = false;
};

class SoundPlayer : public Node, public SoundSource {
public:
    explicit SoundPlayer(std::string name = {}) : Node(std::move(name)), SoundSource(static_cast<Node&>(*this)) {}
    using Node::stop;
    using SoundSource::stop;

protected:
    void entering() override;
    void left() override;
};

struct SoundReach {
    float farthest = 28;  // metres; silent from there on
    float unit = 10;      // full loudness up to here, half of it at twice the distance
};

// Fades with the distance from the ear and comes from its side.
class SoundPlayer3D : public Node3D, public SoundSource {
public:
    explicit SoundPlayer3D(const SoundReach& reach = {}, std::string name = {})
        : Node3D(std::move(name)), SoundSource(static_cast<Node&>(*this)), reach(reach) {}
    using Node::stop;
    using SoundSource::stop;

    SoundReach reach;

protected:
    void entering() override;
    void left() override;
    Vec2 heard_from(const Node3D* ear) const override;
};

// Plays a sound below the node and frees the player when it is over.
SoundPlayer* play_once(Node& parent, SoundPtr sound, const PlaySound& how = {});
SoundPlayer3D* play_once_at(Node& parent, const Vec3& world_place, SoundPtr sound, const SoundReach& reach, const PlaySound& how = {});
// A little higher or lower each time, for sounds that are heard often.
PlaySound varied(PlaySound how = {}, float lowest = 0.96f, float highest = 1.04f);
