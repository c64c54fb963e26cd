// A session and a server that says what the test tells it to, in one process, with clocks turned by hand.
#pragma once

#include "base/files.h"
#include "base/time.h"
#include "net/memory_line.h"
#include "session/connection.h"
#include "session/game_net.h"
#include "session/notices.h"

#include <gtest/gtest.h>

#include <filesystem>

// Members are built in the order they stand here, and net takes the address of maker, so maker has
// to come first.
struct Played {
    // Null until the session first opens a line; a new line replaces the one before.
    std::unique_ptr<MemoryLine::ServerEnd> server;
    // When false, a new line stays unaccepted, as with a server that never answers. It has to be
    // set before that line is opened.
    bool answers = true;  // takes lines at once
    int lines = 0;
    MemorySocketMaker maker{[this](std::unique_ptr<MemoryLine::ServerEnd> end) {
        server = std::move(end);
        ++lines;
        if (answers) server->accept();
    }};
    GameNet net{{.sockets = &maker, .server_url = "wss://farm.example/ws"}};
    std::vector<std::string> errors;
    std::vector<Notice> notices;

    // The folder is the same for each Played of this process, so keep_files lets a second one find
    // the session that the first one stored.
    explicit Played(bool keep_files = false) {
        hold_clocks(1'800'000'000);
        set_user_folder("/tmp/tillbrook_session_test_" + std::to_string(::getpid()) + "/");
        if (!keep_files) std::filesystem::remove_all(user_folder());
        make_folders(user_folder());
        net.refused.connect([this](const std::string& text) { errors.push_back(text); });
        net.notices.raised.connect([this](const Notice& notice) { notices.push_back(notice); });
        net.start();
    }

    void pass(double seconds, double step = 0.1) {
        // The last step is cut to what is left: 0.25 runs as 0.1, 0.1 and 0.05. The small bound
        // keeps rounding in the subtraction from adding one more, nearly empty step.
        for (double left = seconds; left > 1e-9; left -= step) {
            advance_clocks(std::min(step, left));
            net.poll(time_s());
        }
    }
    void frame() { pass(0.016, 0.016); }
    void say(const std::string& message) {
        server->send(message);
        frame();
    }
    // Everything asked since the last look, but for what a client tells by itself.
    std::vector<Json> asked() {
        std::vector<Json> all;
        for (std::string text; server && server->take(text);) {
            Json json;
            EXPECT_TRUE(parse_json(text, json)) << text;
            if (!json["op"].text().starts_with("client_")) all.push_back(json);
        }
        return all;
    }
    std::string last_asked() {
        const auto all = asked();
        return all.empty() ? "" : all.back().str();
    }

    // Builds the records as text: plots(2) gives slots 0 and 1, both without detail, and first
    // takes the place of slot 0 when it is not empty.
    static std::string plots(int count = 100, const std::string& first = "") {
        std::string text = "[";
        for (int i = 0; i < count; ++i)
            text += (i ? "," : "") +
                (i == 0 && !first.empty() ? first : R"({"slot_id":)" + std::to_string(i) + R"(,"detail_loaded":false})");
        return text + "]";
    }
    // Signs in as user 7, who owns slot 0.
    void sign_in(const std::string& more = "",
                 const std::string& own_plot = R"({"slot_id":0,"owner_id":7,"state":"OWNED_ACTIVE","tiles":[],"trees":[]})") {
        net.connection.login_user("ana", "secret");
        frame();
        frame();
        say(R"({"op":"auth_ok","token":"t1","user_id":7,"username":"ana"})");
        say(welcome(more, own_plot));
        // Drops what the session asked while signing in, so a test finds just what it caused
        // itself.
        asked();
    }
    // The text in more is pasted in raw before the closing brace, so it has to begin with a comma
    // or be empty.
    static std::string welcome(const std::string& more = "", const std::string& own_plot = "") {
        return R"({"op":"welcome","user_id":7,"username":"ana","gold":500,"level":3,"properties":)" + plots(100, own_plot) + more + "}";
    }
    bool noticed(const std::string& key) const {
        for (const Notice& notice : notices)
            if (notice.text.key() == key || notice.title.key() == key) return true;
        return false;
    }
};
