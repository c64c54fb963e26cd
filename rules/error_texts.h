// The server's fixed sentences in the player's language. It refuses requests and names level-ups, milestones and
// rewards with whole sentences, mostly in Spanish; what the table does not know is shown as it came.
#pragma once

#include "base/text.h"

namespace ErrorI18n {

std::string localize(std::string_view msg);
Text text(std::string_view msg);  // the same for a control, which follows a change of language

}  // namespace ErrorI18n
