// How the panel is made of controls. Sizes are design pixels of the HUD; no letter is lower than twelve pixels.
#include "engine/gui/gui.h"
#include "engine/scene/scene_tree.h"
#include "game/build_mode/build_hud.h"
#include "game/program_services/touch_input.h"
#include "game/ui_kit/fold_box.h"
#include "game/ui_kit/widgets.h"

namespace {

// LETTERS is scaled by hud_pxi() where it is used; SIDE and BOTTOM go into the panel's anchors in
// fit() as they stand.
constexpr float LETTERS = 12.7f, SIDE = 14, BOTTOM = 10;

Button* header_button(Node& row, Text text, Callback<void()> pressed) {
    auto* button = UIT::apply_btn(row.add<Button>(std::move(text)));
    button->set_font_size(static_cast<float>(UIT::hud_pxi(LETTERS)));
    button->set_focusable(false);
    button->set_align(Align::fill, Align::center);
    button->pressed.connect(&row, std::move(pressed));
    return button;
}

Label* text(Node& parent, Text content, const Color& color = UIT::C_MUTED) {
    auto* label = UIT::apply_hud_label(parent.add<Label>(std::move(content)), false, LETTERS);
    label->set_text_color(color);
    return label;
}

// The least size is set on both sides to the same scaled value that the icon is drawn with, so a
// row cannot squeeze it.
void add_icon(Node& parent, std::string_view key, float size) {
    auto* icon = parent.add<Control>();
    icon->set_min_size(Vec2(UIT::hud_px(size)));
    icon->set_align(Align::center, Align::center);
    IconCatalog::fill_hud_icon_box(icon, key, UIT::hud_px(size));
}

}  // namespace

// Makes the whole panel from nothing, the first time and after each change of resolution. It needs
// a mode, since the sliders read its brush; follow_mode() sees to that.
void BuildHUD::build() {
    free_children();
    _built = true;
    // The old controls are gone, so what was remembered about them goes too. An empty _subcat_tab
    // makes fill_subcats() drop its old buttons and make new ones, and clearing _tabs keeps
    // restyle_tabs() from reaching freed ones.
    _story_shown = -1;
    _subcat_tab = {};
    _searching = false;
    _query.clear();
    _tabs.clear();
    StyleBox glass = UIT::build_glass_bar(24, 0);
    glass.margin = {UIT::hud_px(12), UIT::hud_px(8)};
    _root = add<Panel>(glass, "BuildBar");
    _root->join(id("build_bar"));
    _root->join(id("covers_world"));
    // A finger means the ground that shines through: what covers it makes way.
    _root->clicked.connect(this, [this] {
        if (const auto* touch = tree()->service<TouchInput>(); touch && touch->ui_active && !compact()) expand_catalog(false);
    });
    auto* rows = _root->add<ColumnBox>(UIT::hud_px(5));
    build_header(*rows);
    build_brush_bar(*rows);
    build_body(*rows);
    // The order of these calls is the order of the rows: header, brush, body, tools, status. fit()
    // may move the brush and the tools into the header and puts them back by their neighbours,
    // _body and _status.
    _bar = build_tools(*rows, true);
    _status = rows->add<RichText>(Text(), "Status");
    _status->set_font_size(static_cast<float>(UIT::hud_pxi(13)));
    _status->set_text_color(UIT::C_TEXT);
    _status->set_text_align(TextAlign::center);
}

