/*
 * Builds the four boards of plot buttons around the square once, in the constructor, and from then
 * on only repaints them. add_board stores a button in _fields under its slot id, and show later
 * walks the same array by slot, so the boards together must cover the slots: show uses the button
 * pointers without a check. A press goes out through picked with the slot id. The map keeps no
 * selection of its own; whoever calls show passes it in.
 */
#include "game/services/town_map.h"

#include "game/ui_kit/widgets.h"
#include "rules/land.h"
#include "session/game_net.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr Color SELECTED{1, 0.92f, 0.25f}, MINE_EDGE{0.55f, 0.78f, 1};
constexpr float STATE_SHARE = 0.62f;  // the rest is the quarter's own colour

}  // namespace

// The player's own plot is tested before the state, so mine wins whatever the state is. The two
// owned states share words and label and differ in the field colour alone. A state that the switch
// doesn't know falls through to grey with a null label, which a caller must test before using it
// as text.
PlotLook plot_look(SlotState state, bool mine) {
    if (mine) return {{0.25f, 0.45f, 0.85f}, {0.45f, 0.75f, 1}, "ui.realtor.state.mine"};
    switch (state) {
    case SlotState::vacant: return {{0.3f, 0.68f, 0.32f}, {0.45f, 0.95f, 0.55f}, "ui.realtor.state.free"};
    case SlotState::owned_active: return {{0.55f, 0.35f, 0.22f}, {0.95f, 0.72f, 0.45f}, "ui.realtor.state.taken"};
    case SlotState::owned_inactive: return {{0.65f, 0.45f, 0.2f}, {0.95f, 0.72f, 0.45f}, "ui.realtor.state.taken"};
    case SlotState::blocked: return {{0.4f, 0.4f, 0.42f}, {0.75f, 0.75f, 0.78f}, "ui.realtor.state.blocked"};
    }
    return {{0.5f, 0.5f, 0.5f}, UIT::C_MUTED, nullptr};
}

// _size has to be set in the initialiser list, as add_board reads it further down. The order of
// the calls is the order on the screen: west column, square, east column, with quadrants 0 and 2
// on the left and 1 and 3 on the right.
TownMap::TownMap(float field_size) : ScrollBox("TownMap"), _size(UIT::px(field_size)) {
    UIT::apply_v_scroll(this);
    set_directions(true, true);  // fields as large as a finger are wider than an upright screen
    set_box({.fill = {0.12f, 0.2f, 0.12f, 0.55f}, .radius = 12, .margin = UIT::px(6)});
    auto* rows = add<ColumnBox>(UIT::px(6));
    add_label(*rows, "ui.realtor.compass", 13, UIT::C_MUTED)->set_text_align(TextAlign::center);
    auto* town = rows->add<CenterBox>()->add<RowBox>(UIT::px(14));
    auto* west = town->add<ColumnBox>(UIT::px(10));
    add_square(*town);
    auto* east = town->add<ColumnBox>(UIT::px(10));
    add_board(*west, 0, "map.point.no", "ui.realtor.side.no");
    add_board(*west, 2, "map.point.so", "ui.realtor.side.so");
    add_board(*east, 1, "map.point.ne", "ui.realtor.side.ne");
    add_board(*east, 3, "map.point.se", "ui.realtor.side.se");
}

void TownMap::add_square(Node& parent) {
    auto* middle = parent.add<CenterBox>()->add<ColumnBox>(UIT::px(6));
    auto* badge = middle->add<Panel>(StyleBox{.fill = {0.36f, 0.33f, 0.27f, 0.9f},
                                              .border = UIT::C_GOLD.with_alpha(0.6f),
                                              .border_width = 1,
                                              .radius = 999,
                                              .margin = UIT::px(12)});
    badge->set_align(Align::center, Align::center);
    add_hud_icon(*badge, "plaza", 46);
    add_label(*middle, "ui.realtor.town", 14, UIT::C_GOLD)->set_text_align(TextAlign::center);
}

