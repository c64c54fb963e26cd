/*
 * Lets the player choose amounts of goods and then loads them into the vehicle, sells them out of
 * it, or sells them straight from the bag. open_for settles which of the three modes holds, and
 * changes of an amount go through choose, which has the window redrawn. Loading and selling by the
 * lot take two stages: act starts a countdown, and when frame has run it down the request is sent
 * and _asked is set until an answer, a refusal or a long silence. During both, under_way blocks
 * new choices and makes market return the agreed prices. A direct sale is sent at once and closes
 * the window.
 */
#include "game/services/truck_cargo_ui.h"

#include "game/common/driving.h"
#include "game/common/session_service.h"
#include "game/services/service_window.h"
#include "game/ui_kit/fold_box.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/numpad.h"
#include "game/ui_kit/widgets.h"
#include "rules/economy.h"
#include "rules/item_lines.h"
#include "session/profile.h"
#include "session/telemetry.h"
#include "session/vehicles.h"
#include "session/world.h"

#include <algorithm>

namespace {

constexpr float PATIENCE_S = 10;  // with a server that says nothing

}  // namespace

// One kind of goods in the list. It keeps no amount of its own: buttons and field hand their wish
// to TruckCargoUI::choose, and show writes back what came of it.
class TruckCargoUI::Row : public Panel {
public:
    Row(TruckCargoUI& window, Id item) : Panel(UIT::pause_hints_box()), item(item) {
        auto* parts = add<FoldBox>(UIT::px(8));
        auto* goods = parts->add<RowBox>(UIT::px(8));
        goods->set_grow(1);
        goods->add<ItemSlot>(44.0f)->show_item(item, 1);
        auto* words = goods->add<ColumnBox>(UIT::px(3));
        words->set_grow(1);
        words->set_min_width(UIT::px(170));  // where there is less room, the buttons go below
        const Text name = UIT::item_label(item);
        // The wording is fixed here by the mode of the moment, with the lot size or without.
        // Whoever changes _mode must call forget_rows, or old rows keep the wrong words.
        add_label(*words, window._mode == Mode::direct ? name : Text("ui.truck.lot", {name, TownEconomy::pack_size(item)}), 14);
        _price = add_paragraph(*words, {}, 12);
        auto* row = parts->add<RowBox>(UIT::px(8));
        row->set_content_align(Align::end);
        // wanted is worked out at the press, not when the row is built. It may overshoot, as
        // choose clamps it: minus at 0 asks for -1 and gets 0. The field loses the focus first,
        // because show leaves a focused field alone and the new number would not appear.
        const auto add_step = [&](const Text& text, auto wanted) {
            return add_button(*row, text, ButtonLook::secondary, [this, &window, wanted] {
                _count->unfocus();
                window.choose(this->item, wanted(window));
            });
        };
        add_step(Text::plain("−"), [item](const TruckCargoUI& w) { return w.chosen(item) - 1; });
        // The bounds of 0 and 0 hold until the first show sets the real ones.
        _count = row->add<NumberField>(0, 0, 1, "Count_" + std::string(item.text()));
        UIT::apply_field(_count);
        _count->set_min_width(UIT::px(64));
        _count->set_align(Align::center, Align::center);
        _count->set_counts_at_once(true);
        _count->value_changed.connect(this, [this, &window](int64_t count) { window.choose(this->item, count); });
        Numpad::bind(_count);
        add_step(Text::plain("+"), [item](const TruckCargoUI& w) { return w.chosen(item) + 1; });
        add_step("ui.truck.max_all", [item](const TruckCargoUI& w) { return w.most(item); })->set_name("Max_" + std::string(item.text()));
    }

    void show(const TruckCargoUI& window) {
        // Judged by on_offer and not by most, so a full truck does not fade goods that are there
        // in whole lots.
        set_opacity(window.on_offer(item) > 0 ? 1.0f : 0.55f);  // too little for a lot is found at a glance
        _price->set_text(window.price_line(item));
        _count->set_bounds(0, window.most(item));
        // A field in use is not overwritten, or a refresh would change the number under the
        // player's fingers.
        if (!_count->focused()) _count->set_value(window.chosen(item));
    }

