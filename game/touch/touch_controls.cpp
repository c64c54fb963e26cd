/*
 * Keeps two sticks and a table of buttons, writes what they say into TouchInput, and decides when
 * and where they are seen. show_or_hide is the switch: it sets ui_active, starts or stops the
 * frames and calls arrange, which ends in place_all. While shown, frame first reads the vehicle,
 * then picks the buttons that fit it, and last turns the look stick into a turn of the view. With
 * gameplay blocked or the keys held elsewhere it lets go of everything through rest instead. While
 * _editor is set, sticks and buttons move nothing in the game.
 */
#include "game/touch/touch_controls.h"

#include "engine/gui/gui.h"
#include "engine/scene/scene_tree.h"
#include "game/program_services/touch_input.h"
#include "game/social/proximity_voice.h"
#include "game/social/social_ui.h"
#include "game/touch/touch_button.h"
#include "game/touch/touch_editor.h"
#include "game/touch/touch_stick.h"
#include "game/ui_kit/display_settings.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/game_ui_state.h"
#include "game/vehicles/farm_vehicle.h"
#include "game/vehicles/vehicle_manager.h"
#include "rules/vehicles.h"

#include <algorithm>

namespace {

constexpr float LOOK_DEG_PER_SEC = 110, TAP_S = 0.4f;
constexpr float PALE = 0.35f;  // what pulls no implement still has the buttons for it

enum class When : uint8_t { always, on_foot, works, broken, driving };
constexpr Color GREEN{0.1f, 0.17f, 0.14f, 0.72f}, WINDOWS{0.1f, 0.17f, 0.14f, 0.8f}, HELP{0.4f, 0.26f, 0.13f, 0.78f},
    TALK{0.13f, 0.27f, 0.42f, 0.78f}, STORE{0.3f, 0.33f, 0.14f, 0.78f};

struct Row {
    Thumb thumb;
    const char* icon;
    TouchPress press;  // count: something of its own
    When when;
    Color ground;
    const char* heard_by = nullptr;  // in the world scene; without it the button has nothing to do
};
// Each Thumb needs a row here, except the two sticks: place_all and the editor go through all
// slots of _controls without asking for nullptr.
constexpr Row ROWS[] = {
    {Thumb::jump, "touch_jump.png", TouchPress::jump, When::always, GREEN},
    {Thumb::sprint, "touch_sprint.png", TouchPress::count, When::on_foot, GREEN},
    {Thumb::interact, "touch_interact.png", TouchPress::interact, When::always, GREEN},
    {Thumb::mount, "touch_mount.png", TouchPress::mount, When::always, GREEN, "VehicleManager"},
    {Thumb::eat, "touch_eat.png", TouchPress::eat, When::always, GREEN},
    {Thumb::inventory, "touch_inventory.png", TouchPress::inventory, When::always, GREEN, "InventoryUI"},
    {Thumb::spin, "touch_spin.png", TouchPress::spin, When::always, GREEN, "SpinUI"},
    {Thumb::chat, "touch_chat.png", TouchPress::count, When::always, GREEN, "SocialUI"},
    {Thumb::hitch, "touch_hitch.png", TouchPress::hitch, When::works, GREEN, "FarmWork"},
    {Thumb::field, "touch_field.png", TouchPress::field_work, When::works, GREEN, "FarmWork"},
    {Thumb::swap, "touch_swap.png", TouchPress::swap, When::works, GREEN, "FarmWork"},
    {Thumb::seed, "touch_seed.png", TouchPress::seed, When::works, GREEN, "SeedPicker"},
    {Thumb::tow, "touch_tow.png", TouchPress::tow, When::broken, HELP, "TowFadeLayer"},
    {Thumb::mechanic, "touch_mechanic.png", TouchPress::mechanic, When::broken, HELP, "TowFadeLayer"},
    {Thumb::voice, "touch_mic.png", TouchPress::count, When::always, TALK, "ProximityVoice"},
    {Thumb::store, "touch_garage.png", TouchPress::store, When::driving, STORE, "VehicleManager"},
    {Thumb::menu, "touch_menu.png", TouchPress::menu, When::always, WINDOWS, "GameMenu"},
    {Thumb::build, "touch_build.png", TouchPress::build, When::on_foot, WINDOWS, "BuildHUD"},
    {Thumb::map, "touch_map.png", TouchPress::map, When::always, WINDOWS, "WorldMapView"},
    {Thumb::rank, "touch_rank.png", TouchPress::rank, When::always, WINDOWS, "LeaderboardUI"},
    {Thumb::friends, "touch_friends.png", TouchPress::friends, When::always, WINDOWS, "SocialUI"},
};

}  // namespace

