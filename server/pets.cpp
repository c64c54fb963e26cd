/*
 * Keeps the state of a dog in its owner's account: which dog, its mode, whom it follows and who
 * shares it. Requests change that account, save it and mark the town through pets_changed; the
 * asker is answered at once, while tell_pets later sends one list to everybody, however many
 * changes came before. add_pets builds the list for both. send_lonely_pets_home ends the following
 * when the followed person has been gone for two minutes.
 */
#include "server/pets.h"

#include "rules/animals.h"
#include "rules/building_place.h"
#include "rules/plot_expansion.h"
#include "server/checks.h"
#include "server/profile.h"

#include <algorithm>

namespace {

constexpr double AWAY_S = 120;
constexpr float SHARE_M = 12;  // clients look within 8, and people move

// The account whose dog this player may give orders to: the own one first. nullptr: none.
Account* keeper(Town& town, Account& me) {
    if (me.pet_id) return &me;
    for (const auto& [user, other] : town.accounts)
        if (other->pet_id && other->pet_co_owner_id == me.user_id) return other.get();
    return nullptr;
}

// Person 0 means nobody: the dog goes back to its plot. Saves the owner and marks the change, so
// callers need neither for these two fields.
void follow(Town& town, Account& owner, int64_t person) {
    owner.pet_mode = person ? PetMode::follow : PetMode::plot;
    owner.pet_follow_uid = person;
    town.keep(owner);
    pets_changed(town);
}

void answer_pets(Town& town, Visitor& visitor) {
    AnswerPatch news;
    add_pets(town, *visitor.account, news);
    visitor.say(Say::pet_ok, news);
}

Refused set_mode(Town& town, Visitor& visitor, const PetSetMode& asked) {
    Account* owner = keeper(town, *visitor.account);
    if (!owner) return "sin pet";
    if (asked.pet_mode != "follow" && asked.pet_mode != "plot") return "no se pudo guardar modo";
    follow(town, *owner, asked.pet_mode == "follow" ? visitor.account->user_id : 0);
    answer_pets(town, visitor);
    return "";
}

Refused share(Town& town, Visitor& visitor, const ToUsername& asked) {
    Account& me = *visitor.account;
    if (!me.pet_id) return "sin pet";
    Account* other = town.account_named(asked.target_username);
    if (!other || other == &me) return "jugador no encontrado";
    if (other->pet_id) return "ese jugador ya tiene un pet";
    // The other has no dog of his own here, so keeper can just find one shared with him. Sharing
    // again with the present co-owner passes, as that dog is mine.
    if (const Account* theirs = keeper(town, *other); theirs && theirs != &me) return "ese jugador ya es co-dueño de otro pet";
    const Visitor* there = town.visitor(other->user_id);
    if (!there) return "player offline";
    if (!visitor.present || !there->present || glm::distance(visitor.figure.position(), there->figure.position()) > SHARE_M)
        return "jugador muy lejos";
    const int64_t before = std::exchange(me.pet_co_owner_id, other->user_id);
    // The former co-owner loses the dog: if it was following him, it goes to the plot. Naming the
    // same person again leaves it at his side.
    if (before && before != other->user_id && me.pet_follow_uid == before) follow(town, me, 0);
    town.keep(me);
    pets_changed(town);
    answer_pets(town, visitor);
    return "";
}

Refused unshare(Town& town, Visitor& visitor, const Nothing&) {
    Account& me = *visitor.account;
    if (!me.pet_id) return "sin pet";
    // Has to come before the co-owner is cleared, since the comparison needs his id.
    if (me.pet_co_owner_id && me.pet_follow_uid == me.pet_co_owner_id) follow(town, me, 0);
    me.pet_co_owner_id = 0;
    town.keep(me);
    pets_changed(town);
    answer_pets(town, visitor);
    return "";
}

Refused claim(Town& town, Visitor& visitor, const PetClaim& asked) {
    Account& me = *visitor.account;
    if (!me.is_admin) return "solo admin por ahora";
    if (!PetCatalog::def(asked.pet_id)) return "no se pudo guardar pet";
    if (!me.pet_id && keeper(town, me)) return "ya eres co-dueño de un pet";
    me.pet_id = asked.pet_id;
    follow(town, me, 0);
    answer_pets(town, visitor);
    return "";
}

// Two by two cells of open grass, the nearest to the gate; its door looks over the farm.
void place_den(Town& town, Plot& plot) {
    constexpr Id DEN = id("building_pet_den");
    Property& farm = plot.record;
    // Tiles and trees count by the one cell they name; a building is tested by its whole
    // footprint, as it may reach over cells other than its own.
    const auto taken = [&](const CellRect& cells) {
        const auto on = [&](const auto& thing) { return cells.has(thing.cell_x, thing.cell_y); };
        return std::any_of(farm.tiles.begin(), farm.tiles.end(), on) || std::any_of(farm.trees.begin(), farm.trees.end(), on) ||
            std::any_of(farm.buildings.begin(), farm.buildings.end(),
                        [&](const Building& building) { return BuildingCatalog::footprint_cells(building).overlaps(cells); });
    };
    // Rows are tried from the highest y down, and in a row from x 0 up, and the first fit ends the
    // search. With no fit the plot stays as it was.
    for (int y = PBC::GRID_CELLS - 1; y >= 0; --y)
        for (int x = 0; x < PBC::GRID_CELLS; ++x) {
            const CellRect cells = BuildingCatalog::footprint_cells(DEN, x, y);
            if (cells.empty() || !PlotExpansion::footprint_unlocked(farm, DEN, x, y) || taken(cells)) continue;
            farm.buildings.push_back({.building_id = DEN, .cell_x = x, .cell_y = y, .rotation = 2});
            town.keep(plot);
            return;
        }
}

}  // namespace

