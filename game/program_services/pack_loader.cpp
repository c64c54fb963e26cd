/*
 * Brings archives of game content into the player's folder and mounts them into the packaged data.
 * ensure() serves one call at a time; for each pack, bring() leads from the download, by the page
 * or by a plain request, over keep_for_next_visit() to mount(). The steps share one result, and
 * the first pack that fails ends the call. _ready holds calls back until the manifest is settled,
 * and _batch counts the bytes of the running call for the progress signals. Apart from this,
 * warm_scene() loads models ahead of their use and keeps them.
 */
#include "game/program_services/pack_loader.h"

#include "base/files.h"
#include "base/json.h"
#include "base/log.h"
#include "base/time.h"
#include "engine/resources/packaged.h"
#include "engine/resources/places.h"
#include "game/program_services/pack_page.h"

#include <algorithm>
#include <cstdlib>

TB_FIELDS(PackInfo, TB_FIELD(id), TB_FIELD(file), TB_FIELD(size), TB_FIELD(size_br), TB_FIELD(required_for))
TB_FIELDS(PackManifest, TB_FIELD(version), TB_FIELD(packs))

namespace {

constexpr const char* MANIFEST = "packs/manifest.json";
constexpr double PACK_TIMEOUT_S = 600, MANIFEST_TIMEOUT_S = 15;
// Bounds the wait in keep_for_next_visit(): at 60 frames a second, 6000 are 100 seconds.
constexpr int MOST_SYNC_FRAMES = 6000;

// Files that only come with their pack: when one is there, the packaged data holds the pack already.
struct Probe {
    const char* id;
    const char* path;
};
// clang-format off
constexpr Probe PROBES[] = {
    {"world", "world/town.json"},
    {"crops", "assets/models/crops/TomatoPlant_01.glb"},
    {"crops", "assets/models/crops/WheatPlant_01.glb"},
    {"clothes", "assets/models/clothes/shirts/franela_plaid.glb"},
    {"clothes", "assets/models/clothes/shirts/franela-1.glb"},
    {"props", "assets/models/vehicles/sm_bundle/SM_Vehicles_11_V1.glb"},
    {"props", "assets/models/vehicles/luxury_pickup.glb"},
    {"player", "assets/models/player/human_male_1.glb"},
    {"player", "assets/models/player/men_farm.glb"},
    {"player", "assets/models/player/woman_farm.glb"},
    {"farm_buildings", "assets/models/farm/Buildings/Barn_01.glb"},
    {"farm_plants", "assets/models/farm/Plants/AppleTree_01.glb"},
    {"farm_props", "assets/models/farm/Props/Arch_01.glb"},
    {"farm_vehicles", "assets/models/farm/Vehicles/Tractor_01.glb"},
    {"farm_misc", "assets/models/farm/floor.glb"},
};
// clang-format on

// What the countryside shows soon after the town.
constexpr const char* WARM_EXTRA_PATHS[] = {
    "assets/On_build/decoration/fences/FenceBig_03.glb",
    "assets/models/props/mailbox_complete.glb",
    "assets/models/wildlife/Alpaca.gltf",
    "assets/models/wildlife/Bull.gltf",
    "assets/models/wildlife/Deer.gltf",
    "assets/models/wildlife/Donkey.gltf",
    "assets/models/wildlife/Fox.gltf",
    "assets/models/wildlife/Horse.gltf",
    "assets/models/wildlife/Horse_White.gltf",
    "assets/models/wildlife/Stag.gltf",
    "assets/models/wildlife/Wolf.gltf",
};
// The largest of what lies over the world from its first frame on.
constexpr const char* WARM_PICTURES[] = {
    "assets/ui/chrome/hud_hotbar_frame.png",       "assets/ui/chrome/hud_player_badge_frame.png",
    "assets/ui/chrome/hud_quest_bubble.png",       "assets/ui/chrome/hud_vitals_frame_part1.png",
    "assets/ui/chrome/hud_vitals_frame_part2.png", "assets/ui/icons/hud/npc_farmer_female.png",
};

// Indexed by the value of PackResult, so both must keep the same order: damaged is 5 and finds
// "ui.packs.damaged".
constexpr const char* RESULT_TEXTS[] = {
    "ui.packs.ok",      "ui.packs.no_such_pack", "ui.packs.not_found", "ui.packs.cannot_open", "ui.packs.cannot_create",
    "ui.packs.damaged", "ui.packs.not_mounted",
};

// Held while a task is in a stretch that others wait for; lets go also when the task ends in the middle.
struct Holding {
    bool& flag;
    explicit Holding(bool& f) : flag(f) { flag = true; }
    ~Holding() { flag = false; }
    Holding(const Holding&) = delete;
};

// The page shows that packs come, for as long as somebody waits for them.
struct Downloading {
    Downloading() { pack_page::set_downloading(true); }
    ~Downloading() { pack_page::set_downloading(false); }
    Downloading(const Downloading&) = delete;
};

std::string stored_path(const PackInfo& pack) { return user_path("packs/") + pack.file; }
std::string beside_program(const PackInfo& pack) { return program_folder() + "packs/" + pack.file; }

// When the manifest gives no size, any file that is there counts as whole. That is why downloads
// go to a ".part" name first.
bool stored_whole(const PackInfo& pack) {
    const int64_t there = file_size(stored_path(pack));
    return there >= 0 && (pack.size <= 0 || there == pack.size);
}

// At least 1, because progress() divides by it.
int64_t raw_size(const PackInfo& pack) { return std::max<int64_t>(pack.size, 1); }
// What a pack weighs in the progress figures: size 1000 with size_br 300 gives 300, without
// size_br 1000, and with neither 1.
int64_t wire_size(const PackInfo& pack) { return std::max<int64_t>(pack.size_br > 0 ? pack.size_br : pack.size, 1); }

bool is_web_address(std::string_view url) { return url.starts_with("http://") || url.starts_with("https://"); }

}  // namespace

