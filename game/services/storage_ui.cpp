/*
 * Shows what one store of a plot holds, the warehouse or the silo, and takes goods out of it.
 * open_for() sets _slot and _silo, which choose the store for all that follows; refresh() then
 * fills the card and the rows from the session's plot data. The buttons of a Row lead to take() or
 * take_all(), and both end in ask(), so one withdrawal runs at a time and its outcome appears in
 * the status line. Stock is never reduced here; the numbers change only when the plot data does.
 */
#include "game/services/storage_ui.h"

#include "game/common/session_service.h"
#include "game/ui_kit/icon_catalog.h"
#include "game/ui_kit/numpad.h"
#include "game/ui_kit/widgets.h"
#include "rules/freshness.h"
#include "rules/item_lines.h"
#include "rules/own_player.h"
#include "rules/truck_cargo.h"
#include "session/plots.h"
#include "session/telemetry.h"

#include <algorithm>

namespace {

constexpr Color ICE{0.65f, 0.85f, 0.95f};

StyleBox cold_badge(bool cold) {
    return {.fill = cold ? Color(0.12f, 0.22f, 0.28f) : Color(0.18f, 0.14f, 0.1f),
            .border = cold ? Color(0.45f, 0.78f, 0.95f, 0.55f) : UIT::C_HUD_GOLD.with_alpha(0.4f),
            .border_width = 1,
            .radius = 10,
            .margin = {UIT::px(12), UIT::px(6)}};
}

}  // namespace

class StorageUI::Row : public Panel {
public:
    // The deeds below keep a reference to the window. That holds because the row is a child of the
    // window's own list.
    Row(StorageUI& window, Id item) : Panel(UIT::pause_hints_box()), item(item) {
        const std::string name(item.text());
        auto* row = add<RowBox>(UIT::px(UIT::small_screen() ? 6 : 10));
        auto* icon = row->add<Control>();
        const Vec2 size(UIT::px(UIT::small_screen() ? 30 : 40));
        icon->set_min_size(size);
        icon->set_align(Align::center, Align::center);
        IconCatalog::add_centered_item_icon(icon, item, size, 16);
        auto* words = row->add<ColumnBox>(UIT::px(3));
        words->set_grow(1);
        words->set_align(Align::fill, Align::center);
        Label* title = add_label(*words, UIT::item_label(item), 14, UIT::C_LOBBY_CREAM);
        title->set_wrap(UIT::small_screen());
        title->set_ellipsis(!UIT::small_screen());
        _amount = add_label(*words, {}, 13);
        _wanted = row->add<NumberField>(1, 1, 1, "Qty_" + name);
        UIT::apply_field(_wanted);
        _wanted->set_min_width(UIT::px(UIT::small_screen() ? 60 : 76));
        _wanted->set_align(Align::end, Align::center);
        _wanted->set_value(1);
        Numpad::bind(_wanted);
        const auto add_deed = [&](const char* text, ButtonLook look, const char* kind, Callback<void()> deed) {
            Button* button = add_button(*row, text, look, std::move(deed));
            button->set_align(Align::end, Align::center);
            button->set_name(kind + name);
        };
        add_deed("ui.storage.take", ButtonLook::primary, "Take_", [this, &window] {
            // What is being typed must be counted before value() is read. The cap is needed
            // because show_stored() leaves the bounds alone while the field has the focus: with 20
            // typed and the stock since fallen to 12, 12 are taken.
            _wanted->count_typed();
            window.take(this->item, std::min(_wanted->value(), _stored));
        });
        add_deed("ui.storage.all", ButtonLook::secondary, "All_", [this, &window] { window.take_all(this->item); });
    }

    void show_stored(int64_t qty, bool marks_fresh) {
        _stored = qty;
        _amount->set_text({marks_fresh ? "ui.storage.meta_perish" : "ui.storage.meta_units", {qty}});
        _amount->set_text_color(marks_fresh ? ICE : UIT::C_MUTED);
        if (!_wanted->focused()) _wanted->set_bounds(1, qty);  // what is being typed stays
    }

    const Id item;

private:
    Label* _amount;
    NumberField* _wanted;
    int64_t _stored = 0;
};

StorageUI::StorageUI()
    : ServiceWindow("StorageUI",
                    {.title = "ui.storage.warehouse", .icon = "box", .width = 660, .height = 680, .layer = 17, .close_on_ground = true}) {}

bool StorageUI::open_for(const Visit& visit) {
    GameNet* net = game_net_if_any(this);
    if (!net || !net->is_online()) return false;
    const bool silo = visit.detail == "silo";
    // Rows belong to one store, so another slot or the other kind starts with none, while
    // reopening the same store keeps them. The vector holds mere pointers, so the nodes are freed
    // before it is cleared.
    if (silo != _silo || visit.slot != _slot) {
        for (Row* row : _rows) row->free();
        _rows.clear();
    }
    // Set before the title and the icon, since picture() and the choice of title read _silo.
    _slot = visit.slot;
    _silo = silo;
    set_title(_silo ? "ui.storage.silo" : "ui.storage.warehouse");
    set_icon(picture());
    open();
    // The window is already open with the plot data at hand; this asks for the current state.
    net->plots.fetch_plot(_slot);
    net->telemetry.report_ui("menu", _silo ? "storage_silo" : "storage_warehouse");
    return true;
}

