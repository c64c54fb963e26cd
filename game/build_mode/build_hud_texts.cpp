// What the panel says: on its cards, in the hint line, in the line below.
#include "engine/gui/gui.h"
#include "game/build_mode/build_hud.h"
#include "game/common/session_service.h"
#include "game/ui_kit/item_purpose.h"
#include "rules/crops.h"
#include "rules/electricity.h"
#include "rules/error_texts.h"
#include "rules/own_player.h"
#include "rules/shop_prices.h"

using PaintCatalog::Tool;

namespace {

// A key or a button of the mouse, as a cap.
std::string cap(const char* key) { return "[back=#1d2a22][color=#ffd23f][b] " + escape_markup(tr(key)) + " [/b][/color][/back]"; }
std::string left_click() { return cap("ui.build.key.left"); }
std::string brush_press() { return cap("ui.build.key.brush"); }  // a finger paints from the first touch
std::string right_click() { return cap("ui.build.key.right"); }

// The result goes into marked text as it is, so callers first pass the name of an item or a typed
// query through escape_markup. The caps of cap() go in unescaped, since their colours have to
// survive.
std::string filled(const char* key, std::vector<TextArg> args) { return tr_format(key, args); }

// It needs a door frame without being the door piece of the kit. The door itself gets its hint
// from default_hint; for a gate that hint stays empty and status() speaks.
bool is_gate(const BuildingDef& def) { return def.requires_door_frame && def.kit_piece != KitPiece::door; }

}  // namespace

// Anything that is not one of the three cell and foundation tools is named as the spray. Both the
// status line and the caption of the brush button take the name from here, so the two agree.
Text BuildHUD::brush_name() const {
    switch (mode()->brush().settings.tool) {
    case Tool::cell: return "ui.build.tool_cell1";
    case Tool::cell3: return "ui.build.tool_cell3";
    case Tool::foundation: return "ui.build.tool_found";
    default: return "ui.build.tool_spray";
    }
}

// The first line that matches wins, so the order is the rule: what a piece needs in order to stand
// comes before what it is for, and general advice comes last. An empty text means that there is
// nothing to say here.
Text BuildHUD::default_hint() const {
    if (mode()->tool() != BuildTool::place && !_expanded) return {};  // the line below says what a click does
    if (_cards->items().empty()) return {};
    // For anything but a building this is null, and role and piece then stay none. A test for a
    // certain role or piece therefore proves that there is a building; the other tests have to ask
    // for it.
    const BuildingDef* building = _chosen.kind == ThumbKind::building ? &BuildingCatalog::def(_chosen.item) : nullptr;
    const BuildingRole role = building ? building->role : BuildingRole::none;
    const KitPiece piece = building ? building->kit_piece : KitPiece::none;
    // This has to stand before the next test: a gate requires a door frame too and would otherwise
    // get the hint meant for the door.
    if (building && is_gate(*building)) return {};  // the line below says it
    if (building && building->requires_door_frame) return "ui.build.gate";
    if (building && building->house_door) return "ui.build.house_door";
    if (piece == KitPiece::door_frame) return "ui.build.door_frame";
    // Once he has chosen he reads what it is for: some of it only stands there, some works for the whole plot.
    const Text purpose = building && !_expanded ? item_purpose(building->id) : "";
    if (_expanded && _tab == id("kitchen"))  // one looks for it beside the stove
        return Text::pattern(
            "%s %s",
            {Text("shop.desc.indoors"), Text("ui.build.pot_elsewhere", {Text("ui.build.tab.decor"), Text("building.decor_cat.crafting")})});
    // The role is a house's only when building is set, so requires_floor is read without another
    // test for null.
    if (_expanded && (role == BuildingRole::house_floor || (role == BuildingRole::house && building->requires_floor)))  // up on posts
        return {"ui.build.platform_stairs", {Text("ui.build.tab.stairs")}};
    // Equality, not a test of one bit: a thing that may stand in the house and also in the yard
    // doesn't get this hint.
    if (building && building->place_zones == ZONE_HOUSE_INTERIOR)
        return purpose.empty() ? "shop.desc.indoors" : Text::pattern("%s %s", {purpose, Text("shop.desc.indoors")});
    if (building && building->place_zones == ZONE_WAREHOUSE_INTERIOR) return "ui.build.into_warehouse";
    if (building && building->requires_diy_support) return "shop.desc.cozy_stairs";
    if (role == BuildingRole::generator) return "shop.desc.generator";
    const GameNet* net = game_net_if_any(this);
    // The trouble is asked for with the player's own property and the chosen lamp. An empty string
    // means no trouble, and the search for a hint then goes on below.
    if (net && role == BuildingRole::light)
        if (const char* trouble = Electricity::trouble(net->property(net->my_slot()), _chosen.item); *trouble)
            return ErrorI18n::text(trouble);
    // The purpose waits until here so that a demand on the place or trouble with the current is
    // told first. It is empty while the catalog is expanded, and then the general hints below get
    // their turn.
    if (!purpose.empty()) return purpose;
    if (building && building->tall_m > 0) return "ui.build.free_tall";
    if (mode()->choice().is_free()) return building && building->place_zones == ZONE_PLOT_YARD ? "ui.build.free_outside" : "ui.build.free";
    if (_chosen.kind == ThumbKind::implement) return "ui.build.implement";
    if (mode()->far_from_house() && (piece == KitPiece::wall || piece == KitPiece::floor)) return "ui.build.come_closer";
    if (net && net->me.is_admin) return "ui.build.admin";
    return _expanded ? Text("ui.build.hint_catalog") : Text();  // he has chosen
}

