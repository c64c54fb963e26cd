/*
 * Shows the chosen card of a shop in detail, with the amount, the colours, the order or outfit,
 * what to mind before paying and the two buttons. The constructor builds the fixed controls once;
 * show() then sets their texts and states from the window and the session, and rebuilds only the
 * picture, the figures and the order's lines. Clicks and typed amounts go to UnifiedShopUI, which
 * holds the choice, the amount and the cart. The panel itself remembers little more than what it
 * showed last, to tell a real change from a mere refresh.
 */
#include "game/shops/shop_inspector.h"

#include "game/common/session_service.h"
#include "game/items/item_inspector.h"
#include "game/shops/shop_card.h"
#include "game/shops/shop_style.h"
#include "game/shops/unified_shop_ui.h"
#include "game/ui_kit/numpad.h"
#include "rules/animals.h"
#include "rules/building_place.h"
#include "rules/economy.h"
#include "rules/error_texts.h"
#include "rules/item_lines.h"
#include "rules/items.h"
#include "rules/own_player.h"
#include "rules/placement.h"
#include "rules/shop_prices.h"
#include "rules/truck_cargo.h"
#include "rules/vehicle_upgrades.h"
#include "session/vehicles.h"

#include <algorithm>
#include <utility>

constexpr int PRESETS[] = {1, 5, 10, 15, 20};
// On a phone held upright: what is said at least, with a whole order, and what the goods above keep.
constexpr float WORDS = 130, ORDER = 156, GOODS = 240;

