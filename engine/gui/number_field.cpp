#include "engine/gui/text_field.h"

#include "base/typed_number.h"

#include <algorithm>

NumberField::NumberField(int64_t low, int64_t high, int64_t step, std::string name)
    : TextField(Text(), std::move(name)), _low(low), _high(std::max(low, high)), _step(step), _value(low) {
    set_keyboard(KeyboardKind::number);
    set_value(low);
    changed.connect(this, [this](const std::string&) {
        if (_at_once && typed() != _value) value_changed(_value = typed());
    });
}

void NumberField::set_value(int64_t value) {
    _value = clamp(value, _low, _high);
    set_text(std::to_string(_value));
}

void NumberField::set_bounds(int64_t low, int64_t high) {
    _low = low;
    _high = std::max(low, high);
    // What is being typed stays; it is held to the bounds when it counts.
    if (focused()) _value = clamp(_value, _low, _high);
    else set_value(_value);
}

void NumberField::take(int64_t value) {
    const int64_t before = _value;
    set_value(value);
    if (_value != before) value_changed(_value);
}

int64_t NumberField::typed() const {
    const auto number = typed_number(text());
    return number ? clamp(*number, _low, _high) : _value;
}

// Anything but a number puts the old one back.
void NumberField::count_typed() { take(typed()); }

// The press that enters it places no caret; a later one does.
bool NumberField::on_pointer(const PointerEvent& event) {
    const bool enters = event.kind == PointerEvent::Kind::press && event.button == MouseButton::left && !focused();
    return enters || TextField::on_pointer(event);
}

bool NumberField::on_key(const InputEvent& event) {
    if (focused() && event.kind == RawEvent::Kind::key && event.pressed) {
        if (event.place == Key::up || event.place == Key::down) {
            count_typed();
            take(_value + (event.place == Key::up ? _step : -_step));
            return true;
        }
        if (event.place == Key::enter || event.place == Key::pad_enter) count_typed();
        // No number has letters: they are commands, the one that closes the window above all.
        if (event.place >= Key::a && event.place <= Key::z && !event.ctrl && !event.alt && !event.meta) {
            unfocus();
            return false;
        }
    }
    return TextField::on_key(event);
}

void NumberField::insert(std::string_view typed) {
    if (text() == "0") select_all();
    TextField::insert(typed);
}

void NumberField::on_focus(bool has_it) {
    TextField::on_focus(has_it);
    if (has_it) select_all();
    else count_typed();
}
