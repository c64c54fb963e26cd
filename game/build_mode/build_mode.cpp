/*
 * Drives the player's building tool from the first touch or key to the request that goes out. Each
 * frame it checks whether the player stands on an active plot of the own, and look() then sets
 * _spot or _pick, the hint and the warning from the pointer. A click follows the pointer and looks
 * again, then acts on those members: through Deeds for placing and taking, Sowing for seeds and
 * Brush for strokes. held() is the thing in hand if there is one, else the choice, so turning,
 * lifting and placing share one path.
 */
#include "game/build_mode/build_mode.h"

#include "engine/gui/gui.h"
#include "game/build_mode/build_pointer.h"
#include "game/build_mode/glowing_cells.h"
#include "game/build_mode/outward_arrow.h"
#include "game/build_mode/place_confirm.h"
#include "game/build_mode/sowing.h"
#include "game/build_mode/truck_ring.h"
#include "game/buildings/standing.h"
#include "game/common/session_service.h"
#include "game/player/local_player.h"
#include "game/plots/farm_plots.h"
#include "game/plots/placement_ghost.h"
#include "game/plots/plot_overlays.h"
#include "game/plots/plot_site.h"
#include "game/program_services/touch_input.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/game_ui_state.h"
#include "rules/building_diy.h"
#include "rules/crops.h"
#include "rules/own_player.h"
#include "session/plots.h"
#include "session/presence.h"
#include "session/telemetry.h"

#include <algorithm>
#include <utility>

BuildMode::BuildMode()
    : Node("BuildMode"),
      _deeds(add<Deeds>()),
      _sowing(add<Sowing>()),
      _brush(add<Brush>()),
      _ghost_place(add<Node3D>("BuildGhost")),
      _ghost(_ghost_place->add<PlacementGhost>()),
      _outward(_ghost_place->add<OutwardArrow>()),
      _truck_ring(_ghost_place->add<TruckRing>()),
      _glowing(add<GlowingCells>()),
      _pointer(add<BuildPointer>()) {
    _ghost_place->set_independent(true);
    _ghost_place->set_visible(false);
    _brush->set_visible(false);
    _sowing->began_or_ended.connect(this, [this] { refresh_surroundings(); });
    // While painting, a tap is left out here: press() has already called click() when the finger
    // came down, and this would be a second one.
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
    // The early stage sees each release that ends a stroke, even one that a window takes later.
    // Returning false leaves the event to the other listeners.
    input->listen(InputStage::early, this, [this](const InputEvent& event) {
        if (event.is_release(MouseButton::left)) _brush->end();
        if (event.is_release(MouseButton::left) && paints()) _pointer->aim(false);
        return false;
    });
}

void BuildMode::leave_tree() {
    if (auto* input = tree()->service<Input>()) input->stop_listening(this);
    // The pointer shape belongs to the Gui, not to this node, so a cross left by the remove tool
    // has to be taken back here.
    if (Gui* gui = tree()->service<Gui>()) gui->set_open_shape(PointerShape::arrow);
}

// --- open and closed ---

int BuildMode::own_slot_here() const {
    const GameNet* net = game_net_if_any(this);
    // Being offline or at the wheel counts as being off the plot. frame() passes the -1 on to
    // set_slot(), which closes the mode.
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
    // Closing comes before _slot changes, so that refresh_surroundings() still finds the old
    // plot's grid and hides it. From 3 to 5 or from 3 to -1 the mode closes; from -1 to 3 there is
    // nothing to close.
    if (slot_id < 0 || _slot >= 0) set_open(false);
    _slot = slot_id;
    _deeds->set_slot(slot_id);
}

void BuildMode::set_open(bool on) {
    if (on == _open) return;
    // Closing ends the stroke, lets go of what is carried so that its building shows again, and
    // falls back to the place tool. The choice itself stays and is there again at the next
    // opening.
    if (!on) {
        _brush->end();
        _deeds->take_in_hand({});
        _tool = BuildTool::place;
        if (_confirm) _confirm->close();
    }
    // Set before refresh_surroundings(), which reads is_building() to decide between showing and
    // hiding.
    _open = on;
    _keeps_view = false;
    _pointer->use(on);
    _hint = {};
    refresh_surroundings();
    if (Gui* gui = tree()->service<Gui>(); gui && on) gui->set_focus(nullptr);
    GameUIState::restore_mouse_mode(*tree());
    opened_or_closed.emit();
}