TouchControls::TouchControls() : GuiLayer(22, "TouchControls") {
    join(id("touch_controls"));
    set_shown(false);
}

// Only for a thumb that has a row in ROWS; the sticks lie in the same array but are no
// TouchButton, and the cast does not check.
TouchButton& TouchControls::button(Thumb thumb) { return static_cast<TouchButton&>(control(thumb)); }

// --- building ---

void TouchControls::build() {
    _places.load();
    _move = add<TouchStick>(TouchPlaces::name(Thumb::move_stick));
    _look = add<TouchStick>(TouchPlaces::name(Thumb::look_stick));
    _controls[static_cast<size_t>(Thumb::move_stick)] = _move;
    _controls[static_cast<size_t>(Thumb::look_stick)] = _look;
    _move->value_changed.connect(this, [this](Vec2 value) {
        if (!_editor) _touch->move_vector = value;
    });
    for (size_t i = 0; i < std::size(ROWS); ++i) connect_button(i);
}

void TouchControls::connect_button(size_t row) {
    const Row& r = ROWS[row];
    auto* button = add<TouchButton>(TouchPlaces::name(r.thumb), r.ground);
    button->set_icon(r.icon);
    button->join(id("covers_words"));
    _controls[static_cast<size_t>(r.thumb)] = button;
    button->pressed.connect(this, [this, button, thumb = r.thumb, press = r.press](bool down) {
        if (_editor) return;
        // Jump and interact are told twice: as held for as long as the finger is down, and once as
        // a press below. Sprint, voice and chat carry TouchPress::count and so send no press.
        if (thumb == Thumb::jump) _touch->jump_held = down;
        if (thumb == Thumb::interact) _touch->interact_held = down;
        if (thumb == Thumb::sprint) down ? _touch->on_sprint_button_down() : _touch->on_sprint_button_up();
        if (thumb == Thumb::voice && down) {
            // From zero at each press, so that frame can tell a tap from real talking when the
            // finger is gone.
            _talked_s = 0;
            talk(*button);
        }
        if (thumb == Thumb::chat && down)
            if (auto* social = dynamic_cast<SocialUI*>(parent()->child("SocialUI"))) social->open_chat();
        if (down && press != TouchPress::count) _touch->press(press);
    });
}

void TouchControls::enter() {
    _touch = tree()->service<TouchInput>();
    // The controls stay when the node leaves the tree and comes back, so they are built once,
    // while service and listener are fetched at each entry.
    if (!_move) build();
    Input* input = tree()->service<Input>();
    if (!input) return;
    input->listen(InputStage::late, this, [this](const InputEvent& event) {
        if (!event.is_press(Key::f9)) return false;
        // Turns over _forced and not what is seen: where the device wants touch anyway, the
        // controls stay on the screen either way.
        force_show_for_debug(!_forced);
        return true;
    });
    if (input->touch_seen()) _touch->note_touch_seen();  // in the lobby
}

void TouchControls::ready() {
    // Looked up here and not in each frame: what joins the scene under that name later does not
    // bring its button by itself.
    for (const Row& row : ROWS)
        _useful[static_cast<size_t>(row.thumb)] = !row.heard_by || (tree()->scene() && tree()->scene()->find(row.heard_by));
    if (Gui* gui = tree()->service<Gui>()) gui->resized.connect(this, [this](Vec2) { arrange(); });
    if (auto* settings = tree()->service<DisplaySettings>()) settings->resolution_changed.connect(this, [this](IVec2) { arrange(); });
    _touch->wanted_changed.connect(this, [this] { show_or_hide(); });
    // Not arrange, which emits hands_changed: those who hear that report their room, and the two
    // would call each other.
    _touch->room_changed.connect(this, [this] { place_all(); });
    show_or_hide();
}

void TouchControls::leave_tree() {
    if (Input* input = tree()->service<Input>()) input->stop_listening(this);
    if (_talking) talk(button(Thumb::voice));
    _touch->clear_all();
    // The service is shared with others, who would go on reading that touch controls are on the
    // screen.
    _touch->ui_active = false;
}

// --- who plays ---

