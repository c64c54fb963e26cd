/*
 * Shows the goods of whichever shop was entered and keeps what the customer has chosen there.
 * open_for() sets the shop and resets the choice; after that every change of tab, thing, quantity
 * or colour ends in refresh(), which builds _entries anew from the game's state and hands them to
 * shelf, inspector and showroom. The choice is kept as a key in _selected, since pointers into
 * _entries do not outlive a refresh. While a guide names a thing that can be bought, pick() and
 * set_tab() hold back any other choice.
 */
#include "game/shops/unified_shop_ui.h"

#include "base/flat.h"
#include "engine/gui/gui.h"
#include "game/common/driving.h"
#include "game/common/session_service.h"
#include "game/shops/fitting_room.h"
#include "game/shops/shop_inspector.h"
#include "game/shops/shop_shelf.h"
#include "game/shops/shop_style.h"
#include "game/shops/shop_tabs.h"
#include "game/shops/showroom.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/icon_catalog.h"
#include "rules/building_catalog.h"
#include "rules/own_player.h"
#include "rules/placement.h"
#include "rules/shop_prices.h"
#include "rules/truck_cargo.h"
#include "rules/vehicle_upgrades.h"
#include "rules/vehicles.h"
#include "session/telemetry.h"
#include "session/vehicles.h"

#include <algorithm>

namespace {

// A screen that is not low is filled to nine tenths; a low one loses 48 in each direction. The two
// widths are those of the side columns, which frame_to_screen() subtracts to find the shelf's
// room.
constexpr float VIEW_SHARE = 0.9f, LOW_EDGES = 48, TABS_W = 170, INSPECTOR_W = 330;
constexpr int QTY_MAX = 99;

}  // namespace

UnifiedShopUI::UnifiedShopUI()
    : GameWindow("UnifiedShopUI",
                 {.title = "ui.shop.store", .width = 1100, .height = 640, .layer = 18, .close_on_ground = true, .own_key = Key::o}) {}
UnifiedShopUI::~UnifiedShopUI() = default;

void UnifiedShopUI::entering() {
    GameWindow::entering();
    GameNet* net = game_net_if_any(this);
    // action_ok stands for all three connections: when the window enters the tree again they are
    // still there and must not be made twice.
    if (!net || net->action_ok.connected(this)) return;
    net->action_ok.connect(this, [this](Id op, const AnswerPatch& news) { on_answer(op, news); });
    net->refused.connect(this, [this](const std::string& text) { on_refusal(text); });
    net->online_changed.connect(this, [this](bool online) {
        // With the line gone, a purchase that is still waited for is ended here.
        if (!online && waiting()) end_wait("ui.shop.no_conn");
    });
}

// O orders from wherever one stands, for whoever has a plot to bring it to.
bool UnifiedShopUI::open_by_key() {
    // Without a plot the slot is negative. Only the toast appears then, and the result is true all
    // the same.
    if (game_net(this).my_slot() >= 0) return open_for({.detail = "delivery"});
    toast(this, ToastKind::warn, "ui.menu.need_plot");  // as the menu's button says
    return true;
}

bool UnifiedShopUI::open_for(const Visit& visit) {
    const std::string shop = visit.detail.empty() ? "food" : visit.detail;
    // The cart and the turntable outlast a visit and are dropped only when another shop is
    // entered.
    if (shop != _shop) {
        _cart.clear();
        _turntable = false;
    }
    _shop = shop;
    _selected.clear();
    _colored.clear();  // one's own car has its own colour again
    _tab = ShopConfig::categories(shop).front().id;
    _visit = visit;
    _head = ShopConfig::meta(_shop);
    _qty = 1;
    // While a purchase is still on its way, its status and the clothes being bought must stay as
    // they are.
    if (!waiting()) {
        _status = {};
        _draft = Boutique::worn(game_net(this).me);  // else it is still being bought
    }
    set_title(_head.name);
    // Asked before open() changes it. A window that was already open is laid out and refreshed
    // here; one that opens now gets remade() from on_open().
    const bool was_open = is_open();
    open();
    if (was_open) remade();
    for (ScrollBox* list : std::initializer_list<ScrollBox*>{_shelf, _tabs}) list->set_offset({0, 0});  // the first one is chosen
    if (was_open) refresh();
    // Garage and parking are reported under one name, the others under their own, such as
    // shop_food.
    const bool own_vehicles = _shop == "garage" || _shop == "parking";
    game_net(this).telemetry.report_screen(own_vehicles ? "shop_vehicles" : "shop_" + _shop);
    return true;
}

