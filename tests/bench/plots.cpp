// links: tb_game_plots
// What farms cost: one sown cell, a whole farm in slices, and walking past many of them.
#include "base/jobs.h"
#include "base/time.h"
#include "engine/physics/physics_world.h"
#include "engine/render/camera3d.h"
#include "engine/render/draw_world.h"
#include "engine/scene/scene_tree.h"
#include "game/plots/farm_plots.h"
#include "game/plots/plot_interior.h"
#include "game/plots/plot_site.h"
#include "rules/crops.h"
#include "rules/plot_grid.h"
#include "session/plot_mirror.h"

#include <benchmark/benchmark.h>

namespace {

// Builds farm interiors from plot records and times the work, first for one changed cell, then for
// a farm cut into slices, then for whole frames beside many farms. Records enter a PlotMirror, a
// site receives the mirror's plot through want, and its interior takes it up in calls of work
// until one returns true. The first two benchmarks make those calls themselves after setting a
// share on the tree. The third leaves the building to run_frame and waits until things_left is
// zero.
constexpr int SLOT = 7;

Property full_farm(int slot_id) {
    Property farm{.slot_id = slot_id, .state = SlotState::owned_active};
    const auto seeds = CropCatalog::ground_crop_seed_ids();
    // The crop depends on the row alone: with 10 seeds, row 12 would get seed 2. The catalog's
    // list must not be empty, since its size is the divisor.
    for (const Cell cell : CellRect{0, 0, PBC::GRID_CELLS, PBC::GRID_CELLS})
        farm.tiles.push_back({.cell_x = cell.cell_x,
                              .cell_y = cell.cell_y,
                              .tile_id = PBC::TILE_SOIL,
                              .crop_type = seeds[cell.cell_y % seeds.size()],
                              .crop_stage = CropStage::growing,
                              .planted_at = 1});
    return farm;
}

struct Town {
    SceneTree tree;
    PlotMirror mirror;
    World3D* world;

    Town() {
        auto made = std::make_unique<World3D>();
        // The plain pointer is taken before the move. The tree then owns the world, and the
        // pointer stays good because the object itself does not move.
        world = made.get();
        tree.set_scene(std::move(made));
        Patch<Property> news = Patch<Property>::whole(full_farm(SLOT));
        mirror.merge(news);
    }
    PlotSite* add_farm() {
        auto* site = world->add<PlotSite>(SLOT);
        site->set_near(true);
        site->want(mirror.plot(SLOT));
        return site;
    }
};

void finish(PlotInterior& interior) {
    SceneTree& tree = *interior.tree();
    // The share is set once for the whole build. A call of work that returns false is followed by
    // collect_jobs, so that finished jobs can be taken in before the next try.
    tree.share(1000);
    while (!interior.work(tree)) collect_jobs();
}

}  // namespace

static void one_sown_cell(benchmark::State& state) {
    Town town;
    PlotSite* site = town.add_farm();
    // The first full build ends here, outside the timed loop, which then pays for a single changed
    // cell per pass.
    finish(*site->interior());
    int turn = 0;
    for (auto _ : state) {
        ++turn;
        // Walks the grid row by row: turn 29 is cell 1,1 and turn 784 is back at 0,0. The stage
        // flips after every 784 turns, ready first and then growing, so a cell that comes round
        // again really changes.
        town.mirror.change_tile({.slot_id = SLOT,
                                 .cell_x = turn % 28,
                                 .cell_y = turn / 28 % 28,
                                 .crop_type = id("seed_corn"),
                                 .crop_stage = turn / 784 % 2 ? CropStage::growing : CropStage::ready,
                                 .planted_at = turn});
        site->want(town.mirror.plot(SLOT));
        finish(*site->interior());
    }
}
BENCHMARK(one_sown_cell)->Unit(benchmark::kMicrosecond);

static void full_farm_in_slices(benchmark::State& state) {
    Town town;
    finish(*town.add_farm()->interior());  // models are loaded once for all
    double longest_ms = 0, slices = 0;
    for (auto _ : state) {
        PlotSite* site = town.add_farm();
        // The count goes up after every call, the last one included: a farm done at its third call
        // adds 3.
        for (bool all = false; !all; ++slices) {
            const Stopwatch slice;
            // The share is set afresh for each slice, as one call of work is meant to be measured
            // against one share.
            town.tree.share(5);
            all = site->interior()->work(town.tree);
            longest_ms = std::max(longest_ms, slice.ms());
        }
        state.PauseTiming();
        // Taking the farm away, and the frame that follows, happen while the clock is paused.
        site->free();
        town.tree.run_frame(0.016f);
        state.ResumeTiming();
    }
    state.counters["slices"] = slices / static_cast<double>(state.iterations());
    state.counters["longest_ms"] = longest_ms;
}
BENCHMARK(full_farm_in_slices)->Unit(benchmark::kMillisecond);

// Along a street of the town in which every cell of every farm is sown, at a run; some fourteen are in range.
static void running_past_full_farms(benchmark::State& state) {
    SceneTree tree;
    PlotMirror mirror;
    auto made = std::make_unique<World3D>();
    World3D* world = made.get();
    auto* plots = world->add<FarmPlots>();
    for (int slot = 0; slot < MC::SLOT_COUNT; ++slot) {
        Patch<Property> news = Patch<Property>::whole(full_farm(slot));
        mirror.merge(news);
        plots->site(slot)->set_state(SlotState::owned_active);
        plots->site(slot)->want(mirror.plot(slot));
    }
    auto* camera = world->add<Camera3D>();
    camera->make_current();
    tree.set_scene(std::move(made));
    float along = 0;
    const auto frame = [&] {
        // The distance grows by about 0.12 a frame and folds at 290: 0 gives x 654, 290 gives 364,
        // and 580 is 654 again.
        camera->set_position({364 + std::fabs(std::fmod(along += 7.3f / 60, 580.0f) - 290), 8, 364});  // and back
        const Stopwatch watch;
        collect_jobs();
        tree.run_frame(1 / 60.0f);
        // From height 8 the ray goes 9 down, ending at -1, below the ground level of zero.
        benchmark::DoNotOptimize(PhysicsWorld::of(*world).ray(camera->position(), camera->position() - Vec3(0, 9, 0)));
        world->part<DrawWorld>().refresh();
        return watch.ms();
    };
    // Runs at least 60 frames, and longer while anything is left to build, so the measured frames
    // start with the sites complete.
    for (int i = 0; i < 60 || plots->things_left() > 0; ++i) frame();  // arriving is a matter of the loading screen
    plots->world_shown();
    std::vector<double> frames;
    for (auto _ : state) frames.push_back(frame());
    std::sort(frames.begin(), frames.end());
    // With the fixed 4000 iterations this is index 3960 of the sorted times, so 39 frames lie
    // after it.
    state.counters["p99_ms"] = frames[frames.size() * 99 / 100];
    state.counters["longest_ms"] = frames.back();
}
BENCHMARK(running_past_full_farms)->Unit(benchmark::kMillisecond)->Iterations(4000);
