/*
 * Builds the small controls that screens are put together from, such as labels, buttons, item
 * slots, tabs and timed bars. Children are made through their parent's add, so the raw pointers
 * returned or kept here are good only while those nodes live. Looks come from the UIT boxes, and
 * design sizes pass through the UI scale at the time of building. Controls that change later
 * rewrite their inner parts in place: a slot when an item is shown, a tab row on each choice, a
 * bar on each frame while its timer runs.
 */
#include "game/ui_kit/widgets.h"

#include "game/common/session_service.h"
#include "game/ui_kit/icon_catalog.h"
#include "session/world.h"

Label* add_label(Node& parent, Text text, float size, const Color& color) {
    auto* label = UIT::apply_label(parent.add<Label>(std::move(text)), false, size);
    // Set after apply_label, so the caller's color has the last word over the general label look.
    label->set_text_color(color);
    return label;
}

Label* add_paragraph(Node& parent, Text text, float size, const Color& color) {
    Label* label = add_label(parent, std::move(text), size, color);
    label->set_wrap(true);
    return label;
}

Button* add_button(Node& parent, Text text, ButtonLook look, Callback<void()> pressed) {
    auto* button = parent.add<Button>(std::move(text));
    switch (look) {
    case ButtonLook::secondary: UIT::apply_btn(button); break;
    case ButtonLook::primary: UIT::apply_btn(button, true); break;
    case ButtonLook::gold: UIT::apply_pause_resume(button); break;
    case ButtonLook::wood: UIT::apply_pause_secondary(button); break;
    case ButtonLook::danger: UIT::apply_pause_quit(button); break;
    case ButtonLook::lobby: UIT::apply_lobby_primary(button); break;
    case ButtonLook::play: UIT::apply_lobby_play_btn(button); break;
    }
    // An empty callback is not connected, so a caller may pass none and connect to the returned
    // button later.
    if (pressed) button->pressed.connect(std::move(pressed));
    return button;
}

Button* add_close_button(Node& parent, Callback<void()> pressed) {
    auto* button = parent.add<Button>(Text::plain("X"), "Close");
    const float side = UIT::px(34);
    button->set_min_size({side, side});
    button->set_align(Align::end, Align::center);
    StyleBox box = UIT::friends_close_btn();
    // The usual margin of 6 would take 12 from a side of about 30 at scale 0.88 and crowd the
    // letter.
    box.margin = 0;
    button->set_box(box);
    box.fill = UIT::black(0.5f);
    box.border = UIT::C_HUD_ACCENT.with_alpha(0.35f);
    // All three states get the same box, so the button does not fall back to another look while it
    // is pressed.
    for (const ControlState state : {ControlState::hover, ControlState::pressed, ControlState::hover_pressed}) button->set_box(state, box);
    button->set_text_color(UIT::C_MUTED);
    button->set_text_color(ControlState::hover, UIT::C_TEXT);
    button->set_font_size(static_cast<float>(UIT::pxi(14)));
    button->set_tooltip("ui.close");
    button->pressed.connect(std::move(pressed));
    return button;
}

// Grows the scroll box from its least height by what is hidden, but no further than the room in
// the outer control after setting aside left. With least 100, hidden 80 and free 50 it becomes
// 150; with no free room it stays 100.
void fit_words(ScrollBox& words, float least, const Control& above, float left) {
    // Back to the least height before measuring, or the growth from an earlier call would count as
    // room already there.
    words.set_min_height(least);
    const float hidden = words.most_offset().y, free = above.size().y - left;
    words.set_min_height(least + std::max(0.0f, std::min(hidden, free)));
}

Control* add_hud_icon(Node& parent, std::string_view key, float size) {
    auto* box = parent.add<Control>();
    const float side = UIT::px(size);
    box->set_min_size({side, side});
    box->set_align(Align::center, Align::center);
    IconCatalog::fill_hud_icon_box(box, key, side);
    return box;
}

// --- items ---

ItemSlot::ItemSlot(float size) : Panel(UIT::inv_rarity_slot("")), _size(UIT::px(size)) {
    // _size was scaled in the initializer, so it must not go through px again.
    set_min_size({_size, _size});
    set_align(Align::start, Align::start);
    auto* area = add<Control>();
    _icon = area->add<Control>();
    _icon->fill_parent();
    _amount = add_label(*area, {}, 12, UIT::white());
    _amount->pin({1, 1}, {-1, 0});
    _amount->set_outline(UIT::black(0.7f), 1);
}

