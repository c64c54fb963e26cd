/*
 * Keeps the ground around the cameras drawn, as square chunks that come and go with distance. load
 * reads the regions in jobs and adds them to the terrain; once they are in, frame does the rest:
 * it drops far chunks, starts mesh jobs for near ones, and turns finished jobs into nodes with
 * show_chunk and their plants with plant. Parts holds the state these steps share, and a chunk's
 * job, node and planted flag tell how far it has come. The ground's layers are shared between
 * views and copied before a change.
 */
#include "engine/terrain/terrain_view.h"

#include "base/jobs.h"
#include "base/log.h"
#include "base/time.h"
#include "engine/render/draw_world.h"
#include "engine/render/instance_store.h"
#include "engine/render/model_instance.h"
#include "engine/resources/load.h"
#include "engine/resources/packaged.h"
#include "engine/scene/scene_tree.h"
#include "engine/terrain/chunk_mesh.h"
#include "engine/terrain/drifts.h"
#include "engine/terrain/far_land.h"

#include <algorithm>
#include <atomic>
#include <mutex>
#include <unordered_map>

constexpr float CHUNK_M = ChunkGrid::CELLS * Terrain::SPACING;
// Outside the ground goes on level, as far as one can see from its edge.
constexpr int CHUNKS = 32, BEYOND = 4, ALL = CHUNKS + 2 * BEYOND;

// Numbers run row by row over 40 x 40 chunks, the border included: chunk (0, 0) is 4 + 4 * 40 =
// 164. chunk_of is the exact reverse.
static int number_of(IVec2 chunk) { return chunk.x + BEYOND + (chunk.y + BEYOND) * ALL; }
static IVec2 chunk_of(int number) { return {number % ALL - BEYOND, number / ALL - BEYOND}; }
static Vec3 corner_of(IVec2 chunk) {
    return {static_cast<float>(chunk.x) * CHUNK_M - Terrain::HALF, 0, static_cast<float>(chunk.y) * CHUNK_M - Terrain::HALF};
}

struct TerrainView::Parts {
    // A chunk starts with a job, then has a node, then is planted. One whose mesh turned out empty
    // keeps neither job nor node but stays in the map, so it is not built again.
    struct Chunk {
        ModelInstance* node = nullptr;
        JobPtr job;
        std::shared_ptr<std::vector<MeshPtr>> levels;
        std::vector<std::pair<int, InstanceStore*>> plants;  // by their kind
        bool planted = false;
    };
    std::unordered_map<int, Chunk> chunks;      // by their numbers
    std::vector<std::vector<uint32_t>> plants;  // of each chunk: region << 24 | number
    uint32_t plants_revision = 0;
    std::vector<Loading<Model>> models;
    int waiting = 0;  // regions still being read
    // `told` is set once the regions are in and all_loaded was sent; `arrived` once the view has
    // settled for the first time, and it stays set.
    bool started = false, told = false, settled = false, weak = false, arrived = false;
    float detail = 1;
    Material one, two;
    std::vector<FarLand::Peak> peaks;
    std::string picture;
};

// Whoever draws the ground keeps its pictures as long as its layers live, and the next world has the same ones. Made anew
// for each, they took a driver in software twelve megabytes more now and then.
static std::shared_ptr<GroundLayers> g_last_layers = std::make_shared<GroundLayers>();

TerrainView::TerrainView(std::string name)
    : Node3D(std::move(name)), _terrain(std::make_shared<Terrain>()), _layers(g_last_layers), _parts(std::make_unique<Parts>()) {
    run_frames();
    _parts->one.name = "ground";
    _parts->one.shader = id("ground");
    // drift_color divides by the same factor, so the product of both is the ground's own colour
    // where the drift is 0.
    _parts->one.color = Color(DRIFT_BRIGHTENS, DRIFT_BRIGHTENS, DRIFT_BRIGHTENS);
    _parts->two = _parts->one;
    _parts->two.shader = id("ground_mixed");
}

TerrainView::~TerrainView() {
    // The jobs hold shares in their data and never the view, so one still running has valid memory
    // to write to.
    for (auto& [at, chunk] : _parts->chunks)
        if (chunk.job) chunk.job->cancel();
}

void TerrainView::entering() {
    Node3D::entering();
    if (World3D* w = world()) w->part<DrawWorld>().ground = _layers;
}

