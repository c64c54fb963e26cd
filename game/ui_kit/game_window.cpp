#include "game/ui_kit/game_window.h"

#include "engine/gui/default_look.h"
#include "engine/gui/gui.h"
#include "engine/scene/scene_tree.h"
#include "game/common/session_service.h"
#include "game/program_services/game_locale.h"
#include "game/ui_kit/display_settings.h"
#include "game/ui_kit/fold_box.h"
#include "game/ui_kit/game_ui_state.h"
#include "game/ui_kit/icon_catalog.h"
#include "game/ui_kit/widgets.h"

#include <algorithm>

GameWindow::GameWindow(std::string name, WindowPlan plan) : GuiLayer(plan.layer, std::move(name)), _plan(std::move(plan)) {
    set_shown(false);
    keep_focus();  // also where no dark ground lies between it and the chat's field
}

GameWindow* GameWindow::uppermost(SceneTree& tree) {
    GameWindow* top = nullptr;
    for (Node* node : tree.group(id("blocks_gameplay"))) {
        auto* window = dynamic_cast<GameWindow*>(node);
        if (window && window->is_open() && (!top || window->number() >= top->number())) top = window;
    }
    return top;
}

namespace {

constexpr float MESSAGE_ROW = 34;

// What the player's hand has done to controls that are about to be made anew.
struct Touched {
    std::vector<Vec2> scrolled;  // as shares of the way
    std::vector<std::string> typed;
};

template <class T, class Visit> void visit_all(const Node& from, Visit visit) {
    for (Node* child : from.children()) {
        if (T* found = dynamic_cast<T*>(child)) visit(*found);
        visit_all<T>(*child, visit);
    }
}

Touched touched_in(const Node& frame) {
    Touched all;
    visit_all<ScrollBox>(frame, [&](ScrollBox& box) { all.scrolled.push_back(box.offset() / glm::max(box.most_offset(), Vec2(1))); });
    visit_all<TextField>(frame, [&](TextField& field) { all.typed.push_back(field.text()); });
    return all;
}

void touch_again(const Node& frame, const Touched& before) {
    size_t box_at = 0, field_at = 0;
    visit_all<TextField>(frame, [&](TextField& field) {
        if (field_at < before.typed.size() && field.text().empty()) field.set_text(before.typed[field_at]);
        ++field_at;
    });
    visit_all<ScrollBox>(frame, [&](ScrollBox& box) {
        if (box_at < before.scrolled.size()) box.set_offset(before.scrolled[box_at] * box.most_offset());
        ++box_at;
    });
}

// The window's content where fingers play: it scrolls as soon as the screen leaves it less room than it needs.
class WindowScroll : public ScrollBox {
public:
    WindowScroll() : ScrollBox("WindowScroll") {
        set_directions(true, true);
        UIT::apply_v_scroll(this);
        set_grow(1, 1);
    }
    void set_most(Vec2 most) {
        if (std::exchange(_most, most) != most) layout_changed();
    }

private:
    float content_width() const override { return std::min(Container::content_width(), _most.x); }
    float content_height(float width) const override { return std::min(Container::content_height(width), _most.y); }
    Vec2 _most{INFINITY};
};

// Everything that is baked into controls.
float made_for() { return UIT::ui_scale() + 10 * UIT::hud_size() + least_sizes().pressed; }

// What the window is there for stays in sight: the line called "Foot", or else the last one if it is all buttons.
bool all_buttons(const Control* line) {
    if (dynamic_cast<const Button*>(line)) return true;
    if (!dynamic_cast<const RowBox*>(line) || line->controls().empty()) return false;
    return std::all_of(line->controls().begin(), line->controls().end(), [](const Control* c) { return dynamic_cast<const Button*>(c); });
}

}  // namespace

void GameWindow::make() {
    _low = lies();
    if (_plan.dimmed) {
        _ground = UIT::add_backdrop(*this);
        if (_plan.clear_ground) _ground->set_color(Color(0, 0, 0, 0));
        if (_plan.close_on_ground)
            _ground->clicked.connect(this, [this] {
                if (!busy()) close_by_ground(_ground->gui()->pressed_at());
            });
    }
    _frame = add<Panel>(UIT::pause_glass(RADIUS, static_cast<float>(UIT::pxi(UIT::small_screen() ? 14 : 20))), "Frame");
    _frame->set_shown(_frame_shown);
    auto* rows = _frame->add<ColumnBox>(UIT::px(14));
    if (!_plan.title.empty()) make_title_row(*rows);
    const bool scrolls = least_sizes().pressed > 0;
    Node& room = scrolls ? *static_cast<Node*>(rows->add<WindowScroll>()) : *rows;
    _body = room.add<ColumnBox>(UIT::px(12), "Body");
    _body->set_grow(1, 1);
    build(*_body);
    if (scrolls && _body->controls().size() > 1) {
        Control* foot = _body->child<Control>("Foot");
        if (!foot && all_buttons(_body->controls().back())) foot = _body->controls().back();
        if (foot) rows->insert(foot->take_out(), nullptr);
    }
    fit();
    Gui* gui = tree()->service<Gui>();
    if (gui && _made_at == 0)
        gui->resized.connect(this, [this, width = gui->size().x](Vec2 size) mutable {
            fit();
            const bool turned = std::exchange(width, size.x) != size.x;  // a keyboard changes only the height
            if (_open && turned && lies() != _low) defer([this] { make_anew(); });
        });
    _made_at = made_for();
    _made_in = translations().revision();
}

