/*
 * Shows the power station of the player's plot and offers its upgrade and the payment of its bill.
 * The page sends nothing itself: its buttons emit signals, and whoever holds the page connects
 * them to the requests. show() rewrites everything from the game's state, so it has to be called
 * again after each change and with busy set while a request runs.
 */
#include "game/services/power_page.h"

#include "game/services/service_window.h"
#include "game/ui_kit/fold_box.h"
#include "game/ui_kit/widgets.h"
#include "rules/electricity.h"
#include "rules/own_player.h"
#include "session/game_net.h"

PowerPage::PowerPage() : CenterBox("PowerPage") {
    auto* card = add<Panel>(UIT::pause_hints_box());
    card->set_min_width(UIT::px(UIT::small_screen() ? 310 : 760));
    auto* rows = card->add<ColumnBox>(UIT::px(14));
    auto* head = rows->add<RowBox>(UIT::px(12));
    add_hud_icon(*head, "stamina", 34);
    _title = add_label(*head, "ui.realtor.power_of", 20, UIT::C_LOBBY_CREAM);
    _title->set_wrap(true);
    _title->set_grow(1);
    _figures = add_paragraph(*rows, {}, 16, UIT::C_TEXT);
    _hint = add_paragraph(*rows, {}, 14);
    auto* buttons = rows->add<FoldBox>(UIT::px(12));
    _upgrade = add_button(*buttons, "ui.realtor.upgrade_lv", ButtonLook::primary, [this] { upgrade_wanted.emit(); });
    _upgrade->set_name("PowerUpgrade");
    _pay = add_button(*buttons, "ui.realtor.pay_debt", ButtonLook::secondary, [this] { pay_wanted.emit(); });
    _pay->set_name("PowerPay");
}

// Only "grace" and "cut" have words of their own; any other status reads as normal.
static Text state_of(const std::string& status) {
    return status == "grace" ? "ui.realtor.grace" : status == "cut" ? "ui.realtor.cut" : "ui.realtor.ok";
}

void PowerPage::show(const GameNet& net, bool busy) {
    const int slot = net.my_slot();
    const Property& plot = net.property(slot);
    const int level = plot.generator_level;
    // Either sign is enough: a status other than "ok" brings up the payment even with a debt of 0.
    const bool owes = slot >= 0 && (plot.power_debt > 0 || plot.power_status != "ok");
    set_deed(_pay, "ui.realtor.pay_debt", owes && !busy, false);
    _pay->set_shown(owes);  // else it would do nothing
    _upgrade->set_shown(slot >= 0 && level > 0);
    // Two cases end here, no plot and a plot without a station, each with its own texts. The pay
    // button is set before this, so a debt can be paid without a station too.
    if (slot < 0 || level <= 0) {
        _title->set_text(slot < 0 ? "ui.realtor.no_plot" : "ui.realtor.no_station");
        _figures->set_text(slot < 0 ? "ui.realtor.no_plot_hint" : "ui.realtor.no_station_hint");
        _hint->set_text(slot < 0 ? Text() : Text("ui.realtor.lights_hint"));
        return;
    }
    _title->set_text({"ui.realtor.station_lv", {level, state_of(plot.power_status)}});
    _figures->set_text({"ui.realtor.power_stats", {plot.power_used, plot.power_capacity, plot.power_bill_est, plot.power_debt}});
    _hint->set_text("ui.realtor.billing");
    if (level >= Electricity::TOP_LEVEL) return set_deed(_upgrade, "ui.realtor.max_lv", false);
    // The price is looked up by the present level while the label names the next: at level 2 it
    // shows level 3 with upgrade_price(2).
    const int64_t price = Electricity::upgrade_price(level);
    set_deed(_upgrade, {"ui.realtor.upgrade_to", {level + 1, price}}, !busy && net.me.gold >= price);
}
