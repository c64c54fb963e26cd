// DeliveryTruck: drives along the street before a gate. Vehicles and people that are in its way it goes round; where they
// leave it no room it stops before them, and after a while gives up. It pushes nobody.
#pragma once

#include "engine/render/model_instance.h"
#include "game/vehicles/comers.h"

#include <vector>

class DeliveryTruck : public ModelInstance {
public:
    // `stop` lies in the middle of the street; the truck begins so many metres before it, toward +x, and looks along -x.
    DeliveryTruck(const Vec3& stop, float begins_m);

    void drive(float to_m);  // along x from the stop; what lies behind it, it reaches backwards
    bool drives() const { return _drives; }
    bool arrived() const { return _share >= 1; }

private:
    struct Obstacle {
        float low_x, high_x, low_z, high_z;  // from the stop
    };

    void enter() override;
    void frame(float delta_s) override;
    void look_around();
    float way() const { return _to < _from ? -1.0f : 1.0f; }
    float room_ahead(float side, float margin) const;  // until the truck would touch something there; 0 or less: it does
    float best_lane() const;
    void steer(float metres);
    void place();

    Vec3 _stop;
    float _along, _side = 0, _bend = 0;  // where it is, from the stop; how far it moves aside in each metre
    float _from = 0, _to = 0, _share = 0, _pace = 1, _waited_s = 0;
    bool _drives = false;
    std::vector<Obstacle> _obstacles;
    std::vector<Comer> _comers;
};
