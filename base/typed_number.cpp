/*
 * Turns typed text into a whole number, or into nothing when a character stands where it may not.
 */
#include "base/typed_number.h"

#include "base/text.h"

#include <limits>

std::optional<int64_t> typed_number(std::string_view text) {
    constexpr int64_t MOST = std::numeric_limits<int64_t>::max();
    text = trimmed(text);
    const bool below = text.starts_with('-');
    if (below) text.remove_prefix(1);
    const size_t first = text.find_first_not_of("0123456789");
    const char apart = first < text.size() ? text[first] : 0;  // the one sign between its thousands
    if (text.empty() || first == 0 || (apart && apart != '.' && apart != ',' && apart != ' ')) return {};
    int64_t number = 0;
    for (size_t i = 0; i < text.size(); ++i) {
        // Counted from the end, each fourth place must hold the sign: in "1.500" the point has 4
        // characters left, while in "1.5" it has 2 and is refused as a non-digit.
        if (apart && (text.size() - i) % 4 == 0) {
            if (text[i] != apart) return {};
            continue;
        }
        if (text[i] < '0' || text[i] > '9') return {};
        const int digit = text[i] - '0';
        // Compared before multiplying, so that nothing overflows; once at MOST, further digits
        // leave it there.
        number = number > (MOST - digit) / 10 ? MOST : number * 10 + digit;
    }
    return below ? -number : number;
}
