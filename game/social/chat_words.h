// What a line typed into the chat means, and how words from outside are made fit to show.
#pragma once

#include <string>
#include <string_view>

// clang-format off
enum class Typed : uint8_t {
    nothing,
    plain,          // to whom the chosen channel reaches
    town,
    whisper,
    admin,          // a command for the server, without its slash
    town_usage,     // the command stands there without its words
    whisper_usage,
};
// clang-format on

struct ChatLine {
    Typed kind = Typed::nothing;
    std::string words;
    std::string to;  // of a whisper: the name as typed
};
ChatLine read_chat_line(std::string_view typed);

// On one line and in one direction: line breaks, control signs and signs that turn the writing become blanks, so that
// nobody's words look like somebody else's.
std::string one_line(std::string_view words);
