// The network around the game server: WebSocket at /ws, a few HTTP addresses, and the files of the browser's build.
// One thread does everything; what lines are to hear is gathered and goes out a hundred times a second in one piece.
#pragma once

#include "server/world.h"

#include <cstdint>
#include <string>

struct NetworkOptions {
    std::string host = "127.0.0.1";  // "0.0.0.0" lets other machines in
    uint16_t port = 8787;
    std::string voice_relays;  // STUN or TURN addresses, commas between them, for browsers that talk
    std::string web_folder;    // with the browser's build; "" or missing: not served
};

bool only_this_computer(const std::string& host);  // reaches a server that listens there
// Runs until the process is asked to end. "" then, else why it could not begin.
std::string serve(GameServer& server, const NetworkOptions& options);
