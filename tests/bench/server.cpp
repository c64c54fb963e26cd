// links: tb_server
// What a full town costs: a hundred players who all move, as often as clients tell it. Each hears all the others,
// some 55,000 messages a second. "core" is the share of one processor core that the server's thread takes.
#include "net/websocket.h"
#include "records/messages/news.h"
#include "records/messages/requests.h"
#include "server/network.h"

#include <benchmark/benchmark.h>

#include <csignal>
#include <ctime>
#include <thread>

namespace {

// Loads a GameServer with 100 registered players who keep sending new positions, and measures what
// the spreading of them costs. town_alone calls the server directly, with Mute lines in place of
// connections, and gives one advance per round. town_on_the_network runs serve on a thread of its
// own, talks to it through local websockets and reads that thread's processor clock. Registration
// comes before the timed part in both, and both send the texts made by registration and step.
constexpr int PLAYERS = 100;
// Seconds between two positions from one player: 100 senders times 99 hearers, divided by 0.18, is
// 55,000 messages a second.
constexpr double TELL_S = 0.18;
constexpr uint16_t PORT = 9190;

struct Mute : ServerLine {
    void send(const std::shared_ptr<const std::string>& text) override { heard += text->size() > 0; }
    void close() override {}
    int64_t heard = 0;
};

std::string registration(int player) {
    Register form;
    form.username = "Player" + std::to_string(player);
    form.password = "12345";
    form.tos_accepted = true;
    return message_text(Ask::register_user, form);
}
std::string step(int player, int count) {
    Presence presence;
    // The z value changes with each step, so a new message differs from the one before: count 105
    // gives z 5.
    presence.position = {static_cast<float>(player), 6, static_cast<float>(count % 100)};
    presence.sprinting = true;
    return message_text(Ask::presence, presence);
}

// Works for wall time and for a thread's processor time alike: 2 s and 500,000,000 ns give 2.5.
double seconds_of(clockid_t clock) {
    timespec t{};
    clock_gettime(clock, &t);
    return static_cast<double>(t.tv_sec) + t.tv_nsec * 1e-9;
}

// One telling round of everybody, without any network.
void town_alone(benchmark::State& state) {
    std::string error;
    auto server = GameServer::open({}, error);
    // Created at full size, because the server is handed references to the elements and they must
    // not move.
    std::vector<Mute> lines(PLAYERS);
    for (int i = 0; i < PLAYERS; ++i) {
        server->open_line(lines[i], "bench");
        server->take(lines[i], registration(i));
    }
    server->advance(0.01);
    int count = 0;
    for (auto _ : state) {
        ++count;
        for (int i = 0; i < PLAYERS; ++i) server->take(lines[i], step(i, count));
        server->advance(TELL_S);
    }
    // One item is one position brought to one other player, 9,900 in a round.
    state.SetItemsProcessed(state.iterations() * PLAYERS * (PLAYERS - 1));
}
BENCHMARK(town_alone)->Unit(benchmark::kMillisecond);

// The whole server with a hundred real connections, for ten seconds.
void town_on_the_network(benchmark::State& state) {
    std::string error;
    auto server = GameServer::open({}, error);
    clockid_t server_clock{};
    // The thread writes error by reference, so it is read only after join.
    std::thread thread([&] { error = serve(*server, {.port = PORT}); });
    // This clock counts the processor time of the server's thread alone, not that of the clients
    // in this one.
    pthread_getcpuclockid(thread.native_handle(), &server_clock);
    std::this_thread::sleep_for(std::chrono::milliseconds(200));

    std::vector<std::unique_ptr<WebSocket>> lines;
    for (int i = 0; i < PLAYERS; ++i) lines.push_back(open_websocket("ws://127.0.0.1:" + std::to_string(PORT) + "/ws"));
    for (int i = 0; i < PLAYERS; ++i) {
        while (lines[i]->state() == SocketState::connecting) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        lines[i]->send(registration(i));
    }
    SocketFrame frame;
    const auto listen = [&] {
        int64_t heard = 0;
        for (const auto& line : lines)
            while (line->take(frame)) ++heard;
        return heard;
    };
    std::this_thread::sleep_for(std::chrono::seconds(4));  // a hundred passwords
    // Throws away what arrived during registration, so it is not counted as heard.
    listen();
    for (auto _ : state) {
        int64_t heard = 0;
        const double cpu = seconds_of(server_clock), from = seconds_of(CLOCK_MONOTONIC);
        // 55 rounds of 0.18 s make 9.9 s.
        constexpr int ROUNDS = 55;
        for (int round = 0; round < ROUNDS; ++round) {
            for (int i = 0; i < PLAYERS; ++i) {
                // Sends are spread over the round: player 50 in round 2 is due 0.45 s after the
                // start. Times are reckoned from the start, so one late send does not push back
                // those that follow.
                const double due = from + (round + static_cast<double>(i) / PLAYERS) * TELL_S;
                while (seconds_of(CLOCK_MONOTONIC) < due) std::this_thread::sleep_for(std::chrono::microseconds(200));
                lines[i]->send(step(i, round));
            }
            // Emptying the lines once a round keeps received frames from piling up until the end.
            heard += listen();
        }
        const double passed = seconds_of(CLOCK_MONOTONIC) - from;
        state.SetIterationTime(passed);
        state.counters["core"] = (seconds_of(server_clock) - cpu) / passed;
        state.counters["messages_per_s"] = static_cast<double>(heard) / passed;
    }
    // Asks serve to end; join waits for it to return.
    std::raise(SIGTERM);
    thread.join();
    if (!error.empty()) state.SkipWithError(error.c_str());
}
BENCHMARK(town_on_the_network)->Iterations(1)->UseManualTime()->Unit(benchmark::kSecond);

}  // namespace