void TerrainView::left() {
    // Another view may have put its own ground here since; that one must stay.
    if (World3D* w = world())
        if (auto* draw = w->part_if_any<DrawWorld>(); draw && draw->ground == _layers) draw->ground = nullptr;
    Node3D::left();
}

void TerrainView::load(const std::string& folder) {
    _parts->started = true;
    _terrain->load_foliage_kinds(folder);
    // Shared by the jobs of one load: whichever runs first makes the grid of about 4 MB, away from
    // the frame, and the others wait for it or find it made.
    struct Room {
        std::once_flag made;
        std::shared_ptr<std::vector<float>> heights;
    };
    const auto room = std::make_shared<Room>();
    for (const std::string& name : packaged().list(folder)) {
        if (name.size() < 5 || name.substr(name.size() - 4) != ".res") continue;
        ++_parts->waiting;
        auto region = std::make_shared<TerrainRegion>();
        auto error = std::make_shared<std::string>();
        const std::string path = folder + "/" + name;
        const JobPtr job = start_job(
            [=] {
            std::call_once(room->made, [&] { room->heights = Terrain::make_room(); });
            *error = Terrain::read_region(packaged().read(path).value_or(""), *region);
            },
            5);
        // The view may be gone by now, hence the weak pointer. The count goes down for a damaged
        // region too, otherwise loaded() would never become true.
        job->on_done([self = Weak<TerrainView>(this), room, region, error, path] {
            if (!self) return;
            --self->_parts->waiting;
            if (error->empty()) self->_terrain->add(std::move(*region), room->heights);
            else log_warning("[terrain] %s: %s", path.c_str(), error->c_str());
        });
    }
}

bool TerrainView::loaded() const { return _parts->started && _parts->waiting == 0; }

// With no world or no eyes, the layers' pictures are not waited for.
bool TerrainView::settled() const { return _parts->settled && (_layers->shown || !world() || world()->part<DrawWorld>().eyes.empty()); }

// The ground comes ready from elsewhere, so with no region of its own under way the view counts as
// loaded at once.
void TerrainView::share(std::shared_ptr<Terrain> terrain) {
    _terrain = std::move(terrain);
    _parts->started = true;
}

void TerrainView::set_layer(int index, const TerrainLayer& layer) {
    if (index < 0 || index >= GroundLayers::MOST || _layers->layers[index] == layer) return;
    // The copy also becomes the one the next view starts with. The new revision marks the change,
    // and clearing `shown` makes settled() wait until the new pictures are there.
    _layers = std::make_shared<GroundLayers>(*_layers);  // another world may still have the old ones
    _layers->layers[index] = layer;
    // Setting layer 5 first makes the count 6, so the count is one past the highest index set and
    // not how many were set.
    _layers->count = std::max(_layers->count, index + 1);
    _layers->shown = false;
    ++_layers->revision;
    g_last_layers = _layers;
    if (World3D* w = world()) w->part<DrawWorld>().ground = _layers;
}

void TerrainView::set_cloudy_peaks(std::vector<FarLand::Peak> peaks) { _parts->peaks = std::move(peaks); }
void TerrainView::set_far_picture(std::string path) { _parts->picture = std::move(path); }

void TerrainView::set_detail(float factor) {
    // Kept for chunks that are shown later; the loop reaches those that have a node now.
    _parts->detail = factor;
    for (auto& [at, chunk] : _parts->chunks) {
        if (!chunk.node) continue;
        DrawSettings how = chunk.node->settings();
        how.detail = factor;
        chunk.node->set_settings(how);
    }
}

static DrawSettings settings_of(const FoliageKind& kind, bool weak) {
    DrawSettings how;
    how.far_m = weak ? kind.weak_far_m : kind.far_m;
    // Fading from 60 m to an end at 100 m gives 40. The least of 1 m covers kinds whose two
    // distances are equal or swapped.
    how.fade_m = std::max(how.far_m - (weak ? kind.weak_near_m : kind.near_m), 1.0f);
    how.casts_shadow = how.gives_way = kind.solid;
    if (kind.kind == "rock") how.layers |= LAYER_ROCKS;
    return how;
}

void TerrainView::set_weak(bool on) {
    if (std::exchange(_parts->weak, on) == on) return;
    for (auto& [at, chunk] : _parts->chunks)
        for (const auto& [kind, store] : chunk.plants) store->set_settings(settings_of(_terrain->foliage_kinds()[kind], on));
}

