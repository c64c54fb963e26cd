/*
 * Handles digging into hills, breaking boulders and chipping stone off them. Dug cells and broken
 * boulders are shared by the whole town, so a change to them goes to everybody, while chipped
 * stone goes only to the account or truck of whoever chipped. Clients show a dig or a break before
 * the server has agreed; a request that fails, or a dig that succeeds only in part, is answered
 * with the true state to put the picture right. A boulder returns only when bring_boulders_back
 * runs after its time, so that has to be called again and again.
 */
#include "server/caves.h"

#include "base/flat.h"
#include "rules/item_lines.h"
#include "rules/mines.h"
#include "rules/truck_cargo.h"
#include "server/bag.h"
#include "server/checks.h"
#include "server/deeds.h"
#include "server/profile.h"
#include "server/vehicles.h"
#include "server/yard.h"

#include <algorithm>

namespace {

constexpr float DIG_REACH_M = 8.5f;   // the client's 7 m, and what somebody walks while his place is on its way
constexpr double CHIP_EVERY_S = 0.5;  // two may arrive together when the line is slow
constexpr Id STONE = id("item_stone"), PICKAXE = id("tool_pickaxe"), STONE_TRUCK = id("truck_rocks");

// Owning it and holding it are two separate things, and both are needed: the bag is asked first,
// then the tool in hand.
Refused has_pickaxe(const Account& me) {
    if (item_qty(me.inventory, PICKAXE) <= 0) return "no pickaxe";
    return me.gear.tool == PICKAXE ? "" : "need pickaxe equipped";
}

// Measured in all three dimensions, unlike the flat distances elsewhere here. The point comes from
// the request, so it must be made of finite numbers before it is used.
bool in_reach(const Visitor& who, const Vec3& point) {
    return who.present && !who.figure.in_vehicle && finite(point) && glm::distance(who.figure.position(), point) <= DIG_REACH_M;
}

// Without a hill it tells of all of them. The hill is compared by address, so it must come from
// the list in Mines and not be a copy.
Patch<CaveDigsState> digs_of(const Town& town, const Mines::Hill* only = nullptr) {
    Dictionary<std::vector<int32_t>> digs;
    for (const Mines::Hill& hill : Mines::hills()) {
        if (only && only != &hill) continue;
        const Id id = Id::of(hill.cave_id);
        const auto* dug = town.digs.find(id);
        // An untouched hill is sent with an empty list rather than left out, so that a client can
        // close a hole that was never dug.
        digs[id] = dug ? *dug : std::vector<int32_t>{};
    }
    Patch<CaveDigsState> news;
    news.set(&CaveDigsState::cave_digs, std::move(digs));
    return news;
}

bool has(const std::vector<int32_t>& cells, int32_t cell) { return std::find(cells.begin(), cells.end(), cell) != cells.end(); }

Refused dig(Town& town, Visitor& visitor, const CaveDig& asked) {
    const Mines::Hill* hill = Mines::hill(asked.cave_id);
    if (!hill) return "invalid cave_id";
    if (asked.dig_cells.empty()) return "no dig_cells";
    // Makes an empty list at the first blow on a hill; the cells taken below are added through
    // this reference.
    auto& dug = town.digs[Id::of(hill->cave_id)];
    Refused no = has_pickaxe(*visitor.account);
    if (!no && !in_reach(visitor, asked.position)) no = "too far to dig";
    // A cell is taken only if the blow reaches it, the client asked for it and nobody has dug it
    // yet. Asked for 4, 5 and 6, with a blow that reaches 5, 6 and 7 and with 6 already gone, only
    // 5 is taken. As 1 is less than 3, the state of the hill is sent too.
    std::vector<int32_t> taken;
    if (!no)
        for (const int32_t cell : Mines::cells_of_blow(*hill, asked.position))
            if (has(asked.dig_cells, cell) && !has(dug, cell)) taken.push_back(cell);
    // Who asked sees the whole hole already; the hill as it is closes what he did not get.
    if (taken.size() < asked.dig_cells.size()) visitor.say(Say::cave_digs_state, digs_of(town, hill));
    if (taken.empty()) return no;  // without a reason when a friend was faster
    dug.insert(dug.end(), taken.begin(), taken.end());
    town.keep_digs(hill->cave_id);
    // To him as well: the state that closed an earlier hole may have reached him after this blow.
    town.tell_all(message_text(Say::cave_dig, CaveDug{asked.cave_id, taken}));
    count_deed(town, visitor, "cave_dig");
    return "";
}

// A boulder counts as broken as long as it has an entry in the list; the time in the entry is not
// looked at here.
bool is_broken(const Town& town, int anchor) {
    return std::any_of(town.broken_boulders.begin(), town.broken_boulders.end(),
                       [&](const BrokenBoulder& b) { return b.anchor == anchor; });
}

// The anchor must be one that Mines knows, since the boulder is used without asking. break_boulder
// makes sure of that before it enters one.
DeadRock as_told(int anchor) {
    const Mines::Boulder* boulder = Mines::boulder(anchor);
    return {Mines::YARD_ID.text, anchor, std::string(boulder->model), boulder->scale};
}

CaveRocksState broken_boulders(const Town& town) {
    CaveRocksState state;
    for (const BrokenBoulder& broken : town.broken_boulders) state.cave_rocks.push_back(as_told(broken.anchor));
    return state;
}

// The standing boulder that is meant by a point; nullptr: none.
const Mines::Boulder* boulder_at(const Town& town, const Vec3& point) {
    const Mines::Boulder* best = nullptr;
    // Also the limit: a boulder 2 m away or more is not meant. Each closer one narrows it further,
    // so the nearest standing boulder wins.
    float nearest = 2;
    for (const Mines::Boulder& boulder : Mines::boulders()) {
        const float away = flat_distance(boulder.place, point);
        if (away >= nearest || is_broken(town, boulder.anchor)) continue;
        nearest = away;
        best = &boulder;
    }
    return best;
}

// Null when he owns none, when it is not standing, or when it is too far from him. He does not
// have to sit in it.
OwnVehicle* stone_truck_near(Account& me, const Visitor& visitor) {
    if (std::find(me.vehicles.begin(), me.vehicles.end(), STONE_TRUCK) == me.vehicles.end()) return nullptr;
    OwnVehicle& truck = own_vehicle(me, STONE_TRUCK);
    const float away = flat_distance(truck.position(), visitor.figure.position());
    return truck.standing && away <= Mines::TRUCK_NEAR_M ? &truck : nullptr;
}

// Stone goes into a truck nearby if a whole hit fits, else into the bag. The boulder itself is not
// changed by it.
Refused chip(Town& town, Visitor& visitor, const AtPoint& asked) {
    Account& me = *visitor.account;
    if (Refused no = has_pickaxe(me)) return no;
    if (!in_reach(visitor, asked.position)) return "too far to chip rock";
    if (!boulder_at(town, asked.position)) return "";  // broken by somebody else in this moment
    OwnVehicle* truck = stone_truck_near(me, visitor);
    // A truck without room for the full hit is treated as if it were not there, so a hit is never
    // split between truck and bag.
    if (truck && cargo_room(me, *truck) < Mines::STONE_PER_HIT * TruckCargo::UNIT_WEIGHT) truck = nullptr;
    if (!truck && can_carry(me, Mines::STONE_PER_HIT)) return "inventario lleno — vacía al volquete";
    // Asked last, so that an attempt refused for another reason does not count against the pace.
    if (!visitor.chips.allows(town.now(), 2, CHIP_EVERY_S)) return "espera un momento";
    if (truck) add_items(truck->cargo, STONE, Mines::STONE_PER_HIT);
    else give(me, STONE, Mines::STONE_PER_HIT);
    town.keep(me);
    AnswerPatch news = purse(me);
    news.set(&Answer::item_id, STONE);
    news.set(&Answer::qty, int64_t(Mines::STONE_PER_HIT));
    // Tells the client where the stone went; the cargo is added only when it was the truck.
    news.set(&Answer::msg, std::string(truck ? "truck" : "inventory"));
    if (truck) news.set(&Answer::vehicle_cargo, truck->cargo);
    visitor.say(Say::cave_mine_ok, news);
    return "";
}

Refused break_boulder(Town& town, Visitor& visitor, const CaveRock& asked) {
    if (asked.cave_id != Mines::YARD_ID.text) return "invalid cave_id";
    const Mines::Boulder* boulder = Mines::boulder(asked.rock_anchor);
    if (!boulder) return "invalid rock_anchor";
    Refused no = has_pickaxe(*visitor.account);
    if (!no && !in_reach(visitor, boulder->place)) no = "too far to break rock";
    if (no) visitor.say(Say::cave_rocks_state, broken_boulders(town));  // who asked sees it gone already
    // For a boulder already broken the reason is empty and the request ends quietly. It gets no
    // second entry, and its return is not put off.
    if (no || is_broken(town, boulder->anchor)) return no;
    town.broken_boulders.push_back({boulder->anchor, town.now() + Mines::BOULDER_BACK_S});
    town.tell_all(message_text(Say::cave_rock_break, as_told(boulder->anchor)));
    return "";
}

}  // namespace

void tell_caves(const Town& town, Visitor& who) {
    who.say(Say::cave_digs_state, digs_of(town));
    who.say(Say::cave_rocks_state, broken_boulders(town));
}

// The test that picks the entries also tells everybody. That works because erase_if asks exactly
// once for each entry, so each return is announced once.
void bring_boulders_back(Town& town) {
    std::erase_if(town.broken_boulders, [&](const BrokenBoulder& broken) {
        if (broken.back_at > town.now()) return false;
        town.tell_all(message_text(Say::cave_rock_respawn, as_told(broken.anchor)));
        return true;
    });
}

void add_caves(Requests& requests) {
    requests.on(Ask::cave_dig, &dig);
    requests.on(Ask::cave_rock_chip, &chip);
    requests.on(Ask::cave_rock_break, &break_boulder);
}
