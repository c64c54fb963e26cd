// What came of a deed, told with its numbers: said again soon after, they add up.
//
//   net.notices.tally({"ui.toast.sell_ok", {item_name(item)}, {qty, gold}});     "Egg ×2 · +28 gold", then "Egg ×4 · +56 gold"
//   net.notices.tally({.key = "ui.toast.box_items", .goods = gains});            "Barrel ×1", then "Barrel ×2, Lamp ×1"
#pragma once

#include "base/text.h"
#include "records/plot.h"

struct Tally {
    std::string key;                    // "": there is nothing to add up
    std::vector<TextArg> about = {};    // fills the first places of the text ...
    std::vector<int64_t> amounts = {};  // ... and these the next ...
    std::vector<ItemLine> goods = {};   // ... and these the last: each good once with its amount, whatever else joins them
    size_t most_named = SIZE_MAX;       // of the goods

    Text text() const;
    bool add(const Tally& more);  // false: that is about something else
};
