/*
 * Carries messages between the socket and the registered handlers. `read` takes waiting frames,
 * inflates those that are compressed and passes the text to `dispatch`, which finds the handlers
 * by op and notes whether windows have something new to show.
 */
#include "session/line.h"

#include "base/compress.h"
#include "base/log.h"
#include "base/time.h"
#include "records/messages/news.h"

namespace {

constexpr size_t LARGEST_MESSAGE = 64u << 20;  // inflated
constexpr double MOST_READING_MS = 500;        // in one frame: a flood must not freeze the game

// Only binary frames qualify; the size is tested before the two bytes that mark gzip are read.
bool is_gzip(const SocketFrame& frame) {
    return frame.binary && frame.bytes.size() > 2 && frame.bytes[0] == '\x1F' && frame.bytes[1] == '\x8B';
}

}  // namespace

bool Line::send_text(std::string message) {
    if (!is_open()) {
        dropped();
        return false;
    }
    _socket->send(std::move(message));
    return true;
}

void Line::dispatch(std::string_view message) {
    const Id op{hash_text(message_op(message))};
    const auto found = _handlers.find(op);
    // An unknown op leaves `_news` alone, so it does not set off `changed`.
    if (found == _handlers.end()) return;
    if (!is_presence(op)) _news = true;
    for (const Handler& handler : found->second) handler(message);
}

bool Line::is_presence(Id op) {
    return op == Say::presence_update.name || op == Say::voice_nearby.name || op == Say::voice_rtc_signal.name;
}

void Line::damaged(const std::string& error) { log_warning("[net] damaged message dropped: %s", error.c_str()); }

void Line::was_read(Id op, size_t bytes, double ms) {
    const bool carries_plots = op == id("welcome") || op == id("sync") || op == id("property_update") || op == id("tick_plot_ok");
    if (carries_plots && bytes > 2048) log_info("[pkt] op=%s bytes=%zu parse=%.1f ms", op.c_str(), bytes, ms);
}

void Line::open(const std::string& url) {
    close();
    _socket = _maker.open(url, {.largest_frame = LARGEST_MESSAGE});
}

void Line::close() {
    if (!_socket) return;
    // Moved out first, so the line already counts as closed while the old socket shuts down.
    const std::unique_ptr<WebSocket> old = std::move(_socket);
    old->close();
}

void Line::read() {
    const Stopwatch watch;
    SocketFrame frame;
    // The socket is tested every round because a handler may close the line. Frames left when time
    // runs out wait for the next call.
    while (_socket && watch.ms() < MOST_READING_MS && _socket->take(frame)) {
        if (!is_gzip(frame)) {
            dispatch(frame.bytes);
        } else if (gunzip(frame.bytes, _inflated, LARGEST_MESSAGE)) {
            dispatch(_inflated);
        } else {
            log_warning("[net] gzip inválido: paquete descartado");
        }
    }
}
