// links: tb_game_client tb_server
// The way in: from the start of the program to a lobby that can be used, and from the press to standing in the world, with
// the longest time for which the picture stood still. First for a newcomer in a hurry whose machine has never made the
// game's shaders, then for players who have been here before.
#include "base/files.h"
#include "base/time.h"
#include "game/client/client.h"
#include "game/lobby/lobby_scene.h"
#include "game/world/world_scene.h"
#include "server/memory_town.h"

#include <benchmark/benchmark.h>
#include <unistd.h>

namespace {

// Nothing that a driver kept from earlier starts.
const struct NewMachine {
    const std::string folder = "/tmp/tillbrook_bench_shaders_" + std::to_string(getpid());
    NewMachine() { setenv("MESA_SHADER_CACHE_DIR", folder.c_str(), 1); }
    ~NewMachine() { remove_folder(folder + "/"); }
} new_machine;

struct Player {
    const std::string folder = "/tmp/tillbrook_bench_lobby_" + std::to_string(getpid()) + "/";
    std::unique_ptr<MemoryTown> town;
    std::unique_ptr<Client> client;
    double longest_ms = 0;

    Player() {
        std::string error;
        remove_folder(folder);
        town = MemoryTown::open({.farms = 24, .settled = true}, error);
        start();
        LobbyFlow& flow = lobby()->flow();
        flow.press_register();
        flow.form = {"stopwatch", "stopwatch@farm.example", "trigo", "trigo"};
        flow.press_register();
        until([&] { return flow.step() == RegisterStep::character; });
        flow.terms_accepted = true;
        flow.confirm_character();
        until([&] { return in_world(); });
    }
    ~Player() {
        client.reset();
        remove_folder(folder);
    }
    void start() {
        std::string error;
        client.reset();
        client = Client::start({.window = {.vsync = false, .hidden = true},
                                .user_folder = folder,
                                .sockets = &town->sockets(),
                                .sound = AudioOutput::memory,
                                .server_url = "wss://farm.example/ws"},
                               error);
        frame();
        longest_ms = 0;  // before the first picture nothing can stand still
    }
    void frame() {
        const Stopwatch watch;
        town->advance(1 / 60.0);
        client->run_frame(1 / 60.0f);
        longest_ms = std::max(longest_ms, watch.ms());
    }
    template <class Done> void until(Done done) {
        for (int i = 0; i < 2000 && !done(); ++i) frame();
    }
    LobbyScene* lobby() { return dynamic_cast<LobbyScene*>(client->tree().scene()); }
    bool in_world() {
        const auto* world = dynamic_cast<WorldScene*>(client->tree().scene());
        return world && !world->loading();
    }
};

void newcomer_to_world(benchmark::State& state) {
    for (auto _ : state) {
        Player player;
        state.counters["longest_frame_ms"] = player.longest_ms;
        if (!player.in_world()) return state.SkipWithError("no world");
    }
}
BENCHMARK(newcomer_to_world)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(1);

void start_to_lobby(benchmark::State& state) {
    Player player;
    for (auto _ : state) player.start();
}
BENCHMARK(start_to_lobby)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(3);

void press_to_world(benchmark::State& state) {
    Player player;
    double longest_ms = 0;
    for (auto _ : state) {
        state.PauseTiming();
        player.start();
        for (int i = 0; i < 60; ++i) player.frame();
        state.ResumeTiming();
        player.longest_ms = 0;
        player.lobby()->flow().press_play();
        player.until([&] { return player.in_world(); });
        longest_ms = std::max(longest_ms, player.longest_ms);
        if (!player.in_world()) return state.SkipWithError(("still in the lobby: " + player.lobby()->flow().status().key()).c_str());
    }
    state.counters["longest_frame_ms"] = longest_ms;
}
BENCHMARK(press_to_world)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(3);

}  // namespace
