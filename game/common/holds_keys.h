// A way of playing in which the interact key, clicks into the world and the keys that open windows mean something else
// or nothing, while one walks on: building, say. A node that also is this, in the group `holds_keys` while it may hold.
#pragma once

class HoldsKeys {
public:
    virtual ~HoldsKeys() = default;
    virtual bool holds_keys() const = 0;
};
