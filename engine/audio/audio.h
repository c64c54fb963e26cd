// Audio: the service that mixes all sounds. Buses carry volumes; what is heard depends on the ear's place.
// The mixing runs in the sound device's callback and never sees a node. Without a device, or while it is
// gone, time goes on in silence and every sound ends when it should.
//
//   auto* audio = tree.add_service<Audio>(AudioOutput::device);
//   audio->bus(id("SFX")).set_volume(0.8f);
//   audio->set_ear(camera);
#pragma once

#include "base/id.h"
#include "engine/audio/sound.h"
#include "engine/scene/node3d.h"

#include <memory>
#include <vector>

enum class AudioOutput : uint8_t { device, memory };

// Volumes in decibels: 0 unchanged, -6 half, below -80 nothing.
float decibels(float volume);  // 20 log10, from 0.0001 on
float volume_of(float decibels);

struct Voices;

// "Master", "SFX", "Voice". Made when first asked for; all send to "Master".
class AudioBus {
public:
    Id name() const { return _name; }
    int number() const { return _number; }  // in the order of their making
    void set_volume(float volume);          // 0..1 as a slider gives it; 0.001 and less mutes
    void set_db(float db);
    void set_mute(bool on);
    float db() const { return _db; }
    bool muted() const { return _muted; }

private:
    friend class Audio;
    AudioBus(Voices& voices, Id name, int number) : _voices(&voices), _name(name), _number(number) {}
    void tell();

    Voices* _voices;
    Id _name;
    int _number;
    float _db = 0;
    bool _muted = false;
};

// The computer's microphones, as its system names them; none in the browser, which asks the player itself.
std::vector<std::string> microphone_names();

class Audio : public Node {
public:
    explicit Audio(AudioOutput output = AudioOutput::device);
    ~Audio() override;

    AudioBus& bus(Id name);
    const std::vector<std::unique_ptr<AudioBus>>& buses() const { return _buses; }

    // Who hears: the camera mostly. Another node may take over and gives it back with nullptr. Without an ear
    // no positional sound is heard.
    void set_ear(Node3D* camera) { _camera = camera; }
    void set_ear_instead(Node3D* node) { _instead = node; }
    Node3D* ear() const;

    int rate() const;  // frames a second that leave the mixer
    bool has_device() const;
    // AudioOutput::memory: the next part of the mix, left and right in turn. Time passes only by this.
    std::vector<float> hear(float seconds);

    Voices& voices() { return *_voices; }  // for the players' own source

private:
    void frame(float delta_s) override;

    std::vector<std::unique_ptr<AudioBus>> _buses;
    std::unique_ptr<Voices> _voices;
    Weak<Node3D> _camera, _instead;
};
