#include "engine/audio/live_sound.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float SEAM_FADE = 0.985f, SWING_FADE = 0.97f;
constexpr size_t LATE_PIECES = 8;   // whatever comes after so short a gap belongs to the same words,
constexpr size_t PAUSE_PIECES = 8;  // unless it was so long quiet before
constexpr float INAUDIBLE = 0.0125f;
constexpr size_t EVEN_PIECES = 500;  // after so many without a gap less has to lie ready

}  // namespace

void LiveSound::put(const int16_t* piece) {
    const size_t at = _put.load(std::memory_order_relaxed);
    if (at + _piece - _taken.load(std::memory_order_acquire) > ROOM) return;  // nobody listens
    for (size_t i = 0; i < _piece; ++i) _samples[(at + i) % ROOM] = piece[i];
    _put.store(at + _piece, std::memory_order_release);
}

int LiveSound::waiting() const {
    return static_cast<int>((_put.load(std::memory_order_acquire) - _taken.load(std::memory_order_acquire)) / _piece);
}

// Enough lies ready, or nothing follows and these are the last words.
bool LiveSound::may_begin(size_t put) {
    ++_dry;
    if (put != _seen) {
        _seen = put;
        _quiet = 0;
    }
    const size_t ready = put - _taken.load(std::memory_order_relaxed);
    if (ready == 0) return false;
    return ready >= _enough * _piece || ++_quiet >= _enough * _piece;
}

float LiveSound::next() {
    const size_t put = _put.load(std::memory_order_acquire);
    size_t taken = _taken.load(std::memory_order_relaxed);
    bool seam = false;
    if (_flowing && taken == put) {
        _flowing = false;
        _dry = 0;
        _seen = put;
        seam = true;
    } else if (!_flowing && may_begin(put)) {
        // It had run dry within the words: they come unevenly.
        if (_dry < LATE_PIECES * _piece && taken > 0 && _still < PAUSE_PIECES * _piece) _enough = std::min<size_t>(_enough + 1, MOST_READY);
        _flowing = true;
        _even = 0;
        seam = true;
    }
    float value = 0;
    if (_flowing) {
        const bool begins = taken % _piece == 0;
        if (begins && put - taken > MOST_WAITING * _piece) {
            taken = put - MOST_WAITING * _piece;
            seam = true;
        }
        value = static_cast<float>(_samples[taken % ROOM]) / 32768;
        // A piece was lost before this one: the curve jumps more than it ever did.
        seam |= begins && std::fabs(value - _last) > 2 * _swing + 0.002f;
        _taken.store(taken + 1, std::memory_order_release);
        _still = std::fabs(value) < INAUDIBLE ? _still + 1 : 0;
        if (++_even > EVEN_PIECES * _piece && _enough > READY) {
            --_enough;
            _even = 0;
        }
    }
    if (seam) _seam = _last - value;
    else _seam *= SEAM_FADE;
    value += _seam;
    _swing = std::max(std::fabs(value - _last), _swing * SWING_FADE);
    return _last = value;
}
