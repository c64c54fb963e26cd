// links: tb_game_social
// What a line of chat costs on its way to the log and into the picture, with the box open and the log full; and how
// soon a hundred friends are listed. And ten neighbours who all speak at once, as one picture has to hear them.
#include "session/social.h"
#include "engine/audio/audio.h"
#include "game/social/proximity_voice.h"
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

void ten_voices(benchmark::State& state) {
    constexpr float PICTURE_S = 1.0f / 60, FRAME_S = 0.02f;
    Talk talk;
    Audio& audio = *talk.tree.add_service<Audio>(AudioOutput::memory);
    audio.set_ear(talk.tree.scene()->add<Node3D>());
    talk.tree.scene()->add<ProximityVoice>();
    talk.pass(0.1f);
    std::string words;
    for (int i = 0; i < FRAME_SAMPLES; ++i) words += static_cast<char>(to_ulaw(static_cast<int>(8000 * std::sin(i * TAU / 64))));
    float due = 0, loudest = 0;
    const auto picture = [&] {
        for (due += PICTURE_S; due >= FRAME_S; due -= FRAME_S)
            for (int64_t user = 2; user < 12; ++user) talk.net.social.voice_nearby.emit(user, words, Vec3(3, 0, 0));
        talk.tree.run_frame(PICTURE_S);
        for (const float sound : audio.hear(PICTURE_S)) loudest = std::max(loudest, sound);
    };
    for (int i = 0; i < 30; ++i) picture();  // they are heard as soon as a little of it lies ready
    for (auto _ : state) picture();
    if (loudest < 0.1f) state.SkipWithError("nobody is heard");
}

}  // namespace

BENCHMARK(ten_voices)->Unit(benchmark::kMicrosecond);
BENCHMARK(a_line)->ArgName("said")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);
BENCHMARK(friends)->Unit(benchmark::kMicrosecond)->Iterations(100);
