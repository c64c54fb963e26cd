/*
 * Sorts a typed chat line into its kind, and cleans words for showing. read_chat_line trims the
 * line and tries the town command, the whisper and the admin list in this order; what fits none of
 * them is plain talk. one_line goes its own way: it takes any words and knows nothing of commands.
 */
#include "game/social/chat_words.h"

#include "base/text.h"

#include <algorithm>

namespace {

// The start alone counts: "/timeout" is taken for a command, too, and never said aloud by mistake.
constexpr std::string_view ADMIN_COMMANDS[] = {"/event", "/ahelp", "/admin", "/agold", "/level", "/xp",   "/players",
                                               "/kick",  "/ban",   "/unban", "/tp_to", "/bring", "/time", "/whoami"};

// "/t" alone or before a blank; `rest` is what follows.
bool is_command(std::string_view line, std::string_view command, std::string_view& rest) {
    if (line.substr(0, command.size()) != command) return false;
    rest = line.substr(command.size());
    // "/time" starts with "/t", too, but leaves "ime" without a blank before it, so it is not the
    // town command and gets as far as the admin list.
    return rest.empty() || rest[0] == ' ';
}

// With nothing but blanks the search gives npos; the smaller of the two is then the size, and
// substr gives an empty view instead of throwing.
std::string_view without_blanks_before(std::string_view text) { return text.substr(std::min(text.find_first_not_of(' '), text.size())); }

bool breaks_or_turns(uint32_t c) {
    return c < 32 || (c >= 0x7F && c < 0xA0) || c == 0x2028 || c == 0x2029 || c == 0x061C || c == 0x200E || c == 0x200F ||
        (c >= 0x202A && c <= 0x202E) || (c >= 0x2066 && c <= 0x2069);
}

}  // namespace

ChatLine read_chat_line(std::string_view typed) {
    const std::string_view line = trimmed(typed);
    std::string_view rest;
    if (line.empty()) return {};
    if (is_command(line, "/t", rest)) {
        rest = trimmed(rest);
        return {rest.empty() ? Typed::town_usage : Typed::town, std::string(rest), {}};
    }
    if (is_command(line, "/w", rest)) {
        rest = without_blanks_before(rest);
        // "/w Ada  hello" gives "Ada" and "hello". With "/w Ada" there is no blank to find, the
        // name takes all of it, and the empty words lead to whisper_usage.
        const std::string_view to = rest.substr(0, rest.find(' ')), words = without_blanks_before(rest.substr(to.size()));
        if (words.empty()) return {Typed::whisper_usage, {}, {}};
        return {Typed::whisper, std::string(words), std::string(to)};
    }
    // Lower case serves the comparison alone; the words go on as they were typed.
    const std::string lower = lower_case(line);
    const bool admin = std::any_of(std::begin(ADMIN_COMMANDS), std::end(ADMIN_COMMANDS),
                                   [&](std::string_view command) { return lower.compare(0, command.size(), command) == 0; });
    if (admin) return {Typed::admin, std::string(trimmed(line.substr(1))), {}};
    return {Typed::plain, std::string(line), {}};
}

std::string one_line(std::string_view words) {
    std::string line;
    const std::string clean = clean_utf8(words);
    // next_code_point moves `at` forward, so the loop needs no step of its own.
    for (size_t at = 0; at < clean.size();) {
        const uint32_t c = next_code_point(clean, at);
        append_utf8(line, breaks_or_turns(c) ? ' ' : c);
    }
    return line;
}
