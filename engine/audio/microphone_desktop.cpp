/*
 * Records through SDL's own queue, without a callback: opening starts one channel of floats, and
 * each take_samples() drains what has gathered since the last.
 */
#include "engine/audio/microphone.h"

#include <SDL.h>

bool Microphone::open_device(const std::string& name) {
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return false;
    SDL_AudioSpec want{}, have{};
    want.freq = RATE;
    want.format = AUDIO_F32SYS;
    want.channels = 1;
    want.samples = 512;
    _device = SDL_OpenAudioDevice(name.empty() ? nullptr : name.c_str(), 1, &want, &have, 0);
    if (!_device) {
        // Each successful init needs its own quit: here when opening fails, otherwise in
        // close_device().
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
        return false;
    }
    // SDL opens devices paused, so nothing is recorded before this.
    SDL_PauseAudioDevice(_device, 0);
    return true;
}

bool Microphone::device_works() const { return SDL_GetAudioDeviceStatus(_device) != SDL_AUDIO_STOPPED; }

void Microphone::take_samples() {
    _samples.resize(SDL_GetQueuedAudioSize(_device) / sizeof(float));
    const size_t taken = SDL_DequeueAudio(_device, _samples.data(), static_cast<Uint32>(_samples.size() * sizeof(float)));
    // Cut to what was really delivered, so no zeros from the first resize are heard.
    _samples.resize(taken / sizeof(float));
}

void Microphone::close_device() {
    SDL_CloseAudioDevice(_device);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
    _device = 0;
}
