// HintPill: what the interact key would do right here, in one line above the tools. It reads the same list of offers
// as the key itself.
#pragma once

#include "engine/gui/containers.h"
#include "engine/gui/text_controls.h"

class HintPill : public Panel {
public:
    HintPill();
    void update(float delta_s);  // looks around a few times a second
    void look_now();
    const Text& hint() const { return _hint; }  // empty: nothing to do here

private:
    Control* _key;
    Label *_letter, *_text;
    Text _hint;
    float _wait = 0;
};
