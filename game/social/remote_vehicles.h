// RemoteVehicles: everybody else's vehicles in the world, parked and driven. Who drives is seen in an open seat, and the
// vehicle glides evenly between the places that were told.
#pragma once

#include "engine/scene/node3d.h"
#include "game/social/glide.h"
#include "records/player.h"

#include <map>

class FarmVehicle;
class GameNet;
class PlayerVisual;

class RemoteVehicles : public Node3D {
public:
    explicit RemoteVehicles(std::string name = "RemoteVehicles");

    bool town_only = false;  // only those in the town, for the lobby's view

    FarmVehicle* vehicle(int64_t user_id, Id vehicle_id) const;  // nullptr: not here
    int vehicle_count() const { return static_cast<int>(_shown.size()); }

private:
    struct Shown {
        FarmVehicle* node = nullptr;  // a child
        bool listed = false, driven = false;
        Glide glide;
        float yaw = 0, turn_pace = 0;  // to which it turns, and how fast
        float steer = 0, speed = 0, away = 0;
        bool field_work = false;
        Weak<PlayerVisual> driver;
        EquippedGear gear;
        Appearance look;
    };
    using Key = std::pair<int64_t, uint32_t>;  // the owner and the vehicle's id

    void ready() override;
    void frame(float delta_s) override;
    void read_list(GameNet& net);
    void follow(GameNet& net, int64_t user_id);
    Shown* show(int64_t user_id, Id vehicle_id, const Vec3& place, float yaw);
    void drive(Shown& shown, const RemotePlayer& player);
    void leave(Shown& shown);
    void dress(Shown& shown, const RemotePlayer& player);
    void drop_unwanted();
    void glide(Shown& shown, float delta_s);
    bool in_sight(const Vec3& place) const;

    std::map<Key, Shown> _shown;
    std::vector<int64_t> _changed;  // players who told something
    bool _list_changed = false;
    int _made = 0;  // in this frame
};
