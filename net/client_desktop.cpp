// The desktop's network: one thread with an event loop for all lines and calls of the program.

#include "base/log.h"
#include "net/http.h"
#include "net/websocket.h"

#include <boost/asio.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/beast.hpp>
#include <boost/beast/ssl.hpp>

#include <cstdio>
#include <deque>
#include <mutex>
#include <thread>
#include <variant>

namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
namespace websocket = beast::websocket;
using Tcp = asio::ip::tcp;
using Error = boost::system::error_code;
using Plain = beast::tcp_stream;
using Secure = beast::ssl_stream<beast::tcp_stream>;

// A server that speaks faster than the game listens has to wait, instead of filling the memory.
constexpr size_t MOST_WAITING_BYTES = 96u << 20;

// Completion handlers of Line and Call run on this one thread, which is why much of their state
// needs no lock. The thread is declared last, so the context, the TLS settings and the work guard
// exist before it starts to use them.
struct Loop {
    asio::io_context context{1};
    asio::ssl::context tls{asio::ssl::context::tls_client};
    // Keeps run() from returning while nothing is pending; without it the thread could end before
    // the first line or call gives it work.
    asio::executor_work_guard<asio::io_context::executor_type> work{context.get_executor()};
    std::thread thread;

    Loop() {
        // Certificates are checked against the roots in OpenSSL's default places, and with
        // verify_peer a certificate that fails the check ends the handshake with an error.
        tls.set_default_verify_paths();
        tls.set_verify_mode(asio::ssl::verify_peer);
        thread = std::thread([this] { context.run(); });
    }
    ~Loop() {
        // stop() makes run() return even though the work guard is held and operations are pending.
        // Without it join() would wait forever.
        context.stop();
        thread.join();
    }
};
// Built on first use, so a program that connects to nothing starts no thread. C++ lets only one
// thread build it if two arrive together.
Loop& loop() {
    static Loop l;
    return l;
}

// Names the server for certificate check and for hosts that serve several.
bool prepare_tls(Secure& stream, const std::string& host, Error& error) {
    // The name travels in the first message of the TLS handshake, so this has to run before it.
    // OpenSSL keeps the reason for a failure in its own queue.
    if (!SSL_set_tlsext_host_name(stream.native_handle(), host.c_str())) {
        error = Error(static_cast<int>(::ERR_get_error()), asio::error::get_ssl_category());
        return false;
    }
    // verify_peer alone would accept a valid certificate made out to somebody else; this callback
    // also demands that it names this host.
    stream.set_verify_callback(asio::ssl::host_name_verification(host));
    return true;
}

// As servers that serve several names compare it: the port only where it is not the usual one.
std::string host_header(const UrlParts& url) {
    // A colon in the host is taken for an IPv6 address, which needs brackets. Host ::1 with port
    // 8080 gives [::1]:8080, while example.com with port 443 on a secure address stays
    // example.com.
    const std::string host = url.host.find(':') == std::string::npos ? url.host : "[" + url.host + "]";
    return url.port == (url.secure() ? "443" : "80") ? host : host + ":" + url.port;
}

// ---------------------------------------------------------------- WebSocket

class Line : public std::enable_shared_from_this<Line> {
public:
    // Neither stream can be made without the context, so the variant begins empty and is filled
    // here according to the scheme. The later steps reach whichever was made through with().
    Line(UrlParts url, SocketOptions options) : _url(std::move(url)), _options(std::move(options)), _resolver(loop().context) {
        if (_url.secure()) _stream.emplace<websocket::stream<Secure>>(loop().context, loop().tls);
        else _stream.emplace<websocket::stream<Plain>>(loop().context);
    }

    // Sets off the chain of name lookup, connection, TLS if needed, WebSocket handshake and
    // reading. Each handler holds a shared_ptr to the Line, which keeps it alive while something
    // is pending, even after its NetSocket is gone. For the same reason a shared_ptr must own the
    // Line before this is called.
    void start() {
        _resolver.async_resolve(_url.host, _url.port, [self = shared_from_this()](Error error, Tcp::resolver::results_type places) {
            if (error) return self->end(error);
            self->with([&](auto& ws) {
                // One deadline for connecting and the TLS handshake together; greet() lifts it.
                beast::get_lowest_layer(ws).expires_after(std::chrono::seconds(30));
                beast::get_lowest_layer(ws).async_connect(places, [self](Error e, const Tcp::endpoint&) { self->connected(e); });
            });
        });
    }

