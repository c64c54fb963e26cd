/*
 * Builds a compass strip with a row of texts below it, and fills that row from the session's world
 * on each refresh. Between the two lies a spare line for the clock, shown when the bar is narrow
 * and an event or a restart needs the row. The parts are made once; refresh only changes their
 * texts, pictures and visibility.
 */
#include "game/hud/world_bar.h"

#include "game/hud/hud_looks.h"
#include "rules/world_time.h"
#include "session/game_net.h"
#include "session/world.h"

#include <algorithm>

// AchievementUnlockFX finds the bar by the name joined here and keeps its small card below it.
WorldBar::WorldBar() : Panel("HudCompass") {
    join(id("hud_compass"));
    set_pointer_mode(PointerMode::ignore);
    StyleBox box = UIT::hud_farm_panel(16);
    box.margin = {UIT::hud_px(10), UIT::hud_px(5), UIT::hud_px(10), UIT::hud_px(4)};
    set_box(box);

    auto* rows = add<ColumnBox>(UIT::hud_px(3));
    _compass = rows->add<CompassStrip>();
    _own_line = hud::add_text(*rows, 11);
    _own_line->set_text_align(TextAlign::center);
    auto* row = rows->add<RowBox>(UIT::hud_px(5), "WorldRow");
    row->set_align(Align::center, Align::center);
    _clock = hud::add_text(*row, 11);
    _first_dot = hud::add_text(*row, 11, UIT::C_MUTED, Text::plain("·"));
    _icon = hud::add_icon(*row, 13);
    _now = hud::add_text(*row, 11);
    _dot = hud::add_text(*row, 11, UIT::C_MUTED, Text::plain("·"));
    _restart = hud::add_text(*row, 11, UIT::C_GOLD);
}

// The strip changes at once, the row of texts with the next refresh.
void WorldBar::set_narrow(bool on) {
    _narrow = on;
    _compass->set_min_width(UIT::hud_px(on ? 128 : 220));
}

void WorldBar::refresh(const GameNet& net) {
    if (!net.is_online()) return;
    const World& world = net.world;
    const auto now = static_cast<int64_t>(world.get_server_time());
    const std::string clock = WorldTimeCatalog::format_clock(world.game_hour);
    _clock->set_text(Text::plain(clock));
    _own_line->set_text(Text::plain(clock));

    ImagePtr icon;
    if (world.world_event) {
        // Whole minutes, but at least 1: 150 s left read as 2, 40 s as 1.
        const int64_t minutes = std::max<int64_t>(1, (world.event_ends_at - now) / 60);
        icon = UIT::world_icon_texture(WorldTimeCatalog::event_icon_key(world.world_event));
        const Text name = WorldTimeCatalog::event_label(world.world_event);
        _now->set_text(_narrow ? name : Text::pattern("%s %dm", {name, minutes}));
        if (_narrow && world.restart_at <= 0) _own_line->set_text(Text::pattern("%s  ·  %dm", {Text::plain(clock), minutes}));
    } else {
        icon = UIT::world_icon_texture(WorldTimeCatalog::phase_icon_key(world.world_phase));
        _now->set_text(WorldTimeCatalog::phase_label(world.world_phase));
    }
    // Where there is no room for all of it, a restart is what counts, and then what happens in the valley; the clock stands above,
    // with the minutes that it lasts.
    const bool restarts = world.restart_at > 0, whole = !(restarts && _narrow), above = _narrow && (restarts || world.world_event);
    _own_line->set_shown(above);
    for (Control* part : {_clock, _first_dot}) part->set_shown(!above);
    _now->set_shown(whole);
    _icon->set_shown(icon && whole);
    if (icon) _icon->set_image(std::move(icon));

    // From 90 s on it counts whole minutes, so 119 s read as 1 minute and 89 s as 89 seconds. A
    // time already past stays at 1 second.
    const int64_t left = std::max<int64_t>(0, world.restart_at - now);
    _dot->set_shown(restarts && whole);
    _restart->set_shown(restarts);
    if (left >= 90) _restart->set_text(Text("ui.hud.restart_in_min", {left / 60}));
    else _restart->set_text(Text("ui.hud.restart_in_sec", {std::max<int64_t>(1, left)}));
}
