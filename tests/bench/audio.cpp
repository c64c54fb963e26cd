// links: tb_engine_audio
#include "engine/audio/sound_player.h"
#include "engine/scene/scene_tree.h"

#include <benchmark/benchmark.h>

// One second of 32 positional voices at odd pitches; its time in ms, divided by ten, is per cent of one core.
static void voices_32(benchmark::State& state) {
    SceneTree tree;
    auto* audio = tree.add_service<Audio>(AudioOutput::memory);
    auto* world = tree.root().add<World3D>();
    audio->set_ear(world->add<Node3D>());
    auto sound = std::make_shared<Sound>();
    for (int i = 0; i < 44100 * 3; ++i) sound->samples.push_back(static_cast<int16_t>(i * 2654435761u >> 16));
    std::vector<SoundPlayer3D*> players;
    for (int i = 0; i < 32; ++i) {
        auto* player = players.emplace_back(world->add<SoundPlayer3D>(SoundReach{28, 10}));
        player->play(sound, {.pitch = 0.9f + static_cast<float>(i) * 0.01f, .loop = true});
    }
    float x = 0;
    for (auto _ : state) {
        for (int frame = 0; frame < 60; ++frame) {
            x += 0.01f;
            for (SoundPlayer3D* player : players) player->set_position({5 * std::sin(x), 0, 5});
            benchmark::DoNotOptimize(audio->hear(1 / 60.0f));
        }
    }
}
BENCHMARK(voices_32)->Unit(benchmark::kMillisecond);