// The figure is out of the way while one builds, and the cells show.
void BuildMode::refresh_surroundings() {
    // Also runs when sowing begins or ends, because the figure has to be seen while it works, even
    // with the mode open.
    const bool on = is_building();
    shape_pointer();
    if (_player) _player->figure().set_visible(!on || _sowing->at_work());
    const FarmPlots* plots = FarmPlots::of(this);
    if (PlotSite* site = plots ? plots->site(_slot) : nullptr)
        site->grid().show_grid(on, _choice.kind == ThumbKind::building && BuildingCatalog::def(_choice.item).edge_overhang);
    if (on) return;
    if (_player) _player->camera().look_from_above(0);
    for (Node3D* shown : {_ghost_place, static_cast<Node3D*>(_glowing), static_cast<Node3D*>(_brush)}) shown->set_visible(false);
    // What the pointer meant is dropped on closing, so that nothing left from this session can be
    // acted on in the next one.
    _spot.reset();
    _pick = {};
}

// --- choosing ---

void BuildMode::choose(ThumbKind kind, Id item) {
    // The running stroke was begun with the old item, so it ends before the choice changes.
    // Clearing _laid further down lets tell_late() speak again for the new choice.
    _brush->end();
    set_tool(BuildTool::place);
    _choice = {.kind = kind, .item = item};
    _keeps_view = false;
    _laid = {};
    refresh_surroundings();
}

void BuildMode::set_tool(BuildTool tool) {
    _tool = tool;
    // carries() has to be asked before the hand is emptied on the next step, or it would always
    // say no.
    if (carries()) _pointer->aim(false);  // where that was, the next thing is not meant
    _deeds->take_in_hand({});
    shape_pointer();
}

// Before something is taken away or up, a cross aims better than an arrow.
void BuildMode::shape_pointer() {
    const bool aims = is_building() && _tool != BuildTool::place;
    if (Gui* gui = tree()->service<Gui>()) gui->set_open_shape(aims ? PointerShape::cross : PointerShape::arrow);
}

void BuildMode::turn(bool quarter) {
    // A wall that found its side by itself turns on from there.
    if (_spot && held().kind == ThumbKind::building && !held().is_free()) held().rotation = _spot->record.rotation;
    held().turn(quarter);
    if (carries()) _pointer->aim(true);  // a tap took it up, and nothing points there: it is seen to turn
}

// A foundation's paint stays; there the tool takes the foundation.
bool BuildMode::paints() const {
    const bool foundations = _brush->settings.tool == PaintCatalog::Tool::foundation;
    // With paint chosen, the place tool paints with every brush, the remove tool rubs out with
    // every brush but the foundation one, and the move tool never paints. Where this is false,
    // click() goes on to its branches for picking and placing.
    return _choice.kind == ThumbKind::paint && (_tool == BuildTool::place || (_tool == BuildTool::remove && !foundations));
}

// With the remove or move tool this is false until a building is in hand. click() relies on that
// to tell taking up from setting down.
bool BuildMode::shapes() const { return _tool == BuildTool::place || _deeds->in_hand(); }

void BuildMode::show_ghost(bool on) { _ghost_on = on; }

void BuildMode::next_story() {
    // The hand is emptied because story() answers with the carried building's story as long as
    // there is one, and the new _story would not show.
    _deeds->take_in_hand({});
    _keeps_view &= _tool == BuildTool::place;
    // Goes round from the top to the ground: with _highest_story 2 the stories follow as 0, 1, 2,
    // 0. With only one story it stays 0.
    _story = _highest_story > 0 ? (_story + 1) % (_highest_story + 1) : 0;
}

// --- the pointer ---

bool BuildMode::press(const InputEvent& event) {
    if (!is_building() || GameUIState::blocks_gameplay(*tree())) return false;
    // A brush paints from the first touch; all else waits for a whole tap.
    if (event.is_press(MouseButton::left)) return (event.from_touch && !paints()) || click();
    // Escape is claimed only while something is carried, where it puts that back. Otherwise it
    // passes on to whoever else listens.
    if (event.is_press(Key::escape) && carries()) return _deeds->take_in_hand({}), true;
    if (event.is_press(MouseButton::wheel_up)) return shapes() && held().raise(1);
    if (event.is_press(MouseButton::wheel_down)) return shapes() && held().raise(-1);
    // Starting to turn the view does not claim the press. It falls through to false, so the camera
    // still gets the right button.
    for (const MouseButton button : {MouseButton::right, MouseButton::middle})
        if (event.is_press(button)) _pointer->turn_view(button);
    return false;
}

std::optional<BuildRay> BuildMode::ray() const {
    const auto* input = tree()->service<Input>();
    if (!input || !_player || !_pointer->hovers()) return {};
    // With something in hand the ray goes through its foot, not through the pointer, so it does
    // not jump to the pointer when it is taken up.
    const Vec2 pixel = _pointer->pixel() + (_deeds->in_hand() ? _grip : Vec2(0));
    const Camera3D::Ray ray = _player->camera().ray(pixel, input->window_size());
    // Moved into the plot's own coordinates, in which records and spots are kept. The direction
    // stays, as the plot is only shifted against the world.
    return BuildRay{ray.from - game_net(this).plot_origin(_slot), ray.way};
}

