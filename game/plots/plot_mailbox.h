// PlotMailbox: the letterbox beside a gate. While an unread newspaper lies in it, its flag is up and its lid open; the
// owner who stands there opens the newspaper. Deliveries stop here, too.
#pragma once

#include "engine/scene/node3d.h"
#include "game/common/interactable.h"

class Label3D;
class ModelInstance;

class PlotMailbox : public Node3D, public Interactable {
public:
    static constexpr float REACH_M = 3.2f;

    explicit PlotMailbox(int slot_id);
    static PlotMailbox* of_slot(SceneTree& tree, int slot_id);  // nullptr: that gate does not stand yet
    // The player's own, where the interact key would rather open it than a door or a box; nullptr when it would not.
    static PlotMailbox* preferred(SceneTree& tree);

    int slot_id() const { return _slot_id; }

    bool try_interact() override;
    float interact_distance() const override;  // below 0 for everybody but its owner
    Vec3 interact_position() const override { return world_position(); }
    Text interact_prompt() const override;

private:
    void enter() override;
    void set_lid_open(bool open);  // while somebody reads
    void refresh();
    void refresh_prompt();

    int _slot_id;
    ModelInstance* _model;
    Label3D* _prompt;
    bool _has_mail = false, _reading = false;
};
