// A WebSocket client that is polled and never blocks. Text goes out; text and binary frames come in.
//
//   auto line = open_websocket("wss://example/ws", {});   // desktop: threads of its own; browser: the page's socket
//   each frame: line->poll(); while (line->take(frame)) ...; if (line->state() == SocketState::closed) line->error()
//
// May be closed and replaced from inside whatever handles a frame. A frame sent just before close() still goes out.
#pragma once

#include <memory>
#include <string>
#include <string_view>

enum class SocketState : uint8_t { connecting, open, closed };

struct SocketFrame {
    std::string bytes;
    bool binary = false;
};

struct SocketOptions {
    size_t largest_frame = 64u << 20;  // a larger one closes the line
    std::string user_agent = "Tillbrook";
    double silence_s = 30;  // a server that does not even answer pings for that long is gone
};

class WebSocket {
public:
    virtual ~WebSocket() = default;
    virtual SocketState state() const = 0;
    virtual void poll() {}
    virtual bool take(SocketFrame& frame) = 0;
    virtual size_t waiting() const = 0;       // frames not taken yet
    virtual void send(std::string text) = 0;  // dropped unless open
    virtual void close() = 0;
    virtual std::string error() const = 0;  // why it closed; "" for an ordinary end
    virtual int error_code() const { return error().empty() ? 0 : 1; }
};

// ws:// and wss:// only; wss checks the server's certificate and name. A refused start is a closed line with its error.
std::unique_ptr<WebSocket> open_websocket(const std::string& url, const SocketOptions& options = {});

// Who opens lines: the real network, or an in-memory one in tests and driven runs.
class SocketMaker {
public:
    virtual ~SocketMaker() = default;
    virtual std::unique_ptr<WebSocket> open(const std::string& url, const SocketOptions& options) { return open_websocket(url, options); }
};

struct UrlParts {
    std::string scheme, host, port, path;  // path with its query, at least "/"
    bool secure() const { return scheme == "wss" || scheme == "https"; }
};
// False for anything that is not an absolute address of that kind.
bool split_url(std::string_view url, UrlParts& parts);
bool loopback_host(std::string_view host);
