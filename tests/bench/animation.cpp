// links: tb_engine_animation
#include "engine/animation/rig.h"
#include "engine/scene/scene_tree.h"

#include <benchmark/benchmark.h>

// A person of as many bones as ours have, with fingers, and a clip of two seconds that moves all of them.
static std::shared_ptr<Model> person(int bones) {
    auto model = std::make_shared<Model>();
    auto clip = std::make_shared<Clip>();
    clip->name = "Walk";
    clip->length = 2;
    Skin skin;
    for (int i = 0; i < bones; ++i) {
        // The second value is the parent. Bone 0 gets 0 - 1 = -1, none; bones 1 to 3 get 0, bones
        // 4 to 6 get 1. Each parent thus comes before its children.
        model->skeleton.bones.push_back({"bone" + std::to_string(i), (i - 1) / 3 - (i == 0), {{0, 0.2f, 0}}});
        BoneTrack track;
        track.bone = i;
        // 61 keys at 30 a second run from 0 to 2.0 s, both ends included, which matches the clip's
        // length.
        for (int k = 0; k <= 60; ++k) {
            track.rotation_times.push_back(static_cast<float>(k) / 30);
            track.rotations.push_back(from_angles({static_cast<float>(k % 7) * 0.1f, static_cast<float>(i) * 0.1f, 0}));
        }
        clip->tracks.push_back(std::move(track));
        skin.bones.push_back(i);
        skin.to_bone.push_back(Mat4(1));
    }
    model->clips.push_back(clip);
    model->skins.push_back(std::move(skin));
    return model;
}

// 110 figures in sight; then all of them hidden, and standing still.
static void figures(benchmark::State& state) {
    SceneTree tree;
    auto* world = tree.root().add<World3D>();
    const auto model = person(static_cast<int>(state.range(0)));
    float sum = 0;
    for (int i = 0; i < 110; ++i) {
        Rig* rig = world->add<Rig>(model);
        rig->clips().add_library("l", model);
        // Each figure starts 0.01 s after the one before, so they do not all stand at the same
        // point of the clip.
        rig->clips().play("l/Walk", {.loop = ClipLoop::always, .from = static_cast<float>(i) * 0.01f});
        // Reads the last bone's matrix and adds it to a sum that is used after the loop, so the
        // computed pose has a reader.
        rig->bend(rig->add<Node3D>(), *model, 0, [&sum](std::span<const Mat4> m) { sum += m.back()[3].x; });
        // The second argument picks the state: 1 hides the figure while its clip plays on, 2
        // leaves it visible with the clip paused.
        if (state.range(1) == 1) rig->set_visible(false);
        if (state.range(1) == 2) rig->clips().pause();
    }
    for (auto _ : state) tree.run_frame(1 / 60.0f);
    benchmark::DoNotOptimize(sum);
}
// The 21 and 60 bone runs show the cost per bone; the three runs with 60 bones show what hiding
// and pausing save.
BENCHMARK(figures)
    ->ArgNames({"bones", "seen0_hidden1_paused2"})
    ->Args({21, 0})
    ->Args({60, 0})
    ->Args({60, 1})
    ->Args({60, 2})
    ->Unit(benchmark::kMillisecond);
