/*
 * Gives a new account the things named in a list such as "gold=500,land,machines". BEGINNINGS ties
 * each word to a function and to the range of its number; read_list parses the list and hands each
 * entry to a visitor. trouble_with visits without doing anything and so only checks, while
 * begin_with carries the entries out. They take effect in the order written, and later ones build
 * on earlier ones: machines are set out on the plot only if land, or something before it, has
 * provided one.
 */
#include "server/beginnings.h"

#include "rules/animals.h"
#include "rules/building_catalog.h"
#include "rules/implements.h"
#include "rules/item_lines.h"
#include "rules/items.h"
#include "rules/meals.h"
#include "rules/plot_expansion.h"
#include "rules/progression.h"
#include "server/bag.h"
#include "server/pets.h"
#include "server/settle.h"
#include "server/vehicles.h"

#include <functional>

namespace {

constexpr int64_t THINGS = 20;

void give_gold(Town&, Account& to, int64_t gold) { to.gold = gold; }

// The experience is set to match, because earn_xp works out the level from it: with a high level
// and no experience, the player would have to earn all of it before rising again. No gold for
// levels is paid here.
void give_level(Town&, Account& to, int64_t level) {
    to.level = static_cast<int32_t>(level);
    to.xp = ProgressionCatalog::xp_for_level(to.level);
}

void give_land(Town& town, Account& to, int64_t) {
    Plot* plot = town.own_plot(to);
    if (!plot) plot = settle_on_plot(town, to);
    if (!plot) return;
    plot->record.expansion_packs.clear();
    for (const auto& pack : PlotExpansion::PACKS) plot->record.expansion_packs.push_back(pack.id);
    town.keep(*plot);
    // Read after the plot was opened up and kept, so that it matches the record as it now stands.
    // A later difference means that something was done on the land.
    to.land_revision = plot->record.revision;
}

void give_things(Town& town, Account& to, int64_t) {
    // Tops up to 20 instead of adding 20: whoever has 7 gets 13, and with 25 the difference is
    // negative, which give ignores.
    const auto add = [&](Id thing) { give(to, thing, THINGS - item_qty(to.inventory, thing)); };
    for (const auto& things : {plain_items(), BuildingCatalog::all_ids(), AnimalCatalog::all_ids()})
        for (const Id thing : things) add(thing);
    for (const MealCatalog::Dish& dish : MealCatalog::dishes()) add(dish.dish);
    // With a bag too full for a harvest little could be tried.
    while (to.level < ProgressionCatalog::MAX_PLAYER_LEVEL && room_in_bag(to) < ProgressionCatalog::carry_capacity(to.level) / 3)
        give_level(town, to, to.level + 1);
}

void give_machines(Town& town, Account& to, int64_t) {
    // Replaces the list of owned vehicles. Without a plot they are owned all the same, but none is
    // set out and the player is not moved.
    to.vehicles = {id("car_07"), id("tractor_blue"), id("harvester_blue")};
    // The tractor stands ready to leave by the gate, its owner beside it.
    if (const Plot* plot = town.own_plot(to)) {
        stand_vehicle(town, to, id("tractor_blue"), on_plot(plot->record.slot_id, 1, 31.8f), 0);
        stand_vehicle(town, to, id("harvester_blue"), on_plot(plot->record.slot_id, -7, 31.5f), 0);
        const Vec3 beside = on_plot(plot->record.slot_id, 3.4f, 31.4f);
        to.x = beside.x;
        to.z = beside.z;
        to.rot_y = -PI / 2;
    }
    for (const Id implement : FarmImplementCatalog::all_ids()) give(to, implement, 1);
}

void fill_hopper(Town& town, Account& to, int64_t) {
    constexpr int64_t ONE_BED = 3;
    OwnVehicle& harvester = own_vehicle(to, id("harvester_blue"));
    // Replaces whatever was in the hopper with wheat, three units short of what cargo_room allows.
    harvester.cargo = {{id("crop_wheat"), cargo_room(to, harvester) - ONE_BED}};
}

void give_dog_and_den(Town& town, Account& to, int64_t) {
    if (!to.pet_id) give_dog(town, to);
}

void give_spins(Town&, Account& to, int64_t spins) { to.spins = spins; }

// The lasting mark is admin_at_home; the rights themselves depend on whether the server is
// reachable from this computer only.
void make_admin(Town& town, Account& to, int64_t) {
    to.admin_at_home = true;
    to.is_admin = town.options.only_here;
}

struct Beginning {
    std::string_view name;
    int64_t most;  // of the number behind "="; 0: there is none
    void (*give)(Town&, Account&, int64_t);
    const char* help;
};
constexpr Beginning BEGINNINGS[] = {
    {"gold", 1'000'000'000, &give_gold, "=N, in place of the usual"},
    {"level", ProgressionCatalog::MAX_PLAYER_LEVEL, &give_level, "=N"},
    {"spins", 9999, &give_spins, "=N, for the prize wheel"},
    {"land", 0, &give_land, "a plot with all its land open"},
    {"things", 0, &give_things, "20 of everything, and a level that can carry it"},
    {"machines", 0, &give_machines, "a pickup, a tractor, a harvester and all implements"},
    {"hopper", 0, &fill_hopper, "the harvester's hopper full but for a bed or two"},
    {"dog", 0, &give_dog_and_den, "a dog, and its den on the plot if there is one"},
    {"admin", 0, &make_admin, "an administrator's rights, while only this computer reaches the server"},
};

// Visits each word of the list, or says what is wrong with one.
std::string read_list(std::string_view with, const std::function<void(const Beginning&, int64_t)>& visit) {
    while (!with.empty()) {
        const std::string_view word = with.substr(0, with.find(','));
        // Drops the word and its comma. For "gold=500,land" that is 9 characters, which leaves
        // "land"; the last word has no comma, hence the min. A trailing comma does no harm, but an
        // empty word between two commas is refused as unknown.
        with.remove_prefix(std::min(with.size(), word.size() + 1));
        const std::string_view name = word.substr(0, word.find('='));
        const Beginning* found = nullptr;
        for (const Beginning& beginning : BEGINNINGS)
            if (beginning.name == name) found = &beginning;
        if (!found) return "nobody can begin with \"" + std::string(word) + "\"";
        double number = 0;
        const bool numbered = name.size() < word.size() && parse_number(word.substr(name.size() + 1), number);
        // The range comes before the cast, so that only numbers that fit are cast.
        const bool whole = number >= 1 && number <= static_cast<double>(found->most) &&
            number == static_cast<double>(static_cast<int64_t>(number));
        // An entry with a range needs a whole number from 1 to `most`, and one without takes no
        // "=" at all: "gold", "gold=2.5" and "land=1" are all refused.
        if (found->most > 0 ? !numbered || !whole : name.size() < word.size()) return "no good value: " + std::string(word);
        // Earlier words have already been visited when a later one turns out wrong, so a list
        // should pass trouble_with before begin_with uses it.
        visit(*found, static_cast<int64_t>(number));
    }
    return "";
}

}  // namespace

std::string trouble_with(std::string_view with) {
    return read_list(with, [](const Beginning&, int64_t) {});
}

void begin_with(Town& town, Account& newcomer) {
    // The result of read_list is dropped here: nobody is told about a bad word, and the words
    // after it are skipped.
    read_list(town.options.with, [&](const Beginning& beginning, int64_t number) { beginning.give(town, newcomer, number); });
}

// Names are padded to 10 characters. A longer one would make the unsigned difference wrap round
// and the string constructor throw; the longest now is "machines" with 8.
std::string beginnings_help() {
    std::string help;
    for (const Beginning& beginning : BEGINNINGS)
        help += "                   " + std::string(beginning.name) + std::string(10 - beginning.name.size(), ' ') + beginning.help + "\n";
    return help;
}
