// What vehicles need: petrol, repairs, help on the road, and whatever the workshop improves.
#include "rules/vehicle_upgrades.h"
#include "rules/vehicles.h"
#include "server/bag.h"
#include "server/checks.h"
#include "server/deeds.h"
#include "server/profile.h"
#include "server/vehicles.h"

#include <algorithm>

namespace {

using namespace VehicleUpgradeCatalog;

constexpr double MECHANIC_S = 28;   // his way and his work
constexpr double PUMP_PAUSE_S = 3;  // between two parts of a bill, on a slow line
constexpr double FILLS_ON_S = 12;   // some fill up bit by bit, and would put all that they are given into the tank
constexpr Id CAN_OF_FUEL = id("product_fuel");

// What an answer about a vehicle begins with, once everything is paid and done.
AnswerPatch done_for(Town& town, const Account& me) {
    town.keep(me);
    AnswerPatch news = purse(me);
    news.set(&Answer::vehicle_spawn, spawn_of(me));
    return news;
}

// --- petrol ---

AnswerPatch filled(Town& town, const Account& me, const OwnVehicle& vehicle) {
    AnswerPatch news = done_for(town, me);
    // The tank may belong to a machine that stands parked while he uses another vehicle. The spawn
    // news tells only of the one that is out, so the parked ones go along.
    news.set(&Answer::farm_park, parked_machines(me));
    news.set(&Answer::fuel_liters, vehicle.fuel_liters);
    return news;
}

// An empty Refused lets a request go on. `out` is set before the checks and is nullptr when no
// such vehicle stands in the world, so callers read it only after an empty answer.
Refused at_tank(const Visitor& visitor, const std::optional<Id>& named, OwnVehicle*& out) {
    Account& me = *visitor.account;
    out = named ? standing_vehicle(me, *named) : vehicle_out(me);
    if (!out) return "no vehicle spawned";
    if (!visitor.present) return "sin tu posición (mueve un poco)";
    return glm::distance(visitor.figure.position(), Vec3(out->x, out->y, out->z)) > VEHICLE_REACH_M ? "vehicle too far" : "";
}

// The tank rises by what the gold pays for, whatever the client tells.
Refused refuel(Town& town, Visitor& visitor, const Refuel& asked) {
    constexpr int PRICE = FUEL_GOLD_PER_LITER;
    Account& me = *visitor.account;
    OwnVehicle* out = nullptr;
    if (Refused no = in_town(visitor)) return no;
    if (Refused no = at_tank(visitor, asked.vehicle_id, out)) return no;
    // The litres asked for are the level that the tank shall reach, not the amount to add.
    if (!finite(asked.fuel_liters) || asked.gold_spent < 0) return "fuel clamp failed";
    if (Refused no = can_pay(me, asked.gold_spent)) return no;
    // Without the lower bound a tank above its limit would give negative room, and with it a
    // negative bill.
    const float room = std::max(tank_of(me, out->vehicle_id) - out->fuel_liters, 0.0f);
    // The bill is rounded up to whole gold. If a litre cost 3 and 2.5 litres fitted, at most
    // ceil(7.5) = 8 gold would be taken. That pays for 2.67 litres, and the room still holds the
    // rise to 2.5.
    const int64_t gold = std::min(asked.gold_spent, static_cast<int64_t>(std::ceil(room * PRICE)));
    const float paid = static_cast<float>(gold) / PRICE;
    // A level below the present one adds nothing, so a late report cannot drain the tank.
    out->fuel_liters += clamp(asked.fuel_liters - out->fuel_liters, 0.0f, std::min(paid, room));
    me.gold -= gold;
    visitor.refuelled_for += gold;
    visitor.pump_runs_until = town.now() + (asked.finalize ? FILLS_ON_S : PUMP_PAUSE_S);
    AnswerPatch news = filled(town, me, *out);
    // A part is answered with its own gold, the last one with the sum of them all, itself
    // included. Parts of 5, 5 and a final 3 are told as 5, 5 and 13, and the sum starts again at
    // zero.
    news.set(&Answer::gold_spent, asked.finalize ? std::exchange(visitor.refuelled_for, 0) : gold);
    news.set(&Answer::finalize, asked.finalize);
    visitor.say(Say::vehicle_refuel_ok, news);
    if (asked.finalize) count_deed(town, visitor, "refuel");
    return "";
}

// Whole litres out of the bag. What the tank has no room for stays there.
Refused pour(Town& town, Visitor& visitor, const FuelCan& asked) {
    Account& me = *visitor.account;
    OwnVehicle* out = nullptr;
    if (Refused no = at_tank(visitor, asked.vehicle_id, out)) return no;
    if (asked.liters <= 0) return "qty required";
    const float room = tank_of(me, out->vehicle_id) - out->fuel_liters;
    // Rounded to the nearest litre: room for 3.6 takes 4 litres and the tank rises by 3.6, room
    // for 3.4 takes 3 and it rises by 3. Below half a litre of room nothing is poured.
    const int64_t liters = std::min<int64_t>(asked.liters, static_cast<int64_t>(room + 0.5f));
    if (liters <= 0) return "fuel clamp failed";
    // The bag is asked before the tank rises, so a refusal here leaves the tank as it was.
    if (!take_away(me, CAN_OF_FUEL, liters)) return "sin gasolina en el bidón";
    out->fuel_liters += std::min(static_cast<float>(liters), room);
    AnswerPatch news = filled(town, me, *out);
    news.set(&Answer::qty, liters);
    news.set(&Answer::finalize, asked.finalize);
    visitor.say(Say::vehicle_fuel_can_ok, news);
    return "";
}

// --- help on the road ---

Refused is_wreck(const OwnVehicle* out) {
    // Refuses unless the vehicle is a wreck, so an empty answer means yes. It takes nullptr, and
    // callers may pass vehicle_out straight in.
    if (!out) return "no vehicle spawned";
    return out->body_hp > 0 ? "vehicle not broken" : "";
}

Refused tow(Town& town, Visitor& visitor, const VehicleTow& asked) {
    Account& me = *visitor.account;
    OwnVehicle* out = vehicle_out(me);
    if (Refused no = is_wreck(out)) return no;
    // The place is measured from the middle of the world, height left out. The finite test is
    // needed because a comparison with NaN is false and would let the place through.
    if (!finite(asked.position) || std::hypot(asked.position.x, asked.position.z) > MC::TOWN_RADIUS) return "vehicle too far";
    if (Refused no = can_pay(me, TOW_COST)) return no;
    me.gold -= TOW_COST;
    // A tow leaves the body at WRECK_HP, while the mechanic and the workshop bring it up to
    // BODY_HP_MAX.
    out->body_hp = WRECK_HP;
    stand_vehicle(town, me, out->vehicle_id, asked.position, asked.rot_y);
    visitor.say(Say::vehicle_tow_ok, done_for(town, me));
    return "";
}

Refused call_mechanic(Town& town, Visitor& visitor, const Nothing&) {
    Account& me = *visitor.account;
    if (visitor.mechanic_at > 0) return "mechanic already called";
    if (Refused no = is_wreck(vehicle_out(me))) return no;
    // Only a look into the purse. The gold is taken in end_repairs, once the work is done.
    if (Refused no = can_pay(me, MECHANIC_COST)) return no;
    // There is one mechanic: whoever called before is served first.
    double free_at = town.now();
    // At time 100, with another call due at 120, this one is due at 148 and the wait is 48
    // seconds. With nobody before him it is due at 128.
    for (const auto& other : town.visitors) free_at = std::max(free_at, other->mechanic_at);
    visitor.mechanic_at = free_at + MECHANIC_S;
    const auto wait = static_cast<float>(visitor.mechanic_at - town.now());
    visitor.say(Say::vehicle_mechanic_accepted, MechanicNews{free_at > town.now(), wait, ""});
    return "";
}

// --- the workshop ---

Refused in_workshop(const Visitor& visitor, OwnVehicle*& out) {
    // The wheel comes first because it sets `out`. After an empty answer `out` is not nullptr.
    if (Refused no = at_the_wheel(visitor, out)) return no;
    return in_town(visitor);
}

Refused improve(Town& town, Visitor& visitor, const VehicleUpgrade& asked) {
    Account& me = *visitor.account;
    OwnVehicle* out = nullptr;
    if (Refused no = in_workshop(visitor, out)) return no;
    if (asked.vehicle_id != out->vehicle_id) return "debes ir en el vehículo";
    auto own = std::find_if(me.vehicle_upgrades.begin(), me.vehicle_upgrades.end(),
                            [&](const VehicleUpgrade& upgrade) { return upgrade.vehicle_id == asked.vehicle_id; });
    // All changes go into a copy until the price is known and can be paid, so a refusal halfway
    // leaves the account as it was.
    VehicleUpgrade now = own == me.vehicle_upgrades.end() ? VehicleUpgrade{.vehicle_id = asked.vehicle_id} : *own;
    int64_t gold = 0;
    for (const auto& [kind, pct] : {std::pair(Kind::engine, &VehicleUpgrade::engine_pct),
                                    std::pair(Kind::cargo, &VehicleUpgrade::cargo_pct), std::pair(Kind::tank, &VehicleUpgrade::tank_pct)}) {
        // The request names the levels to reach, not steps. A part that he leaves alone must come
        // with its present level, since a lower one is refused.
        if (asked.*pct != clamp_pct(asked.*pct)) return "invalid upgrade";
        if (asked.*pct < now.*pct) return "upgrade only increases";
        gold += range_cost(asked.vehicle_id, kind, now.*pct, asked.*pct);
        now.*pct = asked.*pct;
    }
    const std::string paint = normalize_paint_id(asked.paint_id.text()), worn = normalize_paint_id(now.paint_id.text());
    const bool as_delivered = paint == "original" && parse_paint(worn).finish == "factory";  // there is nothing to take off
    if (paint != worn && !as_delivered) {
        if (!paint_valid(paint)) return "unknown paint";
        if (parse_paint(paint).finish == "factory") return "invalid factory paint";  // only the dealer sells those
        gold += paint_job_price(paint);
        // The delivered colour is put by before it is painted over. Asking for "original" later
        // brings it back, or stores "original" itself if no factory paint was put by.
        if (parse_paint(worn).finish == "factory") now.factory_paint = now.paint_id;
        now.paint_id = paint == "original" ? now.factory_paint.value_or(Id::of(paint)) : Id::of(paint);
    }
    // The parts and the paint make one bill, paid at once or not at all.
    if (gold <= 0) return "nothing to upgrade";
    if (Refused no = can_pay(me, gold)) return no;
    me.gold -= gold;
    if (own == me.vehicle_upgrades.end()) me.vehicle_upgrades.push_back(now);
    else *own = now;
    AnswerPatch news = done_for(town, me);
    news.set(&Answer::gold_spent, gold);
    news.set(&Answer::vehicle_upgrade, now);
    visitor.say(Say::vehicle_upgrade_ok, news);
    vehicles_changed(town);  // in its new colour
    return "";
}

Refused mend(Town& town, Visitor& visitor, const Nothing&) {
    Account& me = *visitor.account;
    OwnVehicle* out = nullptr;
    if (Refused no = in_workshop(visitor, out)) return no;
    const int64_t gold = body_repair_cost(out->body_hp);
    if (gold <= 0) return "already repaired";
    if (Refused no = can_pay(me, gold)) return no;
    me.gold -= gold;
    out->body_hp = BODY_HP_MAX;
    AnswerPatch news = done_for(town, me);
    news.set(&Answer::gold_spent, gold);
    visitor.say(Say::vehicle_body_repair_ok, news);
    return "";
}

}  // namespace

