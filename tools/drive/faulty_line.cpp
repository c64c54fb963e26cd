/*
 * Wraps a socket from another maker so that what passes can be held back, dropped or cut off.
 * Outgoing text and incoming frames wait in two queues, each entry with the time it is due; poll()
 * moves them on, and take() calls poll() itself. All sockets refer to the one FaultyLine for
 * delay, loss, chance and the words put in, so it must outlive them. A cut raises a counter there,
 * and a socket that remembers an older number counts as closed from then on.
 */
#include "tools/drive/faulty_line.h"

#include "base/time.h"

class FaultySocket : public WebSocket {
public:
    FaultySocket(FaultyLine& line, std::unique_ptr<WebSocket> inner) : _line(line), _inner(std::move(inner)), _cuts(line._cuts) {}

    SocketState state() const override { return dead() ? SocketState::closed : _inner->state(); }
    void poll() override {
        if (dead()) return;
        _inner->poll();
        // Looks at the front entry alone, which keeps the order: with dues of 1.30 and then 1.10,
        // the second also waits until 1.30.
        while (!_out.empty() && _out.front().due <= time_s()) {
            _inner->send(std::move(_out.front().frame.bytes));
            _out.pop_front();
        }
        SocketFrame frame;
        while (_inner->take(frame))
            if (!_line.loses(frame.bytes)) _in.push_back({std::move(frame), _line.due()});
    }
    bool take(SocketFrame& frame) override {
        if (dead()) return false;
        // Words put in go ahead of real frames and wait for no due time, but only once the
        // connection is open.
        if (!_line._said.empty() && state() == SocketState::open) {
            frame = {std::move(_line._said.front()), false};
            _line._said.pop_front();
            return true;
        }
        poll();
        if (_in.empty() || _in.front().due > time_s()) return false;
        frame = std::move(_in.front().frame);
        _in.pop_front();
        return true;
    }
    size_t waiting() const override { return dead() ? 0 : _in.size() + _inner->waiting() + _line._said.size(); }
    void send(std::string text) override {
        if (dead() || _line.loses(text)) return;
        // The queue is tested too: after the delay is set back to 0 older text may still wait
        // there, and sending directly would overtake it.
        if (_line._delay > 0 || _line._late > 0 || !_out.empty()) _out.push_back({{std::move(text), false}, _line.due()});
        else _inner->send(std::move(text));
    }
    void close() override { _inner->close(); }
    std::string error() const override { return dead() ? "line cut" : _inner->error(); }

private:
    struct Late {
        SocketFrame frame;
        double due;
    };
    bool dead() const { return _cuts != _line._cuts; }

    FaultyLine& _line;
    std::unique_ptr<WebSocket> _inner;
    uint32_t _cuts;
    std::deque<Late> _in, _out;
};

double FaultyLine::due() { return time_s() + _delay + (_late > 0 ? static_cast<double>(_chance.range(0, static_cast<float>(_late))) : 0); }

bool FaultyLine::loses(const std::string& text) {
    // With _lost at 4 the draw lies between 0 and 4 and falls below 1 about one time in four. Text
    // without the voice mark is never dropped.
    return _lost > 0 && text.find("\"voice_data\"") != std::string::npos && _chance.range(0, static_cast<float>(_lost)) < 1;
}

void FaultyLine::cut(double seconds) {
    _cut_until = time_s() + seconds;
    ++_cuts;
}

void FaultyLine::set_delay(double seconds) { _delay = seconds; }

bool FaultyLine::is_cut() const { return time_s() < _cut_until; }

std::unique_ptr<WebSocket> FaultyLine::open(const std::string& url, const SocketOptions& options) {
    SocketMaker* beyond = is_cut() ? nullptr : _beyond();
    // An address that refuses at once, as a computer without a network does.
    if (!beyond) return open_websocket("", options);
    return std::make_unique<FaultySocket>(*this, beyond->open(url, options));
}
