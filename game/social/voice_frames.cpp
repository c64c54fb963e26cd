/*
 * Turns microphone samples into mu-law frames, and received frames back into 16-bit samples.
 * hear() filters the input, resamples it to VOICE_RATE and queues it; once 640 samples wait,
 * encode() levels and packs them, and the frame's peak decides whether it is sent. What does not
 * fill a frame stays queued for the next call. Filters, gain and queue carry over between calls,
 * so one encoder serves one stream, and begin() belongs between two recordings.
 */
#include "game/social/voice_frames.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int BIAS = 132, CLIP = 32635;
constexpr int START[] = {0, 132, 396, 924, 1980, 4092, 8316, 16764};  // of each exponent
constexpr float LOW_PASS_HZ = 14000, TAU_F = 6.2831853f;
constexpr float TARGET = 0.12f, LEAST_GAIN = 0.5f, MOST_GAIN = 4, KNEE = 0.8f;
constexpr float SPOKEN = 0.012f;
constexpr int AFTER_WORDS = 15;  // frames: the short stops inside of words are sent, too

// Leaves values up to KNEE alone and bends the rest towards 1 without going past it: 1.8 becomes
// 0.8 + 1 / 6 = 0.967.
float limited(float v) {
    const float size = std::fabs(v);
    if (size <= KNEE) return v;
    const float over = size - KNEE;
    return std::copysign(KNEE + over / (1 + 5 * over), v);
}

}  // namespace

// 1000 becomes 1132 with the bias; 1132 >> 10 is 1, so the exponent is 3, and the four bits below
// give 1. Decoded, that is 924 + 64 = 988.
uint8_t to_ulaw(int sample) {
    const int sign = sample < 0 ? 128 : 0, size = std::min(std::abs(sample), CLIP) + BIAS;
    int exponent = 7;
    while (exponent > 0 && !(size >> (exponent + 7))) --exponent;
    return static_cast<uint8_t>(~(sign | exponent << 4 | (size >> (exponent + 3) & 15)));
}

int from_ulaw(uint8_t byte) {
    const int bits = ~byte & 255, exponent = bits >> 4 & 7;
    const int size = START[exponent] + ((bits & 15) << (exponent + 3));
    return bits & 128 ? -size : size;
}

bool read_voice_frame(std::string_view bytes, int16_t (&samples)[FRAME_SAMPLES]) {
    const bool wide = bytes.size() == 2 * FRAME_SAMPLES;
    if (!wide && bytes.size() != FRAME_SAMPLES) return false;
    for (size_t i = 0; i < FRAME_SAMPLES; ++i)
        samples[i] = static_cast<int16_t>(wide ? static_cast<uint8_t>(bytes[2 * i]) | static_cast<uint8_t>(bytes[2 * i + 1]) << 8
                                               : from_ulaw(static_cast<uint8_t>(bytes[i])));
    return true;
}

void VoiceEncoder::begin() {
    const float gain = _own_gain;
    *this = {};
    _own_gain = gain;
}

// Averages, and as many samples as are due: a slow device's are repeated.
void VoiceEncoder::resample(float value, float step) {
    _sum += value;
    ++_count;
    // At 48000 Hz step is 1.5, so outputs average two inputs and one in turn; at 16000 Hz it is
    // 0.5, and every second output repeats _last.
    for (_at += 1; _at >= step; _at -= step) {
        if (_count > 0) _last = _sum / static_cast<float>(_count);
        _waiting.push_back(_last);
        _sum = 0;
        _count = 0;
    }
}

std::vector<std::string> VoiceEncoder::hear(const std::vector<float>& samples, int rate, float gain) {
    const float step = static_cast<float>(rate) / VOICE_RATE, keep = std::exp(-TAU_F * LOW_PASS_HZ / static_cast<float>(rate));
    for (const float in : samples) {
        _high_out = in - _high_in + 0.995f * _high_out;
        _high_in = in;
        _low += (1 - keep) * (_high_out - _low);
        resample(_low, step);
    }
    std::vector<std::string> frames;
    size_t done = 0;
    for (; _waiting.size() - done >= FRAME_SAMPLES; done += FRAME_SAMPLES) {
        std::string frame = encode(_waiting.data() + done, gain);
        // The loud frame uses up one of these 16 itself, which leaves 15 quiet ones.
        if (_peak >= SPOKEN) _frames_left = AFTER_WORDS + 1;
        if (_frames_left > 0 && _frames_left--) frames.push_back(std::move(frame));
    }
    _waiting.erase(_waiting.begin(), _waiting.begin() + static_cast<std::ptrdiff_t>(done));
    return frames;
}

std::string VoiceEncoder::encode(const float* frame, float gain) {
    float squares = 0;
    for (int i = 0; i < FRAME_SAMPLES; ++i) squares += frame[i] * frame[i];
    const float loudness = std::sqrt(squares / FRAME_SAMPLES);
    // Near silence must not drive the gain up, so it is passed over. At loudness 0.06 the goal is
    // 2, and a gain of 1 moves to 1.08.
    if (loudness > 0.001f) _own_gain += 0.08f * (std::clamp(TARGET / loudness, LEAST_GAIN, MOST_GAIN) - _own_gain);
    std::string bytes(FRAME_SAMPLES, '\0');
    _peak = 0;
    for (int i = 0; i < FRAME_SAMPLES; ++i) {
        const float value = limited(frame[i] * _own_gain * gain);
        _peak = std::max(_peak, std::fabs(value));
        bytes[static_cast<size_t>(i)] = static_cast<char>(to_ulaw(std::clamp(static_cast<int>(value * 32767), -32768, 32767)));
    }
    return bytes;
}
