/*
 * Serves browsers and game clients from a single thread, so nothing here takes a lock. An accepted
 * socket becomes an HttpLine, which reads one request at a time and answers it, or hands its
 * stream to a WsLine when a WebSocket is asked for. A timer calls Network::turn(), which advances
 * the game server and flushes what its lines have gathered since. Handlers hold a shared_ptr to
 * their line, so a line lives as long as something is pending on it or the network lists it.
 */
#include "server/network.h"

#include "base/compress.h"
#include "base/files.h"
#include "base/json.h"
#include "base/log.h"
#include "base/time.h"
#include "server/gathering_stream.h"

#include <sys/resource.h>
#include <algorithm>
#include <chrono>
#include <csignal>
#include <list>
#include <optional>
#include <unordered_map>
#include <unordered_set>

namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
namespace websocket = beast::websocket;
using asio::ip::tcp;
using Error = boost::system::error_code;

// Counted from the end of a turn's work: 8 ms give at most 125 turns a second, and 20 are enough
// while no WebSocket is open.
constexpr auto TURN = std::chrono::milliseconds(8), QUIET_TURN = std::chrono::milliseconds(50);
constexpr size_t LARGEST_REQUEST = 256 << 10;
// A client that far behind is cut off; of all together, whoever is furthest behind.
constexpr size_t MOST_UNSENT = 16 << 20, MOST_UNSENT_OF_ALL = 256 << 20;
// At 64 KiB behind() merely reports the line; flush() ends it beyond 16 MiB.
constexpr size_t BEHIND = 64 << 10;
constexpr double MOST_WORK_MS = 2;            // for one line in one turn; what it asks beyond waits in its socket
constexpr size_t MOST_WAITING = 1000;         // HTTP lines that have not asked anything yet
constexpr size_t MOST_ANSWERING = 512 << 20;  // bytes of HTTP answers on their way

// What tells clients apart: whoever has one address of the new kind has all of its last half.
std::string address_of(const tcp::socket& socket) {
    // With an error code, a socket that has just been cut gives a default address instead of
    // throwing.
    Error ignored;
    const auto address = socket.remote_endpoint(ignored).address();
    // A mapped IPv4 address has eight zero bytes in front and its own four at the end. Clearing
    // the last half would make all such clients one and the same.
    if (!address.is_v6() || address.to_v6().is_v4_mapped()) return address.to_string();
    auto bytes = address.to_v6().to_bytes();
    std::fill(bytes.begin() + 8, bytes.end(), 0);
    return asio::ip::address_v6(bytes).to_string();
}

constexpr const char* UNKNOWN_TYPE = "application/octet-stream";
// The ending must match in small letters. What is not in the table also stays unpacked in
// packed_file().
const char* mime_type(std::string_view path) {
    // clang-format off
    constexpr std::pair<std::string_view, const char*> TYPES[] = {
        {".html", "text/html; charset=utf-8"}, {".js", "text/javascript"}, {".wasm", "application/wasm"}, {".json", "application/json"},
        {".css", "text/css"}, {".png", "image/png"}, {".ico", "image/x-icon"},
    };
    // clang-format on
    for (const auto& [ending, type] : TYPES)
        if (path.ends_with(ending)) return type;
    return UNKNOWN_TYPE;
}

class Network;

// One client's WebSocket.
class WsLine : public ServerLine, public std::enable_shared_from_this<WsLine> {
public:
    WsLine(Network& network, beast::tcp_stream stream) : _network(network), _ws(GatheringStream(std::move(stream))) {}
    void start(http::request<http::string_body> request);
    // Gathers the frame; it leaves with the next flush(). Once closing has begun nothing may
    // follow, since a WebSocket carries no data after its close frame.
    void send(const std::shared_ptr<const std::string>& text) override {
        if (!_closing) _ws.next_layer().add_frame(*text);
    }
    void close() override;
    bool behind() const override { return unsent() > BEHIND; }
    size_t unsent() const { return _ws.next_layer().unsent(); }
    void flush();
    void end();

private:
    void read_next();
    Network& _network;
    websocket::stream<GatheringStream> _ws;
    beast::flat_buffer _read;
    // _known: the server was told of this line and must hear of its end. _closing: nothing more is
    // sent, nor handed to the server. _waits: no read is pending, and flush() has to start one.
    bool _known = false, _closing = false, _waits = false;
    double _work_ms = 0;  // in this turn
};