    // The text moves to the loop's thread, where _out is used. A size of 1 after the push means
    // that no write is running, so one is started; otherwise the running write picks this text up
    // when it finishes. A WebSocket stream does not allow two writes at once.
    void send(std::string text) {
        asio::post(loop().context, [self = shared_from_this(), t = std::move(text)]() mutable {
            self->_out.push_back(std::move(t));
            if (self->_out.size() == 1) self->write_next();
        });
    }

    // Posted like send(), so texts sent earlier from the same thread are already in _out when this
    // runs. A second call does nothing, which lets a socket be closed first and destroyed later.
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
            // Reading resumes at half the limit, 48 of 96 MiB, so that it does not stop and start
            // with each frame near the limit. Clearing _resting under the lock means that one
            // take() alone restarts it; two reads at once are not allowed on a stream.
            if (_resting && _waiting_bytes <= MOST_WAITING_BYTES / 2) {
                _resting = false;
                rested = true;
            }
        }
        // Posted because the stream is used on the loop's thread, while take() is called from the
        // game's.
        if (rested) asio::post(loop().context, [self = shared_from_this()] { self->read_next(); });
        return true;
    }

    // Guards the public members below, and also _waiting_bytes and _resting, which take() and the
    // loop's thread both change.
    std::mutex lock;
    SocketState state = SocketState::connecting;
    std::deque<SocketFrame> frames;
    std::string error;
    int code = 0;

