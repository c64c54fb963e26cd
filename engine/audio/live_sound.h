// LiveSound: what somebody says right now. Pieces are put in as they arrive; the mixer takes them out evenly. It waits
// until enough lies ready, and for longer where pieces come unevenly; what is too old is left out, and every seam is smooth.
//
//   auto sound = std::make_shared<Sound>();
//   sound->rate = 32000;
//   sound->live = std::make_shared<LiveSound>(640);              // samples of a piece
//   player->play(sound); ... sound->live->put(piece);            // from the main thread, whenever one comes
#pragma once

#include <array>
#include <atomic>
#include <cstddef>
#include <cstdint>

class LiveSound {
public:
    static constexpr int READY = 3, MOST_READY = 7, MOST_WAITING = 10;  // pieces

    explicit LiveSound(int piece) : _piece(static_cast<size_t>(piece)) {}

    void put(const int16_t* piece);
    int waiting() const;  // pieces that nobody has heard yet

    float next();  // the mixer: one sample, silence where there is nothing to say

private:
    static constexpr size_t ROOM = 1 << 16;
    bool may_begin(size_t put);

    const size_t _piece;
    std::array<int16_t, ROOM> _samples{};
    std::atomic<size_t> _put{0}, _taken{0};

    // The mixer's own.
    size_t _seen = 0;                        // of _put, when it last grew
    size_t _quiet = 0, _dry = 0, _even = 0;  // samples since then, since it ran dry, since it last had to wait
    size_t _still = 0;                       // samples in a row that nobody hears
    size_t _enough = READY;
    bool _flowing = false;
    float _last = 0, _seam = 0, _swing = 0;
};
