#include "game/map/mini_map.h"

#include "engine/gui/gui.h"
#include "engine/render/environment.h"
#include "engine/render/view3d.h"
#include "engine/scene/scene_tree.h"
#include "engine/terrain/terrain_view.h"
#include "game/map/valley.h"
#include "game/map/world_map_view.h"
#include "game/player/local_player.h"
#include "game/program_services/touch_input.h"
#include "game/ui_kit/display_settings.h"
#include "game/ui_kit/game_ui_state.h"
#include "game/ui_kit/widgets.h"

#include <algorithm>

// The eye stands low: what is small is not drawn from afar.
constexpr float MARKER = 19, HEIGHT_M = 92, EYE_M = 60, EVERY_S = 1 / 15.0f, EVERY_S_SOFTWARE = 0.12f;
// In software, while the player stands still; but where he has just come to, pictures and things are yet to arrive.
constexpr float STILL_S = 1, SETTLES_S = 2;
constexpr Vec2 PICTURE{202, 110}, BETWEEN_STICKS{156, 94};
constexpr float ABOVE_VERSION = 28;
constexpr float SHARPER = 1.6f;  // what covers few pixels is not drawn at all: beds and vehicles shall be

MiniMap::MiniMap() : GuiLayer(5, "MiniMap"), _daylight(std::make_unique<Environment>()) {
    _daylight->sky = SkyKind::color;
    _daylight->background = {0.42f, 0.55f, 0.38f};
    _daylight->ambient_color = {0.95f, 0.96f, 0.9f};
    _daylight->ambient_energy = 0.9f;
    _daylight->ambient_sky_share = 0;
    _daylight->fog = false;
    _daylight->contrast = 1.08f;
    _daylight->saturation = 1.05f;
    run_frames(true, 50);  // after the ground, which knows by then what it lacks
}
MiniMap::~MiniMap() = default;

void MiniMap::ready() {
    _camera = tree()->scene()->add<Camera3D>("MapCamera");
    _camera->height_m = HEIGHT_M;
    _camera->near_m = 0.5f;
    _camera->far_m = 600;
    _camera->layers = ~UIT::VIS_LAYER_WORLD_PROMPT;
    _camera->environment = _daylight.get();
    _view = add<View3D>(2, 2, _camera, "View");
    _view->set_when(View3D::When::never);
    build();
    if (auto* settings = tree()->service<DisplaySettings>()) settings->resolution_changed.connect(this, [this](IVec2) { build(); });
    if (auto* touch = tree()->service<TouchInput>())
        for (Signal<>* moved : {&touch->hands_changed, &touch->room_changed}) moved->connect(this, [this] { arrange(); });
    if (auto* map = tree()->scene()->child<WorldMapView>("WorldMapView")) {
        const auto follow = [this, map] {
            _map_open = map->is_open();
            show_or_hide();
        };
        map->opened.connect(this, follow);
        map->closed.connect(this, follow);
    }
}

void MiniMap::build() {
    if (Control* old = child<Control>("Frame")) old->free();
    StyleBox box = UIT::hud_farm_panel(18);
    box.border = {0.78f, 0.56f, 0.28f, 0.9f};
    box.border_width = 3;
    box.margin = {UIT::hud_px(8), UIT::hud_px(5), UIT::hud_px(8), UIT::hud_px(8)};
    auto* frame = add<Panel>(box, "Frame");
    frame->set_pointer_mode(PointerMode::ignore);
    frame->join(id("mini_map"));
    auto* rows = frame->add<ColumnBox>(UIT::hud_px(3));
    _title = UIT::apply_hud_label(rows->add<Label>("ui.map.minimap"), true, 11);
    _title->join(id("names_keys"));
    _box = rows->add<Control>("Picture");
    _box->set_clipping(true);
    _picture = _box->add<Picture>();
    _picture->fill_parent();
    _name = valley::add_name(*_box, {}, static_cast<float>(UIT::hud_pxi(11)));
    auto* marker = _box->add<MapMarker>(UIT::hud_px(MARKER));
    marker->pin({0.5f, 0.5f});
    arrange();
}

void MiniMap::set_size(Vec2 size) {
    if (_box->min_size() == size) return;
    _box->set_min_size(size);
    const float pixels = tree()->service<Gui>() ? tree()->service<Gui>()->scale() : 1;
    const IVec2 drawn(size * pixels * SHARPER);
    _view->set_size(drawn.x, drawn.y);
    _picture->set_texture(_view->texture(), Vec2(drawn));
    hide_picture();
    _wait_s = 0;
    _old_s = STILL_S;
}