namespace {

// What of a bag the wholesale market does not buy: too little for a lot, and grain.
Text sold_elsewhere(const std::vector<ItemLine>& bag) {
    // So many goods are named at most; a sixth only adds the dots at the end.
    constexpr int NAMED = 5;
    // The hints are appended in this order, each once, if any of the loose goods is bought at that
    // site.
    static constexpr std::pair<Id, const char*> BUYERS[] = {{TruckCargo::SELL_SITE_SUPERMARKET, "ui.shop.loose_goods"},
                                                            {TruckCargo::SELL_SITE_SAWMILL, "ui.shop.loose_wood"},
                                                            {TruckCargo::SELL_SITE_CONSTRUCTION, "ui.shop.loose_stone"}};
    std::string few;
    std::vector<TextArg> counts;
    std::vector<ItemLine> loose;
    bool grain = false;
    int kinds = 0;
    for (const auto& [item, qty] : bag) {
        // Short means less than one pack of something that would bring gold as a pack. With packs
        // of 10, 7 pieces are told as 7/10, while 12 are left out because a lot can be made of
        // them. Grain is only noted and never named.
        const int pack = TownEconomy::pack_size(item);
        if (qty > 0 && TruckCargo::is_silo_item(item)) grain = true;
        else if (qty > 0 && qty < pack && TownEconomy::sell_total_gold(item, pack) > 0) {
            loose.push_back({item, qty});
            // The item is already in `loose` at this point: the buyers below are sought for all
            // the goods, not just for the five that are named.
            if (++kinds > NAMED) continue;
            // The pattern and its arguments grow together, three arguments for each item. Names go
            // in as arguments, so nothing in them is read as a placeholder.
            few += few.empty() ? "%s %d/%d" : ", %s %d/%d";
            counts.insert(counts.end(), {item_name(item), qty, pack});
        }
    }
    const Text elevator = grain ? Text("err.vende_cereales_en_el_elevador_de_granos") : Text();
    // Nothing is short, so only the word about grain remains, and without grain that is an empty
    // text.
    if (few.empty()) return elevator;
    if (kinds > NAMED) few += "…";
    Text words{"ui.shop.short_lots", {Text::pattern(few, std::move(counts))}};
    for (const auto& [site, told] : BUYERS)
        if (TruckCargo::has_any(loose, TruckCargo::sell_items_for(site))) words = Text::pattern("%s\n%s", {words, Text(told)});
    return grain ? Text::pattern("%s\n%s", {words, elevator}) : words;
}

// Nor does it look into vehicles: their cargo is sold behind the supermarket, or where a sign says so.
Text cargo_sold_elsewhere(const std::vector<ItemLine>& cargo) {
    // The first match decides and only one hint is given: a load with goods for both the
    // supermarket and the sawmill speaks only of the dock.
    if (TruckCargo::has_any(cargo, TruckCargo::sell_items_for(TruckCargo::SELL_SITE_SUPERMARKET))) return "ui.shop.cargo_to_dock";
    static constexpr std::pair<Id, const char*> SIGNS[] = {{TruckCargo::SELL_SITE_GRAIN, "ui.truck.unload.grain"},
                                                           {TruckCargo::SELL_SITE_SAWMILL, "ui.truck.unload.sawmill"},
                                                           {TruckCargo::SELL_SITE_CONSTRUCTION, "ui.truck.unload.construction"}};
    for (const auto& [site, sign] : SIGNS)
        if (TruckCargo::has_any(cargo, TruckCargo::sell_items_for(site))) return {"ui.shop.cargo_elsewhere", {Text(sign)}};
    return {};
}

// A bed goes only into a house bought whole: whoever has none should know before he pays.
bool lacks_house(const GameNet& net, const ShopEntry* entry, const std::vector<ItemLine>& cart) {
    // The question arises only for things that must stand inside a house; anything else, or no
    // card at all, passes.
    if (!entry || BuildingCatalog::def(entry->item).place_zones != ZONE_HOUSE_INTERIOR) return false;
    const auto is_house = [](Id building) { return BuildingCatalog::is_interior_host(BuildingCatalog::def(building)); };
    const auto has_one = [&](const std::vector<ItemLine>& lines) {
        return std::any_of(lines.begin(), lines.end(), [&](const ItemLine& line) { return line.qty > 0 && is_house(line.item_id); });
    };
    const std::vector<Building>& built = net.property(net.my_slot()).buildings;
    // A house may be in the bag, in the cart or already built. One in the cart counts, so that
    // house and bed can be ordered together.
    return !has_one(net.me.inventory) && !has_one(cart) &&
        std::none_of(built.begin(), built.end(), [&](const Building& building) { return is_house(building.building_id); });
}

// What he should know before he pays.
Text caution(const GameNet& net, const ShopEntry* entry, const std::vector<ItemLine>& cart) {
    // Only one warning is shown, so the first reason that applies wins. An empty text means that
    // there is none, and show() then hides the line.
    if (lacks_house(net, entry, cart)) return "ui.shop.no_house";
    if (entry && entry->is_dye() && entry->value != id("none")) return "ui.shop.dye_stays";
    // The checks below are about placing things, which only plain items need; lots, gear, looks
    // and vehicles end here.
    if (!entry || entry->kind != ShopEntry::Kind::item) return {};
    const Property& plot = net.property(net.my_slot());
    if (AnimalCatalog::def(entry->item) && !Placement::has_home_for(plot, net.me.inventory, entry->item)) return "ui.shop.no_home";
    const Placement::Verdict use = Placement::has_use_for(plot, net.me.inventory, entry->item, 1);
    // If the thing has a use, only_one() still has its say; if not, the reason why it has none is
    // told.
    return ErrorI18n::text((use ? Placement::only_one(plot, entry->item) : use).why_not);
}

}  // namespace

