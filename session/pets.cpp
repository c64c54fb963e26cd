/*
 * Keeps the pets of the world and the player's own one in step with the server. start() subscribes
 * to the messages, and apply() merges what they carry into the public fields. The send_ methods
 * only ask: they change nothing here, and the result shows once an answer passes through apply().
 */
#include "session/pets.h"

#include "base/text.h"
#include "records/messages/requests.h"
#include "session/game_net.h"
#include "session/line.h"

#include <algorithm>

void Pets::start() {
    _net.line.on(Say::world_pets, [this](AnswerPatch& news) { apply(news); });
    _net.line.on(Say::pet_ok, [this](AnswerPatch& news) {
        apply(news);
        answered();
    });
}

bool Pets::is_pet_primary() const { return pet_id && pet_owner_id > 0 && pet_owner_id == _net.user_id(); }
bool Pets::is_pet_co_owner() const { return pet_id && pet_co_owner_id > 0 && pet_co_owner_id == _net.user_id(); }

void Pets::apply(AnswerPatch& news) {
    const bool listed = news.take(&Answer::world_pets, world_pets);
    // Listeners run before the player's own pet fields below are brought up to date.
    if (listed) world_pets_changed(world_pets);
    news.take(&Answer::pet_owner_id, pet_owner_id);
    news.take(&Answer::pet_co_owner_id, pet_co_owner_id);
    news.take(&Answer::pet_follow_uid, pet_follow_uid);
    const int64_t me = _net.user_id();
    // A pet_id in the message wins. Only a list without one is searched for a pet the player owns
    // or shares, and finding none clears the fields through a blank record.
    if (!news.take(&Answer::pet_id, pet_id) && listed) {
        const auto mine = std::find_if(world_pets.begin(), world_pets.end(),
                                       [&](const WorldPet& pet) { return me > 0 && (pet.user_id == me || pet.co_owner_id == me); });
        const WorldPet pet = mine == world_pets.end() ? WorldPet{} : *mine;
        pet_id = pet.pet_id;
        pet_mode = pet.pet_mode;
        pet_owner_id = pet.user_id;
        pet_co_owner_id = pet.co_owner_id;
        pet_follow_uid = pet.follow_uid;
    }
    // Taken after the search, so that a mode sent outright overrides the one in the list.
    news.take(&Answer::pet_mode, pet_mode);
    if (!pet_id) pet_owner_id = pet_co_owner_id = pet_follow_uid = 0;
    else if (pet_owner_id <= 0) pet_owner_id = me;
}

void Pets::reset() {
    world_pets.clear();
    pet_id = {};
    pet_mode = PetMode::plot;
    pet_owner_id = pet_co_owner_id = pet_follow_uid = 0;
}

void Pets::send_pet_claim(Id pet) {
    if (_net.is_online()) _net.line.send(Ask::pet_claim, {pet});
}
void Pets::send_pet_set_mode(PetMode mode) {
    if (_net.is_online() && pet_id) _net.line.send(Ask::pet_set_mode, {mode == PetMode::follow ? "follow" : "plot"});
}
void Pets::send_pet_share(const std::string& target_username) {
    const std::string name(trimmed(target_username));
    if (_net.is_online() && is_pet_primary() && !name.empty()) _net.line.send(Ask::pet_share, {name});
}
void Pets::send_pet_unshare() {
    if (_net.is_online() && is_pet_primary()) _net.line.send(Ask::pet_unshare);
}
