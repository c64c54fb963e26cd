// links: tb_server
// seeds: tests/fuzz/seeds/*
#include "base/log.h"
#include "base/time.h"
#include "server/world.h"

namespace {

// Drops all replies, since only the server's handling of input matters here.
struct Deaf : ServerLine {
    void send(const std::shared_ptr<const std::string>&) override {}
    void close() override {}
};

// Whatever a player or a stranger asks of a town.
struct Asked {
    std::unique_ptr<GameServer> server;
    Deaf player, stranger;
    int left = 2000;  // requests, then another town begins

    Asked() {
        hold_clocks(1798700400);
        log_to_console(false);
        std::string error;
        server = GameServer::open({.farms = 2, .settled = true}, error);
        server->open_line(player, "player");
        server->open_line(stranger, "stranger");
        // Only the player registers, so each input is tried both with an account and without.
        server->take(player, R"({"op":"register","username":"Ana","password":"wheat and corn","tos_accepted":true})");
    }
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const char* data, size_t size) {
    static auto town = std::make_unique<Asked>();
    // The old value is compared: the first town takes 2000 inputs, and the next one finds 0 and
    // opens another.
    if (town->left-- == 0) {
        // The old town goes first, as plain assignment would open the new one while the old still
        // lives.
        town.reset();
        town = std::make_unique<Asked>();
    }
    town->server->take(town->player, {data, size});
    town->server->take(town->stranger, {data, size});
    town->server->keep_crash_report({data, size}, "stranger");
    town->server->advance(0.1);
    return 0;
}
