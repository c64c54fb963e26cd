// FuelHose: what a pump fills a tank with. It hangs from the pump to the side of the vehicle's body and passes by whoever
// stands in its way; the one that hung at that pump is gone meanwhile.
#pragma once

#include "engine/render/model_instance.h"

#include <array>

class FarmVehicle;
class InstanceStore;

class FuelHose : public Node3D {
public:
    struct Filler {
        Vec3 at{0}, before{0};  // it comes from there, past the wheels
    };
    explicit FuelHose(InstanceStore* resting);  // those of all pumps, of each its own

    void reach(const FarmVehicle& vehicle, const Vec3& pump, const Vec3& person);  // each frame
    void put_back();

private:
    InstanceStore* _resting;
    std::array<MeshInstance*, 16> _parts{};
    int _taken = -1;  // of those at rest
    Vec3 _from{0};
    Filler _to;
};
