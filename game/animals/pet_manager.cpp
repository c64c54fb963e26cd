/*
 * Keeps the dogs in the world in step with the session's list of pets. Signals mark a change; the
 * next frame rebuilds the entries, makes, updates or frees the dogs and points _local at the one
 * that the user may lead. An order moves that dog at once and is remembered until it is answered,
 * refused or too old, after which the list counts again. Four times a second tend decides who is
 * drawn and how much care each dog gets. Until ground_ready has been called, frames do nothing.
 */
#include "game/animals/pet_manager.h"

#include "engine/render/camera3d.h"
#include "engine/resources/load.h"
#include "game/common/people.h"
#include "game/common/session_service.h"
#include "game/player/local_player.h"
#include "game/ui_kit/game_toast.h"
#include "rules/animals.h"
#include "session/pets.h"
#include "session/players.h"
#include "session/profile.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float ANSWER_S = 5;  // an order that nobody answered by then never arrived
constexpr float TEND_S = 0.25f, SEEN_M = 110, BODY_M = 35, SHARE_M = 8;
constexpr size_t MOST_BODIES = 10;

bool is_treat(Id item) {
    const std::string_view name = item.text();
    return name.starts_with("crop_") || name.starts_with("dish_") || item == id("product_egg") || item == id("product_bacon") ||
        item == id("product_milk");
}

}  // namespace

PetManager::PetManager() : Node3D("PetManager") {
    join(id("enters_world"));
    run_frames();
}

PetManager* PetManager::of(const Node* node) {
    Node* scene = node && node->tree() ? node->tree()->scene() : nullptr;
    return scene ? scene->child<PetManager>("PetManager") : nullptr;
}

GameNet& PetManager::net() const { return game_net(this); }

bool PetManager::can_control_local() const { return net().pets.can_control_pet(); }
bool PetManager::is_primary_owner() const { return net().pets.is_pet_primary(); }
bool PetManager::has_co_owner() const { return is_primary_owner() && net().pets.pet_co_owner_id > 0; }

void PetManager::ready() {
    GameNet* session = game_net_if_any(this);
    if (!session) return;
    // Applying waits for the next frame, so several lists in between are worked off in one pass.
    session->pets.world_pets_changed.connect(this, [this](const std::vector<WorldPet>&) { _changed = true; });
    // An answer does not say to what, so the flags set on sending tell it. Each is taken back as
    // it is read, or the next answer would tell it again.
    session->pets.answered.connect(this, [this] {
        _order.reset();
        _changed = true;
        if (!_sharing_with.empty()) toast(this, ToastKind::info, {"ui.pet.share_granted", {std::exchange(_sharing_with, "")}});
        if (std::exchange(_unsharing, false)) toast(this, ToastKind::info, "ui.pet.share_revoked");
        // Silent for a claim made by summoning, as come_here has its own message.
        if (std::exchange(_claiming, false) && !_summoning) toast(this, ToastKind::info, "ui.pet.claimed");
    });
    session->profile.treat_given.connect(this, [this] {
        if (_local) _local->eat();
        toast(this, ToastKind::info, "ui.pet.treat_given");
    });
    // Refusals say nothing of what was asked. Whatever was under way is not to be counted on.
    session->refused.connect(this, [this](const std::string&) {
        _order.reset();
        _sharing_with.clear();
        _unsharing = _claiming = _summoning = false;
        net().profile.treat = {};
        _changed = true;
    });
    _changed = true;
}

// Whoever comes into the world finds the dog at home. A line that was lost in between changes nothing.
void PetManager::ground_ready(const Transform&) {
    _on_ground = _changed = _entered = true;
    // Forgets whose dog was shared with the user, so the first look after entering takes the state
    // as it is and tells nothing.
    _cared_for.reset();
}