// Gathers what the placing rules judge by. Plot and player come from Deeds, so deeds that the
// server has not answered yet already count, and the feet are measured from the plot's origin like
// the ray.
BuildPlace BuildMode::place() {
    const GameNet& net = game_net(this);
    return {.plot = _deeds->plot(),
            .player = _deeds->player(),
            .feet = _player->position() - net.plot_origin(_slot),
            .open_way = _player->camera().open_way(),
            .story = story(),
            .level = static_cast<int>(net.me.level)};
}

// --- every frame ---

void BuildMode::frame(float) {
    // Comes before the check below, so that walking off the plot closes the mode in the same
    // frame.
    set_slot(own_slot_here());
    if (!is_building()) return;
    _pointer->follow();
    if (!_confirm) look();  // while it asks about a spot, that spot stays to be seen
    const float height = PBC::PLOT_SURFACE_Y + (CropCatalog::is_ground_crop_seed(_choice.item) ? OVER_SOIL_M : 0);
    std::vector<Cell> free;
    // With another tool or with the ghost off the list stays empty, and showing an empty list
    // clears the glowing cells.
    if (_tool == BuildTool::place && _ghost_on) free = living_places(_choice, place());
    std::erase_if(free, [this](Cell cell) { return _sowing->waits(_slot, cell); });
    _glowing->show(free, game_net(this).plot_origin(_slot) + Vec3(0, height, 0));
}

// --- clicks ---

// The bar says why before the click: its line lights up, and no toast repeats it. A finger aims at nothing once it is lifted.
bool BuildMode::refuse(const Text& why) {
    const auto* touch = tree()->service<TouchInput>();
    // True only with a mouse, when the warning on the bar already contains this reason. In touch
    // mode it is always false, as there the bar was not read before the tap.
    const bool said = !(touch && touch->ui_active) && _warns && _hint.str().find(why.str()) != std::string::npos;
    if (auto* toasts = tree()->service<GameToast>()) toasts->show(ToastKind::warn, why, said);
    if (said) refused_as_said();
    // Always true, so that callers can return it directly: a refused click is used up and reaches
    // nothing behind it.
    return true;
}

bool BuildMode::click() {
    // Pointer and target are worked out afresh, because since the last frame a tap may have landed
    // somewhere else entirely.
    _pointer->follow();
    look();
    if (paints()) {
        // A foundation is painted whole by one request for the picked building, not by a stroke
        // over its surfaces.
        if (_brush->settings.tool == PaintCatalog::Tool::foundation && _tool == BuildTool::place) paint_foundation(_pick);
        if (_brush->would_paint()) {
            _brush->begin(_slot, _choice.item, _tool == BuildTool::remove);
            look();  // a short click paints, too
        }
        return true;
    }
    // Remove or move with an empty hand. First comes what holds the picked thing down, then a
    // warning without a pick, and only then the deed itself.
    if (!shapes()) {
        if (const Text held = held_down_by(_deeds->plot(), _pick); !held.empty()) return refuse(held);
        if (!_pick && _warns) return refuse(_hint);
        return _tool == BuildTool::remove ? _deeds->take_away(_pick) : take_up(_pick);
    }
    if (!_spot) return _warns && refuse(_hint);
    // Set down where it came from, it is merely let go. No removal and no new placing are asked of
    // the server.
    if (stands_as_before(*_spot)) return _deeds->take_in_hand({}), true;
    // asks_first() is true when it has just put its question, and the short circuit then keeps
    // put() from running for this click.
    if (_spot->fits) return asks_first(*_spot) || put(*_spot);
    _done_at.reset();
    _laid = {};
    return refuse(why_not(*_spot));
}

bool BuildMode::stands_as_before(const BuildSpot& spot) const {
    if (!carries()) return false;
    const BuildSpot old = old_spot();
    return glm::distance(spot.position, old.position) < 0.01f && std::fabs(angle_difference(old.yaw, spot.yaw)) < 0.01f;
}

// What hardly anybody wants takes a second click: a tap shows no preview before it, and a quick hand reads no line below.
bool BuildMode::asks_first(const BuildSpot& spot) {
    constexpr float SAME_M = 0.5f;
    if (!_warns) return false;
    const Text question = Text::pattern("%s %s", {_hint, Text("ui.build.click_again")});
    // The old question is taken out before it is compared, so an agreement counts once. Asked at x
    // = 2.0, a click at 2.3 with the same hint goes through; one at 2.6 is 0.6 m off and is asked
    // anew.
    const auto asked = std::exchange(_asked, {});
    if (asked && asked->second == _hint && glm::distance(asked->first, spot.position) < SAME_M) {
        if (auto* toasts = tree()->service<GameToast>()) toasts->take_back(question);
        return false;
    }
    _asked = {spot.position, _hint};
    // Keeps the spot aimed at after the finger is lifted, so that the second tap can land near it
    // and still mean the same place.
    _pointer->aim(true);
    toast(this, ToastKind::warn, question);
    return true;
}

