/*
 * Wears buildings down, mends them for wood, and lets food and the like spoil. Both repairs find
 * their target, pass through mend and end in answer_repair. Goods themselves carry no age; lots
 * beside each list of goods do. age brings the lots in line with follow, then grow_old takes out
 * what is too old. That order matters, since grow_old subtracts whole lots from the goods. The
 * owner hears of it at once or, when away, through tell_spoiled_while_away.
 */
#include "server/upkeep.h"

#include "rules/building_catalog.h"
#include "rules/building_place.h"
#include "rules/freshness.h"
#include "rules/item_lines.h"
#include "rules/items.h"
#include "rules/plot_grid.h"
#include "rules/truck_cargo.h"
#include "server/bag.h"
#include "server/profile.h"
#include "server/requests.h"
#include "server/vehicles.h"

#include <algorithm>

namespace {

constexpr int PER_WOOD = 25;  // points
constexpr Id WOOD = id("item_wood"), HAMMER = id("tool_hammer");

bool wears(const Building& building) { return BuildingCatalog::role_needs_upkeep(BuildingCatalog::def(building.building_id).role); }

// Takes the wood and mends.
Refused mend(Account& me, int32_t& durability) {
    // Taking the wood is the last check, so a refusal costs nothing. One piece gives 25 points: 60
    // becomes 85, and 90 stops at 100.
    if (me.gear.tool != HAMMER) return "equipa el martillo";
    if (durability >= 100) return "ya está en buen estado";
    if (!take_away(me, WOOD, 1)) return "necesitas más madera";
    durability = std::min(100, durability + PER_WOOD);
    return "";
}

// The member pointer chooses which list of the plot is sent, buildings or tiles, so both repairs
// share one answer. Call it after mend has succeeded, as it marks account and plot as changed.
template <class List>
Refused answer_repair(Town& town, Visitor& visitor, Plot& plot, const Op<Answer>& op, int durability, List Property::*list) {
    town.keep(*visitor.account);
    town.keep(plot);
    plot.due = 0;  // a greenhouse works again
    AnswerPatch news = purse(*visitor.account);
    news.set(&Answer::property, part_of_plot(plot, list));
    news.set(&Answer::repaired_pct, durability);
    visitor.say(op, news);
    tell_near(town, part_of_plot(plot, list), &visitor);
    return "";
}

Refused repair_building(Town& town, Visitor& visitor, Plot& plot, const AtCell& asked) {
    // The first round looks for damaged buildings only, so where two cover the same cell the one
    // in need is mended. The second round lets a sound one through, and mend then says that it is
    // in good state instead of the vaguer refusal below.
    for (const bool damaged : {true, false})
        for (Building& building : plot.record.buildings) {
            if (!wears(building) || (damaged && building.durability >= 100)) continue;
            if (!BuildingCatalog::cell_in_building(building, asked.cell_x, asked.cell_y)) continue;
            if (Refused no = mend(*visitor.account, building.durability)) return no;
            return answer_repair(town, visitor, plot, Say::building_repair_ok, building.durability, &Property::buildings);
        }
    return "no reparable aquí";
}

Refused repair_tile(Town& town, Visitor& visitor, Plot& plot, const TileAt& asked) {
    // Any layer other than "wall" counts as ground.
    const TileLayer layer = asked.layer == "wall" ? TileLayer::wall : TileLayer::ground;
    for (Tile& tile : plot.record.tiles) {
        // Soil is passed over like an empty cell, so it ends in the refusal below and costs no
        // wood.
        if (tile.cell_x != asked.cell_x || tile.cell_y != asked.cell_y || tile.layer != layer || tile.tile_id == PBC::TILE_SOIL) continue;
        if (Refused no = mend(*visitor.account, tile.durability)) return no;
        return answer_repair(town, visitor, plot, Say::tile_repair_ok, tile.durability, &Property::tiles);
    }
    return "no hay piso o pared aquí";
}

// --- fresh goods ---

// Lots follow what is there: the oldest are used up first, and what came is new.
bool follow(std::vector<FreshGoods>& lots, const std::vector<ItemLine>& goods) {
    bool changed = false;
    const auto held = [&](Id item) { return item_qty(goods, item); };
    for (const ItemLine& line : goods) {
        if (!Freshness::spoils(line.item_id)) continue;
        int64_t known = 0;
        for (const FreshGoods& lot : lots)
            if (lot.item == line.item_id) known += lot.qty;
        // With 10 held and 7 known, a new lot of 3 with age 0 is added. If more is known than
        // held, the second half cuts the lots down.
        if (known >= line.qty) continue;
        lots.push_back({line.item_id, line.qty - known, 0});
        changed = true;
    }
    // From the newest backward: whatever goes beyond what is there was the oldest.
    std::stable_sort(lots.begin(), lots.end(), [](const FreshGoods& a, const FreshGoods& b) { return a.age_s < b.age_s; });
    for (size_t i = 0; i < lots.size(); ++i) {
        int64_t newer = 0;
        for (size_t j = 0; j < i; ++j)
            if (lots[j].item == lots[i].item) newer += lots[j].qty;
        // Each lot may keep what the newer ones leave. With 5 held and lots of 3 (new) and 4
        // (old), the first keeps 3 and the second 5 - 3 = 2. A good that is all gone brings its
        // lots to 0, and they are erased below.
        const int64_t left = std::clamp<int64_t>(held(lots[i].item) - newer, 0, lots[i].qty);
        changed = changed || left != lots[i].qty;
        lots[i].qty = left;
    }
    std::erase_if(lots, [](const FreshGoods& lot) { return lot.qty <= 0; });
    return changed;
}

// Takes what has become too old out of the goods.
std::vector<ItemLine> grow_old(std::vector<FreshGoods>& lots, std::vector<ItemLine>& goods, double seconds) {
    std::vector<ItemLine> spoiled;
    for (FreshGoods& lot : lots) {
        lot.age_s += seconds;
        // A lot spoils as a whole, on reaching its age; younger lots of the same good stay.
        if (lot.age_s < Freshness::hours(lot.item) * 3600.0) continue;
        add_items(goods, lot.item, -lot.qty);
        spoiled.push_back({lot.item, lot.qty});
        lot.qty = 0;
    }
    if (spoiled.empty()) return spoiled;
    std::erase_if(lots, [](const FreshGoods& lot) { return lot.qty <= 0; });
    return spoiled;
}

// Each good once, however many places it lay in.
void tell(AnswerPatch& news, const std::vector<ItemLine>& lots) {
    constexpr size_t NAMED = 4;  // a notice is one line
    std::vector<ItemLine> spoiled;
    // Merges lots of the same good from bag, vehicles and store into one line.
    for (const ItemLine& lot : lots) add_items(spoiled, lot.item_id, lot.qty);
    // The text is made before the next line moves the list away.
    news.set(&Answer::msg, "Se estropeó: " + goods_text(spoiled, NAMED).str());
    news.set(&Answer::spoiled, std::move(spoiled));
}

void age(Town& town, Account& who) {
    // An account never aged before starts now, with no time passed. The max keeps a clock that
    // went back from making goods younger.
    const double passed = who.fresh_at > 0 ? std::max(0.0, town.now() - who.fresh_at) : 0;
    who.fresh_at = town.now();
    Plot* plot = town.own_plot(who);
    bool changed = follow(who.fresh, who.inventory);
    std::vector<ItemLine> spoiled = grow_old(who.fresh, who.inventory, passed), in_store;
    for (OwnVehicle& own : who.garage) {
        changed |= follow(own.fresh, own.cargo);
        const std::vector<ItemLine> aboard = grow_old(own.fresh, own.cargo, passed);
        spoiled.insert(spoiled.end(), aboard.begin(), aboard.end());
    }
    if (plot) {
        Property& record = plot->record;
        changed |= follow(who.fresh_stored, record.stored);
        // Cold storage slows the ageing: if goods last twice as long, 3600 seconds count as 1800.
        if (!who.fresh_stored.empty())
            in_store = grow_old(who.fresh_stored, record.stored, passed / Freshness::times_as_long(Freshness::cold_of(record.buildings)));
        // What spoiled no longer takes up room, so the store's fill must go down with it.
        for (const ItemLine& line : in_store) record.storage_used -= static_cast<int32_t>(line.qty);
        if (!in_store.empty()) town.keep(*plot);
    }
    // Growing older alone marks nothing; otherwise every call would have each owner of fresh goods
    // written to disk.
    if (changed || !spoiled.empty() || !in_store.empty()) town.keep(who);
    // Joined only now, because in_store alone decides whether the plot is marked above and sent
    // below.
    spoiled.insert(spoiled.end(), in_store.begin(), in_store.end());
    if (spoiled.empty()) return;
    Visitor* here = town.visitor(who.user_id);
    // Somebody offline, without a line or only watching cannot be told now. The loss waits on the
    // account, which was already marked above.
    if (!here || !here->line || !here->in_world()) {
        who.spoiled.insert(who.spoiled.end(), spoiled.begin(), spoiled.end());
        return;
    }
    AnswerPatch news;
    news.set(&Answer::inventory, who.inventory);
    if (const OwnVehicle* out = vehicle_out(who)) news.set(&Answer::vehicle_cargo, out->cargo);
    tell(news, spoiled);
    here->say(Say::item_spoil, news);
    // Beyond this point plot is not null, since in_store is filled only where there is a plot.
    if (in_store.empty()) return;
    AnswerPatch store;
    store.set(&Answer::property, part_of_plot(*plot, &Property::stored));
    here->say(Say::property_update, store);
}

}  // namespace