ShopInspector::ShopInspector(UnifiedShopUI& window) : Panel("ShopInspector"), _window(window) {
    StyleBox box = UIT::inv_inspector_panel();
    box.margin = Sides(UIT::px(14));
    set_box(box);
    auto* rows = add<ColumnBox>(UIT::px(8));
    _scroll = UIT::apply_v_scroll(rows->add<ScrollBox>());
    _scroll->set_grow(1, 1);
    // Has to be known before build_amount() runs, which lays out its rows by it.
    _upright = UIT::small_screen() && !_window.low();
    auto* details = _scroll->add<ColumnBox>(UIT::px(8));
    _name = add_label(*details, {}, 18, UIT::white());
    _name->set_wrap(true);
    _picture = details->add<CenterBox>();
    _about = add_paragraph(*details, {}, 13);
    _stat_grid = details->add<GridBox>(2, Vec2(UIT::px(12), UIT::px(4)));
    _hint = add_paragraph(*details, "ui.shop.pick_item", 14);
    build_colors(*details);
    // The order stands inside the scrolled part, so a long one doesn't push the price and the
    // buttons away.
    _cart = details->add<ColumnBox>(UIT::px(4), "Cart");
    // Called exactly once, at one of two places depending on the window's height, because controls
    // appear in the order in which they are added.
    const auto build_second = [&] {
        _secondary = add_button(*rows, {}, ButtonLook::secondary, [this] { _window.secondary(); });
        _secondary->set_name("SecondBtn");
    };
    // On a low screen no room is kept for it: it comes between the order and what one taps again, which stays where it is.
    if (_window.low()) build_second();
    // What comes and goes stands over the buttons: they stay under the pointer of who clicks again.
    _caution = add_paragraph(*rows, {}, 13, UIT::C_WARN);
    _status = add_paragraph(*rows, {}, 13, UIT::C_HUD_ACCENT);
    auto* price = rows->add<RowBox>(UIT::px(8));
    _price_row = price;
    _price_title = add_label(*price, {}, 14, UIT::C_MUTED);
    _price_title->set_grow(1);
    _price = add_label(*price, {}, 18, UIT::C_GOLD);
    // On a low screen the field for other amounts goes into the scrolled details; the presets stay
    // with the buttons.
    build_amount(*rows, _window.low() ? *details : *rows);
    _primary = add_button(*rows, {}, ButtonLook::gold, [this] {
        _qty->unfocus();  // so that the close key closes again
        // Whoever double-clicks buys one; an order is not paid yet.
        if (!_primary->again() || _window.shop() == "delivery") _window.primary();
    });
    _primary->set_name("BuyBtn");
    if (!_window.low()) build_second();
    // Both buttons exist by now, whichever place the second one was built in.
    for (Button* button : {_primary, _secondary}) button->set_min_height(UIT::px(42));
}

// `rest`: where any other amount is typed.
void ShopInspector::build_amount(ColumnBox& rows, ColumnBox& rest) {
    auto* presets = rows.add<RowBox>(UIT::px(5));
    // Holds all rows that show_amount() hides together when there is no amount to choose. On an
    // upright phone that is this row alone, as the field sits in it.
    _amount = {presets};
    for (const int count : PRESETS) {
        if (UIT::small_screen() && count == 15) continue;  // four thumbs wide
        Button* preset = add_button(*presets, Text::plain(std::to_string(count)), ButtonLook::secondary, [this, count] {
            _qty->unfocus();
            _window.set_qty(count);
        });
        preset->set_grow(1);
        preset->set_focusable(false);
        _presets.emplace_back(count, preset);
    }
    // On an upright phone beside them: a row of its own would be missing where the words are.
    RowBox* other = _upright ? presets : rest.add<RowBox>(UIT::px(8));
    // `_other` is made only here, so whoever uses it has to check that it is there.
    if (!_upright) {
        _amount.push_back(other);
        _other = add_label(*other, {}, 13, UIT::C_MUTED);
        _other->set_grow(1);
    }
    // 99 is only the first bound; show_amount() sets the real one for each card.
    _qty = other->add<NumberField>(1, 99, 1, "Qty");
    UIT::apply_field(_qty);
    tell_wrong_numbers(*_qty);
    _qty->set_min_width(UIT::px(_upright ? 70 : 90));
    _qty->set_counts_at_once(true);
    _qty->value_changed.connect(this, [this](int64_t qty) { _window.set_qty(qty); });
}

void ShopInspector::build_colors(ColumnBox& rows) {
    _colors = rows.add<ColumnBox>(UIT::px(6));
    _colors_title = add_label(*_colors, {}, 13, UIT::C_MUTED);
    auto* row = _colors->add<RowBox>(UIT::px(6));
    // The variants count from 1 and the list of buttons from 0. show() goes through four buttons
    // by index, so the two numbers have to change together.
    for (int variant = 1; variant <= 4; ++variant) {
        Button* button = add_button(*row, {}, ButtonLook::secondary, [this, variant] { _window.pick_factory_color(variant); });
        button->set_name("Color" + std::to_string(variant));
        button->set_focusable(false);
        button->set_min_size({UIT::px(52), UIT::px(36)});
        _color_buttons.push_back(button);
    }
}

