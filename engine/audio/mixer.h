// Mixer: adds up voices into buses and buses into left and right. It runs wherever sound is needed: in the
// device's callback, or on the main thread when there is none. It knows sounds and numbers only.
//
// The main thread sends orders and hears of voices that ended; both go through queues without locks.
#pragma once

#include "engine/audio/sound.h"

#include <array>
#include <atomic>

template <class T, size_t ROOM> class OneWayQueue {  // one thread puts, one takes
public:
    bool put(const T& item) {
        const size_t at = _put.load(std::memory_order_relaxed);
        if (at - _taken.load(std::memory_order_acquire) == ROOM) return false;
        _items[at % ROOM] = item;
        _put.store(at + 1, std::memory_order_release);
        return true;
    }
    bool take(T& item) {
        const size_t at = _taken.load(std::memory_order_relaxed);
        if (at == _put.load(std::memory_order_acquire)) return false;
        item = _items[at % ROOM];
        _taken.store(at + 1, std::memory_order_release);
        return true;
    }

private:
    std::array<T, ROOM> _items{};
    std::atomic<size_t> _put{0}, _taken{0};
};

struct MixOrder {
    enum class Kind : uint8_t { start, stop, pause, resume, loudness, pitch, jump, bus };
    Kind kind;
    uint8_t slot = 0;  // of a voice, or a bus
    uint8_t bus = 0;
    bool loop = false;
    float left = 1, right = 1;  // loudness; a bus has only `left`
    float pitch = 1;
    double seconds = 0;
    const Sound* sound = nullptr;  // lives until the voice's end was told
};

class Mixer {
public:
    static constexpr int VOICES = 96, BUSES = 16;

    explicit Mixer(int rate) : _rate(rate) {}

    int rate() const { return _rate; }
    void set_rate(int rate) { _rate = rate; }  // only while nobody mixes
    void mix(float* out, int frames);          // left and right in turn

    OneWayQueue<MixOrder, 2048> orders;  // from the main thread
    struct Ended {
        uint8_t slot;
        bool by_itself;
    };
    OneWayQueue<Ended, 1024> ended;  // to the main thread
    float position(int slot) const { return _voices[slot].position_s.load(std::memory_order_relaxed); }

private:
    static constexpr int BLOCK = 256;
    struct Voice {
        const Sound* sound = nullptr;
        double at = 0;                // frames of the sound; of a live one since its last sample
        std::array<float, 4> near{};  // its last samples
        float pitch = 1, left = 0, right = 0, want_left = 0, want_right = 0;
        uint8_t bus = 0;
        bool loop = false, paused = false, stopping = false, fresh = false;
        std::atomic<float> position_s{0};
    };
    struct Bus {
        float loudness = 1, want = 1;
    };

    void obey(const MixOrder& order);
    void mix_block(float* out, int frames);
    bool add_voice(Voice& voice, float* bus, int frames);  // false: the sound is over
    bool add_live(Voice& voice, float* bus, int frames) const;

    std::array<Voice, VOICES> _voices;
    std::array<Bus, BUSES> _buses;  // 0 is the last: all others go through it
    std::array<std::array<float, BLOCK * 2>, BUSES> _sums;
    int _rate;
};
