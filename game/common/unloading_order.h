// UnloadingOrder: an order has arrived, but the truck still brings its boxes. Found by its group, "unloading_order".
#pragma once

#include "engine/scene/node3d.h"
#include "engine/scene/scene_tree.h"

class UnloadingOrder : public Node3D {
public:
    explicit UnloadingOrder(int64_t delivery_id) : Node3D("UnloadingOrder"), _delivery_id(delivery_id) { join(id("unloading_order")); }
    static bool is(SceneTree& tree, int64_t delivery_id) {
        for (Node* node : tree.group(id("unloading_order")))
            if (const auto* order = dynamic_cast<UnloadingOrder*>(node); order && order->_delivery_id == delivery_id) return true;
        return false;
    }

private:
    int64_t _delivery_id;
};