// Has to be called after any change of the choice, the cart, the status or the session, as the
// controls don't follow these by themselves.
void ShopInspector::show(const GameNet& net) {
    const ShopEntry* entry = _window.selected();
    show_entry(entry);
    show_amount(entry);
    const int color = _window.factory_color();
    // A colour of 0 means that this card has none to choose from.
    _colors->set_shown(color > 0);
    const bool owned = entry && net.vehicles.owns_vehicle(entry->item);
    // The factory colour that the player's own vehicle has now; the title compares the chosen one
    // with it.
    const int own = owned ? VehicleUpgradeCatalog::factory_variant(net.vehicles.get_vehicle_upgrade(entry->item).paint_id.text()) : 0;
    _colors_title->set_text(!owned ? "ui.shop.factory_color" : color == own ? "ui.shop.your_factory_color" : "ui.shop.other_factory_color");
    for (int i = 0; i < 4; ++i) {
        const bool chosen = i + 1 == color;
        const StyleBox box{.fill = VehicleUpgradeCatalog::factory_swatch_color(i + 1),
                           .border = chosen ? UIT::white() : Color{0, 0, 0, 0.6f},
                           .border_width = Sides(UIT::px(chosen ? 3 : 1)),
                           .radius = UIT::px(8)};
        // All four states get the same box, or the button's usual look would cover the swatch
        // under the pointer.
        for (const auto state : {ControlState::normal, ControlState::hover, ControlState::pressed, ControlState::hover_pressed})
            _color_buttons[i]->set_box(state, box);
    }
    // The colons are needed: the new variable has the same name and would hide the function in its
    // own initialiser.
    const Text caution = ::caution(net, entry, _window.cart());
    _caution->set_text(caution);
    _caution->set_shown(!caution.empty());
    _status->set_text(_window.status());
    // While heads_order() holds, show_cart() writes the same words over the order, so they are
    // left out here.
    _status->set_shown(!_window.status().empty() && !heads_order());
    _status->set_text_color(_window.head().accent);
    const Deed first = primary_deed(net, entry), second = secondary_deed(net);
    _primary->set_text(first.text);
    ShopUiStyle::apply_accent_btn(_primary, _window.head().accent);
    _primary->set_disabled(!first.possible);
    // Its room stays in the delivery window, so that whoever clicks twice to add two doesn't pay with the second click.
    _secondary->set_shown(!second.text.empty() || (_window.shop() == "delivery" && !_window.low()));
    // At opacity 0 the button can't be seen but still takes its room.
    _secondary->set_opacity(second.text.empty() ? 0 : 1);
    _secondary->set_text(second.text);
    _secondary->set_disabled(!second.possible);
    show_cart(net);  // last: it is scrolled to in what room is left
}