// Tabs and frame first: what is said of the chosen thing gets the height that they leave.
void UnifiedShopUI::on_open() { remade(); }

// Lets go of the guide and of the keys, so that neither holds after the visit. frame_to_screen()
// takes up the keys again.
void UnifiedShopUI::on_close() {
    _guided = {};
    if (Input* input = tree()->service<Input>()) input->stop_listening(_keys);
    if (_fitting) _fitting->clear();
}

// --- building ---

void UnifiedShopUI::remade() {
    // These steps read _shop, _head, _tab and _draft, so open_for() has to set them before it
    // opens the window.
    show_accent();
    make_tabs();
    show_fitting();
    frame_to_screen();
}

void UnifiedShopUI::build(ColumnBox& body) {
    _sign = nullptr;  // it went with the title
    RowBox& header = head_row(body);
    _subtitle = add_label(header, {}, 14, UIT::C_MUTED);
    _subtitle->set_grow(1);
    _subtitle->set_wrap(UIT::small_screen());  // beside the money nothing is cut off
    _subtitle->set_ellipsis(!UIT::small_screen());
    _subtitle->set_shown(!low());
    _view = add_button(header, {}, ButtonLook::secondary, [this] { toggle_view(); });
    _view->set_name("ViewBtn");
    _view->set_focusable(false);
    auto* money = header.add<Panel>(UIT::friends_empty_box())->add<RowBox>(UIT::px(8));
    if (!UIT::small_screen()) add_label(*money, "ui.shop.your_money", 13, UIT::C_MUTED);
    add_hud_icon(*money, "gold", 20)->set_align(Align::start, Align::center);
    _gold = add_label(*money, {}, 17, UIT::C_GOLD);
    _gold->join(id("gold_hud_anchor"));

    RowBox& parts = columns(body, 14);
    // On such a screen figure and tabs share a row of their own, with shelf, showroom and
    // inspector after it; elsewhere all are added to the same parts.
    const bool upright = UIT::small_screen() && !low();  // what stands beside each other elsewhere lies below each other
    // But the figure stands beside the tabs, where it has some height.
    Container* first = upright ? static_cast<Container*>(parts.add<RowBox>(UIT::px(10))) : &parts;
    _fitting = first->add<FittingRoom>();
    _fitting->set_min_width(UIT::px(fitting_width()));

    _tabs = first->add<ShopTabs>();
    _tabs->set_min_width(UIT::px(TABS_W));
    if (upright) _tabs->set_grow(1);
    // What the parts of the window report goes through set_tab(), pick() and step(). The state is
    // changed there, after the guide has had its say.
    _tabs->picked.connect(this, [this](Id tab) { set_tab(tab); });
    _shelf = parts.add<ShopShelf>();
    _shelf->set_grow(1, 1);
    _shelf->picked.connect(this, [this](const std::string& key) { pick(key); });
    _showroom = parts.add<VehicleShowroom>();
    _showroom->set_grow(1, 1);
    _showroom->stepped.connect(this, [this](int by) { step(by, true); });
    _inspector = parts.add<ShopInspector>(*this);
    _inspector->set_min_width(UIT::px(INSPECTOR_W));
}

// Cards need their room on a phone of the smaller kind, too.
bool UnifiedShopUI::short_screen() const {
    // Without a Gui the screen does not count as short.
    const Gui* gui = tree()->service<Gui>();
    return gui && gui->size().y < 700;
}

float UnifiedShopUI::fitting_width() const { return low() ? 160 : UIT::small_screen() ? 140 : 340; }

void UnifiedShopUI::frame_to_screen() {
    const Gui* gui = tree()->service<Gui>();
    if (!gui) return;
    // Lengths before scaling: 1280 x 720 gives a room of 1152 x 648, a low screen of 800 x 360 one
    // of 752 x 312.
    const Vec2 screen = gui->size() / UIT::ui_scale(), room = low() ? screen - LOW_EDGES : screen * VIEW_SHARE;
    set_size(room.x, room.y);
    // What the other columns and the gaps leave for the cards. In a room of 1152 that is 1152 -
    // 170 - 330 - 90 = 562, and for clothing, with a figure of 340 and its gap of 14, only 208.
    _shelf->fit(room.x - TABS_W - INSPECTOR_W - (_shop == "clothing" ? fitting_width() + 14 : 0) - 90);
    if (Input* input = tree()->service<Input>()) {
        // This runs at every new layout. The old listener goes first, or one press would be
        // answered several times.
        input->stop_listening(_keys);
        _keys = input->listen(InputStage::late, this, [this](const InputEvent& event) { return key(event); });
    }
}

