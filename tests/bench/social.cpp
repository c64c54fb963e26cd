// links: tb_game_social
// What a line of chat costs on its way to the log and into the picture, with the box open and the log full; and how
// soon a hundred friends are listed.
#include "session/social.h"
#include "game/social/social_ui.h"
#include "tests/game_ui_kit/kit.h"

#include <benchmark/benchmark.h>

namespace {

struct Talk : Kit {
    SocialUI* social;
    Talk() : social(tree.scene()->add<SocialUI>()) {
        sign_in();
        for (int i = 0; i < 100; ++i) net.social.friends.push_back({.username = "Friend " + std::to_string(i), .online = i % 3 == 0});
        pass(1);
    }
    void picture() {
        frame();
        benchmark::DoNotOptimize(gui.draw().size());
    }
};

void a_line(benchmark::State& state) {
    Talk talk;
    talk.press(Key::enter);
    const auto hear = [&] { talk.net.social.chat_received.emit("nearby", "ben", "good morning, how do your fields grow?", 2, Vec3(0)); };
    for (int i = 0; i < 200; ++i) hear();
    talk.pass(1);
    for (auto _ : state) {
        if (state.range(0)) hear();
        talk.picture();
    }
}

void friends(benchmark::State& state) {
    Talk talk;
    talk.press(Key::p);
    talk.pass(1);
    talk.press(Key::x);
    talk.pass(1);
    for (auto _ : state) {
        talk.press(Key::p);
        talk.picture();
        state.PauseTiming();
        talk.press(Key::x);
        talk.pass(0.2f);
        state.ResumeTiming();
    }
}

}  // namespace

BENCHMARK(a_line)->ArgName("said")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);
BENCHMARK(friends)->Unit(benchmark::kMicrosecond)->Iterations(100);