    const Id item;

private:
    Label* _price;
    NumberField* _count;
};

TruckCargoUI::TruckCargoUI()
    : GameWindow("TruckCargoUI",
                 {.title = "ui.truck.load.storage", .icon = "box", .width = 680, .height = 600, .layer = 17, .close_on_ground = true}) {
    run_frames();
}

void TruckCargoUI::ready() {
    GameNet* net = game_net_if_any(this);
    if (!net) return;
    // The answer to a request comes after the countdown has reached 0, so this close does not set
    // off the warning in on_close.
    net->action_ok.connect(this, [this](Id op, const AnswerPatch&) {
        if (op == id("vehicle_load_ok") || op == id("vehicle_sell_ok")) close();
    });
    // Whatever was refused, the player may try again.
    net->refused.connect(this, [this](const std::string&) {
        // Unlocks the window but keeps _chosen, so the same goods can be sent again with one
        // press.
        _asked = false;
        if (is_open()) refresh_soon();
    });
}

bool TruckCargoUI::open_for(const Visit& visit) {
    GameNet* net = game_net_if_any(this);
    if (!net || !net->is_online()) return false;
    _slot = visit.slot;
    _place = Id::of(visit.detail);
    _chosen.clear();
    _mode = Mode::load;
    _brings_nothing = false;
    // A slot, or the bag as source, means loading. Otherwise the place is a buyer: if the driven
    // vehicle carries anything it buys, the cargo is sold by the lot, else the bag is sold
    // directly. A truck with stone alone at a place that buys grain thus ends up in a direct sale.
    if (_slot < 0 && _place != TruckCargo::LOAD_SOURCE_INVENTORY) {
        const auto bought = TruckCargo::sell_items_for(_place);
        const bool aboard = driven_vehicle(*tree()) &&
            std::any_of(bought.begin(), bought.end(), [&](Id item) { return net->vehicles.vehicle_cargo_qty(item) > 0; });
        _mode = aboard ? Mode::sell : Mode::direct;
        // Set when somebody drove here with nothing aboard that the place buys, though the bag has
        // some of it. answer then explains why the bag is being sold.
        _brings_nothing = !aboard && driven_vehicle(*tree()) && TruckCargo::has_any(net->me.inventory, bought);
    }
    set_title(_mode == Mode::load ? TruckCargo::load_source_title(_place) : TruckCargo::sell_site_title(_place, _mode == Mode::direct));
    // Rows left from an earlier visit may carry another mode's wording.
    forget_rows();
    open();
    if (_brings_nothing) toast(this, ToastKind::info, answer());
    net->telemetry.report_ui("menu", _mode == Mode::load ? "truck_load" : _mode == Mode::sell ? "truck_sell" : "direct_sell");
    return true;
}

Text TruckCargoUI::answer() const { return _brings_nothing ? Text("ui.truck.unload.inv") : Text(); }

void TruckCargoUI::on_close() {
    // With time left on the countdown nothing has been sent yet, so closing calls the whole deed
    // off. Once the request is out, _left_s is 0 and closing says nothing and takes nothing back.
    if (_left_s > 0) toast(this, ToastKind::warn, "ui.truck.half_done");
    _left_s = _silent_s = 0;
    _asked = false;
}

Id TruckCargoUI::vehicle() const { return game_net(this).vehicles.vehicle_spawn.vehicle_id; }

TruckCargo::Items TruckCargoUI::items() const {
    return _mode == Mode::load ? TruckCargo::load_items_for(_place, vehicle()) : TruckCargo::sell_items_for(_place);
}

