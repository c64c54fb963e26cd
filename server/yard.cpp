/*
 * Answers the requests to collect from an animal, to remove one, and to move items between a
 * player's bag and the plot's silo or warehouse. A handler returns empty text when it succeeded
 * and otherwise the words of the refusal, and it makes all its checks before it changes anything.
 * Storage works out which of the two stores an item belongs to, whether that can be used and how
 * much it holds. The plot's list of stored items and its two counters of used room must change
 * together, also in store and take_stored, which other server code calls.
 */
#include "server/yard.h"

#include "rules/animals.h"
#include "rules/building_catalog.h"
#include "rules/item_lines.h"
#include "rules/plot_queries.h"
#include "rules/progression.h"
#include "rules/truck_cargo.h"
#include "server/bag.h"
#include "server/checks.h"
#include "server/deeds.h"
#include "server/profile.h"
#include "server/upkeep.h"

#include <algorithm>

namespace {

struct Meat {
    Id animal, product;
};
constexpr Meat MEATS[] = {{id("animal_cow"), id("product_beef")},
                          {id("animal_hen"), id("product_chicken")},
                          {id("animal_pig"), id("product_pork")},
                          {id("animal_sheep"), id("product_lamb")}};
// The same for each animal in the table above, whatever its kind.
constexpr int64_t MEAT_QTY = 3;

// The one that is named gives, if it has something; else the first on its cell that does.
Refused collect_animal(Town& town, Visitor& visitor, Plot& plot, const AnimalAt& asked) {
    Account& me = *visitor.account;
    Animal* animal = nullptr;
    // The lowest turn wins: 0 for the named animal if it is ready, otherwise the second at which
    // an animal gives. At 1000, with slot 2 named and slot 0 ready since 500, slot 2 wins if it
    // was ready at 900, but slot 0 wins if slot 2 gives only at 1300. When no slot is named, the
    // one that gives earliest is taken.
    const auto turn = [&](const Animal& one) {
        const int64_t gives_at = PlotQueries::gives_at(one);
        return one.stack_idx == asked.stack_idx && gives_at <= town.now_s() ? 0 : gives_at;
    };
    for (Animal& there : plot.record.animals)
        if (there.cell_x == asked.cell_x && there.cell_y == asked.cell_y && (!animal || turn(there) < turn(*animal))) animal = &there;
    // An animal that the catalog does not know is refused just like an empty cell.
    const AnimalCatalog::AnimalDef* def = animal ? AnimalCatalog::def(animal->animal_id) : nullptr;
    if (!def) return "no animal here";
    const Building* pen = PlotQueries::pen_at_cell(plot.record, asked.cell_x, asked.cell_y, animal->animal_id);
    // Only a broken pen stops the collecting; an animal without a pen still gives.
    if (pen && pen->durability <= 0) return "corral dañado — repara con martillo";
    // The chosen animal may still have to wait, if none on the cell is ready: at 1000, one that
    // gives at 1030 is answered with 30 seconds.
    const int64_t wait = PlotQueries::gives_at(*animal) - town.now_s();
    if (wait > 0) return "espera " + std::to_string(wait) + "s";
    if (Refused no = can_carry(me, def->yield_qty)) return no;
    give(me, def->product, def->yield_qty);
    earn_xp(visitor, ProgressionCatalog::XP_COLLECT);
    // The next wait counts from now and not from when the yield was due, so an animal left alone
    // for long does not give several times over.
    animal->last_collect_at = town.now_s();
    answer_change(town, visitor, plot, Say::animal_collect_ok, &Property::animals);
    count_deed(town, visitor, "animal_collect", def->yield_qty);
    return "";
}

Refused remove_animal(Town& town, Visitor& visitor, Plot& plot, const AnimalAt& asked) {
    Account& me = *visitor.account;
    auto& animals = plot.record.animals;
    // Searched from the back, so the animal added last goes first. Without a named slot, value_or
    // compares each slot with itself, and any animal on the cell fits.
    const auto found = std::find_if(animals.rbegin(), animals.rend(), [&](const Animal& a) {
        return a.cell_x == asked.cell_x && a.cell_y == asked.cell_y && a.stack_idx == asked.stack_idx.value_or(a.stack_idx);
    });
    if (found == animals.rend()) return "no animal here";
    // Room for the meat is asked before the animal goes, so a full bag costs nobody an animal.
    if (Refused no = can_carry(me, MEAT_QTY)) return no;
    for (const Meat& meat : MEATS)
        if (meat.animal == found->animal_id) give(me, meat.product, MEAT_QTY);
    // The base of a reverse iterator points one element behind the one it stands for, so it is
    // moved on by one first. Without that, the neighbour would be erased.
    animals.erase(std::next(found).base());
    answer_change(town, visitor, plot, Say::animal_remove_ok, &Property::animals);
    return "";
}

// One of a plot's two stores, as an item is kept in it.
struct Storage {
    // Declared before `used`, whose initializer reads it: members are initialized in the order of
    // their declaration.
    bool silo;
    // One building of the right kind is enough for `built`, and one with durability left is enough
    // for `works`.
    bool built = false, works = false;
    int64_t capacity = 0;
    // Points into the plot's own record, so a change through it reaches the plot even from a const
    // Storage. The plot must outlive this object.
    int32_t* used;

