// HintPill: what the interact key would do right here, in one line above the tools, and beside it what another key does. It
// reads the same list of offers as the key itself.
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
    struct Line {
        Control* key;
        Label *letter, *text;
    };
    static Line add_line(Control& row);
    static void show(const Line& line, const Text& prompt, bool by_interact_key);

    Line _first, _second;
    Text _hint;
    float _wait = 0;
};
