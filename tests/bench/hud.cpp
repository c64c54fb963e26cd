// links: tb_game_hud
// What the HUD costs each frame: at rest, while one turns, and when the session has news.
#include "game/hud/compass_strip.h"
#include "game/hud/session_hud.h"
#include "game/hud/tool_hotbar.h"
#include "session/connection.h"
#include "session/world.h"
#include "tests/game_ui_kit/kit.h"

#include <benchmark/benchmark.h>

namespace {

// Times a frame and its draw in a signed-in scene with a SessionHUD and a ToolHotbar. Both are
// added before Play signs in and emits online_changed, and pass(1) follows before any timing. The
// benchmarks differ in what they do around picture(): nothing, a new heading, a signal, or a
// further HUD.
struct Play : Kit {
    CompassStrip* compass;
    Play() {
        Node* scene = tree.scene();
        compass = scene->add<SessionHUD>()->find<CompassStrip>();
        scene->add<ToolHotbar>();
        sign_in();
        net.online_changed.emit(true);
        pass(1);
    }
    void picture() {
        frame();
        benchmark::DoNotOptimize(gui.draw().size());
    }
};

void at_rest(benchmark::State& state) {
    Play play;
    for (auto _ : state) play.picture();
}

void turning(benchmark::State& state) {
    Play play;
    float heading = 0;
    for (auto _ : state) {
        play.compass->set_state(heading += 1, {0, 0});
        play.picture();
    }
}

void news(benchmark::State& state) {
    Play play;
    for (auto _ : state) {
        play.net.world.world_state_changed.emit();
        play.picture();
    }
}

void built(benchmark::State& state) {
    Play play;
    for (auto _ : state) {
        // This HUD comes on top of the one Play holds, and both adding and freeing it are inside
        // the timing.
        auto* hud = play.tree.scene()->add<SessionHUD>();
        play.picture();
        hud->free();
    }
}

BENCHMARK(at_rest);
BENCHMARK(turning);
BENCHMARK(news);
BENCHMARK(built)->Unit(benchmark::kMicrosecond);

}  // namespace