void add_vehicle_care(Requests& requests) {
    requests.on(Ask::vehicle_refuel, &refuel);
    requests.on(Ask::vehicle_fuel_can, &pour);
    requests.on(Ask::vehicle_tow, &tow);
    requests.on(Ask::vehicle_mechanic_call, &call_mechanic);
    requests.on(Ask::vehicle_upgrade, &improve);
    requests.on(Ask::vehicle_body_repair, &mend);
}

void end_repairs(Town& town) {
    for (const auto& visitor : town.visitors) {
        if (visitor->mechanic_at <= 0 || town.now() < visitor->mechanic_at) continue;
        // Cleared before the outcome is known, so a call is settled once and he may call again
        // either way.
        visitor->mechanic_at = 0;
        if (!visitor->account) continue;
        Account& me = *visitor->account;
        OwnVehicle* out = vehicle_out(me);
        // Much can change during the wait: the wreck may be put away or towed, or the gold spent.
        // Then the call ends without a charge. is_wreck also catches nullptr, so `out` can be used
        // below.
        if (is_wreck(out) || can_pay(me, MECHANIC_COST)) {
            visitor->say(Say::vehicle_mechanic_cancel, MechanicNews{});
            continue;
        }
        me.gold -= MECHANIC_COST;
        out->body_hp = BODY_HP_MAX;
        visitor->say(Say::vehicle_mechanic_ok, done_for(town, me));
    }
}