void BuildHUD::build_header(ColumnBox& rows) {
    auto* row = rows.add<RowBox>(UIT::hud_px(8), "Header");
    text(*row, "ui.build.mode", UIT::C_HUD_GOLD)->set_face(FontFace::bold);
    // The number is a placeholder; frame() writes the real story and shows the button where there
    // is more than one.
    _story = header_button(*row, {"ui.build.btn.story", {1}}, [this] { mode()->next_story(); });
    _story->set_name("Story");
    _story->set_shown(false);
    _catalog = header_button(*row, "ui.build.btn.catalog", [this] { expand_catalog(true); });
    _hint = text(*row, "ui.build.hint_catalog");
    _hint->set_name("Hint");
    _hint->set_ellipsis(true);
    _hint->set_grow(1);
    _field = UIT::apply_hud_field(row->add<TextField>("ui.build.search", "Search"));
    _field->set_clear_button(true);
    _field->set_shown(false);
    // Each change of the text refills the cards at once. Blanks at the ends are cut, so a field
    // with nothing but spaces counts as no search and shows the full list.
    _field->changed.connect(this, [this](const std::string& typed) {
        _query = trimmed(typed);
        rebuild_items();
    });
    // Ends the search when the keyboard leaves the field, unless the pointer rests where the
    // search is carried on. The cards and tabs it asks about are made after this header, so it
    // reads the members when the focus moves and captures none of them here.
    _field->focus_changed.connect(this, [this](bool has_it) {
        // A finger hovers over nothing: there a search ends with its button or with what was found.
        if (const auto* touch = tree()->service<TouchInput>(); touch && touch->ui_active) return;
        const Control* hovered = tree()->service<Gui>()->hovered();
        // Who picks a card has found what he searched; who opens another tab may find it there.
        const Node* const leads_on[] = {_cards, _tabs.front().second->parent(), _subcats};
        const bool goes_on = hovered &&
            std::any_of(std::begin(leads_on), std::end(leads_on), [&](const Node* n) { return hovered->is_below(n); });
        // Over the search button nothing is done: its press calls open_search(!_searching) and
        // would open again what had just been closed here.
        if (!has_it && !_search->hovered() && !goes_on) open_search(false);
    });
    _search = header_button(*row, {}, [this] { open_search(!_searching); });
    _search->set_tooltip("ui.build.search");
    _search->set_name("SearchButton");
    add_icon(*_search, "search", 15);
    _leave_key = text(*row, "ui.build.tab_exit", UIT::C_HUD_GOLD);
}

void BuildHUD::build_brush_bar(ColumnBox& rows) {
    auto* row = rows.add<RowBox>(UIT::hud_px(10), "BrushBar");
    _brush_bar = row;
    row->set_grow(1);
    _shape = header_button(*row, {}, [this] {
        // A reference into the mode's brush, so the swap between circle and square holds at once
        // and outlives a rebuild of the panel.
        StampShape& shape = mode()->brush().settings.shape;
        shape = shape == StampShape::circle ? StampShape::square : StampShape::circle;
        brush_changed();
    });
    _shape->set_min_width(UIT::hud_px(104));
    auto* face = _shape->add<RowBox>(UIT::hud_px(6));
    face->set_content_align(Align::center);
    auto* outline = face->add<Panel>(StyleBox(), "Outline");
    outline->set_min_size(Vec2(UIT::hud_px(12)));
    outline->set_align(Align::center, Align::center);
    text(*face, {}, UIT::C_TEXT);
    // One helper serves both sliders: the label comes by reference to fill the member, the setting
    // as a pointer to the field it moves. The inner handler outlives this function and therefore
    // copies that pointer instead of referring to it.
    const auto slider = [&](Label*& label, double low, double high, float Brush::Settings::*value) {
        auto* pair = row->add<FoldBox>(UIT::hud_px(10));  // on a phone held upright the slider goes below its name
        pair->set_grow(1);
        label = text(*pair, {});
        label->set_min_width(UIT::hud_px(92));
        auto* slider = pair->add<Slider>(low, high, 0.05);
        // The start comes from the mode's brush, so after a rebuild the sliders stand where the
        // player left them.
        slider->set_value_silently(mode()->brush().settings.*value);
        slider->set_grow(1);
        slider->set_align(Align::fill, Align::center);
        slider->changed.connect(this, [this, value](double now) {
            mode()->brush().settings.*value = static_cast<float>(now);
            refresh_texts();
        });
    };
    slider(_size_text, PaintCatalog::SPRAY_RADIUS_MIN, PaintCatalog::SPRAY_RADIUS_MAX, &Brush::Settings::radius);
    slider(_strength_text, PaintCatalog::SPRAY_STRENGTH_MIN, PaintCatalog::SPRAY_STRENGTH_MAX, &Brush::Settings::strength);
}

