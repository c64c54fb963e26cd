/*
 * Judges an email by its shape alone, from sign positions, length and a walk over its code points.
 */
#include "rules/accounts.h"

#include "base/text.h"

static bool has_odd_sign(std::string_view email) {
    for (size_t at = 0; at < email.size();) {
        const uint32_t sign = next_code_point(email, at);
        // 0x2000 to 0x206F covers typographic blanks, zero-width signs and direction marks; 0xFFFD
        // is Unicode's replacement character.
        if (sign <= ' ' || sign == 0x7F || sign == 0xFFFD || sign == '[' || sign == ']' || (sign >= 0x2000 && sign < 0x2070)) return true;
    }
    return false;
}

bool AccountRules::looks_like_email(std::string_view email) {
    const size_t at = email.find('@'), dot = email.rfind('.');
    return at != std::string_view::npos && at > 0 && dot != std::string_view::npos && dot > at + 1 && dot + 1 < email.size() &&
        email.size() <= LONGEST_EMAIL && !has_odd_sign(email);
}
