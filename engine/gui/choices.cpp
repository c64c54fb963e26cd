/*
 * Keeps rows of choices, draws and scrolls them, and turns clicks, drags and keys into a selected
 * index. Both controls use the same helpers for adding, finding and drawing rows, and hold
 * `_selected` at -1 or at a valid index. In the list, choose() selects a row and tells `chosen`,
 * while `activated` reports a row that was confirmed. The drop-down puts a temporary list, filled
 * with a copy of its rows, among the popups of the gui. An activated row there closes the list
 * first and is then chosen in the drop-down itself.
 */
#include "engine/gui/choices.h"

#include "engine/gui/default_look.h"
#include "engine/gui/gui.h"
#include "engine/gui/painter.h"

#include <algorithm>

namespace {

constexpr float SIDE = 8, ICON_GAP = 6;
constexpr float DRAG_FROM = 8;  // a finger that moved so far moves the list

// Must agree with draw_choice(), which takes the same 0.7 of the height and the same gap: a row 30
// high needs 21 + 6 = 27 for its icon.
float icon_room(const Choice& choice, float height) { return choice.icon ? height * 0.7f + ICON_GAP : 0; }

void draw_choice(Painter& painter, const Choice& choice, const Rect& row, const TextLook& look) {
    float x = row.x;
    if (choice.icon) {
        const float side = row.h * 0.7f;
        painter.image(choice.icon, {x, row.y + (row.h - side) / 2, side, side});
        x += side + ICON_GAP;
    }
    // The text gets what the icon leaves and ends in an ellipsis beyond that: in a row at x 8, 184
    // wide and 30 high, an icon moves the text to x 35 and leaves it 157.
    const TextBlock text = lay_out(choice.text.str(), look, {.width = row.x + row.w - x, .ellipsis = true});
    painter.text(text, {x, row.y + (row.h - text.size.y) / 2}, look);
}

// A negative id is replaced by the index, which is also what callers get back.
int add_to(std::vector<Choice>& choices, Text text, int id, std::string value, ImagePtr icon) {
    const int index = static_cast<int>(choices.size());
    choices.push_back(Choice{std::move(text), id < 0 ? index : id, std::move(value), std::move(icon), false});
    return index;
}
// The one bounds check for both controls, so -1 or a stale index simply gives nullptr. The pointer
// lasts only until the vector changes.
const Choice* choice_at(const std::vector<Choice>& choices, int index) {
    return index >= 0 && index < static_cast<int>(choices.size()) ? &choices[index] : nullptr;
}
// If an id occurs twice, the first row wins.
int index_of(const std::vector<Choice>& choices, int id) {
    for (size_t i = 0; i < choices.size(); ++i)
        if (choices[i].id == id) return static_cast<int>(i);
    return -1;
}
float widest(const std::vector<Choice>& choices, const TextLook& look, float row_height) {
    float width = 0;
    for (const Choice& c : choices) width = std::max(width, text_width(c.text.str(), look) + icon_room(c, row_height));
    return std::ceil(width);
}

}  // namespace

// --- ListBox ---

ListBox::ListBox(std::string name) : TextControl(std::move(name)) {
    set_pointer_mode(PointerMode::take);
    set_focusable(true);
    set_clipping(true);
}

int ListBox::add_choice(Text text, int id, std::string value, ImagePtr icon) {
    layout_changed();
    return add_to(_choices, std::move(text), id, std::move(value), std::move(icon));
}
void ListBox::set_choices(std::vector<Choice> choices) {
    _choices = std::move(choices);
    // These indices and the offset belong to the old rows and would point at wrong ones among the
    // new.
    _selected = _pointed = -1;
    _offset = 0;
    layout_changed();
}
const Choice* ListBox::choice(int index) const { return choice_at(_choices, index); }
void ListBox::select(int index) {
    _selected = choice_at(_choices, index) ? index : -1;
    redraw();
}
bool ListBox::select_id(int id) {
    // An unknown id clears the selection here, whereas the drop-down keeps its own.
    select(index_of(_choices, id));
    return _selected >= 0;
}

// The way for pointer and keys: disabled rows and places outside the list are refused. `chosen`
// comes after select(), so its handlers already read the new index.
void ListBox::choose(int index) {
    const Choice* choice = choice_at(_choices, index);
    if (!choice || choice->disabled) return;
    select(index);
    chosen(index);
}

// Three rows with the second one selected give "A | [B] | C".
std::string ListBox::spoken() const {
    std::string all;
    for (int i = 0; i < count(); ++i) {
        if (i) all += " | ";
        all += i == _selected ? "[" + _choices[i].text.str() + "]" : _choices[i].text.str();
    }
    return all;
}

