// What the guide says about a step. Her words may come from a server, so all of them are safe to be put into rich text.
#pragma once

#include "base/text.h"
#include "records/quest.h"

// For her card: the title, and what she says with what to press below it.
struct GuideWords {
    std::string title, body, spoken;  // the body is rich text; aloud she says only what to do
    bool operator==(const GuideWords&) const = default;
};
// Seated: in a vehicle, where there is no hammer to tap. Grown: what the step has waited for.
GuideWords guide_words(const Quest& quest, bool met, bool seated = false, bool grown = false);

// One short line for the window that the step needs. `ready`: what is to be pressed there is chosen already.
Text window_words(const Quest& quest, bool ready);
