// links: tb_workshop
// What the workshop costs while one works in it: a frame's part of a drag, and the next vehicle.
#include "tools/workshop/workshop.h"
#include "tests/engine_gui/screen.h"

#include <benchmark/benchmark.h>

namespace {

struct Bench : Screen {
    // Made after the Screen it is added to, and before the constructor's body opens a vehicle in
    // it.
    Workshop* workshop = add<Workshop>(PAGES[0], "/nowhere/");
    Bench() : Screen({1280, 800}) {
        workshop->open("tractor_blue");
        frame();
    }
};

void drag_a_lamp(benchmark::State& state) {
    Bench bench;
    bench.workshop->choose(0);
    bench.frame();
    Vec2 at = bench.workshop->on_screen(0);
    bench.input.push({.kind = RawEvent::Kind::mouse_button, .pressed = true, .button = MouseButton::left, .position = at});
    const auto move = [&](float by) {
        at.x += by;
        bench.input.push({.kind = RawEvent::Kind::mouse_move, .position = at, .motion = {by, 0}});
        bench.frame();
    };
    // Swings between two places one pixel apart: from 100.3 it goes to 101.3, and from there back.
    // The lamp moves in each round and never wanders off the screen.
    for (auto _ : state) move(std::fmod(at.x, 2.0f) < 1 ? 1.0f : -1.0f);
    // The small steps can cancel each other out. Ten pixels more leave a difference that the check
    // below can find, so a drag that missed the lamp is reported as an error.
    move(10);
    if (!bench.workshop->fitting()->changed("tractor_blue")) state.SkipWithError("nothing moved");
}
BENCHMARK(drag_a_lamp)->Unit(benchmark::kMillisecond);

void open_the_next(benchmark::State& state) {
    Bench bench;
    for (int i = 0; i < 19; ++i) bench.workshop->next(1);  // files are read by then
    for (auto _ : state) {
        bench.workshop->next(1);
        bench.frame();
    }
}
BENCHMARK(open_the_next)->Unit(benchmark::kMillisecond);

void open_a_page(benchmark::State& state) {
    const PageRow& page = PAGES[static_cast<size_t>(state.range(0))];
    for (auto _ : state) {
        Screen screen({1280, 800});
        auto* workshop = screen.add<Workshop>(page, "/nowhere/");
        workshop->open("");
        screen.frame();
    }
    state.SetLabel(page.name);
}
// Both ends are included, so PAGES must have at least nine rows.
BENCHMARK(open_a_page)->DenseRange(0, 8)->Unit(benchmark::kMillisecond);

}  // namespace
