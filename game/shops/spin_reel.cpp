/*
 * Runs one reel: a strip of symbols that starts fast, slows down in stages and stops with a given
 * symbol in the middle row. rest_on() and spin_to() set that symbol, so the result is settled
 * before anything moves. frame() counts down the delay, then counts up the time, and show() places
 * the cells from that time through SpinMotion::distance().
 */
#include "game/shops/spin_reel.h"

#include "engine/resources/load.h"
#include "engine/resources/packaged.h"
#include "rules/spins.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float FAST = 10, MID = 6, SLOW = 2.5f, MID_FROM = 4, SLOW_FROM = 7, BRAKE_FROM = 9;

// The stages join without a jump: 4 s at 10 make 40, 3 s at 6 reach 58, 2 s at 2.5 reach 63, and
// braking adds 1.25 / 2, so the end is at 63.625.
float raw_distance(float t) {
    if (t <= MID_FROM) return FAST * t;
    if (t <= SLOW_FROM) return 40 + MID * (t - MID_FROM);
    if (t <= BRAKE_FROM) return 58 + SLOW * (t - SLOW_FROM);
    const float u = (t - BRAKE_FROM) / (SpinMotion::T_TOTAL - BRAKE_FROM);
    return 63 + 1.25f * (u - u * u / 2);
}

}  // namespace

float SpinMotion::velocity(float t) {
    if (t < MID_FROM) return FAST;
    if (t < SLOW_FROM) return MID;
    if (t < BRAKE_FROM) return SLOW;
    return SLOW * (1 - std::clamp((t - BRAKE_FROM) / (T_TOTAL - BRAKE_FROM), 0.0f, 1.0f));
}

// Scaled so that the end is exactly TRAVEL, whatever the stages add up to; the last cell then
// comes to rest level with the middle row.
float SpinMotion::distance(float t) { return TRAVEL * raw_distance(std::clamp(t, 0.0f, T_TOTAL)) / raw_distance(T_TOTAL); }

SpinReel::SpinReel(int number) : _run(static_cast<uint32_t>(number) * 7919) {
    set_clipping(true);
    for (Picture*& cell : _cells) {
        cell = add<Picture>();
        cell->set_pointer_mode(PointerMode::ignore);
    }
    resized.connect(this, [this] { show(); });
}

// An unknown symbol gets the blank picture; the result is null if the file is not packaged.
ImagePtr SpinReel::picture_of(const std::string& symbol) {
    const bool known = std::find(std::begin(Spins::SYMBOLS), std::end(Spins::SYMBOLS), symbol) != std::end(Spins::SYMBOLS);
    const std::string path = "assets/ui/spin/spin_sym_" + (known ? symbol : "blank") + ".png";
    return packaged().exists(path) ? load<Image>(path) : nullptr;
}

void SpinReel::rest_on(const std::string& symbol) {
    _to = symbol;
    _time_s = -1;
    run_frames(false);
    show();
}

void SpinReel::spin_to(const std::string& symbol, float delay_s) {
    // Has to come before _to is replaced: the strip sets out from the symbol it was last given.
    _from = _to;
    _to = symbol;
    ++_run;
    _time_s = 0;
    _delay_s = delay_s;
    run_frames();
}

void SpinReel::frame(float delta_s) {
    if (_delay_s > 0) {
        _delay_s -= delta_s;
        return;
    }
    _time_s += delta_s;
    if (_time_s >= SpinMotion::T_TOTAL) {
        _time_s = -1;
        run_frames(false);
    }
    show();
}

// The strip moves down. Cell 0 is the symbol it began with, cell 64 the one it ends on.
void SpinReel::show() {
    const float height = size().y / 3, moved = running() ? SpinMotion::distance(_time_s) : SpinMotion::TRAVEL;
    const int first = static_cast<int>(std::floor(moved));
    for (int i = 0; i < SEEN; ++i) {
        const int cell = first - 1 + i;  // the middle row shows `moved`
        // A higher cell lies further up: with `moved` at 10.5, cell 10 is 1.5 rows down and cell
        // 11 half a row. At a whole number the cell of that number fills the middle row.
        const float y = height * (1 + moved - static_cast<float>(cell));
        // Mixes the cell with _run, so a passing cell keeps its symbol from frame to frame, while
        // the next spin gets a different strip. Adding 8 keeps cell -1, seen at the start, above
        // zero.
        const size_t other = (static_cast<uint32_t>(cell + 8) * 2654435761u + _run * 40503u) >> 13;
        const std::string symbol = cell == 0               ? _from
            : cell == static_cast<int>(SpinMotion::TRAVEL) ? _to
                                                           : Spins::SYMBOLS[other % std::size(Spins::SYMBOLS)];
        _cells[i]->set_image(picture_of(symbol));
        _cells[i]->place({size().x * 0.08f, y + height * 0.08f, size().x * 0.84f, height * 0.84f});
    }
}
