// Farm machines at work: the implements that they pull, and the fields that they plow, sow, harvest and clear.
#include "base/flat.h"
#include "rules/crops.h"
#include "rules/implements.h"
#include "rules/item_lines.h"
#include "rules/placement.h"
#include "rules/plot_expansion.h"
#include "rules/plot_grid.h"
#include "rules/plot_queries.h"
#include "rules/progression.h"
#include "rules/vehicles.h"
#include "server/bag.h"
#include "server/checks.h"
#include "server/deeds.h"
#include "server/farming.h"
#include "server/growth.h"
#include "server/profile.h"
#include "server/settle.h"
#include "server/vehicles.h"
#include "server/yard.h"

#include <algorithm>

namespace {

using namespace FarmImplementCatalog;

// The machine goes on while its requests are on their way.
constexpr float HITCH_REACH_M = 14, WORK_REACH_M = 25;
constexpr Id PLANTER = id("implement_planter");

// The match is on the start of the vehicle's id: a tractor mount needs an id that starts with
// "tractor", and any other mount needs one that starts with "harvester".
bool pulls(Id vehicle, const ImplementDef& implement) {
    return vehicle.text().starts_with(implement.mount == Mount::tractor ? "tractor" : "harvester");
}

// The pointer leads into the account's own list, so set_seed can write through it. It is no longer
// good once an entry is erased or added. An entry without an implement counts as pulling nothing.
Hitch* hitch_of(Account& me, Id vehicle) {
    for (Hitch& hitch : me.hitches)
        if (hitch.vehicle_id == vehicle && hitch.implement_id) return &hitch;
    return nullptr;
}

// An empty Refused means yes, here as in the handlers below. On success `machine` points to the
// vehicle being driven, and the callers use it only then.
Refused at_machine(const Visitor& visitor, OwnVehicle*& machine) {
    if (Refused no = at_the_wheel(visitor, machine)) return no;
    return VehicleCatalog::is_farm_machine(machine->vehicle_id) ? "" : "solo tractor o cosechadora";
}

// `place` is measured from the middle of the plot, so each axis runs from minus plot_half to plus
// plot_half, edges included. A plot without a slot has no ground to lie on.
bool lies_on(const Plot& plot, const Vec3& place) {
    return finite(place) && std::fabs(place.x) <= PBC::plot_half() && std::fabs(place.z) <= PBC::plot_half() &&
        plot.record.slot_id != MC::NO_SLOT;
}

// The local point is first turned into a place in the world, because the machine's position is
// known only there. Height does not count.
float away(const Plot& plot, const OwnVehicle& machine, Vec2 local) {
    return flat_distance(on_plot(plot.record.slot_id, local.x, local.y), machine.position());
}

// The uid comes from a counter of the town, not of the plot, so the town's record has to be kept
// along with it. Height is set to 0 whatever was asked, and a rotation that is not finite becomes
// 0. A planter lying on the ground remembers its seed.
void set_down(Town& town, Plot& plot, Id implement, const Vec3& place, float rot_y, Id seed = {}) {
    plot.record.implements.push_back({++town.record.last_place_uid, implement, place.x, 0, place.z, finite(rot_y) ? rot_y : 0, seed});
    town.keep_town();
}

// The machine now pulls something else: its owner hears of it, and everybody sees it.
void answer_hitch(Town& town, Visitor& visitor, Plot& plot, const Op<Answer>& op, const Hitch& now) {
    town.keep(*visitor.account);
    town.keep(plot);
    AnswerPatch news = purse(*visitor.account);
    news.set(&Answer::vehicle_hitch, now);
    news.set(&Answer::property, part_of_plot(plot, &Property::implements));
    visitor.say(op, news);
    tell_near(town, part_of_plot(plot, &Property::implements), &visitor);
    vehicles_changed(town);
}

Refused place(Town& town, Visitor& visitor, Plot& plot, const PlaceImplement& asked) {
    Account& me = *visitor.account;
    if (!has(asked.item_id)) return "unknown implement";
    if (!lies_on(plot, asked.position)) return "fuera de la parcela";
    // The checks come first and take_away last, since it is the one that changes the bag: a
    // refusal for a bad place costs no item.
    const auto fits = Placement::can_place_implement(plot.record, xz(asked.position), asked.item_id, finite(asked.rot_y) ? asked.rot_y : 0);
    if (!fits) return std::string(fits.why_not);
    if (!take_away(me, asked.item_id, 1)) return "no tienes ese item";
    set_down(town, plot, asked.item_id, asked.position, asked.rot_y);
    answer_change(town, visitor, plot, Say::implement_place_ok, &Property::implements);
    return "";
}

// What was pulled before stays where the machine leaves it.
Refused hitch(Town& town, Visitor& visitor, Plot& plot, const VehicleHitch& asked) {
    Account& me = *visitor.account;
    OwnVehicle* machine = nullptr;
    if (Refused no = at_machine(visitor, machine)) return no;
    auto& parked = plot.record.implements;
    const auto found = std::find_if(parked.begin(), parked.end(), [&](const Implement& i) { return i.place_uid == asked.place_uid; });
    if (found == parked.end()) return "implement not found";
    const ImplementDef* def = built_in(found->implement_id);
    if (!def || !pulls(machine->vehicle_id, *def) || away(plot, *machine, {found->x, found->z}) > HITCH_REACH_M)
        return "acercate a un implemento compatible";
    Hitch* before = hitch_of(me, machine->vehicle_id);
    // The old implement must land on this plot and within reach of the machine. This matters only
    // if something is pulled already; with nothing behind the machine, the position asked for is
    // ignored.
    const bool drops_here = lies_on(plot, asked.position) && away(plot, *machine, {asked.position.x, asked.position.z}) <= HITCH_REACH_M;
    if (before && !drops_here) return "fuera de la parcela";
    // Copied before the erase below, which makes `found` invalid. The seed moves along from the
    // parked implement to the hitch.
    const Hitch now{machine->vehicle_id, found->implement_id, found->seed_type, mode_name(def->field_mode)};
    parked.erase(found);
    // `before` points into me.hitches, so the old implement has to be set down before the next
    // line erases its entry. Erasing by vehicle and then adding leaves one entry for each machine.
    if (before) set_down(town, plot, before->implement_id, asked.position, asked.rot_y, before->seed_type);
    std::erase_if(me.hitches, [&](const Hitch& h) { return h.vehicle_id == now.vehicle_id; });
    me.hitches.push_back(now);
    answer_hitch(town, visitor, plot, Say::implement_hitch_ok, now);
    return "";
}

Refused unhitch(Town& town, Visitor& visitor, Plot& plot, const VehicleUnhitch& asked) {
    Account& me = *visitor.account;
    OwnVehicle* machine = nullptr;
    if (Refused no = at_machine(visitor, machine)) return no;
    const Hitch* before = hitch_of(me, machine->vehicle_id);
    if (!before) return "no llevas implemento";
    if (!lies_on(plot, asked.position) || away(plot, *machine, {asked.position.x, asked.position.z}) > HITCH_REACH_M)
        return "fuera de la parcela";
    // This reads through `before`, so it must stay ahead of the erase.
    set_down(town, plot, before->implement_id, asked.position, asked.rot_y, before->seed_type);
    std::erase_if(me.hitches, [&](const Hitch& h) { return h.vehicle_id == machine->vehicle_id; });
    // A hitch with nothing but the vehicle's id tells the client that this machine pulls nothing
    // now.
    answer_hitch(town, visitor, plot, Say::implement_unhitch_ok, {.vehicle_id = machine->vehicle_id});
    return "";
}

// Choosing a seed takes none from the bag: one must be there now, and sow takes one for each bed
// later. The choice lives in the hitch and follows the planter when it is set down or hitched
// again.
Refused set_seed(Town& town, Visitor& visitor, const PlanterSeed& asked) {
    Account& me = *visitor.account;
    OwnVehicle* machine = nullptr;
    if (Refused no = at_machine(visitor, machine)) return no;
    Hitch* planter = hitch_of(me, machine->vehicle_id);
    if (!planter || planter->implement_id != PLANTER) return "engancha la sembradora primero";
    if (!CropCatalog::is_ground_crop_seed(asked.seed_type)) return "unknown seed";
    if (me.level < CropCatalog::seed_unlock_level(asked.seed_type)) return "aún no desbloqueada";
    if (Refused no = holds(me, asked.seed_type)) return no;
    planter->seed_type = asked.seed_type;
    town.keep(me);
    AnswerPatch news;
    news.set(&Answer::vehicle_hitch, *planter);
    visitor.say(Say::planter_seed_ok, news);
    return "";
}

// --- the field ---

struct Worked {
    std::vector<TileChange> cells;
    std::vector<ItemLine> gained;
    Refused stopped;  // before all was done
};

// The soil tile itself stays, ready to be sown again. Without a crop type, grow passes over it.
void empty_bed(Tile& soil) {
    soil.crop_type = {};
    soil.crop_stage = CropStage::none;
    soil.planted_at = 0;
}

void plow(const Account& me, Plot& plot, Cell cell, Worked& done) {
    // Its soil comes from the ground, not from the bag.
    const ItemLine soil[] = {{PBC::TILE_SOIL, 1}};
    // The placement rules ask whether the player holds the tile, so they are shown a made-up bag
    // with one soil in it. The real bag is neither looked at nor charged.
    const PlayerView view{.user_id = me.user_id, .inventory = soil};
    if (!Placement::can_place_tile_at(plot.record, view, cell.cell_x, cell.cell_y, PBC::TILE_SOIL)) return;
    plot.record.tiles.push_back({.cell_x = cell.cell_x, .cell_y = cell.cell_y, .tile_id = PBC::TILE_SOIL});
    done.cells.push_back(change_of(plot, plot.record.tiles.back()));
}

void sow(const Town& town, Account& me, Plot& plot, Tile& soil, Id seed, Worked& done) {
    // A bed with a crop is passed over without a word, so a cell named twice costs one seed.
    if (soil.crop_type) return;
    if (!seed || !take_away(me, seed, 1)) {
        done.stopped = "no tienes ese item";
        return;
    }
    soil.crop_type = seed;
    soil.crop_stage = CropStage::seedling;
    soil.planted_at = town.now_s();
    done.cells.push_back(change_of(plot, soil));
}

void harvest(const Town& town, const Account& me, Plot& plot, Tile& soil, OwnVehicle& machine, Worked& done) {
    const CropCatalog::GroundCrop* crop = CropCatalog::crop_def(soil.crop_type);
    if (soil.crop_stage != CropStage::ready || !crop) return;
    const int64_t qty = harvest_qty(town.record.world_event);
    // A cell is brought in whole or not at all: with a yield of 3 and room for 2, the crop stays
    // on the field and the reason is noted.
    if (cargo_room(me, machine) < qty) {
        done.stopped = "tolva llena";
        return;
    }
    add_items(machine.cargo, crop->harvest_item, qty);
    add_items(done.gained, crop->harvest_item, qty);
    // Emptying the bed also keeps a cell that is named twice from yielding twice, as its stage is
    // no longer ready.
    empty_bed(soil);
    done.cells.push_back(change_of(plot, soil));
}

// Works a list of cells with whatever the machine pulls. Bad requests are refused before a cell is
// touched; after that, each cell that does not suit the implement is merely skipped. The helpers
// gather changed cells, gained items and a reason for stopping in `Worked`, from which the answer
// is made.
Refused work(Town& town, Visitor& visitor, Plot& plot, const FieldWork& asked) {
    Account& me = *visitor.account;
    OwnVehicle* machine = nullptr;
    if (Refused no = at_machine(visitor, machine)) return no;
    const Hitch* hitch = hitch_of(me, machine->vehicle_id);
    const ImplementDef* def = hitch ? built_in(hitch->implement_id) : nullptr;
    if (!def || asked.field_mode != mode_name(def->field_mode).text()) return "no llevas implemento";
    // Without a list, the single cell of the request is worked. An empty list passes the checks
    // and gets an answer with nothing done.
    const std::vector<Cell> cells = asked.field_cells.value_or(std::vector<Cell>{{asked.cell_x, asked.cell_y}});
    if (cells.size() > static_cast<size_t>(def->work_cells)) return "invalid cell";
    // All cells are checked before the first is worked, so one bad cell refuses the whole request
    // and leaves no half-done field.
    for (const Cell& cell : cells) {
        const Vec3 middle = PBC::cell_to_local(cell);
        if (!PBC::is_valid_cell(cell) || away(plot, *machine, {middle.x, middle.z}) > WORK_REACH_M) return "invalid cell";
    }
    // Stages are brought up to date first, so that harvest and clear judge the crops as they stand
    // now and not as they were last looked at.
    grow(town, plot);
    const Id seed = hitch->seed_type;
    Worked done;
    for (const Cell& cell : cells) {
        if (!PlotExpansion::is_cell_unlocked(plot.record, cell.cell_x, cell.cell_y)) continue;
        if (def->field_mode == FieldMode::plow) {
            plow(me, plot, cell, done);
            continue;
        }
        // Looked up anew for each cell. The lookup gives a const pointer, but the plot may be
        // changed here, so the cast only gives that back.
        Tile* soil = const_cast<Tile*>(PlotQueries::get_tile_layer(plot.record, cell.cell_x, cell.cell_y, TileLayer::ground));
        if (!soil || soil->tile_id != PBC::TILE_SOIL) continue;
        if (def->field_mode == FieldMode::sow) sow(town, me, plot, *soil, seed, done);
        if (def->field_mode == FieldMode::harvest) harvest(town, me, plot, *soil, *machine, done);
        if (def->field_mode == FieldMode::clear && soil->crop_stage == CropStage::spoiled) {
            empty_bed(*soil);
            done.cells.push_back(change_of(plot, *soil));
        }
    }
    const int64_t worked = static_cast<int64_t>(done.cells.size());
    // Only a request that achieved nothing is refused outright. If seeds run out after 2 of 5
    // cells, those 2 are answered, kept and counted, and the reason is returned at the end.
    if (worked == 0 && done.stopped) return done.stopped;
    // Only harvest fills `gained`, so `worked` is here the number of cells brought in: 4 cells
    // give four times XP_HARVEST, whatever the quantity.
    if (!done.gained.empty()) earn_xp(visitor, ProgressionCatalog::XP_HARVEST * worked);
    AnswerPatch news = purse(me);
    news.set(&Answer::vehicle_cargo, machine->cargo);
    news.set(&Answer::tile_patches, done.cells);
    news.set(&Answer::msg, asked.field_mode);
    // Two crops at once are told one after the other.
    for (const ItemLine& line : done.gained) {
        news.set(&Answer::item_id, line.item_id);
        news.set(&Answer::qty, line.qty);
        visitor.say(Say::field_work_ok, news);
        // Purse, cargo and cells go out with the first crop only; the messages after it carry just
        // the mode, the item and its quantity.
        news = {};
        news.set(&Answer::msg, asked.field_mode);
    }
    if (done.gained.empty()) visitor.say(Say::field_work_ok, news);
    if (worked == 0) return "";
    town.keep(me);
    tell_field(town, plot, visitor, done.cells);
    if (def->field_mode == FieldMode::harvest) count_deed(town, visitor, "harvest", worked);
    if (def->field_mode == FieldMode::sow) {
        count_deed(town, visitor, "sow", worked);
        // Sowing counts under two names, once for any crop and once for this seed: 3 cells of
        // seed_wheat pass 3 to both "sow" and "sow_seed_wheat".
        count_deed(town, visitor, "sow_" + std::string(seed.text()), worked);
    }
    return done.stopped;
}

}  // namespace

void add_field_work(Requests& requests) {
    requests.on(Ask::place_implement, &place);
    requests.on(Ask::vehicle_hitch, &hitch);
    requests.on(Ask::vehicle_unhitch, &unhitch);
    requests.on(Ask::planter_set_seed, &set_seed);
    requests.on(Ask::vehicle_field_work, &work);
}
