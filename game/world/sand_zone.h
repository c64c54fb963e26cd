// SandZone: a box in which sand hangs in the air, and how it looks there. Places of kind "sand_zone" make them.
#pragma once

#include "base/color.h"
#include "engine/physics/static_body.h"
#include "engine/resources/places.h"

struct SandLook {
    float intensity = 1;
    Color fog{0.78f, 0.52f, 0.34f}, dust{0.85f, 0.58f, 0.38f, 0.38f};
};

class SandZone : public Zone {
public:
    explicit SandZone(const Vec3& size, const SandLook& look = {}) : Zone(size, "SandZone"), look(look) { join(id("sand_dust_zone")); }
    const SandLook look;

    // The thickest sand at a point; nullptr in clear air.
    static const SandZone* at(SceneTree& tree, const Vec3& point);
};

void add_sand_zones(PlaceMakers& makers);