// The shop's sign before its name, and its colour around it all.
void UnifiedShopUI::show_accent() {
    // The sign bears the shop's id as its name, which tells whether it is still the right one.
    // build() sets _sign to null, and so a new one is made after it.
    if (_sign && _sign->name() == _shop) return;
    if (_sign) _sign->free();
    _sign = title_row().add<Panel>(ShopUiStyle::accent_badge(_head.accent), _shop);
    _sign->move_before(title_row().first_child());
    _sign->set_min_size(Vec2(UIT::px(low() ? 32 : 42)));
    _sign->set_align(Align::start, Align::center);
    IconCatalog::fill_hud_icon_box(_sign, _head.icon, UIT::px(low() ? 22 : 28));
    // The box is taken as a copy, so that only the colour of its border changes.
    StyleBox frame = frame_panel().box();
    frame.border = _head.accent.with_alpha(0.5f);
    frame_panel().set_box(frame);
    for (ScrollBox* list : std::initializer_list<ScrollBox*>{_shelf, _tabs}) UIT::apply_v_scroll(list, _head.accent);
}

void UnifiedShopUI::make_tabs() {
    // Who comes with his harvest looks for a button that this window does not have.
    const auto bought = TruckCargo::sell_items_for(TruckCargo::SELL_SITE_SUPERMARKET);
    const OwnPlayer& me = game_net(this).me;
    const bool sells = _shop == "food" && TruckCargo::has_any(me.inventory, bought);
    // Only the garage tells which vehicles were left outside, and only the food shop tells of the
    // harvest, so the two never compete for the subtitle.
    const Text outside = _shop == "garage" ? ShopConfig::left_outside(game_net(this).vehicles, own_vehicle_at()) : Text();
    _subtitle->set_text(sells ? "shop.food.dock" : outside.empty() ? _head.subtitle : Text("shop.garage.out", {outside}));
    // A low screen has no room for the ordinary subtitle, but vehicles left outside are still
    // named.
    _subtitle->set_shown(!low() || !outside.empty());
    if (low()) _subtitle->parent_control()->set_grow(outside.empty() ? 0 : 3);  // the title needs little of their row
    std::vector<ShopTab> tabs = ShopConfig::categories(_shop);
    // Who owns no vehicle gets no garage tab at the dealer's, where it would be empty.
    if (_shop == "vehicles" && game_net(this).vehicles.vehicles.empty())
        std::erase_if(tabs, [](const ShopTab& tab) { return tab.id == id("garage"); });
    _tabs->show(tabs, _tab, _head.accent);
    if (!UIT::small_screen() || low()) return;
    const bool clothes = _shop == "clothing";  // the figure needs its height, too
    // The height depends on the screen and the shop: 124 on a short screen and 190 there for
    // clothing, 184 and 250 on a taller one.
    _tabs->lie_in_columns(clothes ? 2 : 3, UIT::px((short_screen() ? 124 : 184) + (clothes ? 66 : 0)));
}

void UnifiedShopUI::show_fitting() {
    _fitting->set_shown(_shop == "clothing");
    if (_shop == "clothing") _fitting->enter_as(game_net(this).me.character_gender, _draft);
}

// --- showing ---

void UnifiedShopUI::show_view() {
    const bool dealer = _shop == "vehicles";
    _view->set_shown(dealer);
    _view->set_text(_turntable ? "ui.shop.catalog" : "ui.shop.view_slide");
    _shelf->set_shown(!dealer || !_turntable);
    _showroom->set_shown(dealer && _turntable);
    const ShopEntry* entry = selected();
    if (!dealer || !_turntable || !entry) return _showroom->clear();
    const int color = factory_color();
    const VehicleUpgrade own = game_net(this).vehicles.get_vehicle_upgrade(entry->item);
    // A factory colour wins where there is one. At 0 the car appears in the paint that its owner
    // gave it.
    _showroom->show(entry->item,
                    color ? VehicleUpgradeCatalog::encode_factory(color) : VehicleUpgradeCatalog::normalize_paint_id(own.paint_id.text()));
}