void TownMap::add_board(Node& parent, int quadrant, const char* title, const char* side) {
    std::vector<MC::GridPos> cells;
    for (int slot = 0; slot < MC::SLOT_COUNT; ++slot)
        if (const MC::GridPos at = MC::id_to_grid(slot); MC::quadrant_index(at.gx, at.gy) == quadrant) cells.push_back(at);
    // Puts the cells in reading order for the grid: greater z first, and within a row greater x
    // first. The half unit keeps float noise from splitting a row: z 12.0 and 12.2 count as one
    // row and x decides. Rows must therefore lie further apart than that.
    std::sort(cells.begin(), cells.end(), [](MC::GridPos a, MC::GridPos b) {
        const Vec3 at = MC::slot_to_world(a.gx, a.gy), other = MC::slot_to_world(b.gx, b.gy);
        return std::fabs(at.z - other.z) > 0.5f ? at.z > other.z : at.x > other.x;  // +x is west
    });
    // The cells share one quadrant, so the first stands for the board's tint. A quadrant without
    // slots would break here.
    const Vec3 tint = MC::quadrant_tint(cells[0].gx, cells[0].gy);
    auto* board = parent.add<Panel>(StyleBox{.fill = {0.07f, 0.12f, 0.08f, 0.75f},
                                             .border = {tint.x, tint.y, tint.z, 0.5f},
                                             .border_width = 1,
                                             .radius = 10,
                                             .margin = UIT::px(8)});
    auto* rows = board->add<ColumnBox>(UIT::px(5));
    auto* head = rows->add<RowBox>(UIT::px(8));
    add_label(*head, title, 14, UIT::C_LOBBY_CREAM)->set_face(FontFace::bold);
    Label* way = add_label(*head, side, 13, UIT::C_MUTED);
    way->set_grow(1);
    way->set_text_align(TextAlign::end);
    auto* grid = rows->add<GridBox>(MC::QUADRANT_SIZE, Vec2(UIT::px(4)));
    for (const MC::GridPos at : cells) {
        const int slot = MC::slot_id(at.gx, at.gy);
        auto* button = grid->add<Button>(Text::plain(std::to_string(slot)), "Plot" + std::to_string(slot));
        button->set_min_size(Vec2(_size));
        button->set_focusable(false);
        button->set_font_size(UIT::px(13));
        // slot is captured by value, since the loop variable is gone by the time of a press.
        button->pressed.connect(this, [this, slot] { picked.emit(slot); });
        _fields[slot].button = button;
    }
}

// The fields by the square are the ones to begin with.
void TownMap::show_middle() { set_offset(most_offset() / 2.0f); }

// Cheap to call again: a field is touched only where its label or colours differ from those kept
// in Field. A selected value that is no slot id marks nothing.
void TownMap::show(const GameNet& net, int selected) {
    for (int slot = 0; slot < MC::SLOT_COUNT; ++slot) {
        Field& field = _fields[slot];
        const SlotState state = net.property(slot).state;
        const bool mine = net.is_my_slot(slot);
        const MC::GridPos at = MC::id_to_grid(slot);
        const Vec3 tint = MC::quadrant_tint(at.gx, at.gy);
        const Color own = plot_look(state, mine).field;
        // The player's plots take their colour unmixed. Others blend: a tint with red 1.0 and a
        // vacant red of 0.3 give 1.0 + (0.3 - 1.0) * 0.62 = 0.566.
        const Color fill = mine ? own : Color(tint.x, tint.y, tint.z).lerp(own, STATE_SHARE);
        const Color border = slot == selected ? SELECTED : mine ? MINE_EDGE : UIT::black(0.25f);
        if (Text label = LandRules::label(net.property(slot), slot); label != field.label) {
            field.label = label;
            field.button->set_tooltip(Text::pattern("%s · %s", {label, MC::quadrant_name(at.gx, at.gy)}));
        }
        // Border width and text colour need no copy of their own: they depend on state, ownership
        // and selection, and a change there that matters to them also changes fill or border.
        if (fill == field.fill && border == field.border) continue;
        field.fill = fill;
        field.border = border;
        StyleBox box{.fill = fill, .border = border, .border_width = slot == selected || mine ? 2.0f : 1.0f, .radius = 5, .margin = 0};
        field.button->set_box(box);
        box.fill = fill.lightened(0.12f);
        field.button->set_box(ControlState::hover, box);
        box.fill = fill.darkened(0.08f);
        for (const ControlState pressed : {ControlState::pressed, ControlState::hover_pressed}) field.button->set_box(pressed, box);
        field.button->set_text_color(UIT::white(mine || state == SlotState::vacant ? 0.95f : 0.45f));
    }
}
