// The only place that reads a clock. Tests and the driven client turn these clocks by hand.
#pragma once

#include <cstdint>
#include <string>

int64_t time_us();  // monotonic, since the program began
int64_t time_ms();
double time_s();
double unix_time();  // seconds since 1970, with fraction

// From now on the clocks stand still and move only by advance_clocks. For tests and driven runs.
void hold_clocks(double unix_time_s);
void advance_clocks(double seconds);
// Moves only the wall clock, as a player who changes the computer's date does.
void shift_unix_time(double seconds);

struct LocalTime {
    int year, month, day, hour, minute, second;
};
LocalTime local_time(double unix_s);
std::string date_text(const LocalTime&);  // "2026-12-31"
std::string time_text(const LocalTime&);  // "09:05:00"

// Processor time so far, of this thread and of the whole program: what work costs however busy the machine is.
double thread_work_ms();
double program_work_ms();

// Measures a piece of work: `Stopwatch t; ... t.ms()`. Reads the real clock, also while the others are held.
class Stopwatch {
public:
    Stopwatch();
    double ms() const;
    void restart();
private:
    int64_t _start;
};