// Only the owner asked for it: the other one would never know.
void PetManager::tell_sharing() {
    const int64_t me = net().user_id();
    int64_t owner = 0;
    for (const auto& [user, entry] : _entries)
        if (me > 0 && entry.co_owner_id == me) owner = user;
    // Without a home it goes with its owner, and is shared all the same.
    if (!owner && _cared_for.value_or(0) && !_entries.contains(*_cared_for)) return;
    const auto name_of = [this](int64_t user) {
        const std::string name = net().players.name_of(user);
        return name.empty() ? Text("ui.trade.player") : Text::plain(name);
    };
    // Empty means not yet known, 0 nobody. From 0 to user 7 it is newly shared, from 7 to 0 no
    // longer, and the old owner is named.
    if (_cared_for && *_cared_for != owner) {
        if (owner) toast(this, ToastKind::success, {"ui.pet.shared_with_you", {name_of(owner)}});
        else toast(this, ToastKind::info, {"ui.pet.no_longer_shared", {name_of(*_cared_for)}});
    }
    _cared_for = owner;
}

// --- who is there ---

bool PetManager::mine(const WorldPet& entry) const {
    const int64_t me = net().user_id();
    return me > 0 && (entry.user_id == me || entry.co_owner_id == me);
}

// The slot in the entry comes first, then for the user's own dog the user's slot, then a search
// for active land of the owner. -1 is no home.
int PetManager::home_of(const WorldPet& entry) const {
    if (entry.slot_id >= 0 && entry.slot_id < MC::SLOT_COUNT) return entry.slot_id;
    if (entry.user_id == net().user_id()) return net().my_slot();
    for (int slot = 0; slot < MC::SLOT_COUNT; ++slot)
        if (const Property& there = net().property(slot); there.owner_id == entry.user_id && there.state == SlotState::owned_active)
            return slot;
    return -1;
}

void PetManager::apply() {
    std::vector<WorldPet> entries = net().pets.world_pets;
    const Pets& own = net().pets;
    // Without a list the own dog is made up from the user's own pet fields, with no slot and no
    // place, so home_of and show have to find both.
    if (entries.empty() && own.pet_id && own.pet_owner_id > 0)
        entries.push_back({own.pet_owner_id, own.pet_co_owner_id, own.pet_id, own.pet_mode, own.pet_follow_uid, -1, {}, {}, {}});
    _local = nullptr;
    _entries.clear();
    for (const WorldPet& entry : entries)
        if (entry.user_id > 0 && PetCatalog::def(entry.pet_id)) {
            _entries[entry.user_id] = entry;
            // New dogs wait for their model. The mark set here survives because frame clears it
            // before apply.
            if (_pets.contains(entry.user_id) || loaded<Model>(PetCatalog::def(entry.pet_id)->model)) show(entry);
            else _changed = true;  // the next frames look again
        }
    // Gathered first, as remove erases from the map being walked.
    std::vector<int64_t> gone;
    for (const auto& [owner, pet] : _pets)
        if (!_entries.contains(owner)) gone.push_back(owner);
    for (const int64_t owner : gone) remove(owner);
    tell_sharing();
    // _entered stays set until the dog exists, which may take several frames while its model
    // loads.
    if (_local && std::exchange(_entered, false)) {
        _local->hold_greeting(20);
        if (_local->home() >= 0 && _local->mode() != FarmPet::Mode::plot) {
            _local->set_mode(FarmPet::Mode::plot);
            _local->put_home();
            net().pets.send_pet_set_mode(PetMode::plot);
            _order = Order{FarmPet::Mode::plot, ANSWER_S};
        }
    }
}