// Counts units, not lots, from wherever the mode takes its goods: the vehicle's cargo for a sale
// by the lot, the bag for a direct sale or for loading from it, and the plot's store otherwise.
// Warehouse and silo read the same stored list; items decides which kinds belong to the place.
int64_t TruckCargoUI::there(Id item) const {
    const GameNet& net = game_net(this);
    if (_mode == Mode::sell) return net.vehicles.vehicle_cargo_qty(item);
    const bool bag = _mode == Mode::direct || _place == TruckCargo::LOAD_SOURCE_INVENTORY;
    return bag ? net.me.inventory_qty(item) : item_qty(net.property(_slot).stored, item);
}

int64_t TruckCargoUI::capacity() const {
    return TruckCargo::capacity_kg(vehicle(), game_net(this).vehicles.get_vehicle_upgrade(vehicle()).cargo_pct);
}

int64_t TruckCargoUI::chosen_kg() const {
    int64_t kg = 0;
    for (const auto& [item, packs] : _chosen) kg += TruckCargo::pack_weight(item, packs);
    return kg;
}

// Loading counts what is there; a sale counts just the part that the town will still buy. Lots are
// rounded down: 250 units in lots of 100 make 2, and 50 stay behind. A lot size of 0 gives 0
// instead of a division by zero.
int64_t TruckCargoUI::on_offer(Id item) const {
    const int64_t qty = _mode == Mode::load ? there(item) : game_net(this).world.sellable_qty(item, there(item));
    if (_mode == Mode::direct) return qty;
    const int pack = TownEconomy::pack_size(item);
    return pack > 0 ? qty / pack : 0;
}

int64_t TruckCargoUI::most(Id item) const {
    const int64_t packs = on_offer(item);
    if (_mode != Mode::load) return packs;
    // The item's own choice is taken out of the weight, or it would count against itself. With a
    // capacity of 1000 kg, 200 aboard and 400 chosen, 300 of them of this item, others is 100 and
    // the item may fill 700.
    int64_t others = chosen_kg();
    for (const auto& [chosen, count] : _chosen)
        if (chosen == item) others -= TruckCargo::pack_weight(item, count);
    return std::min(packs, TruckCargo::max_packs_for_item(item, capacity() - game_net(this).vehicles.vehicle_cargo_weight() - others));
}

// While a deed is under way the result points into _agreed_stock. It is no copy: a later agree
// shows through it, and it must not outlive the window.
Market TruckCargoUI::market() const { return under_way() ? Market{&_agreed_stock, _agreed_event} : game_net(this).world.market(); }

void TruckCargoUI::agree() {
    _agreed_stock = game_net(this).world.market_stock;
    _agreed_event = game_net(this).world.world_event;
}

int64_t TruckCargoUI::total(const Market& market) const {
    int64_t gold = 0;
    for (const auto& [item, count] : _chosen) gold += gold_of(item, count, market);
    return gold;
}

// count means units in a direct sale and lots elsewhere, so lots are multiplied first: 3 lots of
// 100 are priced as 300 units.
int64_t TruckCargoUI::gold_of(Id item, int64_t count, const Market& market) const {
    if (_mode == Mode::direct) return TownEconomy::direct_total_gold(item, count, market);
    return count > 0 ? TownEconomy::sell_total_gold(item, count * TownEconomy::pack_size(item), market) : 0;
}

int64_t TruckCargoUI::chosen(Id item) const {
    const auto line = std::find_if(_chosen.begin(), _chosen.end(), [item](const auto& l) { return l.first == item; });
    return line == _chosen.end() ? 0 : line->second;
}

// The refresh is asked for even when the choice is turned down, so that the row goes back to the
// number that holds. The old line is removed before the new one is added, which keeps one line for
// an item, and 0 leaves no line at all. With most at 4, a typed 9 becomes 4.
void TruckCargoUI::choose(Id item, int64_t count) {
    refresh_soon();
    if (under_way()) return;
    count = std::clamp<int64_t>(count, 0, most(item));
    std::erase_if(_chosen, [&](const auto& line) { return line.first == item; });
    if (count > 0) _chosen.emplace_back(item, count);
}