// A tap has shown no line before it. What matters after it is said once for each choice.
void BuildMode::tell_late(Id laid) const {
    const auto* touch = tree()->service<TouchInput>();
    if (!touch || !touch->ui_active || _warns || _laid == laid) return;
    for (const char* matters : {"ui.build.floor_on_grass", "ui.build.hidden", "ui.build.out_of_view"})
        if (_hint == Text(matters)) toast(this, ToastKind::info, _hint);
}

bool BuildMode::put(const BuildSpot& spot) {
    // A copy, not a reference: placing a carried building empties the hand, and held() would then
    // answer with the choice instead.
    const BuildChoice what = held();
    if (what.kind == ThumbKind::seed) {
        BuildSpot bed = spot;
        if (CropCatalog::is_ground_crop_seed(what.item)) bed.position.y = PBC::PLOT_SURFACE_Y + OVER_SOIL_M;
        _sowing->sow(_slot, what.item, bed);
    } else if (what.kind == ThumbKind::building && BuildingCatalog::needs_place_anchor_warning(what.item)) {
        // Nothing is placed until the answer comes. What, spot and story are kept by value, as the
        // pointer and the choice may change meanwhile, and is_building() is asked again in case
        // the player has left the plot by then.
        _confirm = tree()->scene()->add<PlaceConfirm>(what.item, _hint, [this, what, spot, story = story()] {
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
    // Has to come before _laid is set below: tell_late() stays silent once _laid equals the item,
    // so the hint is told for the first one only.
    tell_late(what.item);
    _done_at = spot.position;
    _laid = what.item;
    // After building above the ceiling the view from above is kept for the next piece. A moved
    // building leaves this as it was.
    if (!what.moved) _keeps_view = height_over_ceiling(what, place()) > 0;
    return true;
}

Vec2 BuildMode::grip_of(const Building& building) const {
    const auto* input = tree()->service<Input>();
    const Property& plot = _deeds->plot();
    Vec3 foot = where_it_stands(building, plot.buildings, plot.tiles).position;
    // A building on the grid is held by its middle cell, rounded down: 3 cells wide gives one cell
    // in, 4 wide also one, since 3 / 2 is 1. Its foot is never taken lower than the plot's
    // surface.
    if (building.place_uid <= 0) {  // that of the cell by which it is placed
        const Cell size = BuildingCatalog::footprint_wh(building.building_id, building.rotation);
        const Vec3 cell = PBC::cell_to_local(building.cell_x + (size.cell_x - 1) / 2, building.cell_y + (size.cell_y - 1) / 2);
        foot = Vec3(cell.x, std::max(foot.y, PBC::PLOT_SURFACE_Y), cell.z);
    }
    foot += game_net(this).plot_origin(_slot);
    const Camera3D& camera = _player->camera();
    // With the pointer at (400, 300) and the foot drawn at (420, 285), the grip is (20, -15). A
    // foot behind the camera has no usable place on the screen, so it gets no grip.
    return !input || camera.behind(foot) ? Vec2(0) : camera.to_screen(foot, input->window_size()) - _pointer->pixel();
}

bool BuildMode::take_up(const BuildPick& pick) {
    // Only buildings can be carried. For an animal or a tile this returns false, and the click is
    // not claimed.
    const Building* building = pick.building();
    if (!building) return false;
    _in_hand = {.kind = ThumbKind::building,
                .item = building->building_id,
                .rotation = building->rotation & 3,
                .yaw = BuildingCatalog::building_yaw_deg(*building),
                .moved = true};
    _taken_at = _pointer->pixel();
    // Read while the building still stands in the plot's record. After take_in_hand() below,
    // plot() no longer contains it.
    _carried_story = story_of(_deeds->plot(), *building);
    _deeds->take_in_hand(*building);
    // Nothing is refused here: refuse() serves to show the message and to claim the click.
    return refuse("ui.build_mode.picked_up");
}

void BuildMode::paint_foundation(const BuildPick& pick) {
    const Building* building = pick.building();
    if (!building && _warns) refuse(_hint);
    // Goes straight to the server without a remembered deed, so Deeds shows nothing of the new
    // paint ahead of the answer.
    if (building) game_net(this).plots.paint_building(_slot, building->cell_x, building->cell_y, building->place_uid, _choice.item);
}
