// The people in the world, for features that come before those that show them: whom does a dog follow?
//
//   if (Node3D* person = find_person(*tree(), user_id)) ...      // nullptr: not here
#pragma once

#include "engine/scene/node3d.h"
#include "engine/scene/scene_tree.h"

// A figure that may ride; then it is where its seat is. A node that also is this.
class Person3D {
public:
    virtual ~Person3D() = default;
    virtual bool rides() const = 0;
};

// Who shows people: a node that also is this and has joined the group `shows_people`.
class ShowsPeople {
public:
    virtual ~ShowsPeople() = default;
    virtual Node3D* person(int64_t user_id) const = 0;  // nullptr: not among those
};

inline Node3D* find_person(SceneTree& tree, int64_t user_id) {
    for (Node* node : tree.group(id("shows_people")))
        if (const auto* shows = dynamic_cast<const ShowsPeople*>(node))
            if (Node3D* person = shows->person(user_id)) return person;
    return nullptr;
}
