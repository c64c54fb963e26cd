/*
 * Serves a monotonic and a wall clock, which run by themselves until hold_clocks() freezes them
 * and advance_clocks() moves both by hand. The held values are microseconds in atomics, and one
 * flag chooses between them and the system's clocks. Stopwatch and the processor-time functions go
 * past that flag and keep measuring real work.
 */
#include "base/time.h"

#include <atomic>
#include <chrono>
#include <cstdio>
#include <ctime>

namespace {

using Steady = std::chrono::steady_clock;

int64_t steady_us() {
    static const Steady::time_point start = Steady::now();
    return std::chrono::duration_cast<std::chrono::microseconds>(Steady::now() - start).count();
}

std::atomic<bool> g_held{false};
std::atomic<int64_t> g_held_us{0};
std::atomic<int64_t> g_held_unix_us{0};
std::atomic<int64_t> g_unix_shift_us{0};

int64_t unix_us() {
    return std::chrono::duration_cast<std::chrono::microseconds>(std::chrono::system_clock::now().time_since_epoch()).count();
}

}  // namespace

int64_t time_us() { return g_held ? g_held_us.load() : steady_us(); }
int64_t time_ms() { return time_us() / 1000; }
double time_s() { return time_us() / 1e6; }
double unix_time() { return ((g_held ? g_held_unix_us.load() : unix_us()) + g_unix_shift_us) / 1e6; }

static double work_ms(clockid_t clock) {
    std::timespec t{};
    clock_gettime(clock, &t);
    return static_cast<double>(t.tv_sec) * 1e3 + static_cast<double>(t.tv_nsec) / 1e6;
}
double thread_work_ms() { return work_ms(CLOCK_THREAD_CPUTIME_ID); }
double program_work_ms() { return work_ms(CLOCK_PROCESS_CPUTIME_ID); }

void hold_clocks(double unix_time_s) {
    // Both values are stored before the flag, so that whoever sees the flag set finds them filled.
    g_held_us = steady_us();
    g_held_unix_us = static_cast<int64_t>(unix_time_s * 1e6);
    g_held = true;
}

void advance_clocks(double seconds) {
    // The added half rounds to the nearest microsecond: 1/60 s becomes 16667, not 16666.
    const auto us = static_cast<int64_t>(seconds * 1e6 + 0.5);
    g_held_us += us;
    g_held_unix_us += us;
}

// Counts for the held and the running wall clock alike, and repeated calls add up; time_us() is
// not touched.
void shift_unix_time(double seconds) { g_unix_shift_us += static_cast<int64_t>(seconds * 1e6); }

LocalTime local_time(double unix_s) {
    const auto t = static_cast<std::time_t>(unix_s);
    std::tm tm{};
    localtime_r(&t, &tm);
    // tm counts years from 1900 and months from 0.
    return {tm.tm_year + 1900, tm.tm_mon + 1, tm.tm_mday, tm.tm_hour, tm.tm_min, tm.tm_sec};
}

std::string date_text(const LocalTime& t) {
    char text[40];
    std::snprintf(text, sizeof text, "%04d-%02d-%02d", t.year, t.month, t.day);
    return text;
}

std::string time_text(const LocalTime& t) {
    char text[40];
    std::snprintf(text, sizeof text, "%02d:%02d:%02d", t.hour, t.minute, t.second);
    return text;
}

Stopwatch::Stopwatch() { restart(); }
double Stopwatch::ms() const { return (steady_us() - _start) / 1000.0; }
void Stopwatch::restart() { _start = steady_us(); }
