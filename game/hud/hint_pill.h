// HintPill: what the interact key would do right here, in one line above the tools, and beside it what another key does. It
// reads the same list of offers as the key itself. For fingers it is a button, too: a tap does what the hand does.
#pragma once

#include "engine/gui/containers.h"
#include "engine/gui/text_controls.h"

class HintPill : public Panel {
public:
    HintPill();
    void update(float delta_s);  // looks around a few times a second
    void look_now();
    void stand_at(Vec2 anchor, Vec2 offset);  // of the screen; from there it grows up to the thumbs' buttons, then upward
    // What it says, in words alone, with the key where there are keys; empty: nothing to do here.
    Text hint() const { return _by_key ? Text::pattern("[E] %s", {_hint}) : _hint; }

private:
    struct Line {
        Control* key;
        Label *letter, *text;
    };
    static Line add_line(Control& row);
    static void show(const Line& line, const Text& prompt, bool by_interact_key);
    float room() const;
    void fit();

    Line _first, _second;
    Text _hint;
    bool _by_key = false;  // the interact key does it, and there is one
    std::string _fitted;   // these words, into that room
    float _fitted_room = 0;
    Vec2 _anchor{0}, _offset{0};
    float _wait = 0;
};
