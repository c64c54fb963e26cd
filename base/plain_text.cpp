// Letters, numbers and bytes as text: what no language changes.
#include "base/text.h"

#include <cmath>
#include <cstdio>
#include <cstdlib>

// `at` must lie inside `s`. It moves on by at least one byte even for broken input, so loops over
// a text come to an end.
uint32_t next_code_point(std::string_view s, size_t& at) {
    constexpr uint32_t BROKEN = 0xFFFD;
    const auto first = static_cast<uint8_t>(s[at++]);
    if (first < 0x80) return first;
    // 0xC0 and 0xC1 could only begin overlong forms and get 0. Bytes from 0xF5 up fall into the
    // second case here and are refused on the next line.
    int more = first >= 0xF0 && first < 0xF5 ? 3 : first >= 0xE0 ? 2 : first >= 0xC2 ? 1 : 0;
    if (!more || first >= 0xF5) return BROKEN;
    // The mask keeps the payload of the first byte: 0x1F, 0x0F or 0x07 for one, two or three more
    // bytes.
    uint32_t code = first & (0x3F >> more);
    const size_t start = at;
    for (int i = 0; i < more; ++i) {
        if (at >= s.size() || (static_cast<uint8_t>(s[at]) & 0xC0) != 0x80) {
            // Only the first byte is used up, so a good letter after a cut sequence is not lost:
            // E2 82 41 gives two replacement signs and then "A".
            at = start;
            return BROKEN;
        }
        code = code << 6 | (static_cast<uint8_t>(s[at++]) & 0x3F);
    }
    // Each code has one valid form. E0 80 AF would decode to "/" in three bytes, and is replaced
    // as a whole.
    const bool too_long = (more == 2 && code < 0x800) || (more == 3 && code < 0x10000);
    return too_long || code > 0x10FFFF || (code >= 0xD800 && code < 0xE000) ? BROKEN : code;
}

// Expects a code up to 0x10FFFF, as next_code_point() gives. 0x20AC takes the three-byte branch
// and becomes E2 82 AC.
void append_utf8(std::string& out, uint32_t c) {
    if (c < 0x80) {
        out += static_cast<char>(c);
    } else if (c < 0x800) {
        out += static_cast<char>(0xC0 | c >> 6);
        out += static_cast<char>(0x80 | (c & 0x3F));
    } else if (c < 0x10000) {
        out += static_cast<char>(0xE0 | c >> 12);
        out += static_cast<char>(0x80 | (c >> 6 & 0x3F));
        out += static_cast<char>(0x80 | (c & 0x3F));
    } else {
        out += static_cast<char>(0xF0 | c >> 18);
        out += static_cast<char>(0x80 | (c >> 12 & 0x3F));
        out += static_cast<char>(0x80 | (c >> 6 & 0x3F));
        out += static_cast<char>(0x80 | (c & 0x3F));
    }
}

namespace {

// Broken bytes come out as U+FFFD, so the result is well-formed as long as `change` returns valid
// codes. It can grow beyond the reserved size, since one broken byte becomes three.
template <class Change> std::string each_letter(std::string_view text, Change change) {
    std::string out;
    out.reserve(text.size());
    for (size_t at = 0; at < text.size();) append_utf8(out, change(next_code_point(text, at)));
    return out;
}

}  // namespace

std::string upper_case(std::string_view text) {
    // Covers ASCII and the Latin-1 letters, whose cases lie 32 apart. 0xF7 is the division sign;
    // 0xDF and 0xFF have no capital in this range and stay.
    return each_letter(text, [](uint32_t c) { return (c >= 'a' && c <= 'z') || (c >= 0xE0 && c <= 0xFE && c != 0xF7) ? c - 32 : c; });
}

std::string lower_case(std::string_view text) {
    // 0xD7 is the multiplication sign, not a letter.
    return each_letter(text, [](uint32_t c) { return (c >= 'A' && c <= 'Z') || (c >= 0xC0 && c <= 0xDE && c != 0xD7) ? c + 32 : c; });
}

std::string clean_utf8(std::string_view text) {
    // Changing nothing is enough, because decoding and encoding again does the repair.
    return each_letter(text, [](uint32_t c) { return c; });
}

