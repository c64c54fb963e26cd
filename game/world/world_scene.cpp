/*
 * Builds the playable world over many frames, so that the picture keeps moving meanwhile. The
 * constructor hangs up the fixed nodes and the makers; ready then starts the coroutine start_up,
 * which reads the places, waits for ground and models, and has stand_town make the rows one by
 * one. Solid bodies come last and are left out for show. Along the way the three shares behind
 * progress grow, and the end is told by _aligned and world_aligned, or by _failure if the ground
 * does not come.
 */
#include "game/world/world_scene.h"

#include "base/log.h"
#include "engine/resources/load.h"
#include "engine/scene/scene_tree.h"
#include "engine/terrain/terrain_view.h"
#include "game/program_services/pack_loader.h"
#include "game/ui_kit/display_settings.h"
#include "game/world/ground_bodies.h"
#include "game/world/loading_screen.h"
#include "game/world/sand_zone.h"
#include "game/world/sun.h"
#include "game/world/terrain_slots.h"
#include "game/world/town_lights.h"
#include "game/world/town_places.h"
#include "game/world/valleys_end.h"
#include "game/world/world_environment.h"

#include <algorithm>

constexpr const char *TERRAIN_FOLDER = "terrain_data", *TOWN_PLACES = "world/town.json", *PLAIN_PLACES = "world/plain_square.json";
constexpr double LOAD_LIMIT_MS = 30000, LONGEST_FRAME_MS = 500, TOWN_MS = 4;

WorldScene::WorldScene(bool for_show) : World3D("World"), _for_show(for_show) {
    _terrain = add<TerrainView>("Terrain");
    _terrain->set_cloudy_peaks({{{1200, 1300}, 750, 150}, {{-1500, -1200}, 850, 170}, {{1500, -1500}, 680, 120}, {{-600, 1700}, 520, 95}});
    _terrain->set_far_picture("assets/terrain/valley_from_afar.png");
    _environment = add<WorldEnvironment>();
    _sun = add<Sun>(*_environment);
    _lights = add<TownLights>();
    _layout = add<Node3D>("ManualLayout");
    join(id("world_terrain"));
    add_town_makers(makers, *_lights);
    add_sand_zones(makers);
    _sun->night_changed.connect(_lights, &TownLights::set_night);
    if (!for_show) add<WorldLoading>(*this);
}

WorldScene::~WorldScene() = default;

std::unique_ptr<WorldScene> make_world_scene() { return std::make_unique<WorldScene>(); }

WorldScene* WorldScene::of(const Node* node) {
    if (!node) return nullptr;
    // A node with no WorldScene above it may still be in the same tree, beside the scene; then the
    // tree's own scene counts, if it is a WorldScene.
    if (auto* scene = node->above<WorldScene>()) return scene;
    return node->tree() ? dynamic_cast<WorldScene*>(node->tree()->scene()) : nullptr;
}

void WorldScene::enter_mark(const char* phase) const {
    const auto* packs = tree()->service<PackLoader>();
    if (packs && !_for_show) packs->enter_mark(phase);
}

// With the ground done and half of the models ready this gives 0.45 + 0.175 = 0.625.
float WorldScene::progress() const { return _ground_share * 0.45f + _models_share * 0.35f + _town_share * 0.2f; }

bool WorldScene::loading() const { return child("WorldLoading") != nullptr; }

void WorldScene::enter() {
    const auto* settings = tree()->service<DisplaySettings>();
    // Without the settings service the weaker terrain is chosen.
    set_performance_mode(!settings || settings->performance_mode);
}

void WorldScene::set_performance_mode(bool on) {
    _terrain->set_detail(on ? 0.7f : 1);
    _terrain->set_weak(on);
}

void WorldScene::ready() {
    set_terrain_layers(*_terrain);
    start(id("start_up"), start_up());
}

