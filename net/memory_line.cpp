/*
 * Joins two ends through one Shared record: each send puts a text in the other side's queue with
 * the time it falls due, and take gives it out only from then on. The server's end opens the line
 * with accept() and closes it with cut(). No lock guards the record, so both ends have to be used
 * from one thread.
 */
#include "net/memory_line.h"

#include "base/time.h"

namespace {

class MemorySocket : public WebSocket {
public:
    explicit MemorySocket(std::shared_ptr<MemoryLine::Shared> s) : _shared(std::move(s)) {}
    ~MemorySocket() override { close(); }
    SocketState state() const override { return _shared->client_closed ? SocketState::closed : _shared->state; }
    bool take(SocketFrame& frame) override {
        // Only the front is looked at, so the order is kept even when the delay was shortened: a
        // frame due at 5 s holds back the one behind it due at 3 s.
        if (_shared->to_client.empty() || _shared->to_client.front().due > time_s()) return false;
        frame = std::move(_shared->to_client.front().frame);
        _shared->to_client.pop_front();
        return true;
    }
    size_t waiting() const override {
        size_t due = 0;
        for (const auto& late : _shared->to_client) due += late.due <= time_s();
        return due;
    }
    void send(std::string text) override {
        if (state() == SocketState::open) _shared->to_server.push_back({{std::move(text), false}, time_s() + _shared->delay_s});
    }
    void close() override { _shared->client_closed = true; }
    std::string error() const override { return _shared->error; }

private:
    std::shared_ptr<MemoryLine::Shared> _shared;
};

}  // namespace

std::unique_ptr<WebSocket> MemoryLine::make(std::unique_ptr<ServerEnd>& server_end) {
    auto shared = std::make_shared<Shared>();
    server_end = std::make_unique<ServerEnd>(shared);
    return std::make_unique<MemorySocket>(shared);
}

bool MemoryLine::ServerEnd::take(std::string& text) {
    auto& queue = _shared->to_server;
    if (queue.empty() || queue.front().due > time_s()) {
        // The server learns of the client's close only after it has taken every text sent before
        // it.
        if (queue.empty() && _shared->client_closed) _shared->state = SocketState::closed;
        return false;
    }
    text = std::move(queue.front().frame.bytes);
    queue.pop_front();
    return true;
}

void MemoryLine::ServerEnd::send(std::string text, bool binary) {
    if (_shared->state == SocketState::open) _shared->to_client.push_back({{std::move(text), binary}, time_s() + _shared->delay_s});
}

void MemoryLine::ServerEnd::cut(std::string error) {
    _shared->error = std::move(error);
    _shared->state = SocketState::closed;
}

std::unique_ptr<WebSocket> MemorySocketMaker::open(const std::string& url, const SocketOptions&) {
    std::unique_ptr<MemoryLine::ServerEnd> server_end;
    auto socket = MemoryLine::make(server_end);
    server_end->url = url;
    // The url is set before the end is moved away. `_arrived` may accept or cut the line before
    // open() returns.
    _arrived(std::move(server_end));
    return socket;
}
