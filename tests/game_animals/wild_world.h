// The real world with its wild animals; where the player is, they are seen.
#pragma once

#include "base/jobs.h"
#include "game/animals/wildlife.h"
#include "game/common/session_service.h"
#include "game/world/world_scene.h"
#include "session/world.h"

// The order in the constructor matters: the seed is set before the scene is made, and the wildlife
// and the player are in the scene before the tree takes it over.
struct WildWorld {
    explicit WildWorld(float step_s) : step_s(step_s) {
        tree.add_service<SessionService>(GameNetOptions{})->net.world.world_seed = 42;
        auto made = make_world_scene();
        scene = made.get();
        wildlife = scene->add<Wildlife>();
        player = scene->add<Node3D>();
        player->join(id("player"));
        // From here the tree owns the scene; scene, wildlife and player are plain pointers into
        // it.
        tree.set_scene(std::move(made));
        while (scene->loading() && scene->failure().empty()) pass();
        wildlife->ground_ready({});
        tree.run_frame(step_s);
    }
    void pass() {
        collect_jobs();
        tree.run_frame(step_s);
    }

    const float step_s;
    SceneTree tree;
    WorldScene* scene;
    Wildlife* wildlife;
    Node3D* player;
};
