/*
 * Finds, changes and prints lists of item lines by linear search from the front. add_items keeps
 * an item on one line with a quantity above 0, and the other two functions count on that.
 */
#include "rules/item_lines.h"

#include "rules/items.h"

#include <algorithm>

int64_t item_qty(std::span<const ItemLine> lines, Id item) {
    const auto line = std::find_if(lines.begin(), lines.end(), [&](const ItemLine& l) { return l.item_id == item; });
    return line == lines.end() ? 0 : line->qty;
}

void add_items(std::vector<ItemLine>& lines, Id item, int64_t qty) {
    auto line = std::find_if(lines.begin(), lines.end(), [&](const ItemLine& l) { return l.item_id == item; });
    // A new line starts at 0 so that the sum below serves both cases. Taking 5 from an item with
    // 3, or from one with no line, ends at or below 0, so the line goes and the shortfall is not
    // kept.
    if (line == lines.end()) line = lines.insert(lines.end(), {item, 0});
    line->qty += qty;
    if (line->qty <= 0) lines.erase(line);
}

Text goods_text(std::span<const ItemLine> lines, size_t most_named) {
    std::string pattern;
    std::vector<TextArg> args;
    for (const ItemLine& line : lines.first(std::min(most_named, lines.size()))) {
        pattern += pattern.empty() ? "%s ×%d" : ", %s ×%d";
        args.push_back(item_name(line.item_id));
        args.push_back(line.qty);
    }
    // The tail counts lines left out, not goods: five lines with most_named 2 end in " +3".
    if (lines.size() > most_named) {
        pattern += " +%d";
        args.push_back(lines.size() - most_named);
    }
    return Text::pattern(pattern, std::move(args));
}
