// What came of a deed, told with its numbers: said again soon after, they add up.
//
//   net.notices.tally({"ui.toast.sell_ok", {item_name(item)}, {qty, gold}});     "Egg ×2 · +28 gold", then "Egg ×4 · +56 gold"
#pragma once

#include "base/text.h"

struct Tally {
    std::string key;               // "": there is nothing to add up
    std::vector<TextArg> about;    // fills the first places of the text ...
    std::vector<int64_t> amounts;  // ... and these the others

    Text text() const {
        std::vector<TextArg> args = about;
        args.insert(args.end(), amounts.begin(), amounts.end());
        return {key, std::move(args)};
    }
    // False: that is about something else.
    bool add(const Tally& more) {
        if (key.empty() || key != more.key || about != more.about || amounts.size() != more.amounts.size()) return false;
        for (size_t i = 0; i < amounts.size(); ++i) amounts[i] += more.amounts[i];
        return true;
    }
};
