/*
 * Keeps the rows of a barter's lists in step with the items without rebuilding them. Each row
 * bears its item's id as its name: rows whose item has gone are freed, the others are found by
 * that name and only get a new text. That lets a button live on while it is held, although each
 * step changes the lists. The buttons change nothing here themselves; they call the window's
 * offer(), and the lists follow when they are next shown.
 */
#include "game/items/trade_lists.h"

#include "game/items/trade_ui.h"
#include "game/ui_kit/icon_catalog.h"
#include "game/ui_kit/widgets.h"
#include "rules/item_lines.h"
#include "rules/items.h"

#include <algorithm>

static constexpr float ICON = 24;

// A press counts one; held down it goes on, ever faster.
static void hold_button(Button& button, TradeUI& window, Id item, int64_t change) {
    button.pressed.connect(&button, [&window, item, change] { window.offer(item, change); });
    const auto going = std::make_shared<int>(0);  // 0: not held
    button.held_down.connect(&button, [&window, &button, item, change, going] {
        // Each hold gets its own number, so a loop left from an earlier hold finds another number
        // and ends.
        const int run = ++*going;
        // The lambda captures nothing and takes all it needs as parameters: those are copied into
        // the coroutine, while captures would be gone with the lambda at the first wait.
        button.start(id("held"), [](TradeUI* window, Id item, int64_t change, std::shared_ptr<int> going, int run) -> Task {
            co_await seconds(0.45f);
            // After 0.45 s it offers 1, then 2, 3 and so on every 0.12 s, at most 50 at a time;
            // four steps make 1 + 2 + 3 + 4 = 10. What goes beyond the bag or below zero is cut
            // off in offer().
            for (int64_t step = 1; *going == run; step = std::min<int64_t>(step + 1, 50)) {
                window->offer(item, change * step);
                co_await seconds(0.12f);
            }
        }(&window, item, change, going, run));
    });
    button.let_go.connect(&button, [&button] { button.stop(id("held")); });
}

void show_offer(ColumnBox& list, const std::vector<ItemLine>& items, TradeUI* own) {
    std::vector<std::string> wanted;
    for (const ItemLine& line : items) wanted.emplace_back(line.item_id.text());
    // "-" names the line for an empty list. It is wanted only then, so the first item put down
    // clears it away.
    if (wanted.empty()) wanted.emplace_back("-");
    // Walks over a copy, since freeing a row may change the list's own children.
    for (Control* row : std::vector<Control*>(list.controls()))
        if (std::find(wanted.begin(), wanted.end(), row->name()) == wanted.end()) row->free();
    if (items.empty() && !list.child("-")) add_label(list, "ui.trade.empty", 14, UIT::C_MUTED)->set_name("-");
    for (const ItemLine& line : items) {
        auto* row = list.child<RowBox>(line.item_id.text());
        if (!row) {
            row = list.add<RowBox>(UIT::px(8), std::string(line.item_id.text()));
            auto* icon = row->add<Control>();
            icon->set_min_size(Vec2(UIT::px(ICON)));
            // Without a frame, as large as in the bag below.
            if (ImagePtr picture = IconCatalog::item_texture(line.item_id.text())) icon->add<Picture>(std::move(picture))->fill_parent();
            else IconCatalog::add_centered_item_icon(icon, line.item_id, Vec2(UIT::px(ICON)), 14);
            Label* text = add_label(*row, {}, 14);
            text->set_name("Text");
            text->set_grow(1);
            text->set_ellipsis(true);
            if (own) {
                Button* less = add_button(*row, Text::plain("−"), ButtonLook::secondary, [] {});
                hold_button(*less, *own, line.item_id, -1);
            }
        }
        row->child<Label>("Text")->set_text({"", "%s ×%d", {UIT::item_label(line.item_id), line.qty}});
    }
}

void show_bag(ColumnBox& list, const std::vector<ItemLine>& bag, const std::vector<ItemLine>& offered, TradeUI& window) {
    // With 5 in the bag and 2 offered, 3 are left. What cannot be traded counts as 0 and so gets
    // no row.
    const auto left = [&](const ItemLine& line) {
        return InvCatalog::is_tradeable(line.item_id) ? line.qty - item_qty(offered, line.item_id) : 0;
    };
    for (Control* row : std::vector<Control*>(list.controls()))
        if (std::none_of(bag.begin(), bag.end(), [&](const ItemLine& l) { return l.item_id.text() == row->name() && left(l) > 0; }))
            row->free();
    // Asks for tradeable goods in the bag, not for what is left of them: if all of them are
    // already offered, the list is just empty and this line stays away.
    if (std::none_of(bag.begin(), bag.end(), [](const ItemLine& line) { return InvCatalog::is_tradeable(line.item_id); }))
        add_paragraph(list, "ui.trade.no_goods");
    for (const ItemLine& line : bag) {
        if (left(line) <= 0) continue;
        auto* button = list.child<Button>(line.item_id.text());
        if (!button) {
            button = add_button(list, {}, ButtonLook::secondary, [] {});
            button->set_name(std::string(line.item_id.text()));
            button->set_icon(IconCatalog::item_texture(line.item_id.text()), UIT::px(ICON));
            hold_button(*button, window, line.item_id, 1);
        }
        button->set_text({"ui.trade.add_item", {UIT::item_label(line.item_id), left(line)}});
    }
}
