#include "game/build_mode/build_mode.h"

#include "engine/gui/gui.h"
#include "game/build_mode/before_walls.h"
#include "game/build_mode/build_pointer.h"
#include "game/build_mode/pen_areas.h"
#include "game/build_mode/place_confirm.h"
#include "game/build_mode/sight.h"
#include "game/buildings/standing.h"
#include "game/common/session_service.h"
#include "game/player/local_player.h"
#include "game/plots/farm_plots.h"
#include "game/plots/placement_ghost.h"
#include "game/plots/plot_overlays.h"
#include "game/plots/plot_site.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/game_ui_state.h"
#include "rules/building_diy.h"
#include "rules/crops.h"
#include "rules/error_texts.h"
#include "rules/own_player.h"
#include "rules/plot_expansion.h"
#include "session/plots.h"
#include "session/presence.h"
#include "session/telemetry.h"

#include <algorithm>
#include <utility>

constexpr float GROUND_PLAN = 0.06f, OVER_SOIL_M = 0.34f;
constexpr float STILL_PX = 4;

BuildMode::BuildMode()
    : Node("BuildMode"),
      _deeds(add<Deeds>()),
      _brush(add<Brush>()),
      _ghost_place(add<Node3D>("BuildGhost")),
      _ghost(_ghost_place->add<PlacementGhost>()),
      _pens(add<PenAreas>()),
      _pointer(add<BuildPointer>()) {
    _ghost_place->set_independent(true);
    _ghost_place->set_visible(false);
    _brush->set_visible(false);
    _pointer->tapped.connect(this, [this] {
        if (!paints() && !GameUIState::blocks_gameplay(*tree())) click();
    });
    _pointer->second_finger.connect(this, [this] { _brush->end(); });
    _pointer->right_clicked.connect(this, [this] {
        if (shapes()) turn();
    });
    run_frames(true, 50);  // after the camera
}

BuildMode* BuildMode::of(const Node* node) {
    LocalPlayer* player = LocalPlayer::of(node);
    return player ? player->child<BuildMode>("BuildMode") : nullptr;
}

void BuildMode::enter() {
    _player = above<LocalPlayer>();
    join(id("holds_keys"));
    join(id("pointer_claim"));
    auto* input = tree()->service<Input>();
    if (!input) return;
    input->listen(InputStage::late, this, [this](const InputEvent& event) { return press(event); });
    input->listen(InputStage::early, this, [this](const InputEvent& event) {
        if (event.is_release(MouseButton::left)) _brush->end();
        if (event.is_release(MouseButton::left) && paints()) _pointer->stop_aiming();
        return false;
    });
}

void BuildMode::leave_tree() {
    if (auto* input = tree()->service<Input>()) input->stop_listening(this);
    if (Gui* gui = tree()->service<Gui>()) gui->set_open_shape(PointerShape::arrow);
}

// --- open and closed ---

int BuildMode::own_slot_here() const {
    const GameNet* net = game_net_if_any(this);
    if (!net || !net->is_online() || !_player || _player->is_driving()) return -1;
    const int slot = MC::slot_at_world(_player->position());
    return slot >= 0 && net->is_my_slot(slot) && net->plots.get_slot_state(slot) == SlotState::owned_active ? slot : -1;
}

void BuildMode::toggle() {
    if (!is_on_plot()) return;
    set_open(!_open);
    if (_open) game_net(this).telemetry.report_ui("menu", "build_mode");
}

void BuildMode::set_slot(int slot_id) {
    if (slot_id == _slot) return;
    if (slot_id < 0 || _slot >= 0) set_open(false);
    _slot = slot_id;
    _deeds->set_slot(slot_id);
}

void BuildMode::set_open(bool on) {
    if (on == _open) return;
    if (!on) {
        _brush->end();
        _deeds->take_in_hand({});
        _tool = BuildTool::place;
        if (_confirm) _confirm->close();
    }
    _open = on;
    _pointer->use(on);
    _hint = {};
    refresh_surroundings();
    if (Gui* gui = tree()->service<Gui>(); gui && on) gui->set_focus(nullptr);
    GameUIState::restore_mouse_mode(*tree());
    opened_or_closed.emit();
}