void StorageUI::build(ColumnBox& body) {
    // Pointers left from an earlier build would make refresh_rows() believe that their items are
    // shown, and the new list would stay without them.
    _rows.clear();
    _about = add_paragraph(body, {}, 13);
    auto* card = body.add<Panel>(UIT::pause_hints_box())->add<ColumnBox>(UIT::px(8));
    auto* figures = card->add<RowBox>(UIT::px(10));
    _room = add_label(*figures, {}, 14, UIT::C_HUD_ACCENT);
    _room->set_grow(1);
    _kinds = add_label(*figures, {}, 13, UIT::C_MUTED);
    _bar = card->add<ProgressBar>();
    _bar->set_min_height(UIT::px(10));
    _bar->set_box({.fill = {0.05f, 0.12f, 0.08f}, .radius = 6});
    _bar->set_fill({.fill = UIT::C_HUD_ACCENT, .radius = 6});
    _badge = body.add<Panel>(cold_badge(false), "Cold");
    _cold = add_paragraph(*_badge, {}, 13);
    _hint = add_paragraph(body, "ui.storage.hint", 13);
    auto* scroll = body.add<ScrollBox>();
    UIT::apply_v_scroll(scroll);
    scroll->set_grow(1, 1);
    _list = scroll->add<ColumnBox>(UIT::px(8));
    _empty = add_label(*_list, "ui.storage.empty", 14, UIT::C_MUTED);
    _empty->set_text_align(TextAlign::center);
    add_status(body);
}

Id StorageUI::picture() const { return _silo ? id("building_silo_l1") : id("building_storage_l1"); }

Text StorageUI::keeps() const { return _silo ? "shop.desc.silo_l1" : "shop.desc.storage_l1"; }

// Not for whoever carries only what belongs into the other store: on the ring nothing would happen.
Text StorageUI::hint() const {
    const auto& bag = game_net(this).me.inventory;
    const bool grain = TruckCargo::has_any(bag, TruckCargo::silo_items()), other = TruckCargo::has_any(bag, TruckCargo::warehouse_items());
    // grain != other means that goods for just one store are carried. With grain alone at the
    // warehouse, grain is true and _silo false, so the hint is empty; with both kinds or neither
    // it stays.
    return grain != other && grain != _silo ? Text() : Text("ui.storage.hint");
}

void StorageUI::refresh() {
    if (!game_net_if_any(this) || _slot < 0) return;
    refresh_card();
    refresh_rows();
}

void StorageUI::refresh_card() {
    const PlotFacility store = game_net(this).plots.get_plot_facility(_slot);
    const int64_t used = _silo ? store.silo_used : store.storage_used;
    const int64_t room = std::max<int64_t>(1, _silo ? store.silo_capacity : store.storage_capacity);
    _about->set_text(keeps());
    _hint->set_shown(!hint().empty());
    _room->set_text({"ui.storage.cap", {used, room}});
    _bar->set_value(static_cast<float>(used) / static_cast<float>(room));
    // An empty tier means no cooling. Of the others "days" gets the industrial words and the rest
    // those of the fridge. The badge is hidden for the silo, so its words do not matter there.
    const bool cold = !store.cold_tier.empty();
    _badge->set_shown(!_silo);
    _badge->set_box(cold_badge(cold));
    _cold->set_text(store.cold_tier == "days" ? "ui.storage.cold_industrial" : cold ? "ui.storage.cold_fridge" : "ui.storage.cold_none");
    _cold->set_text_color(cold ? Color(0.75f, 0.92f, 1) : UIT::C_HUD_GOLD);
}

// Rows stay where they are while their numbers change, and new kinds come last.
void StorageUI::refresh_rows() {
    const Plots& plots = game_net(this).plots;
    std::erase_if(_rows, [&](Row* row) {
        const bool gone = item_qty(plots.get_slot_property(_slot).stored, row->item) <= 0;
        // The node is freed and its pointer erased in the same step; a pointer left in _rows would
        // be used again by the loops below.
        if (gone) row->free();
        return gone;
    });
    for (const ItemLine& line : plots.get_slot_property(_slot).stored) {
        if (!line.item_id || line.qty <= 0 || TruckCargo::is_silo_item(line.item_id) != _silo) continue;
        // Only an item without a row gets one, so two stored lines of the same item share it.
        const bool shown = std::any_of(_rows.begin(), _rows.end(), [&](const Row* row) { return row->item == line.item_id; });
        if (!shown) _rows.push_back(_list->add<Row>(*this, line.item_id));
    }
    // Old and new rows alike get their numbers here. A new Row has no amount text and a stock of 0
    // until this call, so it must come after the rows are added.
    for (Row* row : _rows)
        row->show_stored(item_qty(plots.get_slot_property(_slot).stored, row->item), !_silo && Freshness::spoils(row->item));
    _empty->set_shown(_rows.empty());
    _kinds->set_text(_rows.empty() ? Text() : Text("ui.storage.types", {_rows.size()}));
}

void StorageUI::take_all(Id item) {
    const OwnPlayer& me = game_net(this).me;
    const int64_t stored = item_qty(game_net(this).property(_slot).stored, item), room = me.carry_capacity() - me.carry_weight_used();
    // With 30 stored, a capacity of 50 and 38 in use, room is 12 and 12 are asked for. With a full
    // bag the 1 still sends a request, so the press does not go without an answer. With nothing
    // stored the result is 0, and take() drops it.
    take(item, std::min(stored, std::max<int64_t>(1, room)));
}

void StorageUI::take(Id item, int64_t qty) {
    // Has to come before ask(), which would otherwise put the window into waiting for a withdrawal
    // of nothing.
    if (qty <= 0) return;
    // In the toast's words, which is then not shown.
    ask("ui.storage.taking", id("withdraw_ok"), {"ui.toast.wh_withdraw", {item_name(item), qty}},
        [this, item, qty] { game_net(this).plots.withdraw_storage(_slot, item, qty); });
}
