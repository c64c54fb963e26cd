// What the guide says about a step. Her words may come from a server, so all of them are safe to be put into rich text.
#pragma once

#include "base/text.h"
#include "records/quest.h"

// For her card: the title, and what she says with what to press below it.
struct GuideWords {
    std::string title, body, spoken;  // the body is rich text; aloud she says only what to do
    bool operator==(const GuideWords&) const = default;
};
// What the player is about, as far as her words follow it.
struct GuideMoment {
    bool drives = false;  // nobody builds in a vehicle
    bool home = true;     // on his own land, where alone he builds
    bool builds = false;
    bool near = true;     // his hands reach to where the pin stands
    bool plants = false;  // or there is room for a tree where he is
    bool laid = false;    // there are beds enough
    bool grown = false;   // what the step has waited for
    bool armed = false;   // the axe is in his hand: its key would put it away
};
GuideWords guide_words(const Quest& quest, bool met, const GuideMoment& moment = {});

// One short line for the window that the step needs. `ready`: what is to be pressed there is chosen already.
Text window_words(const Quest& quest, bool ready);
