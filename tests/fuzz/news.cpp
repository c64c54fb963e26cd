// links: tb_session GTest::gtest
// seeds: tests/fuzz/seeds/*
#include "base/log.h"
#include "tests/session/scripted_server.h"

// Whatever a server says.
extern "C" int LLVMFuzzerTestOneInput(const char* data, size_t size) {
    static Played& game = *new Played;
    static const bool quiet = (log_to_console(false), true);
    if (quiet && !game.net.is_online()) game.sign_in();
    if (!game.server->closed()) game.say(std::string(data, size));
    return 0;
}
