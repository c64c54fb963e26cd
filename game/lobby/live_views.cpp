/*
 * Builds one framed window per camera shot and draws them in turn from the backdrop's town. The
 * constructor makes only the frames and captions; the views follow in open_windows(), on the first
 * frame on which the town is both raised and shown. From then on frame() draws a single window per
 * turn, while tell_count() refreshes the captions on a timer of its own.
 */
#include "game/lobby/live_views.h"

#include "base/fitted.h"
#include "engine/gui/gui.h"
#include "engine/render/view3d.h"
#include "engine/scene/scene_tree.h"
#include "game/lobby/town_backdrop.h"
#include "game/program_services/pack_loader.h"
#include "game/ui_kit/display_settings.h"
#include "rules/map.h"
#include "session/connection.h"
#include "session/game_net.h"
#include "session/players.h"

namespace {

constexpr const char* SHOTS = "resources/lobby/lobby_camera_shots.json";
// The time between two draws of any window, so each waits for all the others: with four windows
// every one is drawn about 11 times a second, or every 0.4 s in software.
constexpr float EVERY_S = 1 / 45.0f, EVERY_S_SOFTWARE = 0.1f;  // one of the windows

struct ShotList {
    std::vector<LobbyShot> shots;
};

Text title_of(const LobbyShot& shot) {
    // A key goes through translation, a bare label is shown as written, and a shot with neither
    // takes the general title.
    return !shot.label_key.empty() ? Text(shot.label_key) : shot.label.empty() ? Text("ui.lobby.live_views") : Text::plain(shot.label);
}

int players_in_town(const Players& players) {
    int count = 0;
    // Distance is measured on the ground from the origin, height left out; a player right on the
    // radius counts.
    for (const auto& [user, player] : players.remote_players) count += std::hypot(player.x, player.z) <= MC::TOWN_RADIUS;
    return count;
}

}  // namespace

TB_FIELDS(LobbyShot, TB_FIELD(label_key), TB_FIELD(label), TB_FIELD(pos), TB_FIELD(at), TB_FIELD(fov))
TB_FIELDS(ShotList, TB_FIELD(shots))

std::vector<LobbyShot> lobby_shots() {
    ShotList list;
    from_json(*fitted_table(SHOTS), list);
    // A list without shots gets one with the default values, so frame() has a window to draw and a
    // size to divide by.
    if (list.shots.empty()) list.shots.emplace_back();
    return list.shots;
}

LiveViews::LiveViews(TownBackdrop& town, GameNet& net) : ColumnBox(UIT::px(8), "LiveViews"), _town(town), _net(net) {
    set_min_width(UIT::px(LiveViews::PICTURE.x + 8));
    add_label(*this, "ui.lobby.live_views", 15, UIT::C_LOBBY_TAN)->set_face(FontFace::bold);
    for (LobbyShot& shot : lobby_shots()) add_window(std::move(shot));
    run_frames();
}

void LiveViews::add_window(LobbyShot shot) {
    StyleBox box = UIT::lobby_server_selected();
    box.border_width = 1;
    box.margin = UIT::px(4);
    auto* frame = add<Panel>(box);
    auto* area = frame->add<Control>();
    area->set_min_size({UIT::px(PICTURE.x), UIT::px(PICTURE.y)});
    area->set_clipping(true);
    area->add<ColorRect>(Color{0.05f, 0.08f, 0.06f})->fill_parent();
    auto* waits = add_label(*area, "ui.lobby.loading_town", 14, UIT::white(0.55f));
    waits->pin({0.5f, 0.5f});
    auto* picture = area->add<Picture>();
    picture->fill_parent();
    auto* shade = area->add<ColorRect>(Color());
    shade->set_gradient(UIT::black(0), UIT::black(0.7f));
    shade->set_anchors({0, 0.7f, 1, 1});
    Label* caption = add_label(*area, title_of(shot), 14, UIT::white(0.92f));
    caption->pin({0, 1}, {UIT::px(8), -UIT::px(4)});
    // The view stays null until open_windows().
    _windows.push_back({std::move(shot), caption, waits, picture});
}

void LiveViews::open_windows() {
    _open = true;
    const float scale = gui() ? gui()->scale() : 1;
    for (size_t i = 0; i < _windows.size(); ++i) {
        Window& window = _windows[i];
        // Each window has an eye of its own in the town, by the same index as its shot.
        Camera3D* eye = _town.eye(i);
        eye->angle = radians(window.shot.fov);
        eye->set_position(window.shot.pos);
        eye->look_at(window.shot.at);
        const IVec2 pixels(Vec2(UIT::px(PICTURE.x), UIT::px(PICTURE.y)) * scale);
        window.view = add<View3D>(pixels.x, pixels.y, eye);
        // The view does not draw by itself; frame() asks for each picture with draw_once().
        window.view->set_when(View3D::When::never);
        window.picture->set_texture(window.view->texture(), Vec2(pixels));
    }
}

void LiveViews::frame(float delta_s) {
    if (!shown_on_screen()) return;
    _count_wait_s -= delta_s;
    // Ahead of the check on the town, so captions stay current while it is still being raised.
    if (_count_wait_s <= 0) tell_count();
    _wait_s -= delta_s;
    if (_wait_s > 0 || !_town.raised() || !_town.shown()) return;
    if (!_open) open_windows();
    const auto* settings = tree()->service<DisplaySettings>();
    // Set afresh rather than added to, so after a slow frame no missed draws are made up for.
    _wait_s = settings && settings->draws_in_software() ? EVERY_S_SOFTWARE : EVERY_S;
    _windows[_next].view->draw_once();
    // The first picture takes the place of the waiting text.
    _windows[_next].waits->set_shown(false);
    _next = (_next + 1) % _windows.size();
}

void LiveViews::tell_count() {
    _count_wait_s = 0.5f;
    // Other players are counted only while the session looks on from the lobby; otherwise the
    // caption says there is no signal.
    const bool sees = _net.is_online() && _net.connection.lobby_spectate_mode;
    const Text now = sees ? Text("ui.lobby.live.in_town", {players_in_town(_net.players)}) : Text("ui.lobby.live.no_signal");
    const auto* packs = tree()->service<PackLoader>();
    // Without a pack loader the world counts as present.
    const bool here = !packs || packs->is_available("world");
    for (const Window& window : _windows) {
        window.caption->set_text(Text::pattern("%s · %s", {title_of(window.shot), now}));
        window.waits->set_text(here ? "ui.lobby.loading_town" : "ui.lobby.cctv_waiting");
    }
}
