// Something in the world that the interact key uses when it is the nearest in reach: a node that also is this and has
// joined the group `interactable`. A point in town has all of this from game/town/service_point.h.
#pragma once

#include "base/math.h"
#include "base/text.h"

enum class UsedBy : uint8_t { feet, wheels, both };

class Interactable {
public:
    virtual ~Interactable() = default;
    virtual bool try_interact() = 0;  // false: it had nothing to do
    virtual float interact_distance() const { return 6.0f; }
    virtual Vec3 interact_position() const = 0;
    virtual UsedBy used_by() const { return UsedBy::feet; }
    virtual Text interact_prompt() const { return "ui.offer.use"; }  // what the key would do
};
