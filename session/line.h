// The one line to the game server: records go out as messages, messages come in and are handed to whoever registered
// for their op. Whether and when to connect is the Connection's business.
//
// Nothing is queued or sent twice. A request while the line is closed is dropped and told by `dropped`.
#pragma once

#include "base/signal.h"
#include "base/time.h"
#include "net/websocket.h"
#include "records/messages/op.h"

#include <memory>
#include <string>
#include <type_traits>
#include <unordered_map>
#include <utility>
#include <vector>

class Line {
public:
    explicit Line(SocketMaker& maker) : _maker(maker) {}

    // --- Messages ---
    template <class Record> bool send(const Op<Record>& op, const std::type_identity_t<Record>& record = {}) {
        return send_text(message_text(op, record));
    }
    bool send_text(std::string message);  // true when it went out
    Signal<> dropped;

    // Calls `handle(Patch<Record>&)` for every message of that op. It may move lists out of the record.
    // Several may register for one op; they are called in that order, each with a reading of its own.
    template <class Record, class Handle> void on(const Op<Record>& op, Handle handle) {
        add(op.name.text, [op = op.name.id, handle = std::move(handle)](std::string_view message) mutable {
            const Stopwatch watch;
            Patch<Record> record;
            if (const auto result = read_json(message, record); !result) return damaged(result.error);
            was_read(op, message.size(), watch.ms());
            handle(record);
        });
    }
    // A message as text, as if it had just arrived. An op that nobody knows changes nothing.
    void dispatch(std::string_view message);

    // --- The socket ---
    void open(const std::string& url);
    void close();
    bool is_open() const { return _socket && _socket->state() == SocketState::open; }
    SocketState state() const { return _socket ? _socket->state() : SocketState::closed; }
    std::string error() const { return _socket ? _socket->error() : ""; }
    void poll() {
        if (_socket) _socket->poll();
    }
    void read();  // every waiting frame, until a handler closes the line
    // Whether anything has come since the last call that a window could show. What others do and say all the time does not count.
    bool take_news() { return std::exchange(_news, false); }

private:
    using Handler = Callback<void(std::string_view)>;
    static bool is_presence(Id op);
    void add(const char* op, Handler handler) { _handlers[Id::of(op)].push_back(std::move(handler)); }
    static void damaged(const std::string& error);
    static void was_read(Id op, size_t bytes, double ms);

    SocketMaker& _maker;
    std::unique_ptr<WebSocket> _socket;
    std::unordered_map<Id, std::vector<Handler>> _handlers;
    std::string _inflated;
    bool _news = false;
};
