/*
 * Keeps a list of item ids and lays lines of held items out by it. Loading, adding new items and a
 * real swap pass through absorb(), which drops empty ids and repeats.
 */
#include "game/items/inv_order.h"

#include "base/settings.h"

#include <algorithm>
#include <unordered_set>

namespace {
constexpr const char* ORDER_FILE = "inv_order.json";
constexpr size_t MOST_IDS = 4000;  // several times all items that there are

struct OrderFile {
    std::vector<Id> ids;
};
}  // namespace

TB_FIELDS(OrderFile, TB_FIELD(ids))

std::vector<Id> InvLocalOrder::load_ids() {
    OrderFile file;
    load_settings(ORDER_FILE, file);
    // Cut before absorb(), so empty ids and repeats in the file count toward the limit too.
    file.ids.resize(std::min(file.ids.size(), MOST_IDS));
    return absorb(file.ids, {});
}

void InvLocalOrder::save_ids(std::span<const Id> ids) { save_settings(ORDER_FILE, OrderFile{{ids.begin(), ids.end()}}); }

std::vector<Id> InvLocalOrder::absorb(std::span<const Id> order, std::span<const Id> have) {
    std::vector<Id> ids;
    std::unordered_set<Id> seen;
    // The order goes first, so known ids keep their places: {a, b} with {b, c} gives {a, b, c}.
    for (const auto& list : {order, have})
        for (const Id id : list)
            if (id && seen.insert(id).second) ids.push_back(id);
    return ids;
}

std::vector<ItemLine> InvLocalOrder::sort_entries(std::span<const ItemLine> entries, std::span<const Id> order) {
    std::vector<ItemLine> left(entries.begin(), entries.end()), sorted;
    for (const Id id : order) {
        const auto found = std::find_if(left.begin(), left.end(), [&](const ItemLine& line) { return line.item_id == id; });
        if (found == left.end()) continue;
        sorted.push_back(*found);
        // What is placed leaves the list, so the rest is what the order did not place.
        left.erase(found);
    }
    std::sort(left.begin(), left.end(), [](const ItemLine& a, const ItemLine& b) { return by_text(a.item_id, b.item_id); });
    sorted.insert(sorted.end(), left.begin(), left.end());
    return sorted;
}

std::vector<Id> InvLocalOrder::swap_ids(std::span<const Id> order, Id a, Id b) {
    if (!a || !b || a == b) return {order.begin(), order.end()};
    const Id both[] = {a, b};
    // An id that the order lacks is put at its end first, so both searches below find something to
    // swap.
    std::vector<Id> ids = absorb(order, both);
    std::iter_swap(std::find(ids.begin(), ids.end(), a), std::find(ids.begin(), ids.end(), b));
    return ids;
}