// The factory colour to show, or 0 for none. A colour picked here counts only for the entry it was
// picked for, since _colored must equal _selected; for another car the owner's colour is used,
// unless it is a workshop paint.
int UnifiedShopUI::factory_color() const {
    const ShopEntry* entry = selected();
    if (!entry || !VehicleCatalog::has_factory_colors(entry->item)) return 0;
    if (_colored == _selected) return _factory_color;
    const std::string_view own = game_net(this).vehicles.get_vehicle_upgrade(entry->item).paint_id.text();
    return VehicleUpgradeCatalog::is_workshop_paint(own) ? 0 : VehicleUpgradeCatalog::factory_variant(own);
}

void UnifiedShopUI::toggle_view() {
    _turntable = !_turntable;
    refresh();
}

void UnifiedShopUI::pick_factory_color(int variant) {
    _factory_color = variant;
    // The key is kept beside the colour, so that the colour does not pass on to the next car
    // looked at.
    _colored = _selected;
    refresh();
}

// Empty when there is no driving or no vehicle of one's own is out, which is not the same as a
// vehicle at the origin.
std::optional<Vec2> UnifiedShopUI::own_vehicle_at() const {
    const Driving* driving = driving_of(*tree());
    const Node3D* out = driving ? driving->own_vehicle() : nullptr;
    return out ? std::optional(xz(out->world_position())) : std::nullopt;
}

// The order counts: fill_cards() may change the choice, the quantity is then cut to what that
// allows, and the inspector shows both. show_view() comes before fit_below(), which asks whether
// the showroom is visible.
void UnifiedShopUI::refresh() {
    GameNet* net = game_net_if_any(this);
    if (!net) return;
    _entries = ShopConfig::build_items(_shop, *net, {_visit.slot, _visit.thing.cell_x, _visit.thing.cell_y, _visit.thing.uid},
                                       own_vehicle_at());
    _gold->set_text(Text::plain(grouped(net->me.gold)));
    fill_cards();
    // Stock may have shrunk since the last time: a quantity of 10 becomes 3 when 3 are left.
    if (const ShopEntry* entry = selected()) _qty = std::clamp<int64_t>(_qty, 1, qty_cap(*entry));
    _inspector->show(*net);
    show_view();
    _inspector->fit_below(_showroom->shown() ? static_cast<const Control&>(*_showroom) : *_shelf);
}

void UnifiedShopUI::fill_cards() {
    const Id first = ShopConfig::categories(_shop).front().id;  // shows everything
    const GameNet& net = game_net(this);
    // Who has bought a car finds it in the garage, no more among what is for sale.
    const auto fits = [&](const ShopEntry& entry) {
        // A thing shows under its own tab and under the first one, apart from bought cars at the
        // dealer's.
        return entry.category == _tab || (_tab == first && !(_shop == "vehicles" && entry.bought()));
    };
    // What was sold to the last piece leaves its place empty: another thing under the same button would go with the next click.
    const bool gone = !_selected.empty() && !selected() && _shop != "clothing";
    // A choice that still exists but does not fit the tab is replaced, as is an empty one.
    if (!gone && (!selected() || !fits(*selected()))) {
        // Of clothes the one that he wears, which is marked.
        auto found = std::find_if(_entries.begin(), _entries.end(), [&](const ShopEntry& entry) {
            return _shop == "clothing" && fits(entry) && Boutique::wears(_draft, entry);
        });
        // Otherwise the first card of the tab is chosen; with no card at all the key becomes empty
        // and selected() gives null.
        if (found == _entries.end()) found = std::find_if(_entries.begin(), _entries.end(), fits);
        _selected = found == _entries.end() ? "" : found->key;
    }
    _has_cards = std::any_of(_entries.begin(), _entries.end(), fits);
    const ShopEntry* first_of_all = guided();
    _tabs->hold_to(first_of_all ? first_of_all->category : Id());
    _shelf->fill(_entries, _head.accent, [&](const ShopEntry& entry) -> ShopShelf::Look {
        if (!fits(entry)) return {};
        // While the guide leads, the other cards stay visible but are held.
        if (first_of_all && first_of_all != &entry) return {.shown = true, .held = true};
        if (_shop == "clothing" && Boutique::wears(_draft, entry))
            return {true, true, Boutique::wears(Boutique::worn(net.me), entry) ? "ui.shop.tag_worn" : "ui.shop.tag_trying"};
        const bool owned = (entry.kind == ShopEntry::Kind::gear && net.me.owns_gear(entry.item)) ||
            (entry.kind == ShopEntry::Kind::vehicle && net.vehicles.owns_vehicle(entry.item));
        // A vehicle that is out is owned as well, so that tag is tested first.
        const char* tag = net.vehicles.is_out(entry.item) ? "ui.shop.tag_out" : owned ? "ui.shop.tag_owned" : "";
        // Among clothes the mark comes from the draft above, as several pieces can be worn at
        // once; elsewhere it is the chosen card.
        return {true, _shop != "clothing" && entry.key == _selected, tag};
    });
}

