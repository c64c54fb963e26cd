#include "server/guide.h"

#include "rules/item_lines.h"
#include "rules/land.h"
#include "rules/plot_expansion.h"
#include "rules/shop_prices.h"
#include "rules/trees.h"
#include "rules/vehicle_upgrades.h"
#include "rules/vehicles.h"
#include "server/bag.h"
#include "server/checks.h"
#include "server/deeds.h"
#include "server/requests.h"
#include "server/vehicles.h"

#include <algorithm>

namespace {

constexpr int64_t CROPS = 5, LITRES = 12, LITRE = VehicleUpgradeCatalog::FUEL_GOLD_PER_LITER;
constexpr Id WHEAT = id("seed_wheat"), TREE = id("seed_tree"), AXE = id("tool_axe"), WOOD = id("item_wood"), FIRST_CAR = id("car_sm02"),
             FIRST_LOT = id("pack_1");
constexpr Cell HOME{13, 24};
constexpr float ARRIVED_M = 40;  // the client tells it from 28; its place may be a moment old
constexpr float FULL_TANK = 0.999f;
// So much more than a step costs he may waste at it. Then he gets it again every now and then: nobody is stuck for long.
constexpr int64_t SMALL_CHANGE = 150;
constexpr double SMALL_CHANGE_S = 600;

struct Facts {
    const Account& me;
    const Property* plot;
    const OwnVehicle* out;  // the vehicle that he has taken out of the garage
    Market market;
    int64_t growing = 0, beds = 0, trees = 0;