void TruckCargoUI::build(ColumnBox& body) {
    _about = add_paragraph(body, {}, 13);
    _room = add_paragraph(body, {}, 14, UIT::C_HUD_ACCENT);
    auto* scroll = UIT::apply_v_scroll(body.add<ScrollBox>());
    scroll->set_grow(1, 1);
    _list = scroll->add<ColumnBox>(UIT::px(8));
    _rows.clear();
    _empty = add_paragraph(*_list, {}, 14);
    _hint = add_paragraph(body, {}, 13, UIT::C_DANGER);
    _total = add_label(body, {}, 16, UIT::C_GOLD);
    _bar = body.add<ProgressBar>();
    _bar->set_min_height(UIT::px(10));
    _act = add_button(body, {}, ButtonLook::primary, [this] { act(); });
    _act->set_name("CargoAct");
}

// The nodes are freed before the pointers to them are dropped. The next refresh_rows builds new
// rows.
void TruckCargoUI::forget_rows() {
    for (Row* row : _rows) row->free();
    _rows.clear();
}

// They stay where they are while their numbers change, for whoever types in one.
void TruckCargoUI::refresh_rows() {
    // Rows whose goods have run out are freed and taken off in one go, so no later step meets a
    // dangling pointer. New kinds are then added at the end.
    std::erase_if(_rows, [this](Row* row) {
        const bool gone = there(row->item) <= 0;
        if (gone) row->free();
        return gone;
    });
    for (const Id item : items())
        if (there(item) > 0 && std::none_of(_rows.begin(), _rows.end(), [item](const Row* row) { return row->item == item; }))
            _rows.push_back(_list->add<Row>(*this, item));
    for (Row* row : _rows) row->show(*this);
    _empty->set_shown(_rows.empty());
    _empty->set_text(why_empty());
}

// What spoils meanwhile is no longer chosen; with nothing left there is no more to wait for.
void TruckCargoUI::forget_spoiled() {
    // Once the request is out, the choice stays as it was sent.
    if (_asked) return;
    // Trimmed to what is on offer, not to the room in the truck; too much weight shows up in
    // refresh instead. With 3 lots of 100 chosen and the stock down from 320 to 280, 2 remain.
    for (auto& [item, count] : _chosen) count = std::min(count, on_offer(item));
    std::erase_if(_chosen, [](const auto& line) { return line.second <= 0; });
    // Stopping the countdown here keeps frame from sending an empty request.
    if (_chosen.empty()) _left_s = 0;
}

Text TruckCargoUI::price_line(Id item) const {
    const int64_t qty = there(item), sold = most(item);
    const int pack = TownEconomy::pack_size(item);
    // Too little for one lot is told first, since it would also make the number for sale 0 and
    // look like a refusal by the town. When loading, 0 can also mean a full truck, so the second
    // test leaves that mode out.
    if (_mode != Mode::direct && qty < pack) return {"ui.truck.need_pack", {pack, qty}};
    if (_mode != Mode::load && sold <= 0) return "err.el_pueblo_no_recompra_hoy_lo_que_te_vendio";
    if (_mode == Mode::direct) {
        const int64_t gold = gold_of(item, sold, market());
        // With 30 in the bag and 20 of them sellable, the line gets 30, 20, the gold for 20, and
        // the 10 that stay.
        return sold < qty ? Text("ui.truck.price_some", {qty, sold, gold, qty - sold}) : Text("ui.truck.price_u", {qty, gold});
    }
    if (_mode == Mode::sell) return {"ui.truck.price_lot", {gold_of(item, 1, market()), qty, sold}};
    return {"ui.truck.price_pack", {qty, sold, TruckCargo::pack_weight(item, 1)}};
}

