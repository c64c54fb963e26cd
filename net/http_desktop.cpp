/*
 * Carries out HTTP and HTTPS requests beside the game, on the event loop that loop() supplies.
 * start_http() checks the address and starts a Call, which goes through name lookup, connection,
 * TLS if needed, request, header and body as a chain of handlers, one setting off the next.
 * Success, failure, timeout and cancelling all end in stop(), which stores the result before it
 * sets done. The game holds a NetCall and asks it for progress through atomics and one mutex;
 * dropping the NetCall cancels the transfer.
 */
#include "net/http.h"

#include "net/loop_desktop.h"

#include <boost/beast/http.hpp>

#include <cstdio>
#include <mutex>
#include <variant>

namespace {

namespace http = beast::http;

// Lives as long as a NetCall or a pending handler holds it. The members without lock or atomic
// belong to the handlers, which relies on a single thread running the context.
class Call : public std::enable_shared_from_this<Call> {
public:
    Call(UrlParts url, HttpRequest request)
        : _url(std::move(url)), _request(std::move(request)), _resolver(loop().context), _limit(loop().context) {
        if (_url.secure()) _stream.emplace<Secure>(loop().context, loop().tls);
        else _stream.emplace<Plain>(loop().context);
    }

    void start() {
        _limit.expires_after(std::chrono::milliseconds(static_cast<int64_t>(_request.timeout_s * 1000)));
        // When stop() cancels the timer, this handler runs with an error and does nothing; without
        // one the time is really up.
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
        // Posted so that the file and the socket are not closed while a handler is using them. If
        // the call is already over, its result stays as it was.
        asio::post(loop().context, [self = shared_from_this()] { self->stop(HttpFailure::transfer, "cancelled"); });
    }

    // Needed for error, failure and body while the transfer runs. The atomics below can be read
    // without it.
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
        // A method name that Beast does not know goes out as GET.
        _ask.method(verb == http::verb::unknown ? http::verb::get : verb);
        _ask.target(_url.path);
        _ask.version(11);
        _ask.set(http::field::host, host_header(_url));
        _ask.set(http::field::user_agent, "Tillbrook");
        _ask.set(http::field::accept_encoding, "identity");
        for (const auto& [name, value] : _request.headers) _ask.set(name, value);
        _ask.body() = std::move(_request.body);
        // Derives Content-Length from the body, so it has to come after the body is set.
        _ask.prepare_payload();
        with([&](auto& stream) {
            http::async_write(stream, _ask, [self = shared_from_this()](Error e, size_t) {
                if (!self->failed(e, HttpFailure::transfer)) self->read_head();
            });
        });
    }

    void read_head() {
        _answer.body_limit(uint64_t(1) << 50);
        with([&](auto& stream) {
            http::async_read_header(stream, _in, _answer, [self = shared_from_this()](Error e, size_t) {
                if (self->failed(e, HttpFailure::transfer)) return;
                self->status = self->_answer.get().result_int();
                // A chunked answer names no length, and announced then stays at -1.
                if (const auto length = self->_answer.content_length()) self->announced = static_cast<int64_t>(*length);
                const bool good = self->status / 100 == 2;
                // Opening with "wb" empties an existing file, so it waits for a 2xx status. An
                // error answer is collected in body instead.
                if (good && !self->_request.to_file.empty()) {
                    self->_file = std::fopen(self->_request.to_file.c_str(), "wb");
                    if (!self->_file) return self->stop(HttpFailure::start, "cannot write " + self->_request.to_file);
                }
                self->read_body();
            });
        });
    }

    void read_body() {
        if (_answer.is_done()) {
            const int code = status;
            return stop(code / 100 == 2 ? HttpFailure::none : HttpFailure::status, code / 100 == 2 ? "" : "status " + std::to_string(code));
        }
        // The parser writes straight into _room and needs the full space offered anew each round,
        // since the last round used up size.
        _answer.get().body().data = _room;
        _answer.get().body().size = sizeof _room;
        with([&](auto& stream) {
            http::async_read(stream, _in, _answer, [self = shared_from_this()](Error e, size_t) {
                // A full _room is reported as an error although the transfer is going well, so it
                // is cleared before the check.
                if (e == http::error::need_buffer) e = {};
                if (self->failed(e, HttpFailure::transfer)) return;
                const size_t got = sizeof self->_room - self->_answer.get().body().size;
                self->received += static_cast<int64_t>(got);
                if (self->_file) {
                    if (std::fwrite(self->_room, 1, got, self->_file) != got) return self->stop(HttpFailure::transfer, "the disk is full");
                } else {
                    std::lock_guard hold(self->lock);
                    // Checked before appending, so body never grows past most_bytes. With a limit
                    // of 100000, a first piece of 65536 fits and a second one of that size ends
                    // the call.
                    if (self->body.size() + got > self->_request.most_bytes) e = http::error::body_limit;
                    else self->body.append(self->_room, got);
                }
                // Covers the limit set just above as well. By now the lock is released, which
                // stop() needs to take for itself.
                if (!self->failed(e, HttpFailure::transfer)) self->read_body();
            });
        });
    }

    // Ends the call on an error and tells the handler whether to return. A step that succeeded
    // after the call was stopped also gets true, so the chain breaks off there.
    bool failed(Error e, HttpFailure kind) {
        if (e) stop(kind, e.message());
        return done || e;
    }

    void stop(HttpFailure kind, std::string text) {
        if (done) return;
        // exchange() empties _file as it is closed, so it cannot be closed twice. A failed close
        // matters only to a call that was otherwise good; an earlier reason is kept.
        if (_file && std::fclose(std::exchange(_file, nullptr)) != 0 && kind == HttpFailure::none) {
            kind = HttpFailure::transfer;
            text = "the disk is full";
        }
        {
            std::lock_guard hold(lock);
            failure = kind;
            error = std::move(text);
        }
        // Comes after the result is stored: whoever sees done may read the body without the lock
        // and finds the file closed.
        done = true;
        _limit.cancel();
        _resolver.cancel();
        Error ignored;
        // Makes pending operations finish with an error; their handlers see done, return and
        // release the Call.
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

class NetCall : public HttpCall {
public:
    NetCall(std::shared_ptr<Call> call, std::string error) : _call(std::move(call)), _error(std::move(error)) {}
    ~NetCall() override {
        if (_call) _call->cancel();
    }
    bool done() const override { return !_call || _call->done; }
    // The Call knows the status as soon as the header is in, but 0 is given until the whole answer
    // is over.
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
        // An unfinished or refused call gives a lasting empty string, so the returned reference is
        // valid in each case.
        return _call && _call->done ? _call->body : none;
    }
    int64_t received() const override { return _call ? _call->received.load() : 0; }
    int64_t announced() const override { return _call ? _call->announced.load() : -1; }

private:
    std::shared_ptr<Call> _call;
    std::string _error;
};

}  // namespace

std::unique_ptr<HttpCall> start_http(HttpRequest request) {
    UrlParts parts;
    // A refused address still gives an object, one that is done at once, so callers need no
    // separate check for null.
    if (!split_url(request.url, parts) || !parts.scheme.starts_with("http"))
        return std::make_unique<NetCall>(nullptr, "not an HTTP address");
    auto call = std::make_shared<Call>(std::move(parts), std::move(request));
    call->start();
    return std::make_unique<NetCall>(std::move(call), "");
}
