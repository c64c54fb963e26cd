// DeliveryShow: one order that has arrived: the truck comes along the street, honks at the gate, unloads and leaves;
// its boxes stay until all are open. PlotDeliveries makes one for each.
#pragma once

#include "engine/scene/node3d.h"
#include "records/player.h"

#include <vector>

class DeliveryBox;
class DeliveryTruck;
class PlotMailbox;

class DeliveryShow : public Node3D {
public:
    // Without the truck the boxes stand there at once.
    DeliveryShow(const Delivery& delivery, const PlotMailbox& mailbox, bool with_truck);

    void follow(const Delivery& delivery) { _claimed = std::max(_claimed, delivery.boxes_claimed); }
    void opened(int box_index);
    void refused();  // whatever was being opened
    // Opens it as the next of the delivery.
    bool open(DeliveryBox& box);

private:
    Task come();
    Task drive(float to_m);
    void drop_boxes();

    int64_t _delivery_id;
    int _count, _claimed;
    Vec3 _gate, _stop;
    DeliveryTruck* _truck = nullptr;
    std::vector<DeliveryBox*> _boxes;
};
