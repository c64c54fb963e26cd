/*
 * Runs WebSocket lines on the shared network thread and hands their frames to a caller that polls.
 * In a Line, start() resolves the name, connected() does the TLS handshake where the scheme asks
 * for it, greet() upgrades to WebSocket, and then read_next() and write_next() keep going from
 * their own handlers. NetSocket is the caller's side: it posts sends and closes to the loop and
 * reads state and frames under the lock.
 */
#include "net/loop_desktop.h"

#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>

#include <deque>
#include <mutex>
#include <variant>

namespace {

namespace http = beast::http;
namespace websocket = beast::websocket;

// A server that speaks faster than the game listens has to wait, instead of filling the memory.
constexpr size_t MOST_WAITING_BYTES = 96u << 20;

class Line : public std::enable_shared_from_this<Line> {
public:
    Line(UrlParts url, SocketOptions options) : _url(std::move(url)), _options(std::move(options)), _resolver(loop().context) {
        if (_url.secure()) _stream.emplace<websocket::stream<Secure, false>>(loop().context, loop().tls);
        else _stream.emplace<websocket::stream<Plain, false>>(loop().context);
    }

    void start() {
        // Each handler holds `self`, so the Line lives until its last handler is gone, even
        // without its NetSocket. That needs a shared_ptr which already owns the Line, so start()
        // cannot be called from the constructor.
        _resolver.async_resolve(_url.host, _url.port, [self = shared_from_this()](Error error, Tcp::resolver::results_type places) {
            if (error) return self->end(error);
            self->with([&](auto& ws) {
                // The deadline is not set anew for TLS, so connecting and the TLS handshake share
                // these 30 seconds. greet() lifts it, because the WebSocket stream has timeouts of
                // its own.
                beast::get_lowest_layer(ws).expires_after(std::chrono::seconds(30));
                beast::get_lowest_layer(ws).async_connect(places, [self](Error e, const Tcp::endpoint&) { self->connected(e); });
            });
        });
    }

    void send(std::string text) {
        // `_out` is touched on the loop's thread alone and needs no lock. At size 1 no write is
        // running, so one starts here; at 2 or more the running write's handler gets to this text.
        asio::post(loop().context, [self = shared_from_this(), t = std::move(text)]() mutable {
            self->_out.push_back(std::move(t));
            if (self->_out.size() == 1) self->write_next();
        });
    }

    void close() {
        asio::post(loop().context, [self = shared_from_this()] {
            if (self->_closing) return;
            self->_closing = true;
            if (self->_out.empty()) self->say_goodbye();  // else when the last frame is out
        });
    }

    // The oldest frame, if any. Reading goes on once there is room again.
    bool take(SocketFrame& frame) {
        bool rested = false;
        {
            std::lock_guard hold(lock);
            if (frames.empty()) return false;
            frame = std::move(frames.front());
            frames.pop_front();
            _waiting_bytes -= frame.bytes.size();
            // Reading stops above 96 MiB and goes on at 48 MiB or less, so it does not flip with
            // each frame. Two frames of 64 MiB bring 128 and stop it; taking one leaves 64, still
            // too much, and taking the other leaves 0.
            if (_resting && _waiting_bytes <= MOST_WAITING_BYTES / 2) {
                _resting = false;
                rested = true;
            }
        }
        if (rested) asio::post(loop().context, [self = shared_from_this()] { self->read_next(); });
        return true;
    }

    // Guards the four members below and also `_waiting_bytes` and `_resting`, which both threads
    // use.
    std::mutex lock;
    SocketState state = SocketState::connecting;
    std::deque<SocketFrame> frames;
    std::string error;
    int code = 0;

private:
    template <class F> void with(F&& f) {
        if (auto* secure = std::get_if<websocket::stream<Secure, false>>(&_stream)) f(*secure);
        else if (auto* plain = std::get_if<websocket::stream<Plain, false>>(&_stream)) f(*plain);
    }

    void connected(Error error) {
        if (error) return end(error);
        Error ignored;
        with([&](auto& ws) { beast::get_lowest_layer(ws).socket().set_option(Tcp::no_delay(true), ignored); });
        auto* secure = std::get_if<websocket::stream<Secure, false>>(&_stream);
        if (!secure) return greet();
        // Has to come before the handshake: the server name goes out in its first message, and the
        // certificate is checked during it.
        if (!prepare_tls(secure->next_layer(), _url.host, error)) return end(error);
        secure->next_layer().async_handshake(asio::ssl::stream_base::client,
                                             [self = shared_from_this()](Error e) { e ? self->end(e) : self->greet(); });
    }

    void greet() {
        with([&](auto& ws) {
            beast::get_lowest_layer(ws).expires_never();
            const auto silence = std::chrono::milliseconds(static_cast<int64_t>(_options.silence_s * 1000));
            ws.set_option(websocket::stream_base::timeout{
                .handshake_timeout = std::chrono::seconds(30), .idle_timeout = silence, .keep_alive_pings = true});
            ws.set_option(websocket::stream_base::decorator(
                [agent = _options.user_agent](websocket::request_type& r) { r.set(http::field::user_agent, agent); }));
            ws.read_message_max(_options.largest_frame);
            ws.async_handshake(host_header(_url), _url.path, [self = shared_from_this()](Error e) {
                if (e) return self->end(e);
                {
                    std::lock_guard hold(self->lock);
                    self->state = SocketState::open;
                }
                self->read_next();
            });
        });
    }

