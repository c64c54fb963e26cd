/*
 * Holds what the touch controls write until the game takes it, and judges from the input events
 * whether the device is played by touch. ready() hooks watch() into the early input stage; watch()
 * reports to note_touch_seen(), which emits wanted_changed when the answer turns. Sprinting is
 * worked out from the stick, the button's latch and a mode read from the settings file when first
 * needed.
 */
#include "game/program_services/touch_input.h"

#include "base/settings.h"
#include "engine/scene/scene_tree.h"

#include <utility>

namespace {

constexpr const char* SETTINGS_FILE = "touch_settings.cfg";
constexpr float MOUSE_MOVES_PX = 4;
constexpr float STICK_RESTS = 0.08f;
// Indexed by SprintMode in sprint_mode_text(), so the order must follow the enum.
constexpr const char* MODE_TEXTS[] = {"auto", "toggle", "hold"};

struct SprintSection {
    std::string mode;
};
struct TouchFile {
    SprintSection sprint;
};

}  // namespace

TB_FIELDS(SprintSection, TB_FIELD(mode))
TB_FIELDS(TouchFile, TB_FIELD(sprint))

SprintMode sprint_mode_of(std::string_view text) {
    if (text == "toggle") return SprintMode::toggle;
    return text == "hold" ? SprintMode::hold : SprintMode::automatic;
}

const char* sprint_mode_text(SprintMode mode) { return MODE_TEXTS[static_cast<size_t>(mode)]; }

bool TouchInput::device_wants_touch() const {
#ifdef __ANDROID__
    return true;
#else
    return _touch_screen && _touch_seen;
#endif
}

TouchInput::TouchInput() : Node("TouchInput") { set_mode(NodeMode::always); }

void TouchInput::ready() {
    if (auto* input = tree()->service<Input>())
        input->listen(InputStage::early, this, [this](const InputEvent& event) { return watch(event); });
}

// Whoever was used last, fingers or keys and mouse. What a phone's keyboard types is no key of the game.
bool TouchInput::watch(const InputEvent& event) {
    using Kind = RawEvent::Kind;
    if (event.kind == Kind::touch && event.pressed) note_touch_seen();
    if (event.kind == Kind::key && event.pressed && event.place != Key::none && !event.on_screen) note_touch_seen(false);
    // Mouse events that stem from a finger stop here; otherwise they would switch touch off again
    // right after the finger switched it on.
    if (event.from_touch) return false;
    if (event.kind == Kind::mouse_button && event.pressed) note_touch_seen(false);
    if (event.kind == Kind::mouse_move && glm::length(event.motion) > MOUSE_MOVES_PX) note_touch_seen(false);
    return false;
}

void TouchInput::note_touch_seen(bool seen) {
    // Comparing the answers rather than the flag keeps the signal silent where the flag decides
    // nothing, as on Android.
    const bool before = device_wants_touch();
    _touch_seen = seen;
    if (device_wants_touch() != before) wanted_changed.emit();
}

void TouchInput::leave_room(const Room& room) {
    if (_room == room) return;
    _room = room;
    room_changed.emit();
}

bool TouchInput::consume(TouchPress button) {
    // One bit per button: two presses before a consume() count as one.
    const bool was_pressed = _pressed.test(static_cast<size_t>(button));
    _pressed.reset(static_cast<size_t>(button));
    return was_pressed;
}

Vec2 TouchInput::consume_look_delta() { return std::exchange(look_delta, Vec2(0)); }

void TouchInput::clear_all() {
    move_vector = look_delta = Vec2(0);
    jump_held = interact_held = false;
    let_go_of_sprint();
    _pressed.reset();
}

void TouchInput::load_settings() {
    if (std::exchange(_settings_loaded, true)) return;
    TouchFile file;
    ::load_settings(SETTINGS_FILE, file);
    _sprint_mode = sprint_mode_of(file.sprint.mode);
}

SprintMode TouchInput::sprint_mode() {
    load_settings();
    return _sprint_mode;
}

void TouchInput::set_sprint_mode(SprintMode mode) {
    // Must come before the new mode is stored, else the next sprint_mode() would still read the
    // file and replace it.
    load_settings();
    _sprint_mode = mode;
    _sprint_latched = false;
    if (mode != SprintMode::hold) sprint_held = false;
    save_settings(SETTINGS_FILE, TouchFile{{sprint_mode_text(mode)}});
}

void TouchInput::on_sprint_button_down() {
    if (sprint_mode() == SprintMode::hold) {
        sprint_held = true;
        return;
    }
    _sprint_latched = !_sprint_latched;
    // In automatic mode the latch takes effect only with the next refresh_sprint_from_move().
    if (_sprint_mode == SprintMode::toggle) sprint_held = _sprint_latched;
}

void TouchInput::on_sprint_button_up() {
    if (sprint_mode() == SprintMode::hold) sprint_held = false;
}

void TouchInput::refresh_sprint_from_move() {
    const float pushed = glm::length(move_vector);
    // Automatic: a stick at 0.7 sprints, one at 0.5 only with the latch. Toggle: a resting stick
    // (0.05) pauses the sprint but keeps the latch. In hold mode the button handlers alone decide.
    if (sprint_mode() == SprintMode::automatic) sprint_held = _sprint_latched || pushed >= SPRINTS_FROM;
    else if (_sprint_mode == SprintMode::toggle) sprint_held = _sprint_latched && pushed > STICK_RESTS;
}
