// FarmAnimals: the animals kept on one plot: they amble about their pens, call when somebody is near, and the picture
// of what they give floats over those that can be collected from. The plot's interior owns it and says who lives here;
// its space is the plot's.
#pragma once

#include "engine/scene/node3d.h"
#include "game/animals/herd.h"
#include "game/animals/legs.h"

#include <optional>
#include <string>
#include <unordered_map>

class Rig;
class SoundPlayer3D;
class Sprite3D;

class FarmAnimals : public Node3D {
public:
    struct Stay {
        Id animal;  // one that the catalog knows, its model loaded
        Vec3 at;    // where it begins
        float yaw = 0;
        Rect pen;  // on the plot's plane; empty: none
        int64_t last_collect_at = 0;
    };
    explicit FarmAnimals(int slot_id);

    // Under the same key the same animal stays where it stands.
    void put(uint64_t key, const Stay& stay);
    void keep_in(uint64_t key, const Rect& pen);  // from now on
    void take(uint64_t key);
    std::optional<Vec3> place_of(uint64_t key) const;  // in the world, as it is seen; none: nobody has this key
    int count() const { return static_cast<int>(_kept.size()); }

private:
    struct Kept {
        Id animal;
        int64_t last_collect_at;
        int member;      // of the herd
        Node3D* figure;  // on the ground; a Rig when the model has clips
        Rig* rig = nullptr;
        const Legged* legs = nullptr;  // near the player, where one sees them swing
        float swing = 0;
        Sprite3D* marker = nullptr;
        Weak<SoundPlayer3D> voice;
        float ground, height, until_call_s;
        float owed_s = 0;  // time that it has yet to live through
        bool strides = false;
    };
    void frame(float delta_s) override;
    void show(Kept& kept, bool moved);
    void give_legs(Kept& kept, bool on);
    void mark(Kept& kept, double now);
    void call(Kept& kept, const Node3D* player, float delta_s);

    Herd _herd;
    std::unordered_map<uint64_t, Kept> _kept;
    float _until_marks_s = 0;
    uint32_t _turn = 0;
};
