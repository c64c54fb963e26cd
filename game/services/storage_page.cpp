// The warehouse and the silo as a page.
#include "game/common/session_service.h"
#include "game/services/storage_ui.h"
#include "game/ui_kit/icon_catalog.h"
#include "game/ui_kit/numpad.h"
#include "rules/freshness.h"
#include "rules/item_lines.h"
#include "rules/truck_cargo.h"
#include "session/plots.h"

#include <algorithm>

// Packs the figures, the rows and the fixed words of the open store into one JSON object. It works
// from the plot data and not from the Row widgets, so it does not depend on refresh_rows().
// Without a chosen slot or a session the object is empty.
Json StorageUI::page_snapshot() {
    if (_slot < 0 || !game_net_if_any(this)) return Json::object();
    const Plots& plots = game_net(this).plots;
    const PlotFacility store = plots.get_plot_facility(_slot);
    const int64_t used = _silo ? store.silo_used : store.storage_used;
    // At least 1, because the share below divides by it: a capacity of 0 with nothing stored gives
    // 0 / 1, an empty bar.
    const int64_t room = std::max<int64_t>(1, _silo ? store.silo_capacity : store.storage_capacity);
    // Both stay false for the silo, which then gets the words for no cooling and cold_on false.
    const bool days = !_silo && store.cold_tier == "days", hours = !_silo && store.cold_tier == "hours";

    Json items = Json::list();
    std::vector<Id> shown;
    for (const ItemLine& line : plots.get_slot_property(_slot).stored) {
        const Id item = line.item_id;
        if (!item || line.qty <= 0 || TruckCargo::is_silo_item(item) != _silo) continue;
        const int64_t stored = item_qty(plots.get_slot_property(_slot).stored, item);
        // An item may stand on more than one stored line. Its amount is asked of the whole list,
        // and `shown` keeps the second line from making a second row.
        if (stored <= 0 || std::find(shown.begin(), shown.end(), item) != shown.end()) continue;
        shown.push_back(item);
        const bool fresh = !_silo && Freshness::spoils(item);
        Json& row = items.add(Json::object());
        row.set("id", item.text());
        row.set("name", UIT::item_label(item).str());
        row.set("qty", stored);
        row.set("perish", fresh);
        row.set("meta", Text(fresh ? "ui.storage.meta_perish" : "ui.storage.meta_units", {stored}).str());
        row.set("icon", IconCatalog::item_page_icon(item));
    }

    Json page = Json::object();
    page.set("kind", _silo ? "silo" : "warehouse");
    page.set("head", IconCatalog::item_page_icon(picture()));
    page.set("cap", Text("ui.storage.cap", {used, room}).str());
    // A share from 0 to 1, not a percentage: 150 of 200 gives 0.75, and 250 of 200 is cut from
    // 1.25 to 1, while the words in "cap" still say 250.
    page.set("pct", std::clamp(static_cast<double>(used) / static_cast<double>(room), 0.0, 1.0));
    page.set("types", shown.empty() ? "" : Text("ui.storage.types", {shown.size()}).str());
    page.set("cold", Text(days ? "ui.storage.cold_industrial" : hours ? "ui.storage.cold_fridge" : "ui.storage.cold_none").str());
    page.set("cold_on", days || hours);
    page.set("status", status().str());  // how the last taking out went
    page.set("items", std::move(items));
    page.set("copy",
             page_copy({{"title", _silo ? "ui.storage.silo" : "ui.storage.warehouse"},
                        {"sub", keeps()},
                        {"hint", hint()},
                        {"empty", "ui.storage.empty"},
                        {"close", "ui.page.close"},
                        {"take", "ui.storage.take"},
                        {"take_n", "ui.storage.take_n"},
                        {"half", "ui.storage.half"},
                        {"all", "ui.storage.all"},
                        {"search", "ui.storage.search"},
                        {"pick", "ui.storage.pick"}}));
    return page;
}

void StorageUI::page_deed(const PageDeed& deed) {
    std::string_view item, qty;
    // For "all" the page names only the item, and take_all() works out the amount. For "take" the
    // rest is split into item and amount; an amount that typed_amount() cannot read becomes 0,
    // which take() ignores.
    if (deed.command == "all") take_all(Id::of(deed.rest));
    else if (deed.command == "take" && deed.split(item, qty, true)) take(Id::of(item), typed_amount(this, std::string(qty)).value_or(0));
}