// The steps build on each other: plants are sorted before chunks are planted, and far chunks are
// dropped before new ones are counted against the limit.
void TerrainView::frame(float) {
    Parts& p = *_parts;
    if (!loaded() || !world()) return;
    // Happens once, so peaks and picture must be set before this frame to have an effect.
    if (!p.told) {
        p.told = true;
        const auto far = make_far_land(*_terrain, *_layers);
        far->peaks = p.peaks;
        far->picture = p.picture;
        _layers->far = far;
        all_loaded.emit();
    }
    if (p.plants_revision != _terrain->revision()) sort_plants();

    struct Wanted {
        int chunk;
        float away;
    };
    std::vector<Wanted> wanted;
    // Whoever drives crosses into new land all the time: it comes a little in every frame. Who has seen none yet waits for it.
    const Stopwatch watch;
    // The first call in a frame always says no, so some work gets done even when time is short.
    // After that the limit is 1 ms once the view has arrived, and before that whatever time the
    // tree has left. Both loops below share this one allowance.
    auto enough = [&, any = false]() mutable { return std::exchange(any, true) && (p.arrived ? watch.ms() > 1 : !tree()->has_time()); };
    auto away_from_eyes = [&](int at) {
        const Vec3 middle = corner_of(chunk_of(at)) + Vec3(CHUNK_M / 2, 0, CHUNK_M / 2);
        float least = 1e9f;
        for (const auto& eye : world()->part<DrawWorld>().eyes) {
            // 96 m is a little more than the 90.5 m from a chunk's middle to its corner, so the
            // value errs on the near side. Divided by the eye's range, 1 is the limit of sight: a
            // middle 1096 m away, seen by an eye that reaches 1000 m, gives exactly 1.
            const float flat = glm::length(Vec2(eye.position.x - middle.x, eye.position.z - middle.z)) - CHUNK_M * 0.75f;
            least = std::min(least, flat / std::max(eye.far_m, 1.0f));
        }
        return least;
    };
    for (int at = 0; at < ALL * ALL; ++at) {
        const float away = away_from_eyes(at);
        const auto known = p.chunks.find(at);
        // Chunks are built below 1 and dropped above 1.3. The gap keeps an eye that moves to and
        // fro at the limit from building the same chunk again and again. With no eyes the value is
        // huge and whatever is there goes.
        if (away > 1.3f) {
            if (known != p.chunks.end()) drop_chunk(at);
        } else if (away < 1 && known == p.chunks.end()) wanted.push_back({at, away});
    }
    std::sort(wanted.begin(), wanted.end(), [](const Wanted& a, const Wanted& b) { return a.away < b.away; });
    int under_way = 0;
    // Jobs that are done but not yet shown count as well, so finished meshes cannot pile up beyond
    // twelve.
    for (auto& [at, chunk] : p.chunks) under_way += chunk.job != nullptr;
    for (const Wanted& w : wanted) {
        if (under_way++ >= 12 || enough()) break;
        // The heights are copied out here, in the frame, so the job works on its own grid and does
        // not touch the terrain, which may change meanwhile.
        auto grid = std::make_shared<ChunkGrid>(chunk_grid(*_terrain, chunk_of(w.chunk)));
        auto levels = std::make_shared<std::vector<MeshPtr>>();
        Parts::Chunk& chunk = p.chunks[w.chunk];
        chunk.levels = levels;
        chunk.job = start_job([=, one = p.one, two = p.two] { *levels = chunk_levels(*grid, one, two); }, 4);
    }
    // Only a first guess: the loop below takes it back if a mesh or plants are still due.
    p.settled = wanted.empty();
    for (auto& [at, chunk] : p.chunks) {
        const bool made = chunk.job && chunk.job->done();
        // Asks for time only when this chunk has something to do, so finished chunks cost none of
        // it.
        if ((made || (chunk.node && !chunk.planted)) && enough()) {
            p.settled = false;
            break;
        }
        if (made) show_chunk(at);
        if (chunk.node && !chunk.planted) plant(at);
        if (chunk.job || (chunk.node && !chunk.planted)) p.settled = false;
    }
    p.arrived |= p.settled;
}

