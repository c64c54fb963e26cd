// Barter and gifts as a page.
#include "game/common/session_service.h"
#include "game/items/trade_ui.h"
#include "game/ui_kit/icon_catalog.h"
#include "game/ui_kit/numpad.h"
#include "game/ui_kit/widgets.h"
#include "rules/item_lines.h"
#include "rules/items.h"
#include "rules/own_player.h"

#include <algorithm>

// `own` is passed on as "rm" in each row. Lines without an item or with no quantity are left out.
static Json offer_rows(const std::vector<ItemLine>& items, bool own) {
    Json rows = Json::list();
    for (const ItemLine& line : items) {
        if (!line.item_id || line.qty <= 0) continue;
        Json& row = rows.add(Json::object());
        row.set("id", line.item_id.text());
        row.set("name", UIT::item_label(line.item_id).str());
        row.set("qty", line.qty);
        row.set("icon", IconCatalog::item_page_icon(line.item_id));
        row.set("rm", own);
    }
    return rows;
}

Json TradeUI::page_snapshot() {
    // Indexed by the mode's number, so the order must be that of Mode, as with the titles in
    // refresh().
    static constexpr const char* MODES[] = {"", "pick", "invite", "trade", "gift"};
    const OwnPlayer& me = game_net(this).me;
    const bool gift = _mode == Mode::gift;
    Json bag = Json::list();
    for (const ItemLine& line : me.inventory) {
        if (line.qty <= 0 || !InvCatalog::is_tradeable(line.item_id)) continue;
        // In a barter an item wholly offered leaves the list; in a gift it stays with 0 left, so
        // that its "give" can still be seen and changed. With 5 held and 2 given, "left" is 3 in
        // both, but the text in "add" names 3 in a barter and 5 in a gift.
        const int64_t give = item_qty(_mine, line.item_id), left = line.qty - give;
        if (left <= 0 && !gift) continue;
        const Text name = UIT::item_label(line.item_id);
        Json& row = bag.add(Json::object());
        row.set("id", line.item_id.text());
        row.set("name", name.str());
        row.set("left", left);
        row.set("have", line.qty);
        row.set("give", give);
        row.set("icon", IconCatalog::item_page_icon(line.item_id));
        row.set("add", Text("ui.trade.add_item", {name, gift ? line.qty : left}).str());
    }
    const auto state = [](bool confirmed) { return Text(confirmed ? "ui.trade.ready" : "ui.trade.waiting_status"); };
    Json page = Json::object();
    page.set("mode", MODES[static_cast<size_t>(_mode)]);
    page.set("gold_icon", page_picture(IconCatalog::hud_png_path("gold")));
    page.set("my_gold", _my_gold);
    page.set("their_gold", _their_gold);
    // The same upper bound as in set_gold(): a sum already put down stays allowed even if the
    // purse now holds less.
    page.set("gold_max", std::max(me.gold, _my_gold));
    page.set("you_ok", _i_confirmed);
    page.set("they_ok", _they_confirmed);
    // Asks has_seen() and not may_confirm(): a press while the own offer is still under way is not
    // lost, since confirm() notes it and on_update() sends it later. Taking back is possible at
    // any time.
    page.set("can_confirm", _i_confirmed || has_seen());
    page.set("mine", offer_rows(_mine, true));
    page.set("theirs", offer_rows(_theirs, false));
    page.set("inv", std::move(bag));
    page.set("copy",
             page_copy({{"title", "ui.trade.title"},
                        {"close", "ui.trade.cancel"},
                        {"with", {"ui.trade.with", {_name}}},
                        {"trade_btn", "ui.trade.trade_btn"},
                        {"gift_btn", "ui.trade.gift_btn"},
                        {"wants", {"ui.trade.wants", {_name}}},
                        {"accept", "ui.trade.accept"},
                        {"reject", "ui.trade.reject"},
                        {"barter", {"ui.trade.barter_with", {_name}}},
                        {"yours", {"ui.trade.side_gold", {Text("ui.trade.your_offer"), grouped(_my_gold)}}},
                        {"theirs", {"ui.trade.side_gold", {Text("ui.trade.their_offer"), grouped(_their_gold)}}},
                        {"your_gold", "ui.trade.your_gold"},
                        {"status", {"ui.trade.status", {state(_i_confirmed), state(_they_confirmed)}}},
                        {"confirm", _i_confirmed ? "ui.trade.unconfirm" : "ui.trade.confirm"},
                        {"empty", "ui.trade.empty"},
                        {"add_inv", "ui.trade.add_inv"},
                        {"gift_to", {"ui.trade.gift_to", {_name}}},
                        {"gift_hint", "ui.trade.gift_hint"},
                        {"gold", "ui.trade.gold"},
                        {"send_gift", "ui.trade.send_gift"}}));
    return page;
}

// Runs what the page asks for through the same methods as the window's buttons. Each command
// counts only in the mode it belongs to, so one that arrives after the screen has changed does
// nothing.
void TradeUI::page_deed(const PageDeed& deed) {
    const bool composing = _mode == Mode::trade || _mode == Mode::gift;
    std::string_view how, item;
    if (deed.command == "pick" && _mode == Mode::pick) {
        if (deed.rest == "trade") invite();
        else if (deed.rest == "gift") show_mode(Mode::gift);
    } else if (deed.command == "invite" && _mode == Mode::invite) {
        if (deed.rest == "ok") accept();
        else if (deed.rest == "no") close_by_key();
    } else if (deed.command == "confirm" || deed.command == "unconfirm") {
        // The command must fit the present state. Otherwise a "confirm" pressed just before the
        // state changed would turn into its opposite, as confirm() does both.
        if (_mode == Mode::trade && _i_confirmed == (deed.command == "unconfirm")) confirm();
    } else if (deed.command == "gold" && composing) {
        const auto gold = typed_amount(this, std::string(deed.rest));
        // With 300 gold in the purse and none put down, a typed 500 is held and then cut to 300 by
        // set_gold(). The next confirm() or send_gift() stops once, so that the player sees the
        // 300 first. What is no number leaves the old sum but is held as well.
        _gold_held = !gold || *gold > game_net(this).me.gold;
        if (gold) set_gold(*gold);
    } else if ((deed.command == "offer" || deed.command == "gift") && composing) {
        if (deed.rest == "send" && _mode == Mode::gift) send_gift();
        else if (!deed.split(how, item)) return;
        else if (how == "add") offer(Id::of(item), 1);
        else if (how == "less") offer(Id::of(item), -1);
        else if (how == "rm") offer(Id::of(item), -game_net(this).me.inventory_qty(Id::of(item)));
    }
}