Task WorldScene::start_up() {
    enter_mark("worldgen init");
    _terrain->load(TERRAIN_FOLDER);
    // Shared with the job, so that its target stays alive even if this coroutine ends before the
    // job does.
    const auto read = std::make_shared<std::vector<PlaceRow>>();
    for (const JobPtr job = start_job([read] { *read = read_places(TOWN_PLACES); }, 6); !job->done();) co_await next_frame();
    std::vector<PlaceRow> rows = std::move(*read);
    const bool plain = models_of(rows).empty();  // missing or damaged: still a square with an office, no bare meadow
    // Replaced before the models are collected, so that those of the plain square are the ones
    // loaded and waited for.
    if (plain) rows = read_places(PLAIN_PLACES);
    std::vector<Loading<Model>> models;  // held until the town stands
    for (const std::string& path : models_of(rows)) models.push_back(load_later<Model>(path, 3));
    const JobPtr bodies = _for_show ? nullptr : prepare_bodies(rows);

    const Stopwatch watch;
    const int regions = Terrain::REGIONS * Terrain::REGIONS;
    // A frame adds at most 500 ms to waited_ms, so at least 60 frames pass before the limit of
    // 30000 ms is reached.
    Stopwatch frame;
    // A computer that slept meanwhile, or a page that nobody saw, has not been slow.
    for (double waited_ms = 0; !_terrain->loaded() && waited_ms < LOAD_LIMIT_MS; waited_ms += std::min(frame.ms(), LONGEST_FRAME_MS)) {
        _ground_share = static_cast<float>(_terrain->active_regions()) / regions;
        frame.restart();
        co_await next_frame();
    }
    if (!_terrain->loaded() || _terrain->active_regions() == 0) {
        log_error("[WorldGen] the ground did not load: %d of %d regions after %d ms", _terrain->active_regions(), regions,
                  static_cast<int>(watch.ms()));
        // No region at all means there is no ground; some regions mean that time ran out. Either
        // way _aligned stays false and no town is built.
        _failure = _terrain->active_regions() == 0 ? Text("world.failed.no_ground") : Text("world.failed.slow");
        co_return;
    }
    _ground_share = 1;
    log_info("[WorldGen] regiones listas en %d ms", static_cast<int>(watch.ms()));
    enter_mark("worldgen regiones");
    // The shape is worked out in the background while the town is being built, and awaited before
    // the ground body takes it.
    const auto ground = std::make_shared<GroundShape>(_terrain->shared());
    if (!_for_show) start_job(JobPtr(ground), 6);

    // Passes over ready models without losing a frame and waits at the first that is not. With no
    // models the body never runs, so nothing is divided by zero.
    for (size_t i = 0; i < models.size();) {
        if (models[i].ready()) ++i;
        else co_await next_frame();
        _models_share = static_cast<float>(i) / static_cast<float>(models.size());
    }
    while (bodies && !bodies->done()) co_await next_frame();
    _models_share = 1;
    enter_mark("worldgen post");
    co_await stand_town(rows, this);
    if (plain) log_info("[Town] Edificios generados.");
    _town_share = 1;
    enter_mark("worldgen align done");

    if (!_for_show) {
        while (!ground->done()) co_await next_frame();
        add<StaticBody>(BodyLook{.surface = Surface::grass}, ground->shape, Transform{}, "TerrainCollisionBody");
        add_child(make_border_walls());
        add<ValleysEnd>();
        add_child(make_stones(_terrain->terrain()));
        add<TreeTrunks>(*_terrain);
        enter_mark("worldgen collision done");
        co_await next_step(2);
    }
    // Set before the signal, so that a listener that asks aligned() already hears yes.
    _aligned = true;
    world_aligned.emit();
    enter_mark("worldgen emit");
    log_info("[WorldGen] %d ms", static_cast<int>(watch.ms()));
}

// Groups are opened and their children made one by one, as far as a frame allows; at once below a service, which looks
// for them at the end of its first frame.
Task WorldScene::stand_town(std::vector<PlaceRow> rows, Node3D* under, bool at_once) {
    for (PlaceRow& row : rows) {
        // Kept as the row gives it, before anything is set onto the ground; without such a row the
        // default place remains.
        if (row.name == "NewcomerPlace") _newcomers_place = row.transform;
        if (row.kind == "point" && !row.children.empty()) {
            // Taken out first, so that the maker gets the group without its children; they follow
            // below with the group as their parent. If no group is made, its children are left out
            // too.
            std::vector<PlaceRow> children = std::move(row.children);
            row.children.clear();
            Node3D* group = _layout;  // which stands already
            if (row.name == _layout->name()) {
                group->set_transform(row.transform);
            } else {
                auto made = makers.make(row, _for_show);
                if (!made) continue;
                group = under->add_child(std::move(made));
            }
            // at_once is handed down, so everything below a service is made without a pause,
            // however deep. Groups keep their own height; only single things are set onto the
            // ground.
            co_await stand_town(std::move(children), group, at_once || !row.settings["service"].text().empty());
            continue;
        }
        if (auto made = makers.make(row, _for_show)) stand_on_ground(*under->add_child(std::move(made)), *_terrain);
        // Others use up what all share; but who enters waits for the town.
        if (at_once || tree()->has_time() || (covered && _town_watch.ms() < TOWN_MS)) continue;
        co_await next_frame();
        // One watch serves all nested calls, so the 4 ms are shared by the whole town and not
        // granted to each group anew.
        _town_watch.restart();
    }
}