// The figure is out of the way while one builds, and the cells show.
void BuildMode::refresh_surroundings() {
    const bool on = is_building();
    shape_pointer();
    if (_player) _player->figure().set_visible(!on || _figure_left > 0);
    const FarmPlots* plots = FarmPlots::of(this);
    if (PlotSite* site = plots ? plots->site(_slot) : nullptr)
        site->grid().show_grid(on, _choice.kind == ThumbKind::building && BuildingCatalog::def(_choice.item).edge_overhang);
    if (on) return;
    if (_player) _player->camera().look_from_above(0);
    for (Node3D* shown : {_ghost_place, static_cast<Node3D*>(_pens), static_cast<Node3D*>(_brush)}) shown->set_visible(false);
    _spot.reset();
    _pick = {};
}

// --- choosing ---

void BuildMode::choose(ThumbKind kind, Id item) {
    _brush->end();
    set_tool(BuildTool::place);
    _choice = {.kind = kind, .item = item};
    _laid = {};
    refresh_surroundings();
}

void BuildMode::set_tool(BuildTool tool) {
    _tool = tool;
    _deeds->take_in_hand({});
    shape_pointer();
}

// Before something is taken away or up, a cross aims better than an arrow.
void BuildMode::shape_pointer() {
    const bool aims = is_building() && _tool != BuildTool::place;
    if (Gui* gui = tree()->service<Gui>()) gui->set_open_shape(aims ? PointerShape::cross : PointerShape::arrow);
}

void BuildMode::turn() {
    // A wall that found its side by itself turns on from there.
    if (_spot && held().kind == ThumbKind::building && !held().is_free()) held().rotation = _spot->record.rotation;
    held().turn();
}

// A foundation's paint stays; there the tool takes the foundation.
bool BuildMode::paints() const {
    const bool foundations = _brush->settings.tool == PaintCatalog::Tool::foundation;
    return _choice.kind == ThumbKind::paint && (_tool == BuildTool::place || (_tool == BuildTool::remove && !foundations));
}

bool BuildMode::shapes() const { return _tool == BuildTool::place || _deeds->in_hand(); }

void BuildMode::show_ghost(bool on) { _ghost_on = on; }

void BuildMode::next_story() {
    _deeds->take_in_hand({});
    _story = _highest_story > 0 ? (_story + 1) % (_highest_story + 1) : 0;
}

// --- the pointer ---

bool BuildMode::press(const InputEvent& event) {
    if (!is_building() || GameUIState::blocks_gameplay(*tree())) return false;
    // A brush paints from the first touch; all else waits for a whole tap.
    if (event.is_press(MouseButton::left)) return (event.from_touch && !paints()) || click();
    if (event.is_press(Key::escape) && carries()) return _deeds->take_in_hand({}), true;
    if (event.is_press(MouseButton::wheel_up)) return shapes() && held().raise(1);
    if (event.is_press(MouseButton::wheel_down)) return shapes() && held().raise(-1);
    for (const MouseButton button : {MouseButton::right, MouseButton::middle})
        if (event.is_press(button)) _pointer->turn_view(button);
    return false;
}

std::optional<BuildRay> BuildMode::ray() const {
    const auto* input = tree()->service<Input>();
    if (!input || !_player || !_pointer->hovers()) return {};
    const Vec2 pixel = _pointer->pixel() + (_deeds->in_hand() ? _grip : Vec2(0));
    const Camera3D::Ray ray = _player->camera().ray(pixel, input->window_size());
    return BuildRay{ray.from - game_net(this).plot_origin(_slot), ray.way};
}