void TouchControls::force_show_for_debug(bool on) {
    _forced = on;
    show_or_hide();
}

void TouchControls::show_or_hide() {
    if (!inside()) return;
    const bool wanted = _forced || _editor || _touch->device_wants_touch();
    // Both must agree, the flag in the service and the layer itself, before there is nothing to
    // do.
    if (wanted == _touch->ui_active && wanted == shown()) return;
    _touch->ui_active = wanted;
    set_shown(wanted);
    run_frames(wanted);
    if (!wanted) {
        rest();
        _touch->clear_all();
    }
    // Also when hiding: place_all then does nothing, but left_handed falls back to false and
    // hands_changed tells the others.
    arrange();
    GameUIState::restore_mouse_mode(*tree());
}

// --- where everything lies ---

void TouchControls::arrange() {
    if (!inside()) return;
    _touch->left_handed = _touch->ui_active && _places.preset() == ThumbPreset::left;
    _touch->hands_changed.emit();  // HUD and map make room, and say how much
    place_all();
}

void TouchControls::place_all() {
    const Gui* gui = tree() ? tree()->service<Gui>() : nullptr;
    if (!gui || !_touch->ui_active) return;
    const TouchInput::Room& left = _touch->room();
    const ThumbPlaces places = _places.now({gui->size(), left.row, left.map_edge, left.pad_top});
    for (TouchStick* stick : {_move, _look}) stick->keep_hold();
    for (size_t i = 0; i < THUMBS; ++i) _controls[i]->place({places[i].at.x, places[i].at.y, places[i].side, places[i].side});
}

// A preset throws away what the player had moved. With `save` false the file keeps the old layout,
// which is how the editor tries one out.
void TouchControls::apply_preset(std::string_view id, bool save) {
    _places.set_preset(thumb_preset_of(id));
    _places.forget_moved();
    if (save) _places.save();
    arrange();
}

void TouchControls::start_layout_edit() {
    if (_editor) return;
    if (!_touch->ui_active) {
        // place_all does nothing while ui_active is false, so the controls have to be up before
        // they can be edited. The flag remembers to take them away again at the end.
        _forced_for_edit = true;
        force_show_for_debug(true);
    }
    // Also those that do not fit the moment, such as the tow button on foot: each must be there to
    // be dragged.
    for (Control* control : _controls) {
        control->set_shown(true);
        control->set_opacity(1);
    }
    _touch->clear_all();
    _editor = add<TouchEditor>(*this);
}

void TouchControls::end_layout_edit() {
    if (!_editor) return;
    // Empty before show_or_hide runs below, since an editor alone is reason enough for it to keep
    // the controls up.
    std::exchange(_editor, nullptr)->free();
    _places.save();
    _touch->clear_all();
    arrange();
    if (std::exchange(_forced_for_edit, false)) force_show_for_debug(false);
}

// --- each frame ---

void TouchControls::frame(float delta_s) {
    // Asked in each frame, because the mouse may be captured again while the controls are up.
    if (Input* input = tree()->service<Input>(); input && input->mouse_captured()) input->set_mouse_mode(MouseMode::visible);
    _talked_s += delta_s;
    // The end of talking is found here and not through pressed: a finger that slides off ends the
    // press but goes on talking. Let go after 0.25 s, the player is told to hold the button; after
    // 2 s he is not.
    if (_talking && !finger_down(button(Thumb::voice))) {
        talk(button(Thumb::voice));
        if (_talked_s < TAP_S) toast(this, ToastKind::info, "ui.voice.hold");
    }
    // Before the rows are gone through, which would hide again what start_layout_edit has shown.
    if (_editor) return _touch->clear_all();

    // First, as the rows below read _driving, _broken and _machine.
    follow_vehicle();
    const bool hidden = GameUIState::blocks_gameplay(*tree()) || GameUIState::keys_held(*tree());
    // Whoever reads his tasks reads them whole.
    const auto* tasks = tree()->first<Control>(id("quest_panel"));
    const Rect read = tasks && tasks->shown_on_screen() ? tasks->screen_rect() : Rect();
    for (const Row& row : ROWS) {
        // A broken vehicle swaps the buttons for work for those for help; in a sound one it is the
        // other way round.
        const bool now = row.when == When::always || (row.when == When::on_foot && !_driving) || (row.when == When::driving && _driving) ||
            (row.when == When::works && _driving && !_broken) || (row.when == When::broken && _broken);
        Control& button = control(row.thumb);
        button.set_opacity(row.when == When::works && !_machine ? PALE : 1);
        button.set_shown(!hidden && now && _useful[static_cast<size_t>(row.thumb)] && read.intersection(button.screen_rect()).empty());
    }
    _move->set_shown(!hidden);
    _look->set_shown(!hidden);
    // What is being explained is shown even while all else is hidden, or the words would point at
    // nothing.
    if (auto* explained = hidden ? child<Control>(_touch->explained) : nullptr) {
        explained->set_shown(true);
        if (explained == _move) _look->set_shown(true);  // what is said of the one names the other
    }
    if (hidden) return rest();

    if (!_driving) {
        // Only on foot: at the wheel the sprint button is hidden, and follow_vehicle has let go of
        // it.
        _touch->refresh_sprint_from_move();
        control(Thumb::sprint).set_tint(_touch->sprint_held ? Color(1.15f, 1.05f, 0.75f) : Color());
    }
    _move->show_sprint_ring(!_driving && _touch->sprint_held);
    look(delta_s);
}

