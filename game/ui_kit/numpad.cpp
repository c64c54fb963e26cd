/*
 * Puts a pad of keys on the screen for whichever bound field has the focus. bind() listens to a
 * field's focus; gaining it leads to show_for(), which remembers the field and places the pad, and
 * losing it leads to hide(). Each key goes through press() into the remembered field. Apart from
 * the pad, typed text that is no number is reported with a toast, with or without a touched
 * screen.
 */
#include "game/ui_kit/numpad.h"

#include "base/typed_number.h"
#include "engine/gui/gui.h"
#include "engine/scene/scene_tree.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/widgets.h"

namespace {
constexpr const char* KEYS[] = {"1", "2", "3", "4", "5", "6", "7", "8", "9", ".", "0", "DEL"};
constexpr float EDGE = 16;
}  // namespace

Numpad::Numpad() : GuiLayer(150, "Numpad") { set_shown(false); }

void Numpad::enter() {
    // The keys are built once, even if the pad enters a tree again.
    if (_panel) return;
    _panel = add<Panel>(UIT::hud_farm_panel(), "Pad");
    auto* rows = _panel->add<ColumnBox>(static_cast<float>(UIT::hud_pxi(6)));
    auto* keys = rows->add<GridBox>(3, Vec2(static_cast<float>(UIT::hud_pxi(6))));
    const auto style = [](Button* button, float width) {
        button->set_min_size({UIT::hud_px(width), UIT::hud_px(44)});
        // A key that took the focus would take it from the field, and that loss would hide the pad
        // at the first press.
        button->set_focusable(false);
    };
    for (const char* key : KEYS) style(add_button(*keys, Text::plain(key), ButtonLook::secondary, [this, key] { press(key); }), 56);
    style(add_button(
              *rows, "ui.numpad.ok", ButtonLook::gold,
              [this] {
        // Leaving the field may already hide the pad through bind()'s listener. The second hide()
        // does no harm, and it is needed when the field is gone.
        if (TextField* field = _field.get()) field->unfocus();
        hide();
              }),
          180);
}

std::optional<int64_t> typed_amount(const Node* from, const std::string& typed) {
    const auto amount = typed_number(typed);
    if (!amount) toast(from, ToastKind::warn, {"ui.numpad.not_a_number", {typed}});
    return amount;
}

// When it is left the field has put the old number back already: what was typed is kept here.
void tell_wrong_numbers(TextField& field) {
    // Shared by the three listeners below, and kept alive by them after this function has
    // returned.
    const auto typed = std::make_shared<std::string>();
    const auto tell = [&field, typed] {
        // Emptied while it is read, so Enter followed by leaving the field tells only once. Blank
        // text is not reported.
        if (const std::string last = std::exchange(*typed, {}); !trimmed(last).empty()) typed_amount(&field, last);
    };
    field.changed.connect(&field, [typed](const std::string& text) { *typed = text; });
    field.entered.connect(&field, [tell](const std::string&) { tell(); });
    field.focus_changed.connect(&field, [tell](bool has_it) {
        if (!has_it) tell();
    });
}

void Numpad::bind(TextField* field) {
    if (!field) return;
    tell_wrong_numbers(*field);
    if (!UIT::touched_screen()) return;
    field->set_keyboard(KeyboardKind::none);
    field->focus_changed.connect(field, [field](bool has_it) {
        // Looked up at each change of focus, because the field may not be in a tree yet when it is
        // bound.
        Numpad* pad = field->tree() ? field->tree()->service<Numpad>() : nullptr;
        if (!pad) return;
        if (has_it) pad->show_for(field);
        else if (pad->_field.get() == field) pad->hide();
    });
}

void Numpad::show_for(TextField* field) {
    _field = field;
    set_shown(true);
    stand_beside(*field);
}

void Numpad::hide() {
    _field = nullptr;
    set_shown(false);
}

// At the bottom's middle, unless that covers the window with the field: then at the side with more room, or at the top.
void Numpad::stand_beside(const Control& field) {
    // Climbs to the outermost parent that does not fill the screen, and takes that for the window.
    // The 1 allows for rounding.
    const Control* window = &field;
    while (const Control* outer = window->parent_control()) {
        const Vec2 size = outer->size(), screen = field.gui() ? field.gui()->size() : size;
        if (size.x >= screen.x - 1 && size.y >= screen.y - 1) break;
        window = outer;
    }
    const Rect taken = window->screen_rect();
    const Vec2 screen = field.gui() ? field.gui()->size() : Vec2(0), own = _panel->min_size();
    const float edge = UIT::hud_px(EDGE);
    // On a screen 720 high, a window ending at 500 leaves room for a pad of 200 with an edge of
    // 16, since 716 fits.
    if (taken.y + taken.h + own.y + edge <= screen.y) return _panel->pin({0.5f, 1}, {0, -edge});
    const float left = taken.x, right = screen.x - taken.x - taken.w;
    // A window from 200 to 800 on a width of 1280 leaves 200 and 480, so a pad 240 wide goes to
    // the right.
    if (std::max(left, right) >= own.x + edge) return _panel->pin({right >= left ? 1.0f : 0.0f, 0.5f}, {right >= left ? -edge : edge, 0});
    // On a phone it covers something anyway, but never the field itself.
    const Rect typed = field.screen_rect();
    // The pad takes the half of the screen away from the field, normally at the right. If it is
    // tall enough to reach the field even so, it goes to the side away from the field's middle.
    const bool below_middle = typed.y > screen.y / 2,
               reaches_it = own.y + 2 * edge > (below_middle ? typed.y : screen.y - typed.y - typed.h);
    const bool at_left = reaches_it && typed.x + typed.w / 2 > screen.x / 2;
    _panel->pin({at_left ? 0.0f : 1.0f, below_middle ? 0.0f : 1.0f}, {at_left ? edge : -edge, below_middle ? edge : -edge});
}

void Numpad::press(const std::string& key) {
    TextField* field = _field.get();
    if (!field) return hide();
    if (key != "DEL") return field->insert(key);
    // Without a selection the character before the caret is selected, so one erase serves both
    // cases. At the very start there is nothing to remove.
    if (field->selected().empty() && field->caret() > 0) field->select(field->caret() - 1, field->caret());  // digits are one byte
    field->erase_selection();
}
