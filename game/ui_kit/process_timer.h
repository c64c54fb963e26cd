// ProcessTimer: how far a timed process is and how long it still takes. It has no clock and no work of its own: its
// owner asks whenever it draws, and passes the server's time where that counts. TimedBar (widgets.h) shows one.
#pragma once

#include "base/signal.h"
#include "engine/gui/containers.h"
#include "engine/gui/shapes.h"
#include "engine/gui/text_controls.h"

#include <cstdint>
#include <string>

struct TimerSnapshot {
    double elapsed_sec = 0, remaining_sec = 0;
    double progress = 0;  // 0..1
    bool finished = false;
};

class ProcessTimer {
public:
    double duration_sec = 1;

    void configure(double duration, int64_t start_unix);
    void configure_until(int64_t deadline_unix);  // set duration_sec first for a true progress
    // now_unix below 0: this computer's clock.
    TimerSnapshot snapshot(int64_t now_unix = -1) const;
    std::string format_remaining(int64_t now_unix = -1) const;
    TimerSnapshot emit_tick(int64_t now_unix = -1);

    Signal<double, double, bool> updated;  // remaining, progress, finished; by emit_tick only

private:
    int64_t _start = 0, _deadline = 0;
    bool _until_deadline = false;
};

// A row with the time left and a bar. Its owner calls refresh().
class TimerLabel : public RowBox {
public:
    explicit TimerLabel(bool show_bar = true);
    ProcessTimer timer;
    void bind(double duration_sec, int64_t start_unix);
    void refresh(int64_t now_unix = -1);

private:
    Label* _label;
    ProgressBar* _bar = nullptr;
};
