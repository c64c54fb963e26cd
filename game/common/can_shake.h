// A camera that landings and blows shake: the current camera that also is this.
#pragma once

class CanShake {
public:
    virtual ~CanShake() = default;
    virtual void add_trauma(float amount) = 0;  // 0..1, added to what is left of earlier ones
};
