// Vehicles in the parking buildings of their owner's plot: two in each.
#pragma once

#include "server/requests.h"

bool is_lot_used(const Account& owner, const Building& lot);
// Into that building, if there is one in reach with a free place.
Refused park_in_lot(Plot& plot, const Account& me, OwnVehicle& vehicle, const DespawnVehicle& where);
// A car that stands on its owner's plot goes into a free place there. False: there is none.
bool park_at_home(Town& town, const Account& me, OwnVehicle& car);