const StyleBox& ListBox::default_box(ControlState state) const { return default_look().field[static_cast<size_t>(state)]; }
float ListBox::content_width() const { return widest(_choices, _look, row_height()) + 2 * SIDE; }
// Asks for three rows at most; a longer list scrolls unless its container grants it more.
float ListBox::content_height(float) const { return row_height() * std::min(count(), 3); }

// Ten rows of 30 in a view of 120 can scroll by 180. Rows that all fit give 0, which the wheel and
// the bar take as nothing to scroll.
float ListBox::most_offset() const { return std::max(0.0f, row_height() * count() - (own_size().y - box().inner().y())); }

void ListBox::scroll_to(float offset) {
    _offset = clamp(offset, 0.0f, most_offset());
    redraw();
}

// The index is not checked, so the place of a row can be asked for before it exists; open() reads
// the row height this way.
Rect ListBox::row_rect(int index) const {
    const Sides inner = box().inner();
    return {inner.left, inner.top + row_height() * index - _offset, own_size().x - inner.x(), row_height()};
}

void ListBox::show_row(int index) {
    size();
    const float top = row_height() * index, view = own_size().y - box().inner().y();
    // Moves no further than needed. For row 6 with rows of 30 and a view of 120, the offset must
    // lie from 90 to 180: from 0 it goes to 90, from 100 it stays.
    scroll_to(clamp(_offset, top + row_height() - view, top));
}

int ListBox::row_at(Vec2 point) const {
    const float y = point.y - box().inner().top + _offset;
    // Floor instead of a plain cast, which rounds towards zero: a point 5 above the first row
    // would otherwise hit row 0 rather than give -1.
    const int row = static_cast<int>(std::floor(y / row_height()));
    return choice_at(_choices, row) ? row : -1;
}

void ListBox::draw(Painter& painter) {
    const Sides inner = box().inner();
    // The size or the rows may have changed since the last scroll, so the offset is brought back
    // into range before anything is placed by it.
    _offset = clamp(_offset, 0.0f, most_offset());
    painter.clip({inner.left, inner.top, own_size().x - inner.x(), own_size().y - inner.y()});
    const DefaultLook& plain = default_look();
    // Only rows that can be seen are drawn. The 2 extra make up for rows cut off at the top and
    // bottom: at offset 45, with rows of 30 and a height of 120, rows 1 to 6 are drawn.
    const int first = static_cast<int>(_offset / row_height()),
              last = std::min(count(), first + static_cast<int>(own_size().y / row_height()) + 2);
    for (int i = first; i < last; ++i) {
        const Rect row = row_rect(i);
        if (i == _selected) painter.box({.fill = plain.chosen, .radius = 4}, row);
        else if (i == _pointed) painter.box({.fill = plain.pointed, .radius = 4}, row);
        TextLook look = _look;
        // Disabled goes before selected, so a disabled row that code has selected still looks
        // disabled.
        look.color = text_color(_choices[i].disabled ? ControlState::disabled
                                    : i == _selected ? ControlState::pressed
                                    : i == _pointed  ? ControlState::hover
                                                     : ControlState::normal);
        draw_choice(painter, _choices[i], {row.x + SIDE, row.y, row.w - 2 * SIDE, row.h}, look);
    }
    painter.unclip();
}

void ListBox::draw_over(Painter& painter) {
    // Also keeps the division by most_offset() below from dividing by zero.
    if (most_offset() <= 0) return;
    const Sides inner = box().inner();
    // The grabber is to the track as the view is to all rows: a view of 120 over 300 gives 48. At
    // offset 90 of 180 it starts 36 down, half of the free 72.
    const float view = own_size().y - inner.y(), grabber = std::max(16.0f, view * view / (row_height() * count()));
    const Rect track{own_size().x - inner.right - _bar.thickness, inner.top, _bar.thickness, view};
    painter.box(_bar.track, track, _bar.opacity);
    painter.box(_bar.grabber, {track.x + 1, track.y + (view - grabber) * _offset / most_offset(), track.w - 2, grabber}, _bar.opacity);
}