    int64_t has(Id item) const { return item_qty(me.inventory, item); }
    int64_t keeps(Id item) const {  // anywhere
        int64_t qty = has(item) + (plot ? item_qty(plot->stored, item) : 0);
        for (const OwnVehicle& own : me.garage) qty += item_qty(own.cargo, item);
        return qty;
    }
    int64_t done(std::string_view deed) const {
        const int64_t* count = me.deeds.find(Id::of(deed));
        return count ? *count : 0;
    }
    int64_t price(Id item, int64_t qty) const { return std::max<int64_t>(0, qty) * ShopPrices::unit_price(item, market); }
    // Of a harvest that is gone before its sale, one more has to be brought in.
    int64_t harvested() const {
        if (done("sell_at_grain_elevator")) return CROPS;
        const int64_t harvests = std::min(CROPS, done("harvest"));
        return keeps(id("crop_wheat")) + keeps(id("crop_corn")) > 0 ? harvests : std::min(harvests, CROPS - 1);
    }
    bool felled() const { return done("sell_at_sawmill") || (done("tree_chop") && keeps(WOOD)); }
};

struct Step {
    IdName trigger;
    int64_t need;
    const char *waypoint, *window, *target;
    int64_t (*reached)(const Facts&);  // so much of what is needed
    int64_t (*costs)(const Facts&);    // gold for the rest; nullptr: nothing
};
// clang-format off
constexpr Step STEPS[] = {
    {"meet_npc", 1, "guide_npc", "", "",
        [](const Facts& f) -> int64_t { return f.me.tutorial_hud_done; }, nullptr},
    {"land", 1, "city_hall", "RealtorUI", "buy_land",
        [](const Facts& f) -> int64_t { return f.plot != nullptr; },
        [](const Facts&) -> int64_t { return LandRules::PRICE; }},
    {"buy_soil", CROPS, "supermarket", "UnifiedShopUI", "tile_soil",
        [](const Facts& f) { return f.harvested() + f.beds + f.has(PBC::TILE_SOIL); },
        [](const Facts& f) { return f.price(PBC::TILE_SOIL, CROPS - f.harvested() - f.beds - f.has(PBC::TILE_SOIL)); }},
    {"buy_seed", CROPS, "supermarket", "UnifiedShopUI", "seed_wheat",
        [](const Facts& f) { return f.harvested() + f.growing + f.has(WHEAT); },
        [](const Facts& f) { return f.price(WHEAT, CROPS - f.harvested() - f.growing - f.has(WHEAT)); }},
    {"buy_vehicle", 1, "dealership", "UnifiedShopUI", "car_sm02",
        [](const Facts& f) { return int64_t(f.me.vehicles.size()); },
        [](const Facts&) { return int64_t(VehicleCatalog::price(FIRST_CAR)); }},
    {"spawn_vehicle", 1, "dealership", "UnifiedShopUI", "spawn",
        [](const Facts& f) -> int64_t { return f.out || f.done("board_vehicle"); }, nullptr},
    {"board_vehicle", 1, "dealership", "", "",
        [](const Facts& f) { return f.done("board_vehicle"); }, nullptr},
    {"arrive_plot", 1, "own_plot", "", "",
        [](const Facts& f) { return f.done("arrive_plot") + f.done("sow"); }, nullptr},
    {"sow", CROPS, "own_plot", "", "",
        [](const Facts& f) { return f.harvested() + f.growing; }, nullptr},
    {"harvest", CROPS, "own_plot", "", "",
        [](const Facts& f) { return f.harvested(); }, nullptr},
    {"plot_expand", 1, "own_plot", "PlotFacilitiesUI", "pack_1",
        [](const Facts& f) -> int64_t { return f.plot && PlotExpansion::is_pack_purchased(*f.plot, FIRST_LOT); },
        [](const Facts&) -> int64_t { return PlotExpansion::PACKS[0].gold; }},
    {"refuel", 1, "gas_station", "", "",
        [](const Facts& f) { return f.done("refuel"); },
        [](const Facts&) { return LITRES * LITRE; }},
    // First the axe, then the seed.
    {"buy_axe_tree", 2, "supermarket", "UnifiedShopUI", "tool_axe",
        [](const Facts& f) -> int64_t { return f.felled() ? 2 : !f.has(AXE) ? 0 : f.trees + f.has(TREE) > 0 ? 2 : 1; },
        [](const Facts& f) { return f.price(AXE, 1 - f.has(AXE)) + f.price(TREE, 1 - f.trees - f.has(TREE)); }},
    {"tree_plant", 1, "own_plot", "", "",
        [](const Facts& f) -> int64_t { return f.felled() || f.trees; }, nullptr},
    {"tree_chop", 1, "own_plot", "", "",
        [](const Facts& f) -> int64_t { return f.felled(); }, nullptr},
    {"sell_crop", 1, "grain_elevator", "TruckCargoUI", "direct_sell_crop",
        [](const Facts& f) { return f.done("sell_at_grain_elevator"); }, nullptr},
    {"sell_wood", 1, "sawmill", "TruckCargoUI", "direct_sell_wood",
        [](const Facts& f) { return f.done("sell_at_sawmill"); }, nullptr},
};
// clang-format on
const RegisterIds KNOWN(STEPS, &Step::trigger);

const Step* step_of(Id trigger) {
    const auto found = std::find_if(std::begin(STEPS), std::end(STEPS), [&](const Step& step) { return step.trigger == trigger; });
    return found == std::end(STEPS) ? nullptr : found;
}

Facts facts_of(Town& town, const Account& me) {
    const Plot* plot = town.own_plot(me);
    Facts facts{me, plot ? &plot->record : nullptr, vehicle_out(const_cast<Account&>(me)), {nullptr, town.record.world_event}};
    if (!plot) return facts;
    for (const Tile& tile : plot->record.tiles) {
        facts.beds += tile.tile_id == PBC::TILE_SOIL;
        facts.growing += tile.crop_type && tile.crop_stage != CropStage::spoiled;
    }
    facts.trees = std::count_if(plot->record.trees.begin(), plot->record.trees.end(),
                                [](const Tree& tree) { return !TreeCatalog::is_fruit_kind(tree.tree_kind); });
    return facts;
}

// nullptr: he has done everything.
const Step* next_step(const Facts& facts) {
    const auto next = std::find_if(std::begin(STEPS), std::end(STEPS), [&](const Step& step) { return step.reached(facts) < step.need; });
    if (next == std::end(STEPS)) return nullptr;
    // One drives to the pumps, and the car may be back in its garage.
    return next->trigger == id("refuel") && !facts.out ? step_of(id("spawn_vehicle")) : next;
}

bool stands_at_home(Town& town, const Visitor& who) {
    const Plot* plot = town.own_plot(*who.account);
    return plot && !is_near(who, *plot, HOME, ARRIVED_M, "far");
}

int32_t progress_in(const Step& step, const Facts& facts) {
    return static_cast<int32_t>(std::clamp<int64_t>(step.reached(facts), 0, step.need - 1));
}

// What is fulfilled when a step begins is passed at once. True when there is something to tell.
bool move_on(Town& town, Visitor& who) {
    Account& me = *who.account;
    const Facts facts = facts_of(town, me);
    const Step* next = next_step(facts);
    if (next && next->trigger == id("arrive_plot") && stands_at_home(town, who)) {
        reach(town, who, "arrive_plot", 1);
        next = next_step(facts);
    }
    if (next && next->trigger == id("refuel") && facts.out->fuel_liters >= FULL_TANK * tank_of(me, facts.out->vehicle_id)) {
        reach(town, who, "refuel", 1);
        next = next_step(facts);
    }
    const Id trigger = next ? next->trigger : Id();
    const int32_t progress = next ? progress_in(*next, facts) : 0;
    if (me.guide_step == trigger && me.guide_progress == progress) return false;
    me.guide_step = trigger;
    me.guide_progress = progress;
    town.keep(me);
    return true;
}

// What the step costs and the purse lacks, once; of what he then spends on other things only a little is made good. Beside a
// pump it may go into the tank, and comes once more.
int64_t help_out(Town& town, Account& me, bool at_pump) {
    const Step* step = step_of(me.guide_step);
    if (!step || !step->costs) return 0;
    const int64_t lacks = step->costs(facts_of(town, me)) - me.gold;
    if (lacks <= 0) return 0;
    if (!me.guide_purse.find(step->trigger)) me.guide_purse[step->trigger] = lacks * (at_pump ? 2 : 1) + SMALL_CHANGE;
    int64_t& left = me.guide_purse[step->trigger];
    if (left == 0 && town.now() >= me.guide_paid_at + SMALL_CHANGE_S) left = SMALL_CHANGE;
    const int64_t gold = std::min(lacks, left);
    if (gold == 0) return 0;
    left -= gold;
    me.guide_paid_at = town.now();
    me.gold += gold;
    town.keep(me);
    return gold;
}

// He has seen what is on his screen; a later tour changes nothing.
Refused tour_done(Town& town, Visitor& visitor, const Nothing&) {
    Account& me = *visitor.account;
    if (!std::exchange(me.tutorial_hud_done, true)) town.keep(me);
    if (me.guide_step) move_on(town, visitor);
    AnswerPatch news;
    news.set(&Answer::tutorial_hud_done, true);
    news.set(&Answer::active_quest, guide_quest(town, me));
    visitor.say(Say::tutorial_hud_ok, news);
    return "";
}

// Where he is, his last place tells: it is looked at after every request.
Refused arrive(Town&, Visitor&, const Nothing&) { return ""; }

}  // namespace

