/*
 * Turns a snapshot of the world into a newspaper edition and a short id for it. Both start from
 * demands(), which ranks the goods by how far their price has risen for lack of stock. The id is
 * made from those rows, the version, the event and the day, while the stories also use the hour,
 * the phase and the number of players. Nothing is kept between calls.
 */
#include "rules/newspaper.h"

#include "rules/items.h"
#include "rules/lobby_content.h"
#include "rules/truck_cargo.h"

#include <algorithm>
#include <cmath>

namespace NewspaperCatalog {
namespace {

constexpr size_t MOST_HEADLINES = 3, MOST_DEMANDS = 3;
constexpr double SCARCE_MULT = 1.15;  // from here on a good is news
constexpr double SOFT_MULT = 1.5;     // up to here the demand is a mild one

struct Demand {
    Id item;
    int64_t qty;
    double mult;
};

// The goods that the market lacks most; of equally scarce ones those that lists show first.
std::vector<Demand> demands(const World& world) {
    // Without a stock each good counts as 0 units, so the list is then ranked by the multiplier
    // for an empty market.
    std::vector<Demand> rows;
    for (Id item : TownEconomy::priced_items()) {
        const int64_t qty = world.stock ? stock_qty(*world.stock, item) : 0;
        const double mult = TownEconomy::stock_sell_mult(qty);
        if (mult >= SCARCE_MULT) rows.push_back({item, qty, mult});
    }
    // The sort has to be stable: goods with equal multipliers keep the order of priced_items(),
    // and the same world gives the same rows and id.
    std::stable_sort(rows.begin(), rows.end(), [](const Demand& a, const Demand& b) { return a.mult > b.mult; });
    rows.resize(std::min(rows.size(), MOST_DEMANDS));
    return rows;
}

// Looks like version|event|day|item:1.8|item:1.5, with "-" for no event or no scarce good. One
// decimal keeps small changes of stock from making a new edition: 1.78 and 1.82 both read 1.8.
std::string id_for(const World& world, const std::vector<Demand>& rows) {
    std::string scarce;
    for (const Demand& row : rows) {
        if (!scarce.empty()) scarce += '|';
        scarce += format_text("%s:%.1f", {row.item.text(), row.mult});
    }
    // Whole days of 86400 seconds since the epoch, so the day turns at midnight UTC: 172799 is day
    // 1, 172800 day 2.
    const auto day = static_cast<int64_t>(std::floor(static_cast<double>(world.server_time) / 86400));
    return format_text("%s|%s|%d|%s",
                       {LobbyContent::game_version(), world.event ? world.event.text() : "-", day, scarce.empty() ? "-" : scarce});
}

// The wholesaler pays more than the dock for whole lots, and buys all but grain.
std::string where_sold(Id item) {
    const auto buys = [item](Id site) {
        const auto bought = TruckCargo::sell_items_for(site);
        return std::find(bought.begin(), bought.end(), item) != bought.end();
    };
    // Grain is asked about first; what neither the elevator nor the supermarket buys falls through
    // to the wholesaler alone.
    if (buys(TruckCargo::SELL_SITE_GRAIN)) return tr("ui.paper.demand.at.grain_elevator");
    const Text sign = "npc.town.wholesale";
    return tr_format(buys(TruckCargo::SELL_SITE_SUPERMARKET) ? "ui.paper.demand.at.supermarket" : "ui.paper.demand.at.wholesale", {sign});
}

PaperItem demand_story(const Demand& row) {
    // A multiplier within 0.05 of a whole number is shown without decimals: 1.97 becomes 2, while
    // 1.8 stays 1.8.
    const double nearest = std::round(row.mult);
    const std::string mult = std::fabs(row.mult - nearest) < 0.05 ? format_text("%d", {static_cast<int>(nearest)})
                                                                  : format_text("%'.1f", {row.mult});
    const std::vector<TextArg> args = {mult, item_name(row.item)};
    PaperItem story{tr("ui.paper.kicker.market"), "", ""};
    if (row.qty <= 0) {
        story.title = tr_format("ui.paper.demand.title_out", args);
        story.body = tr("ui.paper.demand.body_out");
    } else {
        story.title = tr_format("ui.paper.demand.title", args);
        story.body = tr_format(row.mult <= SOFT_MULT ? "ui.paper.demand.body_soft" : "ui.paper.demand.body_low", {row.qty});
    }
    return story;
}

std::vector<PaperItem> world_stories(const World& world, const std::vector<Demand>& rows) {
    std::vector<PaperItem> stories;
    std::string said;  // what sells where the one before it does needs no second telling
    for (const Demand& row : rows) {
        PaperItem& story = stories.emplace_back(demand_story(row));
        const std::string where = where_sold(row.item);
        // Only neighbours are compared, so a place is named again once another has come between.
        if (where != said) story.body += " " + where;
        said = where;
    }
    if (rows.empty())
        stories.push_back({tr("ui.paper.kicker.market"), tr("ui.paper.market_normal.title"), tr("ui.paper.market_normal.body")});
    // The count shown is at least 1, even before the client has learnt a number.
    stories.push_back(
        {tr("ui.paper.kicker.town"), tr_format("ui.paper.online.title", {std::max(1, world.online)}), tr("ui.paper.online.body")});
    const std::string phase = tr("ui.paper.phase." + std::string(world.phase.text()), words_of(world.phase.text()));
    // Any other event leaves the sky clear here and is told only by the alert below.
    const char* sky = world.event == id("rain") ? "rain" : world.event == id("drought") ? "drought" : "clear";
    stories.push_back({tr("ui.paper.kicker.weather"), format_text("%s · %02d:00", {phase, world.hour}),
                       tr("ui.paper.sky." + std::string(sky)) + " " + tr("ui.paper.phase_story.body")});
    if (world.event)
        stories.push_back({tr("ui.paper.kicker.alert"),
                           tr("ui.paper.event." + std::string(world.event.text()), words_of(world.event.text())),
                           tr("ui.paper.event_story.body")});
    return stories;
}

PaperItem featured_story() {
    // Needs at least one slide. The line breaks of its title are meant for the slide and become
    // spaces.
    const LobbyContent::Story slide = LobbyContent::hero_slides().front();
    PaperItem story{slide.badge.str(), slide.title.str(), slide.body.str()};
    std::replace(story.title.begin(), story.title.end(), '\n', ' ');
    return story;
}

}  // namespace

// Builds no stories, so it is the cheap way to see whether an edition is out of date.
std::string edition_id(const World& world) { return id_for(world, demands(world)); }

Edition current_edition(const World& world) {
    // The id and the stories share these rows and so cannot disagree about what is scarce.
    const std::vector<Demand> rows = demands(world);
    Edition edition;
    edition.id = id_for(world, rows);
    edition.masthead = tr("ui.paper.masthead");
    edition.subtitle = tr_format("ui.paper.subtitle", {LobbyContent::game_version()});
    edition.featured = featured_story();
    // first() requires that there are at least MOST_HEADLINES notes.
    for (const LobbyContent::PatchNote& note : LobbyContent::patch_notes().first(MOST_HEADLINES))
        edition.headlines.push_back({note.ver, LobbyContent::note_text(note).str(), ""});
    edition.world = world_stories(world, rows);
    return edition;
}

}  // namespace NewspaperCatalog
