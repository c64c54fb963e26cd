#include "engine/gui/containers.h"
#include "engine/gui/gui.h"
#include "engine/gui/text_controls.h"

#include "engine/gui/default_look.h"

namespace {
constexpr float SHOWN_AFTER_S = 0.45f, WIDEST = 320;

Control* with_tip(Control* control) {
    while (control && control->tooltip().empty()) control = control->parent_control();
    return control;
}
}  // namespace

// Whoever presses something knows it, and looks at what that changes around it.
void Gui::end_tooltip() {
    if (_tip) _tip->free();
    _tip_of = with_tip(_hovered.get());
    _rest_s = -INFINITY;
}

// The tip of the nearest control that has one, once the pointer has rested on it for a moment.
void Gui::run_tooltip(float delta_s) {
    Control* owner = with_tip(_hovered.get());
    if (owner != _tip_of.get()) {
        if (_tip) _tip->free();
        _tip_of = owner;
        _rest_s = 0;
    }
    if (!owner || _tip || !_held.empty() || (_rest_s += delta_s) < SHOWN_AFTER_S) return;

    auto* tip = _popups->add<Panel>(default_look().tip, "Tooltip");
    tip->set_pointer_mode(PointerMode::ignore);
    auto* label = tip->add<Label>(owner->_tooltip);
    label->set_font_size(13);
    if (label->min_size().x > WIDEST) {
        label->set_wrap(true);
        label->set_min_width(WIDEST);
    }
    const Vec2 size = tip->min_size(), room = _size - size;
    Vec2 at = _pointer + Vec2(12, 20);
    if (at.y > room.y) at.y = _pointer.y - size.y - 6;
    tip->place({clamp(at.x, 0.0f, std::max(0.0f, room.x)), std::max(0.0f, at.y), size.x, size.y});
    _tip = tip;
    lay_out();
}