// Fills in the card's name, words, picture, figures and price, or says why there is nothing to
// show. Without a card the parts are only hidden and keep their old content.
void ShopInspector::show_entry(const ShopEntry* entry) {
    // The window says 0 when there is no colour to pick, but the picture needs a variant, and
    // those start at 1.
    const int color = std::max(1, _window.factory_color());
    const bool garage = _window.tab() == id("garage"), parking = _window.shop() == "parking";
    const bool wholesale = _window.shop() == "wholesale", dealer = _window.shop() == "vehicles";
    const bool choice = _window.has_cards();
    Text elsewhere = wholesale ? sold_elsewhere(game_net(this).me.inventory) : Text();
    const Text cargo = wholesale ? cargo_sold_elsewhere(game_net(this).vehicles.vehicle_cargo) : Text();
    // Both hints may apply; the one about the vehicle's cargo goes first.
    if (!cargo.empty()) elsewhere = elsewhere.empty() ? cargo : Text::pattern("%s\n%s", {cargo, elsewhere});
    // Cards don't always silence the hint: the wholesale market also says what it doesn't buy
    // while there are lots to sell.
    _hint->set_shown(!choice || !elsewhere.empty());
    // Parking has to be asked before garage, because its only tab has the garage's id, too. The
    // dealer comes after garage, as he has such a tab himself.
    _hint->set_text(parking                 ? Text("ui.shop.no_vehicle_here")
                        : garage            ? Text("ui.shop.parked_elsewhere")
                        : dealer            ? Text("ui.shop.all_yours")
                        : !wholesale        ? Text("ui.shop.pick_item")
                        : elsewhere.empty() ? Text("ui.shop.no_lots")
                                            : elsewhere);
    const bool clothes = _window.shop() == "clothing";
    for (Control* part : {static_cast<Control*>(_name), static_cast<Control*>(_about), static_cast<Control*>(_stat_grid)})
        part->set_shown(entry);
    // On a phone held upright its card is near; on its side an order needs the room.
    _picture->set_shown(entry && !clothes && (!UIT::small_screen() || (_window.low() && _window.shop() != "delivery")));
    // An owned vehicle costs nothing more, and clothes are summed up in the list of the outfit.
    _price_row->set_shown(entry && !clothes && !entry->bought());
    if (!entry) return;
    _name->set_text(entry->name);
    _about->set_text(clothes ? Text("ui.shop.mannequin_hint") : entry->about);
    // The picture is made anew only if the card, the colour or the paint is another. The words
    // scroll back to the top for another card only, so picking a colour doesn't move them.
    if (entry->key != _key || color != _color || entry->paint != _paint) {
        if (entry->key != _key) _scroll->set_offset({0, 0});
        _key = entry->key;
        _color = color;
        _paint = entry->paint;
        _picture->free_children();
        // A copy, so that the chosen colour shows in the picture without changing the window's own
        // entry.
        ShopEntry seen = *entry;
        seen.factory_variant = color;
        // On a low screen its words stay in sight, too.
        if (!clothes) _picture->add_child(shop_picture(seen, Vec2(170, 130) * UIT::px(_window.low() ? 0.62f : 1)));
    }
    // The grid is rebuilt only if the figures differ from those it shows.
    if (entry->stats != _stats) {
        _stats = entry->stats;
        show_stats(*_stat_grid, _stats);
    }
    const int64_t gold = _window.price(*entry);
    _price_title->set_text(entry->kind == ShopEntry::Kind::sell ? "shop.stat.recv" : "ui.shop.price");
    if (_window.shop() == "delivery") {
        // Shipping is what the window's price leaves after the goods: three pieces of 100 at 330
        // together read as 300 and 30.
        const int64_t goods = entry->price * _window.qty();
        _price->set_text({"ui.shop.ship_split", {goods, gold - goods}});
    } else {
        _price->set_text(gold > 0 ? Text("shop.stat.gold", {gold}) : Text("shop.stat.free"));
    }
}

void ShopInspector::show_amount(const ShopEntry* entry) {
    // Without a card the cap is 1, so the return below also keeps the rest from touching a missing
    // entry.
    const int64_t cap = entry ? _window.qty_cap(*entry) : 1;
    for (Control* line : _amount) line->set_shown(cap > 1);
    if (cap <= 1) return;
    // A stock of 0 or more is told as the number left; below 0 it has no end, and the label only
    // speaks of another amount.
    if (_other) _other->set_text(entry->stock >= 0 ? Text("ui.shop.qty_of", {entry->stock}) : Text("ui.shop.qty_other"));
    // Bounds come before the value, so that the field is measured by this card's cap and not by
    // the last one's.
    _qty->set_bounds(1, cap);
    // While someone types, the field is left alone, or a refresh would overwrite what is being
    // written.
    if (!_qty->focused()) _qty->set_value(_window.qty());
    for (const auto& [count, button] : _presets) {
        // With a cap of 12 the buttons for 1, 5 and 10 are shown and those for 15 and 20 are not.
        button->set_shown(count <= cap);
        UIT::apply_btn(button, count == _window.qty());
    }
}

// Its words, the colours and what is to be paid stay within reach.
void ShopInspector::fit_below(const Control& goods) {
    // An order needs more room for its words, except on a short screen. Where the phone isn't
    // upright nothing is fitted at all.
    const bool order = _window.shop() == "delivery" && !_window.short_screen();
    if (_upright) fit_words(*_scroll, UIT::px(order ? ORDER : WORDS), goods, UIT::px(GOODS));
}