BuildPlace BuildMode::place() {
    const GameNet& net = game_net(this);
    return {.plot = _deeds->plot(),
            .player = _deeds->player(),
            .feet = _player->position() - net.plot_origin(_slot),
            .story = story(),
            .level = static_cast<int>(net.me.level)};
}

// --- every frame ---

void BuildMode::frame(float delta_s) {
    _sow_left = std::max(0.0f, _sow_left - delta_s);
    if (_figure_left > 0 && (_figure_left -= delta_s) <= 0) refresh_surroundings();
    set_slot(own_slot_here());
    if (!is_building()) return;
    _pointer->follow();
    if (!_confirm) look();  // while it asks about a spot, that spot stays to be seen
    const float height = PBC::PLOT_SURFACE_Y + (CropCatalog::is_ground_crop_seed(_choice.item) ? OVER_SOIL_M : 0);
    _pens->show(_tool == BuildTool::place ? living_places(_choice, place()) : std::vector<Cell>(),
                game_net(this).plot_origin(_slot) + Vec3(0, height, 0));
}

// The server has one word for closed land and for what needs a higher level.
Text BuildMode::why_not(const BuildSpot& spot) {
    const bool closed_land = spot.fits.why_not == std::string_view("aún no desbloqueada") &&
        (held().kind != ThumbKind::seed || !PlotExpansion::is_cell_unlocked(_deeds->plot(), spot.cell.cell_x, spot.cell.cell_y));
    return closed_land ? Text("ui.build.closed_land") : ErrorI18n::text(spot.fits.why_not);
}

