#include "rules/item_lines.h"

#include <algorithm>

int64_t item_qty(std::span<const ItemLine> lines, Id item) {
    const auto line = std::find_if(lines.begin(), lines.end(), [&](const ItemLine& l) { return l.item_id == item; });
    return line == lines.end() ? 0 : line->qty;
}

void add_items(std::vector<ItemLine>& lines, Id item, int64_t qty) {
    auto line = std::find_if(lines.begin(), lines.end(), [&](const ItemLine& l) { return l.item_id == item; });
    if (line == lines.end()) line = lines.insert(lines.end(), {item, 0});
    line->qty += qty;
    if (line->qty <= 0) lines.erase(line);
}
