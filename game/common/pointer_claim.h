// A tool of the player that decides about the pointer while no window is open. Photo mode holds it, building shows it:
// a node that also is this and has joined the group `pointer_claim`.
#pragma once

#include <cstdint>

class PointerClaim {
public:
    enum class Wish : uint8_t { none, shown, held };  // held wins over shown
    virtual ~PointerClaim() = default;
    virtual Wish pointer_wish() const = 0;
};
