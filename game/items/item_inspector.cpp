/*
 * Shows one item of the bag: what it is, the main thing to do with it and the ways to discard it.
 * The constructor builds the controls once; after that show() fills them and switches between the
 * hint and the details. Picture, name and worth are set anew for another item, the stat grid when
 * its rows differ, and the deed whenever the bag holds the item. The buttons act on the item and
 * quantity that show() last found, so it has to run again when the bag changes.
 */
#include "game/items/item_inspector.h"

#include "game/common/session_service.h"
#include "game/items/inventory_ui.h"
#include "rules/crops.h"
#include "rules/items.h"
#include "rules/meals.h"
#include "rules/own_player.h"

#include <algorithm>

using InvCatalog::Category;

constexpr float WORDS = 150, SLOTS = 240;  // on a phone held upright: what is said at least, and what the slots above keep

// The order decides: food is eaten whatever its category, and an id that begins with "implement_"
// goes to the field before its category is asked. A seed that is no ground crop seed is used on
// the plot, so it never becomes the preferred seed here.
ItemUse use_of(Id item) {
    if (MealCatalog::is_edible(item)) return ItemUse::eat;
    if (item.text().starts_with("implement_")) return ItemUse::field;
    switch (InvCatalog::category(item)) {
    case Category::tools: return ItemUse::tool;
    case Category::seeds: return CropCatalog::is_ground_crop_seed(item) ? ItemUse::seed : ItemUse::plot;
    case Category::materials: return item.text().starts_with("tile_") ? ItemUse::plot : ItemUse::none;  // wood, stone and salt go elsewhere
    case Category::buildings: return ItemUse::build;
    default: return ItemUse::none;
    }
}

ItemInspector::ItemInspector(InventoryUI& window) : Panel("Inspector"), _window(window) {
    StyleBox glass = UIT::inv_inspector_panel();
    glass.margin = Sides(UIT::px(14));
    set_box(glass);
    auto* empty = add<CenterBox>();
    auto* hint = empty->add<ColumnBox>(UIT::px(10));
    add_hud_icon(*hint, "box", 32)->set_align(Align::center, Align::center);
    add_label(*hint, "ui.inv.pick_item", 14, UIT::C_MUTED)->set_text_align(TextAlign::center);
    _empty = empty;
    auto* rows = add<ColumnBox>(UIT::px(8));
    _details = rows;
    _scroll = UIT::apply_v_scroll(rows->add<ScrollBox>());
    _scroll->set_grow(1, 1);
    if (UIT::small_screen()) _scroll->set_min_height(UIT::px(WORDS));
    build_details(*_scroll->add<ColumnBox>(UIT::px(8)));
    // Stands outside the scroll box, so that the buttons keep their place while the words above
    // them scroll.
    build_deeds(*rows);
}

void ItemInspector::build_details(ColumnBox& rows) {
    // On a small screen the name stands beside the picture, so that both are seen above the buttons.
    const bool small = UIT::small_screen();
    // Where rarity and name are added. On a small screen it moves on to the column beside the
    // picture; the description, stats and worth go to `rows` either way and keep the full width.
    Node* names = &rows;
    if (small) names = rows.add<RowBox>(UIT::px(10));
    _preview = names->add<ItemSlot>(small ? 76.0f : 116.0f);
    _preview->set_align(small ? Align::start : Align::center, Align::start);
    if (small) {
        auto* beside = names->add<ColumnBox>(UIT::px(4));
        beside->set_grow(1);
        names = beside;
    }
    _rarity = add_label(*names, {}, 13);
    _name = add_label(*names, {}, 18, UIT::white());
    _name->set_wrap(true);
    if (!small)
        for (Label* label : {_rarity, _name}) label->set_text_align(TextAlign::center);
    _about = add_paragraph(rows, {}, 13);
    auto* box = rows.add<Panel>(UIT::inv_row());
    _stat_grid = box->add<GridBox>(2, Vec2(UIT::px(10), UIT::px(4)));
    _worth = rows.add<RowBox>(UIT::px(8));
    add_label(*_worth, "ui.inv.sell_value", 13, UIT::C_MUTED)->set_grow(1);
    _price = add_label(*_worth, {}, 15, UIT::C_GOLD);
}