    void read_next() {
        with([&](auto& ws) {
            ws.async_read(_in, [self = shared_from_this()](Error e, size_t) {
                if (e) return self->end(e);
                SocketFrame frame;
                frame.bytes = beast::buffers_to_string(self->_in.data());
                // got_binary() tells of the latest message, so it is asked before the next read
                // starts. Emptying `_in` afterwards keeps the next frame from being appended to
                // this one.
                self->with([&](auto& w) { frame.binary = w.got_binary(); });
                self->_in.consume(self->_in.size());
                {
                    std::lock_guard hold(self->lock);
                    self->_waiting_bytes += frame.bytes.size();
                    self->frames.push_back(std::move(frame));
                    self->_resting = self->_waiting_bytes > MOST_WAITING_BYTES;
                    // With no new read started, the TCP window fills up and the server has to wait
                    // until take() makes room.
                    if (self->_resting) return;
                }
                self->read_next();
            });
        });
    }

    void write_next() {
        with([&](auto& ws) {
            ws.text(true);
            // The buffer only points at the text, so the string stays at the front of `_out` until
            // the handler runs. A push_back on a deque does not move it meanwhile.
            ws.async_write(asio::buffer(_out.front()), [self = shared_from_this()](Error e, size_t) {
                self->_out.pop_front();
                if (e) return self->end(e);
                if (!self->_out.empty()) self->write_next();
                else if (self->_closing) self->say_goodbye();
            });
        });
    }

    void say_goodbye() {
        bool open;
        {
            std::lock_guard hold(lock);
            // Copied out and used after the lock is released, because end() takes the same mutex,
            // which one thread cannot lock twice.
            open = state == SocketState::open;
        }
        with([&](auto& ws) {
            if (open) ws.async_close(websocket::close_code::normal, [self = shared_from_this()](Error) { self->end({}); });
            else beast::get_lowest_layer(ws).cancel();
        });
        // Not open yet, so there is no closing handshake to make. The pending step is cancelled,
        // and its handler later finds the state closed already.
        if (!open) {
            _resolver.cancel();
            end({});
        }
    }

    void end(Error why) {
        std::lock_guard hold(lock);
        if (state == SocketState::closed) return;
        state = SocketState::closed;
        // These ends leave `error` empty: no error code, the server's own close, or whatever fails
        // once closing has begun, such as the pending read.
        if (!why || why == websocket::error::closed || _closing) return;
        error = why.message();
        code = why.value();
    }

    UrlParts _url;
    SocketOptions _options;
    Tcp::resolver _resolver;
    std::variant<std::monostate, websocket::stream<Plain, false>, websocket::stream<Secure, false>> _stream;
    beast::flat_buffer _in;
    std::deque<std::string> _out;
    size_t _waiting_bytes = 0;
    bool _closing = false, _resting = false;
};

class NetSocket : public WebSocket {
public:
    explicit NetSocket(std::shared_ptr<Line> line) : _line(std::move(line)) {}
    ~NetSocket() override { _line->close(); }
    SocketState state() const override {
        std::lock_guard hold(_line->lock);
        return _closed ? SocketState::closed : _line->state;
    }
    bool take(SocketFrame& frame) override { return _line->take(frame); }
    size_t waiting() const override {
        std::lock_guard hold(_line->lock);
        return _line->frames.size();
    }
    void send(std::string text) override {
        if (state() == SocketState::open) _line->send(std::move(text));
    }
    void close() override {
        // The caller sees the line closed at once, while the Line may still be writing its last
        // texts. Frames already queued can still be taken.
        _closed = true;
        _line->close();
    }
    std::string error() const override {
        std::lock_guard hold(_line->lock);
        return _line->error;
    }
    int error_code() const override {
        std::lock_guard hold(_line->lock);
        return _line->code;
    }

private:
    std::shared_ptr<Line> _line;
    bool _closed = false;
};

// Lets a refused address look like a line that closed with an error, so callers need no null
// check.
class FailedSocket : public WebSocket {
public:
    explicit FailedSocket(std::string error) : _error(std::move(error)) {}
    SocketState state() const override { return SocketState::closed; }
    bool take(SocketFrame&) override { return false; }
    size_t waiting() const override { return 0; }
    void send(std::string) override {}
    void close() override {}
    std::string error() const override { return _error; }
private:
    std::string _error;
};

}  // namespace

std::unique_ptr<WebSocket> open_websocket(const std::string& url, const SocketOptions& options) {
    UrlParts parts;
    if (!split_url(url, parts) || !parts.scheme.starts_with("ws")) return std::make_unique<FailedSocket>("not a WebSocket address");
    auto line = std::make_shared<Line>(std::move(parts), options);
    line->start();
    return std::make_unique<NetSocket>(std::move(line));
}
