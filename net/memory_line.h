// Two ends of a line inside one process: what tests and driven runs use in place of the network.
// A line can be slow or cut by hand.
#pragma once

#include "net/websocket.h"

#include <deque>
#include <functional>
#include <memory>

class MemoryLine {
public:
    // One pair of ends. The client's end is a WebSocket; the server's takes texts and gives frames.
    struct Shared {
        struct Late {
            SocketFrame frame;
            double due;
        };
        std::deque<Late> to_client, to_server;
        SocketState state = SocketState::connecting;
        std::string error;
        double delay_s = 0;
        bool client_closed = false;
    };
    class ServerEnd {
    public:
        explicit ServerEnd(std::shared_ptr<Shared> s) : _shared(std::move(s)) {}
        void accept() {
            if (_shared->state == SocketState::connecting) _shared->state = SocketState::open;
        }
        bool take(std::string& text);  // what the client sent
        void send(std::string text, bool binary = false);
        void cut(std::string error = "line cut");
        bool closed() const { return _shared->state == SocketState::closed; }
        void set_delay(double seconds) { _shared->delay_s = seconds; }
        std::string url;
    private:
        std::shared_ptr<Shared> _shared;
    };
    static std::unique_ptr<WebSocket> make(std::unique_ptr<ServerEnd>& server_end);
};

// Hands every opened line to `arrived`, which accepts it or cuts it.
class MemorySocketMaker : public SocketMaker {
public:
    explicit MemorySocketMaker(std::function<void(std::unique_ptr<MemoryLine::ServerEnd>)> arrived) : _arrived(std::move(arrived)) {}
    std::unique_ptr<WebSocket> open(const std::string& url, const SocketOptions&) override;
private:
    std::function<void(std::unique_ptr<MemoryLine::ServerEnd>)> _arrived;
};