// The pointer leads into _entries and is good only until the next refresh(). Null when nothing is
// chosen or the thing is no longer offered.
const ShopEntry* UnifiedShopUI::selected() const {
    const auto found = std::find_if(_entries.begin(), _entries.end(), [this](const ShopEntry& entry) { return entry.key == _selected; });
    return found == _entries.end() ? nullptr : &*found;
}

// The most that can be bought in one go, never below 1. Locked things, whatever is not a plain
// item, and entries that already hold several pieces go one at a time.
int64_t UnifiedShopUI::qty_cap(const ShopEntry& entry) const {
    if (entry.locked() || entry.kind != ShopEntry::Kind::item || entry.qty > 1) return 1;
    const BuildingRole role = BuildingCatalog::def(entry.item).role;
    // Warehouses and silos are sold singly, except by delivery.
    if (_shop != "delivery" && (role == BuildingRole::warehouse || role == BuildingRole::silo)) return 1;
    const GameNet& net = game_net(this);
    // A stock below 0 means that none is given, and then the limit is what is still of use on the
    // plot. A stock of 250 gives 99, and a stock of 0 still gives 1.
    const int64_t most = entry.stock >= 0 ? entry.stock : Placement::useful_more(net.property(net.my_slot()), net.me.inventory, entry.item);
    return std::clamp<int64_t>(most, 1, QTY_MAX);
}

// For a sale this is what the customer receives. For a purchase it is the price, with shipping per
// piece for deliveries: at 20 plus a shipping of 3, four pieces cost 92. Where only one can be
// bought, _qty is left out.
int64_t UnifiedShopUI::price(const ShopEntry& entry) const {
    if (entry.kind == ShopEntry::Kind::sell) return entry.sell_gold;
    const int64_t ship = _shop == "delivery" ? ShopPrices::ship_unit_cost(entry.price) : 0;
    return qty_cap(entry) > 1 ? (entry.price + ship) * _qty : entry.price + ship;
}

int64_t UnifiedShopUI::cart_total() const {
    int64_t total = 0;
    for (const ItemLine& line : _cart) {
        // Prices are looked up at each call and not kept in the cart, so the total follows them
        // when they change.
        const int64_t one = ShopPrices::unit_price(line.item_id, {});
        total += (one + ShopPrices::ship_unit_cost(one)) * line.qty;
    }
    return total;
}

// --- choosing ---

bool UnifiedShopUI::key(const InputEvent& event) {
    const Gui* gui = tree()->service<Gui>();
    // While someone types, the keys belong to the text field and are passed on.
    if ((gui && gui->typing()) || event.kind != InputEvent::Kind::key || !event.pressed) return false;
    if (event.is_press(Key::enter)) return primary(), true;
    const bool turntable = _showroom->shown();
    // Up and down move by one row: with 4 columns they step by -4 and 4. On the turntable they
    // step by one car, like left and right.
    const int columns = turntable ? 1 : _shelf->columns();
    const int by = event.is(Key::right) ? 1 : event.is(Key::left) ? -1 : event.is(Key::down) ? columns : event.is(Key::up) ? -columns : 0;
    return by && step(by, turntable);
}

// True even at the end of the shelf, where nothing moves, so that an arrow key still counts as
// used.
bool UnifiedShopUI::step(int by, bool around) {
    if (const std::string to = _shelf->beside(_selected, by, around); !to.empty()) {
        pick(to);
        _shelf->reveal(to);
    }
    return true;
}