private:
    // Hands f the stream as its real type, so one generic lambda serves both plain and secure
    // lines.
    template <class F> void with(F&& f) {
        if (auto* secure = std::get_if<websocket::stream<Secure>>(&_stream)) f(*secure);
        else if (auto* plain = std::get_if<websocket::stream<Plain>>(&_stream)) f(*plain);
    }

    void connected(Error error) {
        if (error) return end(error);
        Error ignored;
        // Small messages go out at once instead of waiting to be joined with later ones. If the
        // option cannot be set the line still works, so the error is dropped.
        with([&](auto& ws) { beast::get_lowest_layer(ws).socket().set_option(Tcp::no_delay(true), ignored); });
        auto* secure = std::get_if<websocket::stream<Secure>>(&_stream);
        if (!secure) return greet();
        if (!prepare_tls(secure->next_layer(), _url.host, error)) return end(error);
        secure->next_layer().async_handshake(asio::ssl::stream_base::client,
                                             [self = shared_from_this()](Error e) { e ? self->end(e) : self->greet(); });
    }

    void greet() {
        with([&](auto& ws) {
            // The deadline from start() would otherwise go on running and cut the open line. From
            // here the WebSocket stream keeps its own timeouts.
            beast::get_lowest_layer(ws).expires_never();
            // Counted in milliseconds so that fractions survive: 2.5 s becomes 2500 ms. With
            // keep_alive_pings a quiet server is pinged before this time is up, so one that still
            // answers is not given up.
            const auto silence = std::chrono::milliseconds(static_cast<int64_t>(_options.silence_s * 1000));
            ws.set_option(websocket::stream_base::timeout{
                .handshake_timeout = std::chrono::seconds(30), .idle_timeout = silence, .keep_alive_pings = true});
            ws.set_option(websocket::stream_base::decorator(
                [agent = _options.user_agent](websocket::request_type& r) { r.set(http::field::user_agent, agent); }));
            // A larger message makes the read fail, and that ends the line.
            ws.read_message_max(_options.largest_frame);
            ws.async_handshake(host_header(_url), _url.path, [self = shared_from_this()](Error e) {
                if (e) return self->end(e);
                {
                    // The state changes before the first read starts, so no frame is queued while
                    // it still says connecting.
                    std::lock_guard hold(self->lock);
                    self->state = SocketState::open;
                }
                self->read_next();
            });
        });
    }

    // Reads one message, and its handler starts the next read. Call it on the loop's thread and
    // only when no other read is pending.
    void read_next() {
        with([&](auto& ws) {
            ws.async_read(_in, [self = shared_from_this()](Error e, size_t) {
                if (e) return self->end(e);
                SocketFrame frame;
                frame.bytes = beast::buffers_to_string(self->_in.data());
                self->with([&](auto& w) { frame.binary = w.got_binary(); });
                // The buffer is reused, and bytes left in it would stand in front of the next
                // message.
                self->_in.consume(self->_in.size());
                {
                    std::lock_guard hold(self->lock);
                    self->_waiting_bytes += frame.bytes.size();
                    self->frames.push_back(std::move(frame));
                    // The frame that crosses the limit is still kept, so the total can exceed it
                    // by up to one frame. With no new read started, data piles up in the network
                    // buffers and TCP slows the server down until take() has made room.
                    self->_resting = self->_waiting_bytes > MOST_WAITING_BYTES;
                    if (self->_resting) return;
                }
                self->read_next();
            });
        });
    }

    // The buffer only points at the front text, which therefore stays in _out until the handler
    // runs. send() may add texts meanwhile, as push_back on a deque leaves the existing elements
    // in place.
    void write_next() {
        with([&](auto& ws) {
            ws.text(true);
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
            // Copied out under the lock, because end() takes the same lock and a std::mutex cannot
            // be locked twice by one thread.
            std::lock_guard hold(lock);
            open = state == SocketState::open;
        }
        with([&](auto& ws) {
            // An open line gets the closing handshake. Before that there is nobody to take leave
            // of, so pending steps are cancelled, and the errors their handlers bring find the
            // state already closed.
            if (open) ws.async_close(websocket::close_code::normal, [self = shared_from_this()](Error) { self->end({}); });
            else beast::get_lowest_layer(ws).cancel();
        });
        if (!open) {
            _resolver.cancel();
            end({});
        }
    }

    // Several handlers can report the same break, for example a read and a write; the first one
    // settles the state. Error and code stay empty after a regular close or after our own close(),
    // so a text there means an unexpected end. Frames already received can still be taken.
    void end(Error why) {
        std::lock_guard hold(lock);
        if (state == SocketState::closed) return;
        state = SocketState::closed;
        if (!why || why == websocket::error::closed || _closing) return;
        error = why.message();
        code = why.value();
    }

    UrlParts _url;
    SocketOptions _options;
    Tcp::resolver _resolver;
    std::variant<std::monostate, websocket::stream<Plain>, websocket::stream<Secure>> _stream;
    beast::flat_buffer _in;
    // The front is the text being written, so its size also tells whether a write is running. Used
    // on the loop's thread only.
    std::deque<std::string> _out;
    size_t _waiting_bytes = 0;
    bool _closing = false, _resting = false;
};

