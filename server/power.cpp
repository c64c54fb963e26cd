/*
 * Switches lamps, bills for them and tells those who are near enough to see. turn_lights finds the
 * mornings and dusks that have passed and calls turn, which in the morning charges the owner
 * before the lights change. Requests go another way: they change a lamp, the level or the debt and
 * end in answer_lights, which works out the lights again before answering. Debt, unpaid mornings
 * and status belong together, and pay_for_night and pay_bill change them together.
 */
#include "server/power.h"

#include "base/flat.h"
#include "rules/building_catalog.h"
#include "rules/electricity.h"
#include "rules/world_time.h"
#include "server/checks.h"
#include "server/settle.h"

#include <algorithm>
#include <cmath>

namespace {

bool is_night(const Town& town) { return WorldTimeCatalog::is_night(WorldTimeCatalog::game_hour_from_unix(town.now())); }

// Names the same fields as answer_lights, so onlookers and the one who asked hear of the same part
// of the plot.
Patch<Property> lights_of(const Plot& plot) {
    return part_of_plot(plot, &Property::buildings, &Property::power_status, &Property::power_capacity, &Property::power_used,
                        &Property::generator_level, &Property::power_debt, &Property::power_bill_est);
}

// The purse pays by itself; what it lacks becomes a debt. Nights without the owner are free.
void pay_for_night(Town& town, Plot& plot) {
    Property& record = plot.record;
    Account* owner = town.account(record.owner_id);
    Visitor* here = owner ? town.visitor(owner->user_id) : nullptr;
    if (!here || !here->line || !here->in_world()) return;
    const int64_t owed = record.power_debt + Electricity::units_shining(record) * Electricity::NIGHT_PRICE;
    if (owed <= 0) return;
    // With 50 owed and 30 in the purse, 30 are paid, 20 stay as debt and the unpaid mornings go up
    // by one. The inner max keeps a purse below zero from making the debt grow.
    const int64_t paid = std::min(owed, std::max<int64_t>(0, owner->gold));
    owner->gold -= paid;
    record.power_debt = owed - paid;
    record.unpaid_mornings = record.power_debt > 0 ? record.unpaid_mornings + 1 : 0;
    const bool cut = record.unpaid_mornings >= Electricity::MORNINGS_UNTIL_CUT;
    record.power_status = record.power_debt <= 0 ? "ok" : cut ? "cut" : "grace";
    const char* words = record.power_debt <= 0 ? "factura de luz pagada" : cut ? "corte de luz" : "factura de luz en gracia";
    here->say(Say::power_bill_notice, PowerBill{words, record.power_debt});
    AnswerPatch news = purse(*owner);
    news.set(&Answer::property, lights_of(plot));
    here->say(Say::power_pay_ok, news);
    town.keep(*owner);
    town.keep(plot);
}

// Whoever comes near later asks for the farm anyway.
bool is_seen_from(const Plot& plot, const Visitor& visitor) {
    constexpr float FAR_M = 220;
    return flat_distance(on_plot(plot.record.slot_id, 0, 0), visitor.figure.position()) < FAR_M;
}

Building* lamp_at(Plot& plot, const PowerSwitch& asked) {
    Building* lamp = building_at(plot, asked.place_uid, {asked.cell_x, asked.cell_y}, asked.building_id);
    return lamp && BuildingCatalog::def(lamp->building_id).role == BuildingRole::light ? lamp : nullptr;
}

Refused toggle(Town& town, Visitor& visitor, Plot& plot, const PowerSwitch& asked) {
    Building* lamp = lamp_at(plot, asked);
    if (!lamp) return "no hay luz aquí";
    // A lamp that already shines is not tested again, and switching off is not tested at all.
    if (asked.on && !lamp->lit)
        if (const char* trouble = Electricity::trouble(plot.record, lamp->building_id); *trouble) return trouble;
    lamp->powered_on = asked.on != 0;
    if (!asked.on && is_night(town)) lamp->auto_night = false;  // or it would be on again at once
    answer_lights(town, visitor, plot, Say::power_toggle_ok);
    return "";
}

Refused set_auto_night(Town& town, Visitor& visitor, Plot& plot, const PowerSwitch& asked) {
    Building* lamp = lamp_at(plot, asked);
    if (!lamp) return "no hay luz aquí";
    lamp->auto_night = asked.on != 0;
    answer_lights(town, visitor, plot, Say::power_auto_ok);
    return "";
}

Refused upgrade(Town& town, Visitor& visitor, Plot& plot, const OfSlot&) {
    Account& me = *visitor.account;
    const int level = plot.record.generator_level;
    if (level <= 0) return "colocá una estación eléctrica primero";
    if (level >= Electricity::TOP_LEVEL) return "nivel máximo de la estación eléctrica";
    if (Refused no = can_pay(me, Electricity::upgrade_price(level))) return no;
    // The price is that of the level before: going from 1 to 2 costs upgrade_price(1).
    me.gold -= Electricity::upgrade_price(level);
    plot.record.station_level = level + 1;
    answer_lights(town, visitor, plot, Say::generator_upgrade_ok);
    return "";
}

Refused pay_bill(Town& town, Visitor& visitor, Plot& plot, const OfSlot&) {
    Account& me = *visitor.account;
    Property& record = plot.record;
    if (record.power_debt <= 0 && record.power_status == "ok") return "no hay deuda pendiente";
    if (Refused no = can_pay(me, record.power_debt)) return no;
    me.gold -= record.power_debt;
    // The whole debt is paid or none of it. The count of mornings has to go with it, or the next
    // unpaid bill could cut the light at once.
    record.power_debt = record.unpaid_mornings = 0;
    record.power_status = "ok";
    answer_lights(town, visitor, plot, Say::power_pay_ok);
    return "";
}

}  // namespace

