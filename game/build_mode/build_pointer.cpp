/*
 * Turns raw mouse and touch events into one aimed pixel and three signals. An early listener feeds
 * watch(), which measures turns of the view and passes touches on to touch() and lift(); the mouse
 * position is fetched by follow() instead. With fingers, _pixel is the finger plus _grip, and
 * _aimed keeps it valid after the finger has gone. The signals for taps and right clicks are sent
 * only while use(true) holds, but fingers are followed regardless.
 */
#include "game/build_mode/build_pointer.h"

#include "engine/gui/gui.h"
#include "engine/scene/scene_tree.h"
#include "game/program_services/touch_input.h"
#include "game/ui_kit/game_ui_state.h"

namespace {

constexpr float DEGREES_A_PIXEL = 0.3f;  // of a finger that turns the view
constexpr float STILL_PX = 5;            // a right click that moved further turned the view
constexpr float TAP = 10, TAKES = 36;    // units: so far a tap moves at most, and so near it means what lies there

}  // namespace

bool BuildPointer::is_covered(const Gui* gui, Vec2 pixel) {
    // Climbs from the topmost control to its parents, as a label may let the pointer through while
    // the panel around it takes it. Pixels are divided by the scale to get the Gui's units.
    for (const Control* c = gui ? gui->control_at(pixel / gui->scale()) : nullptr; c; c = c->parent_control())
        if (c->pointer_mode() == PointerMode::take) return true;
    return false;
}

void BuildPointer::enter() {
    if (auto* input = tree()->service<Input>())
        input->listen(InputStage::early, this, [this](const InputEvent& event) {
            watch(event);
            return false;
        });
}

void BuildPointer::leave_tree() {
    if (auto* input = tree()->service<Input>()) input->stop_listening(this);
}

void BuildPointer::use(bool on) {
    _used = on;
    _aimed = false;
    _turning.reset();
}

void BuildPointer::follow() {
    if (const auto* touch = tree()->service<TouchInput>(); touch && touch->ui_active) return;  // fingers bring it along
    // While the mouse is captured to turn the view, the last pixel stays, so the target does not
    // wander.
    if (const auto* input = tree()->service<Input>(); input && !input->mouse_captured()) _pixel = input->pointer();
}

bool BuildPointer::hovers() const {
    const Gui* gui = tree()->service<Gui>();
    const auto* touch = tree()->service<TouchInput>();
    if (touch && touch->ui_active) return (_finger >= 0 || _aimed) && !is_covered(gui, _pixel);
    // Turning the view counts as hovering even when the Gui reports the pointer as taken.
    return !gui || !gui->pointer_taken() || _turning;
}

void BuildPointer::turn_view(MouseButton by) {
    _turning = by;
    _turned_px = 0;
    // The camera itself takes hold of the pointer for the right button.
    if (by == MouseButton::middle) tree()->service<Input>()->set_mouse_mode(MouseMode::captured);
}

// Releases count wherever they happen.
void BuildPointer::watch(const InputEvent& event) {
    // Relies on the touch kinds standing next to each other in the enum, from touch to
    // touch_cancel.
    if (event.kind >= RawEvent::Kind::touch && event.kind <= RawEvent::Kind::touch_cancel) watch_fingers(event);
    if (!_turning) return;
    // Adds up the path, not the distance from the start: 3 px out and 3 px back make 6, which is
    // more than STILL_PX and no longer a click.
    if (event.kind == RawEvent::Kind::mouse_move) _turned_px += glm::length(event.motion);
    if (!event.is_release(*_turning)) return;
    const bool was_click = *_turning == MouseButton::right && _turned_px <= STILL_PX;
    _turning.reset();
    defer([this] { GameUIState::restore_mouse_mode(*tree()); });
    if (was_click && _used) right_clicked();
}

void BuildPointer::watch_fingers(const InputEvent& event) {
    using Kind = RawEvent::Kind;
    if (event.kind != Kind::touch_move) return event.pressed ? touch(event) : lift(event);
    if (event.finger == _second) {
        if (auto* look = tree()->service<TouchInput>(); look && _used) look->look_delta += event.motion * DEGREES_A_PIXEL;
    } else if (event.finger == _finger && _second < 0) {
        const Gui* gui = tree()->service<Gui>();
        const bool carries = glm::distance(event.position, _touched) > TAP * (gui ? gui->scale() : 1);
        // Once set it stays set, so a finger that returns to its start is still no tap. At a scale
        // of 2 the limit is 20 pixels.
        _moved |= carries;
        _holds |= carries;
        if (_moved) _pixel = event.position + _grip;
    }
}

void BuildPointer::touch(const InputEvent& event) {
    const Gui* gui = tree()->service<Gui>();
    if (_second >= 0 || is_covered(gui, event.position)) return;
    // The second finger marks the first as moved, so lifting that one builds nothing. A third is
    // ignored above.
    if (_finger >= 0) {
        _second = event.finger;
        _moved = true;
        return second_finger();
    }
    _finger = event.finger;
    _moved = false;
    _touched = event.position;
    // Coming down near an aimed spot takes hold of it without a jump: at a scale of 2, within 72
    // pixels, the grip bridges the gap and _pixel stays as it was.
    _holds = _aimed && glm::distance(_pixel, _touched) < TAKES * (gui ? gui->scale() : 1);
    _grip = _holds ? _pixel - _touched : Vec2(0);
    _pixel = _touched + _grip;
}

void BuildPointer::lift(const InputEvent& event) {
    if (event.finger == _second) _second = -1;
    if (event.finger != _finger) return;
    const bool tap = !_moved && event.kind == RawEvent::Kind::touch;
    _aimed = !tap && _holds;  // who only turned the view left nothing there: the next tap means its own place
    // The order matters. _aimed is settled first, since a listener may set it again by aim(true),
    // and _finger is cleared last, since hovers() must still be true while the tap's click looks
    // at the world.
    if (tap && _used) tapped();
    _finger = -1;
}
