// How things stand in the room they get.
#pragma once

#include "engine/gui/control.h"

#include <algorithm>
#include <string>

inline float start_in(Align align, float room, float used) {
    return align == Align::center ? (room - used) / 2 : align == Align::end ? room - used : 0;
}
inline float start_in(TextAlign align, float room, float used) {
    return align == TextAlign::center ? (room - used) / 2 : align == TextAlign::end ? room - used : 0;
}

// What a wrapping text needs at least: its longest word, unless that is no word of any language.
inline float longest_word(const std::string& text, const TextLook& look) {
    const float most = look.size * 10;
    float longest = 0;
    for (size_t at = 0; at < text.size() && longest < most;) {
        const size_t end = std::min(text.find_first_of(" \n", at), text.size());
        longest = std::max(longest, text_width(std::string_view(text).substr(at, end - at), look));
        at = end + 1;
    }
    return std::min(longest, most);
}
