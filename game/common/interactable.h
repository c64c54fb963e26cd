// Something in the world that the interact key uses when it is the nearest in reach: a node that also is this.
// It joins the group of its sort ("shop", "mailbox" ...), by which the player's side finds it.
#pragma once

#include "base/math.h"

class Interactable {
public:
    virtual ~Interactable() = default;
    virtual bool try_interact() = 0;  // false: it had nothing to do
    virtual float interact_distance() const { return 6.0f; }
    virtual Vec3 interact_position() const = 0;
};