bool ListBox::on_pointer(const PointerEvent& event) {
    switch (event.kind) {
    case PointerEvent::Kind::wheel:
        // A list with nothing to scroll leaves the wheel event unhandled.
        if (most_offset() <= 0) return false;
        scroll_to(_offset + event.steps.y * row_height() * 2);
        return true;
    case PointerEvent::Kind::press:
        if (event.button != MouseButton::left) return false;
        // A press only takes notes; the row is chosen on release, because the press may still turn
        // into a drag.
        _pressed = true;
        _dragged = false;
        _clicks = event.clicks;
        _press_offset = _offset;
        _press_y = event.at.y;
        return true;
    case PointerEvent::Kind::move: {
        // Once `_dragged` is set it holds until the next press, so a finger that returns to its
        // start still chooses nothing.
        if (_pressed && event.finger >= 0 && (_dragged || std::fabs(event.at.y - _press_y) > DRAG_FROM)) {
            _dragged = true;
            // Counted from the press and not from the last move, so rows stay under the finger:
            // pressed at y 100 with offset 50, then moved to 80, gives 70.
            scroll_to(_press_offset + _press_y - event.at.y);
            return true;
        }
        const int row = event.inside ? row_at(event.at) : -1;
        if (row != _pointed) redraw();
        _pointed = row;
        return true;
    }
    default: {
        if (!std::exchange(_pressed, false) || _dragged || event.kind == PointerEvent::Kind::cancel || !event.inside) return true;
        const int row = row_at(event.at);
        // Handlers of `chosen` may destroy the list, so it is checked before its members are read
        // again.
        const Weak<ListBox> alive = this;
        if (row >= 0) choose(row);
        // A row that choose() refused is not activated either, unless it was selected before.
        if (alive && row >= 0 && row == _selected && (_one_click || _clicks > 1)) activated(row);
        return true;
    }
    }
}

bool ListBox::on_key(const InputEvent& event) {
    if (!focused() || event.kind != RawEvent::Kind::key || !event.pressed || _choices.empty()) return false;
    int to = _selected;
    // One row less than fits, so a row of the old page stays in view: a view of 120 with rows of
    // 30 moves by 3.
    const int page = std::max(1, static_cast<int>((own_size().y - box().inner().y()) / row_height()) - 1);
    switch (event.place) {
    case Key::up: to = std::max(0, _selected - 1); break;
    // With nothing selected, -1 + 1 leads to the first row. Going past the end is cut off below.
    case Key::down: to = _selected + 1; break;
    case Key::page_up: to = std::max(0, _selected - page); break;
    case Key::page_down: to = _selected + page; break;
    case Key::home: to = 0; break;
    case Key::end: to = count() - 1; break;
    case Key::enter:
    case Key::pad_enter:
    case Key::space:
        if (_selected >= 0 && !event.repeated) activated(_selected);
        return true;
    default: return false;
    }
    to = std::min(to, count() - 1);
    // Scrolling comes before choose(), whose handlers may destroy the list. At either end the row
    // does not change, so `chosen` stays quiet.
    show_row(to);
    if (to != _selected) choose(to);
    return true;
}

// --- DropDown ---

// Fills the screen behind an open list: a press beside the list closes it, and so does Escape.
class DropDown::Ground : public Control {
public:
    explicit Ground(DropDown* owner) : Control("DropDownGround"), _owner(owner) {
        fill_parent();
        set_pointer_mode(PointerMode::take);
        clicked.connect(owner, &DropDown::close);
    }

private:
    bool on_key(const InputEvent& event) override {
        if (!event.is_press(Key::escape) || !_owner) return false;
        _owner->close();
        return true;
    }
    // Weak, because the ground lives among the popups of the gui and not below the drop-down, so
    // it does not share its lifetime.
    Weak<DropDown> _owner;
};

DropDown::DropDown(std::string name) : TextControl(std::move(name)) {
    set_pointer_mode(PointerMode::take);
    set_pointer_shape(PointerShape::hand);
    set_focusable(true);
}

int DropDown::add_choice(Text text, int id, std::string value, ImagePtr icon) {
    layout_changed();
    const int index = add_to(_choices, std::move(text), id, std::move(value), std::move(icon));
    // The first row added becomes the selection, without an event, so a filled drop-down does not
    // start out blank.
    if (_selected < 0) _selected = index;
    return index;
}
void DropDown::clear_choices() {
    // Closed first, since an open list would go on offering indices of rows that are gone.
    close();
    _choices.clear();
    _selected = -1;
    layout_changed();
}
const Choice* DropDown::choice(int index) const { return choice_at(_choices, index); }
void DropDown::select(int index) {
    _selected = choice_at(_choices, index) ? index : -1;
    redraw();
}
bool DropDown::select_id(int id) {
    const int index = index_of(_choices, id);
    if (index >= 0) select(index);
    return index >= 0;
}
// Indexing needs only the test for -1, as add_choice(), select() and clear_choices() leave no
// other invalid index.
int DropDown::selected_id() const { return _selected >= 0 ? _choices[_selected].id : -1; }
std::string DropDown::selected_value() const { return _selected >= 0 ? _choices[_selected].value : std::string(); }

void DropDown::choose(int index) {
    const Choice* choice = choice_at(_choices, index);
    // Unlike in the list, choosing the selected row again tells nothing.
    if (!choice || choice->disabled || index == _selected) return;
    select(index);
    chosen(index);
}

std::string DropDown::spoken() const { return _selected >= 0 ? _choices[_selected].text.str() : std::string(); }

