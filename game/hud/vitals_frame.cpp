/*
 * Shows hunger, stamina, load and stores as icons with numbers, and sizes the frame around them.
 * News from the session comes through refresh, which shows the load and marks the stores as stale;
 * update shows hunger and stamina, finds the plot stood on and reads its stores when they are
 * stale. Both use show, which skips unchanged values and asks for a new fit when a value's size
 * changes. The fit comes last in update, so several changes cost one layout.
 */
#include "game/hud/vitals_frame.h"

#include "game/hud/hud_looks.h"
#include "game/player/local_player.h"
#include "game/ui_kit/ping_color.h"
#include "rules/map.h"
#include "rules/own_player.h"
#include "session/connection.h"
#include "session/game_net.h"
#include "session/plots.h"

#include <algorithm>

namespace {

// TOP_RATIO is width over height, BOTTOM_SHARE the part of the frame's width that the lower sign
// takes, about 0.58.
constexpr float LEAST_WIDTH = 280, LEAST_WIDTH_SMALL = 200, MOST_WIDTH = 520, SIDES = 64, SIDES_SMALL = 26, EDGES = 28;
constexpr float TOP_RATIO = 592.0f / 170, BOTTOM_SHARE = 341.0f / 592, BOTTOM_HEIGHT = 34, OVERLAP = 6, INSET = 8;
constexpr float HUNGRY = 25, TIRED = 10;
constexpr float ICON = 38, ICON_AT_HOME = 43, GAP = 14, GAP_OF_MANY = 10;
constexpr size_t LONG_TEXT = 8;

}  // namespace

VitalsFrame::VitalsFrame() : Control("HudRightVitals") {
    _bottom = add<Control>("VitalsBot");
    hud::add_frame(*_bottom, "hud_vitals_frame_part2.png");
    _status = hud::add_text(*_bottom, 10, hud::STATUS);
    _status->fill_parent({UIT::hud_px(14), UIT::hud_px(9), UIT::hud_px(14), UIT::hud_px(4)});
    _status->set_text_align(TextAlign::center);
    _bottom->set_shown(false);

    _top = add<Control>("VitalsTop");
    hud::add_frame(*_top, "hud_vitals_frame_part1.png");
    auto* middle = _top->add<CenterBox>();
    middle->fill_parent();
    _row = middle->add<RowBox>(UIT::hud_px(GAP));
    build_value(hunger, "hunger");
    build_value(stamina, "stamina");
    build_value(load, "bag");
    build_value(warehouse, "box");
    build_value(silo, "market");
}

// The stack stays hidden until show gets a used of 0 or more. Without a picture for the key the
// icon stays null, so come_home has to check it.
void VitalsFrame::build_value(Kind kind, const char* icon_key) {
    Value& value = _values[kind];
    auto* stack = _row->add<ColumnBox>(UIT::hud_px(3));
    if (ImagePtr icon = UIT::hud_icon_texture(icon_key)) value.icon = hud::add_icon(*stack, ICON, std::move(icon));
    value.label = hud::add_text(*stack, 11, hud::CREAM);
    value.label->set_text_align(TextAlign::center);
    value.stack = stack;
    stack->set_shown(false);
}

// A hidden value counts as size 0, so appearing, vanishing or growing asks for a fit, and |= keeps
// a request already made. Long texts get smaller letters: 100/100 has 7 characters and stays at
// 11, 150/2000 has 8 and gets 10.
void VitalsFrame::show(Kind kind, int64_t used, int64_t room, bool low) {
    Value& value = _values[kind];
    if (value.used == used && value.room == room && value.low == low) return;
    const Vec2 before = value.stack->shown() ? value.stack->min_size() : Vec2(0);
    value = {value.stack, value.icon, value.label, used, room, low};
    value.stack->set_shown(used >= 0);
    const Text text = Text::pattern("%d/%d", {used, room});
    value.label->set_font_size(UIT::hud_px(text.str().size() >= LONG_TEXT ? 10 : 11));
    value.label->set_text(text);
    value.label->set_text_color(low ? UIT::C_HUD_WARN : hud::CREAM);
    _fit_due |= (used >= 0 ? value.stack->min_size() : Vec2(0)) != before;
}

void VitalsFrame::refresh(const GameNet& net) {
    set_shown(net.is_online());
    if (!net.is_online()) return;
    show(load, net.me.carry_weight_used(), net.me.carry_capacity());
    _stores_stale = true;
}

