/*
 * Reports the client, its frame rate, its screens and the player's first steps to the server,
 * compares versions and warns of worn buildings. on_welcome() does what is due once the line
 * stands, and poll() gathers frame times between reports. Flags keep the one-time steps from
 * repeating until reset() clears them.
 */
#include "session/telemetry.h"

#include "base/platform.h"
#include "base/time.h"
#include "rules/building_catalog.h"
#include "rules/lobby_content.h"
#include "rules/plot_grid.h"
#include "session/achievements.h"
#include "session/connection.h"
#include "session/game_net.h"
#include "session/line.h"
#include "session/notices.h"

#include <algorithm>

namespace {

constexpr double CLIENT_PERF_INTERVAL = 30;
constexpr int UPKEEP_CRITICAL = 25;  // durability from which a building is worth a warning
constexpr size_t LONGEST_DETAIL = 160;

// Brings both sides to one form, so that " v1.2 " and "1.2" compare as equal. Only one leading v
// is removed.
std::string plain_version(std::string_view version) {
    version = trimmed(version);
    if (version.starts_with('v')) version.remove_prefix(1);
    return std::string(trimmed(version));
}

}  // namespace

void Telemetry::start() {
    client.platform = PLATFORM.id;
    client.os = PLATFORM.name;
    client.kind = client.platform == "web" ? "web" : "desktop";
    client.client_ver = plain_version(LobbyContent::game_version());
    _net.line.on(Say::bug_report_ok, [this](const Patch<Nothing>&) {
        _net.notices.success("ui.toast.bug_sent");
        bug_report_arrived.emit();
    });
}

void Telemetry::check_version(const AnswerPatch& news) {
    // Only the first answer that names a version counts; later ones change nothing until reset().
    if (_version_checked || trimmed(news.value.game_version).empty()) return;
    _version_checked = true;
    server_game_version = plain_version(news.value.game_version);
    update_blocked = false;
    if (server_game_version.empty() || server_game_version == client.client_ver) return;
    // Set before the signal, so listeners find update_blocked already right. With equal versions
    // it stays false and no signal fires.
    update_blocked = news.value.force_update;
    version_mismatch(server_game_version, update_blocked);
}

void Telemetry::on_welcome() {
    if (!_net.is_online()) return;
    maybe_upkeep_alert();
    // A second welcome without a reset() between them does not send the client's data again.
    if (!std::exchange(_client_info_sent, true)) _net.line.send(Ask::client_info, client);
    scene_changed();
    if (_ftue_t0_ms == 0) {
        // At least 1, because 0 stands for a clock that has not started.
        _ftue_t0_ms = std::max<int64_t>(1, time_ms());
        report_ftue("auth_ok");
    }
    if (_net.scene() == Scene::world && !_ftue_world_ready) report_ftue("world_ready");
}

void Telemetry::poll(double delta_s) {
    if (!_net.is_online()) return;
    if (delta_s > 0) {
        // The mean of the frames' own rates, not frames per time: frames of 0.02 s and 0.01 s give
        // (50 + 100) / 2 = 75.
        _fps_sum += 1 / delta_s;
        ++_fps_samples;
    }
    // After reset() this is 0, so the first poll online reports at once, and then every 30 s.
    _perf_left -= delta_s;
    if (_perf_left > 0) return;
    _perf_left = CLIENT_PERF_INTERVAL;
    if (_fps_samples > 0) _net.line.send(Ask::client_perf, {static_cast<float>(_fps_sum / _fps_samples), client.platform});
    _fps_sum = _fps_samples = 0;
}

void Telemetry::report_screen(const std::string& screen) {
    // Remembered only when online, so a screen that opened without a line can still be reported
    // later.
    if (screen.empty() || screen == _last_screen || !_net.is_online()) return;
    _last_screen = screen;
    _net.line.send(Ask::client_screen, {screen});
}

void Telemetry::report_ui(const std::string& kind, const std::string& ui_name, const std::string& detail) {
    if (kind.empty() || ui_name.empty() || !_net.is_online()) return;
    // Long details are cut, and an empty one is sent as absent rather than as an empty string.
    const std::string start(text_start(detail, LONGEST_DETAIL));
    _net.line.send(Ask::client_ui, {kind, ui_name, start.empty() ? std::nullopt : std::optional(start)});
}

