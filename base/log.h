// Lines for whoever looks for a fault. Any thread may write. Lines begin with their tag: "[net] connected".
// Never write a password, a token or a whole message of a player into a line.
#pragma once

#include "base/function.h"

#include <cstdint>
#include <string>
#include <string_view>

enum class LogKind : uint8_t { info, warning, error };

struct LogLine {
    LogKind kind;
    std::string_view text;
    const char* file = "";  // where a warning or an error was reported
    int line = 0;
    const char* function = "";
};

void log_line(const LogLine& line);

// printf's placeholders; for our own fixed formats only.
void log_format(LogLine line, const char* format, ...) __attribute__((format(printf, 2, 3)));

#define log_info(...) log_format({LogKind::info, {}}, __VA_ARGS__)
#define log_warning(...) log_format({LogKind::warning, {}, __FILE__, __LINE__, __func__}, __VA_ARGS__)
#define log_error(...) log_format({LogKind::error, {}, __FILE__, __LINE__, __func__}, __VA_ARGS__)

// A sink is called from whatever thread writes, one line at a time. Returns a number for remove_log_sink.
int add_log_sink(Callback<void(const LogLine&)> sink);
void remove_log_sink(int number);
// Whether lines also go to the console (they do at the start).
void log_to_console(bool on);
