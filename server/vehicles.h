// Players' vehicles: which stand in the world, where, and what is left in their tanks. A machine stays where it was left;
// a car goes back to the garage when its owner leaves the world for good or takes out another.
#pragma once

#include "server/requests.h"

constexpr float VEHICLE_REACH_M = 12;  // from the player to a vehicle that he gets into, out of the garage or at its tank

// The vehicle's own record, made with a full tank when it is first needed. Only for owned ones.
OwnVehicle& own_vehicle(Account& me, Id vehicle);
float tank_of(const Account& me, Id vehicle);                    // litres that it holds
OwnVehicle* standing_vehicle(Account& me, Id vehicle);           // nullptr: it does not stand in the world
OwnVehicle* vehicle_out(Account& me);                            // the one that he uses and that stands in the world; nullptr: none
std::vector<FarmParked> parked_machines(const Account& me);      // the others that stand there
VehicleSpawn spawn_of(const Account& me);                        // the same, as the answers tell it
Refused at_the_wheel(const Visitor& visitor, OwnVehicle*& out);  // of the vehicle that he gets then
int64_t cargo_room(const Account& me, const OwnVehicle& own);    // kg
// Takes over where a player drives. False: he owns no such vehicle or does not have it out, so nobody may see him in it.
bool drive_to(Town& town, Account& me, Id vehicle, const Vec3& place, float rot_y);
void stand_vehicle(Town& town, Account& me, Id vehicle, const Vec3& place, float rot_y);
// The car that is out, if any: into the garage, or with `at_home` into a parking building where it stands on its own plot.
void garage_car(Town& town, Account& me, bool at_home = false);
void end_repairs(Town& town);       // of mechanics who have been at it long enough
void garage_left_cars(Town& town);  // of those who have been away for long

void add_vehicles(Town& town, const Account& me, AnswerPatch& news);  // the player's own
void add_everybodys_vehicles(const Town& town, AnswerPatch& news);
void vehicles_changed(Town& town);  // everybody hears of it in a moment
void tell_vehicles(Town& town);