// Paint is settled first and returns, because it has a price and no stock. Everything else goes
// down a ladder: level too low, none left but an admin, none left, and last the amount he has.
// Each step relies on the ones above having failed.
CardLook BuildHUD::look_of(const CatalogItem& item) const {
    const GameNet& net = game_net(this);
    const Text name = BuildCatalog::name(item);
    CardLook look{.name = name, .tip = name, .amount_color = UIT::C_HUD_GOLD};
    look.selected = item == _chosen && mode()->tool() == BuildTool::place;
    if (item.kind == ThumbKind::paint) {
        const PaintCatalog::Paint& paint = *PaintCatalog::def(item.item);
        const Tool tool = mode()->brush().settings.tool;
        // A foundation paint is priced as one whatever tool is in hand. With the spray chosen and
        // such a paint, found is true and spray false, so the card shows paint.price and not
        // price_m.
        const bool found = paint.foundation || tool == Tool::foundation, spray = !found && tool == Tool::spray;
        const int price = spray ? paint.price_m : paint.price;
        look.amount = paint.clear ? Text("ui.build.free_tag")
                                  : Text(found       ? "ui.build.price_found"
                                             : spray ? "ui.build.price_meter"
                                                     : "ui.build.price_cell",
                                         {price});
        look.tip = paint.clear ? Text("ui.build.tip_clear", {name})
                               : Text(found       ? "ui.build.tip_found"
                                          : spray ? "ui.build.tip_spray"
                                                  : "ui.build.tip_tile",
                                      {name, price});
        return look;
    }
    const int64_t qty = net.me.inventory_qty(item.item);
    // For anything but a seed this is 0, so the level test below does not stop it. A seed that
    // opens at level 5 shows 5 to a player of level 3 even if his bag holds ten of them, because
    // the level is asked before the amount.
    const int unlock = item.kind == ThumbKind::seed ? CropCatalog::seed_unlock_level(item.item) : 0;
    if (!net.me.is_admin && net.me.level < unlock) {
        look.amount = {"shop.stat.lv", {unlock}};
        look.amount_color = UIT::C_TEXT;
        look.tint = {0.5f, 0.5f, 0.55f, 0.8f};
        look.owned = false;
    } else if (qty <= 0 && net.me.is_admin) {
        look.amount = Text::plain("admin");
        look.tip = {"ui.build.tip_admin", {name}};
    } else if (qty <= 0) {
        // If the shops sell it from level 6, a player of level 4 sees that 6 on the card; from
        // level 6 on he is sent to the town. The tip says in both cases that he has none.
        const int sold_from = ShopPrices::unlock_level(item.item);  // before that the town's shops do not have it
        look.amount = net.me.level < sold_from ? Text("shop.stat.lv", {sold_from}) : Text("ui.build.town");
        look.tip = Text::pattern("%s · %s", {name, Text("ui.build.no_stock")});
        look.tint = {0.85f, 0.85f, 0.9f, 0.9f};
        look.owned = false;
    } else {
        look.amount = Text::plain("×" + std::to_string(qty));
        look.amount_color = UIT::C_TEXT;
    }
    return look;
}

