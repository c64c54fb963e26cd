#include "session/reconnect_tries.h"

#include "base/random.h"
#include "session/connection.h"
#include "session/game_net.h"
#include "session/notices.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

constexpr int MOST = 6;

int whole(double seconds) { return static_cast<int>(std::ceil(seconds)); }

}  // namespace

void ReconnectTries::begin_now() {
    _running = true;
    _net.connection.reconnect_counts_down(0);
}

void ReconnectTries::plan_next() {
    if (_made >= MOST) {
        end();
        _net.notices.error("ui.toast.reconnect_failed");
        return;
    }
    if (!_running) _net.notices.line_lost();
    _running = true;
    // A little chance keeps a hundred players from knocking at the same moment after a restart.
    _wait = std::min(2.0 * (1 << _made), 30.0) * any_chance().range(1.0f, 1.2f);
    ++_made;
    _net.connection.reconnect_counts_down(whole(_wait));
}

bool ReconnectTries::due(double delta_s) {
    if (_wait <= 0) return false;
    const int before = whole(_wait);
    _wait = std::max(0.0, _wait - delta_s);
    if (whole(_wait) != before) _net.connection.reconnect_counts_down(whole(_wait));
    return _running && _wait == 0;  // whoever hears the count may have ended them
}

void ReconnectTries::end() {
    _made = 0;
    _wait = 0;
    if (std::exchange(_running, false)) _net.connection.reconnect_counts_down(-1);
}