Text pack_result_text(PackResult result) { return RESULT_TEXTS[static_cast<size_t>(result)]; }

PackLoader::PackLoader(HttpMaker* http) : Node("PackLoader"), _http(http ? http : &_network) {
    set_mode(NodeMode::always);
    make_folders(user_path("packs"));
    // The packaged manifest comes first: refresh_manifest() sends its version along and falls back
    // on it when the page's does not come.
    read_manifest();
    if (pack_page::base().empty()) _ready = true;
    else start(id("manifest"), refresh_manifest());
}

void PackLoader::read_manifest() {
    const auto text = packaged().read(MANIFEST);
    if (!text) {
        log_warning("[PackLoader] sin manifest — packs desactivados / no manifest — packs off");
        // The list stays empty, so ids_for() finds nothing and ensure_for() ends at once with ok.
        return;
    }
    Json json;
    if (parse_json(*text, json) && json.is_object()) take_manifest(json);
    else log_error("[PackLoader] manifest JSON inválido");
}

// Replaces the whole list, so a pointer from find() is dead after this.
void PackLoader::take_manifest(const Json& json) {
    _manifest = {};
    from_json(json, _manifest);
    // A pack "crops" without a file name becomes "crops.zip"; this comes before the test below, so
    // the names made here are tested too.
    for (PackInfo& pack : _manifest.packs)
        if (pack.file.empty()) pack.file = pack.id + ".zip";
    // The name is joined to a folder, written and mounted.
    std::erase_if(_manifest.packs, [](const PackInfo& pack) {
        // A pack left out here is unknown to find(), so asking for it by id ends in no_such_pack
        // unless it is mounted already.
        if (plain_file_name(pack.file)) return false;
        log_warning("[PackLoader] %s: no plain file name, left out", pack.id.c_str());
        return true;
    });
}

// The page may be newer than the program that its browser kept.
Task PackLoader::refresh_manifest() {
    // The time makes each address a new one, so that no cache answers with an old manifest.
    const std::string url = format_text("%s%s?v=%s&t=%d",
                                        {pack_page::base(), MANIFEST, _manifest.version, static_cast<int64_t>(unix_time())});
    const auto call = _http->start({.url = url, .timeout_s = MANIFEST_TIMEOUT_S});
    while (!call->done()) co_await next_frame();
    Json json;
    if (call->failure() != HttpFailure::none) {
        log_info("[PackLoader] manifest CDN no disponible — uso el embebido");
    } else if (parse_json(call->body(), json) && json["packs"].is_list()) {
        // Reached only when the answer holds a list of packs; a page of HTML sent in its place
        // does not wipe out the packaged manifest.
        take_manifest(json);
        log_info("[PackLoader] manifest CDN v%s", _manifest.version.c_str());
    }
    // Set however the request ended, since ensure() and ensure_for() would otherwise wait for
    // ever.
    _ready = true;
}

