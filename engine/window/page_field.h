// A real text field of the page, unseen over the game's own: only for one of those does a phone open its keyboard, and
// only the right one if the field says what it is for. What is typed there comes back as letters and erased signs.
#pragma once

#include "base/function.h"
#include "base/math.h"
#include "engine/input/input_host.h"

#include <string>

namespace page_field {

// Within a finger's own event, or some phones keep their keyboard closed. In the page's units.
void open(KeyboardKind kind, const Rect& place);
void close();
bool is_open();
// First so many signs before the caret are gone, then this was written.
void listen(Callback<void(int erased, const std::string& text)> typed);

}  // namespace page_field
