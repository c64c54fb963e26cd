// What is made on a farm: at the cooking pot, the sewing table and the mill.
#include "server/crafts.h"

#include "rules/building_catalog.h"
#include "rules/crafting.h"
#include "rules/item_lines.h"
#include "rules/plot_queries.h"
#include "rules/progression.h"
#include "server/bag.h"
#include "server/checks.h"
#include "server/profile.h"

#include <algorithm>
#include <utility>

namespace {

// LOGS, EMBERS and COLD are the states that a pot's fuel_state goes through: light_pot sets the
// first, tend_crafts the other two.
constexpr Id WOOD = id("item_wood"), FLOUR = id("product_flour"), LOGS = id("logs"), EMBERS = id("charcoal"), COLD = id("none"),
             MILL = id("building_windmill_l1");
// The order counts, as collect_mill uses up wheat before corn. grain_in reads both by index, so a
// third kind must be added there too.
constexpr Id GRAINS[] = {id("crop_wheat"), id("crop_corn")};

int64_t grain_in(const Property& plot) { return item_qty(plot.stored, GRAINS[0]) + item_qty(plot.stored, GRAINS[1]); }

// A place_uid above zero decides alone, and the cell is then ignored; otherwise the building must
// stand at exactly that cell. The result points into the plot's list of buildings, so do not hold
// it across a change to that list. Null when no station of this kind fits.
Building* station_at(Plot& plot, CraftStation kind, int64_t place_uid, Cell cell) {
    for (Building& building : plot.record.buildings) {
        if (BuildingCatalog::def(building.building_id).craft_station != kind) continue;
        if (place_uid > 0 ? building.place_uid == place_uid : Cell{building.cell_x, building.cell_y} == cell) return &building;
    }
    return nullptr;
}

// The shared end of lighting, cooking, sewing and collecting. Call it once station and bag have
// changed, since it saves both and reads the news from them. The visitor gets the station's
// members and the purse; the neighbours get the buildings.
Refused answer_station(Town& town, Visitor& visitor, Plot& plot, const Building& station, const Op<Answer>& op, const char* words) {
    town.keep(*visitor.account);
    town.keep(plot);
    AnswerPatch news = purse(*visitor.account);
    news.set(&Answer::property, part_of_plot(plot, &Property::buildings));
    news.set(&Answer::msg, std::string(words));
    news.set(&Answer::place_uid, station.place_uid);
    news.set(&Answer::fuel_state, station.fuel_state);
    news.set(&Answer::lit_at, station.lit_at);
    news.set(&Answer::craft_out_id, station.craft_out_id);
    news.set(&Answer::craft_out_qty, station.craft_out_qty);
    news.set(&Answer::craft_ready_at, station.craft_ready_at);
    news.set(&Answer::craft_started_at, station.craft_started_at);
    visitor.say(op, news);
    tell_near(town, part_of_plot(plot, &Property::buildings), &visitor);
    return "";
}

// Never less than 1 second, so that a moment already past still reads as a wait: until 100, asked
// at 103, gives "espera 1s".
std::string wait_until(int64_t then, int64_t now) { return "espera " + std::to_string(std::max<int64_t>(1, then - now)) + "s"; }

// Takes what the recipe needs, all of it or nothing.
Refused begin(Town& town, Account& me, Building& station, CraftStation kind, Id asked) {
    const Crafting::Recipe* recipe = Crafting::recipe(kind, asked);
    if (!recipe) return "receta desconocida";
    // A finished craft that was not fetched still counts as work, which collect relies on. So a
    // station must be emptied before it takes something new.
    if (Crafting::works(station)) return wait_until(station.craft_ready_at, town.now_s());
    // All needs are looked at before the next loop takes the first of them; in a single loop, a
    // missing third ingredient would cost the first two.
    for (const Crafting::Need& need : recipe->ingredients())
        if (item_qty(me.inventory, need.item) < need.qty) return "plato no disponible (faltan ingredientes)";
    for (const Crafting::Need& need : recipe->ingredients()) take_away(me, need.item, need.qty);
    station.craft_out_id = recipe->product;
    // The quantity is drawn now and stored, so a collect refused for lack of room finds the same
    // number next time.
    station.craft_out_qty = town.chance.between(recipe->least, recipe->most);
    station.craft_started_at = town.now_s();
    station.craft_ready_at = town.now_s() + recipe->seconds;
    return "";
}

Refused light_pot(Town& town, Visitor& visitor, Plot& plot, const StationAt& asked) {
    Building* pot = station_at(plot, CraftStation::pot, asked.place_uid, {asked.cell_x, asked.cell_y});
    if (!pot) return "no hay olla aquí";
    // Embers still count as fire, so a pot takes new wood only once it has burnt out.
    if (Crafting::fire_left_s(*pot, town.now_s()) > 0) return "la olla ya tiene fuego";
    if (!take_away(*visitor.account, WOOD, Crafting::WOOD_FOR_FIRE)) return "necesitas más madera";
    pot->fuel_state = LOGS;
    pot->lit_at = town.now_s();
    return answer_station(town, visitor, plot, *pot, Say::craft_pot_ok, "Fuego encendido");
}

// The fire matters only at the start: neither begin nor collect looks at it, so a dish gets done
// even if the pot goes cold meanwhile.
Refused cook(Town& town, Visitor& visitor, Plot& plot, const CraftAt& asked) {
    Building* pot = station_at(plot, CraftStation::pot, asked.place_uid, {asked.cell_x, asked.cell_y});
    if (!pot) return "no hay olla aquí";
    if (Crafting::fire_left_s(*pot, town.now_s()) <= 0) return "enciende la olla con madera primero";
    if (Refused no = begin(town, *visitor.account, *pot, CraftStation::pot, asked.recipe_id)) return no;
    return answer_station(town, visitor, plot, *pot, Say::craft_pot_ok, "Cocinando");
}

Refused sew(Town& town, Visitor& visitor, Plot& plot, const CraftAt& asked) {
    Building* table = station_at(plot, CraftStation::sewing, asked.place_uid, {asked.cell_x, asked.cell_y});
    if (!table) return "no hay mesa de costura aquí";
    if (Refused no = begin(town, *visitor.account, *table, CraftStation::sewing, asked.recipe_id)) return no;
    return answer_station(town, visitor, plot, *table, Say::craft_sewing_ok, "Cosiendo");
}

Refused collect(Town& town, Visitor& visitor, Plot& plot, const StationAt& asked) {
    Account& me = *visitor.account;
    const Cell cell{asked.cell_x, asked.cell_y};
    Building* station = station_at(plot, CraftStation::pot, asked.place_uid, cell);
    // The request does not say which kind of station it means, so a pot is looked for first and a
    // sewing table after it.
    if (!station) station = station_at(plot, CraftStation::sewing, asked.place_uid, cell);
    if (!station) return "no hay estación de craft aquí";
    if (!Crafting::works(*station)) return "nada que recoger";
    if (town.now_s() < station->craft_ready_at) return wait_until(station->craft_ready_at, town.now_s());
    // Asked before anything is given, so that with a full bag the craft stays in the station.
    if (Refused no = can_carry(me, station->craft_out_qty)) return no;
    give(me, station->craft_out_id, station->craft_out_qty);
    earn_xp(visitor, ProgressionCatalog::XP_COLLECT);
    // Clearing these members frees the station for the next recipe. The fuel is left alone, so a
    // pot may go on burning.
    station->craft_out_id = {};
    station->craft_out_qty = 0;
    station->craft_started_at = station->craft_ready_at = 0;
    return answer_station(town, visitor, plot, *station, Say::craft_collect_ok, "");
}

// The mill has ground since it was last emptied, as long as there was grain. That moment stands in craft_started_at.
Refused collect_mill(Town& town, Visitor& visitor, Plot& plot, const AtCell& asked) {
    Account& me = *visitor.account;
    Property& record = plot.record;
    Building* mill = building_at(plot, {}, {asked.cell_x, asked.cell_y}, MILL);
    if (!mill) return "no hay molino aquí";
    if (mill->durability <= 0) return "molino dañado — repara con martillo";
    if (!PlotQueries::has_building(record, BuildingRole::silo)) return "necesitas un silo con trigo o maíz";
    const int64_t grain = grain_in(record);
    if (grain <= 0) return "no hay trigo ni maíz en el silo";
    // Whole flours only. If FLOUR_EVERY_S were 60, 150 seconds would make 2. A mill whose clock
    // has not started has ground nothing.
    const int64_t ground = mill->craft_started_at > 0 ? (town.now_s() - mill->craft_started_at) / Crafting::FLOUR_EVERY_S : 0;
    if (ground <= 0)
        return wait_until((mill->craft_started_at > 0 ? mill->craft_started_at : town.now_s()) + Crafting::FLOUR_EVERY_S, town.now_s());
    if (Refused no = can_carry(me, 1)) return no;
    // One grain makes one flour, so time, grain and room each set a limit: 10 ground, 7 grains and
    // room for 4 give 4.
    const int64_t flour = std::min({ground, grain, room_in_bag(me)});
    int64_t left = flour;
    for (const Id kind : GRAINS)
        for (ItemLine& line : record.stored) {
            if (line.item_id != kind) continue;
            // Takes from wheat lines first, then from corn: 5 flour out of 3 wheat and 4 corn
            // leaves 2 corn. Once `left` is zero, the remaining lines lose nothing.
            const int64_t part = std::min(left, line.qty);
            line.qty -= part;
            left -= part;
        }
    std::erase_if(record.stored, [](const ItemLine& line) { return line.qty <= 0; });
    record.silo_used -= static_cast<int32_t>(flour);
    // When grain or room was the limit, the unused time is dropped and the clock starts again now.
    // Otherwise it moves on by just the flour taken and keeps the rest: at 60 seconds each, 150
    // seconds give 2 flour and 30 seconds stay on the clock.
    mill->craft_started_at = flour < ground ? town.now_s() : mill->craft_started_at + flour * Crafting::FLOUR_EVERY_S;
    give(me, FLOUR, flour);
    earn_xp(visitor, ProgressionCatalog::XP_COLLECT);
    town.keep(me);
    town.keep(plot);
    AnswerPatch news = purse(me);
    news.set(&Answer::property, part_of_plot(plot, &Property::stored, &Property::buildings));
    news.set(&Answer::item_id, FLOUR);
    news.set(&Answer::qty, flour);
    visitor.say(Say::mill_collect_ok, news);
    return "";
}

}  // namespace

