// ClipPlayer: plays the clips of named libraries on one figure. Clips are found by bone names, so all figures
// with the same names share them. How a clip loops belongs to the player, never to the clip.
//
//   clips.add_library("ual1", load_model("assets/animations/.../UAL1.glb"));
//   clips.play("ual1/Walk", {.loop = ClipLoop::always, .speed = 1.2f});
//   clips.finished.connect(this, &Figure::clip_over);   // told of single runs only, with the clip's key
#pragma once

#include "base/id.h"
#include "base/signal.h"
#include "engine/animation/pose.h"

#include <string>

enum class ClipLoop : uint8_t { once, always };

struct PlayClip {
    ClipLoop loop = ClipLoop::once;
    float speed = 1;       // below 0: backward
    float from = 0;        // seconds
    float blend_s = 0.1f;  // eases the picture over from the last pose; nothing else waits for it. At most 0.15
};

struct ClipTable;

class ClipPlayer {
public:
    explicit ClipPlayer(const Skeleton& skeleton);  // which must outlive it
    ~ClipPlayer();

    // --- libraries, asked in the order in which they came ---
    bool add_library(std::string name, ModelPtr model);  // false when the name is taken
    bool has_library(std::string_view name) const;
    std::vector<std::string> clip_names(std::string_view library) const;
    bool has(std::string_view key) const { return find(key).clip != nullptr; }
    float length_of(std::string_view key) const;  // 0 when missing

    // --- playing ---
    // Starts from the beginning, also when it is playing already. False when there is no such clip: what plays goes on.
    bool play(std::string_view key, const PlayClip& how = {});
    void stop();  // the pose stays
    void pause();
    void resume();
    void set_speed(float speed) { _speed = speed; }
    float speed() const { return _speed; }
    void jump_to(float seconds);  // the pose follows at once, see Rig::pose_now

    // The running clip's key; "" while paused, after stop() and once a single run is over. Its last pose stays.
    const std::string& current() const;
    const std::string& assigned() const { return _key; }  // also while paused or over
    bool playing() const { return _state == State::runs; }
    bool paused() const { return _state == State::paused; }
    float length() const { return _now.clip ? _now.clip->length : 0; }
    float position() const { return _time; }

    Signal<const std::string&> finished;

    // For the rig. advance() moves the time, tells what ended, and says whether the pose has changed.
    bool advance(float delta_s);
    void write(Pose& pose, float delta_s);
    // These bones stay at rest whatever a clip says.
    void keep_at_rest(std::vector<bool> bones) { _at_rest = std::move(bones); }

private:
    enum class State : uint8_t { idle, runs, paused, over };
    struct Library {
        std::string name;
        std::shared_ptr<const ClipTable> clips;  // shared by all players
        std::vector<int> bones;                  // the clips' bones in this skeleton; -1: none
    };
    struct Found {
        const Library* library = nullptr;
        const Clip* clip = nullptr;
    };
    Found find(std::string_view key) const;

    const Skeleton* _skeleton;
    std::vector<std::unique_ptr<Library>> _libraries;
    Found _now;
    std::string _key;
    std::vector<bool> _at_rest;
    std::vector<Transform> _from;  // the pose that is being left
    float _time = 0, _speed = 1, _blend_left = 0, _blend_s = 0;
    State _state = State::idle;
    bool _loops = false, _leaving = false, _wrote = false;
};