// What was pressed just before stays for its reader.
void TouchControls::rest() {
    // The sticks first, then the vector, so that nothing they still report while letting go is
    // left in move_vector.
    _move->let_go();
    _look->let_go();
    _touch->move_vector = Vec2(0);
    if (!GameUIState::keys_held(*tree())) _touch->look_delta = Vec2(0);  // who builds turns the view with a second finger
    _touch->jump_held = _touch->interact_held = false;
    _touch->let_go_of_sprint();
}

void TouchControls::follow_vehicle() {
    const auto* vehicles = VehicleManager::of(this);
    const bool driving = vehicles && vehicles->is_driving();
    // Once the mechanic is called the vehicle no longer counts as broken here: the buttons for
    // help go and those for work come back.
    _broken = driving && !vehicles->mechanic_called && vehicles->active() && vehicles->active()->is_broken();
    _machine = driving && vehicles->active() && VehicleCatalog::is_farm_machine(vehicles->active()->vehicle_id());
    // The two above change during a drive and are set each time; what follows is for getting in or
    // out only. set_icon drops the loaded picture, so it should not run in every frame.
    if (driving == _driving) return;
    _driving = driving;
    button(Thumb::jump).set_icon(driving ? "touch_brake.png" : "touch_jump.png");
    if (driving) _touch->let_go_of_sprint();
}

// No thumb pushes quite level: what is little beside the other direction does not count, or the view would tip to the ground.
static Vec2 straightened(Vec2 push) {
    const Vec2 size = glm::abs(push);
    const float most = std::max({size.x, size.y, 0.001f});
    // Each direction is weighed against the stronger one: below 15% of it nothing is left, from
    // 50% on all of it. A push of (0.1, 1) becomes (0, 1), one of (0.3, 0.6) stays whole. The
    // 0.001 above keeps a stick at rest from dividing by zero.
    return push * Vec2(smoothstep(0.15f, 0.5f, size.x / most), smoothstep(0.15f, 0.5f, size.y / most));
}

void TouchControls::look(float delta_s) {
    const Vec2 way = straightened(_look->get_value());
    if (glm::dot(way, way) <= 0.0001f) return;
    const auto* settings = tree()->service<DisplaySettings>();
    // Added and not set, since the mouse may have put its share there. A full push at sensitivity
    // 1 gives 110 degrees a second, about 1.8 in a frame of 1/60 s.
    _touch->look_delta += way * (LOOK_DEG_PER_SEC * (settings ? settings->mouse_sensitivity : 1) * delta_s);
}

// --- talking: as long as the finger is down, also while a window hides the button ---

bool TouchControls::finger_down(const TouchButton& button) const {
    const Input* input = tree()->service<Input>();
    // A window without focus counts as a lifted finger, so nobody goes on talking from the
    // background. The mouse has no finger to ask for, so the button's own state stands in.
    return input && input->window_focused() && (button.finger() < 0 ? button.down() : input->finger_down(button.finger()));
}

void TouchControls::talk(TouchButton& button) {
    // Works out for itself whether to start or stop, so both ends of a talk call it alike. At a
    // press it relies on the button having stored finger and state before it emits.
    _talking = inside() && finger_down(button);
    if (auto* voice = dynamic_cast<ProximityVoice*>(parent()->child("ProximityVoice"))) voice->set_touch_ptt(_talking);
}
