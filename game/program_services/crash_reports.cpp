/*
 * Queues error reports, mirrors the queue in a JSON file and posts them one at a time. A new
 * report is saved and sent at once if no call is running; poll, called regularly, ends finished
 * calls and tries again after a pause. A report leaves the queue when the server answers 200 or
 * when newer ones push it out, and each success starts the next send directly.
 */
#include "game/program_services/crash_reports.h"

#include "base/files.h"
#include "base/json.h"
#include "base/log.h"
#include "base/time.h"

#include <algorithm>

namespace {

// Counted from the last accepted report. The constructor sets that time to -120, so the first one
// passes even at time 0.
constexpr double COOLDOWN_S = 60;
constexpr double RETRY_S = 30;
constexpr double TIMEOUT_S = 10;
constexpr size_t MOST_WAITING = 20;

}  // namespace

TB_FIELDS(CrashReport, TB_FIELD(platform), TB_FIELD(version), TB_FIELD(kind), TB_FIELD(message), TB_FIELD(stack), TB_FIELD(scene),
          TB_FIELD(user_id), TB_FIELD(username))

CrashReports::CrashReports(std::string file, HttpMaker& http)
    : _file(std::move(file)), _http(http), _accepted_at_s(-2 * COOLDOWN_S), _tried_at_s(-2 * RETRY_S) {
    load();
}

void CrashReports::load() {
    const auto text = read_file(_file);
    if (!text) return;
    Json list;
    if (parse_json(*text, list) && list.is_list()) {
        for (const Json& entry : list.items()) {
            if (!entry.is_object() || _queue.size() == MOST_WAITING) continue;
            // Numbers are not in the file; they are given anew in each run and only tell the
            // waiting reports apart.
            _queue.push_back({{}, ++_last_number});
            from_json(entry, _queue.back().report);
        }
    }
    // This also clears away a file that held nothing usable.
    if (_queue.empty()) remove_file(_file);
}

void CrashReports::save() const {
    if (_queue.empty()) {
        remove_file(_file);
        return;
    }
    Json list = Json::list();
    for (const Waiting& waiting : _queue) list.add(to_json(waiting.report));
    if (const FileResult kept = write_file(_file, list.str()); !kept) log_warning("[crash] %s", kept.error.c_str());
}

bool CrashReports::file_report(CrashReport report) {
    if (time_s() - _accepted_at_s < COOLDOWN_S) return false;
    _accepted_at_s = time_s();
    if (_queue.size() == MOST_WAITING) _queue.pop_front();
    _queue.push_back({std::move(report), ++_last_number});
    save();
    send();
    return true;
}

void CrashReports::poll() {
    if (_call && _call->done()) finish_call();
    if (!_call && time_s() - _tried_at_s >= RETRY_S) send();
}

void CrashReports::send() {
    // With no usable url the time of the last try stays unchanged, so reports go out soon after
    // one is set.
    if (_call || _queue.empty() || !(url.starts_with("http://") || url.starts_with("https://"))) return;
    _tried_at_s = time_s();
    _sending = _queue.front().number;
    _call = _http.start({.url = url,
                         .method = "POST",
                         .body = write_json(_queue.front().report),
                         .headers = {{"Content-Type", "application/json"}},
                         .timeout_s = TIMEOUT_S});
}

void CrashReports::finish_call() {
    const bool taken = _call->status() == 200;
    _call.reset();
    // The report stays in front for poll to retry, 30 s after the last start: begun at 100 and
    // timed out at 110, it goes again at 130.
    if (!taken) return;
    // The one that was sent may have been dropped for newer ones meanwhile.
    std::erase_if(_queue, [&](const Waiting& waiting) { return waiting.number == _sending; });
    save();
    send();
}
