/*
 * Keeps the buses and passes their volumes, the ear and the passing of time on to Voices, which
 * holds the mixer. With a device, each frame tends it and lets the voices run on silently while it
 * is not open. Without one, frames move no sound forward; hear() mixes the stretch asked for and
 * then collects the sounds that ended in it.
 */
#include "engine/audio/audio.h"

#include "base/log.h"
#include "engine/audio/sound_device.h"
#include "engine/audio/voices.h"

#include <algorithm>

// The floor keeps log10 away from zero: volume 0 becomes about -80 dB.
float decibels(float volume) { return 20 * std::log10(std::max(volume, 0.0001f)); }
float volume_of(float db) { return db <= -80 ? 0 : std::pow(10.0f, db / 20); }

void AudioBus::set_volume(float volume) {
    _db = decibels(volume);
    // This overrides an earlier set_mute(): 0.5 makes a muted bus heard again. The negated test
    // mutes NaN as well.
    _muted = !(volume > 0.001f);
    tell();
}

void AudioBus::set_db(float db) {
    _db = finite(db) ? std::min(db, 24.0f) : 0;
    tell();
}

void AudioBus::set_mute(bool on) {
    _muted = on;
    tell();
}

void AudioBus::tell() {
    MixOrder order{MixOrder::Kind::bus, static_cast<uint8_t>(_number)};
    order.left = _muted ? 0 : volume_of(_db);
    _voices->tell(order);
}

Audio::Audio(AudioOutput output) : Node("Audio"), _voices(std::make_unique<Voices>()) {
    if (output == AudioOutput::device) _voices->device = std::make_unique<SoundDevice>(_voices->mixer);
    // Made first, so "Master" has number 0 and is what bus() falls back on when there is no room.
    bus(id("Master"));
    set_mode(NodeMode::always);
    run_frames(true, 20000);  // when everybody stands where the picture will show them
}

Audio::~Audio() {
    _voices->device.reset();  // it reads what the rest of the voices holds
}

AudioBus& Audio::bus(Id name) {
    for (const auto& bus : _buses)
        if (bus->name() == name) return *bus;
    if (_buses.size() == Mixer::BUSES) {
        log_error("[audio] too many buses: %s plays on Master", name.c_str());
        return *_buses[0];
    }
    return *_buses.emplace_back(new AudioBus(*_voices, name, static_cast<int>(_buses.size())));
}

Node3D* Audio::ear() const {
    for (Node3D* node : {_instead.get(), _camera.get()})
        if (node && node->inside()) return node;
    return nullptr;
}

int Audio::rate() const { return _voices->mixer.rate(); }
bool Audio::has_device() const { return _voices->device && _voices->device->open(); }

void Audio::frame(float delta_s) {
    _voices->hear_of_ends();
    _voices->follow_ear(ear());
    if (!_voices->device) return;
    _voices->device->tend(delta_s);
    if (!_voices->device->open()) _voices->pass_silently(delta_s);
}

std::vector<float> Audio::hear(float seconds) {
    // Rounded to whole frames of two samples: at a rate of 48000, 0.01 s gives 480 frames and 960
    // floats.
    std::vector<float> out(static_cast<size_t>(seconds * static_cast<float>(rate()) + 0.5f) * 2);
    _voices->follow_ear(ear());
    _voices->mixer.mix(out.data(), static_cast<int>(out.size() / 2));
    _voices->hear_of_ends();
    return out;
}
