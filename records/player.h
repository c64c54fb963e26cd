// What the server keeps of players beside their plots: vehicles, pets, deliveries, friends, and how others appear.
#pragma once

#include "records/looks.h"
#include "records/plot.h"

#include <optional>
#include <string>
#include <vector>

// The player's vehicle out in the world.
struct VehicleSpawn {
    bool spawned = false;
    Id vehicle_id;
    int32_t spawn_slot = 0;  // the dealership's bay, counted from 1; 0: elsewhere
    float x = 0, y = 0, z = 0, rot_y = 0;
    std::optional<float> fuel_liters;
    std::optional<int32_t> body_hp;
};

// What a farm machine pulls. Without an implement nothing is hitched.
struct Hitch {
    Id vehicle_id, implement_id;
    Id seed_type;  // in a planter
    Id field_mode;
};

struct VehicleUpgrade {
    Id vehicle_id;
    int32_t engine_pct = 0, cargo_pct = 0, tank_pct = 0;
    Id paint_id;
    std::optional<Id> factory_paint = {};  // which of the factory's colours the workshop painted over; absent: the usual one
};

struct FarmParked {  // left standing in the open world
    Id vehicle_id;
    float x = 0, y = 0, z = 0, rot_y = 0, fuel_liters = 0;
    int32_t body_hp = 0;
};
struct PlotParked {  // stored in a parking building
    Id vehicle_id;
    int32_t slot_id = -1, cell_x = -1, cell_y = -1;
    int64_t place_uid = 0;
};
struct DealerParked {
    int64_t user_id = 0;
    Id vehicle_id;
    int32_t spawn_slot = 0;
};
struct WorldVehicle {  // of any player
    int64_t user_id = 0;
    Id vehicle_id;
    float x = 0, y = 0, z = 0, rot_y = 0;
    Id paint_id, implement_id;
};

enum class PetMode : uint8_t { plot, follow };
TB_CHOICES(PetMode, "plot", "follow")

struct WorldPet {
    int64_t user_id = 0, co_owner_id = 0;  // its owners
    Id pet_id;
    PetMode pet_mode = PetMode::plot;
    int64_t follow_uid = 0;  // the user it follows
    int32_t slot_id = -1;
    std::optional<float> x, y, z;
};

// An online order on its way to a plot. Known stages: pending, ready, done.
struct Delivery {
    int64_t delivery_id = 0;
    int32_t slot_id = -1;
    Id status;
    Id delivery_status;  // the same under its other name; it wins where both come
    int64_t deliver_at = 0;
    std::vector<ItemLine> order_items;
    int32_t box_count = 3, boxes_claimed = 0;
    int64_t ship_gold = 0, gold_spent = 0;

    bool ready() const { return status == id("ready"); }
    bool all_claimed() const { return box_count > 0 && boxes_claimed >= box_count; }
};

struct Friend {
    std::string username;
    int64_t user_id = 0;
    bool online = false;
};
struct FriendRequest {
    std::string from_name;
    int64_t from_user_id = 0;
};

// Another player as the server last described them.
struct RemotePlayer {
    int64_t user_id = 0;
    std::string username;
    float x = 0, y = 0, z = 0, rot_y = 0;  // of the vehicle when driving
    Gender character_gender = Gender::male;
    bool in_vehicle = false, sprinting = false, jumping = false, falling = false, talking = false, swimming = false;
    float dive_pitch = 0, strafe_lean = 0;
    std::string action_clip;  // the last gesture, and how many there were
    int64_t action_seq = 0;
    std::string creator_sing;  // "play", "pause" or ""
    Id vehicle_id;
    float vehicle_steer = 0;
    bool field_work = false;
    Id hitch_id;
    EquippedGear equipped_gear;
    Appearance appearance;
    std::string platform;  // "web" or "desktop"

    Vec3 position() const { return {x, y, z}; }
};

#define TB_EACH_PLAYER_RECORD(X) \
    X(VehicleSpawn)              \
    X(Hitch)                     \
    X(VehicleUpgrade)            \
    X(FarmParked) X(PlotParked) X(DealerParked) X(WorldVehicle) X(WorldPet) X(Delivery) X(Friend) X(FriendRequest) X(RemotePlayer)
#define TB_DECLARE(T) TB_RECORD(T);
TB_EACH_PLAYER_RECORD(TB_DECLARE)
#undef TB_DECLARE
