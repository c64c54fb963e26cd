// Reports of errors on their way to the game's makers. They wait in a file until the server has taken them, so none
// is lost by a missing line or a restart; a flood of errors counts as one.
#pragma once

#include "base/fields.h"
#include "net/http.h"

#include <deque>
#include <memory>
#include <string>

struct CrashReport {
    std::string platform, version;
    std::string kind;  // "script": an error of this run; "native": the run before ended badly
    std::string message, stack, scene;
    int64_t user_id = 0;  // 0 before the first sign-in
    std::string username;
};
TB_RECORD(CrashReport);

class CrashReports {
public:
    // `file` keeps what waits; `http` lives longer than this.
    CrashReports(std::string file, HttpMaker& http);

    std::string url;                       // http or https; with any other, reports wait
    bool file_report(CrashReport report);  // false: one came less than a minute ago
    void poll();                           // once per frame
    size_t waiting() const { return _queue.size(); }

private:
    struct Waiting {
        CrashReport report;
        uint64_t number;
    };
    void load();
    void save() const;
    void send();
    void finish_call();

    std::string _file;
    HttpMaker& _http;
    std::deque<Waiting> _queue;  // oldest first
    std::unique_ptr<HttpCall> _call;
    uint64_t _last_number = 0, _sending = 0;
    double _accepted_at_s, _tried_at_s;
};
