// What an item is called, which drawer of the bag it lies in, and whether players may hand it on.
#pragma once

#include "base/id.h"
#include "base/text.h"

#include <array>
#include <span>

// The name that every window and notice shows.
Text item_name(Id item);
std::span<const Id> plain_items();  // all that no catalog of their own describes: seeds, tools, materials, goods
// An id made readable, for want of any name: "tool_fuel_can" gives "Tool Fuel Can", "barn2" gives "Barn 2".
std::string words_of(std::string_view id);

namespace InvCatalog {

enum class Category : uint8_t { seeds, tools, materials, buildings, animals, products, other };
inline constexpr std::array CAT_ORDER{Category::seeds,   Category::tools,    Category::materials, Category::buildings,
                                      Category::animals, Category::products, Category::other};

Category category(Id item);
Text category_label(Category);
const char* category_icon_key(Category);
bool is_tradeable(Id item);

}  // namespace InvCatalog