void BuildMode::look() {
    const Vec3 origin = game_net(this).plot_origin(_slot), feet = _player->position() - origin;
    _highest_story = ::highest_story(_deeds->plot(), feet);
    // Who went upstairs builds there, not below his feet; who came down again, in the room that he is in.
    if (const int underfoot = story_underfoot(_deeds->plot(), feet); std::exchange(_underfoot, underfoot) != underfoot)
        _story = _carried_story = underfoot;
    _story = std::min(_story, _highest_story);
    _far_from_house = _highest_story == 0 && BuildingCatalog::diy_max_working_story(_deeds->plot().buildings) > 0;
    _player->camera().look_from_above(height_over_ceiling(held(), place()));
    _ghost_place->set_scale(1);
    _spot.reset();
    _pick = {};
    _hint = {};
    _warns = false;
    const auto ray = _ghost_on ? this->ray() : std::nullopt;
    const bool paints = this->paints();
    const auto ground = ray ? ray->ground() : std::nullopt;
    const std::optional<Vec2> at = ground ? std::optional(Vec2(ground->x, ground->z)) : std::nullopt;
    _brush->show(paints ? at : std::nullopt, _slot, _choice.item, _tool == BuildTool::remove);
    if (_brush->painting() && at) _brush->stroke(*at);
    const bool carried = carries();
    if (_taken_at && (!carried || _in_hand.turned || _in_hand.lift > 0 || glm::distance(*_taken_at, _pointer->pixel()) > STILL_PX))
        _taken_at.reset();
    if (!ray && carried) return show_at(old_spot(), true);
    if (!ray || (paints && _brush->settings.tool != PaintCatalog::Tool::foundation)) return _ghost_place->set_visible(false);

    if (paints || _tool == BuildTool::remove || (_tool == BuildTool::move && !_deeds->in_hand())) {
        if (!paints && Sight::implement_ahead(*_player, origin, *ray)) {
            _hint = "ui.build.implement_stays";
            return show_pick(_pick);
        }
        const Building* aimed = Sight::building_ahead(*_player, _deeds->plot(), origin, *ray);
        _pick = _tool == BuildTool::remove
            ? pick_to_delete(*ray, _deeds->plot(), aimed, ground ? Sight::animal_near(*_player, _deeds->plot(), origin, *ground) : nullptr)
            : pick_building(*ray, _deeds->plot(), aimed);
        // Fresh paint is seen as it is.
        if (const Building* b = paints ? _pick.building() : nullptr)
            if (!BuildingCatalog::def(b->building_id).paintable || b->paint_id == _choice.item) _pick = {};
        if (_tool == BuildTool::move && !paints && !_pick)
            if (const BuildPick under = pick_to_delete(*ray, _deeds->plot(), nullptr, nullptr);
                under.tile() && under.tile()->layer == TileLayer::ground)
                _hint = "ui.build.soil_stays";
        return show_pick(_pick);
    }
    const BuildChoice& what = held();
    BuildPlace where = place();
    if (what.kind == ThumbKind::animal) where.aimed = Sight::building_ahead(*_player, _deeds->plot(), origin, *ray);
    _spot = _taken_at ? old_spot() : find_spot(what, *ray, where);
    if (!_spot) {
        warn(ErrorI18n::text("fuera de la parcela"));
        return carried ? show_at(old_spot(), false) : _ghost_place->set_visible(false);
    }
    // What was just done here is no fault, though the same can't be done again.
    if (std::exchange(_answered, false)) _done_at = _spot->position;  // the pointer is where it pressed the button
    if (_done_at && glm::distance(*_done_at, _spot->position) > 0.05f) _done_at.reset();
    const bool used_up = _laid == what.item && !Placement::has_place_stock(where.player, what.item);
    if (!_spot->fits && (_done_at || used_up)) return _ghost_place->set_visible(false);
    // What he doesn't have is told by the line that says where it is sold.
    if (!_spot->fits && _spot->fits.why_not != std::string_view("no tienes ese item")) warn(why_not(*_spot));
    show_at(*_spot, _spot->fits);
    // Who looks in through its door sees as little.
    const bool large = what.kind == ThumbKind::building && BuildingCatalog::needs_place_anchor_warning(what.item);
    const bool around = _ghost->surrounds(_player->camera().world_position()) ||
        (large && _ghost->surrounds(_player->position() + Vec3(0, _player->height() / 2, 0)));
    if (_spot->fits && _spot->half_in_air) warn("ui.build.half_in_air");
    else if (_spot->fits && what.kind == ThumbKind::building && begins_at_wall(_spot->record, where.plot.buildings))
        _hint = "ui.build.first_step";
    else if (_spot->fits && what.kind == ThumbKind::building && ends_outside(_spot->record, where.plot.buildings))
        _hint = "ui.build.last_step";
    else if (_spot->fits && what.kind == ThumbKind::building && closes_stairs(_spot->record, where.plot.buildings))
        _hint = "ui.build.closes_stairs";
    else if (_spot->fits && what.kind == ThumbKind::building && closed_above(_spot->record, where.plot.buildings))
        _hint = "ui.build.closed_above";
    else if (around && _spot->fits) _hint = "ui.build.around_you";
    else if (_spot->fits && !Sight::in_picture(*_player, _ghost->bounds().center())) _hint = "ui.build.out_of_view";
    else if (Sight::is_hidden(*_player, _ghost->bounds())) {
        if (_spot->fits && what.kind != ThumbKind::animal) _hint = "ui.build.hidden";
        else if (what.kind == ThumbKind::building && BuildingCatalog::def(what.item).role == BuildingRole::stairs && !what.is_free())
            warn("ui.build.other_side");
    }
    if (around) {  // whole, it would veil everything: its ground plan shows the place
        _ghost_place->set_scale({1, GROUND_PLAN, 1});
        _ghost_place->set_position(origin + _spot->position + Vec3(0, OVER_SOIL_M, 0));
    }
}

BuildSpot BuildMode::old_spot() const {
    const Building& was = *_deeds->in_hand();
    const Property& plot = _deeds->plot();
    const Standing stood = where_it_stands(was, plot.buildings, plot.tiles);
    return {.position = stood.position,
            .yaw = stood.yaw,
            .story = stood.story,
            .taller = stood.taller,
            .cell = {was.cell_x, was.cell_y},
            .record = was};
}

