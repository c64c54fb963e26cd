// What rules may know of a player. The session fills it from its profile, the server from its own records.
#pragma once

#include <cstdint>
#include <span>

#include "records/plot.h"

struct PlayerView {
    int64_t user_id = 0;  // 0: not signed in
    bool is_admin = false;
    std::span<const ItemLine> inventory;

    bool has_item(Id item_id) const {
        for (const ItemLine& line : inventory) {
            if (line.item_id == item_id && line.qty > 0) return true;
        }
        return false;
    }
    bool owns(const Property& plot) const { return user_id > 0 && plot.owner_id == user_id; }
};
