// The log file of this run, and the reports about what went wrong. Made before anything else that may write a line.
#pragma once

#include "base/log.h"
#include "engine/scene/node.h"
#include "game/program_services/crash_reports.h"

#include <cstdio>
#include <mutex>

// Copies every line into one file a day, which holds the last run of that day. Any thread may write.
class LogFile {
public:
    LogFile(const std::string& path, const std::string& header);
    ~LogFile();
    LogFile(const LogFile&) = delete;

    void write(const LogLine& line);

private:
    std::FILE* _file;
};

class GameLog : public Node {
public:
    struct Settings {
        std::string version;        // "v1.0.17"
        std::string crash_url;      // where reports go; CRASH_URL in the environment goes before it
        HttpMaker* http = nullptr;  // nullptr: the real network
    };
    explicit GameLog(const Settings& settings);
    ~GameLog() override;

    // Who reports are about, from the sign-in on.
    void set_player(int64_t user_id, std::string username);
    CrashReports& reports() { return _reports; }

private:
    void frame(float delta_s) override;
    void leave_tree() override;
    void note(const LogLine& line);
    void report(std::string kind, std::string message, std::string stack);

    static std::string last_log_end();

    const std::string _end_of_last_log;  // read before this run's file may replace it
    LogFile _log;
    HttpMaker _network;
    CrashReports _reports;
    std::string _version, _username;
    int64_t _user_id = 0;

    std::mutex _lock;  // guards the errors, which come from any thread
    std::vector<std::string> _errors;
    int _sink;  // last: lines may come as soon as it is there
};
