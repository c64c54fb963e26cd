// What the session mirrors of the server, by the names of its fields, for `expect` and `wait`.
#include "tools/drive/player.h"

#include <algorithm>

#include "base/text.h"
#include "rules/own_player.h"
#include "session/achievements.h"
#include "session/connection.h"
#include "session/deliveries.h"
#include "session/pets.h"
#include "session/players.h"
#include "session/plots.h"
#include "session/social.h"
#include "session/vehicles.h"
#include "session/world.h"

namespace {

// Keeps the order of the ids. An empty vector gives an empty list, not null, so a script can tell
// "nothing in it" from "no such thing".
Json texts(const std::vector<Id>& ids) {
    Json out = Json::list();
    for (const Id id : ids) out.add(id.text());
    return out;
}

// Works for a record type that has a `to_json` of its own, which is picked when the template is
// instantiated. A table row for a new kind of record therefore needs that overload first. Order
// and duplicates stay as the session holds them.
template <class T> Json records(const std::vector<T>& rows) {
    Json out = Json::list();
    for (const T& row : rows) out.add(to_json(row));
    return out;
}

// Rounds to two decimals so that float noise does not reach a comparison: 71.23999 becomes
// 7123.999, then 7124, then 71.24. The cast comes before the division, which keeps the decimals
// even if the rounding hands back a whole number.
Json in_hundredths(double v) { return static_cast<double>(round_half_away(v * 100)) / 100; }

// How many of the others that one sees do something.
Json others(GameNet& net, bool (*does)(const RemotePlayer&)) {
    // A reference, since the whole map of players would otherwise be copied for one count.
    const auto& all = net.players.remote_players;
    // The map's entries are pairs, and `second` is the player. `does` is a plain function pointer,
    // so the lambdas handed in from the table cannot capture anything.
    return std::count_if(all.begin(), all.end(), [does](const auto& one) { return does(one.second); });
}

// clang-format off
const struct { std::string_view name; Json (*read)(GameNet&); } FIELDS[] = {
    {"username", [](GameNet& n) -> Json { return n.username(); }},
    {"online_count", [](GameNet& n) -> Json { return n.connection.online_count; }},
    {"ping_ms", [](GameNet& n) -> Json { return n.connection.ping_ms; }},
    {"is_admin", [](GameNet& n) -> Json { return n.me.is_admin; }},
    {"hunger", [](GameNet& n) { return in_hundredths(n.me.hunger); }},
    {"stamina", [](GameNet& n) { return in_hundredths(n.me.stamina); }},
    {"spins", [](GameNet& n) -> Json { return n.me.spins; }},
    {"spins_cap", [](GameNet& n) -> Json { return n.me.spins_cap; }},
    {"preferred_seed", [](GameNet& n) -> Json { return n.me.preferred_seed.text(); }},
    {"character_ready", [](GameNet& n) -> Json { return n.me.character_ready; }},
    {"character_gender", [](GameNet& n) -> Json { return n.me.character_gender == Gender::female ? "female" : "male"; }},
    {"appearance", [](GameNet& n) { return to_json(n.me.appearance); }},
    {"equipped_gear", [](GameNet& n) { return to_json(n.me.equipped_gear); }},
    {"wardrobe", [](GameNet& n) { return texts(n.me.wardrobe); }},
    {"active_quest", [](GameNet& n) { return to_json(n.me.active_quest); }},
    {"daily_quests", [](GameNet& n) { return records(n.me.daily_quests); }},
    {"achievements", [](GameNet& n) { return records(n.achievements.achievements); }},
    {"title_badge", [](GameNet& n) -> Json { return n.achievements.title_badge.text(); }},
    {"friends", [](GameNet& n) { return records(n.social.friends); }},
    {"friend_requests", [](GameNet& n) { return records(n.social.friend_requests); }},
    {"active_deliveries", [](GameNet& n) { return records(n.deliveries.active_deliveries); }},
    {"vehicles", [](GameNet& n) { return texts(n.vehicles.vehicles); }},
    {"vehicle_spawn", [](GameNet& n) { return to_json(n.vehicles.vehicle_spawn); }},
    {"farm_park", [](GameNet& n) { return records(n.vehicles.farm_park); }},
    {"vehicle_cargo", [](GameNet& n) { return records(n.vehicles.vehicle_cargo); }},
    {"pet_id", [](GameNet& n) -> Json { return n.pets.pet_id.text(); }},
    {"remote_players", [](GameNet& n) -> Json { return n.players.remote_players.size(); }},
    {"remote_swimmers", [](GameNet& n) { return others(n, [](const RemotePlayer& one) { return one.swimming; }); }},
    {"singing", [](GameNet& n) { return others(n, [](const RemotePlayer& one) { return one.creator_sing == "play"; }); }},
    {"talking", [](GameNet& n) { return others(n, [](const RemotePlayer& one) { return one.talking; }); }},
    {"game_hour", [](GameNet& n) -> Json { return n.world.game_hour; }},
    {"world_phase", [](GameNet& n) -> Json { return n.world.world_phase.text(); }},
    {"world_event", [](GameNet& n) -> Json { return n.world.world_event.text(); }},
    {"event_ends_at", [](GameNet& n) -> Json { return n.world.event_ends_at; }},
    {"restart_at", [](GameNet& n) -> Json { return n.world.restart_at; }},
    {"server_time", [](GameNet& n) -> Json { return n.world.get_server_time(); }},
    {"market_stock", [](GameNet& n) {
        // Becomes an object keyed by the item's text, so a script can address one item's quantity
        // by name. Without stock it stays an empty object.
        Json out = Json::object();
        for (const auto& [item, qty] : n.world.market_stock) out.set(item.text(), qty);
        return out;
    }},
    // On all plots that were told in full.
    {"sown", [](GameNet& n) -> Json {  // beds of the own plot with a crop
         // Looks at the tiles of the player's own slot, unlike `buildings` below, which goes
         // through the slots of other plots too.
         const auto& tiles = n.plots.get_tiles(n.my_slot());
         // A tile counts as soon as its `crop_type` is set. How far the crop has grown plays no
         // part, so the number stays the same while plants ripen.
         return std::count_if(tiles.begin(), tiles.end(), [](const Tile& tile) { return bool(tile.crop_type); });
     }},
    {"fuel", [](GameNet& n) -> Json { return n.vehicles.vehicle_spawn.fuel_liters.value_or(0); }},
    {"cargo_kg", [](GameNet& n) -> Json { return n.vehicles.vehicle_cargo_weight(); }},
    {"buildings", [](GameNet& n) -> Json {
        // Sums over the slots that the session lists: two plots with 3 and 2 buildings give 5, and
        // no listed plot gives 0.
        size_t count = 0;
        for (const int slot : n.plots.slots()) count += n.property(slot).buildings.size();
        return count;
    }},
    // The player's own.
    {"plot", [](GameNet& n) { return n.plots.owns_any_plot() ? to_json(n.property(n.my_slot())) : Json(); }},
};
// clang-format on

}  // namespace

// The result tells whether the name exists, not whether there is a value: `plot` returns true with
// a null value for a player who owns none. With an unknown name `out` stays untouched, so a caller
// must look at the result before reading it.
bool mirrored_value(GameNet& net, std::string_view name, Json& out) {
    for (const auto& field : FIELDS) {
        // Names must match exactly, upper and lower case included. The search ends at the first
        // match, so a second row with the same name would not be reached.
        if (field.name != name) continue;
        // Reads from the session at this moment and keeps nothing, so asking again in a later
        // frame gives the newer value.
        out = field.read(net);
        return true;
    }
    return false;
}
