#include "game/build_mode/build_pointer.h"

#include "engine/gui/gui.h"
#include "engine/scene/scene_tree.h"
#include "game/program_services/touch_input.h"
#include "game/ui_kit/game_ui_state.h"

namespace {

constexpr float DEGREES_A_PIXEL = 0.3f;  // of a finger that turns the view
constexpr float STILL_PX = 5;            // a right click that moved further turned the view

// By something that takes the pointer, whether or not a mouse hovers there.
bool covered(const Gui* gui, Vec2 pixel) {
    for (const Control* c = gui ? gui->control_at(pixel / gui->scale()) : nullptr; c; c = c->parent_control())
        if (c->pointer_mode() == PointerMode::take) return true;
    return false;
}

}  // namespace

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
    _turning.reset();
}

void BuildPointer::follow() {
    if (const auto* input = tree()->service<Input>(); input && !input->mouse_captured()) _pixel = input->pointer();
}

bool BuildPointer::hovers() const {
    const Gui* gui = tree()->service<Gui>();
    if (gui && gui->pointer_taken() && !_turning) return false;
    const auto* touch = tree()->service<TouchInput>();
    return !touch || !touch->ui_active || (_finger >= 0 && !covered(gui, _pixel));
}

void BuildPointer::turn_view(MouseButton by) {
    _turning = by;
    _turned_px = 0;
    // The camera itself takes hold of the pointer for the right button.
    if (by == MouseButton::middle) tree()->service<Input>()->set_mouse_mode(MouseMode::captured);
}

// Releases count wherever they happen.
void BuildPointer::watch(const InputEvent& event) {
    if (event.kind >= RawEvent::Kind::touch && event.kind <= RawEvent::Kind::touch_cancel) watch_fingers(event);
    if (!_turning) return;
    if (event.kind == RawEvent::Kind::mouse_move) _turned_px += glm::length(event.motion);
    if (!event.is_release(*_turning)) return;
    const bool was_click = *_turning == MouseButton::right && _turned_px <= STILL_PX;
    _turning.reset();
    defer([this] { GameUIState::restore_mouse_mode(*tree()); });
    if (was_click && _used) right_clicked();
}

// One finger carries, and builds where it is lifted; a second one turns the view.
void BuildPointer::watch_fingers(const InputEvent& event) {
    using Kind = RawEvent::Kind;
    if (event.kind == Kind::touch && event.pressed && _finger < 0 && !covered(tree()->service<Gui>(), event.position))
        _finger = event.finger;
    auto* touch = tree()->service<TouchInput>();
    if (event.kind == Kind::touch_move && _finger >= 0 && event.finger != _finger && _used && touch)
        touch->look_delta += event.motion * DEGREES_A_PIXEL;
    if (event.finger != _finger || event.pressed || (event.kind != Kind::touch && event.kind != Kind::touch_cancel)) return;
    if (event.kind == Kind::touch && _used) lifted();
    _finger = -1;
}