void PetManager::show(const WorldPet& entry) {
    const PetCatalog::PetDef& def = *PetCatalog::def(entry.pet_id);
    FarmPet*& pet = _pets[entry.user_id];
    // Another kind of pet: remove also erases the map entry, so pet must not be used after it, and
    // the second call starts from an empty one.
    if (pet && &pet->def() != &def) {
        remove(entry.user_id);
        return show(entry);
    }
    const bool is_new = !pet, controlled = mine(entry);
    if (is_new) {
        pet = add<FarmPet>(entry.user_id, def);
        if (controlled) pet->came_home.connect(this, [this] { net().pets.send_pet_set_mode(PetMode::plot); });
    }
    if (controlled) _local = pet;
    pet->set_home(home_of(entry));
    const FarmPet::Mode told = entry.pet_mode == PetMode::follow ? FarmPet::Mode::follow : FarmPet::Mode::plot;
    // A list that left before the last order arrived does not turn the dog back.
    const bool keeps = controlled && (_order || pet->mode() == FarmPet::Mode::go_plot);
    // On the way home counts as well: the server hears of it on arrival, so until then the list
    // still has the old mode.
    if (!keeps) pet->set_mode(told, is_new);
    choose_person(*pet, entry);
    // Both coordinates near 0 count as no place given, just like missing or infinite ones.
    const bool placed = entry.x && entry.z && finite(Vec3(*entry.x, entry.y.value_or(0), *entry.z)) &&
        (std::abs(*entry.x) > 0.001f || std::abs(*entry.z) > 0.001f);
    // A height that is missing or below 0.5 becomes that of the plains.
    if (placed) pet->take_place({*entry.x, entry.y.value_or(0) < 0.5f ? MC::H_PLAINS : *entry.y, *entry.z}, is_new);
    else if (is_new && told == FarmPet::Mode::follow) pet->put_beside_person();
    else if (is_new) pet->put_home();
}

void PetManager::remove(int64_t owner) {
    const auto found = _pets.find(owner);
    if (found == _pets.end()) return;
    // Otherwise _local would point to a freed dog until the next apply.
    if (found->second == _local) _local = nullptr;
    found->second->free();
    _pets.erase(found);
}

// Whoever gave the order, on every screen; at home its owner.
void PetManager::choose_person(FarmPet& pet, const WorldPet& entry) {
    const int64_t me = net().user_id();
    int64_t user = entry.pet_mode == PetMode::follow && entry.follow_uid > 0 ? entry.follow_uid : entry.user_id;
    // While an order is open, or the dog is at home or on its way there, the user in front of this
    // screen counts, the co-owner too.
    if (&pet == _local && (_order || pet.mode() != FarmPet::Mode::follow)) user = me;
    Node3D* person = user == me ? LocalPlayer::of(this) : find_person(*tree(), user);
    pet.set_person(person);
}

void PetManager::frame(float delta_s) {
    if (!_on_ground || !game_net_if_any(this)) return;
    // Giving up the order makes apply take the mode from the list again.
    if (_order && (_order->left_s -= delta_s) <= 0) {
        _order.reset();
        _changed = true;
    }
    if (std::exchange(_changed, false)) apply();
    if (_summoning && !_claiming && _local) come_here();
    if ((_tend_s -= delta_s) > 0) return;
    _tend_s = TEND_S;
    tend();
}