class HttpLine;

class Network {
public:
    Network(GameServer& server, const NetworkOptions& options) : server(server), options(options) {}

    std::string run() {
        Error error;
        // Takes numeric addresses and looks up no names, so "localhost" is refused here.
        const auto address = asio::ip::make_address(options.host, error);
        if (error) return options.host + " is no address";
        _acceptor.open(address.is_v6() ? tcp::v6() : tcp::v4(), error);
        // Must come before bind(): it lets a restarted server have its port while old connections
        // still linger. After a failure the later steps are skipped, so the message tells the
        // first error.
        if (!error) _acceptor.set_option(asio::socket_base::reuse_address(true), error);
        if (!error) _acceptor.bind({address, options.port}, error);
        if (!error) _acceptor.listen(asio::socket_base::max_listen_connections, error);
        if (error) return "port " + std::to_string(options.port) + ": " + error.message();
        // Thousands of lines may be open at once.
        if (rlimit most{}; ::getrlimit(RLIMIT_NOFILE, &most) == 0 && most.rlim_cur < most.rlim_max) {
            // A process may raise its own soft limit up to the hard one. Each open socket takes
            // one descriptor.
            most.rlim_cur = most.rlim_max;
            ::setrlimit(RLIMIT_NOFILE, &most);
        }
        log_info("[server] ready at ws://%s:%d/ws", options.host.c_str(), options.port);
        _signals.async_wait([this](Error, int) { _context.stop(); });
        // Without this the first turn would advance the game by the whole reading of the clock.
        _last_turn = time_s();
        turn();
        _context.run();
        for (const auto& line : lines) server.close_line(*line);  // the server outlives them,
        lines.clear();                                            // and they must not outlive the context
        return "";
    }

    // A file of the page as gzip: the one that was packed beside it, else packed once and remembered. nullopt for what
    // is missing or would not become smaller.
    std::optional<std::string> packed_file(const std::string& file) {
        if (auto ready = read_file(file + ".gz")) return ready;
        constexpr int64_t MOST_BYTES = 16 << 20;
        if (std::string_view(mime_type(file)) == UNKNOWN_TYPE || file.ends_with(".png") || file_size(file) < 1024 ||
            file_size(file) > MOST_BYTES)
            return std::nullopt;
        auto& packed = _packed[file];
        // A new entry has time 0. When the file's time differs from the remembered one it is
        // packed again, so a replaced file needs no restart.
        if (packed.first != file_time(file)) packed = {file_time(file), gzip(read_file(file).value_or(""))};
        return packed.second;
    }

    GameServer& server;
    const NetworkOptions& options;
    // A line is in here from its finished handshake until end().
    std::unordered_set<std::shared_ptr<WsLine>> lines;
    // Bare pointers are enough: the pending read keeps its HttpLine alive, and its handler takes
    // the entry out before anything else.
    std::list<HttpLine*> waiting;  // for a request, the longest first
    size_t answering = 0;          // bytes

private:
    void accept_next();
    // One beat of the server: time passes first, so that what the game says in it goes out in the
    // same turn. Then come the limits on unsent bytes, and last the timer for the next turn. On a
    // restart the timer is not set again and the context stops.
    void turn() {
        // After a failed accept nobody is listening for the next client, so each turn tries again,
        // unless the server is leaving.
        if (!_accepting && _leaves_at <= 0) accept_next();
        const double now = time_s();  // not the computer's clock, which anybody may set
        server.advance(now - _last_turn);
        _last_turn = now;
        // A copy, because flush() may call end(), which erases from the set while this loop walks
        // it.
        const auto all = lines;
        size_t unsent = 0;
        for (const auto& line : all) {
            line->flush();
            unsent += line->unsent();
        }
        // Lines within their own limit can still be too much together: 20 lines with 13 MiB each
        // make 260 MiB, so one is ended and 247 remain.
        while (unsent > MOST_UNSENT_OF_ALL && !lines.empty()) {
            const auto last = *std::max_element(lines.begin(), lines.end(),
                                                [](const auto& a, const auto& b) { return a->unsent() < b->unsent(); });
            unsent -= last->unsent();
            last->end();
        }
        if (server.restarts() && leaves(now)) return _context.stop();
        _timer.expires_after(lines.empty() ? QUIET_TURN : TURN);
        _timer.async_wait([this](Error error) {
            if (!error) turn();
        });
    }