Text TruckCargoUI::why_empty() const {
    if (_mode != Mode::load) return Text("ui.truck.takes." + std::string(_place.text()));
    if (_place == TruckCargo::LOAD_SOURCE_INVENTORY) return "ui.truck.empty.no_stone";
    const Property& plot = game_net(this).property(_slot);
    const int used = _place == TruckCargo::LOAD_SOURCE_SILO ? plot.silo_used : plot.storage_used;
    // A used store with no rows holds goods, but none that items lists for this place and vehicle;
    // that is told apart from an empty store.
    return used > 0 ? Text("ui.truck.empty.stock", {used}) : Text("ui.truck.empty.nothing");
}

// The wholesale market buys whole lots out of the bag, all but grain. Stone goes from there into the truck, too.
Text TruckCargoUI::where_lots_pay() const {
    const char* text = _place == TruckCargo::SELL_SITE_GRAIN ? "ui.truck.sub.direct_grain"
        : _place == TruckCargo::SELL_SITE_CONSTRUCTION       ? "ui.truck.sub.direct_stone"
                                                             : "ui.truck.sub.direct";
    return {text, {TownEconomy::DIRECT_SELL_PCT}};
}

// Grain is of the farm, too, and would be looked for in the supermarket's list.
Text TruckCargoUI::sold_elsewhere() const {
    if (_rows.empty() || _mode == Mode::load || _place != TruckCargo::SELL_SITE_SUPERMARKET) return {};
    const auto grain = TruckCargo::sell_items_for(TruckCargo::SELL_SITE_GRAIN);
    // there follows the mode, so this looks into the vehicle or into the bag, whichever is being
    // sold.
    const bool brings = std::any_of(grain.begin(), grain.end(), [this](Id item) { return there(item) > 0; });
    return brings ? Text("err.vende_cereales_en_el_elevador_de_granos") : Text();
}

void TruckCargoUI::refresh() {
    // Comes first, so that rows, weights and gold below count the trimmed choice.
    forget_spoiled();
    const GameNet& net = game_net(this);
    const Text about = _left_s > 0 ? Text("ui.truck.sub.stay")
        : _mode == Mode::load      ? Text("ui.truck.sub.load")
        : _mode == Mode::sell      ? Text("ui.truck.sub.sell")
                                   : where_lots_pay();
    // If 100 gold were agreed and the market now gives 120, the new prices are taken over; at 90
    // the old ones stay. This ends with the countdown, because the total has then been sent.
    if (_left_s > 0 && total(net.world.market()) > total(market())) agree();  // what was agreed may still rise, but never fall
    refresh_rows();
    const Text first = _brings_nothing ? answer() : sold_elsewhere();
    _about->set_text(first.empty() ? about : Text::pattern("%s %s", {first, about}));
    const int64_t aboard = net.vehicles.vehicle_cargo_weight(), kg = chosen_kg(), room = capacity();
    // Loading 300 kg on top of 800 with a capacity of 1000 gives 1100, and the text gets 1100,
    // 1000 and the excess of 100.
    const int64_t after = _mode == Mode::load ? aboard + kg : aboard;  // a sale leaves it aboard until it is done
    _room->set_shown(_mode != Mode::direct);
    _room->set_text(after > room ? Text("ui.truck.cap_over", {after, room, after - room})
                                 : Text("ui.truck.cap_ok", {after, room, room - after}));
    _room->set_text_color(after > room ? UIT::C_DANGER : UIT::C_HUD_ACCENT);
    const Text over = _mode == Mode::load ? TruckCargo::overflow_hint(_chosen, room - aboard) : Text();
    _hint->set_shown(!over.empty());
    _hint->set_text(over);
    const int64_t gold = total(market());
    _total->set_text(_mode == Mode::load ? Text("ui.truck.sel_kg", {kg}) : Text("ui.truck.total_gold", {gold}));
    const bool busy = under_way();
    _bar->set_shown(_left_s > 0);
    const bool none = std::none_of(_rows.begin(), _rows.end(), [this](const Row* row) { return most(row->item) > 0; });
    // The order matters: first that nothing here can be sold, then that nothing is chosen yet, and
    // only then the deed itself. Both early cases are skipped while busy, so the button goes on
    // naming what is under way.
    const Text deed = !busy && none && _mode != Mode::load ? Text("ui.shop.nothing_to_sell")
        : !busy && _chosen.empty() && !_rows.empty()       ? Text(_mode == Mode::load ? "ui.truck.pick_load" : "ui.truck.pick_sell")
        : _mode == Mode::direct                            ? Text("ui.truck.sell_gold", {gold})
        : _mode == Mode::load                              ? Text(busy ? "ui.truck.loading" : "ui.truck.load_btn")
                                                           : Text(busy ? "ui.truck.selling" : "ui.truck.sell_lot");
    set_deed(_act, deed, !busy && !_chosen.empty() && over.empty());
    _act->set_shown(busy || _mode != Mode::load || !_rows.empty());  // the list says that there is nothing to take
}

