/*
 * Works out elapsed time, time left and progress from either a start and a duration or a fixed
 * deadline; the configure call made last decides which. Nothing is counted up between calls: each
 * snapshot is reckoned afresh from the time passed in, and the texts, the signal and the label all
 * draw on it.
 */
#include "game/ui_kit/process_timer.h"

#include "base/duration.h"
#include "base/math.h"
#include "base/time.h"

#include <algorithm>

void ProcessTimer::configure(double duration, int64_t start_unix) {
    _until_deadline = false;
    // Never zero, because snapshot() divides by it.
    duration_sec = std::max(0.001, duration);
    _start = start_unix;
}

void ProcessTimer::configure_until(int64_t deadline_unix) {
    _until_deadline = true;
    _deadline = deadline_unix;
}

TimerSnapshot ProcessTimer::snapshot(int64_t now_unix) const {
    const auto now = static_cast<double>(now_unix < 0 ? static_cast<int64_t>(unix_time()) : now_unix);
    TimerSnapshot s;
    if (_until_deadline) {
        const auto deadline = static_cast<double>(_deadline);
        s.remaining_sec = std::max(0.0, deadline - now);
        // The start is reckoned back from the deadline. With deadline 1000, duration 60 and now
        // 970, both elapsed and remaining are 30 and progress is 0.5.
        s.elapsed_sec = std::max(0.0, now - (deadline - std::trunc(duration_sec)));
        // duration_sec is open to all and may be 0 here; progress then jumps from 0 to 1 at the
        // deadline.
        s.progress = duration_sec > 0.001 ? clamp(1 - s.remaining_sec / duration_sec, 0.0, 1.0) : s.remaining_sec <= 0.001;
    } else {
        // Below 0 before the start, where more than the duration remains and progress is held at
        // 0.
        s.elapsed_sec = now - static_cast<double>(_start);
        s.remaining_sec = std::max(0.0, duration_sec - s.elapsed_sec);
        s.progress = clamp(s.elapsed_sec / duration_sec, 0.0, 1.0);
    }
    s.finished = s.remaining_sec <= 0.001;
    return s;
}

std::string ProcessTimer::format_remaining(int64_t now_unix) const {
    // Rounded up, so that 0.2 seconds left still reads as 1 and zero appears only at the end.
    return duration_text(static_cast<int64_t>(std::ceil(snapshot(now_unix).remaining_sec)));
}

TimerSnapshot ProcessTimer::emit_tick(int64_t now_unix) {
    const TimerSnapshot s = snapshot(now_unix);
    updated.emit(s.remaining_sec, s.progress, s.finished);
    return s;
}

TimerLabel::TimerLabel(bool show_bar) : RowBox(6) {
    _label = add<Label>();
    _label->set_font_size(12);
    if (!show_bar) return;
    _bar = add<ProgressBar>();
    _bar->set_min_size({72, 10});
    _bar->set_align(Align::fill, Align::center);
}

void TimerLabel::bind(double duration_sec, int64_t start_unix) {
    timer.configure(duration_sec, start_unix);
    refresh();
}

void TimerLabel::refresh(int64_t now_unix) {
    _label->set_text(Text::plain(timer.format_remaining(now_unix)));
    if (_bar) _bar->set_value(static_cast<float>(timer.snapshot(now_unix).progress));
}