void BuildMode::show_at(const BuildSpot& spot, bool fits) {
    _ghost->show(held().kind, held().item, fits, spot.story);
    _ghost_place->set_position(game_net(this).plot_origin(_slot) + spot.position);
    _ghost_place->set_yaw(spot.yaw);
    _ghost_place->set_scale({1, spot.taller, 1});
    _ghost_place->set_visible(true);
}

void BuildMode::warn(Text why) {
    _hint = std::move(why);
    _warns = true;
}

// Where it stands, in the colours of what a click does.
void BuildMode::show_pick(const BuildPick& pick) {
    const Property& plot = _deeds->plot();
    const Text held = _tool == BuildTool::place ? Text() : held_down_by(plot, pick);
    Vec3 at(0);
    float yaw = 0;
    _ghost_place->set_visible(bool(pick));
    if (const Building* building = pick.building()) {
        const auto own = std::find_if(plot.buildings.begin(), plot.buildings.end(),
                                      [&](const Building& b) { return same_record(b, *building); });
        const Standing stands = where_it_stands(own == plot.buildings.end() ? *building : *own, plot.buildings, plot.tiles);
        at = stands.position;
        yaw = stands.yaw;
        _ghost_place->set_scale({1, stands.taller, 1});
        _ghost->show(ThumbKind::building, building->building_id, held.empty(), stands.story);
    } else if (const Animal* animal = pick.animal()) {
        if (const FarmPlots* farms = FarmPlots::of(this)) at = farms->place_of(_slot, *animal) - game_net(this).plot_origin(_slot);
        at.y = PBC::PLOT_SURFACE_Y;
        _ghost->show(ThumbKind::animal, animal->animal_id, true);
    } else if (const Tile* tile = pick.tile()) {
        at = PBC::cell_to_local(tile->cell_x, tile->cell_y);
        if (tile->layer == TileLayer::wall) at.y = PBC::wall_base_y(plot.tiles, tile->cell_x, tile->cell_y);
        yaw = radians(static_cast<float>(tile->rotation) * 90);
        _ghost->show(ThumbKind::tile, tile->tile_id, held.empty());
    }
    // The same to the eye, but a little before the thing itself: from afar the two would show in stripes.
    constexpr float NEARER_M = 0.04f;
    const Vec3 eye = _player->camera().world_position(), there = game_net(this).plot_origin(_slot) + at;
    const float share = 1 - NEARER_M / std::max(glm::distance(eye, there), 1.0f);
    _ghost_place->set_position(lerp(eye, there, share));
    _ghost_place->set_scale(_ghost_place->scale() * share);
    _ghost_place->set_yaw(yaw);
    if (!pick) return;
    if (_ghost->surrounds(_player->camera().world_position())) _ghost_place->set_visible(false);  // the words say it
    if (!held.empty()) warn(held);
    else if (_tool == BuildTool::remove) _hint = {pick.animal() ? "ui.build.takes_animal" : "ui.build.takes", {pick.name()}};
    else if (_tool == BuildTool::move) _hint = {"ui.build.lifts", {pick.name()}};
}

// --- clicks ---

bool BuildMode::refuse(const Text& why) {
    toast(this, ToastKind::warn, why);
    return true;
}

bool BuildMode::click() {
    _pointer->follow();
    look();
    if (paints()) {
        if (_brush->settings.tool == PaintCatalog::Tool::foundation && _tool == BuildTool::place) paint_foundation(_pick);
        if (_brush->would_paint()) {
            _brush->begin(_slot, _choice.item, _tool == BuildTool::remove);
            look();  // a short click paints, too
        }
        return true;
    }
    if (!shapes()) {
        if (const Text held = held_down_by(_deeds->plot(), _pick); !held.empty()) return refuse(held);
        return _tool == BuildTool::remove ? _deeds->take_away(_pick) : take_up(_pick);
    }
    if (!_spot) return _warns && refuse(_hint);
    if (_taken_at) return _deeds->take_in_hand({}), true;  // it never left
    if (_spot->fits) return put(*_spot);
    _done_at.reset();
    _laid = {};
    return refuse(why_not(*_spot));
}

