// Windows of later features are opened by name, with what is visited:
//
//   open_window(this, "StorageUI", {.slot = slot, .detail = "silo"});     // false: there is none, or it refused
//
// A GameWindow hears this by itself; one that wants to know what is visited overrides open_for.
#pragma once

#include "engine/scene/node3d.h"
#include "engine/scene/scene_tree.h"

#include <string>
#include <string_view>

struct Visit {
    ThingRef thing;      // a building, a vehicle, a person ...
    int slot = -1;       // the plot, if it is one's
    std::string detail;  // "food" of a shop, "silo" of a store: what the window's own header names
    Weak<Node> place;    // where one stands: a service point, a mailbox
};

class OpensForVisit {
public:
    virtual ~OpensForVisit() = default;
    virtual bool open_for(const Visit& visit) = 0;
};

inline OpensForVisit* find_window(const Node* from, std::string_view name) {
    Node* scene = from && from->tree() ? from->tree()->scene() : nullptr;
    return scene ? scene->child<OpensForVisit>(name) : nullptr;
}
inline bool open_window(const Node* from, std::string_view name, const Visit& visit = {}) {
    OpensForVisit* window = find_window(from, name);
    return window && window->open_for(visit);
}
