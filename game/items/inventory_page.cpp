// The bag as a page.
#include "game/common/session_service.h"
#include "game/items/inventory_ui.h"
#include "game/items/item_inspector.h"
#include "game/thumbnails/thumbnails.h"
#include "rules/crops.h"
#include "session/profile.h"

#include <algorithm>

namespace {

// What has no flat icon is known by its model.
std::optional<ThumbKind> model_kind(std::string_view item) {
    static constexpr std::pair<std::string_view, ThumbKind> KINDS[] = {
        {"tool_", ThumbKind::tool},     {"implement_", ThumbKind::implement}, {"building_", ThumbKind::building},
        {"animal_", ThumbKind::animal}, {"tile_", ThumbKind::tile},           {"seed_", ThumbKind::seed},
    };
    // No start in the list is the beginning of another, so the order of the rows does not matter.
    for (const auto& [start, kind] : KINDS)
        if (item.starts_with(start)) return kind;
    return {};
}

// The tabs a page may ask for: page_deed() takes no others, and page_snapshot() looks up the
// current one here.
constexpr IdName TABS[] = {"all", "tools", "seeds", "materials"};

const char* use_name(ItemUse use) {
    // Indexed by the value of ItemUse, so the names must stand in the order of that enum, and a
    // new use needs its name here.
    static constexpr const char* NAMES[] = {"", "eat", "field", "equip", "seed", "plot", "build"};
    return NAMES[static_cast<size_t>(use)];
}

}  // namespace

Json InventoryUI::page_row(const ItemLine& line) {
    const OwnPlayer& me = game_net(this).me;
    const Id item = line.item_id;
    std::string icon = IconCatalog::item_page_icon(item);
    // A model is looked for only when there is no flat icon. With an icon, kind stays empty, and
    // that also keeps "glb" false below.
    const auto kind = icon.empty() ? model_kind(item.text()) : std::nullopt;
    if (kind) icon = Thumbnails::png_address(*this, *kind, item);
    const char* rarity = ItemInspect::rarity(item);
    Json stats = Json::list();
    for (const auto& [label, value] : ItemInspect::stats(me, item, line.qty)) {
        Json& row = stats.add(Json::object());
        row.set("k", label.str());
        row.set("v", value.str());
    }
    // Stays an empty object for an item without a use, so the page gets neither id nor label for
    // it.
    Json use = Json::object();
    if (const ItemUse what = use_of(item); what != ItemUse::none) {
        const ItemDeed deed = deed_of(me, item);
        use.set("id", use_name(what));
        use.set("label", deed.text.str());
        if (!deed.tip.empty()) use.set("tip", deed.tip.str());
        use.set("main", deed.main);
        use.set("built", is_built(what));
    }
    Json row = Json::object();
    row.set("id", item.text());
    row.set("name", UIT::item_label(item).str());
    row.set("qty", line.qty);
    // True only for an item known by its model for which no picture address came back. It has to
    // be read before the next line moves the icon away.
    row.set("glb", icon.empty() && kind);
    row.set("icon", std::move(icon));
    row.set("rarity", rarity);
    row.set("rarity_lbl", ItemInspect::rarity_label(rarity).str());
    row.set("desc", ItemInspect::description(item).str());
    row.set("sell", ItemInspect::worth(item));
    row.set("stats", std::move(stats));
    // Narrower than the mark in fill_grid(), which compares with preferred_seed alone: here the
    // item must also be a seed of a ground crop.
    row.set("seed_e", CropCatalog::is_ground_crop_seed(item) && item == me.preferred_seed);
    row.set("use", std::move(use));
    return row;
}

Json InventoryUI::page_snapshot() {
    // Without a session the page gets an object that has no "ready".
    if (!game_net_if_any(this)) return Json::object();
    const OwnPlayer& me = game_net(this).me;
    // Comes before entries(), so that items just received already have their place in _order and
    // are not sorted by their text this once.
    take_new_items();
    Json items = Json::list();
    for (const ItemLine& line : entries()) items.add(page_row(line));
    // Counts the whole bag, whatever tab is chosen, while the items above are those of the tab
    // only. At level 1 there is room for 30: with 30 kinds the page is told "full", with 31 "full"
    // and "overflow".
    const auto used = std::count_if(me.inventory.begin(), me.inventory.end(),
                                    [](const ItemLine& line) { return line.item_id && line.qty > 0; });
    const int room = slots_for_level(me.level);

    Json page = Json::object();
    page.set("ready", true);
    page.set("gold", me.gold);
    page.set("cap", room);
    page.set("slots", Text("ui.inv.subtitle_slots", {used, room}).str());
    page.set("overflow", used > room);
    page.set("full", used >= room);
    page.set("xp", Text("ui.inv.level_xp", {me.level, me.xp}).str());
    // The result of the search is used without a test for the end, so _tab must always be one of
    // TABS.
    page.set("tab", std::find(std::begin(TABS), std::end(TABS), _tab)->text);
    page.set("sel", _selected.text());
    page.set("head", page_picture(IconCatalog::hud_png_path("bag")));
    page.set("items", std::move(items));
    page.set("copy",
             page_copy({{"title", "ui.inv.title"},
                        {"close", "ui.page.close"},
                        {"hint", "ui.inv.close_hint"},
                        {"pick", "ui.inv.pick_item"},
                        {"sell", "ui.inv.sell_value"},
                        {"ground", "ui.inv.ground"},
                        {"ground_hint", "ui.inv.ground_hint"},
                        {"drop_one", "ui.inv.drop_one"},
                        {"drop_half", "ui.inv.drop_half"},
                        {"drop_all", "ui.inv.drop_all"},
                        {"discard_title", "ui.inv.discard_title"},
                        {"discard_confirm", "ui.inv.discard_confirm"},
                        {"discard_ok", "ui.inv.discard_ok"},
                        {"discard_cancel", "ui.inv.discard_cancel"},
                        {"tab_all", "ui.inv.tab.all"},
                        {"tab_tools", "ui.inv.tab.tools"},
                        {"tab_seeds", "ui.inv.tab.seeds"},
                        {"tab_materials", "ui.inv.tab.materials"}}));
    return page;
}

void InventoryUI::page_deed(const PageDeed& deed) {
    // Each command ends in the same methods that the window's own slots and keys use, except
    // "drop", which goes straight to the profile. A command that is not known, or whose parts do
    // not split, does nothing.
    std::string_view first, second;
    if (deed.command == "tab") {
        for (const IdName& tab : TABS)
            if (tab.text == deed.rest) set_tab(tab);
    } else if (deed.command == "sel") {
        select(Id::of(deed.rest));
    } else if (deed.command == "swap" && deed.split(first, second) && !first.empty()) {
        // Only the first id is tested here. If the second is empty, swap_ids() gives the order
        // back as it was.
        swap(Id::of(first), Id::of(second));
    } else if (deed.command == "use") {
        use(Id::of(deed.rest));
    } else if (deed.command == "build") {
        build_chosen();
    } else if (deed.command == "drop" && deed.split(first, second, true)) {
        // The page has asked already.
        if (const int64_t qty = PageDeed::number(second); qty > 0 && !first.empty())
            game_net(this).profile.request_discard(Id::of(first), qty);
    }
}