void BuildHUD::build_body(ColumnBox& rows) {
    auto* body = rows.add<RowBox>(UIT::hud_px(10), "Body");
    _body = body;
    body->set_grow(1, 1);
    auto* tabs = UIT::apply_v_scroll(body->add<ScrollBox>("Tabs"));
    const bool small = UIT::small_screen();
    // In design pixels: two buttons of 118 and the gap of 4 make 240 of the 244; on a small screen
    // the one button of 144 leaves 20 of the 164.
    tabs->set_min_width(UIT::hud_px(small ? 164 : 244));
    auto* column = tabs->add<GridBox>(small ? 1 : 2, Vec2(UIT::hud_px(4)));  // else all twelve at a glance
    for (const CatalogTab& tab : BuildCatalog::tabs()) {
        auto* button = column->add<Button>(Text(), tab.id.text);
        button->set_focusable(false);
        button->set_min_width(UIT::hud_px(small ? 144 : 118));
        button->pressed.connect(this, [this, tab = Id(tab.id)] {
            // A press on the open tab does nothing, so a search and the category in it are not
            // lost by it.
            if (tab != _tab) open_tab(tab);
        });
        auto* row = button->add<RowBox>(UIT::hud_px(5));
        add_icon(*row, tab.icon, 18);
        Label* label = text(*row, tab.label, UIT::C_TEXT);
        label->set_ellipsis(true);
        label->set_grow(1);
        // The first entry has a second use: the search field finds the grid around all tabs as its
        // parent.
        _tabs.emplace_back(tab.id, button);
    }

    auto* area = body->add<ColumnBox>(UIT::hud_px(5), "Catalog");
    area->set_grow(1, 1);
    auto* subcats = UIT::apply_h_scroll(area->add<ScrollBox>("Subcats"));
    subcats->set_directions(true, false);
    _subcats = subcats;
    _subcat_row = subcats->add<RowBox>(UIT::hud_px(4));
    _cards = area->add<BuildCards>();
    _cards->set_grow(1, 1);
    _cards->set_min_height(UIT::hud_px(112));
    _cards->look_of = [this](const CatalogItem& item) { return look_of(item); };
    _cards->picked.connect(this, [this](const CatalogItem& item) {
        const CatalogItem chosen = item;  // its card may go
        // Chosen before the search ends: open_search(false) refills the cards, keeps this choice
        // and brings its card into view in the full list.
        choose(chosen);
        open_search(false);
        expand_catalog(false);
    });
    _column = build_tools(*body, false);
}

// Called twice, for the column beside the cards and for the low bar. Both sets call the same
// methods, and refresh_layout() keeps their states alike, so it does not matter which of them is
// pressed.
BuildHUD::Tools BuildHUD::build_tools(Node& parent, bool across) {
    Tools tools{};
    Control* box = across ? static_cast<Control*>(parent.add<RowBox>(UIT::hud_px(8), "ToolBar"))
                          : static_cast<Control*>(parent.add<ColumnBox>(UIT::hud_px(4), "Tools"));
    box->set_align(across ? Align::center : Align::fill, Align::center);
    tools.box = box;
    const auto add_tool = [&](const char* name, Text label, const char* icon, Callback<void()> pressed) {
        auto* button = UIT::apply_btn(box->add<Button>(Text(), name));
        button->set_focusable(false);
        button->set_min_size({UIT::hud_px(86), UIT::hud_px(across ? 26 : 30)});
        button->pressed.connect(this, std::move(pressed));
        auto* row = button->add<RowBox>(UIT::hud_px(5));
        row->set_content_align(Align::center);
        add_icon(*row, icon, 15);
        text(*row, std::move(label), UIT::C_TEXT);
        return button;
    };
    // Short and long presses share this button. A hold of 0.3 s ends before the first quarter, so
    // the press turns by the small step. One of 1.1 s has turned two quarters; _turned_on is then
    // set, and the press takes it back without turning further.
    tools.rotate = add_tool("Rotate", "ui.build.btn.rotate", "tool_rotate", [this] {
        if (!std::exchange(_turned_on, false)) turn();
    });
    tools.rotate->held_down.connect(this, [this] {
        // Cleared at the start of each hold, so that a mark left by an earlier one, had no press
        // followed it, cannot swallow this turn.
        _turned_on = false;
        start(id("turns"), turn_on());
    });
    // Without this the task would go on turning after the button is let go, for as long as there
    // is something to shape.
    tools.rotate->let_go.connect(this, [this] { stop(id("turns")); });
    tools.move = add_tool("Move", "ui.build.btn.move", "tool_move", [this] { toggle_tool(BuildTool::move); });
    tools.remove = add_tool("Delete", "ui.build.btn.delete", "tool_delete", [this] { toggle_tool(BuildTool::remove); });
    tools.brush = add_tool("Brush", "ui.build.tool_spray", "tool_spray", [this] { next_brush(); });
    add_tool("Exit", "ui.build.exit", "walk", [this] { try_toggle(); });
    // Their lit state follows the mode's tool: refresh_layout() sets it after each change, in both
    // sets of tools.
    for (Button* toggle : {tools.move, tools.remove}) toggle->set_toggle(true);
    return tools;
}

void BuildHUD::restyle_tabs() {
    const auto narrow = [](StyleBox box) {  // the longest of their names needs the room
        box.margin = {6, 8};
        return box;
    };
    // Hover and press take on the look of the open tab, so these states need no new box when
    // another tab opens, but the resting one does.
    for (const auto& [tab, button] : _tabs) {
        button->set_box(narrow(UIT::build_tab_btn(tab == _tab)));
        for (const ControlState state : {ControlState::hover, ControlState::pressed})
            button->set_box(state, narrow(UIT::build_tab_btn(true)));
    }
}

