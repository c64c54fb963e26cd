// The server beside its clients in one process, for tests and scripts: lines are in memory, time is turned by hand.
//
//   auto town = MemoryTown::open({.settled = true}, error);
//   GameNet net({.sockets = &town->sockets()});
//   each frame: town->advance(delta_s); net.poll(time_s());
#pragma once

#include "net/http.h"
#include "net/memory_line.h"
#include "server/world.h"

#include <memory>
#include <vector>

class MemoryTown {
public:
    static std::unique_ptr<MemoryTown> open(const ServerOptions& options, std::string& error);

    SocketMaker& sockets() { return _sockets; }
    HttpMaker& http() { return _http; }  // answers what the game asks its server there
    GameServer& server() { return *_server; }
    void advance(double seconds);  // hears every line, then lets time pass and answers

private:
    struct Line : ServerLine {
        std::unique_ptr<MemoryLine::ServerEnd> end;
        void send(const std::shared_ptr<const std::string>& text) override { end->send(*text); }
        void close() override { end->cut(""); }
    };
    struct Http : HttpMaker {
        explicit Http(MemoryTown& t) : town(t) {}
        std::unique_ptr<HttpCall> start(HttpRequest request) override;
        MemoryTown& town;
    };
    explicit MemoryTown(std::unique_ptr<GameServer> server);

    std::unique_ptr<GameServer> _server;
    std::vector<std::unique_ptr<Line>> _lines;
    MemorySocketMaker _sockets;
    Http _http{*this};
};
