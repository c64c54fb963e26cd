// The player's dog, owned alone or shared, and the pets of everybody.
#pragma once

#include "base/signal.h"
#include "records/messages/news.h"

#include <string>
#include <vector>

class GameNet;

class Pets {
public:
    explicit Pets(GameNet& net) : _net(net) {}

    // Read freely; only the session writes.
    std::vector<WorldPet> world_pets;
    Id pet_id;  // the own one; no id: none
    PetMode pet_mode = PetMode::plot;
    int64_t pet_owner_id = 0, pet_co_owner_id = 0, pet_follow_uid = 0;

    bool is_pet_primary() const;
    bool is_pet_co_owner() const;
    bool can_control_pet() const { return is_pet_primary() || is_pet_co_owner(); }

    static constexpr Id FIRST = id("aslan");  // named, for the page's compiler makes no id within a default
    void send_pet_claim(Id pet = FIRST);
    void send_pet_set_mode(PetMode mode);
    void send_pet_share(const std::string& target_username);
    void send_pet_unshare();

    Signal<const std::vector<WorldPet>&> world_pets_changed;
    Signal<> answered;  // the last order was accepted

    // --- For the session itself ---
    void start();
    void apply(AnswerPatch& news);
    void reset();

private:
    GameNet& _net;
};
