/*
 * Reads and writes three small settings files, for the session, the server's address and the
 * preferred seed, and decides which address to connect to. Each file has its own record, whose
 * stored fields are listed with TB_FIELDS.
 */
#include "session/stored.h"

#include "base/files.h"
#include "base/log.h"
#include "base/settings.h"
#include "net/websocket.h"
#include "session/game_net.h"

// Set by the list in the root's CMakeLists.txt.
#ifndef TILLBROOK_SERVER_URL
#define TILLBROOK_SERVER_URL "wss://play.tillbrook.invalid/ws"
#endif

namespace {

constexpr const char* SESSION_FILE = "session.json";
constexpr const char* SETTINGS_FILE = "net_settings.json";
constexpr const char* PREFS_FILE = "farm_prefs.json";
constexpr const char* LOCAL_URL = "ws://127.0.0.1:8787/ws";

struct NetFile {
    std::string server_url;
};
struct FarmFile {
    Id preferred_seed;
};

// Passwords travel there: only an encrypted line will do, or this very machine for those who develop.
bool may_connect_to(const std::string& url, bool developer_run) {
    UrlParts parts;
    if (!split_url(url, parts)) return false;
    // An address that cannot be split is already refused. Plain ws needs both a developer run and
    // a loopback host; wss passes with any host.
    return parts.scheme == "wss" || (parts.scheme == "ws" && developer_run && loopback_host(parts.host));
}

std::string standard_url(const GameNetOptions& options) {
    if (!options.server_url.empty()) return options.server_url;
    return options.developer_run ? LOCAL_URL : TILLBROOK_SERVER_URL;
}

}  // namespace

TB_FIELDS(StoredSession, TB_FIELD(token), TB_FIELD(username), TB_FIELD(user_id))
TB_FIELDS(NetFile, TB_FIELD(server_url))
TB_FIELDS(FarmFile, TB_FIELD(preferred_seed))

namespace Stored {

std::optional<StoredSession> load_session() {
    StoredSession session;
    return load_settings(SESSION_FILE, session) ? std::optional(session) : std::nullopt;
}

void save_session(const StoredSession& session) { save_settings(SESSION_FILE, session, true); }

void remove_session() {
    // Looks first, so that removing a session that was never saved is no error.
    if (file_exists(user_path(SESSION_FILE))) remove_file(user_path(SESSION_FILE));
}

// The options win, then the address from the settings file, then the standard one. In a browser
// build the file is not read at all.
std::string server_url(const GameNetOptions& options) {
#ifndef __EMSCRIPTEN__
    if (!options.server_url.empty()) return options.server_url;
    NetFile chosen;
    load_settings(SETTINGS_FILE, chosen);
    if (may_connect_to(chosen.server_url, options.developer_run)) return chosen.server_url;
    // An empty address only means that none was chosen, so it falls through without a warning.
    if (!chosen.server_url.empty()) log_warning("[net] the address in %s is no safe one and is ignored", SETTINGS_FILE);
#endif
    return standard_url(options);
}

std::string crash_url(const GameNetOptions& options) {
    UrlParts server;
    // Starts from standard_url, so an address from the settings file plays no part here. Host and
    // port stay, while scheme and path are replaced; an address that cannot be split gives an
    // empty string.
    if (!split_url(standard_url(options), server)) return {};
    return (server.secure() ? "https://" : "http://") + server.host + ":" + server.port + "/api/crash";
}

void save_server_url(const std::string& url) { save_settings(SETTINGS_FILE, NetFile{url}); }

Id preferred_seed() {
    FarmFile file;
    // When nothing can be loaded, the seed stays an empty id.
    load_settings(PREFS_FILE, file);
    return file.preferred_seed;
}

void save_preferred_seed(Id seed) { save_settings(PREFS_FILE, FarmFile{seed}); }

}  // namespace Stored