    Storage(Property& plot, Id item) : silo(TruckCargo::is_silo_item(item)), used(silo ? &plot.silo_used : &plot.storage_used) {
        const BuildingRole role = silo ? BuildingRole::silo : BuildingRole::warehouse;
        int64_t bonus = 0;
        for (const Building& building : plot.buildings) {
            const BuildingDef& def = BuildingCatalog::def(building.building_id);
            if (def.role != role) continue;
            built = true;
            works = works || building.durability > 0;
            // Damaged buildings add their bonus too: with two warehouses, one of them broken,
            // `works` is true and both bonuses count.
            bonus += def.storage_bonus;
        }
        capacity = silo ? ProgressionCatalog::silo_capacity(plot.silo_level, bonus)
                        : ProgressionCatalog::warehouse_capacity(plot.storage_level, bonus);
    }
};

Refused answer_storage(Town& town, Visitor& visitor, Plot& plot, const Op<Answer>& op, const StorageMove& asked) {
    // Goods pass between bag and plot, so both records have to be kept.
    town.keep(*visitor.account);
    town.keep(plot);
    AnswerPatch news = purse(*visitor.account);
    news.set(&Answer::property, part_of_plot(plot, &Property::stored));
    news.set(&Answer::item_id, asked.item_id);
    news.set(&Answer::qty, asked.qty);
    visitor.say(op, news);
    return "";
}

Refused deposit(Town& town, Visitor& visitor, Plot& plot, const StorageMove& asked) {
    Account& me = *visitor.account;
    const auto items = TruckCargo::loadable_items();
    if (std::find(items.begin(), items.end(), asked.item_id) == items.end()) return "item not storable";
    if (asked.qty <= 0) return "qty required";
    const Storage storage(plot.record, asked.item_id);
    if (!storage.built) return storage.silo ? "construye un silo primero" : "construye un almacén primero";
    if (!storage.works) return storage.silo ? "silo dañado — repara con martillo" : "almacén dañado — repara con martillo";
    // All or nothing, unlike store: with 90 of 100 used, a deposit of 15 is refused. Subtracting
    // on the right keeps a huge quantity from overflowing a sum.
    if (asked.qty > storage.capacity - *storage.used) return storage.silo ? "silo lleno" : "almacén lleno";
    // The last check, because it is also the first step that changes something.
    if (!take_away(me, asked.item_id, asked.qty)) return "no tienes ese item";
    // The count of fresh items follows the goods into the store; withdraw moves it back the same
    // way.
    move_fresh(me.fresh, me.fresh_stored, asked.item_id, asked.qty);
    add_items(plot.record.stored, asked.item_id, asked.qty);
    *storage.used += static_cast<int32_t>(asked.qty);
    return answer_storage(town, visitor, plot, Say::deposit_ok, asked);
}

// Does not ask whether the building stands or works, so goods can still be fetched from a damaged
// one.
Refused withdraw(Town& town, Visitor& visitor, Plot& plot, const StorageMove& asked) {
    Account& me = *visitor.account;
    if (asked.qty <= 0) return "qty required";
    auto& stored = plot.record.stored;
    // take_stored does not check the quantity itself, so it has to be ensured here.
    if (item_qty(stored, asked.item_id) < asked.qty) return "no hay ese item guardado";
    if (Refused no = can_carry(me, asked.qty)) return no;
    take_stored(plot, asked.item_id, asked.qty);
    give(me, asked.item_id, asked.qty);
    move_fresh(me.fresh_stored, me.fresh, asked.item_id, asked.qty);
    return answer_storage(town, visitor, plot, Say::withdraw_ok, asked);
}

}  // namespace

Refused store(Plot& plot, Id item, int64_t& qty) {
    const Storage storage(plot.record, item);
    // `qty` is emptied at once, so that each refusal below leaves 0 in it. With 90 of 100 used and
    // 15 offered, 10 go in, `qty` becomes 10 and the caller still has to deal with the other 5.
    const int64_t fits = std::min(std::exchange(qty, 0), storage.capacity - *storage.used);
    if (!storage.built) return storage.silo ? "construye un silo primero" : "construye un almacén primero";
    if (!storage.works) return storage.silo ? "silo dañado — repara con martillo" : "almacén dañado — repara con martillo";
    if (fits <= 0) return storage.silo ? "silo lleno" : "almacén lleno";
    add_items(plot.record.stored, item, fits);
    *storage.used += static_cast<int32_t>(fits);
    qty = fits;
    return "";
}

// Lowers the list and the matching counter together. The caller must have made sure that so many
// are there.
void take_stored(Plot& plot, Id item, int64_t qty) {
    add_items(plot.record.stored, item, -qty);
    *Storage(plot.record, item).used -= static_cast<int32_t>(qty);
}

bool is_farm_animal(Id animal) { return AnimalCatalog::def(animal) != nullptr; }

void put_animal(Plot& plot, Id animal, Cell cell, int64_t now) {
    // The slot is looked up before the animal joins the list. It starts as if just collected from,
    // so that it does not give at once.
    const int idx = PlotQueries::free_stack_idx(plot.record, cell.cell_x, cell.cell_y);
    plot.record.animals.push_back(
        {.cell_x = cell.cell_x, .cell_y = cell.cell_y, .animal_id = animal, .stack_idx = idx, .last_collect_at = now});
}

void add_yard(Requests& requests) {
    requests.on(Ask::collect_animal, &collect_animal);
    requests.on(Ask::remove_animal, &remove_animal);
    requests.on(Ask::deposit_storage, &deposit);
    requests.on(Ask::withdraw_storage, &withdraw);
}