// Letters and boxes keep the scale at which they were made, and numbers the language.
void GameWindow::make_anew() {
    if (!_frame || (_made_at == made_for() && _made_in == translations().revision() && _low == lies())) return;
    const Touched before = touched_in(*_frame);
    if (_ground) _ground->free();
    _frame->free();
    _guide = nullptr;
    Node* above = first_child();  // a question, perhaps
    make();
    if (above) {
        _frame->move_before(above);
        if (_ground) _ground->move_before(_frame);
    }
    if (!_open) return;
    remade();
    refresh();
    touch_again(*_frame, before);
}

void GameWindow::make_title_row(ColumnBox& rows) {
    auto* row = rows.add<RowBox>(UIT::px(10), "TitleRow");
    _title_row = row;
    _icon = _plan.icon.empty() ? nullptr : add_hud_icon(*row, _plan.icon, 28);
    if (_icon) _icon->set_align(Align::fill, Align::center);
    set_icon(_icon_of);
    _title = add_label(*row, _plan.title, 20, UIT::C_LOBBY_CREAM);
    _title->set_face(FontFace::bold);
    _title->set_ellipsis(true);
    _title->set_grow(1);
    // On a phone held upright, and in a small window, it has a row of its own: beside it no title can be read.
    const bool below = UIT::small_screen() ? !lies() : _plan.width < 520 && _plan.height == 0;
    _guide = (below ? static_cast<Node&>(rows) : *row)
                 .add<Panel>(StyleBox{.fill = {0.08f, 0.16f, 0.11f, 0.96f},
                                      .border = UIT::C_GOLD,
                                      .border_width = 2,
                                      .radius = 10,
                                      .margin = {UIT::px(12), UIT::px(5)}},
                             "GuideLine");
    _guide->set_align(below ? Align::start : Align::end, Align::center);
    _guide_words = add_label(*_guide, {}, 15, UIT::C_LOBBY_CREAM);
    if (_plan.closable) add_close_button(*row, [this] { close_by_button(); });
    set_guide_line(_guide_line);
}

void GameWindow::set_guide_line(Text line) {
    _guide_line = std::move(line);
    if (!_guide) return;
    _guide_words->set_text(_guide_line);
    _guide->set_shown(!_guide_line.empty());
}

bool GameWindow::lies() const {
    const Gui* gui = tree() ? tree()->service<Gui>() : nullptr;
    return gui && UIT::phone_lies(gui->size());
}

RowBox& GameWindow::head_row(ColumnBox& body) {
    if (!_low || !_title_row) return *body.add<FoldBox>(UIT::px(14));
    auto* row = _title_row->add<RowBox>(UIT::px(10));
    row->move_before(_guide);
    return *row;
}

RowBox& GameWindow::columns(ColumnBox& body, float gap) {
    RowBox* row = _low ? body.add<RowBox>(UIT::px(gap)) : body.add<FoldBox>(UIT::px(gap));
    row->set_grow(1, 1);
    return *row;
}

Rect GameWindow::beside_title() const {
    if (!_title) return {};
    const Rect row = _title->screen_rect();
    const float words = std::min(text_width(_title->text().str(), _title->text_look()), row.w);
    return {row.x + words, row.y, row.w - words, row.h};
}

// As large as planned, and never larger than the screen. Above it a phone held upright has room for short messages.
void GameWindow::fit() {
    const Gui* gui = tree() ? tree()->service<Gui>() : nullptr;
    Vec2 wanted = Vec2(_plan.width, _plan.height) * UIT::ui_scale();
    const float above = gui && UIT::phone_upright(gui->size()) ? UIT::hud_px(MESSAGE_ROW) : 0;
    const Vec2 edges = Vec2(UIT::px(UIT::small_screen() ? 10 : 24)) * 2.0f + Vec2(0, above);
    const Vec2 room = gui ? gui->size() - edges - glm::abs(_plan.offset) : wanted;
    if (UIT::small_screen() && room.x < room.y && _plan.height > 0) wanted.y = room.y;  // what stood beside it lies below
    if (auto* scroll = _frame->find<WindowScroll>()) {
        scroll->set_most(Vec2(0));  // what stands around it, in a frame as wide as it will be
        _frame->set_min_width(std::min(wanted.x, room.x));
        scroll->set_most({room.x - _frame->box().inner().x(), room.y - _frame->min_size().y});
    }
    _frame->pin(_plan.at, _plan.offset + Vec2(0, above * (1 - _plan.at.y)), glm::min(wanted, room));
}