const PackInfo* PackLoader::find(std::string_view id) const {
    for (const PackInfo& pack : _manifest.packs)
        if (pack.id == id) return &pack;
    return nullptr;
}

// The ids come in the order of the manifest, which is thus also the order in which ensure() brings
// them.
std::vector<std::string> PackLoader::ids_for(std::string_view phase) const {
    std::vector<std::string> ids;
    for (const PackInfo& pack : _manifest.packs)
        if (std::find(pack.required_for.begin(), pack.required_for.end(), phase) != pack.required_for.end()) ids.push_back(pack.id);
    return ids;
}

// True for what is mounted and for what the packaged data holds from the start. One probe found is
// enough, even where a pack has several.
bool PackLoader::is_available(const std::string& id) const {
    if (is_loaded(id)) return true;
    for (const Probe& probe : PROBES)
        if (id == probe.id && packaged().exists(probe.path)) return true;
    return false;
}

// The page's folder goes before the environment, and "" means there is nowhere to fetch from. With
// version "7" and size 500 the end reads "packs/crops.zip?v=7&s=500", so a pack that changed gets
// another address and is not answered from a cache.
std::string PackLoader::url_of(const PackInfo& pack) const {
    std::string base = pack_page::base();
    if (!base.empty()) {
        base += "packs/";
    } else if (const char* set = std::getenv("TILLBROOK_PACKS_URL"); set && *set) {
        base = set;
        if (base.back() != '/') base += '/';
    } else {
        return {};
    }
    std::string query;
    if (!_manifest.version.empty()) query += "?v=" + _manifest.version;
    if (pack.size > 0) query += (query.empty() ? "?s=" : "&s=") + std::to_string(pack.size);
    return base + pack.file + query;
}

void PackLoader::progress(const PackInfo& pack, int64_t loaded) {
    const int64_t raw = raw_size(pack), wire = wire_size(pack);
    loaded = std::max<int64_t>(loaded, 0);
    // `loaded` counts unpacked bytes, the batch counts bytes on the line. With raw 1000 and wire
    // 300, 500 loaded become 150; if 300 were done before and the total is 900, listeners hear 450
    // of 900.
    if (wire < raw) loaded = std::min(loaded * wire / raw, wire);
    pack_progress.emit(pack.id, std::min(_batch.done + loaded, _batch.total), _batch.total);
}

Task PackLoader::ensure_for(std::string phase, PackResult* result) {
    while (!_ready) co_await next_frame();
    // The phase is looked up only after the wait above, because the refreshed manifest may name
    // other packs for it.
    co_await ensure(ids_for(phase), phase, result);
}

Task PackLoader::ensure(std::vector<std::string> ids, std::string phase, PackResult* result) {
    *result = PackResult::ok;
    // Nothing to bring: ok at once, without waiting for a running call or showing a download.
    if (ids.empty()) co_return;
    while (_busy || !_ready) co_await next_frame();
    // No co_await lies between the end of the wait and this line, so of several waiting tasks only
    // one gets through in a frame; the others find _busy set again.
    const Holding busy(_busy);
    const Downloading shown;

    _batch = {0, 0};
    // Only what has to be fetched counts. Of packs weighing 300, 200 and 100, with the second
    // already stored whole, the total is 400. bring() adds to `done` under the same conditions, so
    // the two meet at the end.
    for (const std::string& id : ids)
        if (const PackInfo* pack = find(id); pack && !is_available(id) && !stored_whole(*pack)) _batch.total += wire_size(*pack);
    // Never 0, so that a listener may divide by it.
    _batch.total = std::max<int64_t>(_batch.total, 1);
    if (!phase.empty()) phase_progress.emit(phase, 0, _batch.total);
    for (const std::string& id : ids) {
        if (id.empty()) continue;
        co_await bring(id, result);
        // Sent for a failed pack too, with false, before the loop stops. Packs mounted earlier in
        // the call stay mounted, and a repeated call passes over them.
        pack_finished.emit(id, *result == PackResult::ok);
        if (*result != PackResult::ok) break;
        if (!phase.empty()) phase_progress.emit(phase, _batch.done, _batch.total);
    }
}

