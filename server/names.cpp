/*
 * Both functions walk the lower-cased name one code point at a time and ask plain_letter() about
 * it. One stops at the first letter without a plain form, the other puts the plain form in its
 * place, so "josé" and "jose" give the same text.
 */
#include "server/names.h"

#include "base/text.h"

namespace {

constexpr std::string_view PLAIN = "abcdefghijklmnopqrstuvwxyz0123456789_-.";
// Each letter with the one that it counts as.
constexpr std::pair<std::string_view, char> ACCENTED[] = {{"áàâã", 'a'}, {"éê", 'e'}, {"í", 'i'}, {"óôõ", 'o'},
                                                          {"úü", 'u'},   {"ñ", 'n'},  {"ç", 'c'}};

// '\0' for a letter that is none of ours.
char plain_letter(std::string_view letter) {
    if (letter.size() == 1) return PLAIN.find(letter) != PLAIN.npos ? letter[0] : '\0';
    // An accented letter is more than one byte in UTF-8, so it is looked up as a piece of text.
    for (const auto& [letters, plain] : ACCENTED)
        if (letters.find(letter) != letters.npos) return plain;
    return '\0';
}

}  // namespace

bool has_odd_letter(std::string_view name) {
    const std::string small = lower_case(name);
    for (size_t at = 0; at < small.size();) {
        const size_t from = at;
        next_code_point(small, at);
        if (!plain_letter(std::string_view(small).substr(from, at - from))) return true;
    }
    return false;
}

std::string plain_name(std::string_view name) {
    const std::string small = lower_case(name);
    std::string plain;
    for (size_t at = 0; at < small.size();) {
        const size_t from = at;
        next_code_point(small, at);
        const std::string_view letter = std::string_view(small).substr(from, at - from);
        // A letter without a plain form stays as it is.
        if (const char sign = plain_letter(letter)) plain += sign;
        else plain += letter;
    }
    return plain;
}