void give_dog(Town& town, Account& to) {
    to.pet_id = id("aslan");
    to.pet_mode = PetMode::plot;
    town.keep(to);
    pets_changed(town);
    Plot* home = town.own_plot(to);
    if (!home) return;
    // Taken before place_den, whose town.keep may raise the revision. An account that was level
    // with its plot is then brought level again, so the den alone opens no gap; one that was
    // behind stays behind.
    const bool untouched = to.land_revision == home->record.revision;
    place_den(town, *home);
    if (untouched) to.land_revision = home->record.revision;
}

void send_lonely_pets_home(Town& town) {
    for (const auto& [user, owner] : town.accounts) {
        if (!owner->pet_id || owner->simulated || owner->pet_mode != PetMode::follow) continue;
        if (town.visitor(owner->pet_follow_uid)) {
            town.lonely_pets.erase(user);
            continue;
        }
        // emplace keeps a time already there, so this is the first moment the person was missed.
        // Missed at 1000, the dog still waits at 1119 and goes home at 1120. A return in between
        // erases the entry, and the next absence counts from its own start.
        const double since = town.lonely_pets.emplace(user, town.now()).first->second;
        if (town.now() < since + AWAY_S) continue;
        town.lonely_pets.erase(user);
        follow(town, *owner, 0);
    }
}

void add_pets(const Town& town, const Account& me, AnswerPatch& news) {
    std::vector<WorldPet> all;
    for (const auto& [user, owner] : town.accounts) {
        if (!owner->pet_id) continue;
        const Account& whose = *owner;
        const auto home = std::find_if(town.plots.begin(), town.plots.end(), [&](const Plot& plot) { return plot.owned_by(whose); });
        WorldPet pet{.user_id = user,
                     .co_owner_id = owner->pet_co_owner_id,
                     .pet_id = owner->pet_id,
                     .pet_mode = owner->pet_mode,
                     .follow_uid = owner->pet_follow_uid,
                     .slot_id = home == town.plots.end() ? -1 : home->record.slot_id};
        if (pet.slot_id < 0) {
            // Without a home it is where its owner is, or nowhere.
            const bool here = std::any_of(town.visitors.begin(), town.visitors.end(),
                                          [&](const auto& visitor) { return visitor->account == &whose && visitor->in_world(); });
            if (!here) continue;
            // Just the copy to be sent is changed; the account keeps its own mode.
            if (pet.pet_mode != PetMode::follow) pet.follow_uid = user;
            pet.pet_mode = PetMode::follow;
        }
        // One's own dog goes before a shared one, the same order as in keeper.
        if (user == me.user_id || (owner->pet_co_owner_id == me.user_id && !me.pet_id)) {
            news.set(&Answer::pet_id, pet.pet_id);
            news.set(&Answer::pet_mode, pet.pet_mode);
            news.set(&Answer::pet_owner_id, pet.user_id);
            news.set(&Answer::pet_co_owner_id, pet.co_owner_id);
            news.set(&Answer::pet_follow_uid, pet.follow_uid);
        }
        all.push_back(pet);
    }
    if (!news.has(&Answer::pet_id)) news.set(&Answer::pet_id, Id{});
    news.set(&Answer::world_pets, std::move(all));
}

void pets_changed(Town& town) { town.untold_pets = true; }

void tell_pets(Town& town) {
    if (!std::exchange(town.untold_pets, false)) return;
    AnswerPatch pets, all;
    // Just world_pets is taken over from this answer, so it doesn't matter for whom the other
    // fields are made out, and an empty account will do.
    add_pets(town, Account{}, pets);
    all.set(&Answer::world_pets, std::move(pets.value.world_pets));
    town.tell_all(Say::world_pets, all);
}

void add_pet_requests(Requests& requests) {
    requests.on(Ask::pet_set_mode, &set_mode);
    requests.on(Ask::pet_share, &share);
    requests.on(Ask::pet_unshare, &unshare);
    requests.on(Ask::pet_claim, &claim);
}
