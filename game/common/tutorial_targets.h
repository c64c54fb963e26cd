// A window or panel whose controls the tutorial can point at, by the names of its steps: a node that also is this.
#pragma once

#include "base/id.h"

class Control;

class TutorialTargets {
public:
    virtual ~TutorialTargets() = default;
    virtual void prepare_tutorial_target(Id target, int count) {}    // picks the tab, scrolls to it; so many are needed
    virtual Control* tutorial_target(Id target) { return nullptr; }  // what to press now; nullptr: nothing
};
