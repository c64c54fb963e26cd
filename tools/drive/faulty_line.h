// The client's line to the server with faults made by hand: cut, slow, or with words put into the server's mouth.
// It lies between the session and any other line, real or in memory, so the session meets what players meet.
#pragma once

#include "base/random.h"
#include "net/websocket.h"

#include <deque>
#include <functional>
#include <string>
#include <vector>

class FaultyLine : public SocketMaker {
public:
    // Asked at each connection, since a restarted server has another maker; nullptr: nobody answers.
    explicit FaultyLine(std::function<SocketMaker*()> beyond) : _beyond(std::move(beyond)) {}

    void cut(double seconds);                           // now, and no new connection before then
    void set_delay(double seconds);                     // each way
    void set_late(double seconds) { _late = seconds; }  // up to so much more by chance, in the same order
    void lose_voices(int one_in) { _lost = one_in; }    // of what is fleeting; 0: none
    void say(std::string message) { _said.push_back(std::move(message)); }
    bool all_said() const { return _said.empty(); }
    bool is_cut() const;

    std::unique_ptr<WebSocket> open(const std::string& url, const SocketOptions& options) override;

private:
    friend class FaultySocket;
    std::function<SocketMaker*()> _beyond;
    double due();
    bool loses(const std::string& text);
    double _cut_until = -1, _delay = 0, _late = 0;
    int _lost = 0;
    Random _chance{5};
    uint32_t _cuts = 0;  // sockets opened before the last cut are dead
    std::deque<std::string> _said;
};