void Telemetry::report_ftue(const std::string& stage) {
    if (stage.empty() || !_net.is_online()) return;
    // Milliseconds since the first welcome, left out while that clock has not started. They never
    // go below 0, even if the system's clock was set back.
    _net.line.send(Ask::client_ftue, {stage, _ftue_t0_ms ? std::optional(std::max<int64_t>(0, time_ms() - _ftue_t0_ms)) : std::nullopt});
    if (stage == "loading_start") _ftue_loading = true;
    // Reaching the world ends the loading and lets the achievements and notices that waited for it
    // go ahead.
    if (stage != "world_ready") return;
    _ftue_world_ready = true;
    _ftue_loading = false;
    if (_net.connection.user_id > 0) _net.achievements.catch_up();
    _net.notices.arrived();
}

bool Telemetry::bug_report(const std::string& text) { return _net.line.send(Ask::bug_report, {std::string(trimmed(text))}); }

bool Telemetry::submit_review(int stars, const std::string& comment) {
    // Stars outside the range are pulled in: 0 becomes 1 and 9 becomes 5.
    return _net.is_online() && _net.line.send(Ask::review_submit, {std::clamp(stars, 1, 5), std::string(trimmed(comment))});
}

void Telemetry::scene_changed() {
    // The order matters: while spectating, the lobby is reported even if the scene is the world.
    if (_net.scene() == Scene::login) report_screen("login");
    else if (_net.connection.lobby_spectate_mode) report_screen("lobby");
    else if (_net.scene() == Scene::world) report_screen("world");
}

void Telemetry::maybe_upkeep_alert() {
    if (_upkeep_alert_shown || _net.scene() != Scene::world || !_net.is_online()) return;
    const Text alert = upkeep_alert_text();
    if (alert.empty()) return;
    // Set only once there was something to tell, so a welcome with everything in repair leaves the
    // warning for a later one.
    _upkeep_alert_shown = true;
    _net.notices.warn(alert);
}

Text Telemetry::upkeep_alert_text() const {
    const int slot_id = _net.my_slot();
    // A negative slot means that the player has no plot, and so nothing to warn about.
    if (slot_id < 0) return {};
    int broken = 0, buildings = 0, tiles = 0;
    // Broken things share one count, worn ones go to the counter passed in: durability 0 is
    // broken, 1 to 25 is critical, 26 is not counted.
    const auto count = [&](int durability, int& critical) {
        if (durability <= 0) ++broken;
        else if (durability <= UPKEEP_CRITICAL) ++critical;
    };
    for (const Building& building : _net.property(slot_id).buildings)
        if (BuildingCatalog::role_needs_upkeep(BuildingCatalog::def(building.building_id).role)) count(building.durability, buildings);
    for (const Tile& tile : _net.property(slot_id).tiles)
        if (tile.tile_id == PBC::TILE_FLOOR || tile.tile_id == PBC::TILE_WALL) count(tile.durability, tiles);
    // A single broken piece outranks all worn ones, and the urgent text names no numbers.
    if (broken) return "ui.toast.upkeep_urgent";
    if (!buildings && !tiles) return {};
    const Text of_buildings("ui.toast.upkeep_buildings", {buildings}), of_tiles("ui.toast.upkeep_tiles", {tiles});
    // Only the kinds that were found are named, so no part of the text speaks of zero tiles or
    // buildings.
    const Text parts = !tiles ? of_buildings : !buildings ? of_tiles : Text::pattern("%s, %s", {of_buildings, of_tiles});
    return {"ui.toast.upkeep_needed", {parts}};
}

void Telemetry::reset() {
    update_blocked = _version_checked = _client_info_sent = _upkeep_alert_shown = _ftue_loading = _ftue_world_ready = false;
    server_game_version.clear();
    _ftue_t0_ms = 0;
    _perf_left = _fps_sum = 0;
    _fps_samples = 0;
    _last_screen.clear();
}
