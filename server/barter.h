// Barter and gifts between two players who stand beside each other. Nobody parts with anything but what he saw when he
// agreed: a changed offer withdraws both confirmations, and none counts within a second of a change.
#pragma once

#include "server/town.h"

struct BarterSide {
    int64_t user_id = 0;
    std::vector<ItemLine> items;  // each item once
    int64_t gold = 0;
    bool confirmed = false;
    double changed_at = 0;
};

struct Barter {
    BarterSide sides[2];  // who invited, and who was invited
    bool accepted = false;
    double invited_at = 0;
};

struct Barters {
    std::vector<Barter> all;
    std::vector<std::pair<std::pair<int64_t, int64_t>, double>> declined;  // who may not ask whom again, and until when
};

void end_barter_of(Town& town, int64_t user_id, const char* reason);  // if there is one
void tend_barters(Town& town);                                        // invitations end; simulated players decline
