#include "game/world/loading_screen.h"

#include "base/memory.h"
#include "base/time.h"
#include "engine/render/camera3d.h"
#include "engine/scene/scene_tree.h"
#include "engine/terrain/terrain_view.h"
#include "game/common/enters_world.h"
#include "game/common/session_service.h"
#include "game/program_services/pack_loader.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/loading_overlay.h"
#include "game/world/world_scene.h"
#include "session/connection.h"
#include "session/telemetry.h"

constexpr int ABOVE_ALL_WINDOWS = 128, MOST_FRAMES = 90, BEFORE_ALL = -30000;
constexpr double SHADERS_LIMIT_MS = 5000, WORK_MS = 7;

WorldLoading::WorldLoading(WorldScene& scene)
    : GuiLayer(ABOVE_ALL_WINDOWS, "WorldLoading"), _scene(scene), _overlay(add<LoadingOverlay>()) {
    _scene.covered = true;
    run_frames(true, BEFORE_ALL);
}

void WorldLoading::ready() {
    _overlay->show_loading("world.loading.ground");
    start(id("work"), work());
    start(id("first_picture"), first_picture());
}

void WorldLoading::frame(float) {
    _overlay->bump_target(70 * _scene.progress());
    // Nobody sees the world yet. One frame works on it and the next makes the shaders for it: both at once would be a long
    // one.
    _scene.prepares = !_built;
    _scene.covered = !_built && ++_frames % 2 != 0;
    if (!_built) tree()->share(_scene.covered ? WORK_MS : 0);
}

std::vector<EntersWorld*> WorldLoading::everybody() const {
    std::vector<EntersWorld*> found;
    for (Node* node : tree()->group(id("enters_world")))
        if (auto* one = dynamic_cast<EntersWorld*>(node); one && node->is_below(&_scene)) found.push_back(one);
    return found;
}

void WorldLoading::give_up() {
    _overlay->set_message(_scene.failure());
    toast(this, ToastKind::error, _scene.failure());
    GameNet* net = game_net_if_any(this);
    if (!net) return;
    // Nobody shall come back to this world, so it is not set aside. It ends with this call, hence later.
    tree()->defer(nullptr, [net] { net->connection.world_left.emit(); });
    net->connection.return_to_lobby();
}

void WorldLoading::mark(const char* phase) const {
    if (const auto* packs = tree()->service<PackLoader>()) packs->enter_mark(phase);
}

Task WorldLoading::first_picture() {
    co_await frame_drawn();
    mark("primer frame renderizado");
}

// Shaders that a machine without a GPU has never made take it a second.
Task WorldLoading::whole_picture() {
    const Stopwatch watch;
    co_await next_frame();
    for (;;) {
        co_await next_frame();
        const Camera3D* camera = Camera3D::current_of(*tree());
        if (!camera || camera->left_out == 0 || watch.ms() > SHADERS_LIMIT_MS) co_return;
    }
}

Task WorldLoading::work() {
    mark("escena del mundo en el arbol");
    while (!_scene.aligned()) {
        if (!_scene.failure().empty()) {
            give_up();
            co_return;
        }
        co_await next_frame();
    }
    mark("terreno alineado");
    _overlay->set_message("world.loading.farm");
    _overlay->bump_target(92);

    // The player settles on the ground, and the farm around it gets its things.
    for (EntersWorld* one : everybody()) one->ground_ready(_scene.newcomers_place());
    co_await next_step(2);
    for (int frame = 0; frame < MOST_FRAMES; ++frame) {
        bool ready = _scene.terrain().settled();
        for (EntersWorld* one : everybody()) ready = one->ready_to_show() && ready;
        if (ready) break;
        co_await next_frame();
    }
    mark("vegetacion lista");
    _built = true;
    co_await whole_picture();
    mark("jugable");
    give_back_unused_memory();  // what only loading needed
    _overlay->set_message("ui.shop.ready");
    _overlay->complete();
    co_await seconds(0.3f);
    if (GameNet* net = game_net_if_any(this)) net->telemetry.report_ftue("world_ready");
    for (EntersWorld* one : everybody()) one->world_shown();
    _scene.world_shown.emit();
    free();
}