size_t text_length(std::string_view text) {
    size_t count = 0;
    for (size_t at = 0; at < text.size(); ++count) next_code_point(text, at);
    return count;
}

// Cuts between code points, never inside one. The view points into the caller's text, which must
// outlive it; a shorter text comes back whole.
std::string_view text_start(std::string_view text, size_t code_points) {
    size_t at = 0;
    while (at < text.size() && code_points-- > 0) next_code_point(text, at);
    return text.substr(0, at);
}

bool parse_number(std::string_view text, double& out) {
    char room[64];
    if (text.empty() || text.size() >= sizeof room) return false;
    for (size_t i = 0; i < text.size(); ++i) {
        const char c = text[i];
        // strtod alone would also take leading blanks, "inf", "nan" and hexadecimal.
        if (!((c >= '0' && c <= '9') || c == '.' || c == '-' || c == '+' || c == 'e' || c == 'E')) return false;
        room[i] = c;
    }
    room[text.size()] = 0;
    char* end = nullptr;
    const double value = std::strtod(room, &end);
    // The whole text must be used up, which refuses "1-2", and "1e999" fails as infinite. `out` is
    // written only on success.
    if (end != room + text.size() || !std::isfinite(value)) return false;
    out = value;
    return true;
}

std::string number_text(double value) {
    char room[40];
    if (value == std::floor(value) && std::fabs(value) < 1e15) {
        std::snprintf(room, sizeof room, "%lld", static_cast<long long>(value));
        return room;
    }
    // Takes the first of these precisions that reads back as the same value: 0.1 needs just 6
    // digits, a third needs 17.
    for (int digits : {6, 9, 15, 17}) {
        std::snprintf(room, sizeof room, "%.*g", digits, value);
        if (std::strtod(room, nullptr) == value) break;
    }
    return room;
}

std::string base64(std::string_view bytes) {
    static const char SIGNS[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    std::string out;
    out.reserve((bytes.size() + 2) / 3 * 4);
    // Three bytes make four signs, and "=" fills up the last group: the single byte "M" becomes
    // "TQ==".
    for (size_t i = 0; i < bytes.size(); i += 3) {
        const size_t left = bytes.size() - i;
        uint32_t v = static_cast<uint8_t>(bytes[i]) << 16;
        if (left > 1) v |= static_cast<uint8_t>(bytes[i + 1]) << 8;
        if (left > 2) v |= static_cast<uint8_t>(bytes[i + 2]);
        out += SIGNS[v >> 18];
        out += SIGNS[v >> 12 & 63];
        out += left > 1 ? SIGNS[v >> 6 & 63] : '=';
        out += left > 2 ? SIGNS[v & 63] : '=';
    }
    return out;
}

std::string from_base64(std::string_view text) {
    while (!text.empty() && text.back() == '=') text.remove_suffix(1);
    // A single sign left over holds 6 bits, too few for a byte.
    if (text.size() % 4 == 1) return {};
    std::string out;
    out.reserve(text.size() * 3 / 4);
    uint32_t bits = 0;
    int count = 0;
    for (char c : text) {
        int v = c >= 'A' && c <= 'Z' ? c - 'A'
            : c >= 'a' && c <= 'z'   ? c - 'a' + 26
            : c >= '0' && c <= '9'   ? c - '0' + 52
            : c == '+'               ? 62
            : c == '/'               ? 63
                                     : -1;
        // A blank or a line break inside the text also makes the result empty, which looks the
        // same as decoding an empty text.
        if (v < 0) return {};
        // At most 12 bits are waiting at a time; older ones were already written and may run out
        // at the top.
        bits = bits << 6 | v;
        count += 6;
        if (count >= 8) {
            count -= 8;
            out += static_cast<char>(bits >> count & 255);
        }
    }
    return out;
}

// The result is a view into `text`, so the text must outlive it.
std::string_view trimmed(std::string_view text) {
    constexpr std::string_view BLANKS = " \t\r\n\v\f";
    const size_t from = text.find_first_not_of(BLANKS);
    return from == text.npos ? std::string_view() : text.substr(from, text.find_last_not_of(BLANKS) - from + 1);
}