void DropDown::open() {
    if (is_open() || !gui() || disabled() || _choices.empty()) return;
    auto* ground = gui()->popups().add<Ground>(this);
    _ground = ground;
    auto* list = ground->add<ListBox>("DropDownList");
    list->set_font_size(_look.size);
    list->set_text_color(text_color(ControlState::normal));
    StyleBox look = box();
    look.fill.a = 1;  // nothing of the window shines through the rows
    look.margin = 4;
    look.shadow = {0, 0, 0, 0.45f};
    look.shadow_size = 12;
    look.shadow_offset = {0, 4};
    list->set_box(look);
    list->set_choices(_choices);
    list->select(_selected);

    const Rect own = screen_rect();
    // The 8 is the margin of 4 set above, twice. The 6 keeps 2 between list and drop-down and 4 to
    // the edge of the screen.
    const float whole = list->row_rect(1).h * count() + 8, below = gui()->size().y - own.y - own.h - 6, above = own.y - 6;
    // Opens downwards if all rows fit or there is no more room above. On a screen 600 high, a
    // drop-down at y 400 and 30 high has 164 below and 394 above, so a list of 308 goes up, to y
    // 90.
    const bool down = whole <= below || below >= above;
    const float height = std::min(whole, down ? below : above), width = std::max(own.w, list->min_size().x);
    // A list wider than the drop-down is shifted left where it would pass the right edge of the
    // screen.
    list->place({std::min(own.x, gui()->size().x - width), down ? own.y + own.h + 2 : own.y - height - 2, width, height});
    // Must follow place(), because scrolling depends on the height the list has got.
    if (_selected >= 0) list->show_row(_selected);

    list->set_one_click(true);
    // Only `activated` is connected: arrow keys move the selection within the list, and the
    // drop-down changes on a click or Enter. Closing first means handlers of `chosen` find it
    // closed and may open it again.
    list->activated.connect(this, [this](int index) {
        close();
        choose(index);
    });
    gui()->set_focus(list, gui()->focus_shown());
    redraw();
}

void DropDown::close() {
    if (!_ground) return;
    // Emptied before anything else happens, so a nested close() returns at once and is_open() is
    // already false.
    Control* ground = std::exchange(_ground, nullptr).get();
    // Has to be asked before free(). Focus goes back to the drop-down only if it was inside the
    // list, so closing takes it from no other control.
    const bool had_keyboard = gui() && gui()->focused() && gui()->focused()->is_below(ground), by_key = gui() && gui()->focus_shown();
    ground->free();
    if (had_keyboard) gui()->set_focus(this, by_key);
    redraw();
}

void DropDown::left() {
    // The ground is no child of this control and would stay behind on the screen.
    close();
    TextControl::left();
}

ControlState DropDown::state() const {
    return disabled() ? ControlState::disabled : is_open() ? ControlState::pressed : hovered() ? ControlState::hover : ControlState::normal;
}
const StyleBox& DropDown::default_box(ControlState state) const { return default_look().button[static_cast<size_t>(state)]; }

// Measured over all choices, so the width does not jump with the selection. The 1.6 leaves room
// for the arrow, for which draw() keeps 1.28 of the font size.
float DropDown::content_width() const { return widest(_choices, _look, _look.size * 1.3f) + _look.size * 1.6f; }
float DropDown::content_height(float) const { return std::ceil(Fonts::book().line_height(_look.face) * _look.size); }

void DropDown::draw(Painter& painter) {
    const Sides inner = box().inner();
    const Rect room{inner.left, inner.top, own_size().x - inner.x(), own_size().y - inner.y()};
    const TextLook look = look_now();
    const float arrow = look.size * 0.32f;
    if (const Choice* choice = choice_at(_choices, _selected))
        draw_choice(painter, *choice, {room.x, room.y, room.w - arrow * 4, room.h}, look);
    // Half an arrow below the middle, since the strokes rise a whole arrow from the tip; this
    // centres the sign in height.
    const Vec2 tip(room.x + room.w - arrow, room.y + room.h / 2 + arrow * 0.5f);
    painter.line({tip + Vec2(-arrow, -arrow), tip, tip + Vec2(arrow, -arrow)}, std::max(1.2f, look.size * 0.11f), look.color);
}

bool DropDown::on_pointer(const PointerEvent& event) {
    if (event.kind == PointerEvent::Kind::wheel || event.kind == PointerEvent::Kind::move) return false;
    // Works on release, so a press that is dragged off the control does nothing.
    if (event.kind == PointerEvent::Kind::release && event.inside && event.button == MouseButton::left) is_open() ? close() : open();
    return true;
}

bool DropDown::on_key(const InputEvent& event) {
    if (!focused() || event.kind != RawEvent::Kind::key || !event.pressed) return false;
    switch (event.place) {
    case Key::enter:
    case Key::pad_enter:
    case Key::space:
    case Key::down:
        // A held key does not open the list again after it was closed.
        if (!event.repeated) open();
        return true;
    default: return false;
    }
}