void ItemInspector::build_deeds(ColumnBox& rows) {
    const auto height = static_cast<float>(UIT::pxi(38));
    // Reads `_item` when pressed, not when built, so one button serves whatever item is shown by
    // then.
    const auto use = [this] { _window.use(_item); };
    // Two buttons with the same deed that differ in look; show_deed() shows one of them at most.
    _main_gold = add_button(rows, {}, ButtonLook::gold, use);
    _main_plain = add_button(rows, {}, ButtonLook::primary, use);
    _main_gold->set_name("UseBtn");
    _main_plain->set_name("HintBtn");
    _tip = add_paragraph(rows, {}, 13);
    auto* some = rows.add<RowBox>(UIT::px(8));
    // `amount` is copied into the button's handler, because the handler outlives this function. It
    // turns the quantity held at the press into the quantity to discard, which the window then has
    // confirmed.
    const auto drop = [&](Node& parent, const char* key, const char* name, auto amount) {
        Button* button = add_button(parent, key, ButtonLook::secondary, [this, amount] { _window.confirm_discard(_item, amount(_qty)); });
        button->set_name(name);
        button->set_grow(1);
        button->set_min_height(height);
        return button;
    };
    // On a small screen all three share a line, and the first says what they do.
    const bool small = UIT::small_screen();
    const char *half = small ? "ui.inv.drop_half.short" : "ui.inv.drop_half", *all = small ? "ui.inv.drop_all.short" : "ui.inv.drop_all";
    drop(*some, "ui.inv.drop_one", "DropOne", [](int64_t) { return int64_t(1); });
    // Rounds down: 7 give 3. The floor of 1 keeps a single piece from becoming 0.
    _half = drop(*some, half, "DropHalf", [](int64_t qty) { return std::max<int64_t>(1, qty / 2); });
    // The cast gives both branches the common type Node&; a RowBox and a ColumnBox have none of
    // their own in a conditional.
    drop(small ? static_cast<Node&>(*some) : rows, all, "DropAll", [](int64_t qty) { return qty; });
    for (Button* button : {_main_gold, _main_plain}) button->set_min_height(height);
}

void show_stats(GridBox& grid, const StatRows& stats) {
    grid.free_children();
    for (const auto& [label, value] : stats) {
        add_label(grid, label.upper(), 13, UIT::C_MUTED)->set_align(Align::start, Align::start);
        add_paragraph(grid, value, 13, UIT::C_TEXT)->set_grow(1);
    }
}

void ItemInspector::show(const GameNet& net, Id item) {
    // An item that has been used up counts like no item: the hint comes back.
    const int64_t qty = item ? net.me.inventory_qty(item) : 0;
    _empty->set_shown(qty <= 0);
    _details->set_shown(qty > 0);
    if (qty <= 0) return;
    // Taken on before the item is compared, since the discard buttons need the new quantity for
    // the same item too.
    _qty = qty;
    if (item != _item) {
        _item = item;
        const char* rarity = ItemInspect::rarity(item);
        _preview->show_item(item, 1, rarity);
        _rarity->set_text(ItemInspect::rarity_label(rarity));
        _rarity->set_text_color(ItemInspect::rarity_color(rarity));
        _name->set_text(UIT::item_label(item));
        _about->set_text(ItemInspect::description(item));
        const int64_t price = ItemInspect::worth(item);
        _price->set_text(Text::plain(grouped(price)));
        _worth->set_shown(price > 0);
    }
    // Asked on each call, as the rows may depend on the owner and the quantity; the grid is
    // rebuilt only if they really differ.
    StatRows stats = ItemInspect::stats(net.me, item, qty);
    if (stats != _stats) {
        _stats = std::move(stats);
        show_stats(*_stat_grid, _stats);
    }
    show_deed(net, qty);
}

void ItemInspector::fit_below(const Control& slots) {
    if (_details->shown()) fit_words(*_scroll, UIT::px(WORDS), slots, UIT::px(SLOTS));
}

// `main` picks the gold button. A seed gets it only while it is the preferred one, a tool whether
// worn or not. An item without a use returns an empty deed, which hides both buttons and the tip.
ItemDeed deed_of(const OwnPlayer& owner, Id item) {
    switch (use_of(item)) {
    case ItemUse::eat: return {"ui.controls.eat", {}, true};
    case ItemUse::field: return {"ui.inv.mode.field"};
    case ItemUse::tool: return {owner.equipped_gear.tool == item ? "ui.inv.unequip" : "ui.inv.equip_tool", "ui.inv.tools_bar_hint", true};
    case ItemUse::seed: {
        const bool active = owner.preferred_seed == item;
        return {active ? "ui.inv.seed_active" : "ui.inv.seed_use", "ui.inv.seed_tip", active};
    }
    case ItemUse::plot: return {"ui.inv.plot_tab"};
    case ItemUse::build: return {"ui.inv.mode.build"};
    case ItemUse::none: break;
    }
    return {};
}

void ItemInspector::show_deed(const GameNet& net, int64_t qty) {
    const ItemDeed deed = deed_of(net.me, _item);
    _main_gold->set_shown(deed.main);
    _main_plain->set_shown(!deed.main && !deed.text.empty());
    (deed.main ? _main_gold : _main_plain)->set_text(use_of(_item) == ItemUse::eat ? Text("ui.inv.deed_key", {deed.text}) : deed.text);
    _tip->set_shown(!deed.tip.empty());
    _tip->set_text(deed.tip);
    // With a single piece, half would be the same as one.
    _half->set_shown(qty >= 2);
}