    // Nobody new comes in. True once everybody who is here has heard why.
    bool leaves(double now) {
        constexpr double PATIENCE_S = 3;
        // 0 means that the server stays. The first call closes the door and sets the deadline: at
        // 100 s it becomes 103, and later turns wait until then or until the last line is gone. A
        // value above 0 also keeps turn() from accepting again.
        if (_leaves_at <= 0) {
            Error ignored;
            _acceptor.close(ignored);
            _leaves_at = now + PATIENCE_S;
        }
        return lines.empty() || now >= _leaves_at;
    }

    std::unordered_map<std::string, std::pair<int64_t, std::string>> _packed;  // by file: its time, and the bytes
    // Stands before the acceptor, timer and signals, which are built on it and have to be
    // destroyed first.
    asio::io_context _context{1};
    tcp::acceptor _acceptor{_context};
    asio::steady_timer _timer{_context};
    asio::signal_set _signals{_context, SIGINT, SIGTERM};
    double _last_turn = 0, _leaves_at = 0;
    bool _accepting = false;
};

void WsLine::start(http::request<http::string_body> request) {
    // The HttpLine's 30 seconds for a request would otherwise go on running and cut the WebSocket.
    // From here the WebSocket's own timeouts count.
    _ws.next_layer().next_layer().expires_never();
    auto patience = websocket::stream_base::timeout::suggested(beast::role_type::server);
    patience.handshake_timeout = std::chrono::seconds(10);
    _ws.set_option(patience);
    _ws.read_message_max(LARGEST_REQUEST);
    // If the handshake fails, the handler drops the last hold on the line; the server never heard
    // of it and needs no close_line().
    _ws.async_accept(request, [self = shared_from_this()](Error error) {
        if (error) return;
        Error ignored;
        auto& socket = self->_ws.next_layer().next_layer().socket();
        socket.set_option(tcp::no_delay(true), ignored);
        self->_known = true;
        self->_network.server.open_line(*self, address_of(socket));
        self->_network.lines.insert(self);
        // What the server said in open_line() goes out now, not a turn later.
        self->flush();
        self->read_next();
    });
    // The line is not yet in the set that turn() flushes, so it has to do this itself.
    flush();
}

// Keeps one read pending at a time: the handler starts the next one, or leaves that to flush()
// when the line has used up its share of the turn.
void WsLine::read_next() {
    _ws.async_read(_read, [self = shared_from_this()](Error error, size_t) {
        if (error) return self->end();
        const auto data = self->_read.data();
        const Stopwatch watch;
        if (!self->_closing) self->_network.server.take(*self, {static_cast<const char*>(data.data()), data.size()});
        // Only after take(), which was given a view into this buffer.
        self->_read.consume(self->_read.size());
        self->_work_ms += watch.ms();
        // With requests of 0.7 ms each, the third brings the sum to 2.1 and reading pauses until
        // the next turn.
        if (self->_work_ms < MOST_WORK_MS) self->read_next();
        else self->_waits = true;
    });
}

// Called by turn() for each listed line. It also begins a new share of work and wakes a line that
// had paused; _waits is cleared before the read starts, so two reads never run side by side.
void WsLine::flush() {
    if (unsent() > MOST_UNSENT) return end();
    _ws.next_layer().flush(shared_from_this());
    _work_ms = 0;
    if (std::exchange(_waits, false)) read_next();
}

// The friendly end: the client is sent a close frame, and end() follows when that is done or has
// failed. Until then the line stays listed, so turns go on flushing what was gathered.
void WsLine::close() {
    if (_closing) return;
    _closing = true;
    _ws.async_close(websocket::close_code::normal, [self = shared_from_this()](Error) { self->end(); });
}

