// Whose land is whose.
#include "base/text.h"
#include "rules/progression.h"
#include "server/bag.h"
#include "server/deeds.h"
#include "server/growth.h"
#include "server/profile.h"
#include "server/requests.h"

namespace {

constexpr int LAND_GOLD = 100;
constexpr size_t LONGEST_NAME = 24;
constexpr int64_t RENAME_AFTER_S = 30 * 24 * 3600;

// A name that others may see on a sign, or "".
std::string plot_name(const std::string& asked) {
    std::string name;
    for (size_t at = 0; at < asked.size();) {
        const uint32_t sign = next_code_point(asked, at);
        if (sign >= ' ' && sign != 0x7F) append_utf8(name, sign);
    }
    const size_t from = name.find_first_not_of(' ');
    if (from == std::string::npos) return "";
    name = name.substr(from, name.find_last_not_of(' ') - from + 1);
    return std::string(text_start(name, LONGEST_NAME));
}

Refused fetch_plot(Town& town, Visitor& me, const FetchPlot& asked) {
    Plot* plot = town.plot(asked.slot_id);
    if (!plot) return "invalid slot_id";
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
    if (plot->record.state != SlotState::vacant) return "slot not available";
    if (town.own_plot(me)) return "already own max plots";
    if (me.gold < LAND_GOLD) return "insufficient gold";
    me.gold -= LAND_GOLD;
    plot->record.state = SlotState::owned_active;
    plot->record.owner_id = me.user_id;
    plot->record.display_name = plot_name(asked.plot_name.value_or(""));
    earn_xp(visitor, ProgressionCatalog::XP_LAND);
    town.keep(me);
    town.keep(*plot);
    AnswerPatch news = purse(me);
    news.set(&Answer::property, whole_plot(*plot));
    visitor.say(Say::land_ok, news);
    tell_plot(town, plot_from_afar(*plot), &visitor);
    count_deed(town, visitor, "land");
    return "";
}

Refused rename_plot(Town& town, Visitor& visitor, const RenamePlot& asked) {
    Plot* plot = town.plot(asked.slot_id);
    if (!plot || !plot->owned_by(*visitor.account)) return "no es tu parcela";
    Property& record = plot->record;
    const std::string name = plot_name(asked.plot_name);
    if (name.empty()) return "escribe un nombre para tu finca";
    if (name == record.display_name) return "ese ya es el nombre de tu finca";
    const int64_t wait = record.name_changed_at > 0 ? record.name_changed_at + RENAME_AFTER_S - town.now_s() : 0;
    if (wait > 0) return "podrás cambiar el nombre en " + std::to_string((wait + 86399) / 86400) + " d";
    record.display_name = name;
    record.name_changed_at = town.now_s();
    town.keep(*plot);
    AnswerPatch news = purse(*visitor.account);
    news.set(&Answer::property, whole_plot(*plot));
    visitor.say(Say::rename_ok, news);
    tell_plot(town, plot_from_afar(*plot), &visitor);
    return "";
}

}  // namespace

void add_land(Requests& requests) {
    requests.on(Ask::fetch_plot, &fetch_plot);
    requests.on(Ask::request_land, &request_land);
    requests.on(Ask::rename_plot, &rename_plot);
}