// The bar keeps its room on tabs without categories, so that the cards never move.
void BuildHUD::fill_subcats() {
    const auto subcats = BuildCatalog::subcats(_tab);
    // New buttons are made for a new tab alone. A press on a category comes back here through
    // choose_subcat() and open_tab() with the tab unchanged, so the button whose press is still
    // running is not freed.
    if (_subcat_tab != _tab) {
        _subcat_tab = _tab;
        _subcat_row->free_children();
        _subcat_buttons.clear();
        for (const auto& subcat : subcats) {
            Button* button = header_button(*_subcat_row, subcat.text(), [this, name = subcat.id] { choose_subcat(name); });
            _subcat_buttons.emplace_back(subcat.id, button);
        }
    }
    _subcats->set_min_height(UIT::hud_px(30));
    // Runs on each call, also with the buttons kept, because the lit category may have changed.
    for (const auto& [name, button] : _subcat_buttons)
        UIT::apply_btn(button, name == _subcat)->set_font_size(static_cast<float>(UIT::hud_pxi(LETTERS)));
}

// Across the screen's lower edge, as high as its share of the screen and never lower than its content.
void BuildHUD::fit() {
    const Gui* gui = tree()->service<Gui>();
    // Before the first build() there is no panel to measure.
    if (!gui || !_root) return;
    if (!UIT::small_screen()) {  // all twelve at a glance, however large the letters are
        auto* tabs = _body->child<ScrollBox>("Tabs");
        // The list asks for the full height of its grid, so it need not scroll. This counts in the
        // panel's own least height, which has the last word further down.
        tabs->set_min_height(tabs->find<GridBox>()->min_size().y);
    }
    // On a phone that lies on its side each line more hides much of the ground: the tools share the header's.
    const bool low = UIT::phone_lies(gui->size()) && gui->size().x > 720;
    Node* line = low ? static_cast<Node*>(_field->parent()) : _status->parent();
    // The bar is moved, not made anew, so its buttons keep their handlers and states. When it
    // already lies in the right row nothing is touched.
    if (_bar.box->parent() != line) line->insert(_bar.box->take_out(), low ? static_cast<Node*>(_field) : _status);
    // Held upright it leaves no room for them beside the cards.
    const bool upright = UIT::phone_upright(gui->size());
    _column.box->set_shown(!upright);
    // Upright the bar stands in for the hidden column throughout. Otherwise it appears with the
    // low panel alone, as the column lies in the body and goes with it.
    _bar.box->set_shown(upright || compact());
    _hint_below = upright || low;  // beside buttons it would be cut off
    _status->set_wrap(_hint_below);
    _hint->set_wrap(upright || low);
    // There the whole catalog leaves the player's gold in sight: the brush lies in the header, whose hint says nothing new.
    const bool in_header = low && !compact();
    Node* brush_line = in_header ? _hint->parent() : _body->parent();
    if (_brush_bar->parent() != brush_line) brush_line->insert(_brush_bar->take_out(), in_header ? static_cast<Node*>(_hint) : _body);
    // Nor does it leave room for words beside what is searched.
    const bool only_search = upright && _field->shown();
    _field->set_grow(only_search ? 1 : 0);
    // The hint gives way in two cases: to the search field on an upright phone, and to the brush
    // once that has moved into the header.
    _hint->set_shown(!only_search && !(in_header && _brush_bar->shown()));
    const float screen = gui->size().y;
    // On a screen 720 high the whole catalog gets 0.36 * 720 + 36 = 295.2 and the low bar 100.8.
    // At 1000 both meet their upper bounds, 360 and 132; at 600 their lower ones, 280 and 100. On
    // a phone lying on its side the low bar starts from 0 and takes just what its content needs.
    float height = !compact() ? clamp(0.36f * screen + 36, 280.0f, 360.0f) : low ? 0 : clamp(0.14f * screen, 100.0f, 132.0f);
    if (_brush_bar->shown() && !in_header) height += 40;
    // Measured after the moving, hiding and wrapping above, since these change what the content
    // needs; earlier it would give the height of the previous layout.
    height = std::max(height, _root->min_size().y);
    // All four sides hang on the screen's lower edge or its corners, and the top is counted up
    // from there: with a height of 295.2 on 720 the panel reaches from 414.8 to 710.
    _root->set_anchors({0, 1, 1, 1}, {SIDE, -BOTTOM - height, -SIDE, -BOTTOM});
}
