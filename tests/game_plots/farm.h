// A plot in a world of its own, fed as the session feeds it.
#pragma once

#include "base/jobs.h"
#include "base/time.h"
#include "engine/physics/physics_world.h"
#include "engine/render/draw_world.h"
#include "engine/scene/scene_tree.h"
#include "game/plots/plot_interior.h"
#include "game/plots/plot_site.h"
#include "session/plot_mirror.h"

#include <gtest/gtest.h>

// Sets up a world with a single plot and lets a test play the server to it. A test edits `record`,
// tell() merges the whole of it through the mirror and hands the result to the site, and build()
// then turns over jobs and interior work until the plot stands. Edits to `record` reach the plot
// by way of tell().
inline constexpr int SLOT = 7;

struct Farm {
    SceneTree tree;
    World3D* world;
    PlotSite* site;
    PlotMirror mirror;
    Property record{.slot_id = SLOT, .state = SlotState::owned_active};

    Farm() {
        auto made = std::make_unique<World3D>();
        // Taken before the move below; the tree owns the world from then on, and this pointer
        // stays good as long as the tree keeps it.
        world = made.get();
        site = made->add<PlotSite>(SLOT);
        tree.set_scene(std::move(made));
        site->set_position({0, 0, 0});
        site->set_near(true);
        tree.run_frame(0.016f);
    }
    PlotInterior& interior() { return *site->interior(); }
    // The server tells the whole record; answers how many things that touches.
    int tell() {
        Patch<Property> news = Patch<Property>::whole(Property(record));
        mirror.merge(news);
        site->want(mirror.plot(SLOT));
        return interior().left();
    }
    void build() {
        // A plot that never gets done ends in the failed assertion after 60 seconds instead of
        // hanging the run.
        for (const Stopwatch limit; !interior().complete() && limit.ms() < 60000;) {
            collect_jobs();
            tree.share(1000);
            interior().work(tree);
        }
        ASSERT_TRUE(interior().complete());
        tree.run_frame(0.016f);
    }
    ThingRef below(float x, float z, uint32_t mask = ~0u) { return PhysicsWorld::of(*world).ray({x, 30, z}, {x, -1, z}, {mask}).thing; }
    float height(float x, float z) { return PhysicsWorld::of(*world).ray({x, 30, z}, {x, -1, z}).point.y; }
    int pictures() {
        auto& drawn = world->part<DrawWorld>();
        drawn.refresh();
        return static_cast<int>(std::count_if(drawn.spheres().begin(), drawn.spheres().end(), [](const Vec4& s) { return s.w > 0; }));
    }
};