// Takes one pack all the way: already mounted, part of the packaged data, stored from an earlier
// visit, or fetched now. `result` is written only on failure, so it must hold ok on entry.
Task PackLoader::bring(std::string id, PackResult* result) {
    if (is_loaded(id)) co_return;
    const PackInfo* known = find(id);
    if (!known) {
        log_warning("[PackLoader] pack desconocido: %s", id.c_str());
        *result = PackResult::no_such_pack;
        co_return;
    }
    if (is_available(id)) {
        // Noted as mounted, so that later questions need no probing.
        _mounted.insert(id);
        co_return;
    }
    const PackInfo pack = *known;
    if (!stored_whole(pack)) {
        if (!pack_page::base().empty())
            log_info("[PackLoader] %s cache miss — disco=%lld esperado=%lld wire=%lld", id.c_str(),
                     static_cast<long long>(file_size(stored_path(pack))), static_cast<long long>(pack.size),
                     static_cast<long long>(wire_size(pack)));
        co_await download(pack, result);
        if (*result != PackResult::ok) co_return;
        // Added only now that the pack is complete: progress() puts the bytes of the current pack
        // on top of `done`, and adding sooner would count them twice.
        _batch.done += wire_size(pack);
        co_await keep_for_next_visit();
    }
    std::string path = stored_path(pack);
    // Serves the case where download() found no address but a file beside the program, and
    // returned without fetching.
    if (!file_exists(path)) path = beside_program(pack);
    if (!file_exists(path)) {
        log_warning("[PackLoader] falta archivo: %s", pack.file.c_str());
        *result = PackResult::not_found;
        co_return;
    }
    co_await mount(pack, path, result);
}

Task PackLoader::download(PackInfo pack, PackResult* result) {
    const std::string url = url_of(pack);
    if (!is_web_address(url)) {
        // Without an address, what lies here is used as it is.
        if (file_exists(stored_path(pack)) || file_exists(beside_program(pack))) co_return;
        log_warning("[PackLoader] sin URL ni archivo local para %s", pack.id.c_str());
        *result = PackResult::not_found;
        co_return;
    }
    progress(pack, 0);
    if (pack_page::can_download()) {
        // A failure here is not final. The result goes back to ok before the second attempt
        // because download_by_request() writes only failures and reads an untouched ok as its own
        // success.
        co_await download_by_page(pack, url, result);
        if (*result == PackResult::ok) co_return;
        *result = PackResult::ok;  // the ordinary way may still work
    }
    co_await download_by_request(pack, url, result);
}

// Fetches into a ".part" file and renames it at the end, so a download broken off halfway never
// carries the name that stored_whole() looks at.
Task PackLoader::download_by_page(PackInfo pack, std::string url, PackResult* result) {
    const std::string part = stored_path(pack) + ".part";
    remove_file(part);
    pack_page::start_download(url, part);
    pack_page::Download state;
    for (;;) {
        // Asked before the test for the end, so the last figures are shown as well.
        state = pack_page::download();
        progress(pack, std::min(state.loaded, raw_size(pack)));
        if (state.done) break;
        co_await next_frame();
    }
    // Gives the file two more frames to appear when the page already calls the download done.
    if (state.ok && !file_exists(part)) co_await next_frame(2);
    if (state.ok && file_exists(part) && rename_file(part, stored_path(pack))) {
        progress(pack, raw_size(pack));
        co_return;
    }
    log_warning("[PackLoader] fetch web %s: %s", pack.id.c_str(), state.ok ? "sin archivo" : state.error.c_str());
    remove_file(part);
    *result = PackResult::cannot_open;
}