// Its sails turn as long as there is something to grind.
static bool turn_mill(Building& mill, const Property& plot, int64_t now) {
    const bool turns = mill.durability > 0 && grain_in(plot) > 0, begins = mill.craft_started_at <= 0;
    if (begins) mill.craft_started_at = now;
    // The exchange stands first because it also stores the new state; behind `begins` it would be
    // skipped whenever that is true.
    return std::exchange(mill.mill_spinning, turns) != turns || begins;
}

// Changes are gathered per plot, so each plot is saved and told at most once a call, and not at
// all when nothing moved.
void tend_crafts(Town& town) {
    for (Plot& plot : town.plots) {
        bool changed = false;
        for (Building& pot : plot.record.buildings) {
            if (pot.building_id == MILL) changed |= turn_mill(pot, plot.record, town.now_s());
            if (pot.fuel_state == COLD || pot.lit_at <= 0) continue;
            const int64_t left = Crafting::fire_left_s(pot, town.now_s());
            // Logs burn for the first LOGS_S seconds, embers for the rest. Were FIRE_S 300 and
            // LOGS_S 200, the pot would show logs with 101 seconds left and embers from 100 down.
            const Id now = left <= 0 ? COLD : left <= Crafting::FIRE_S - Crafting::LOGS_S ? EMBERS : LOGS;
            if (now == pot.fuel_state) continue;
            pot.fuel_state = now;
            if (now == COLD) pot.lit_at = 0;
            changed = true;
        }
        if (!changed) continue;
        town.keep(plot);
        tell_near(town, part_of_plot(plot, &Property::buildings), nullptr);
    }
}

void add_crafts(Requests& requests) {
    requests.on(Ask::craft_pot_fuel, &light_pot);
    requests.on(Ask::craft_pot_cook, &cook);
    requests.on(Ask::craft_sewing, &sew);
    requests.on(Ask::collect_craft, &collect);
    requests.on(Ask::collect_mill, &collect_mill);
}
