/*
 * Sends each line to the console and then to all sinks, under one lock, so lines from several
 * threads do not mix. log_format builds the text and passes it to log_line.
 */
#include "base/log.h"

#include <cstdarg>
#include <cstdio>
#include <mutex>
#include <utility>
#include <vector>

namespace {

// Made at first use, so logging works even while other globals are being set up. Recursive,
// because a sink may log on the thread that already holds it.
std::recursive_mutex& mutex() {
    static std::recursive_mutex m;
    return m;
}
std::vector<std::pair<int, Callback<void(const LogLine&)>>>& sinks() {
    static std::vector<std::pair<int, Callback<void(const LogLine&)>>> list;
    return list;
}
int g_last_sink = 0;
bool g_console = true;
bool g_telling = false;  // a sink that logs must not call itself

}  // namespace

void log_line(const LogLine& line) {
    std::lock_guard lock(mutex());
    if (g_console) {
        std::FILE* out = line.kind == LogKind::info ? stdout : stderr;
        std::fprintf(out, "%.*s\n", static_cast<int>(line.text.size()), line.text.data());
        std::fflush(out);
    }
    // A line logged by a sink reaches the console but no sink.
    if (g_telling) return;
    g_telling = true;
    // A sink must not add or remove sinks: the lock would let it, and the list would change under
    // this loop.
    for (auto& [number, sink] : sinks()) sink(line);
    g_telling = false;
}

void log_format(LogLine line, const char* format, ...) {
    char room[1024];
    va_list args;
    va_start(args, format);
    const int length = std::vsnprintf(room, sizeof room, format, args);
    va_end(args);
    // vsnprintf returns the length without the final zero, so 1023 fits and 1024 does not. A
    // negative result gives an empty line.
    if (length < static_cast<int>(sizeof room)) {
        line.text = std::string_view(room, length > 0 ? length : 0);
        return log_line(line);
    }
    std::string text(length + 1, 0);
    // The first pass used up the arguments, so they are started again.
    va_start(args, format);
    std::vsnprintf(text.data(), text.size(), format, args);
    va_end(args);
    text.pop_back();
    line.text = text;
    log_line(line);
}

int add_log_sink(Callback<void(const LogLine&)> sink) {
    std::lock_guard lock(mutex());
    sinks().emplace_back(++g_last_sink, std::move(sink));
    return g_last_sink;
}

void remove_log_sink(int number) {
    std::lock_guard lock(mutex());
    std::erase_if(sinks(), [&](const auto& s) { return s.first == number; });
}

void log_to_console(bool on) { g_console = on; }
