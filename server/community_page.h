// The page on which one agrees to the community's sign-in.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

enum class CommunityPage : uint8_t { asks, wrong_name, agreed, refused, expired };

// `languages` as browsers tell them; only "code" of a query may be in the address.
std::string community_page(CommunityPage page, std::string_view code, std::string_view languages);
// A value of a form, or of an address behind its question mark.
std::string form_value(std::string_view form, std::string_view name);
