/*
 * Builds the text of a notice from its parts and adds a second tally to the first when both speak
 * of the same thing.
 */
#include "session/tally.h"

#include "rules/item_lines.h"

Text Tally::text() const {
    std::vector<TextArg> args = about;
    args.insert(args.end(), amounts.begin(), amounts.end());
    if (!goods.empty()) args.push_back(goods_text(goods, most_named));
    return {key, std::move(args)};
}

bool Tally::add(const Tally& more) {
    // Everything is compared before an amount changes, so a false leaves this tally untouched.
    if (key.empty() || key != more.key || about != more.about || amounts.size() != more.amounts.size()) return false;
    for (size_t i = 0; i < amounts.size(); ++i) amounts[i] += more.amounts[i];
    for (const ItemLine& line : more.goods) add_items(goods, line.item_id, line.qty);
    return true;
}