void ItemSlot::show_item(Id item, int64_t amount, std::string_view rarity, bool selected) {
    set_box(UIT::inv_rarity_slot(rarity, selected));
    // Icon and tooltip are rebuilt only when the item changes; box and amount are refreshed on
    // every call, as they may change for the same item.
    if (item != _item) {
        _item = item;
        _icon->free_children();
        // Takes 4 off each side, the margin of the slot's box: a _size of 40 leaves 32 for the
        // icon.
        if (item) IconCatalog::add_centered_item_icon(_icon, item, Vec2(_size - 8), 20);
        set_tooltip(item ? UIT::item_label(item) : Text());
    }
    // A single item shows no number, and neither does 0; counting starts to show at 2.
    _amount->set_text(Text::plain(amount > 1 ? grouped(amount) : ""));
}

// --- chips and tabs ---

Chip::Chip(std::string_view icon_key, Text text, const Color& color) : Panel(UIT::badge()) {
    // Lets the pointer through, so a chip does not take clicks meant for what it lies on.
    set_pointer_mode(PointerMode::ignore);
    set_align(Align::start, Align::center);
    auto* row = add<RowBox>(UIT::px(6));
    if (!icon_key.empty()) add_hud_icon(*row, icon_key, 18);
    _label = add_label(*row, std::move(text), 13, color);
}

void TabRow::add_tab(Id id, Text text, std::string_view icon_key) {
    auto* button = add<Button>(std::move(text));
    if (ImagePtr icon = icon_key.empty() ? nullptr : UIT::hud_icon_texture(icon_key)) button->set_icon(icon, UIT::px(20));
    button->set_font_size(static_cast<float>(UIT::pxi(13)));
    button->pressed.connect(this, [this, id] {
        // A click on the chosen tab ends here and sends no signal. Otherwise choose runs first, so
        // listeners to picked find the row already updated.
        if (id == _chosen) return;
        choose(id);
        picked.emit(id);
    });
    _tabs.emplace_back(id, button);
    // The first tab becomes chosen without picked being sent, so the owner has to show its page
    // itself.
    if (!_chosen) _chosen = id;
    restyle();
}

// Changes the choice from code and sends no signal. An id that no tab has leaves every tab looking
// inactive.
void TabRow::choose(Id id) {
    _chosen = id;
    restyle();
}

void TabRow::restyle() {
    for (const auto& [id, button] : _tabs) {
        const bool active = id == _chosen;
        StyleBox hover = UIT::inv_filter_tab(active);
        // Only an inactive tab reacts to the pointer with a brighter border; the active one keeps
        // its resting box.
        if (!active) hover.border = UIT::C_HUD_ACCENT.with_alpha(0.3f);
        button->set_box(UIT::inv_filter_tab(active));
        for (const ControlState state : {ControlState::hover, ControlState::pressed, ControlState::hover_pressed})
            button->set_box(state, hover);
        button->set_text_color(active ? UIT::C_HUD_ACCENT : UIT::C_MUTED);
        button->set_text_color(ControlState::hover, active ? UIT::C_HUD_ACCENT : UIT::C_TEXT);
    }
}

// --- time ---

TimedBar::TimedBar(float height) {
    set_min_height(UIT::px(height));
    _bar = add<ProgressBar>();
    _bar->fill_parent();
    _bar->set_box(UIT::loading_bar_track());
    _bar->set_fill(UIT::loading_bar_fill());
    _label = add_label(*this, {}, 12, UIT::white());
    _label->fill_parent();
    _label->set_text_align(TextAlign::center);
    _label->set_face(FontFace::bold);
    _label->set_outline(UIT::black(0.6f), 1);
}

// Connect to finished before calling this: show_now runs at once, and a start far enough in the
// past ends the timer within this very call. The flag and the frames are set first, so that such
// an ending can switch them off again.
void TimedBar::run(double duration_sec, int64_t start_unix) {
    _timer.configure(duration_sec, start_unix);
    _running = true;
    run_frames();
    show_now();
}

void TimedBar::show_now() {
    const GameNet* net = game_net_if_any(this);
    // Without a session or a known server time, -1 is handed to the timer in place of a clock
    // reading.
    const int64_t now = net && net->world.server_time_known() ? static_cast<int64_t>(net->world.get_server_time()) : -1;
    const TimerSnapshot at = _timer.snapshot(now);
    _bar->set_value(static_cast<float>(at.progress));
    _label->set_text(Text::plain(_timer.format_remaining(now)));
    // The flag lets finished go out once per run, though a finished timer may be shown again.
    if (!at.finished || !_running) return;
    _running = false;
    run_frames(false);
    // Sent last, after the flag and frames are off, so a listener may call run again without its
    // new run being stopped here.
    finished.emit();
}

void TimedBar::frame(float) {
    // A hidden bar is not updated, so an ending that falls in that time is announced once the bar
    // is on screen again.
    if (shown_on_screen()) show_now();
}

std::string grouped(int64_t number) { return format_text("%'d", {number}); }
