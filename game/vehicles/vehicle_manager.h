// VehicleManager: the player's own vehicles in the world. What stands where is the server's word; this makes it visible,
// seats the player, reads the driving keys, and tells the server what burns and breaks.
#pragma once

#include "base/text.h"
#include "game/common/driving.h"
#include "game/common/enters_world.h"
#include "records/player_pose.h"
#include "session/vehicles.h"

#include <unordered_map>

class FarmVehicle;
class LocalPlayer;
struct InputEvent;

class VehicleManager : public Node3D, public Driving, public EntersWorld, public PresenceSource {
public:
    VehicleManager();
    static VehicleManager* of(const Node* node);  // nullptr: there is no world now

    Node3D* driven_vehicle() const override;
    Node3D* own_vehicle() const override;
    bool own_vehicle_runs() const override;
    bool parked_over(const Vec3& place, float around_m) const override;
    bool take_out(Id vehicle, const Visit& visit) override;
    bool put_away_here() override;
    void leave_vehicle() override;

    FarmVehicle* active() const { return _active; }  // also while nobody sits in it
    bool is_driving() const;
    // The one beside that place that petrol goes into: the nearest whose tank has room. None there: the active one.
    FarmVehicle* to_fill(const Vec3& place, float reach) const;
    // Gets out, in, or asks for the machine beside the player. False: there is nothing to get into.
    bool toggle_mount();
    // The next state from the server may bring a vehicle; the player then sits in that one.
    void allow_next_spawn(Id mount_after = {});
    // Out of the garage or of a parking building, before the player.
    bool spawn_at_player(Id vehicle, const std::optional<ParkingRef>& from = {});

    Id field_mode() const { return _field_mode; }  // "drive", or what the implement does
    void set_field_mode(Id mode);
    // A bed is sown as soon as the machine gets there, but looks so once the drill behind it has passed.
    bool drill_comes_to(const Vec3& place) const;
    void show_hitches();                   // what each machine pulls now; none of them is at work then
    Signal<> tow_wanted, mechanic_wanted;  // for a vehicle that has broken down
    void put_towed(const Transform& bay);  // with whoever sits in it
    bool tow_asked = false;                // and not yet put there
    bool mechanic_called = false;          // and not yet done
    void tell_levels_now();                // fuel and damage, to the server

    bool player_pose(PlayerPose& pose) const override;
    void ground_ready(const Transform& newcomers_place) override;
    void world_shown() override;

private:
    void enter() override;
    void ready() override;
    void leave_tree() override;
    void step(float delta_s) override;
    void frame(float delta_s) override;

    // --- boarding.cpp ---
    bool key(const InputEvent& event);
    std::optional<struct Offer> offer();
    FarmVehicle* nearest_parked() const;
    bool mount_active();
    void dismount();
    bool tell_whose_vehicle(const LocalPlayer& body);  // false: nobody got in

    std::optional<struct Offer> loading_offer() const;
    std::optional<struct Offer> put_away_offer();  // these stand in garage.cpp, with what they offer
    std::optional<struct Offer> get_out_offer();
    std::optional<struct Offer> lot_offer();
    std::optional<struct Offer> garage_offer();
    const Building* lot_of_driver(float reach) const;  // the nearest parking building of his own
    void put_away(const std::optional<ParkingRef>& lot, Text news);
    void tell_where_went(Id before);     // the one that was out until now
    bool tell_put_away();                // false: it was not asked for, or the server did not agree
    void update(bool may_move = false);  // else a vehicle that stands here already stays where it is
    void show_active(const VehicleSpawn& state, bool may_move);
    bool keeps_vehicle(const VehicleSpawn& told);
    PlayerPose pose_at_wheel() const;
    void show_parked(GameNet& net);
    void show_cargo();
    void remove_active();
    Transform place_of(const VehicleSpawn& state) const;

    void tell_levels(float delta_s);

    LocalPlayer* player() const;

    FarmVehicle* _active = nullptr;
    std::unordered_map<Id, FarmVehicle*> _parked;
    std::unordered_map<Id, float> _filled;  // shares of what they can carry
    Id _field_mode = id("drive");
    Id _awaited;  // is mounted as soon as it is the active one
    double _awaited_until = 0;
    Text _put_away;  // to be told when the server has agreed
    float _fuel_wait_s = 0, _hp_wait_s = 0, _beds_wait_s = 0;
    bool _asked_back = false;  // a vehicle that the server has put away during a lost line
    bool _was_away = false;    // this world, from the tree
};
