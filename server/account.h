// What the server keeps of one player, and of the town as a whole. Passwords and sessions are kept apart from it.
#pragma once

#include "records/past_event.h"
#include "records/player.h"
#include "records/quest.h"

#include <string>
#include <vector>

// Goods from the town's market, which it does not buy back for a while.
struct Bought {
    Id item;
    int64_t qty = 0, until = 0;
};
TB_RECORD(Bought);

// Goods that spoil, and how long they have lain in the warm.
struct FreshGoods {
    Id item;
    int64_t qty = 0;
    double age_s = 0;
};
TB_RECORD(FreshGoods);

// What an owned vehicle has of its own. Those that are not standing in the world are in the garage.
struct OwnVehicle {
    Id vehicle_id;
    float fuel_liters = 0;
    int32_t body_hp = 100;
    bool standing = false;
    int32_t spawn_slot = 0;  // the dealership's bay; 0: elsewhere
    int32_t left_bay = 0;    // the last one, and where that is
    float bay_x = 0, bay_z = 0;
    float x = 0, y = 0, z = 0, rot_y = 0;
    bool in_lot = false;  // of the owner's plot: the parking building by its number, or by its cell where it has none
    int64_t lot_uid = 0;
    int32_t lot_x = -1, lot_y = -1;
    std::vector<ItemLine> cargo;
    std::vector<FreshGoods> fresh;  // of the cargo

    Vec3 position() const { return {x, y, z}; }
};
TB_RECORD(OwnVehicle);

struct Account {
    int64_t user_id = 0;
    std::string username, email;
    std::string community;  // the name there of whoever signs in that way, without a password
    bool is_admin = false;
    bool admin_at_home = false;  // is one only while nobody but this computer reaches the server
    double banned_until = 0;     // the town's time
    bool simulated = false;      // plays by itself; nobody can sign in as it
    int64_t gold = 0, xp = 0;
    int32_t level = 1;
    std::vector<ItemLine> inventory;
    float hunger = 100, stamina = 100;
    Gender gender = Gender::male;
    Appearance appearance;
    EquippedGear gear;
    std::vector<Id> wardrobe;
    std::vector<Id> vehicles;  // owned
    std::vector<Bought> bought;
    std::vector<FreshGoods> fresh, fresh_stored;  // in the bag, and in the warehouse
    double fresh_at = 0;                          // when their ages were last counted
    std::vector<ItemLine> spoiled;                // while the player was away
    std::vector<Delivery> deliveries;             // on their way or waiting at the gate
    int64_t spins = 10, spin_back_at = 0;         // of the prize wheel, and when the next one comes back
    std::vector<OwnVehicle> garage;               // of those that were ever out
    std::vector<VehicleUpgrade> vehicle_upgrades;
    std::vector<Hitch> hitches;
    Id garaged;          // a car that went back to the garage while he was away, which he has not been told yet
    Id vehicle_out;      // the one that the player uses; machines stand about beside it
    double left_at = 0;  // when the line was lost, or the lobby entered; 0: in the world, or long forgotten
    Id pet_id;           // the own dog; none: has none
    PetMode pet_mode = PetMode::plot;
    int64_t pet_co_owner_id = 0, pet_follow_uid = 0;
    bool character_ready = true;
    double land_since = 0;      // when the player got a plot, and its revision then: as long as that stays,
    int64_t land_revision = 0;  // nothing was ever done there
    bool placed = false;        // where the player stood last is known
    float x = 0, y = 0, z = 0, rot_y = 0;
    std::vector<int64_t> friends, friend_requests;  // users
    int32_t stars = 0;
    std::string newspaper_last_read;
    bool tutorial_hud_done = false;
    Id guide_step;  // what the guide asks of a newcomer now, and how far he is; none: he needs no guide
    int32_t guide_progress = 0;
    Dictionary<int64_t> guide_purse;  // gold that she may still add to a step, and when she last did
    double guide_paid_at = 0;
    int32_t ach_ceremony_v = 0;
    double play_seconds = 0;
    Dictionary<int64_t> deeds;   // how often the player did what badges count
    Dictionary<int64_t> badges;  // earned ones, and when
    Id title_badge;              // the one whose title is worn
    int64_t tasks_day = 0;       // to which the day's tasks belong
    std::vector<Quest> tasks;
};
TB_RECORD(Account);

struct Session {
    int64_t user_id = 0;
    double used_at = 0;
};
TB_RECORD(Session);

struct TownRecord {
    int64_t world_seed = 0;
    int64_t last_user_id = 0, last_place_uid = 0, last_delivery_id = 0;
    double time = 0;     // the town's clock when this was stored
    double ahead_s = 0;  // of the computer's clock, by which the town's moves on while the server stands still
    Id world_event;
    double event_ends_at = 0, next_event_at = 0;
    std::vector<PastEvent> past_events;
    std::vector<ItemLine> market;
};
TB_RECORD(TownRecord);

// What players write to whoever runs the town.
struct Letter {
    int64_t user_id = 0;
    int32_t stars = 0;
    std::string text;
};
TB_RECORD(Letter);