void light_up(Town& town, Plot& plot) { Electricity::light_up(plot.record, is_night(town)); }

static void turn(Town& town, bool morning) {
    for (Plot& plot : town.plots) {
        if (plot.record.buildings.empty()) continue;
        // Before light_up, because the price counts the lamps still shining from the night.
        if (morning) pay_for_night(town, plot);
        if (!Electricity::light_up(plot.record, !morning)) continue;
        town.keep(plot);
        AnswerPatch news;
        news.set(&Answer::property, lights_of(plot));
        // Written once and shared by whoever is near, instead of once for each.
        const auto text = std::make_shared<const std::string>(message_text(Say::property_update, news));
        for (const auto& visitor : town.visitors)
            if (visitor->present && is_seen_from(plot, *visitor)) visitor->hear(text);
    }
}

void turn_lights(Town& town, double seconds) {
    constexpr double DAY_S = WorldTimeCatalog::DAY_DURATION_SEC, HOUR_S = DAY_S / 24, MORNING = 6, DUSK = 20;
    // Goes over the last seconds, at most one day. Calls have to join without gap or overlap, or a
    // switch would be missed or a night billed twice.
    double at = town.now() - std::min(seconds, DAY_S);
    while (true) {
        const double hour = std::fmod(at, DAY_S) / HOUR_S;
        const bool morning = hour >= DUSK || hour < MORNING;  // comes next
        const double wait = (morning ? MORNING : DUSK) - hour;
        // At hour 22 the morning is next: 6 - 22 is -16, plus 24 makes 8 hours. At hour 10 dusk is
        // 10 hours away. The extra millisecond steps past the switch, so that rounding doesn't
        // find the same one again.
        at += (wait < 0 ? wait + 24 : wait) * HOUR_S + 0.001;
        if (at > town.now()) return;
        turn(town, morning);
    }
}

void answer_lights(Town& town, Visitor& visitor, Plot& plot, const Op<Answer>& op) {
    light_up(town, plot);
    answer_change(town, visitor, plot, op, &Property::buildings, &Property::power_status, &Property::power_capacity, &Property::power_used,
                  &Property::generator_level, &Property::power_debt, &Property::power_bill_est);
}

void add_power(Requests& requests) {
    requests.on(Ask::power_toggle, &toggle);
    requests.on(Ask::power_auto_night, &set_auto_night);
    requests.on(Ask::generator_upgrade, &upgrade);
    requests.on(Ask::power_pay_bill, &pay_bill);
}