void TerrainView::show_chunk(int at) {
    Parts::Chunk& chunk = _parts->chunks[at];
    chunk.job = nullptr;
    // The job is cleared before this, so an empty chunk counts as finished.
    if (chunk.levels->empty() || chunk.levels->front()->indices.empty()) return;
    auto model = std::make_shared<Model>();
    ModelPart part;
    part.name = "Ground";
    part.mesh = chunk.levels->front();
    part.coarser.assign(chunk.levels->begin() + 1, chunk.levels->end());
    model->parts.push_back(std::move(part));
    chunk.node = add<ModelInstance>(std::move(model), "Chunk");
    chunk.node->set_position(corner_of(chunk_of(at)));
    DrawSettings how;
    how.casts_shadow = false;
    how.detail = _parts->detail;
    chunk.node->set_settings(how);
}

// Ends references to this chunk, so nothing may use one after the call.
void TerrainView::drop_chunk(int at) {
    Parts::Chunk& chunk = _parts->chunks[at];
    if (chunk.job) chunk.job->cancel();
    if (chunk.node) chunk.node->free();
    for (const auto& [kind, store] : chunk.plants) store->free();
    _parts->chunks.erase(at);
}

void TerrainView::sort_plants() {
    _parts->plants_revision = _terrain->revision();
    _parts->plants.assign(ALL * ALL, {});
    for (int r = 0; r < Terrain::REGIONS * Terrain::REGIONS; ++r) {
        const TerrainRegion* region = _terrain->region(r % Terrain::REGIONS, r / Terrain::REGIONS);
        if (!region) continue;
        // Region 5 and plant 7 are packed as 0x05000007. The index has 24 bits, so plants beyond
        // that many are left out.
        for (uint32_t i = 0; i < region->foliage.size() && i < 1u << 24; ++i) {
            const Vec3& at = region->foliage[i].position;
            // x = 0 gives 2048 / 128 = chunk 16. Plants outside the ground's own 32 x 32 chunks
            // are listed nowhere.
            const int x = static_cast<int>((at.x + Terrain::HALF) / CHUNK_M), z = static_cast<int>((at.z + Terrain::HALF) / CHUNK_M);
            if (x >= 0 && z >= 0 && x < CHUNKS && z < CHUNKS)
                _parts->plants[static_cast<size_t>(number_of({x, z}))].push_back(static_cast<uint32_t>(r) << 24 | i);
        }
    }
    // In the order of the kinds, so that a plant's kind is also the index of its model.
    _parts->models.clear();
    for (const FoliageKind& kind : _terrain->foliage_kinds()) _parts->models.push_back(load_later<Model>(kind.model));
}

void TerrainView::plant(int at) {
    Parts& p = *_parts;
    // Until the models of all kinds are ready, nothing is planted; `planted` stays false and frame
    // calls again.
    for (const auto& model : p.models)
        if (!model.ready()) return;
    Parts::Chunk& chunk = p.chunks[at];
    chunk.planted = true;
    std::vector<InstanceStore*> stores(p.models.size());
    std::vector<int> counts(p.models.size());
    const Vec3 origin = chunk.node->position();
    const auto place_of = [this](uint32_t plant) -> const FoliagePlace& {
        const int r = static_cast<int>(plant >> 24);
        return _terrain->region(r % Terrain::REGIONS, r / Terrain::REGIONS)->foliage[plant & 0xFFFFFF];
    };
    // Counted first, so that each store can be told how many places to expect. A kind that
    // foliage.json does not list is skipped here and below.
    for (const uint32_t plant : p.plants[at])
        if (const size_t kind = place_of(plant).kind; kind < counts.size()) ++counts[kind];
    for (const uint32_t plant : p.plants[at]) {
        const FoliagePlace& place = place_of(plant);
        if (place.kind >= stores.size()) continue;
        InstanceStore*& store = stores[place.kind];
        if (!store) {
            const ModelPart* part = p.models[place.kind].get()->largest_part();
            if (!part) continue;
            store = add<InstanceStore>(*part);
            store->expect(counts[place.kind]);
            store->set_position(origin);
            store->set_settings(settings_of(_terrain->foliage_kinds()[place.kind], p.weak));
            chunk.plants.emplace_back(place.kind, store);
        }
        // Relative to the chunk, where the store itself stands: a plant at x = -2000 in the chunk
        // that starts at -2048 is kept as 48.
        store->add_place({place.position - origin, from_yaw(place.yaw), Vec3(place.scale)});
    }
}
