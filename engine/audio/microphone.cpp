/*
 * Opens a recorder on demand and hands each frame's samples to the listeners of heard. use()
 * refills _need_s, which frame() counts down, closing at zero. While there is need, a closed
 * microphone is tried again at most once every RETRY_S. With AudioOutput::memory no device is
 * touched and record() cuts the samples out of _words.
 */
#include "engine/audio/microphone.h"

#include "base/log.h"

#include <algorithm>

constexpr float RETRY_S = 1;

Microphone::Microphone(AudioOutput kind) : Node("Microphone"), _kind(kind) {
    set_mode(NodeMode::always);
    run_frames(true, -20000);  // before all who listen
}

Microphone::~Microphone() { close(); }

void Microphone::choose(const std::string& device) {
    if (device == _chosen) return;
    _chosen = device;
    if (!_open) return;
    close();
    try_open();
}

bool Microphone::use() {
    _need_s = REST_S;
    if (!_open && _retry_s <= 0) try_open();
    return _open;
}

bool Microphone::try_open() {
    _retry_s = RETRY_S;
    if (_kind == AudioOutput::memory) return _open = _present;
    const std::vector<std::string> names = microphone_names();
    const bool there = std::find(names.begin(), names.end(), _chosen) != names.end();
    // A name that is not listed, or fails to open, falls back to the system's choice.
    _open = (there && open_device(_chosen)) || open_device("");
    if (!_open) log_info("[audio] no microphone");
    return _open;
}

void Microphone::close() {
    if (_device) close_device();
    _open = false;
}

void Microphone::frame(float delta_s) {
    _retry_s -= delta_s;
    if (_need_s <= 0) return;
    if ((_need_s -= delta_s) <= 0) return close();
    if (_open && !(_kind == AudioOutput::memory ? _present : device_works())) {
        log_info("[audio] the microphone has gone");
        close();
    }
    if (!_open && (_retry_s > 0 || !try_open())) return;
    _samples.clear();
    if (_kind == AudioOutput::memory) record(delta_s);
    else take_samples();
    if (!_samples.empty()) heard(_samples);
}

void Microphone::record(float delta_s) {
    const auto count = static_cast<size_t>(delta_s * RATE + 0.5f);
    for (size_t i = 0; i < count; ++i, _said += 1.0 / RATE) {
        // _said counts seconds, so words of another rate keep their speed: at 0.5 s, words of
        // 24000 are read at frame 12000. Multiplying by the channels picks the first one; past the
        // end comes silence.
        const auto at = _words ? static_cast<size_t>(_said * _words->rate) * static_cast<size_t>(_words->channels) : 0;
        _samples.push_back(_words && at < _words->samples.size() ? static_cast<float>(_words->samples[at]) / 32768 : 0);
    }
}
