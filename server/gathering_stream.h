// GatheringStream: a socket whose writes are gathered until flush. Every player hears every other, and a system call for
// each of those messages would cost more than all the rest. A WebSocket stands on top of it.
#pragma once

#include <boost/asio.hpp>
#include <boost/beast.hpp>

#include <functional>
#include <memory>
#include <string>

class GatheringStream {
public:
    using next_layer_type = boost::beast::tcp_stream;
    using executor_type = boost::beast::tcp_stream::executor_type;

    explicit GatheringStream(boost::beast::tcp_stream stream) : _stream(std::move(stream)) {}
    GatheringStream(GatheringStream&&) = default;
    boost::beast::tcp_stream& next_layer() { return _stream; }
    const boost::beast::tcp_stream& next_layer() const { return _stream; }
    executor_type get_executor() { return _stream.get_executor(); }

    template <class Buffers, class Handler> auto async_read_some(const Buffers& buffers, Handler&& handler) {
        return _stream.async_read_some(buffers, std::forward<Handler>(handler));
    }

    template <class Buffers, class Handler> auto async_write_some(const Buffers& buffers, Handler&& handler) {
        return boost::asio::async_initiate<Handler, void(boost::system::error_code, size_t)>(
            [this](auto done, const Buffers& from) {
            const size_t size = boost::asio::buffer_size(from);
            const size_t at = _gathered.size();
            _gathered.resize(at + size);
            boost::asio::buffer_copy(boost::asio::buffer(_gathered.data() + at, size), from);
            boost::asio::post(_stream.get_executor(),
                              [d = std::move(done), size]() mutable { std::move(d)(boost::system::error_code(), size); });
            },
            handler, buffers);
    }

    // One text frame from server to client: a short head, then the text as it is.
    void add_frame(const std::string& text) {
        const size_t size = text.size();
        char head[10] = {char(0x81)};
        size_t head_size = 2;
        if (size < 126) {
            head[1] = static_cast<char>(size);
        } else {
            const int digits = size < 65536 ? 2 : 8;
            head[1] = digits == 2 ? 126 : 127;
            for (int i = 0; i < digits; ++i) head[2 + i] = static_cast<char>(size >> (8 * (digits - 1 - i)));
            head_size += digits;
        }
        _gathered.append(head, head_size);
        _gathered += text;
    }

    size_t unsent() const { return _gathered.size() + _leaving.size(); }
    bool busy() const { return !_leaving.empty(); }

    // `keep` holds whoever owns this stream until the piece is out.
    template <class Keeper> void flush(Keeper keep) {
        if (busy() || _gathered.empty()) return;
        std::swap(_gathered, _leaving);
        boost::asio::async_write(_stream, boost::asio::buffer(_leaving), [this, keep](boost::system::error_code error, size_t) {
            _leaving.clear();
            if (!error && !_gathered.empty()) return flush(keep);
            if (_when_out) std::exchange(_when_out, nullptr)();
        });
    }

    // Says `done` once nothing waits to go out.
    void when_out(std::function<void()> done) {
        _when_out = std::move(done);
        flush(0);
        if (!busy()) std::exchange(_when_out, nullptr)();
    }

private:
    boost::beast::tcp_stream _stream;
    std::string _gathered, _leaving;
    std::function<void()> _when_out;
};

// The end of a WebSocket: the last frames go out before the line is cut.
template <class Handler> void async_teardown(boost::beast::role_type role, GatheringStream& stream, Handler&& handler) {
    auto shared = std::make_shared<std::decay_t<Handler>>(std::forward<Handler>(handler));
    stream.when_out([role, &stream, shared] {
        boost::beast::websocket::async_teardown(role, stream.next_layer().socket(),
                                                [shared](boost::system::error_code error) { std::move (*shared)(error); });
    });
}
