// Texts and files as a torn line, a full disk or a hostile stranger leaves them. What reads from outside is fed with
// these and must neither crash nor hang. TILLBROOK_FUZZ_ROUNDS=10000000 build/tests/test_session makes a long run of it.
#pragma once

#include "base/random.h"

#include <cstdlib>
#include <string>
#include <string_view>

// Without the variable the usual number holds. A text that is no number becomes 0, and then no
// round is run.
inline int fuzz_rounds(int usual) {
    const char* wanted = std::getenv("TILLBROOK_FUZZ_ROUNDS");
    return wanted ? std::atoi(wanted) : usual;
}

// Works on its own copy and deals up to four wounds, sometimes none. All chance comes from the
// given draws, so a build that starts from the same state and text gets the same damage again.
inline std::string damaged(std::string text, Random& draws) {
    static constexpr std::string_view ODD_VALUES[] = {"-1",
                                                      "0",
                                                      "1e308",
                                                      "-9223372036854775808",
                                                      "99999999999999999999",
                                                      "null",
                                                      "[]",
                                                      "{}",
                                                      "true",
                                                      "\"\"",
                                                      "\"\\u0000\"",
                                                      "0.5",
                                                      "[[[[[[]]]]]]",
                                                      "\xFF\xFE",
                                                      "{\"slot_id\":-5}"};
    // Needs a text that is not empty, or the upper end would be -1. The loop therefore looks again
    // before each wound.
    const auto place = [&] { return static_cast<size_t>(draws.between(0, static_cast<int32_t>(text.size()) - 1)); };
    for (int wounds = draws.between(0, 4); wounds > 0 && !text.empty(); --wounds) {
        switch (draws.between(0, 5)) {
        case 0: text[place()] = static_cast<char>(draws.next()); break;
        // Place 0 leaves nothing, which also ends the loop.
        case 1: text.resize(place()); break;
        // One to nine bytes; at the end of the text fewer, since erase stops there.
        case 2: text.erase(place(), 1 + draws.between(0, 8)); break;
        case 3: text.insert(place(), text.substr(place(), 16)); break;
        case 4: text.insert(place(), 1, "{}[],:\"0"[draws.between(0, 7)]); break;
        default:  // another value for a member
            // Without a colon behind the place the wound is spent and changes nothing.
            if (const size_t colon = text.find(':', place()); colon != std::string::npos) {
                // In {"a":12,"b":3} the first colon is at 4 and the comma at 7, so the two bytes
                // from 5 on are replaced. A nested value is cut at its first comma or brace, and
                // its rest stays behind.
                const size_t end = text.find_first_of(",}", colon);
                text.replace(colon + 1, (end == std::string::npos ? text.size() : end) - colon - 1,
                             ODD_VALUES[draws.between(0, static_cast<int32_t>(std::size(ODD_VALUES)) - 1)]);
            }
        }
    }
    return text;
}