// The hard end, and it may come more than once: closing the socket makes a pending read fail,
// whose handler calls end() again. _known sees to it that the server hears of it once. The caller
// must hold a shared_ptr, as the set may give up its own here.
void WsLine::end() {
    if (_known) _network.server.close_line(*this);
    _known = false;
    _closing = true;
    Error ignored;
    _ws.next_layer().next_layer().socket().close(ignored);
    _network.lines.erase(shared_from_this());
}

// One client's HTTP requests, until one of them asks for a WebSocket.
class HttpLine : public std::enable_shared_from_this<HttpLine> {
public:
    HttpLine(Network& network, tcp::socket socket) : _network(network), _stream(std::move(socket)) {}

    void read_next() {
        // A parser serves a single message, so each request on a kept connection gets a new one.
        _parser.emplace();
        _parser->body_limit(LARGEST_REQUEST);
        _stream.expires_after(std::chrono::seconds(30));
        auto& waiting = _network.waiting;
        // Makes room by cancelling whoever has waited longest. Its read then fails, and its own
        // handler removes it from the list.
        if (waiting.size() >= MOST_WAITING) waiting.front()->_stream.cancel();
        const auto place = waiting.insert(waiting.end(), this);
        http::async_read(_stream, _buffer, *_parser, [self = shared_from_this(), place](Error error, size_t) {
            // On failure too, since the line may be gone right after. List iterators stay valid
            // whatever else comes and goes.
            self->_network.waiting.erase(place);
            if (!error) self->answer(self->_parser->release());
        });
    }

private:
    using Request = http::request<http::string_body>;

    void answer(Request request) {
        const std::string_view target(request.target().data(), request.target().size());
        const std::string_view path = target.substr(0, target.find('?'));
        if ((path == "/ws" || path == "/api/crash") && !from_here(request)) return say(request, http::status::forbidden);
        // The stream moves to the WsLine, and this HttpLine ends with its handler.
        if (path == "/ws" && websocket::is_upgrade(request))
            return std::make_shared<WsLine>(_network, std::move(_stream))->start(std::move(request));
        if (path == "/api/crash") {
            if (request.method() != http::verb::post) return say(request, http::status::method_not_allowed);
            const auto fate = _network.server.keep_crash_report(request.body(), address_of(_stream.socket()));
            return say(request,
                       fate == GameServer::Report::kept       ? http::status::ok
                           : fate == GameServer::Report::none ? http::status::bad_request
                                                              : http::status::too_many_requests);
        }
        // Without a community code the page does not exist, and the request falls through to the
        // rules below.
        if (path == "/community" && !_network.server.community_code().empty()) {
            const bool sent = request.method() == http::verb::post;
            if (sent && !from_here(request)) return say(request, http::status::forbidden);
            const auto languages = request[http::field::accept_language];
            // The part behind the question mark: "/community?a=1" gives "a=1". Without one, min()
            // keeps the start within the text, where substr() would throw.
            return say(request, http::status::ok,
                       _network.server.community_page(target.substr(std::min(path.size() + 1, target.size())), sent ? request.body() : "",
                                                      {languages.data(), languages.size()}),
                       "text/html; charset=utf-8");
        }
        if (request.method() != http::verb::get && request.method() != http::verb::head) return say(request, http::status::not_found);
        if (path == "/api/voice/ice") return say(request, http::status::ok, voice_relays(), "application/json");
        if (path == "/api/leaderboard")
            return say(request, http::status::ok, _network.server.leaderboard(target.find("sort=playtime") != target.npos),
                       "application/json");
        send_file(request, path);
    }

    std::string voice_relays() const {
        Json servers = Json::list(), all = Json::object();
        const std::string& list = _network.options.voice_relays;
        for (size_t at = 0; at < list.size();) {
            // For "a,b" the first piece ends at 1; the second finds no comma and ends at the size,
            // 3. An empty list gives an empty "iceServers".
            const size_t end = std::min(list.find(',', at), list.size());
            Json server = Json::object();
            server.set("urls", list.substr(at, end - at));
            servers.add(std::move(server));
            at = end + 1;
        }
        all.set("iceServers", std::move(servers));
        return all.str();
    }

