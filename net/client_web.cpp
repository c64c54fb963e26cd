// The browser's network: the page's own sockets and requests. Their events come between frames, never during one.
#include "net/http.h"
#include "net/websocket.h"

#include <emscripten.h>

#include <cstdio>
#include <deque>

// Page and game name each line and call by a number; a number that is gone hears nothing any more.
// clang-format off
EM_JS(int, tb_socket_open, (const char* url), {
    const all = Module.tbSockets || (Module.tbSockets = {next: 1});
    let socket;
    try { socket = new WebSocket(UTF8ToString(url)); } catch (error) { return 0; }
    const number = all.next++;
    socket.binaryType = "arraybuffer";
    socket.onopen = () => _tillbrook_socket_event(number, 0, 0, 0);
    socket.onmessage = (event) => {
        const text = typeof event.data === "string";
        const bytes = text ? new TextEncoder().encode(event.data) : new Uint8Array(event.data);
        const room = _malloc(bytes.length || 1);
        HEAPU8.set(bytes, room);
        _tillbrook_socket_event(number, text ? 1 : 2, room, bytes.length);
        _free(room);
    };
    socket.onclose = (event) => _tillbrook_socket_event(number, 3, 0, event.code);
    all[number] = socket;
    return number;
});
// A browser socket throws if it is told to send while still connecting, hence the check for
// readyState 1, which is open. The text comes with its length.
EM_JS(void, tb_socket_send, (int number, const char* text, int size), {
    const socket = Module.tbSockets[number];
    if (socket && socket.readyState === 1) socket.send(UTF8ToString(text, size));
});
// The handlers are removed before close(), so the close event that follows no longer reaches the
// game. A number already gone is ignored.
EM_JS(void, tb_socket_close, (int number), {
    const socket = Module.tbSockets[number];
    delete Module.tbSockets[number];
    if (!socket) return;
    socket.onopen = socket.onmessage = socket.onclose = null;
    socket.close();  // what was sent before still goes out
});

// Gives the number of the running request, or 0 if the browser throws on the method, address or a
// header. Numbers begin at 1, so 0 is free to mean refusal. The request is entered in the table
// only after send() went through.
EM_JS(int, tb_request_start, (const char* method, const char* url, const char* headers, const char* body, int size, int timeout_ms), {
    const all = Module.tbRequests || (Module.tbRequests = {next: 1});
    const request = new XMLHttpRequest();
    const number = all.next++;
    try {
        request.open(UTF8ToString(method), UTF8ToString(url));
        for (const line of UTF8ToString(headers).split("\n")) {
            // The cut is at the first colon, so a value may hold more of them: X-Time:12:30 gives
            // X-Time and 12:30. The empty piece after the last line break has no colon and is
            // skipped.
            const colon = line.indexOf(":");
            if (colon > 0) request.setRequestHeader(line.slice(0, colon), line.slice(colon + 1));
        }
        request.responseType = "arraybuffer";
        request.timeout = timeout_ms;
        // The total is known only when the browser can compute it; otherwise -1 is passed, the
        // same value HttpCall uses for a length not said.
        request.onprogress = (event) => _tillbrook_request_event(number, 0, request.status, event.loaded, event.lengthComputable ? event.total : -1, 0);
        // The browser hands over the answer in one piece at the end. It is copied into the
        // program's memory for the length of the event and freed right after, so the receiver has
        // to copy what it wants to keep.
        request.onload = () => {
            const bytes = new Uint8Array(request.response || 0);
            const room = _malloc(bytes.length || 1);
            HEAPU8.set(bytes, room);
            _tillbrook_request_event(number, 1, request.status, bytes.length, bytes.length, room);
            _free(room);
        };
        request.onerror = () => _tillbrook_request_event(number, 2, 0, 0, -1, 0);
        request.ontimeout = () => _tillbrook_request_event(number, 3, 0, 0, -1, 0);
        // slice() makes a copy, so the request does not depend on the program's memory after this
        // call. An empty body is sent as null.
        request.send(size ? HEAPU8.slice(body, body + size) : null);
    } catch (error) { return 0; }
    all[number] = request;
    return number;
});
// Also called for requests that have finished, where nothing is left to abort. Clearing the
// handlers first keeps any later event from reaching the game.
EM_JS(void, tb_request_end, (int number), {
    const request = Module.tbRequests[number];
    delete Module.tbRequests[number];
    if (!request) return;
    request.onprogress = request.onload = request.onerror = request.ontimeout = null;
    request.abort();
});
// clang-format on

