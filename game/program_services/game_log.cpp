/*
 * Writes the lines of this run to a file and turns errors into reports. Lines come to note()
 * through a log sink; it writes them down and queues the text of errors under a lock, and frame()
 * takes the queue over and files the reports. A mark on disk, made at the start and removed in
 * leave_tree(), tells the next run whether this one ended well. If it did not, the end of the
 * newest old log goes along as the report's stack.
 */
#include "game/program_services/game_log.h"

#include "base/files.h"
#include "base/platform.h"
#include "base/text.h"
#include "base/time.h"
#include "engine/scene/scene_tree.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace {

constexpr size_t STACK_CHARACTERS = 4096;
constexpr size_t MOST_ERRORS_KEPT = 16;  // between two frames; only the first becomes a report anyway

std::string log_folder() { return user_path("logs/"); }

// There while a run is in progress; found at the start, the run before did not end as it should.
std::string running_mark() { return log_folder() + ".graceful_exit"; }

// Makes the folder first, since fopen creates a file but no folder.
std::string log_path() {
    make_folders(log_folder());
    return log_folder() + date_text(local_time(unix_time())) + ".log";
}

std::string log_header(const std::string& version) {
    const LocalTime now = local_time(unix_time());
    return "=== Tillbrook " + version + " | " + date_text(now) + "T" + time_text(now) + " ===";
}

std::string error_text(const LogLine& line) { return format_text("%s:%d (%s) %s", {line.file, line.line, line.function, line.text}); }

std::string crash_url(const std::string& standard) {
    const char* set = std::getenv("CRASH_URL");
    return set && *set ? set : standard;
}

}  // namespace

LogFile::LogFile(const std::string& path, const std::string& header) : _file(std::fopen(path.c_str(), "wb")) {
    write({LogKind::info, header});
}

LogFile::~LogFile() {
    if (_file) std::fclose(_file);
}

void LogFile::write(const LogLine& line) {
    if (!_file) return;
    // Every kind but info gets the prefix and its place in the source, not errors alone.
    const std::string text = line.kind != LogKind::info ? "SCRIPT ERROR " + error_text(line) : std::string(line.text);
    std::fprintf(_file, "%s\n", text.c_str());
    std::fflush(_file);  // the lines before a crash are the ones that matter
}

std::string GameLog::last_log_end() {
    std::string newest;
    for (const std::string& name : list_folder(log_folder())) {
        const std::string path = log_folder() + name;
        if (name.ends_with(".log") && (newest.empty() || file_time(path) >= file_time(newest))) newest = path;
    }
    // The cut goes by size and may fall inside a UTF-8 character, so the text is cleaned before it
    // goes into a report.
    return newest.empty() ? "" : clean_utf8(read_tail(newest, STACK_CHARACTERS));
}

GameLog::GameLog(const Settings& settings)
    : Node("GameLog"),
      _end_of_last_log(last_log_end()),
      _log(log_path(), log_header(settings.version)),
      _reports(log_folder() + "pending_crashes.json", settings.http ? *settings.http : _network),
      _version(settings.version),
      _sink(add_log_sink([this](const LogLine& line) { note(line); })) {
    set_mode(NodeMode::always);
    run_frames();
    _reports.url = crash_url(settings.crash_url);
#ifndef __EMSCRIPTEN__
    // Must be asked before the mark is written below, or every run would find its own and report a
    // crash.
    const bool ended_badly = file_exists(running_mark());
    if (const FileResult kept = write_file(running_mark(), "1\n"); !kept) log_warning("[log] %s", kept.error.c_str());
    if (ended_badly) report("native", "la sesión anterior no cerró limpio (posible crash)", _end_of_last_log);
#endif
}

// The sink holds `this`, so it goes before the members that note() uses.
GameLog::~GameLog() { remove_log_sink(_sink); }

void GameLog::leave_tree() {
#ifndef __EMSCRIPTEN__
    remove_file(running_mark());
#endif
}

void GameLog::set_player(int64_t user_id, std::string username) {
    _user_id = user_id;
    _username = std::move(username);
}

void GameLog::note(const LogLine& line) {
    _log.write(line);
    if (line.kind != LogKind::error || line.text.find_first_not_of(" \t\r\n") == std::string_view::npos) return;
    std::lock_guard lock(_lock);
    // With 16 waiting, the next error is still in the file but gets no report.
    if (_errors.size() < MOST_ERRORS_KEPT) _errors.push_back(error_text(line));
}

void GameLog::frame(float) {
    std::vector<std::string> errors;
    {
        // Only the swap happens under the lock. Were reports filed under it, an error logged on
        // the way would come back to note() on this thread and wait for the same lock for ever.
        std::lock_guard lock(_lock);
        errors.swap(_errors);
    }
    for (std::string& error : errors) report("script", std::move(error), "");
    _reports.poll();
}

void GameLog::report(std::string kind, std::string message, std::string stack) {
    const Node* scene = inside() ? tree()->scene() : nullptr;
    _reports.file_report(
        {PLATFORM.id, _version, std::move(kind), std::move(message), std::move(stack), scene ? scene->name() : "", _user_id, _username});
}
