/*
 * Brings the content packs for the lobby and the world, and leads the player into the world's
 * scene. Two tasks share the pack loader: prefetch starts with the node and works behind the
 * lobby, while go_in starts when the flow begins an entry and stops when it is cancelled. Progress
 * goes to the overlay while that is shown, and otherwise as a short text through download_told.
 */
#include "game/lobby/world_entry.h"

#include "base/files.h"
#include "base/log.h"
#include "base/memory.h"
#include "base/platform.h"
#include "engine/resources/packaged.h"
#include "engine/scene/scene_tree.h"
#include "game/lobby/game_scenes.h"
#include "game/lobby/lobby_flow.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/loading_overlay.h"

#include <algorithm>

namespace {

constexpr const char *TOWN = "world/town.json", *GROUND = "terrain_data";
constexpr float LOBBY_WARM_MS = 8;

Text pack_label(const std::string& pack) {
    constexpr std::string_view KNOWN[] = {"world",          "pictures",    "clothes",    "crops",         "props",    "player",
                                          "farm_buildings", "farm_plants", "farm_props", "farm_vehicles", "farm_misc"};
    // A pack from the list gets a translated name, such as ui.lobby.pack.crops; another one is
    // shown under its raw id, so a new pack needs an entry here and a text.
    return std::find(std::begin(KNOWN), std::end(KNOWN), pack) != std::end(KNOWN) ? Text("ui.lobby.pack." + pack) : Text::plain(pack);
}

}  // namespace

void note_failed_entry(const Text& why) {
    const auto said = [](bool there) { return there ? "true" : "false"; };
    const std::string line = why.str() + " | OS=" + PLATFORM.name + " terrain=" + said(!packaged().list(GROUND).empty()) +
        " world=" + said(packaged().exists(TOWN));
    log_error("[login] %s", line.c_str());
    // A file that cannot be written costs a warning and no more; the same line is already in the
    // log.
    if (const FileResult kept = write_file(user_path("world_load_fail.log"), line + "\n"); !kept)
        log_warning("[login] %s", kept.error.c_str());
}

WorldEntry::WorldEntry(LobbyFlow& flow, LoadingOverlay& overlay) : Node("WorldEntry"), _flow(flow), _overlay(overlay) {}

void WorldEntry::ready() {
    _flow.entry_begun.connect(this, [this] { start(id("go_in"), go_in()); });
    _flow.entry_cancelled.connect(this, &WorldEntry::cancel);
    auto* packs = tree()->service<PackLoader>();
    // Without a loader there is nothing to fetch or report, but the entry connected above still
    // works.
    if (!packs) return;
    packs->pack_progress.connect(this,
                                 [this](const std::string& pack, int64_t loaded, int64_t total) { show_progress(pack, loaded, total); });
    packs->pack_mounting.connect(this, [this](const std::string& pack) {
        if (!_overlay.shown()) return;
        _overlay.set_message({"ui.lobby.loading.installing", {pack_label(pack)}});
        _overlay.pause_download_speed();
    });
    every(0.35f, [this] {
        // Goes 0, 1, 2, 3 and back, the number of dots behind the percentage.
        _dots = (_dots + 1) % 4;
        show_download();
    });
    start(id("prefetch"), prefetch());
}

void WorldEntry::show_progress(const std::string& pack, int64_t loaded, int64_t total) {
    if (_overlay.shown()) {
        _overlay.set_message({"ui.lobby.loading.download", {pack_label(pack)}});
        if (total > 0) _overlay.set_download_progress(loaded, total);
    } else {
        // 50 of 200 gives 25. An unknown total of 0 is divided as 1, and the clamp keeps the
        // result at 100 or below.
        _percent = static_cast<int>(std::clamp<int64_t>(loaded * 100 / std::max<int64_t>(1, total), 0, 100));
    }
    show_download();
}

void WorldEntry::show_download() {
    // An empty text clears the line in the lobby, also while the overlay tells the same progress.
    if (_percent < 0 || _overlay.shown()) return download_told({});
    download_told({"", "%s%s", {Text("ui.lobby.bg_download", {_percent}), std::string(static_cast<size_t>(_dots), '.')}});
}

Task WorldEntry::prefetch() {
    auto* packs = tree()->service<PackLoader>();
    PackResult result = PackResult::ok;
    const std::vector<std::string> lobby = packs->ids_for("lobby");
    if (!std::all_of(lobby.begin(), lobby.end(), [packs](const auto& pack) { return packs->is_loaded(pack); })) {
        co_await ensure_packs("lobby", "ui.lobby.loading.lobby_content", &result);
        // On success ensure_packs leaves the overlay up, so it is taken down here to show the
        // lobby again.
        _overlay.set_shown(false);
    }
    co_await packs->ensure_for("play", &result);
    // Back to "nothing is downloaded" before the text is told, whether the packs came or not.
    _percent = -1;
    show_download();
    if (result != PackResult::ok) {
        log_warning("[login] prefetch play: %s", pack_result_text(result).str().c_str());
        co_return;
    }
    packs->warm_budget_ms = LOBBY_WARM_MS;
    co_await packs->warm_scene(TOWN);
}

// Phase and message come by value because the task outlives the call that started it. The result
// is written through a pointer, so it must live until the task ends; the callers keep it in their
// own waiting task.
Task WorldEntry::ensure_packs(std::string phase, Text message, PackResult* result) {
    *result = PackResult::ok;
    auto* packs = tree()->service<PackLoader>();
    if (!packs) co_return;
    _overlay.show_loading(std::move(message));
    co_await packs->ensure_for(phase, result);
    if (*result == PackResult::ok) co_return;
    _overlay.set_shown(false);
    toast(this, ToastKind::error, {"ui.lobby.loading.download_fail", {pack_result_text(*result)}});
}

// The world's scene builds itself under a loading screen of its own, which goes on where this one ends.
Task WorldEntry::go_in() {
    auto* packs = tree()->service<PackLoader>();
    auto* scenes = tree()->service<GameScenes>();
    const auto mark = [packs](const char* phase) {
        if (packs) packs->enter_mark(phase);
    };
    if (packs) packs->begin_entering();
    mark("boton");
    _overlay.show_loading("ui.lobby.loading.preparing");
    // A parked world needs no packs, so the way in skips the download.
    if (!scenes->has_parked_world()) {
        fetch_memory(32);
        PackResult result;
        co_await ensure_packs("play", {"ui.lobby.loading.game_content"}, &result);
        // The overlay is already hidden and the player told by ensure_packs; what is left is to
        // let the flow know.
        if (result != PackResult::ok) {
            _flow.entry_failed();
            co_return;
        }
    }
    mark("packs");
    _overlay.set_message("ui.lobby.loading.entering");
    co_await next_frame(2);  // the player has seen it
    mark("cambio de escena");
    scenes->enter_world();
}

void WorldEntry::cancel() {
    // Stopped first, so that it cannot go on to enter_world or show the overlay again. The
    // prefetch keeps running.
    stop(id("go_in"));
    _overlay.set_shown(false);
}