    // Browsers say whose page asks. Other pages that the player has open have no business here; programs name none.
    static bool from_here(const Request& request) {
        const auto page = request[http::field::origin], host = request[http::field::host];
        const size_t name = page.find("://");
        // The part after "://" must equal the Host header, port included. An origin of "null" has
        // no such part and is refused. The npos test comes first, because npos + 3 would wrap
        // round to 2.
        return page.empty() || (name != page.npos && beast::iequals(page.substr(name + 3), host));
    }

    // Only plain names below the web folder.
    void send_file(const Request& request, std::string_view path) {
        std::string file = _network.options.web_folder;
        if (file.empty()) return say(request, http::status::not_found);
        if (path == "/") path = "/index.html";
        // Takes one name per round: "/js/app.js" adds "/js", then "/app.js". A name with a dot in
        // front is refused, which keeps out ".." and hidden files.
        while (!path.empty()) {
            path.remove_prefix(1);
            const std::string_view name = path.substr(0, path.find('/'));
            if (!plain_file_name(name) || name.front() == '.') return say(request, http::status::not_found);
            file += '/';
            file += name;
            path.remove_prefix(name.size());
        }
        const std::string etag = '"' + std::to_string(file_time(file)) + '"';
        // Compared before anything is read, so an unchanged file costs no body.
        if (request[http::field::if_none_match] == etag)
            return say(request, http::status::not_modified, "", mime_type(file), {{http::field::etag, etag}});
        const bool packed = request[http::field::accept_encoding].find("gzip") != beast::string_view::npos;
        if (auto content = packed ? _network.packed_file(file) : std::nullopt)
            return say(request, http::status::ok, std::move(*content), mime_type(file),
                       {{http::field::etag, etag}, {http::field::content_encoding, "gzip"}});
        auto content = read_file(file);
        if (!content) return say(request, http::status::not_found);
        say(request, http::status::ok, std::move(*content), mime_type(file), {{http::field::etag, etag}});
    }

    using Fields = std::initializer_list<std::pair<http::field, std::string>>;
    // All answers leave through here, and a kept connection goes back to read_next() once the
    // answer is written.
    void say(const Request& request, http::status status, std::string body = "", const char* type = "text/plain",
             const Fields& fields = {}) {
        const auto response = std::make_shared<http::response<http::string_body>>(status, request.version());
        response->set(http::field::content_type, type);
        response->set(http::field::access_control_allow_origin, "*");
        response->set(http::field::cache_control, "no-cache");  // asked again each time, and mostly not changed
        for (const auto& [field, value] : fields) response->set(field, value);
        response->keep_alive(request.keep_alive());
        // Set from the full body before it is moved, so HEAD tells the true length while sending
        // nothing.
        response->content_length(body.size());
        if (request.method() != http::verb::head) response->body() = std::move(body);
        const size_t size = response->body().size();
        // No write and no read is started, so nothing holds the line any more and its socket
        // closes.
        if (_network.answering + size > MOST_ANSWERING) return;  // the line ends here
        _network.answering += size;
        _stream.expires_after(std::chrono::minutes(5));
        // The handler holds the response because the write refers to it until it ends. It gives
        // the bytes back on failure as well, or the count would creep up to the limit.
        http::async_write(_stream, *response, [self = shared_from_this(), response, size](Error error, size_t) {
            self->_network.answering -= size;
            if (!error && response->keep_alive()) self->read_next();
        });
    }

    Network& _network;
    beast::tcp_stream _stream;
    beast::flat_buffer _buffer;
    std::optional<http::request_parser<http::string_body>> _parser;
};

// _accepting marks the one accept that is pending, so that turn() does not start a second.
void Network::accept_next() {
    _accepting = true;
    _acceptor.async_accept([this](Error error, tcp::socket socket) {
        _accepting = false;
        if (error) return;  // no socket is free, say: the next turn asks again
        std::make_shared<HttpLine>(*this, std::move(socket))->read_next();
        accept_next();
    });
}

}  // namespace

std::string serve(GameServer& server, const NetworkOptions& options) { return Network(server, options).run(); }

// No name is looked up: "localhost" is not a numeric address and gives false.
bool only_this_computer(const std::string& host) {
    Error error;
    const auto address = asio::ip::make_address(host, error);
    return !error && address.is_loopback();
}
