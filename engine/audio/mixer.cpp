#include "engine/audio/mixer.h"

#include "engine/audio/live_sound.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float UNIT = 1.0f / 32768;

// A curve through four neighbours; between the middle two.
inline float curve(float a, float b, float c, float d, float t) {
    const float slope = 0.5f * (c - a), bend = a - 2.5f * b + 2 * c - 0.5f * d, twist = 0.5f * (d - a) + 1.5f * (b - c);
    return ((twist * t + bend) * t + slope) * t + b;
}

// Many loud sounds at once are bent down instead of cut off.
inline float soften(float v) {
    constexpr float KNEE = 0.8f;
    const float size = std::fabs(v);
    if (size <= KNEE) return v;
    const float over = size - KNEE, room = 1 - KNEE;
    return std::copysign(KNEE + room * over / (over + room), v);
}

}  // namespace

void Mixer::obey(const MixOrder& order) {
    if (order.kind == MixOrder::Kind::bus) {
        _buses[order.slot].want = order.left;
        return;
    }
    Voice& v = _voices[order.slot];
    switch (order.kind) {
    case MixOrder::Kind::start:
        v.sound = order.sound;
        v.at = order.seconds * order.sound->rate;
        v.pitch = order.pitch;
        v.want_left = order.left;
        v.want_right = order.right;
        v.bus = order.bus;
        v.loop = order.loop;
        v.paused = v.stopping = false;
        v.fresh = true;
        v.near = {};
        break;
    case MixOrder::Kind::stop: v.stopping = true; break;
    case MixOrder::Kind::pause: v.paused = true; break;
    case MixOrder::Kind::resume: v.paused = false; break;
    case MixOrder::Kind::loudness:
        v.want_left = order.left;
        v.want_right = order.right;
        break;
    case MixOrder::Kind::pitch: v.pitch = order.pitch; break;
    case MixOrder::Kind::jump:
        if (v.sound) v.at = order.seconds * v.sound->rate;
        break;
    case MixOrder::Kind::bus: break;
    }
}

void Mixer::mix(float* out, int frames) {
    MixOrder order;
    while (orders.take(order)) obey(order);
    for (int done = 0; done < frames; done += BLOCK) mix_block(out + done * 2, std::min(BLOCK, frames - done));
}

void Mixer::mix_block(float* out, int frames) {
    uint32_t used = 1;
    std::fill_n(_sums[0].begin(), frames * 2, 0.0f);
    for (size_t i = 0; i < _voices.size(); ++i) {
        Voice& v = _voices[i];
        if (!v.sound) continue;
        // Silence is faded in and out, over one block, so that nothing clicks.
        const bool silent = v.paused || v.stopping;
        const float left = v.want_left, right = v.want_right;
        if (silent) v.want_left = v.want_right = 0;
        if (v.fresh) {
            v.left = v.want_left;
            v.right = v.want_right;
            v.fresh = false;
        }
        bool goes_on = true;
        if (!silent || v.left != 0 || v.right != 0) {
            if (!(used >> v.bus & 1)) std::fill_n(_sums[v.bus].begin(), frames * 2, 0.0f);
            used |= 1u << v.bus;
            goes_on = v.sound->live ? add_live(v, _sums[v.bus].data(), frames) : add_voice(v, _sums[v.bus].data(), frames);
        }
        v.position_s.store(static_cast<float>(v.at / v.sound->rate), std::memory_order_relaxed);
        if (v.paused) {
            v.want_left = left;
            v.want_right = right;
        }
        if (goes_on && !v.stopping) continue;
        if (ended.put({static_cast<uint8_t>(i), !v.stopping})) v.sound = nullptr;
    }
    for (size_t b = _buses.size(); b-- > 0;) {
        Bus& bus = _buses[b];
        const float step = (bus.want - bus.loudness) / static_cast<float>(frames);
        if (used >> b & 1) {
            float loudness = bus.loudness;
            for (int i = 0; i < frames; ++i) {
                loudness += step;
                const float l = _sums[b][i * 2] * loudness, r = _sums[b][i * 2 + 1] * loudness;
                if (b) {
                    _sums[0][i * 2] += l;
                    _sums[0][i * 2 + 1] += r;
                } else {
                    out[i * 2] = soften(l);
                    out[i * 2 + 1] = soften(r);
                }
            }
        }
        bus.loudness = bus.want;
    }
}

