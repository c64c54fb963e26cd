// Errors of the server do not say what they answer. Whoever waits for an answer knows the sentences that can be its own.
#pragma once

#include <algorithm>
#include <iterator>
#include <string>
#include <string_view>

template <size_t N> bool is_among(const std::string& error, const std::string_view (&sentences)[N]) {
    return std::find(std::begin(sentences), std::end(sentences), error) != std::end(sentences);
}
