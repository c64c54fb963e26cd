#include "game/services/truck_cargo_ui.h"

#include "game/common/driving.h"
#include "game/common/session_service.h"
#include "game/services/service_window.h"
#include "game/ui_kit/fold_box.h"
#include "game/ui_kit/game_toast.h"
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

TruckCargoUI::TruckCargoUI()
    : GameWindow("TruckCargoUI",
                 {.title = "ui.truck.load.storage", .icon = "box", .width = 620, .height = 600, .layer = 17, .close_on_ground = true}) {
    run_frames();
}

void TruckCargoUI::ready() {
    GameNet* net = game_net_if_any(this);
    if (!net) return;
    net->action_ok.connect(this, [this](Id op, const AnswerPatch&) {
        if (op == id("vehicle_load_ok") || op == id("vehicle_sell_ok")) close();
    });
    // Whatever was refused, the player may try again.
    net->refused.connect(this, [this](const std::string&) {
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
    if (_slot < 0 && _place != TruckCargo::LOAD_SOURCE_INVENTORY) {
        const auto bought = TruckCargo::sell_items_for(_place);
        const bool aboard = driven_vehicle(*tree()) &&
            std::any_of(bought.begin(), bought.end(), [&](Id item) { return net->vehicles.vehicle_cargo_qty(item) > 0; });
        _mode = aboard ? Mode::sell : Mode::direct;
        if (!aboard && driven_vehicle(*tree()) &&
            std::any_of(bought.begin(), bought.end(), [&](Id item) { return net->me.inventory_qty(item) > 0; }))
            toast(this, ToastKind::info, "ui.truck.unload.inv");
    }
    set_title(_mode == Mode::load ? TruckCargo::load_source_title(_place) : TruckCargo::sell_site_title(_place, _mode == Mode::direct));
    open();
    net->telemetry.report_ui("menu", _mode == Mode::load ? "truck_load" : _mode == Mode::sell ? "truck_sell" : "direct_sell");
    return true;
}

void TruckCargoUI::on_close() {
    if (_left_s > 0) toast(this, ToastKind::warn, "ui.truck.half_done");
    _left_s = _silent_s = 0;
    _asked = false;
}

Id TruckCargoUI::vehicle() const { return game_net(this).vehicles.vehicle_spawn.vehicle_id; }

TruckCargo::Items TruckCargoUI::items() const {
    return _mode == Mode::load ? TruckCargo::load_items_for(_place, vehicle()) : TruckCargo::sell_items_for(_place);
}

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

int64_t TruckCargoUI::most(Id item) const {
    if (_mode == Mode::direct) return there(item);
    const int pack = TownEconomy::pack_size(item);
    const int64_t packs = pack > 0 ? there(item) / pack : 0;
    if (_mode == Mode::sell) return packs;
    int64_t others = chosen_kg();
    for (const auto& [chosen, count] : _chosen)
        if (chosen == item) others -= TruckCargo::pack_weight(item, count);
    return std::min(packs, TruckCargo::max_packs_for_item(item, capacity() - game_net(this).vehicles.vehicle_cargo_weight() - others));
}

int64_t TruckCargoUI::gold_of(Id item, int64_t count) const {
    const GameNet& net = game_net(this);
    const Market market{&net.world.market_stock, net.world.world_event};
    if (_mode == Mode::direct) return TownEconomy::direct_total_gold(item, count, market);
    return count > 0 ? TownEconomy::sell_total_gold(item, count * TownEconomy::pack_size(item), market) : 0;
}

void TruckCargoUI::choose(Id item, int64_t count) {
    if (_left_s > 0 || _asked) return;
    count = std::clamp<int64_t>(count, 0, most(item));
    std::erase_if(_chosen, [&](const auto& line) { return line.first == item; });
    if (count > 0) _chosen.emplace_back(item, count);
    refresh_soon();
}

void TruckCargoUI::build(ColumnBox& body) {
    _about = add_paragraph(body, {}, 13);
    _room = add_paragraph(body, {}, 14, UIT::C_HUD_ACCENT);
    auto* scroll = UIT::apply_v_scroll(body.add<ScrollBox>());
    scroll->set_grow(1, 1);
    _list = scroll->add<ColumnBox>(UIT::px(8));
    _hint = add_paragraph(body, {}, 13, UIT::C_DANGER);
    _total = add_label(body, {}, 16, UIT::C_GOLD);
    _bar = body.add<ProgressBar>();
    _bar->set_min_height(UIT::px(10));
    _act = add_button(body, {}, ButtonLook::primary, [this] { act(); });
    _act->set_name("CargoAct");
}

void TruckCargoUI::add_row(Id item) {
    int64_t count = 0;
    for (const auto& [chosen, packs] : _chosen)
        if (chosen == item) count = packs;
    auto* parts = _list->add<Panel>(UIT::pause_hints_box())->add<FoldBox>(UIT::px(8));
    auto* goods = parts->add<RowBox>(UIT::px(8));
    goods->set_grow(1);
    goods->add<ItemSlot>(44.0f)->show_item(item, 1);
    auto* words = goods->add<ColumnBox>(UIT::px(3));
    words->set_grow(1);
    const int pack = TownEconomy::pack_size(item);
    add_label(*words, _mode == Mode::direct ? UIT::item_label(item) : Text("ui.truck.lot", {UIT::item_label(item), pack}), 14);
    Text price{"ui.truck.price_pack", {there(item), most(item), TruckCargo::pack_weight(item, 1)}};
    if (_mode == Mode::direct) price = {"ui.truck.price_u", {there(item), gold_of(item, there(item))}};
    else if (_mode == Mode::sell) price = {"ui.truck.price_lot", {gold_of(item, 1), there(item), most(item)}};
    else if (most(item) == 0) price = {"ui.truck.need_pack", {there(item), pack}};
    add_paragraph(*words, price, 12);
    const std::string name(item.text());
    auto* row = parts->add<RowBox>(UIT::px(8));
    row->set_content_align(Align::end);
    add_button(*row, Text::plain("−"), ButtonLook::secondary, [this, item, count] { choose(item, count - 1); });
    add_label(*row, Text::plain(std::to_string(count)), 16)->set_align(Align::center, Align::center);
    add_button(*row, Text::plain("+"), ButtonLook::secondary, [this, item, count] { choose(item, count + 1); });
    add_button(*row, "ui.truck.max_all", ButtonLook::secondary, [this, item] { choose(item, most(item)); })->set_name("Max_" + name);
}

Text TruckCargoUI::why_empty() const {
    if (_mode == Mode::sell) return "ui.truck.empty.no_cargo";
    if (_mode == Mode::direct) return "ui.truck.empty.no_inv";
    if (_place == TruckCargo::LOAD_SOURCE_INVENTORY) return "ui.truck.empty.no_stone";
    const Property& plot = game_net(this).property(_slot);
    const int used = _place == TruckCargo::LOAD_SOURCE_SILO ? plot.silo_used : plot.storage_used;
    return used > 0 ? Text("ui.truck.empty.stock", {used}) : Text("ui.truck.empty.nothing");
}

void TruckCargoUI::refresh() {
    const GameNet& net = game_net(this);
    _about->set_text(_left_s > 0               ? Text("ui.truck.sub.stay")
                         : _mode == Mode::load ? Text("ui.truck.sub.load")
                         : _mode == Mode::sell ? Text("ui.truck.sub.sell")
                                               : Text("ui.truck.sub.direct", {TownEconomy::DIRECT_SELL_PCT}));
    _list->free_children();
    bool any = false;
    for (const Id item : items())
        if (there(item) > 0) {
            add_row(item);
            any = true;
        }
    if (!any) add_paragraph(*_list, why_empty(), 14);
    const int64_t aboard = net.vehicles.vehicle_cargo_weight(), kg = chosen_kg(), room = capacity();
    const int64_t after = _mode == Mode::load ? aboard + kg : aboard - kg;  // of a sale: what remains
    _room->set_shown(_mode != Mode::direct);
    _room->set_text(after > room ? Text("ui.truck.cap_over", {after, room, after - room})
                                 : Text("ui.truck.cap_ok", {after, room, room - after}));
    _room->set_text_color(after > room ? UIT::C_DANGER : UIT::C_HUD_ACCENT);
    const Text over = _mode == Mode::load ? TruckCargo::overflow_hint(_chosen, room - aboard) : Text();
    _hint->set_shown(!over.empty());
    _hint->set_text(over);
    int64_t gold = 0;
    for (const auto& [item, count] : _chosen) gold += gold_of(item, count);
    _total->set_text(_mode == Mode::load ? Text("ui.truck.sel_kg", {kg}) : Text("ui.truck.total_gold", {gold}));
    const bool busy = _left_s > 0 || _asked;
    _bar->set_shown(_left_s > 0);
    const Text deed = _mode == Mode::direct ? Text("ui.truck.sell_gold", {gold})
        : _mode == Mode::load               ? Text(busy ? "ui.truck.loading" : "ui.truck.load_btn")
                                            : Text(busy ? "ui.truck.selling" : "ui.truck.sell_lot");
    set_deed(_act, deed, !busy && !_chosen.empty() && over.empty());
}

void TruckCargoUI::act() {
    if (_left_s > 0 || _asked || _chosen.empty()) return;
    if (_mode != Mode::direct) {
        _left_s = TruckCargo::LOAD_DURATION_SEC;
        return refresh_soon();
    }
    for (const auto& [item, units] : _chosen) game_net(this).profile.direct_sell(item, units, std::string(_place.text()));
    close();
}

void TruckCargoUI::frame(float delta_s) {
    if (!is_open()) return;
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
    _asked = true;
    _silent_s = 0;
    Vehicles& vehicles = game_net(this).vehicles;
    if (_mode == Mode::load) vehicles.vehicle_load(_slot, lines, std::string(_place.text()));
    else vehicles.vehicle_sell_cargo(lines, std::string(_place.text()));
    refresh_soon();
}

// --- the guide ---

// A first sale comes out of the bag: all there is of the first thing that she means.
bool TruckCargoUI::prepare_tutorial_target(Id target, int) {
    if (!is_open() || _mode == Mode::load) return false;
    const auto bought = items();
    if (_mode == Mode::sell && std::none_of(bought.begin(), bought.end(), [this](Id item) { return most(item) > 0; })) {
        _mode = Mode::direct;
        set_title(TruckCargo::sell_site_title(_place, true));
    }
    if (_mode != Mode::direct) return true;
    const bool wood = target == id("direct_sell_wood");
    const auto meant = std::find_if(bought.begin(), bought.end(), [&](Id item) {
        return there(item) > 0 && (wood ? item == id("item_wood") : item.text().starts_with("crop_"));
    });
    _chosen.clear();
    if (meant != bought.end()) choose(*meant, there(*meant));
    refresh();
    return meant != bought.end();
}