namespace {

class PageSocket;
class PageCall;
// These lists do not own their entries. An object is listed just as long as its _number is not 0,
// and leave() ends both together.
std::deque<PageSocket*> g_sockets;
std::deque<PageCall*> g_calls;

// Null for a number that is gone, so an event for an object that has left finds nobody. Numbers
// are not handed out twice, so it cannot reach a newer object by mistake.
template <class T> T* numbered(const std::deque<T*>& all, int number) {
    for (T* one : all)
        if (one->number() == number) return one;
    return nullptr;
}

class PageSocket : public WebSocket {
public:
    PageSocket(const std::string& url, const SocketOptions& options) : _options(options) {
        UrlParts parts;
        const bool good = split_url(url, parts) && parts.scheme.starts_with("ws");
        _number = good ? tb_socket_open(url.c_str()) : 0;
        // The list keeps this very address, so the object must stay where it was built. As events
        // come between frames, none can arrive before it is listed.
        if (_number) g_sockets.push_back(this);
        else fail("the browser refuses the address " + url);
    }
    ~PageSocket() override { leave(); }

    int number() const { return _number; }
    SocketState state() const override { return _state; }
    // Needs no lock, as the events that fill _frames do not run during a frame. Frames that came
    // before the line closed can still be taken afterwards.
    bool take(SocketFrame& frame) override {
        if (_frames.empty()) return false;
        frame = std::move(_frames.front());
        _frames.pop_front();
        _waiting_bytes -= frame.bytes.size();
        return true;
    }
    size_t waiting() const override { return _frames.size(); }
    void send(std::string text) override {
        if (_state == SocketState::open) tb_socket_send(_number, text.data(), static_cast<int>(text.size()));
    }
    // Leaves _error empty, which sets the game's own close apart from a broken line.
    void close() override {
        leave();
        _state = SocketState::closed;
    }
    std::string error() const override { return _error; }

    // Kind 0 means open, 1 a text message, 2 a binary one and 3 closed. For kind 3, size carries
    // the close code instead of a length. The bytes are freed when this returns, so they are
    // copied into the frame.
    void heard(int kind, const char* bytes, int size) {
        if (kind == 0) {
            _state = SocketState::open;
        } else if (kind == 3) {
            leave();
            // 1000 is the code of a normal close. Any other code is an error: 1006 on an open line
            // gives "the line broke (1006)", while the same code during connecting gives "no
            // answer".
            if (size == 1000) _state = SocketState::closed;
            else fail(_state == SocketState::connecting ? "no answer" : "the line broke (" + std::to_string(size) + ")");
        } else if (static_cast<size_t>(size) > _options.largest_frame) {
            leave();
            fail("a message too large");
        } else {
            _frames.push_back({std::string(bytes, static_cast<size_t>(size)), kind == 2});
            _waiting_bytes += static_cast<size_t>(size);
            // With a largest_frame of 1 MiB, 3 MiB may wait. One byte more ends the line, though
            // the frames already queued stay readable.
            if (_waiting_bytes <= 3 * _options.largest_frame) return;
            leave();  // the page cannot tell a server to wait
            fail("more messages than can be read");
        }
    }

private:
    void fail(std::string error) {
        _state = SocketState::closed;
        _error = std::move(error);
    }
    // May be called repeatedly, as _number is 0 after the first time; close(), heard() and the
    // destructor rely on that. It is also fine in the middle of an event, since numbered() has
    // finished walking the list by then.
    void leave() {
        if (!_number) return;
        tb_socket_close(_number);
        std::erase(g_sockets, this);
        _number = 0;
    }