void UnifiedShopUI::pick(const std::string& key) {
    if (held_by_guide(key)) return;
    // Choosing the same thing again keeps the quantity already set.
    if (key != _selected) _qty = 1;
    _selected = key;
    if (!waiting()) _status = {};
    if (const ShopEntry* entry = selected(); entry && _shop == "clothing" && !waiting()) {
        const GameNet& net = game_net(this);
        // A click only changes the draft that the figure wears; nothing is bought. While a
        // purchase is waited for the draft stays as it was sent.
        _draft = Boutique::with(_draft, *entry, net.me);
        // Said only of a piece that is now on the figure and not among what one really wears, so
        // not when it was just taken off.
        if (Boutique::wears(_draft, *entry) && !Boutique::wears(Boutique::worn(net.me), *entry))
            _status = {"ui.shop.trying", {entry->name}};
        _fitting->try_on(_draft);
    }
    refresh();
}

void UnifiedShopUI::set_tab(Id tab) {
    if (const ShopEntry* entry = guided()) {
        // No card has an empty key, so this refuses the tab and says what the guide wants instead.
        if (tab != entry->category && held_by_guide({})) return;
        if (tab == _tab && _selected == entry->key) return;  // already chosen, and as many as he came for
    }
    _tab = tab;
    // With the choice empty, fill_cards() picks a card of the new tab.
    _selected.clear();
    _qty = 1;
    if (!waiting()) _status = {};
    _tabs->choose(tab);
    _shelf->set_offset({0, 0});
    refresh();
}

void UnifiedShopUI::set_qty(int64_t qty) {
    const ShopEntry* entry = selected();
    // Without a choice only the general limit applies; refresh() cuts the number again once there
    // is an entry.
    _qty = std::clamp<int64_t>(qty, 1, entry ? qty_cap(*entry) : QTY_MAX);
    refresh();
}

void UnifiedShopUI::remove_from_cart(Id item) {
    std::erase_if(_cart, [&](const ItemLine& line) { return line.item_id == item; });
    _status = {};  // it says what was added
    refresh();
}

// --- the guide ---

// What he came for, while this shop has it and he can pay for it: that is sold first.
const ShopEntry* UnifiedShopUI::guided() const {
    // The word spawn stands for anything in the garage category, other ids for the item itself.
    // With no guide nothing matches.
    const auto found = std::find_if(_entries.begin(), _entries.end(), [this](const ShopEntry& entry) {
        return _guided == id("spawn") ? entry.category == id("garage") : _guided && entry.item == _guided;
    });
    // Only the first match is considered. If it is locked or costs more than the gold at hand the
    // result is null, and every other choice is free again, so nobody is stuck with a thing he
    // cannot buy.
    return found == _entries.end() || found->locked() || found->price > game_net(this).me.gold ? nullptr : &*found;
}

// True when the choice must be refused; the status then names the thing that comes first. The
// guided thing itself always passes.
bool UnifiedShopUI::held_by_guide(const std::string& key) {
    const ShopEntry* entry = guided();
    if (!entry || entry->key == key) return false;
    _status = {"ui.shop.guide_only", {entry->name}};
    refresh_soon();
    return true;
}

bool UnifiedShopUI::prepare_tutorial_target(Id target, int count) {
    // Kept even when this returns false: guided() finds the thing later, once there is enough
    // gold.
    _guided = target;
    const ShopEntry* found = guided();
    if (!found) return false;
    const ShopEntry entry = *found;  // choosing it makes the list anew
    if (entry.category != _tab) set_tab(entry.category);
    if (_selected != entry.key) pick(entry.key);
    // No more than the gold pays for: of 5 wanted at 30 each, 100 gold allows 3. A price of 0 is
    // counted as 1, to avoid dividing by zero.
    if (count > 1) set_qty(std::min<int64_t>(count, game_net(this).me.gold / std::max<int64_t>(1, entry.price)));
    _shelf->reveal(entry.key);
    refresh_soon();  // the rest turns pale
    return true;
}

// Gives the button only when pressing it would act on the guided thing: it must be the chosen one,
// and the button enabled. Otherwise null.
Control* UnifiedShopUI::tutorial_target(Id) {
    const ShopEntry* entry = guided();
    return entry && entry->key == _selected && !_inspector->primary()->disabled() ? _inspector->primary() : nullptr;
}
