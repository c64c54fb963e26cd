// The small files that the session keeps in the player's folder. What is missing or damaged counts as not there.
#pragma once

#include "base/id.h"

#include <cstdint>
#include <optional>
#include <string>

struct GameNetOptions;

struct StoredSession {
    std::string token, username;
    int64_t user_id = 0;
};

namespace Stored {

std::optional<StoredSession> load_session();
void save_session(const StoredSession& session);  // only the owner may read it
void remove_session();

// Where to connect: what the options say, else the player's settings, else the build's own server.
std::string server_url(const GameNetOptions& options);
void save_server_url(const std::string& url);
// Where that server takes reports of errors.
std::string crash_url(const GameNetOptions& options);

Id preferred_seed();
void save_preferred_seed(Id seed);

}  // namespace Stored
