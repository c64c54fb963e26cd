#include "session/stored.h"

#include "base/files.h"
#include "base/json.h"
#include "base/log.h"
#include "net/websocket.h"
#include "session/game_net.h"

// A setting of the build: cmake --preset release -DTILLBROOK_SERVER_URL=wss://...
#ifndef TILLBROOK_SERVER_URL
#define TILLBROOK_SERVER_URL "wss://play.tillbrook.invalid/ws"
#endif

namespace {

constexpr const char* SESSION_FILE = "session.json";
constexpr const char* SETTINGS_FILE = "net_settings.json";
constexpr const char* PREFS_FILE = "farm_prefs.json";
constexpr const char* LOCAL_URL = "ws://127.0.0.1:8787/ws";

Json load(const char* name) {
    Json json;
    const auto text = read_file(user_path(name), 1u << 20);
    if (!text) return json;
    const JsonResult result = parse_json(*text, json);
    if (result && json.is_object()) return json;
    log_warning("[net] %s is damaged and counts as missing: %s", name, result ? "no object" : result.error.c_str());
    return Json();
}

void save(const char* name, const Json& json, bool secret = false) {
    if (const FileResult result = write_file(user_path(name), json.str(), secret); !result) log_warning("[net] %s", result.error.c_str());
}

// Passwords travel there: only an encrypted line will do, or this very machine for those who develop.
bool may_connect_to(const std::string& url, bool developer_run) {
    UrlParts parts;
    if (!split_url(url, parts)) return false;
    return parts.scheme == "wss" || (parts.scheme == "ws" && developer_run && loopback_host(parts.host));
}

std::string standard_url(const GameNetOptions& options) {
    if (!options.server_url.empty()) return options.server_url;
    return options.developer_run ? LOCAL_URL : TILLBROOK_SERVER_URL;
}

}  // namespace

namespace Stored {

std::optional<StoredSession> load_session() {
    const Json json = load(SESSION_FILE);
    if (!json.is_object()) return {};
    return StoredSession{json["token"].text(), json["username"].text(), json["user_id"].whole()};
}

void save_session(const StoredSession& session) {
    Json json = Json::object();
    json.set("token", session.token);
    json.set("username", session.username);
    json.set("user_id", session.user_id);
    save(SESSION_FILE, json, true);
}

void remove_session() {
    if (file_exists(user_path(SESSION_FILE))) remove_file(user_path(SESSION_FILE));
}

std::string server_url(const GameNetOptions& options) {
#ifndef __EMSCRIPTEN__
    if (!options.server_url.empty()) return options.server_url;
    const std::string chosen = load(SETTINGS_FILE)["server_url"].text();
    if (may_connect_to(chosen, options.developer_run)) return chosen;
    if (!chosen.empty()) log_warning("[net] the address in %s is no safe one and is ignored", SETTINGS_FILE);
#endif
    return standard_url(options);
}

std::string crash_url(const GameNetOptions& options) {
    UrlParts server;
    if (!split_url(standard_url(options), server)) return {};
    return (server.secure() ? "https://" : "http://") + server.host + ":" + server.port + "/api/crash";
}

void save_server_url(const std::string& url) {
    Json json = Json::object();
    json.set("server_url", url);
    save(SETTINGS_FILE, json);
}

Id preferred_seed() { return Id::of(load(PREFS_FILE)["preferred_seed"].text()); }

void save_preferred_seed(Id seed) {
    Json json = Json::object();
    json.set("preferred_seed", std::string(seed.text()));
    save(PREFS_FILE, json);
}

}  // namespace Stored
