// links: tb_game_touch
// What the controls for thumbs add to a frame, and what turning the phone costs them once.
#include "game/program_services/touch_input.h"
#include "game/touch/touch_controls.h"
#include "tests/engine_gui/screen.h"

#include <benchmark/benchmark.h>

namespace {

// The same setup for all three benchmarks: a landscape screen of 844 by 390 with the controls in
// its scene. The press and release go to its exact middle, 422 and 195, and the frame after them
// takes both in before anything is measured.
struct Phone : Screen {
    TouchInput& touch = *tree.add_service<TouchInput>();
    Phone() : Screen({844, 390}) {
        touch.set_touch_screen(true);
        auto scene = std::make_unique<Node>("World");
        scene->add<TouchControls>();
        tree.set_scene(std::move(scene));
        frame();
        input.push({.kind = RawEvent::Kind::touch, .pressed = true, .position = {422, 195}});
        input.push({.kind = RawEvent::Kind::touch, .position = {422, 195}});
        frame();
    }
    // The control must be in the tree and laid out by an earlier frame, because the found node is
    // used without a check.
    Vec2 middle(const char* name) {
        const Rect at = hand.find(name)->screen_rect();
        return {at.x + at.w / 2, at.y + at.h / 2};
    }
};

// With both thumbs on their sticks, and the picture of the controls made anew as they move.
void both_thumbs(benchmark::State& state) {
    Phone phone;
    const Vec2 walk = phone.middle("MoveStick"), look = phone.middle("LookStick");
    phone.input.push({.kind = RawEvent::Kind::touch, .pressed = true, .finger = 1, .position = walk});
    phone.input.push({.kind = RawEvent::Kind::touch, .pressed = true, .finger = 2, .position = look});
    float way = 0;
    for (auto _ : state) {
        // Runs from 1 to 41 and then falls back to 0, so both thumbs lie elsewhere in each frame
        // and no picture can repeat the last one.
        way = way > 40 ? 0 : way + 1;
        phone.input.push({.kind = RawEvent::Kind::touch_move, .finger = 1, .position = walk + Vec2(way, -30)});
        phone.input.push({.kind = RawEvent::Kind::touch_move, .finger = 2, .position = look + Vec2(-way, 10)});
        phone.frame();
        benchmark::DoNotOptimize(phone.gui.draw().data());
        phone.touch.consume_look_delta();
    }
}
BENCHMARK(both_thumbs)->Unit(benchmark::kMicrosecond);

void without(benchmark::State& state) {
    Phone phone;
    // The controls stay in the scene; only the mark that touch was seen is taken back. The
    // difference to both_thumbs is then theirs.
    phone.touch.note_touch_seen(false);
    for (auto _ : state) {
        phone.frame();
        benchmark::DoNotOptimize(phone.gui.draw().data());
    }
}
BENCHMARK(without)->Unit(benchmark::kMicrosecond);

void turned(benchmark::State& state) {
    Phone phone;
    bool upright = false;
    for (auto _ : state) {
        // Phone starts in landscape, so the first round already turns it, to 390 by 844.
        upright = !upright;
        phone.input.push({.kind = RawEvent::Kind::window_size, .position = upright ? Vec2(390, 844) : Vec2(844, 390), .scale = 1});
        phone.frame();
        benchmark::DoNotOptimize(phone.gui.draw().data());
    }
}
BENCHMARK(turned)->Unit(benchmark::kMicrosecond);

}  // namespace