void GameWindow::set_size(float width, float height) {
    _plan.width = width;
    _plan.height = height;
    if (_frame) fit();
}

void GameWindow::set_title(Text title) {
    if (_title) _title->set_text(title);
    _plan.title = std::move(title);
}

void GameWindow::set_icon(Id thing) {
    _icon_of = thing;
    if (_icon && thing) IconCatalog::add_centered_item_icon(_icon, thing, Vec2(UIT::px(28)));
}

void GameWindow::set_frame_shown(bool on) {
    _frame_shown = on;
    if (_frame) _frame->set_shown(on);
}

void GameWindow::entering() {
    GuiLayer::entering();
    refresh_soon();
    Input* input = tree()->service<Input>();
    if (input && _plan.own_key != Key::none && !_hearing)
        _hearing = input->listen(InputStage::late, this, [this](const InputEvent& event) {
            const Gui* gui = tree()->service<Gui>();
            return !_open && event.is_press(_plan.own_key) && !(gui && gui->typing()) && own_press();
        });
    auto* settings = tree()->service<DisplaySettings>();
    if (settings && !settings->resolution_changed.connected(this))
        settings->resolution_changed.connect(this, [this](IVec2) {
            // Later, as it may be this window's own list that has just chosen the size.
            if (_open) defer([this] { make_anew(); });
        });
    if (auto* locale = tree()->service<GameLocale>(); locale && !locale->locale_changed.connected(this))
        locale->locale_changed.connect(this, [this](const std::string&) {
            if (_open) defer([this] { make_anew(); });
        });
    TouchInput* touch = tree()->service<TouchInput>();
    if (touch && _plan.own_touch != TouchPress::count && !touch->pressed.connected(this))
        touch->pressed.connect(this, [this, touch](TouchPress button) {
            if (button == _plan.own_touch && inside() && touch->consume(button)) own_press();
        });
}

bool GameWindow::may_open() const {
    const GameNet* net = game_net_if_any(this);
    return running() && net && net->is_online() && !GameUIState::blocks_gameplay(*tree()) && !GameUIState::keys_held(*tree());
}

bool GameWindow::own_press() {
    if (!_open) return may_open() && open_by_key();
    if (_plan.closable) close_by_key();
    return true;
}

void GameWindow::open() {
    if (_open) return refresh_soon();
    if (_frame) {
        make_anew();
        visit_all<ScrollBox>(*_frame, [](ScrollBox& box) { box.set_offset({0, 0}); });  // not where the last visit left it
    } else {
        make();
    }
    _open = true;
    join(id("blocks_gameplay"));
    Input* input = tree()->service<Input>();
    if (input) {
        // The uppermost window hears its key first.
        _listening = input->listen(
            InputStage::late, this, [this](const InputEvent& event) { return key(event); }, number());
        input->set_mouse_mode(MouseMode::visible);
    }
    if (GameNet* net = game_net_if_any(this)) refresh_on(net->changed);
    on_open();
    _refreshed_in = tree()->frame_number();
    ++_revision;
    refresh();
    if (!_open) return;  // what it is about is gone already
    set_shown(true);
    _frame->set_opacity(0);
    _frame->tween().run(0.14f, Ease::cubic_out, [frame = _frame](float t) {
        frame->set_opacity(t);
        frame->set_scale(0.97f + 0.03f * t);
    });
    opened.emit();
}

void GameWindow::close() {
    if (!_open) return;
    _open = false;
    set_shown(false);
    leave(id("blocks_gameplay"));
    if (Input* input = tree()->service<Input>()) input->stop_listening(_listening);
    on_close();
    GameUIState::restore_mouse_mode(*tree());
    closed.emit();
    if (_plan.once) free();
}

// Freed or set aside with its scene while open: the pointer goes back to what the others need.
void GameWindow::leave_tree() {
    if (_open) tree()->defer(nullptr, [tree = tree()] { GameUIState::restore_mouse_mode(*tree); });
}

void GameWindow::refresh_soon() {
    if (!_open || _refresh_due || !inside()) return;  // set aside with its world, it refreshes when it is back
    _refresh_due = true;
    const auto fill = [this] {
        _refresh_due = false;
        if (!_open) return;
        _refreshed_in = tree()->frame_number();
        ++_revision;
        refresh();
    };
    // What a refresh itself has set off waits for the next frame: no window can hold the game in this one.
    if (_refreshed_in == tree()->frame_number()) after(0, fill);
    else defer(fill);
}

// A window that cannot be closed still takes the key: what lies behind it is not meant.
bool GameWindow::key(const InputEvent& event) {
    const Gui* gui = tree()->service<Gui>();
    const bool own = _plan.own_key != Key::none && event.is_press(_plan.own_key) && !(gui && gui->typing());
    if (!own && !GameUIState::is_close_ui_pressed(event, gui)) return false;
    if (_plan.closable) close_by_key();
    return true;
}