// On a plot of one's own the frame grows a little and comes anew, also where there are no stores yet.
void VitalsFrame::come_home(bool home) {
    const float side = UIT::hud_px(home && !UIT::small_screen() ? ICON_AT_HOME : ICON);
    for (const Value& value : _values)
        if (value.icon) value.icon->set_min_size({side, side});
    // New icon sizes change the row without passing through show, so the fit is asked for here.
    _fit_due = true;
    tween().run(0.16f, Ease::quad_out, [this](float t) { set_opacity(t); });
}

// A used of -1 hides a store that the plot lacks, and hides both away from one's own plots.
void VitalsFrame::read_stores(const GameNet& net) {
    _stores_stale = false;
    const bool own = _own_slot >= 0;
    const PlotFacility stores = own ? net.plots.get_plot_facility(_own_slot) : PlotFacility();
    const bool has_warehouse = own && net.plots.has_warehouse(_own_slot), has_silo = own && net.plots.has_silo(_own_slot);
    show(warehouse, has_warehouse ? stores.storage_used : -1, has_warehouse ? stores.storage_capacity : 0);
    show(silo, has_silo ? stores.silo_used : -1, has_silo ? stores.silo_capacity : 0);
    _row->set_gap(UIT::hud_px(has_warehouse || has_silo ? GAP_OF_MANY : GAP));
}

void VitalsFrame::update(const GameNet& net, float delta_s) {
    if (!net.is_online()) return;
    const LocalPlayer* player = LocalPlayer::of(this);
    const float fed = net.me.hunger, rested = player ? player->vitals().stamina : net.me.stamina;
    // The warning goes by the exact value, not the rounded one: at 25.4 hunger reads 25 in the
    // usual colour, at 25.0 it turns.
    show(hunger, std::lround(fed), 100, fed <= HUNGRY);
    show(stamina, std::lround(rested), 100, rested <= TIRED);

    const int slot = player ? MC::slot_at_world(player->position()) : -1;
    const int own = slot >= 0 && net.is_my_slot(slot) ? slot : -1;
    if (own != _own_slot) {
        // The fade runs on arriving and on leaving, not on stepping from one own plot to another;
        // the stores are read anew in each case.
        const bool was_home = std::exchange(_own_slot, own) >= 0;
        if (was_home != (own >= 0)) come_home(own >= 0);
        _stores_stale = true;
    }
    if (_stores_stale) read_stores(net);

    ++_frames;
    _second += delta_s;
    // Averaged over at least a second: 61 frames in 1.02 s give 60.
    if (_second >= 1) {
        _fps = static_cast<int>(std::lround(static_cast<float>(_frames) / _second));
        _frames = 0;
        _second = 0;
    }
    if (_status_shown) show_status(net);
    if (_fit_due) fit();
}

// --- the sign below ---

void VitalsFrame::set_status_shown(bool on) {
    _fit_due |= on != _status_shown;
    _status_shown = on;
    _bottom->set_shown(on);
}

void VitalsFrame::show_status(const GameNet& net) {
    const int ping = net.connection.ping_ms;
    _status->set_text(ping >= 0 ? Text::pattern("FPS: %d  |  Ping: %dms", {_fps, ping}) : Text::pattern("FPS: %d  |  Ping: …", {_fps}));
    _status->set_text_color(ping >= 0 ? ping_color(ping).lerp(hud::STATUS, 0.35f) : hud::STATUS);
}

// As wide as its values need, in the proportions of its picture.
void VitalsFrame::fit() {
    _fit_due = false;
    const Vec2 content = _row->min_size();
    const bool small = UIT::small_screen();
    const float width = clamp(content.x + UIT::hud_px(small ? SIDES_SMALL : SIDES), UIT::hud_px(small ? LEAST_WIDTH_SMALL : LEAST_WIDTH),
                              UIT::hud_px(MOST_WIDTH));
    const float height = std::max(content.y + UIT::hud_px(EDGES), width / TOP_RATIO);
    const float below = UIT::hud_px(BOTTOM_HEIGHT), overlap = UIT::hud_px(OVERLAP);
    _top->place({0, 0, width, height});
    _bottom->place({width * (1 - BOTTOM_SHARE) - UIT::hud_px(INSET), height - overlap, width * BOTTOM_SHARE, below});
    set_min_size({width, _status_shown ? height + below - overlap : height});
}
