// Copies: what a farm has many of, drawn as rows instead of nodes: one group for each model and look. A group stays
// when its last copy goes, since most come back.
//
//   Copy bed = copies.put(copies.model("assets/models/farm/grid_ground_brown.glb"), place);
//   copies.take(bed);
#pragma once

#include "base/color.h"
#include "engine/models/model.h"
#include "engine/scene/node3d.h"

#include <string>
#include <unordered_map>

class InstanceStore;

class Copies : public Node3D {
public:
    class Group;
    struct Copy {
        Group* group = nullptr;
        int number = -1;
        explicit operator bool() const { return group != nullptr; }
    };

    explicit Copies(std::string name);
    ~Copies() override;

    // With the materials of the model.
    Group& model(const std::string& path, bool casts_shadow = true);
    // Anything else under a name of the caller's; made by `make` when it is not there yet.
    Group* find(uint64_t look) const;
    Group& add(uint64_t look, const ModelPtr& model, const Material* material = nullptr, bool casts_shadow = true);

    // Not drawn while they hide the player: for what is tall and full of leaves. Detail above 1 keeps fruit to be seen
    // from farther off.
    static void give_way(Group& group, float detail = 1);

    Copy put(Group& group, const Transform& place, const Color& tint = {});
    void move(const Copy& copy, const Transform& place);
    void take(Copy& copy);  // and forgets it
    int count() const { return _count; }

    static const Box3& bounds(const Group& group);

private:
    std::unordered_map<std::string, std::unique_ptr<Group>> _models;
    std::unordered_map<uint64_t, std::unique_ptr<Group>> _looks;
    int _count = 0;
};
using Copy = Copies::Copy;