// On a low screen what was added is told where the order begins.
bool ShopInspector::heads_order() const { return _window.low() && _window.status().key() == "ui.shop.added"; }

// Builds the list anew each time: the outfit being tried on in the clothing shop, the order in the
// delivery shop, and nothing in the others.
void ShopInspector::show_cart(const GameNet& net) {
    _cart->free_children();
    const auto add_line = [&](const Text& name, int64_t gold, Id item) {
        auto* row = _cart->add<RowBox>(UIT::px(6));
        Label* label = add_label(*row, name, 13);
        label->set_grow(1);
        label->set_ellipsis(true);
        if (gold > 0) add_label(*row, Text::plain(grouped(gold)), 13, UIT::C_GOLD);
        else add_label(*row, "shop.stat.free", 13, UIT::C_MUTED);
        // Only a line with an item can be taken out. The outfit's lines pass an empty id and get
        // no button.
        if (item) add_button(*row, Text::plain("×"), ButtonLook::secondary, [this, item] { _window.remove_from_cart(item); });
        return row;
    };
    const auto add_sum = [&](const Text& name, const Text& gold) {
        auto* row = _cart->add<RowBox>(UIT::px(6));
        add_label(*row, name, 13, UIT::C_MUTED)->set_grow(1);
        add_label(*row, gold, 13, UIT::C_GOLD);
        return row;
    };
    if (_window.shop() == "clothing") {
        add_label(*_cart, "ui.shop.cart_try", 14, UIT::C_MUTED);
        const auto lines = Boutique::lines(_window.draft(), net.me);
        if (lines.empty()) add_label(*_cart, "ui.shop.nothing_pending", 13, UIT::C_MUTED);
        for (const OutfitLine& line : lines) add_line(line.name, line.price, {});
        add_sum("ui.shop.total", Text::plain(grouped(Boutique::total(lines))));
    }
    // Takes the last count and sets it to 0 before the early return, so an emptied order or
    // another shop starts from nothing again.
    const int64_t ordered = std::exchange(_ordered, 0);
    if (_window.shop() != "delivery" || _window.cart().empty()) return;
    if (heads_order()) add_label(*_cart, _window.status(), 14, _window.head().accent);
    else add_label(*_cart, "ui.shop.cart_order", 14, UIT::C_MUTED);
    int64_t goods = 0;
    const Control* latest = nullptr;
    for (const ItemLine& line : _window.cart()) {
        // A line tells goods and shipping together: three pieces of 100 with 10 for shipping each
        // make 330. `goods` below gathers the 300 alone.
        const int64_t one = ShopPrices::unit_price(line.item_id, {});
        const Control* row = add_line({"", "%s ×%d", {UIT::item_label(line.item_id), line.qty}},
                                      (one + ShopPrices::ship_unit_cost(one)) * line.qty, line.item_id);
        // The row of the selected card is taken for the one that was just added to.
        if (_window.selected() && _window.selected()->item == line.item_id) latest = row;
        goods += one * line.qty;
        _ordered += line.qty;
    }
    // Shipping is derived from the window's total instead of being summed up here, so the parts
    // always add up to what is paid.
    const int64_t total = _window.cart_total(), ship = total - goods;
    const Control* sum = nullptr;
    if (_window.low()) {  // the button below says what they make
        sum = add_sum("ui.shop.total", {"ui.shop.ship_split", {goods, ship}});
    } else {
        add_sum("ui.shop.goods", Text::plain(grouped(goods)));
        add_sum("shop.stat.ship", Text::plain(grouped(ship)));
        sum = add_sum("ui.shop.total", Text::plain(grouped(total)));
    }
    // Scrolls only when the order has grown. From 3 pieces to 5 it moves; a refresh at 5 or a
    // removal down to 3 leaves the view where the player has put it.
    if (_ordered <= ordered) return;
    // The order of the two calls matters: where there isn't room for both, the last one wins and
    // the new line is seen rather than the sum.
    _scroll->bring_into_view(sum);                  // if there is room for both
    _scroll->bring_into_view(latest, UIT::px(24));  // with what is written over it
}

