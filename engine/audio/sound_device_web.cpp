// The browser's sound. Pages may not sound before the player has pressed something: until then the browser
// holds its clock, so the device counts as closed and time goes on in silence.
#include "engine/audio/audio.h"
#include "engine/audio/sound_device.h"

#include "base/log.h"

#include <emscripten.h>

namespace {

Mixer* g_mixer = nullptr;  // the page has one sound device

}  // namespace

extern "C" EMSCRIPTEN_KEEPALIVE void tillbrook_mix(float* out, int frames) {
    if (g_mixer) g_mixer->mix(out, frames);
}

// clang-format off
EM_JS(int, open_page_sound, (), {
    const Context = window.AudioContext || window.webkitAudioContext;
    if (!Context) return 0;
    const frames = 1024;
    const context = new Context({latencyHint: 'interactive'});
    const node = context.createScriptProcessor(frames, 0, 2);
    const room = _malloc(frames * 8);
    node.onaudioprocess = function(event) {
        if (document.hidden && globalThis.tbListen) globalThis.tbListen();  // frames are rare then
        _tillbrook_mix(room, frames);
        const left = event.outputBuffer.getChannelData(0), right = event.outputBuffer.getChannelData(1);
        const mixed = HEAPF32.subarray(room >> 2, (room >> 2) + frames * 2);
        for (let i = 0; i < frames; ++i) {
            left[i] = mixed[2 * i];
            right[i] = mixed[2 * i + 1];
        }
    };
    node.connect(context.destination);
    const wake = function() { if (context.state != 'running') context.resume(); };
    for (const kind of ['pointerdown', 'keydown', 'touchend', 'focus']) window.addEventListener(kind, wake, true);
    wake();  // some pages may sound at once, or have been pressed already
    Module.tillbrookSound = {context: context, node: node, room: room, wake: wake};
    return context.sampleRate;
});
EM_JS(int, page_sound_runs, (), { return Module.tillbrookSound && Module.tillbrookSound.context.state == 'running' ? 1 : 0; });
EM_JS(void, close_page_sound, (), {
    const sound = Module.tillbrookSound;
    if (!sound) return;
    for (const kind of ['pointerdown', 'keydown', 'touchend', 'focus']) window.removeEventListener(kind, sound.wake, true);
    sound.node.disconnect();
    sound.node.onaudioprocess = null;
    sound.context.close();
    _free(sound.room);
    Module.tillbrookSound = null;
});
// clang-format on

bool SoundDevice::try_open() {
    const int rate = open_page_sound();
    if (!rate) return false;
    _mixer->set_rate(rate);
    g_mixer = _mixer;
    return true;
}

void SoundDevice::close() {
    if (_started) close_page_sound();
    if (g_mixer == _mixer) g_mixer = nullptr;
    _started = false;
    _device = 0;
}

void SoundDevice::tend(float) {
    if (!_started && !std::exchange(_told, true)) {
        _started = try_open();
        if (!_started) log_info("[audio] this browser has no sound");
    }
    _device = _started && page_sound_runs() ? 1 : 0;
}

std::vector<std::string> microphone_names() { return {}; }
