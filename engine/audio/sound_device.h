// The computer's sound device, as far as there is one. It may vanish and come back at any time.
#pragma once

#include "engine/audio/mixer.h"

class SoundDevice {
public:
    explicit SoundDevice(Mixer& mixer) : _mixer(&mixer) {}
    ~SoundDevice() { close(); }
    SoundDevice(const SoundDevice&) = delete;

    // Looks after it: finds out that it has gone, and tries again now and then.
    void tend(float delta_s);
    bool open() const { return _device != 0; }

private:
    bool try_open();
    void close();

    Mixer* _mixer;
    uint32_t _device = 0;
    float _next_try_s = 0, _patience_s = 2;
    bool _started = false, _told = false;
};
