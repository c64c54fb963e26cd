// PlotSite: one plot of the town: its grass, its ground to walk on, its fence, and what stands on it. FarmPlots makes all hundred
// and tells each when the player is near.
//
// Its origin is the plot's centre on the ground. Whoever hits its ground finds the slot in the body's ThingRef.
#pragma once

#include "engine/scene/node3d.h"
#include "rules/map.h"
#include "session/held_plot.h"

#include <optional>

class ModelInstance;
class PlotFence;
class PlotInterior;
class PlotLockedOverlay;
class PlotGridOverlay;

class PlotSite : public Node3D {
public:
    explicit PlotSite(int slot_id);
    ~PlotSite() override;

    int slot_id() const { return _slot_id; }
    SlotState state() const { return _state; }
    // Why nothing can be built here. Once the land is known, it alone says so, whatever state the server tells.
    MC::SlotBlock block_reason() const { return _block_reason.value_or(MC::SlotBlock::none); }
    void set_state(SlotState state);
    void set_block_reason(MC::SlotBlock reason);

    // What stands here; nullptr before anything was wanted, and while nobody is near.
    PlotInterior* interior() const { return _away ? nullptr : _interior; }
    void want(const PlotPtr& plot);
    void clear();  // until it is wanted again
    // Away, the interior is out of the tree, with its bodies and pictures: it costs nothing and loses nothing.
    void set_near(bool near);
    bool near() const { return _near; }

    void set_fence_style(Id style) { _fence_style = style; }
    void set_in_sight(bool in_sight);  // the fence is seen from further away than the rest
    // Builds the fence when it is in sight, there is none of that style and its files have loaded.
    bool build_fence();  // false: there was nothing to do

    PlotGridOverlay& grid();  // of build mode, hidden until it is shown
    PlotLockedOverlay& locked();

private:
    void refresh_look();

    int _slot_id;
    SlotState _state = SlotState::vacant;
    std::optional<MC::SlotBlock> _block_reason;  // none: the land is not known yet
    bool _near = false, _in_sight = false;
    ModelInstance* _grass;
    PlotInterior* _interior = nullptr;
    std::unique_ptr<Node> _away;  // the interior, while nobody is near
    Id _fence_style;
    PlotFence* _fence = nullptr;
    PlotGridOverlay* _grid = nullptr;
    PlotLockedOverlay* _locked = nullptr;
};