    SocketOptions _options;
    SocketState _state = SocketState::connecting;
    std::deque<SocketFrame> _frames;
    size_t _waiting_bytes = 0;
    std::string _error;
    int _number = 0;
};

class PageCall : public HttpCall {
public:
    explicit PageCall(HttpRequest request) : _request(std::move(request)) {
        UrlParts parts;
        std::string headers;
        // The headers cross to the page as one text with a line of name:value for each, which
        // tb_request_start takes apart again.
        for (const auto& [name, value] : _request.headers) headers += name + ":" + value + "\n";
        if (split_url(_request.url, parts) && parts.scheme.starts_with("http"))
            _number = tb_request_start(_request.method.c_str(), _request.url.c_str(), headers.c_str(), _request.body.data(),
                                       static_cast<int>(_request.body.size()), static_cast<int>(_request.timeout_s * 1000));
        // 0 stands both for an address that is not HTTP and for one the browser refused, and the
        // call is then over before the constructor returns.
        if (_number) g_calls.push_back(this);
        else end(HttpFailure::start, "the browser refuses the address " + _request.url);
    }
    ~PageCall() override { leave(); }

    int number() const { return _number; }
    bool done() const override { return _done; }
    // Progress events already store a status, but it is shown only once the call is over.
    int status() const override { return _done ? _status : 0; }
    HttpFailure failure() const override { return _failure; }
    std::string error() const override { return _error; }
    const std::string& body() const override { return _body; }
    int64_t received() const override { return _received; }
    int64_t announced() const override { return _announced; }

    // Kind 0 is progress, 1 the whole answer, 2 a failed transfer and 3 a timeout. The counts come
    // as doubles because an int would overflow at 2 GiB.
    void heard(int kind, int status, double loaded, double total, const char* bytes) {
        _status = status;
        _received = static_cast<int64_t>(loaded);
        _announced = static_cast<int64_t>(total);
        if (kind == 0) return;
        // Kinds 1 to 3 are final, so the request is given up before the result is set. The bytes
        // stay valid, as the page frees them only after this returns.
        leave();
        if (kind == 2) return end(HttpFailure::transfer, "no answer");
        if (kind == 3) return end(HttpFailure::timeout, "no answer in time");
        const std::string_view answer(bytes, static_cast<size_t>(_received));
        const bool good = status / 100 == 2;
        // Only a 2xx answer goes to the file, and most_bytes does not apply to it. A 404 keeps its
        // text in _body and ends with failure status and the error "status 404".
        if (good && !_request.to_file.empty()) {
            if (!keep(answer)) return end(HttpFailure::start, "cannot write " + _request.to_file);
        } else if (answer.size() > _request.most_bytes) {
            return end(HttpFailure::transfer, "an answer too large");
        } else {
            _body = answer;
        }
        end(good ? HttpFailure::none : HttpFailure::status, good ? "" : "status " + std::to_string(status));
    }

private:
    bool keep(std::string_view answer) const {
        std::FILE* file = std::fopen(_request.to_file.c_str(), "wb");
        if (!file) return false;
        const bool written = std::fwrite(answer.data(), 1, answer.size(), file) == answer.size();
        // fclose comes first in the condition so that the file is closed even after a failed
        // write. Its result counts too, because buffered bytes may reach the disk only then.
        return std::fclose(file) == 0 && written;
    }
    void end(HttpFailure failure, std::string error) {
        _done = true;
        _failure = failure;
        _error = std::move(error);
    }
    void leave() {
        if (!_number) return;
        tb_request_end(_number);
        std::erase(g_calls, this);
        _number = 0;
    }

    HttpRequest _request;
    std::string _body, _error;
    HttpFailure _failure = HttpFailure::none;
    int64_t _received = 0, _announced = -1;
    int _number = 0, _status = 0;
    bool _done = false;
};

}  // namespace

// The page calls this by its plain name, which extern "C" preserves, and EMSCRIPTEN_KEEPALIVE
// stops the linker from dropping a function that no C++ code calls. The order of parameters must
// match the calls in tb_socket_open.
extern "C" EMSCRIPTEN_KEEPALIVE void tillbrook_socket_event(int number, int kind, const char* bytes, int size) {
    if (PageSocket* socket = numbered(g_sockets, number)) socket->heard(kind, bytes, size);
}
extern "C" EMSCRIPTEN_KEEPALIVE void tillbrook_request_event(int number, int kind, int status, double loaded, double total,
                                                             const char* bytes) {
    if (PageCall* call = numbered(g_calls, number)) call->heard(kind, status, loaded, total, bytes);
}

std::unique_ptr<WebSocket> open_websocket(const std::string& url, const SocketOptions& options) {
    return std::make_unique<PageSocket>(url, options);
}
std::unique_ptr<HttpCall> start_http(HttpRequest request) { return std::make_unique<PageCall>(std::move(request)); }