// In the lower corner. On an upright phone the sticks stand there and the map between them, over the ground before one's feet:
// higher up it would hide who comes, and what is written over doors.
void MiniMap::arrange() {
    Control* frame = child<Control>("Frame");
    auto* touch = tree()->service<TouchInput>();
    const bool between = touch && touch->ui_active && touch->room().hud_end > 0;
    _title->set_shown(!between);
    set_size((between ? BETWEEN_STICKS : PICTURE) * UIT::hud_px(1));
    if (!touch) return frame->pin({0, 1}, {UIT::hud_px(10), -UIT::hud_px(10)});
    TouchInput::Room room = touch->room();
    const float edge = UIT::hud_px(10), side = touch->left_handed ? 1.0f : 0.0f, inward = side > 0 ? -edge : edge;
    if (between) frame->pin({0.5f, 1}, {0, -UIT::hud_px(ABOVE_VERSION)});
    else frame->pin({side, 1}, {inward, -edge});
    room.map_edge = between ? 0 : edge + frame->min_size().x;
    touch->leave_room(room);
}

// Until what was drawn of a new place is there, to the last path: a map without its ground would only flash.
void MiniMap::hide_picture() {
    _picture->set_shown(false);
    _frames_drawn = -1;
}

bool MiniMap::picture_is_whole() {
    if (_frames_drawn < 0 || _view->when() != View3D::When::never || ++_frames_drawn < 2) return false;  // or the ground knows nothing yet
    const TerrainView* ground = tree()->scene()->find<TerrainView>();
    return !ground || ground->settled();
}

// While one builds, the panel lies there; on an upright phone the chat does.
void MiniMap::show_or_hide() {
    if (!tree()) return;
    const auto* frame = child<Control>("Frame");
    const auto covers = [&](const Node* node) {
        const auto* panel = dynamic_cast<const Control*>(node);
        return panel && panel->shown_on_screen() && !panel->screen_rect().intersection(frame->screen_rect()).empty();
    };
    const auto& panels = tree()->group(id("covers_world"));
    set_shown(!_map_open && !GameUIState::keys_held(*tree()) && !(frame && std::any_of(panels.begin(), panels.end(), covers)));
}

void MiniMap::frame(float delta_s) {
    show_or_hide();
    _wait_s -= delta_s;
    _old_s += delta_s;
    const bool loading = tree()->scene()->child("WorldLoading");  // nobody sees it yet
    if (loading || !shown() || !LocalPlayer::of(this)) return;
    if (!_picture->shown() && picture_is_whole()) {
        _picture->set_shown(true);
        _wait_s = _still_s = 0;
    }
    if (_wait_s > 0) return;
    const auto* settings = tree()->service<DisplaySettings>();
    const bool software = settings && settings->draws_in_software();
    _wait_s = software ? EVERY_S_SOFTWARE : EVERY_S;
    const valley::Seen now = valley::player_now(this);
    const bool still = glm::distance(now.at, _drawn_from.at) < 0.2f && glm::dot(now.way, _drawn_from.way) > 0.9999f;
    _still_s = still ? _still_s + _wait_s : 0;
    if (software && _still_s > SETTLES_S && _old_s < STILL_S) return;
    _old_s = 0;
    if (glm::distance(now.at, _drawn_from.at) > HEIGHT_M) hide_picture();
    _drawn_from = now;
    look(now);
}

void MiniMap::look(const valley::Seen& player) {
    const LocalPlayer* body = LocalPlayer::of(this);
    const Vec3 up(player.way.x, 0, player.way.y), down(0, -1, 0);
    _camera->set_position({player.at.x, body->world_position().y + EYE_M, player.at.y});
    _camera->set_rotation(glm::quat_cast(Mat3(glm::cross(up, down), up, down)));
    _view->draw_once();
    _frames_drawn = std::max(_frames_drawn, 0);

    // The nearest place that has a name; one beyond the edge is seen through, at the edge.
    const valley::Place& place = valley::nearest_place(player.at);
    _name->set_text(place.name);
    const Vec2 room = _box->min_size(), offset = valley::on_map(place.at - player.at, player.way) * room.y / HEIGHT_M;
    const Vec2 most = (room - _name->min_size()) / 2.0f - UIT::hud_px(3), kept = glm::clamp(offset, -most, most);
    _name->set_opacity(kept == offset ? 1 : 0.65f);
    valley::center(*_name, valley::clear_of(room / 2.0f, UIT::hud_px(MARKER), room / 2.0f + kept, _name->min_size()));
}