bool BuildMode::put(const BuildSpot& spot) {
    const BuildChoice what = held();
    if (what.kind == ThumbKind::seed) {
        sow(what.item, spot.cell);
    } else if (what.kind == ThumbKind::building && BuildingCatalog::needs_place_anchor_warning(what.item)) {
        _confirm = tree()->scene()->add<PlaceConfirm>([this, what, spot, story = story()] {
            if (!is_building()) return;
            _answered = true;
            _laid = what.item;
            _deeds->place(what, spot, story);
        });
        _confirm->open();
        return true;
    } else if (!_deeds->place(what, spot, story())) {
        return false;
    }
    _done_at = spot.position;
    _laid = what.item;
    return true;
}

// Held where it was clicked, it stays there until the pointer moves.
Vec2 BuildMode::grip_of(const Building& building) const {
    const auto* input = tree()->service<Input>();
    const Property& plot = _deeds->plot();
    Vec3 foot = where_it_stands(building, plot.buildings, plot.tiles).position;
    if (building.place_uid <= 0) {  // that of the cell by which it is placed
        const Cell size = BuildingCatalog::footprint_wh(building.building_id, building.rotation);
        const Vec3 cell = PBC::cell_to_local(building.cell_x + (size.cell_x - 1) / 2, building.cell_y + (size.cell_y - 1) / 2);
        foot = Vec3(cell.x, std::max(foot.y, PBC::PLOT_SURFACE_Y), cell.z);
    }
    foot += game_net(this).plot_origin(_slot);
    const Camera3D& camera = _player->camera();
    return !input || camera.behind(foot) ? Vec2(0) : camera.to_screen(foot, input->window_size()) - _pointer->pixel();
}

bool BuildMode::take_up(const BuildPick& pick) {
    const Building* building = pick.building();
    if (!building) return false;
    _in_hand = {.kind = ThumbKind::building,
                .item = building->building_id,
                .rotation = building->rotation & 3,
                .yaw = BuildingCatalog::building_yaw_deg(*building),
                .moved = true};
    // The pieces of a house go where the pointer is, as new ones do.
    _grip = BuildingCatalog::def(building->building_id).kit_piece == KitPiece::none ? grip_of(*building) : Vec2(0);
    _taken_at = _pointer->pixel();
    _carried_story = story_of(_deeds->plot(), *building);
    _deeds->take_in_hand(*building);
    return refuse("ui.build_mode.picked_up");
}

void BuildMode::paint_foundation(const BuildPick& pick) {
    const Building* building = pick.building();
    if (building) game_net(this).plots.paint_building(_slot, building->cell_x, building->cell_y, building->place_uid, _choice.item);
}

// The motion begins at the click; the request leaves when the hand gets there.
void BuildMode::sow(Id seed, Cell cell) {
    if (_sow_left > 0) return;
    constexpr float LEAST_S = 0.05f, WITHOUT_CLIP_S = 1.5f;
    const bool ground = CropCatalog::is_ground_crop_seed(seed);
    const char* clip = ground ? "Farm_ScatteringSeeds" : "Farm_PlantSeed";
    const float length = _player->figure().play_action(clip), delay = length > LEAST_S ? length : WITHOUT_CLIP_S;
    game_net(this).presence.broadcast_action(clip);
    _sow_left = delay + 0.05f;
    _figure_left = delay + 0.1f;
    refresh_surroundings();
    after(delay, [this, ground, seed, cell, slot = _slot] {
        GameNet* net = game_net_if_any(this);
        if (!net) return;
        if (ground) net->plots.action_sow(slot, seed, cell.cell_x, cell.cell_y);
        else net->plots.plant_tree(slot, cell.cell_x, cell.cell_y, seed);
    });
}