// --- what the buttons say, and whether they can ---

ShopInspector::Deed ShopInspector::primary_deed(const GameNet& net, const ShopEntry* entry) const {
    // The first case that fits decides. A deed with nothing but a text says why the button can't
    // be pressed; only those that pass `true`, or a condition that holds, enable it.
    const int64_t gold = net.me.gold;
    const bool waiting = _window.waiting();
    if (_window.shop() == "clothing") {
        // Clothes are paid as a whole outfit, so this part goes by the draft and needs no selected
        // card.
        const auto lines = Boutique::lines(_window.draft(), net.me);
        const int64_t total = Boutique::total(lines);
        if (waiting) return {"ui.shop.buying"};
        if (total > gold) return {{"ui.shop.broke", {total}}};
        if (total > 0) return {{"ui.shop.buy_look", {total}}, true};
        if (lines.empty()) return {"ui.shop.try_catalog"};
        // Nothing is to be paid, yet the draft differs from what is worn. If all the steps only
        // take things off, the button says so; a single other step makes it a look to confirm.
        const auto steps = Boutique::steps(_window.draft(), net.me);
        const bool puts_on = std::any_of(steps.begin(), steps.end(), [](const OutfitStep& s) { return s.op != OutfitStep::Op::unequip; });
        return {puts_on ? "ui.shop.confirm_look" : "ui.shop.take_off", true};
    }
    if (!entry) return {_window.shop() == "wholesale" && !_window.has_cards() ? "ui.shop.nothing_to_sell" : "ui.shop.pick_one"};
    if (entry->locked()) return {{"ui.shop.unlock_lv", {entry->unlock_level}}};
    // Putting something in the cart costs nothing yet, so gold isn't asked here; secondary_deed()
    // asks it for the whole order.
    if (_window.shop() == "delivery") return waiting ? Deed{"ui.shop.sending"} : Deed{{"ui.shop.add_cart", {_window.qty()}}, true};
    if (waiting) return {entry->kind == ShopEntry::Kind::sell ? "ui.shop.selling_lot" : "ui.shop.buying"};
    // Selling needs no gold, so it is settled before any price is looked at.
    if (entry->kind == ShopEntry::Kind::sell) return {{"ui.town.sell_lot", {entry->qty}}, true};
    // An owned vehicle is fetched, not bought, and one that is already out can't be fetched again.
    if (entry->kind == ShopEntry::Kind::vehicle && net.vehicles.owns_vehicle(entry->item)) {
        const bool standing = net.vehicles.is_out(entry->item);
        return {standing ? "ui.shop.already_parking" : "ui.shop.take_parking", !standing};
    }
    if (_window.has_enough(*entry)) return {"ui.shop.has_enough"};
    const int64_t price = _window.price(*entry);
    // After a purchase it must not read as if that had failed.
    if (price > gold && _window.status() == Text("ui.shop.bought")) return {{"ui.shop.broke_more", {_window.qty(), price}}};
    // With 500 gold and a price of 600 the button names the 600 and stays disabled; at exactly 600
    // gold the purchase goes through.
    if (price > gold) return {{"ui.shop.broke", {price}}};
    // If only one can be had, no amount is named.
    if (_window.qty_cap(*entry) <= 1) return {{"ui.shop.buy", {price}}, true};
    return {{"ui.shop.buy_qty", {_window.qty(), price}}, true};
}

// Goes back to the old look in the clothing shop and pays the order in the delivery shop. In other
// shops, or with an empty cart, the text is empty, by which show() knows that there is no second
// button to offer.
ShopInspector::Deed ShopInspector::secondary_deed(const GameNet& net) const {
    if (_window.shop() == "clothing") return {"ui.shop.back_look", !_window.waiting()};
    if (_window.shop() != "delivery" || _window.cart().empty()) return {};
    const int64_t total = _window.cart_total();
    // The whole total with shipping has to be covered; there is no paying for part of an order.
    if (total > net.me.gold) return {{"ui.shop.broke", {total}}};
    return {{"ui.shop.pay_ship", {total}}, !_window.waiting()};
}
