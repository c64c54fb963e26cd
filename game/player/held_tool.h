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

private:
    void take();  // what is wanted, into the empty hand
    void put_away();

    Weak<Rig> _rig;
    Weak<Node3D> _held;
    Weak<Tween> _move;
    Id _wanted, _shown;
    bool _leaving = false;  // the old one shrinks away
};
