// A town in memory and people who visit it, speaking plain JSON as any client does.
#pragma once

#include "base/files.h"
#include "base/json.h"
#include "base/time.h"
#include "rules/error_texts.h"
#include "server/world.h"

#include <gtest/gtest.h>

#include <unistd.h>
#include <deque>
#include <filesystem>

// A folder of this run alone, gone with it: the same test may run in another checkout.
struct OwnFolder {
    explicit OwnFolder(const std::string& name)
        : path(std::filesystem::temp_directory_path() / ("tillbrook_" + name + "_" + std::to_string(::getpid()))) {
        remove_folder(path);
    }
    ~OwnFolder() { remove_folder(path); }
    const std::string path;
};

// A refusal has words in each language, but for the few that end in a detail.
inline void expect_readable(std::string_view why) {
    for (const char* beginning : {"espera ", "podrás cambiar el nombre en ", "unknown op: "})
        if (why.starts_with(beginning)) return;
    EXPECT_FALSE(ErrorI18n::text(why).key().empty()) << why;
}

struct Guest : ServerLine {
    explicit Guest(GameServer& s, const std::string& from = "here") : server(s) { server.open_line(*this, from); }
    ~Guest() override { server.close_line(*this); }
    void send(const std::shared_ptr<const std::string>& text) override {
        Json news;
        ASSERT_TRUE(parse_json(*text, news)) << *text;
        if (news["op"].text() == "error" || news["op"].text() == "admin_err") expect_readable(news["msg"].text());
        heard.push_back(std::move(news));
    }
    void close() override { closed = true; }

    // Says it and lets a moment pass.
    void say(const std::string& text) {
        server.take(*this, text);
        server.advance(0.01);
    }
    // The last message of that op since it was last asked for; null when none came.
    Json last(std::string_view op) {
        for (auto at = heard.rbegin(); at != heard.rend(); ++at)
            if ((*at)["op"].text() == op) {
                Json found = *at;
                heard.clear();
                return found;
            }
        return {};
    }
    // Asks, and gives the answer of that op, or the error.
    Json ask(const std::string& text, std::string_view op) {
        heard.clear();
        say(text);
        for (const Json& news : heard)
            if (news["op"].text() == op) return news;
        return last("error");
    }
    void stand(double x, double z) { say(R"({"op":"presence","y":6,"x":)" + std::to_string(x) + ",\"z\":" + std::to_string(z) + "}"); }
    // A new account, signed in and in the world.
    Json join(const std::string& name) {
        return ask(
            R"({"op":"register","username":")" + name + R"(","password":"wheat and corn","character_gender":"female","tos_accepted":true})",
            "welcome");
    }

    GameServer& server;
    std::deque<Json> heard;
    bool closed = false;
};

inline std::unique_ptr<GameServer> open_town(const ServerOptions& options = {}) {
    hold_clocks(1798700400);  // a full second: waits are told in whole ones
    std::string error;
    auto server = GameServer::open(options, error);
    EXPECT_TRUE(server) << error;
    return server;
}

// The record of one plot in a list of them.
inline Json plot_of(const Json& profile, int64_t slot) {
    for (const Json& plot : profile["properties"].items())
        if (plot["slot_id"].whole(-1) == slot) return plot;
    return {};
}
inline Json own_plot(const Json& profile) {
    for (const Json& plot : profile["properties"].items())
        if (plot["owner_id"].whole() == profile["user_id"].whole()) return plot;
    return {};
}
inline int64_t qty_of(const Json& lines, std::string_view item) {
    for (const Json& line : lines.items())
        if (line["item_id"].text() == item) return line["qty"].whole();
    return 0;
}
// A request about a cell of a plot.
inline std::string at(const std::string& op, int64_t slot, int x, int y, const std::string& more = "") {
    return "{\"op\":\"" + op + "\",\"slot_id\":" + std::to_string(slot) + ",\"cell_x\":" + std::to_string(x) +
        ",\"cell_y\":" + std::to_string(y) + more + "}";
}
