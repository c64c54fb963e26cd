/*
 * Lists the sorts of goods as buttons in a grid. show() builds the buttons anew; choose() and
 * hold_to() then restyle or fade those same buttons, finding each by its name, which is the text
 * of its tab's Id. A press just emits `picked`: the highlight moves when choose() is called.
 */
#include "game/shops/shop_tabs.h"

#include "game/shops/shop_style.h"
#include "game/ui_kit/widgets.h"

#include <algorithm>

static constexpr float LAST_ROW = 1.3f;  // one more row than there is room for is shown, too: of it alone one would see an edge

ShopTabs::ShopTabs() : ScrollBox("Tabs"), _grid(add<GridBox>(1, Vec2(UIT::px(6)))) {}

void ShopTabs::show(const std::vector<ShopTab>& tabs, Id chosen, const Color& accent) {
    _accent = accent;
    _grid->free_children();
    if (!UIT::small_screen()) add_label(*_grid, "ui.shop.cats", 13, UIT::C_MUTED);
    for (const ShopTab& tab : tabs) {
        Button* button = add_button(*_grid, tab.label, ButtonLook::secondary, [this, id = tab.id] { picked(id); });
        button->set_name(std::string(tab.id.text()));
        button->set_focusable(false);
        button->set_cut(true);
        button->set_grow(1);
        ShopUiStyle::apply_filter_tab(button, accent, tab.id == chosen);
    }
}

void ShopTabs::choose(Id tab) {
    // The grid also holds the title label on larger screens; the cast passes over it.
    for (Control* child : _grid->controls())
        if (auto* button = dynamic_cast<Button*>(child)) {
            const bool chosen = button->name() == tab.text();
            ShopUiStyle::apply_filter_tab(button, _accent, chosen);
            if (chosen) bring_into_view(button);
        }
}

void ShopTabs::hold_to(Id tab) {
    for (Control* child : _grid->controls())
        if (auto* button = dynamic_cast<Button*>(child)) button->set_opacity(!tab || button->name() == tab.text() ? 1 : ShopUiStyle::HELD);
}

void ShopTabs::lie_in_columns(int columns, float most_height) {
    _grid->set_columns(columns);
    // Measured after the columns are set, since they decide how many rows there are.
    const float whole = _grid->min_size().y;
    // With a most_height of 200, a list of 250 is shown whole, as it is under 260; one of 270 gets
    // 200 and scrolls.
    set_min_height(whole < most_height * LAST_ROW ? whole : most_height);
}