// The game's handle on a Line. Destroying it only asks the Line to close; the Line itself goes
// when its last handler has run.
class NetSocket : public WebSocket {
public:
    explicit NetSocket(std::shared_ptr<Line> line) : _line(std::move(line)) {}
    ~NetSocket() override { _line->close(); }
    SocketState state() const override {
        std::lock_guard hold(_line->lock);
        // After the game's own close() this says closed at once, even while the loop's thread is
        // still sending the rest.
        return _closed ? SocketState::closed : _line->state;
    }
    bool take(SocketFrame& frame) override { return _line->take(frame); }
    size_t waiting() const override {
        std::lock_guard hold(_line->lock);
        return _line->frames.size();
    }
    void send(std::string text) override {
        // Text sent before the line is open or after its end is dropped, not kept for later.
        if (state() == SocketState::open) _line->send(std::move(text));
    }
    void close() override {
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

// Takes the place of a line that could not be tried, so open_websocket() has an object to return:
// closed from the start, with the reason in error().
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

// ---------------------------------------------------------------- HTTP

class Call : public std::enable_shared_from_this<Call> {
public:
    Call(UrlParts url, HttpRequest request)
        : _url(std::move(url)), _request(std::move(request)), _resolver(loop().context), _limit(loop().context) {
        if (_url.secure()) _stream.emplace<Secure>(loop().context, loop().tls);
        else _stream.emplace<Plain>(loop().context);
    }

    void start() {
        // Covers the whole call from name lookup to the last byte and is not renewed by progress,
        // so a long download needs a timeout_s to match.
        _limit.expires_after(std::chrono::milliseconds(static_cast<int64_t>(_request.timeout_s * 1000)));
        _limit.async_wait([self = shared_from_this()](Error e) {
            if (!e) self->stop(HttpFailure::timeout, "no answer in time");
        });
        _resolver.async_resolve(_url.host, _url.port, [self = shared_from_this()](Error e, Tcp::resolver::results_type places) {
            if (self->failed(e, HttpFailure::start)) return;
            self->lowest().async_connect(places, [self](Error e2, const Tcp::endpoint&) {
                if (self->failed(e2, HttpFailure::start)) return;
                auto* secure = std::get_if<Secure>(&self->_stream);
                if (!secure) return self->ask();
                if (!prepare_tls(*secure, self->_url.host, e2)) {
                    // prepare_tls() has put its reason into e2, and failed() records it.
                    self->failed(e2, HttpFailure::start);
                    return;
                }
                secure->async_handshake(asio::ssl::stream_base::client, [self](Error e3) {
                    if (!self->failed(e3, HttpFailure::start)) self->ask();
                });
            });
        });
    }

    void cancel() {
        asio::post(loop().context, [self = shared_from_this()] { self->stop(HttpFailure::transfer, "cancelled"); });
    }

    // Guards error, failure and the growing body. Once done is true they no longer change.
    std::mutex lock;
    std::string error, body;
    HttpFailure failure = HttpFailure::none;
    std::atomic<bool> done{false};
    std::atomic<int> status{0};
    std::atomic<int64_t> received{0}, announced{-1};

private:
    Plain& lowest() {
        if (auto* secure = std::get_if<Secure>(&_stream)) return beast::get_lowest_layer(*secure);
        return std::get<Plain>(_stream);
    }
    template <class F> void with(F&& f) {
        if (auto* secure = std::get_if<Secure>(&_stream)) f(*secure);
        else f(std::get<Plain>(_stream));
    }

    void ask() {
        const auto verb = http::string_to_verb(_request.method);
        _ask.method(verb == http::verb::unknown ? http::verb::get : verb);
        _ask.target(_url.path);
        _ask.version(11);
        _ask.set(http::field::host, host_header(_url));
        _ask.set(http::field::user_agent, "Tillbrook");
        // Nothing here unpacks a compressed answer, so the server is asked for plain bytes.
        _ask.set(http::field::accept_encoding, "identity");
        // Set after the defaults, so a header given in the request replaces a default of the same
        // name.
        for (const auto& [name, value] : _request.headers) _ask.set(name, value);
        _ask.body() = std::move(_request.body);
        _ask.prepare_payload();
        with([&](auto& stream) {
            http::async_write(stream, _ask, [self = shared_from_this()](Error e, size_t) {
                if (!self->failed(e, HttpFailure::transfer)) self->read_head();
            });
        });
    }

    void read_head() {
        // Beast's own limit for an answer is 8 MiB. This moves it out of the way, and read_body()
        // applies most_bytes to what is kept in memory.
        _answer.body_limit(uint64_t(1) << 50);
        with([&](auto& stream) {
            // Only the header is read first, because the status decides where the body goes. The
            // text of a 404 lands in memory and leaves the file at to_file untouched.
            http::async_read_header(stream, _in, _answer, [self = shared_from_this()](Error e, size_t) {
                if (self->failed(e, HttpFailure::transfer)) return;
                self->status = self->_answer.get().result_int();
                if (const auto length = self->_answer.content_length()) self->announced = static_cast<int64_t>(*length);
                const bool good = self->status / 100 == 2;
                if (good && !self->_request.to_file.empty()) {
                    self->_file = std::fopen(self->_request.to_file.c_str(), "wb");
                    if (!self->_file) return self->stop(HttpFailure::start, "cannot write " + self->_request.to_file);
                }
                self->read_body();
            });
        });
    }

    // Fills _room, stores it and starts over until the parser has the whole answer. An answer
    // without a body, such as a 204, is finished on the first entry.
    void read_body() {
        if (_answer.is_done()) {
            const int code = status;
            return stop(code / 100 == 2 ? HttpFailure::none : HttpFailure::status, code / 100 == 2 ? "" : "status " + std::to_string(code));
        }
        _answer.get().body().data = _room;
        _answer.get().body().size = sizeof _room;
        with([&](auto& stream) {
            http::async_read(stream, _in, _answer, [self = shared_from_this()](Error e, size_t) {
                // Not a failure: _room is full and more is to come.
                if (e == http::error::need_buffer) e = {};
                if (self->failed(e, HttpFailure::transfer)) return;
                // Beast lowers size to the space left over. With 536 of 65536 bytes free, 65000
                // have arrived.
                const size_t got = sizeof self->_room - self->_answer.get().body().size;
                self->received += static_cast<int64_t>(got);
                if (self->_file) {
                    if (std::fwrite(self->_room, 1, got, self->_file) != got) return self->stop(HttpFailure::transfer, "the disk is full");
                } else {
                    std::lock_guard hold(self->lock);
                    // The error is only noted here and handed to failed() after the lock is
                    // released, since stop() takes the same lock.
                    if (self->body.size() + got > self->_request.most_bytes) e = http::error::body_limit;
                    else self->body.append(self->_room, got);
                }
                if (!self->failed(e, HttpFailure::transfer)) self->read_body();
            });
        });
    }

    // Also true when the call is already over: a handler may arrive without an error just after
    // the time ran out, and must not go on.
    bool failed(Error e, HttpFailure kind) {
        if (e) stop(kind, e.message());
        return done || e;
    }

    void stop(HttpFailure kind, std::string text) {
        if (done) return;
        // fclose writes out what is still buffered, so a full disk may show only now and turns a
        // success into a failure.
        if (_file && std::fclose(std::exchange(_file, nullptr)) != 0 && kind == HttpFailure::none) {
            kind = HttpFailure::transfer;
            text = "the disk is full";
        }
        {
            std::lock_guard hold(lock);
            failure = kind;
            error = std::move(text);
        }
        // Set after the file is closed and the result is stored, because the game reads them as
        // soon as it sees done.
        done = true;
        _limit.cancel();
        _resolver.cancel();
        Error ignored;
        lowest().socket().close(ignored);
    }

    UrlParts _url;
    HttpRequest _request;
    Tcp::resolver _resolver;
    asio::steady_timer _limit;
    std::variant<std::monostate, Plain, Secure> _stream;
    http::request<http::string_body> _ask;
    http::response_parser<http::buffer_body> _answer;
    beast::flat_buffer _in;
    char _room[65536];
    std::FILE* _file = nullptr;
};

// With a null Call this is a refused request: done at once, with failure start and its own error
// text.
class NetCall : public HttpCall {
public:
    NetCall(std::shared_ptr<Call> call, std::string error) : _call(std::move(call)), _error(std::move(error)) {}
    ~NetCall() override {
        if (_call) _call->cancel();
    }
    bool done() const override { return !_call || _call->done; }
    int status() const override { return _call && _call->done ? _call->status.load() : 0; }
    HttpFailure failure() const override {
        if (!_call) return HttpFailure::start;
        std::lock_guard hold(_call->lock);
        return _call->failure;
    }
    std::string error() const override {
        if (!_call) return _error;
        std::lock_guard hold(_call->lock);
        return _call->error;
    }
    const std::string& body() const override {
        static const std::string none;
        // The reference is used without the lock, so the real body is handed out only once the
        // call is done and has stopped changing it.
        return _call && _call->done ? _call->body : none;
    }
    int64_t received() const override { return _call ? _call->received.load() : 0; }
    int64_t announced() const override { return _call ? _call->announced.load() : -1; }

private:
    std::shared_ptr<Call> _call;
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

std::unique_ptr<HttpCall> start_http(HttpRequest request) {
    UrlParts parts;
    if (!split_url(request.url, parts) || !parts.scheme.starts_with("http"))
        return std::make_unique<NetCall>(nullptr, "not an HTTP address");
    auto call = std::make_shared<Call>(std::move(parts), std::move(request));
    call->start();
    return std::make_unique<NetCall>(std::move(call), "");
}