// The way without the page's help: the request writes straight to the ".part" file, and the pack
// gets its real name only after the tests below.
Task PackLoader::download_by_request(PackInfo pack, std::string url, PackResult* result) {
    const std::string path = stored_path(pack), part = path + ".part";
    remove_file(part);
    const auto call = _http->start({.url = url, .timeout_s = PACK_TIMEOUT_S, .to_file = part});
    while (!call->done()) {
        // Without a size in the manifest, the length that the server announced is the limit, and
        // at least 1.
        progress(pack, std::min(call->received(), pack.size > 0 ? pack.size : std::max<int64_t>(call->announced(), 1)));
        co_await next_frame();
    }
    // The order matters: the size is read only once the file is known to be there, and the rename
    // comes last. A pack of 500 bytes that arrives with 480 ends as damaged; with size 0 that test
    // is skipped.
    if (call->failure() != HttpFailure::none) {
        log_warning("[PackLoader] download %s HTTP %d result=%s", pack.id.c_str(), call->status(), call->error().c_str());
        *result = PackResult::cannot_open;
    } else if (!file_exists(part)) {
        *result = PackResult::not_found;
    } else if (const int64_t got = file_size(part); pack.size > 0 && got != pack.size) {
        log_warning("[PackLoader] tamaño mismatch %s got=%lld want=%lld", pack.id.c_str(), static_cast<long long>(got),
                    static_cast<long long>(pack.size));
        *result = PackResult::damaged;
    } else if (!rename_file(part, path)) {
        *result = PackResult::cannot_create;
    }
    // On any failure the part goes away, so nothing half done is left for the next attempt.
    if (*result == PackResult::ok) progress(pack, raw_size(pack));
    else remove_file(part);
}

Task PackLoader::keep_for_next_visit() {
    pack_page::start_sync();
    // Waits a limited time and reports no failure: a pack that could not be kept can still be
    // mounted in this run. Without a page, synced() is true and no frame passes.
    for (int i = 0; i < MOST_SYNC_FRAMES && !pack_page::synced(); ++i) co_await next_frame();
}

Task PackLoader::mount(PackInfo pack, std::string path, PackResult* result) {
    pack_mounting.emit(pack.id);
    // Mounting holds the picture up, so let the loading screen say so first.
    co_await frame_drawn();
    // One more frame and a second picture, so that a screen which changes only in its own next
    // frame is seen too.
    co_await next_frame();
    co_await frame_drawn();
    // mount() answers with the fault as text; empty means it worked.
    const std::string fault = packaged().mount(path);
    if (fault.empty()) {
        _mounted.insert(pack.id);
        co_return;
    }
    log_error("[PackLoader] %s: %s", path.c_str(), fault.c_str());
    // Without this, stored_whole() would accept the same bad file at each new attempt. A file
    // beside the program is left alone.
    if (path == stored_path(pack)) remove_file(path);  // to be fetched anew
    *result = PackResult::not_mounted;
}

Task PackLoader::warm_scene(std::string places) {
    while (_warming) co_await next_frame();
    if (warm_done) {
        warm_progress.emit(1, 1);
        co_return;
    }
    // A second call waits above until this flag falls, then finds warm_done and only reports 1 of
    // 1.
    const Holding warming(_warming);
    std::vector<std::string> paths = models_of(read_places(places));
    paths.insert(paths.end(), std::begin(WARM_EXTRA_PATHS), std::end(WARM_EXTRA_PATHS));
    // The handles in _kept hold on to the models after the task has ended; the pictures below are
    // only asked for, neither kept nor counted.
    _kept.clear();
    for (const std::string& path : paths)
        if (packaged().exists(path)) _kept.push_back(load_later<Model>(path, -1));
    for (const char* path : WARM_PICTURES)
        if (packaged().exists(path)) load_later<Image>(path, -1);
    const int total = static_cast<int>(_kept.size());
    // Counts afresh each frame, since models may become ready in any order. With no model at all
    // the loop is skipped, and warm_progress is not emitted.
    for (int done = 0; done < total;) {
        co_await next_frame();
        // Gives finished loading work its turn within the budget, so the loading screen keeps
        // moving.
        collect_jobs(warm_budget_ms);
        done = static_cast<int>(std::count_if(_kept.begin(), _kept.end(), [](const auto& model) { return model.ready(); }));
        warm_progress.emit(done, total);
    }
    warm_done = true;
    log_info("[PackLoader] warm %s: %d deps en memoria", places.c_str(), total);
}

// At least 1, because 0 stands for not entering and would silence enter_mark().
void PackLoader::begin_entering() { _enter_at_ms = std::max<int64_t>(time_ms(), 1); }

void PackLoader::enter_mark(const char* phase) const {
    if (_enter_at_ms) log_info("[enter] %s: %d ms", phase, static_cast<int>(time_ms() - _enter_at_ms));
}