void add_guide(Requests& requests) {
    requests.on(Ask::tutorial_hud_done, &tour_done);
    requests.on(Ask::tutorial_arrive, &arrive);
}

void meet_guide(Town& town, Account& newcomer) {
    newcomer.guide_step = STEPS[0].trigger;
    town.keep(newcomer);
}

void leave_guide(Town& town, Account& who) {
    who.tutorial_hud_done = true;
    who.guide_step = {};
    town.keep(who);
}

Quest guide_quest(Town& town, const Account& who) {
    constexpr auto COUNT = static_cast<int32_t>(std::size(STEPS));
    Quest quest{.quest_id = "tutorial", .step = COUNT, .total_steps = COUNT};
    const Step* step = step_of(who.guide_step);
    quest.completed = !step;
    if (!step) return quest;
    quest.trigger = step->trigger.text;
    quest.step = static_cast<int32_t>(step - STEPS) + 1;
    quest.progress = progress_in(*step, facts_of(town, who));
    quest.need = static_cast<int32_t>(step->need);
    quest.waypoint = step->waypoint;
    quest.spotlight_ui = step->window;
    quest.spotlight_target = step->target;
    return quest;
}

void guide_on(Town& town, Visitor& who) {
    Account& me = *who.account;
    if (!me.guide_step) return;
    const Id before = me.guide_step;
    const bool moved = move_on(town, who), at_pump = town.now() < who.pump_runs_until;
    // A new step brings its gold along. Petrol is paid for in many small parts: what they leave lacking is made good once, when
    // the pump stops.
    const int64_t gold = at_pump && me.guide_step == before ? 0 : help_out(town, me, at_pump);
    if (!moved && gold == 0) return;
    AnswerPatch news;
    news.set(&Answer::gold, me.gold);
    news.set(&Answer::active_quest, guide_quest(town, me));
    if (gold > 0) {
        news.set(&Answer::gold_reward, gold);
        news.set(&Answer::msg, std::string("quest.tutorial.help"));
    }
    who.say(Say::quest_ok, news);
}
