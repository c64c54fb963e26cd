/*
 * Shows the state of one lamp and sends the two requests that change it: on or off, and whether it
 * lights itself at night. refresh() and both toggles fetch the lamp's record through station()
 * each time instead of keeping it, so texts and requests start from the present state. The buttons
 * change nothing here themselves; they ask through Plots and wait for the answer.
 */
#include "game/services/power_light_ui.h"

#include "game/common/session_service.h"
#include "game/ui_kit/widgets.h"
#include "rules/electricity.h"
#include "rules/error_texts.h"
#include "session/plots.h"

PowerLightUI::PowerLightUI()
    : StationWindow("PowerLightUI", {.title = "ui.power.title", .icon = "stamina", .width = 460, .dimmed = false}) {}

void PowerLightUI::build(ColumnBox& body) {
    _state = add_paragraph(body, {}, 14);
    _switch = add_button(body, "ui.power.on", ButtonLook::primary, [this] { toggle(); });
    _switch->set_name("Switch");
    _night = add_button(body, "ui.power.auto_off", ButtonLook::secondary, [this] { toggle_night(); });
    _night->set_name("Night");
    add_status(body);
}

void PowerLightUI::refresh() {
    const Building* lamp = station();
    if (!lamp) return _state->set_text("ui.power.no_light");
    set_title({"ui.power.title_n", {Electricity::units_of(lamp->building_id)}});
    _state->set_text({"ui.power.status",
                      {lamp->lit ? Text("ui.power.lit_on") : Text("ui.power.lit_off"),
                       lamp->auto_night ? Text("ui.power.by_itself") : Text("ui.power.by_hand")}});
    // A reason why it cannot shine is looked for only while it is dark. An empty text means there
    // is none and clears the hint.
    const char* trouble = lamp->lit ? "" : Electricity::trouble(game_net(this).property(slot()), lamp->building_id);
    set_hint(*trouble ? ErrorI18n::text(trouble) : Text());
    // Switched off it stays dark, also at night: the button says so before.
    const char* off = lamp->auto_night ? "ui.power.off_for_good" : "ui.power.off";
    set_deed(_switch, lamp->lit ? off : "ui.power.on", !waiting(), !lamp->lit);
    set_deed(_night, lamp->auto_night ? "ui.power.auto_on" : "ui.power.auto_off", !waiting(), false);
}

// What counts is whether it shines: one that is switched on and dark is to be lit.
void PowerLightUI::toggle() {
    const Building* lamp = station();
    if (!lamp) return;
    // The record is copied into the call, so cell, uid and wanted state are those of the moment of
    // the press, even if the record changes or goes.
    ask("ui.power.asking", id("power_toggle_ok"), {}, [this, now = *lamp] {
        Plots& plots = game_net(this).plots;
        plots.power_toggle(slot(), now.cell_x, now.cell_y, !now.lit, now.place_uid, now.building_id);
        // A lamp that shines and lights itself needs both requests, or night would light it again.
        // A dark one gets only the first, and its night setting stays.
        if (now.lit && now.auto_night) plots.power_auto_night(slot(), now.cell_x, now.cell_y, false, now.place_uid, now.building_id);
    });
}

void PowerLightUI::toggle_night() {
    const Building* lamp = station();
    if (!lamp) return;
    ask("ui.power.asking", id("power_auto_ok"), {}, [this, now = *lamp] {
        game_net(this).plots.power_auto_night(slot(), now.cell_x, now.cell_y, !now.auto_night, now.place_uid, now.building_id);
    });
}
