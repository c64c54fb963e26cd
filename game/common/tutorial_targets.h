// A window or panel whose controls the tutorial can point at, by the names of its steps: a node that also is this.
#pragma once

#include "base/id.h"

class Control;

class TutorialTargets {
public:
    virtual ~TutorialTargets() = default;
    // Picks the tab, scrolls to it; so many are needed. False: it is not to be had here.
    virtual bool prepare_tutorial_target(Id target, int count) { return false; }
    virtual Control* tutorial_target(Id target) { return nullptr; }  // what to press now; nullptr: nothing
};
