// Whose land is whose.
#include "rules/land.h"

#include "base/text.h"
#include "rules/plot_expansion.h"
#include "rules/plot_fences.h"
#include "rules/plot_queries.h"
#include "rules/progression.h"
#include "server/bag.h"
#include "server/checks.h"
#include "server/deeds.h"
#include "server/growth.h"
#include "server/profile.h"
#include "server/settle.h"

namespace {

// A name that others may see on a sign, or "".
std::string plot_name(const std::string& asked) {
    // The loop has no step of its own, since next_code_point moves the position on. Signs below
    // the space and 0x7F are dropped, so line breaks and tabs cannot get into a name.
    std::string name;
    for (size_t at = 0; at < asked.size();) {
        const uint32_t sign = next_code_point(asked, at);
        if (sign >= ' ' && sign != 0x7F) append_utf8(name, sign);
    }
    // Spaces at both ends go: in "  Mi finca " the first letter is at 2 and the last at 9, so 8
    // bytes stay. A name of nothing but spaces gives "", which rename_plot refuses.
    const size_t from = name.find_first_not_of(' ');
    if (from == std::string::npos) return "";
    name = name.substr(from, name.find_last_not_of(' ') - from + 1);
    // The length is cut after trimming, so leading spaces do not use up any of it.
    return std::string(text_start(name, LandRules::LONGEST_NAME));
}

Refused fetch_plot(Town& town, Visitor& me, const FetchPlot& asked) {
    Plot* plot = town.plot(asked.slot_id);
    if (!plot) return "invalid slot_id";
    // A browser that already holds the current revision gets just the slot back, not the whole
    // plot. A missing revision, or one of 0 or less, leads to the full answer.
    if (asked.revision && *asked.revision > 0 && *asked.revision == plot->record.revision) {
        me.say(Say::property_not_modified, SlotNews{asked.slot_id});
        return "";
    }
    AnswerPatch news;
    news.set(&Answer::property, whole_plot(*plot));
    me.say(Say::property_update, news);
    return "";
}

Refused request_land(Town& town, Visitor& visitor, const RequestLand& asked) {
    Account& me = *visitor.account;
    Plot* plot = town.plot(asked.slot_id);
    if (!plot) return "invalid slot_id";
    // All refusals come before the first change, so a refused request leaves both the gold and the
    // plot as they were.
    if (plot->record.state != SlotState::vacant) return "slot not available";
    if (town.own_plot(me)) return "already own max plots";
    if (Refused no = can_pay(me, LandRules::PRICE)) return no;
    me.gold -= LandRules::PRICE;
    // Unlike in rename_plot, a missing or blank name is no reason to refuse here: the plot is then
    // taken with an empty one.
    plot->record.display_name = plot_name(asked.plot_name.value_or(""));
    take_land(town, me, *plot);
    earn_xp(visitor, ProgressionCatalog::XP_LAND);
    // Built after the payment and the XP, so the answer shows the account as it stands after both.
    AnswerPatch news = purse(me);
    news.set(&Answer::property, whole_plot(*plot));
    visitor.say(Say::land_ok, news);
    tell_plot(town, plot_from_afar(*plot), &visitor);
    count_deed(town, visitor, "land");
    return "";
}

Refused rename_plot(Town& town, Visitor& visitor, Plot& plot, const RenamePlot& asked) {
    Property& record = plot.record;
    const std::string name = plot_name(asked.plot_name);
    if (name.empty()) return "escribe un nombre para tu finca";
    // The cleaned name is compared, so a request that differs only by spaces at the ends counts as
    // the same name and does not start a new wait.
    if (name == record.display_name) return "ese ya es el nombre de tu finca";
    // The wait is worked out from the last change, so it must be read before name_changed_at is
    // set to the present below. A refused try leaves that time alone and does not lengthen the
    // wait.
    const int64_t wait = LandRules::rename_wait_s(record.name_changed_at, town.now_s());
    if (wait > 0) return "podrás cambiar el nombre en " + std::to_string(LandRules::whole_days(wait)) + " d";
    record.display_name = name;
    record.name_changed_at = town.now_s();
    town.keep(plot);
    AnswerPatch news = purse(*visitor.account);
    news.set(&Answer::property, whole_plot(plot));
    visitor.say(Say::rename_ok, news);
    tell_plot(town, plot_from_afar(plot), &visitor);
    return "";
}

// What is bought for the whole plot: the answer carries what changed of it.
template <class... Members>
Refused pay_for_plot(Town& town, Visitor& visitor, Plot& plot, int64_t gold, const Op<Answer>& op, Members Property::*... members) {
    // Nothing is checked here. Callers must have asked can_pay for the same amount and must have
    // changed the plot's record already, since answer_change is handed the members that are to be
    // told.
    visitor.account->gold -= gold;
    answer_change(town, visitor, plot, op, members...);
    return "";
}

Refused buy_expansion(Town& town, Visitor& visitor, Plot& plot, const SlotItem& asked) {
    const Account& me = *visitor.account;
    // Packs are sold in a fixed order, and just the next one can be bought. The two checks after
    // this tell a pack already owned from one that is unknown or out of turn.
    const PlotExpansion::Pack* next = PlotExpansion::next_available_pack(plot.record);
    if (!next) return "parcela al máximo de lotes";
    if (PlotExpansion::is_pack_purchased(plot.record, asked.item_id)) return "lote ya comprado";
    if (asked.item_id != next->id) return "lote desconocido";
    if (me.level < next->min_level) return "aún no desbloqueada";
    if (Refused no = can_pay(me, next->gold)) return no;
    plot.record.expansion_packs.push_back(next->id);
    pay_for_plot(town, visitor, plot, next->gold, Say::expansion_ok, &Property::expansion_packs);
    count_deed(town, visitor, "plot_expand");
    // The count is taken after push_back, so it includes the new pack: a plot that had two reports
    // 3.
    reach(town, visitor, "expand_packs", static_cast<int64_t>(plot.record.expansion_packs.size()));
    return "";
}

Refused buy_fence(Town& town, Visitor& visitor, Plot& plot, const SlotItem& asked) {
    const PlotFenceCatalog::Style* style = PlotFenceCatalog::def(asked.item_id);
    if (!style) return "estilo de cerca desconocido";
    // A plot that never chose a fence counts as having the default one, so asking for the default
    // there is refused instead of charged.
    const Id now = plot.record.fence_style ? plot.record.fence_style : PlotFenceCatalog::STYLE_DEFAULT;
    if (style->id == now) return "ya tenés esta cerca";
    if (Refused no = can_pay(*visitor.account, style->price)) return no;
    plot.record.fence_style = style->id;
    return pay_for_plot(town, visitor, plot, style->price, Say::fence_style_ok, &Property::fence_style);
}

Refused upgrade_facility(Town& town, Visitor& visitor, Plot& plot, const SlotItem& asked) {
    // One row holds all that differs between the facilities. The pointer to the level serves three
    // times: to read it, to raise it and to name the changed member in the answer. A further
    // facility needs a row and no new branch.
    struct Facility {
        Id id;
        int32_t Property::*level;
        int (*cost)(int next_level);
        int (*highest)(int player_level);
        BuildingRole building;
        const char* without;  // it
    };
    using namespace ProgressionCatalog;
    static constexpr Facility FACILITIES[] = {
        {id("barn"), &Property::barn_level, &barn_upgrade_cost, &max_barn_level, BuildingRole::animal_pen, "construye un corral primero"},
        {id("storage"), &Property::storage_level, &storage_upgrade_cost, &max_storage_level, BuildingRole::warehouse,
         "construye un almacén primero"},
        {id("silo"), &Property::silo_level, &silo_upgrade_cost, &max_silo_level, BuildingRole::silo, "construye un silo primero"}};
    const Account& me = *visitor.account;
    for (const Facility& facility : FACILITIES) {
        if (facility.id != asked.item_id) continue;
        if (!PlotQueries::has_building(plot.record, facility.building)) return facility.without;
        // A reference into the plot's record, so raising it below changes the plot itself.
        int32_t& level = plot.record.*facility.level;
        // The price asked for is that of the level to come: at level 2 it is the cost of level 3.
        // A cost of 0 or less means there is no such level. The player's own level sets a second
        // bound: where that allows 3, a facility at 2 may rise and one at 3 may not.
        const int cost = facility.cost(level + 1);
        if (cost <= 0 || level >= facility.highest(me.level)) return "nivel máximo por ahora";
        if (Refused no = can_pay(me, cost)) return no;
        ++level;
        earn_xp(visitor, XP_UPGRADE);
        return pay_for_plot(town, visitor, plot, cost, Say::upgrade_ok, facility.level);
    }
    return "unknown facility";
}

}  // namespace

void add_land(Requests& requests) {
    requests.on(Ask::fetch_plot, &fetch_plot);
    requests.on(Ask::request_land, &request_land);
    // The handlers registered with a refusal text are those that receive a Plot. fetch_plot and
    // request_land look the slot up themselves, since it need not belong to whoever asks.
    requests.on(Ask::rename_plot, &rename_plot, "no es tu parcela");
    requests.on(Ask::buy_plot_expansion, &buy_expansion, "not your plot");
    requests.on(Ask::buy_plot_fence_style, &buy_fence, "not your plot");
    requests.on(Ask::upgrade_facility, &upgrade_facility, "not your plot");
}
