// PetManager: the dogs of everybody, as the server lists them: one FarmPet for each. It knows which of them obeys this
// player, whom each follows, and which are near enough to need a body.
#pragma once

#include "engine/scene/node3d.h"
#include "game/animals/farm_pet.h"
#include "game/common/enters_world.h"
#include "records/player.h"

#include <unordered_map>

class GameNet;

class PetManager : public Node3D, public EntersWorld {
public:
    PetManager();
    static PetManager* of(const Node* node);

    FarmPet* local_pet() const { return _local; }  // nullptr: none that this player may command
    bool can_control_local() const;
    bool is_primary_owner() const;
    bool has_co_owner() const;
    const std::unordered_map<int64_t, FarmPet*>& pets() const { return _pets; }  // by their owners

    // --- orders to the own dog ---
    void set_local_mode(FarmPet::Mode mode);
    void feed_local();
    // Only for those who look after the town: the dog Aslan, on their plot or at once beside them.
    void claim_aslan();
    void summon_here();
    // Tells the player how it went as soon as the server has answered.
    void share_or_unshare();

    void ground_ready(const Transform& newcomers_place) override;

private:
    struct Order {
        FarmPet::Mode mode;
        float left_s;  // for the answer to come
    };
    void ready() override;
    void frame(float delta_s) override;
    void apply();
    void show(const WorldPet& entry);
    void remove(int64_t owner);
    void choose_person(FarmPet& pet, const WorldPet& entry);
    void tell_sharing();
    void tend();
    void come_here();
    bool mine(const WorldPet& entry) const;
    int home_of(const WorldPet& entry) const;
    GameNet& net() const;

    std::unordered_map<int64_t, FarmPet*> _pets;
    std::unordered_map<int64_t, WorldPet> _entries;
    FarmPet* _local = nullptr;
    std::optional<Order> _order;
    std::string _sharing_with;          // asked for, not yet answered
    std::optional<int64_t> _cared_for;  // whose dog is also the player's, 0: nobody's; as last told
    bool _unsharing = false, _claiming = false, _summoning = false;
    bool _on_ground = false, _changed = false, _entered = true;
    bool _told_ride = false;
    float _tend_s = 0;
};
