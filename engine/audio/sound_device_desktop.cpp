#include "engine/audio/audio.h"
#include "engine/audio/sound_device.h"

#include "base/log.h"

#include <SDL.h>

#include <algorithm>

bool SoundDevice::try_open() {
    if (!_started && SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return false;
    _started = true;
    SDL_AudioSpec want{}, have{};
    want.freq = 48000;
    want.format = AUDIO_F32SYS;
    want.channels = 2;
    want.samples = 512;
    want.userdata = _mixer;
    want.callback = [](void* mixer, Uint8* out, int bytes) {
        static_cast<Mixer*>(mixer)->mix(reinterpret_cast<float*>(out), bytes / static_cast<int>(2 * sizeof(float)));
    };
    _device = SDL_OpenAudioDevice(nullptr, 0, &want, &have, SDL_AUDIO_ALLOW_FREQUENCY_CHANGE);
    if (!_device) return false;
    _mixer->set_rate(have.freq);  // before the device begins to ask
    SDL_PauseAudioDevice(_device, 0);
    return true;
}

void SoundDevice::close() {
    if (_device) SDL_CloseAudioDevice(_device);
    _device = 0;
    if (_started) SDL_QuitSubSystem(SDL_INIT_AUDIO);
    _started = false;
}

void SoundDevice::tend(float delta_s) {
    if (_device) {
        if (SDL_GetAudioDeviceStatus(_device) != SDL_AUDIO_STOPPED) return;
        log_info("[audio] the sound device has gone");
        close();
        _next_try_s = 1;
        _patience_s = 2;
        _told = false;
        return;
    }
    if ((_next_try_s -= delta_s) > 0) return;
    if (try_open()) {
        log_info("[audio] sound at %d Hz", _mixer->rate());
        return;
    }
    if (!std::exchange(_told, true)) log_info("[audio] no sound device: %s", SDL_GetError());
    close();
    _next_try_s = _patience_s;
    _patience_s = std::min(_patience_s * 2, 60.0f);
}

std::vector<std::string> microphone_names() {
    std::vector<std::string> names;
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return names;
    for (int i = 0; i < SDL_GetNumAudioDevices(1); ++i)
        if (const char* name = SDL_GetAudioDeviceName(i, 1)) names.emplace_back(name);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
    return names;
}
