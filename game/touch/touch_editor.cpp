/*
 * Lays a bar over the touch controls and lets each control be dragged, or resized by its lower
 * right corner. ready takes the pointer events of all controls, drag turns them into places, and
 * leave_tree gives the controls back. While a finger moves, a place is only shown, through put; at
 * its release it is snapped and handed to TouchPlaces.
 */
#include "game/touch/touch_editor.h"

#include "engine/gui/gui.h"
#include "game/touch/touch_controls.h"
#include "game/ui_kit/widgets.h"

#include <algorithm>

namespace {

constexpr float GRIP = 28, GRIP_SHARE = 0.45f;
// In the order of ThumbPreset: the index in the list is cast to it and back.
constexpr const char* PRESETS[] = {"ui.controls.layout_right", "ui.controls.layout_left", "ui.controls.layout_compact"};

// A side of 100 has a grip of 28, a side of 40 one of 18, so that a small control keeps room to be
// dragged by.
float grip_of(float side) { return std::min(GRIP, side * GRIP_SHARE); }

}  // namespace

TouchEditor::TouchEditor(TouchControls& controls) : Control("TouchEditor"), _controls(controls) {
    fill_parent();
    set_order(1);
}

void TouchEditor::ready() {
    build_bar();
    for (size_t i = 0; i < THUMBS; ++i) take_over(static_cast<Thumb>(i));
    gui()->resized.connect(this, [this](Vec2) { show_all(); });
    show_all();
}

void TouchEditor::leave_tree() {
    for (size_t i = 0; i < THUMBS; ++i) {
        Control& control = _controls.control(static_cast<Thumb>(i));
        // The handlers hold `this`, and the controls live on after the editor.
        control.set_pointer_handler({});
        control.set_tint({});
        if (Node* grip = control.child("Grip")) grip->free();
    }
}

void TouchEditor::build_bar() {
    StyleBox box = UIT::hud_glass_dark(12);
    box.margin = {10, 6};
    _bar = add<Panel>(box, "EditBar");
    _bar->set_anchors({0, 0, 1, 0}, {12, 8, -12, 8});
    auto* row = _bar->add<FlowBox>(Vec2(8));
    add_label(*row, "ui.touch.drag_presets", 12, UIT::C_MUTED)->set_name("TipLabel");
    _preset = UIT::apply_option(row->add<DropDown>("PresetOpt"));
    for (const char* preset : PRESETS) _preset->add_choice(preset);
    _preset->select(static_cast<int>(_controls.places().preset()));
    _preset->chosen.connect(this, [this](int index) {
        _controls.apply_preset(thumb_preset_text(static_cast<ThumbPreset>(index)), false);
        show_all();
    });
    const auto add_way = [&](const char* name, const char* text, ButtonLook look, Callback<void()> deed) {
        add_button(*row, text, look, std::move(deed))->set_name(name);
    };
    add_way("RestoreBtn", "ui.touch.restore", ButtonLook::secondary, [this] { restore(); });
    add_way("SaveBtn", "ui.fac.save", ButtonLook::secondary, [this] { _controls.places().save(); });
    // Later and through the controls, because end_layout_edit frees the editor together with the
    // button whose callback is still running.
    add_way("DoneBtn", "ui.touch.done", ButtonLook::primary,
            [this] { _controls.defer([controls = &_controls] { controls->end_layout_edit(); }); });
}

void TouchEditor::restore() {
    // Saved at once, unlike a choice from the list.
    _controls.apply_preset("right");
    _preset->select(0);
    show_all();
}

// --- the controls ---

void TouchEditor::take_over(Thumb thumb) {
    Control& control = _controls.control(thumb);
    control.set_tint({1.12f, 1.08f, 0.88f});
    control.set_pointer_handler([this, thumb](const PointerEvent& event) {
        drag(thumb, event);
        return true;
    });
    auto* grip = control.add<Panel>(
        StyleBox{.fill = UIT::C_ACCENT.with_alpha(0.85f), .border = UIT::white(0.5f), .border_width = 1, .radius = 5}, "Grip");
    // The press goes through to the control, where drag tells from its position whether the grip
    // was meant.
    grip->set_pointer_mode(PointerMode::ignore);
}

// None below the bar: where it lies over one, that one stands under it for as long.
void TouchEditor::show_all() {
    _controls.arrange();
    const float limit = _bar->rect().y + _bar->rect().h + 8;
    for (size_t i = 0; i < THUMBS; ++i) {
        Control& control = _controls.control(static_cast<Thumb>(i));
        const Rect at = control.rect();
        // Shown only, not given to TouchPlaces: with the bar ending at 48 the limit is 56, and a
        // control kept at 30 stands at 56 until the editor is gone.
        put(static_cast<Thumb>(i), {{at.x, std::max(at.y, limit)}, at.w});
    }
}

void TouchEditor::put(Thumb thumb, const ThumbPlace& place) {
    Control& control = _controls.control(thumb);
    control.place({place.at.x, place.at.y, place.side, place.side});
    if (auto* grip = control.child<Panel>("Grip")) grip->pin({1, 1}, {0, 0}, Vec2(grip_of(place.side)));
}

bool TouchEditor::drag(Thumb thumb, const PointerEvent& event) {
    using Kind = PointerEvent::Kind;
    const Rect at = _controls.control(thumb).rect();
    const auto held = std::find_if(_drags.begin(), _drags.end(), [&](const Drag& d) { return d.thumb == thumb; });
    if (event.kind == Kind::press) {
        const float grip = grip_of(at.w);
        // A second finger on a held control is ignored, but other fingers can drag other controls
        // meanwhile.
        if (held == _drags.end())
            _drags.push_back({event.finger, thumb, event.at.x >= at.w - grip && event.at.y >= at.h - grip, event.at, at.w});
        return true;
    }
    if (held == _drags.end() || held->finger != event.finger) return true;
    // Measured within the control. When dragging, the control follows and the next way starts near
    // zero, so it is added to the present place. When resizing, the corner at the top left stays,
    // so the way counts from the press and is added to the side of that time: 80 and (30, 12) ask
    // for 92.
    const Vec2 screen = gui()->size(), way = event.at - held->grip;
    ThumbPlace place{{at.x, at.y}, at.w};
    if (event.kind == Kind::move) {
        if (held->resizing) place.side = allowed_side(thumb, held->side + std::min(way.x, way.y));
        else place.at += way;
        put(thumb, place);
        return true;
    }
    _drags.erase(held);
    place = snapped(place, screen);
    const float limit = _bar->rect().y + _bar->rect().h + 8;
    // Rounded up, so that it stays on the grid and still clears the bar.
    if (place.at.y < limit) place.at.y = std::ceil(limit / THUMB_SNAP) * THUMB_SNAP;
    put(thumb, place);
    _controls.places().move(thumb, place, screen);
    return true;
}
