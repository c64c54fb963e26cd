// What a request must fulfil before anything is looked at more closely. Each check is one line of its handler:
//
//   if (Refused no = in_town(visitor)) return no;
//   if (Refused no = can_pay(me, price)) return no;
//
// Where somebody is, is what he last said himself. A plot of one's own needs no line at all: see Requests::on.
#pragma once

#include "server/requests.h"

#include <optional>

Refused in_town(const Visitor& visitor);
// No further than that from a cell or a building of a plot, measured on the ground; else he gets the sentence.
Refused is_near(const Visitor& visitor, const Plot& plot, Cell cell, float metres, const char* too_far);
Refused is_near(const Visitor& visitor, const Plot& plot, const Building& building, float metres, const char* too_far);

Refused can_pay(const Account& me, int64_t gold);
Refused holds(const Account& me, Id item, int64_t qty = 1);
Refused can_carry(const Account& me, int64_t weight);

// The building that a request means: by its own number, or by its cell where it has none. Of equal pieces on each other
// the one at that height, else the uppermost. nullptr: not there.
Building* building_at(Plot& plot, std::optional<int64_t> place_uid, Cell cell, std::optional<Id> building_id = {},
                      std::optional<int32_t> rotation = {}, std::optional<float> y = {});