void wear_down(Town& town, const Account& owner) {
    Plot* plot = town.own_plot(owner);
    if (!plot) return;
    bool changed = false;
    for (Building& building : plot->record.buildings) {
        // Buildings already at 0 are skipped, so a plot that cannot wear further gets no new
        // revision and no message goes out.
        if (building.durability <= 0 || !wears(building)) continue;
        building.durability = std::max(0, building.durability - PER_WOOD);
        changed = true;
    }
    if (!changed) return;
    town.keep(*plot);
    tell_near(town, part_of_plot(*plot, &Property::buildings), nullptr);
}

void age_goods(Town& town) {
    for (const auto& [user, account] : town.accounts)
        if (!account->simulated) age(town, *account);
}

// Lots keep their age on the way. Without this, follow would find unknown goods at the destination
// and enter them as new. Moving 5 out of an old lot of 2 and a younger one of 4 takes 2 and 3, and
// leaves 1. If the lots hold less than qty, only what they hold is moved. The lists of goods
// themselves are left to the caller.
void move_fresh(std::vector<FreshGoods>& from, std::vector<FreshGoods>& to, Id item, int64_t qty) {
    // The oldest first, as when they are used up.
    std::stable_sort(from.begin(), from.end(), [](const FreshGoods& a, const FreshGoods& b) { return a.age_s > b.age_s; });
    for (FreshGoods& lot : from) {
        if (lot.item != item || qty <= 0) continue;
        const int64_t part = std::min(qty, lot.qty);
        to.push_back({item, part, lot.age_s});
        lot.qty -= part;
        qty -= part;
    }
    std::erase_if(from, [](const FreshGoods& lot) { return lot.qty <= 0; });
}

void tell_spoiled_while_away(Town& town, Account& who, AnswerPatch& news) {
    if (who.spoiled.empty()) return;
    town.keep(who);
    // exchange empties the list while handing it over, so the loss is told once.
    tell(news, std::exchange(who.spoiled, {}));
}

void add_upkeep(Requests& requests) {
    requests.on(Ask::repair_building, &repair_building);
    requests.on(Ask::repair_tile, &repair_tile);
}