// Bodies for the nearest, nothing for those whom nobody sees. Whose person is away is away, too.
void PetManager::tend() {
    const Camera3D* camera = Camera3D::current_of(*tree());
    const LocalPlayer* player = LocalPlayer::of(this);
    const Vec3 eye = camera ? camera->world_position() : player ? player->position() : Vec3(0);
    std::vector<std::pair<float, FarmPet*>> near;
    for (const auto& [owner, pet] : _pets) {
        pet->set_home(home_of(_entries[owner]));  // land is bought while one plays
        choose_person(*pet, _entries[owner]);
        if (!pet->has_place()) {
            if (!pet->rides()) pet->set_visible(false);
            pet->set_care(FarmPet::Care::none);
            continue;
        }
        const float away = glm::distance(pet->seen_from(), eye);
        const bool comes_along = pet == _local && pet->mode() != FarmPet::Mode::plot;
        if (!pet->rides()) pet->set_visible(comes_along || away <= SEEN_M);
        // Neither counts against the ten: one that comes along gets full care at any distance, the
        // own dog at home within 35 m.
        if (comes_along || (pet == _local && away < BODY_M)) pet->set_care(FarmPet::Care::full);
        else if (away > SEEN_M) pet->set_care(FarmPet::Care::none);
        else near.emplace_back(away, pet);
    }
    // In there nobody sees it.
    if (_local && player && _local->rides_with(player) && !std::exchange(_told_ride, true))
        toast(this, ToastKind::info, "ui.pet.rides_along");
    std::sort(near.begin(), near.end());
    // Sorted by distance, so the places go to the nearest: an eleventh dog 20 m away gets light
    // care, as does one at 50 m.
    for (size_t i = 0; i < near.size(); ++i)
        near[i].second->set_care(i < MOST_BODIES && near[i].first < BODY_M ? FarmPet::Care::full : FarmPet::Care::light);
}

// --- orders ---

void PetManager::claim_aslan() {
    _claiming = true;
    net().pets.send_pet_claim();
}

void PetManager::summon_here() {
    _summoning = true;
    // Without a dog it is claimed first, and frame calls come_here when it is there.
    if (!_local) claim_aslan();
}

void PetManager::come_here() {
    _summoning = false;
    set_local_mode(FarmPet::Mode::follow);
    _local->put_beside_person();
    const LocalPlayer* me = LocalPlayer::of(this);
    // Measured after it was put beside the person, so the message tells where it stands now.
    const float away = me ? glm::distance(me->position(), _local->world_position()) : 0;
    toast(this, ToastKind::info, {"ui.pet.aslan_here", {static_cast<int64_t>(std::lround(away))}});
}

void PetManager::set_local_mode(FarmPet::Mode mode) {
    if (!_local || !can_control_local()) return;
    if (mode != FarmPet::Mode::follow && _local->home() < 0) return toast(this, ToastKind::warn, "err.necesitas_una_parcela");
    // The dog obeys before the server has answered; _order keeps older lists from turning it back.
    _local->set_mode(mode, true);
    _local->set_person(LocalPlayer::of(this));
    if (mode == FarmPet::Mode::go_plot) return;  // the server hears of it when it is there
    _order = Order{mode, ANSWER_S};
    net().pets.send_pet_set_mode(mode == FarmPet::Mode::follow ? PetMode::follow : PetMode::plot);
}

void PetManager::feed_local() {
    if (!_local || !can_control_local()) return;
    for (const ItemLine& line : net().me.inventory)
        if (line.qty > 0 && line.item_id && is_treat(line.item_id)) {
            // Noted before the request, and wiped if that is refused. The dog eats when
            // treat_given comes.
            net().profile.treat = line.item_id;
            return net().profile.request_discard(line.item_id, 1);
        }
    toast(this, ToastKind::warn, "ui.pet.no_food");
}

void PetManager::share_or_unshare() {
    if (!is_primary_owner()) return;
    if (has_co_owner()) {
        _unsharing = true;
        return net().pets.send_pet_unshare();
    }
    const LocalPlayer* player = LocalPlayer::of(this);
    if (!player) return;
    const RemotePlayer* nearest = nullptr;
    // Starts at the limit, so one search finds the nearest and leaves out whoever is 8 m away or
    // more.
    float least = SHARE_M;
    for (const auto& [user, other] : net().players.remote_players) {
        const Node3D* seen = find_person(*tree(), user);
        const float away = glm::distance(player->position(), seen ? seen->world_position() : other.position());
        if (other.username.empty() || away >= least) continue;
        least = away;
        nearest = &other;
    }
    if (!nearest) return toast(this, ToastKind::warn, "ui.pet.share_near");
    // Kept for the message, as the answer brings no name.
    _sharing_with = nearest->username;
    net().pets.send_pet_share(nearest->username);
}