// Expects a name that is already escaped and a chosen item that is a paint, since the definition
// is used without a test. Clearing comes first because it has no price to tell; after it the tool
// decides which price is named.
std::string BuildHUD::paint_status(const std::string& name) const {
    const PaintCatalog::Paint& paint = *PaintCatalog::def(_chosen.item);
    const Brush::Settings& brush = mode()->brush().settings;
    if (paint.clear) return filled("ui.build.grass", {brush_press()});
    if (brush.tool == Tool::foundation) return filled("ui.build.found_st", {name, paint.price, left_click()});
    if (brush.tool != Tool::spray) return filled("ui.build.tile_st", {name, paint.price, brush_name(), brush_press()});
    const Text shape = brush.shape == StampShape::square ? "ui.build.shape.sq" : "ui.build.shape.rd";
    // Strength is kept as a share and told in percent: 0.35 becomes 35. It is rounded, since a
    // float times 100 can land just below the whole number.
    return filled("ui.build.spray_st",
                  {name, paint.price_m, shape, double(brush.radius), std::lround(brush.strength * 100), brush_press()});
}

// Marked text: whatever comes from outside is escaped.
std::string BuildHUD::status() const {
    const GameNet& net = game_net(this);
    // A warning about the spot beats the last refusal, and the refusal beats a mere hint. Without
    // the test for warns() an old refusal would hide what is wrong under the pointer now.
    if (says_below() && (mode()->warns() || _refusal.empty())) return escape_markup(mode()->hint().str());
    if (!_refusal.empty()) return "! " + escape_markup(_refusal.str());
    const BuildTool tool = mode()->tool();
    const bool paint = _chosen.kind == ThumbKind::paint;
    if (tool == BuildTool::remove)
        return mode()->paints() ? filled("ui.build.del_floor", {brush_press()}) : filled("ui.build.del_mode", {left_click()});
    if (tool == BuildTool::move && mode()->carries())
        return filled("ui.build.carry", {left_click(), right_click(), cap("ui.build.key.escape")});
    if (tool == BuildTool::move) return filled("ui.build.move", {left_click()});
    // With no cards there may be no chosen thing on show to speak of, so this returns before the
    // name is looked up. If a query is to blame, the line adds where else the catalog has
    // something of that name.
    if (_cards->items().empty()) {
        const Text where = _query.empty() ? Text() : BuildCatalog::found_under(_tab, _subcat, net.me.is_admin, _query);
        if (_tab == id("pets") && where.empty()) return tr("ui.pet.whence");
        if (_query.empty()) return tr("ui.build.empty_cat");
        return filled("ui.build.search_none", {escape_markup(_query)}) + " " + where.str();
    }
    // There are cards here, yet the word he typed names something in another part of the catalog.
    // That is told before anything about the chosen card.
    if (const Text where = BuildCatalog::named_elsewhere(_tab, _subcat, net.me.is_admin, _query); !where.empty())
        return filled("ui.build.search_none", {escape_markup(_query)}) + " " + where.str();
    const std::string name = escape_markup(BuildCatalog::name(_chosen).str());
    if (paint) return paint_status(name);
    const int64_t qty = net.me.inventory_qty(_chosen.item);
    const int sold_from = ShopPrices::unlock_level(_chosen.item);
    // No shop sells him another one that he could not build.
    if (const auto use = Placement::has_use_for(net.property(net.my_slot()), net.me.inventory, _chosen.item, 1); qty <= 0 && !use)
        return escape_markup(ErrorI18n::localize(use.why_not));
    // used_up() holds when he has just laid this very item and has no more of it. It is asked
    // before the shop lines, so that he first reads that this was the last one and not where to
    // buy it.
    if (mode()->used_up() && _chosen.item == PBC::TILE_SOIL) return tr(_guided ? "ui.build.soil_laid" : "ui.build.last_soil");
    if (mode()->used_up()) return filled("ui.build.last_one", {name});
    // Whoever has none and is no admin leaves here or at the next test: below the selling level he
    // is told the level, from it on how to get the thing. An admin goes on without stock.
    if (qty <= 0 && !net.me.is_admin && net.me.level < sold_from) return filled("ui.build.buy_later", {name, sold_from});
    if (qty <= 0 && !net.me.is_admin)
        return filled(ShopPrices::is_delivered(_chosen.item) ? "ui.build.buy_order" : "ui.build.buy_town", {name});
    // With nothing in the bag only an admin gets this far, the others having returned above. That
    // is why the word stands in for the amount.
    const std::string start = "[b]" + name + "[/b] " + (qty > 0 ? "×" + std::to_string(qty) : "admin") + "   ";
    // Fingers turn it by the button below; a second one moves the view.
    const auto* touch = tree()->service<TouchInput>();
    const bool fingers = touch && touch->ui_active;
    const std::string view = fingers ? "   " + filled("ui.build.turn_view", {cap("ui.build.key.hold")}) : "";
    // The key handed in counts for the mouse alone. Fingers get the plain placing text with the
    // way to turn the view, and for things placed freely also the cap for turning, because there
    // is no right button to name.
    const auto places = [&](const char* also) {
        if (!fingers) return filled(also, {left_click(), right_click()});
        const std::string both = filled("ui.build.place_only", {left_click()}) + view;
        return mode()->choice().is_free() ? both + "   " + filled("ui.build.quarters", {cap("ui.build.key.hold_turn")}) : both;
    };
    // On a phone on its side the catalog covers the ground: a card comes first.
    const Gui* gui = tree()->service<Gui>();
    if (fingers && !compact() && gui && UIT::phone_lies(gui->size())) return start;
    switch (_chosen.kind) {
    case ThumbKind::tile: return start + places(mode()->choice().turns() ? "ui.build.place_wall" : "ui.build.place_only");
    case ThumbKind::seed: return start + filled("ui.build.plant_free", {left_click()}) + view;
    case ThumbKind::animal:
        if (const Text home = mode()->wants_home(); !home.empty())  // the line above says it once he points at the ground
            return start + (mode()->warns() ? "" : escape_markup(home.str()));
        return start + filled("ui.build.place_animal", {left_click(), BuildCatalog::home_of(_chosen.item)}) + view;
    case ThumbKind::building:
        // Once he points somewhere, that place fits or the line above says why not.
        if (is_gate(BuildingCatalog::def(_chosen.item)))
            return start + (_points ? "" : tr("ui.build.needs_frame") + "   ") + places("ui.build.place_rotate");
        // Ahead of the general line, because a thing placed freely has two more controls for the
        // mouse, the wheel and the held key. Fingers fall through to places(), which adds their
        // own cap.
        if (mode()->choice().is_free() && !fingers)
            return start + filled("ui.build.place_cam", {left_click(), right_click(), cap("ui.build.key.wheel"), cap("ui.build.key.hold")});
        return start + places("ui.build.place_corner");
    default: return start + filled("ui.build.place_only", {left_click()}) + view;
    }
}

