// The hour and weather that one sees: the sun's, which may hold an hour of its own for views and pictures; without a sun
// the town's. Whatever glows, sings or falls by the hour goes by this.
#pragma once

#include "engine/scene/node.h"

struct TownHour {
    int hour = 12;
    Id event;  // {}: ordinary days
    bool night() const;
};

// Who keeps the light: a node that also is this and has joined the group `world_sun`.
class KeepsHour {
public:
    virtual ~KeepsHour() = default;
    virtual TownHour shown_hour() const = 0;
};

TownHour town_hour(const Node* from);  // noon outside the tree