void TruckCargoUI::act() {
    // Stops a second press from starting the countdown again or sending twice.
    if (under_way() || _chosen.empty()) return;
    if (_mode != Mode::direct) {
        // The prices are copied before the countdown starts, as market reads the copy from then
        // on.
        agree();
        _left_s = TruckCargo::LOAD_DURATION_SEC;
        return refresh_soon();
    }
    // One request for each kind of goods; the window doesn't wait for their answers.
    for (const auto& [item, units] : _chosen) game_net(this).profile.direct_sell(item, units, std::string(_place.text()));
    close();
}

void TruckCargoUI::frame(float delta_s) {
    if (!is_open()) return;
    // Silence is counted only while a request is out. Running out of patience unlocks the window
    // but does not recall the request, so a late success still closes it.
    if (_asked && (_silent_s += delta_s) > PATIENCE_S) {
        _asked = false;
        refresh_soon();
    }
    if (_left_s <= 0) return;
    _left_s = std::max(_left_s - delta_s, 0.0f);
    _bar->set_value(1 - _left_s / TruckCargo::LOAD_DURATION_SEC);
    if (_left_s > 0) return;
    std::vector<CargoPacks> lines;
    for (const auto& [item, packs] : _chosen) lines.push_back({item, static_cast<int32_t>(packs)});
    // Must be set before the request is built: _left_s is already 0, so without _asked under_way
    // would be false and total would be worked out at live prices instead of the agreed ones.
    _asked = true;
    _silent_s = 0;
    Vehicles& vehicles = game_net(this).vehicles;
    if (_mode == Mode::load) vehicles.vehicle_load(_slot, lines, std::string(_place.text()));
    else vehicles.vehicle_sell_cargo(lines, std::string(_place.text()), total(market()));
    refresh_soon();
}

// --- the guide ---

// A first sale comes out of the bag: all there is of the first thing that she means.
bool TruckCargoUI::prepare_tutorial_target(Id target, int) {
    if (!is_open() || _mode == Mode::load) return false;
    const auto bought = items();
    // With nothing aboard that can be sold, the guide falls back to the bag. The rows go too, as
    // they were worded for lots.
    if (_mode == Mode::sell && std::none_of(bought.begin(), bought.end(), [this](Id item) { return most(item) > 0; })) {
        _mode = Mode::direct;
        forget_rows();
        set_title(TruckCargo::sell_site_title(_place, true));
    }
    if (_mode != Mode::direct) return true;
    const bool wood = target == id("direct_sell_wood");
    const auto meant = std::find_if(bought.begin(), bought.end(), [&](Id item) {
        return most(item) > 0 && (wood ? item == id("item_wood") : item.text().starts_with("crop_"));
    });
    if (meant != bought.end()) {
        // Earlier choices are dropped, so that the sale consists of the one thing the guide means.
        _chosen.clear();
        choose(*meant, most(*meant));
    }
    // Done at once and not by refresh_soon, because tutorial_target gives out the button only when
    // it is enabled.
    refresh();
    return meant != bought.end();
}