// Does nothing until the panel is built and a mode is there, as all that follows reads both. It
// only writes what the mode and brush hold now, so it can be called again after any change.
void BuildHUD::refresh_texts() {
    if (!_built || !mode()) return;
    const Brush::Settings& brush = mode()->brush().settings;
    _cards->refresh_looks();
    // The remark in _more belongs to the cards on show. It is left out when another tool is in
    // hand, or when the line is taken by a refusal or by the hint from above.
    const bool of_search = mode()->tool() == BuildTool::place && _refusal.empty() && !says_below();
    _status->set_marked(Text::plain(of_search && !_more.empty() ? status() + "   " + _more.str() : status()));
    _size_text->set_text({"ui.build.size", {double(brush.radius)}});
    _strength_text->set_text({"ui.build.strength", {std::lround(brush.strength * 100)}});
    const bool square = brush.shape == StampShape::square;
    _shape->find<Label>()->set_text(square ? "ui.build.shape.sq_btn" : "ui.build.shape.rd_btn");
    _shape->find<Panel>("Outline")->set_box({.border = UIT::C_TEXT, .border_width = 2, .radius = square ? 0 : UIT::hud_px(6)});
    // Column and bar each have a brush button of their own and both are kept up to date, whichever
    // is on show. A button without a label is passed over.
    for (const Tools& tools : {_column, _bar})
        if (auto* caption = tools.brush->find<Label>()) caption->set_text(brush_name());
    fit();  // on a phone held upright the words can need another line
}
