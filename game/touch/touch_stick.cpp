/*
 * Follows one finger from press to release and turns its position into a value and a place for the
 * knob. on_pointer() takes hold, moves and lets go; each change of the value passes through
 * set_value(), which stores it, redraws and tells the listeners. The finger's number, kept at the
 * press, decides which later events belong to the hold.
 */
#include "game/touch/touch_stick.h"

#include "engine/gui/painter.h"
#include "game/program_services/touch_input.h"
#include "game/ui_kit/uit.h"

namespace {
constexpr float REACH = 8;  // a press so far outside still counts
constexpr Color BASE{0.08f, 0.14f, 0.11f, 0.5f}, GOLD{0.98f, 0.8f, 0.3f};
}

TouchStick::TouchStick(std::string name) : Control(std::move(name)) { set_pointer_mode(PointerMode::pass); }

Vec2 TouchStick::value_of(Vec2 offset, float radius) {
    if (radius <= 0.001f) return Vec2(0);
    const float pushed = std::min(glm::length(offset) / radius, 1.0f);
    // This also keeps a zero offset from normalize() below, which would give no valid number.
    if (pushed < DEADZONE) return Vec2(0);
    // The way beyond the dead zone is stretched to 0 to 1, so the value does not jump at its edge:
    // pushed 0.575 gives (0.575 - 0.15) / 0.85 = 0.5.
    return glm::normalize(offset) * ((pushed - DEADZONE) / (1 - DEADZONE));
}

void TouchStick::set_value(Vec2 value, Vec2 knob) {
    _value = value;
    _knob = knob;
    redraw();
    value_changed.emit(_value);
}

void TouchStick::let_go() {
    // If nothing was held, listeners hear nothing.
    if (!std::exchange(_held, false)) return;
    _lost_touch = false;
    set_value(Vec2(0), Vec2(0));
}

void TouchStick::show_sprint_ring(bool lit) {
    if (_ring && _ring_lit == lit) return;
    _ring = true;
    _ring_lit = lit;
    redraw();
}

bool TouchStick::on_pointer(const PointerEvent& event) {
    using Kind = PointerEvent::Kind;
    const Vec2 from_middle = event.at - own_size() / 2.0f;
    if (event.kind == Kind::press) {
        const bool by_mouse = event.finger < 0;
        // A held stick refuses a second press. A finger must land on the round or close to it,
        // while the mouse needs only its left button.
        if (_held || (by_mouse ? event.button != MouseButton::left : glm::length(from_middle) > radius() + REACH)) return false;
        _held = true;
        _finger = event.finger;
        _grip = Vec2(0);
    } else if (!_held || event.finger != _finger) {
        return false;
    } else if (event.kind != Kind::move) {
        let_go();
        return true;
    }
    // The first move after keep_hold() sets the grip so that the offset equals the present knob.
    // With the knob at (20, 0) and the finger now at (-30, 0), the grip is (-50, 0) and the offset
    // is still (20, 0).
    if (std::exchange(_lost_touch, false)) _grip = from_middle - _knob;
    const Vec2 offset = from_middle - _grip;
    const float length = glm::length(offset), most = radius();
    // The knob stops at the rim: offset (60, 80) with radius 50 puts it at (30, 40).
    set_value(value_of(offset, most), length > most ? offset * (most / length) : offset);
    return true;
}

void TouchStick::draw(Painter& painter) {
    const Vec2 middle = own_size() / 2.0f;
    const float r = radius();
    if (r <= 1) return;
    const auto ring = [&](float radius, float width, const Color& color) { painter.arc(middle, radius, 0, TAU, width, color); };
    painter.disc(middle, r, BASE);
    ring(r, 2, UIT::white(0.35f));
    if (_ring) {
        // value_of() backwards: the value at which sprinting starts becomes a part of the radius
        // again. A value of 0.8 would lie at 0.15 + 0.8 * 0.85 = 0.83.
        const float from = r * clamp(DEADZONE + TouchInput::SPRINTS_FROM * (1 - DEADZONE), 0.2f, 0.98f);
        ring(from, _ring_lit ? 2.5f : 1.5f, _ring_lit ? GOLD.with_alpha(0.85f) : UIT::white(0.22f));
        if (_ring_lit) ring(r, 3, GOLD.with_alpha(0.45f));
    }
    painter.disc(middle + _knob, 0.38f * r, UIT::C_ACCENT.with_alpha(0.6f));
    painter.arc(middle + _knob, 0.38f * r, 0, TAU, 2, UIT::white(0.55f));
}
