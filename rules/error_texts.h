// The server's fixed sentences in the player's language. It refuses requests and names level-ups, milestones and
// rewards with whole sentences, mostly in Spanish; what the table does not know is shown as it came.
#pragma once

#include "base/id.h"
#include "base/text.h"

#include <span>

namespace ErrorI18n {

struct Sentence {
    IdName text;      // exactly as it is sent, with any blank at its end
    const char* key;  // of its translation
};
std::span<const Sentence> sentences();
std::span<const Sentence> sentences_with_names();  // or numbers: "%s" stands for each

std::string localize(std::string_view msg);
Text text(std::string_view msg);  // the same for a control, which follows a change of language

}  // namespace ErrorI18n
