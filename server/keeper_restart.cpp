// What everybody in town is told by those who look after it, and the planned restart.
#include "base/text.h"
#include "server/keeper.h"
#include "server/life.h"
#include "server/sign_in.h"

namespace {

constexpr int64_t LONGEST_MINUTES = 24 * 60;

// restart_at is filled in only while a restart is planned, so plan_restart must set the town's
// value before it calls this.
void announce(Town& town, const char* kind, const std::string& text) {
    Announcement news{.kind = kind, .text = text, .server_time = town.now()};
    if (town.restart_at > 0) news.restart_at = static_cast<int64_t>(town.restart_at);
    town.tell_all(message_text(Say::announce, news));
}

Refused say_to_all(const Order& order) {
    if (order.text.empty()) return "comando vacío";
    announce(order.town, "info", order.text);
    order.done(order.text);
    return "";
}

Refused restart(const Order& order) {
    int64_t minutes = 0;
    const bool cancel = order.word(1) == "cancel";
    if (!cancel && !order.number(1, 0, LONGEST_MINUTES, minutes)) return "uso: restart <minutos>|cancel";
    if (cancel && order.town.restart_at <= 0) return "no hay reinicio previsto";
    // The minutes become a moment on the town's clock: 5 gives now + 300 seconds. Cancelling
    // passes 0, which the rest of the code reads as no restart planned.
    plan_restart(order.town, cancel ? 0 : order.town.now() + static_cast<double>(minutes) * 60);
    order.done(cancel ? "reinicio cancelado" : "reinicio en " + std::to_string(minutes) + " min");
    return "";
}

constexpr KnownOrder ORDERS[] = {{"say", &say_to_all}, {"restart", &restart}};

}  // namespace

std::span<const KnownOrder> orders_about_restarts() { return ORDERS; }

void plan_restart(Town& town, double at) {
    // This has to come first, because announce and tell_world both read restart_at to tell the
    // browsers the new time, or that there is none.
    town.restart_at = at;
    announce(town, at > 0 ? "restart" : "restart_cancel", "");
    tell_world(town);
}

void tend_restart(Town& town) {
    // The restarting flag lets the sign-outs below run once, although this is called again every
    // second after the hour has come.
    if (town.restart_at <= 0 || town.now() < town.restart_at || town.restarting) return;
    town.restarting = true;
    for (const auto& visitor : town.visitors) {
        if (!visitor->line) continue;
        // The reason is told before sign_out. Someone connected but without an account gets no
        // message, yet is signed out and marked as leaving all the same.
        if (visitor->account) visitor->say(Say::session_kicked, Kick{"server_restart"});
        sign_out(town, *visitor);
        visitor->leaving = true;
    }
}