bool Mixer::add_live(Voice& v, float* bus, int frames) const {
    const double step = static_cast<double>(v.sound->rate) / _rate * v.pitch;
    const float left_step = (v.want_left - v.left) / static_cast<float>(frames),
                right_step = (v.want_right - v.right) / static_cast<float>(frames);
    for (int i = 0; i < frames; ++i) {
        for (v.at += step; v.at >= 1; v.at -= 1) v.near = {v.near[1], v.near[2], v.near[3], v.sound->live->next()};
        const float value = curve(v.near[0], v.near[1], v.near[2], v.near[3], static_cast<float>(v.at));
        v.left += left_step;
        v.right += right_step;
        bus[i * 2] += value * v.left;
        bus[i * 2 + 1] += value * v.right;
    }
    v.left = v.want_left;
    v.right = v.want_right;
    return true;
}

bool Mixer::add_voice(Voice& v, float* bus, int frames) {
    const Sound& sound = *v.sound;
    const int64_t count = sound.frames();
    if (count == 0) return false;
    const double step = static_cast<double>(sound.rate) / _rate * v.pitch;
    const bool stereo = sound.channels == 2, silent = v.left == 0 && v.right == 0 && v.want_left == 0 && v.want_right == 0;
    const float left_step = (v.want_left - v.left) / static_cast<float>(frames),
                right_step = (v.want_right - v.right) / static_cast<float>(frames);
    const int16_t* samples = sound.samples.data();
    auto wrapped = [&](int64_t i) -> int64_t { return v.loop ? ((i % count) + count) % count : std::clamp<int64_t>(i, 0, count - 1); };
    for (int i = 0; i < frames;) {
        if (v.at >= static_cast<double>(count)) {
            if (!v.loop) return false;
            v.at = std::fmod(v.at, static_cast<double>(count));
        }
        if (silent) {  // too far away to be heard: only its time goes on
            v.at += step * frames;
            return v.loop || v.at < static_cast<double>(count);
        }
        const int64_t at = static_cast<int64_t>(v.at);
        // As many as have both their neighbours in the sound itself.
        const double room = static_cast<double>(count - 3) - v.at;
        int run = at >= 1 && room > 0 ? std::min(frames - i, static_cast<int>(std::min(room / step, 1e6)) + 1) : 0;
        if (run > 0 && v.at + step * (run - 1) >= static_cast<double>(count - 2)) --run;
        const bool edge = run <= 0;
        if (edge) run = 1;
        for (int k = 0; k < run; ++k, ++i) {
            const int64_t n = static_cast<int64_t>(v.at);
            const float t = static_cast<float>(v.at - static_cast<double>(n));
            const int64_t a = edge ? wrapped(n - 1) : n - 1, b = n, c = edge ? wrapped(n + 1) : n + 1, d = edge ? wrapped(n + 2) : n + 2;
            v.left += left_step;
            v.right += right_step;
            if (stereo) {
                bus[i * 2] += curve(samples[a * 2], samples[b * 2], samples[c * 2], samples[d * 2], t) * UNIT * v.left;
                bus[i * 2 + 1] += curve(samples[a * 2 + 1], samples[b * 2 + 1], samples[c * 2 + 1], samples[d * 2 + 1], t) * UNIT * v.right;
            } else {
                const float value = curve(samples[a], samples[b], samples[c], samples[d], t) * UNIT;
                bus[i * 2] += value * v.left;
                bus[i * 2 + 1] += value * v.right;
            }
            v.at += step;
        }
    }
    v.left = v.want_left;
    v.right = v.want_right;
    return v.loop || v.at < static_cast<double>(count);
}
