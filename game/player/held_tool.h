// HeldTool: the tool in a figure's hand. It grows into the hand and shrinks away before another one comes.
#pragma once

#include "engine/animation/rig.h"

struct ToolGrip;
class ModelInstance;

ModelInstance* put_in_hand(Node3D& hand, const ToolGrip& grip);  // the tool as it lies there

class HeldTool : public Node {
public:
    HeldTool() : Node("Tool") {}
    void bind(Rig* rig);  // of a new body, whose hands are empty
    void show(Id tool);   // {}: nothing
    Id wanted() const { return _wanted; }
    void give_way_with(const Node3D& whole, const Box3& box);  // as its figure does

private:
    void take();  // what is wanted, into the empty hand
    void put_away();
    void fade_with_figure();

    Weak<Rig> _rig;
    Weak<ModelInstance> _held;
    Weak<Tween> _move;
    const Node3D* _whole = nullptr;
    Box3 _whole_box;
    Id _wanted, _shown;
    bool _leaving = false;  // the old one shrinks away
};
