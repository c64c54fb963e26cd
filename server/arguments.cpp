/*
 * Turns one command-line option at a time into fields of ServerOptions, with an empty string for
 * success and a message otherwise. The caller loops while `at` is below count, since the name is
 * read without a check.
 */
#include "server/arguments.h"

#include "base/text.h"
#include "server/beginnings.h"

// Leaves `to` alone on failure. The bounds are tested before the cast, so no number too large for
// int64_t is cast; 2.5 fails because it comes back as 2.
bool read_whole(const char* text, int64_t low, int64_t high, int64_t& to) {
    double number;
    if (!text || !parse_number(text, number) || number < static_cast<double>(low) || number > static_cast<double>(high) ||
        number != static_cast<double>(static_cast<int64_t>(number)))
        return false;
    to = static_cast<int64_t>(number);
    return true;
}

std::string read_town_option(int count, const char* const* arguments, int& at, ServerOptions& to) {
    const std::string name = arguments[at++];
    // Whoever is settled has a dog, too.
    if (name == "--settled") return to.settled = true, to.with = to.with.empty() ? "dog" : "dog," + to.with, "";
    if (name == "--community-login") return to.community_page = "http://127.0.0.1/community", "";
    if (name != "--seed" && name != "--farms" && name != "--players" && name != "--with" && name != "--admin")
        return "unknown option: " + name;
    const char* value = at < count ? arguments[at++] : nullptr;
    if (name == "--with") {
        if (!value) return "with what?";
        // The dog survives either order: "--settled --with land" and "--with land --settled" both
        // end as "dog,land".
        to.with = to.settled ? std::string("dog,") + value : value;
        return trouble_with(value);
    }
    if (name == "--admin") return to.keepers = value ? value : "", value ? "" : "who?";
    int64_t number = 0;
    if (name == "--seed") return read_whole(value, 1, INT64_C(1) << 50, to.seed) ? "" : "no good value for " + name;
    if (!read_whole(value, 0, name == "--farms" ? 100 : 1000, number)) return "no good value for " + name;
    (name == "--farms" ? to.farms : to.players) = static_cast<int>(number);
    return "";
}
