/*
 * Shows what the player's plot has and sells the next step of each thing: facility levels, fence
 * styles and packs of land. build() makes one row per entry of three tables, and refresh() walks
 * the same tables by index to write texts, marks and buttons, so rows and tables must keep the
 * same order. open_for() sets the slot before it opens the window, since refresh() does nothing
 * while the slot is negative. A press goes through ask(), which gets the id of the awaited answer
 * and the call to Plots that sends the request.
 */
#include "game/services/plot_facilities_ui.h"

#include "base/flat.h"
#include "game/common/session_service.h"
#include "game/player/local_player.h"
#include "game/services/offer_row.h"
#include "game/thumbnails/thumbnails.h"
#include "game/ui_kit/game_toast.h"
#include "rules/building_catalog.h"
#include "rules/land.h"
#include "rules/own_player.h"
#include "rules/plot_expansion.h"
#include "rules/plot_fences.h"
#include "rules/plot_queries.h"
#include "rules/progression.h"
#include "session/plots.h"

#include <algorithm>

namespace {

// One facility as data. The member pointer picks its level out of PlotFacility and the two
// functions give price and limit, so refresh_facilities() handles all three kinds in one loop.
// cost takes the level to be reached, highest the level of the player.
struct FacilityKind {
    IdName id;
    const char *title, *words;
    Id picture;
    int32_t PlotFacility::*level;
    int (*cost)(int next_level);
    int (*highest)(int player_level);
    BuildingRole role;
};
using namespace ProgressionCatalog;
// The barn must stay first: build() takes the first entry's picture as the one the pens row starts
// with. The buttons keep references to these entries, which is sound because the table lives as
// long as the program.
constexpr FacilityKind FACILITIES[] = {
    {"barn", "ui.fac.pens", "ui.fac.pens_hint", id("building_barn_l1"), &PlotFacility::barn_level, &barn_upgrade_cost, &max_barn_level,
     BuildingRole::animal_pen},
    {"storage", "ui.fac.storage", "shop.desc.storage_l1", id("building_storage_l1"), &PlotFacility::storage_level, &storage_upgrade_cost,
     &max_storage_level, BuildingRole::warehouse},
    {"silo", "ui.fac.silo", "ui.fac.silo_hint", id("building_silo_l1"), &PlotFacility::silo_level, &silo_upgrade_cost, &max_silo_level,
     BuildingRole::silo},
};
const RegisterIds NAMES(FACILITIES, &FacilityKind::id);  // the server reads them as texts

auto picture_of(Id building) { return Thumbnails::make(ThumbKind::building, building, Vec2(UIT::px(56))); }

// Returns the muted label at the right end, not the heading: the caller keeps it to fill in the
// present state at refresh.
Label* add_section(Node& parent, const char* title) {
    parent.add<Separator>();
    auto* row = parent.add<RowBox>(UIT::px(10));
    Label* heading = add_label(*row, title, 16, UIT::C_GOLD);
    heading->set_grow(1);
    return add_label(*row, {}, 14, UIT::C_MUTED);
}

// It has no model: beams between posts, as they stand around the plot.
std::unique_ptr<Control> classic_fence(Vec2 size) {
    constexpr Color POST{0.40f, 0.28f, 0.14f}, BEAM{0.58f, 0.42f, 0.23f};
    // Left, top, right and bottom as shares of the picture, so it fits any size. The first beam
    // runs from 0.05 to 0.95 across and is 0.07 high.
    constexpr Sides PIECES[] = {{0.05f, 0.38f, 0.95f, 0.45f},
                                {0.05f, 0.54f, 0.95f, 0.61f},
                                {0.05f, 0.70f, 0.95f, 0.77f},
                                {0.16f, 0.28f, 0.25f, 0.86f},
                                {0.75f, 0.28f, 0.84f, 0.86f}};
    auto picture = std::make_unique<Control>();
    picture->set_min_size(size);
    // The place in the table decides the colour: pieces 0 to 2 are beams, the rest posts. A
    // further beam has to go before the posts, and the 3 has to grow with it.
    for (const Sides& piece : PIECES) picture->add<ColorRect>(&piece - PIECES < 3 ? BEAM : POST)->set_anchors(piece);
    return picture;
}

}  // namespace

// A facility under the feet wins over land for sale. The ids returned are the same texts that
// open_for() takes as detail, and an empty id means neither.
Id wanted_here(const GameNet& net, int slot, const Vec3& position) {
    const Cell here = PBC::world_to_cell(net.plot_origin(slot), position);
    switch (net.plots.facility_at_cell(slot, here.cell_x, here.cell_y)) {
    case Facility::barn: return id("barn");
    case Facility::storage: return id("storage");
    case Facility::silo: return id("silo");
    default: break;
    }
    const Property& plot = net.property(slot);
    // Both must hold: the player may buy land for this plot, and the cell borders on land still
    // closed. Standing in the middle of open land gives nothing.
    const bool unlocks = PlotExpansion::may_buy_land(plot, net.me) &&
        PlotExpansion::beside_closed_land(PlotExpansion::unlocked_set(plot), here);
    return unlocks ? id("land") : Id{};
}

PlotFacilitiesUI::PlotFacilitiesUI()
    : ServiceWindow(
          "PlotFacilitiesUI",
          {.title = "ui.fac.title", .icon = "plot", .width = 620, .height = 880, .layer = 17, .close_on_ground = true, .own_key = Key::u}) {
}

bool PlotFacilitiesUI::open_for(const Visit& visit) {
    // This comes back here through open_by_key() with a detail from wanted_here(), which never
    // gives "here", so the detour ends after one round.
    if (visit.detail == "here") return open_by_key();
    GameNet* net = game_net_if_any(this);
    if (!net || !net->is_online() || !net->is_my_slot(visit.slot)) return false;
    _slot = visit.slot;
    _focus = Id::of(visit.detail);
    // Drops what was typed and not saved before: the field starts again from the name it was last
    // given. The field does not exist before the first build.
    if (_name) _name->set_text(_named);
    open();
    if (_focus == id("land")) {  // the lots come last; on a low screen not all of them are in sight, but the next one is
        _scroll->set_offset(_scroll->most_offset());
        // The difference of the pointers is the pack's index, which is also its row's index in
        // _lots. With no pack left the list simply stays at its end.
        const PlotExpansion::Pack* next = PlotExpansion::next_available_pack(net->property(_slot));
        if (next) _scroll->bring_into_view(_lots[static_cast<size_t>(next - PlotExpansion::PACKS.data())], UIT::px(48));
    }
    return true;
}

bool PlotFacilitiesUI::open_by_key() {
    const LocalPlayer* player = LocalPlayer::of(this);
    // The slot comes from where the player stands, not from the plot he owns, so the key works on
    // his own ground only. Offline it fails without a toast.
    const int slot = player ? MC::slot_at_world(player->position()) : MC::NO_SLOT;
    if (!game_net(this).is_my_slot(slot)) {
        if (game_net(this).is_online()) toast(this, ToastKind::info, "err.solo_dentro_de_tu_parcela");
        return false;
    }
    return open_for({.slot = slot, .detail = std::string(wanted_here(game_net(this), slot, player->position()).text())});
}

// --- building ---

void PlotFacilitiesUI::build(ColumnBox& body) {
    // The lists hold bare pointers and are read by index. Were build() to run again without
    // clearing them, the new rows would stand behind the old ones and index 0 would still mean the
    // old barn row.
    _facilities.clear();
    _fences.clear();
    _lots.clear();
    if (!low()) build_name(body);
    _scroll = body.add<ScrollBox>();
    UIT::apply_v_scroll(_scroll);
    _scroll->set_grow(1, 1);
    auto* rows = _scroll->add<ColumnBox>(UIT::px(10));
    if (low()) build_name(*rows);  // there is no room to keep it in sight
    // Remembers which picture the pens row shows, so that refresh_facilities() makes a new
    // thumbnail only when it changes.
    _pens_picture = FACILITIES[0].picture;
    for (const FacilityKind& kind : FACILITIES)
        _facilities.push_back(rows->add<OfferRow>(picture_of(kind.picture), kind.id.text, [this, &kind] {
            ask("ui.fac.upgrading", id("upgrade_ok"), "ui.fac.upgraded",
                [this, &kind] { game_net(this).plots.upgrade_facility(_slot, kind.id); });
        }));
    build_fences(*rows);
    build_lots(*rows);
    add_status(body);
}

// Enter in the field and the save button both end in rename(), so the checks stand there and not
// here.
void PlotFacilitiesUI::build_name(ColumnBox& rows) {
    add_label(rows, "ui.fac.sub", 14, UIT::C_MUTED);
    auto* row = rows.add<RowBox>(UIT::px(10));
    _name = UIT::apply_field(row->add<TextField>("ui.fac.name_ph", "PlotName"));
    _name->set_greatest_length(LandRules::LONGEST_NAME);
    _name->set_grow(1);
    _name->entered.connect(this, [this](const std::string&) { rename(); });
    _save = add_button(*row, "ui.fac.save", ButtonLook::secondary, [this] { rename(); });
    _name_hint = add_paragraph(rows, {}, 13);
}

void PlotFacilitiesUI::build_fences(ColumnBox& rows) {
    _fence_now = add_section(rows, "ui.fac.fence");
    // The picture comes from the first source that works: the style's own model if one is named
    // and exists, then the thumbnail of the building in preview_id, then the drawn fence.
    for (const PlotFenceCatalog::Style& style : PlotFenceCatalog::all_styles()) {
        const Vec2 size(UIT::px(96));
        std::unique_ptr<Control> picture;
        if (const ThumbModel model = Thumbnails::model_at(std::string(style.model)); !style.model.empty() && model.exists())
            picture = Thumbnails::make(model, size);
        else if (!style.preview_id.empty()) picture = Thumbnails::make(ThumbKind::building, Id::of(style.preview_id), size);
        else picture = classic_fence(size);
        _fences.push_back(rows.add<OfferRow>(std::move(picture), style.id.text, [this, &style] {
            ask("ui.fac.fence_updating", id("fence_style_ok"), "ui.fac.fence_ok",
                [this, &style] { game_net(this).plots.buy_plot_fence_style(_slot, style.id); });
        }));
    }
}

// These rows have no picture. The line about the full plot and the rows take turns: refresh_lots()
// shows one or the other.
void PlotFacilitiesUI::build_lots(ColumnBox& rows) {
    _cells = add_section(rows, "ui.fac.expand");
    _all_open = add_label(rows, "ui.fac.max_plot", 15, UIT::C_ONLINE);
    _all_open->set_text_align(TextAlign::center);
    for (const PlotExpansion::Pack& pack : PlotExpansion::PACKS)
        _lots.push_back(rows.add<OfferRow>(nullptr, pack.id.text, [this, &pack] {
            ask("ui.fac.buying_pack", id("expansion_ok"), "ui.fac.done",
                [this, &pack] { game_net(this).plots.buy_plot_expansion(_slot, pack.id); });
        }));
}

// --- showing ---

void PlotFacilitiesUI::refresh() {
    const GameNet* net = game_net_if_any(this);
    // Before the first visit the slot is -1, and there is no property to read.
    if (!net || _slot < 0) return;
    const Property& plot = net->property(_slot);
    set_title(LandRules::label(net->property(_slot), _slot));
    refresh_name(plot);
    refresh_facilities();
    refresh_fences(plot);
    refresh_lots(plot);
}

// _named moves on only while the field has no focus. If the name changes from "Elm" to "Oak"
// during typing, _named stays "Elm", and the first refresh after the focus is gone still sees the
// difference and writes "Oak". With no new name, typed text survives any number of refreshes.
void PlotFacilitiesUI::refresh_name(const Property& plot) {
    const std::string name(trimmed(plot.display_name));
    // What one has typed stays, wherever one taps meanwhile.
    if (!_name->focused() && std::exchange(_named, name) != name) _name->set_text(name);
    const int64_t wait = game_net(this).plots.plot_name_cooldown_left(_slot);
    _name->set_editable(wait <= 0);
    set_deed(_save, "ui.fac.save", wait <= 0 && !waiting(), false);
    const int64_t days = LandRules::whole_days(wait);
    // The second value is the plural ending: 1 day gets none, 3 days get an "s". Without a wait
    // the hint depends on whether the plot has a name yet.
    _name_hint->set_text(wait > 0           ? Text("ui.fac.rename_wait", {days, days == 1 ? "" : "s"})
                             : name.empty() ? Text("ui.fac.rename_empty")
                                            : Text("ui.fac.rename_lock"));
}

void PlotFacilitiesUI::refresh_facilities() {
    const GameNet& net = game_net(this);
    const PlotFacility now = net.plots.get_plot_facility(_slot);
    const PenStats pens = net.plots.plot_animal_pen_stats(_slot);
    for (size_t i = 0; i < std::size(FACILITIES); ++i) {
        const FacilityKind& kind = FACILITIES[i];
        // The price is that of the next level: at level 2 it is cost(3). The limit follows the
        // player's level, so it can rise while the facility stays as it is.
        const int level = now.*kind.level, highest = kind.highest(net.me.level), cost = kind.cost(level + 1);
        const bool pen = kind.id == id("barn"), silo = kind.id == id("silo");
        // The barn entry stands for barn and coop together. With both or neither it keeps the
        // common title; with just one it is called after that one.
        const Text title = !pen || pens.has_barn == pens.has_coop ? kind.title : pens.has_barn ? "ui.fac.pen" : "ui.fac.coop";
        const int64_t used = pen ? pens.used : silo ? now.silo_used : now.storage_used;
        const int64_t room = pen ? pens.cap : silo ? now.silo_capacity : now.storage_capacity;
        OfferRow& row = *_facilities[i];
        const bool built = PlotQueries::has_building(net.property(_slot), kind.role);
        // Lines with a quantity of 0 do not count as carried. The role is compared and not the
        // item id, so any building of that role in the bag will do.
        const bool carried = std::any_of(net.me.inventory.begin(), net.me.inventory.end(), [&](const ItemLine& line) {
            return line.qty > 0 && BuildingCatalog::def(line.item_id).role == kind.role;
        });
        const int sold_from = BuildingCatalog::def(kind.picture).unlock_level;
        // The first case that fits wins: built shows level and use, carried says it is in the bag,
        // too low a player level names the level needed, and what remains points to the town.
        const Text state = built       ? Text::pattern("%s · %'d/%'d", {Text("ui.fac.lv_of", {level, highest}), used, room})
            : carried                  ? "ui.fac.in_bag"
            : net.me.level < sold_from ? Text("ui.shop.unlock_lv", {sold_from})
                                       : "ui.fac.in_town";
        // A full barn is full however much room the hens have.
        const Text words = pen && pens.has_barn && pens.has_coop
            ? Text::pattern("%s %d/%d · %s %d/%d",
                            {Text("ui.fac.pen"), pens.used - pens.coop_used, pens.cap - pens.coop_cap, Text("ui.fac.coop"), pens.coop_used,
                             pens.coop_cap})
            : kind.words;
        row.show(title, state, words);
        row.mark(_focus == kind.id);
        const Id picture = pen && pens.has_coop && !pens.has_barn ? id("building_coop_l1") : kind.picture;
        // The exchange stores the new picture and compares it with the old in one step. Without
        // that check each refresh would free the thumbnail and make it again.
        if (pen && std::exchange(_pens_picture, picture) != picture) row.set_picture(picture_of(picture));
        // The reasons against an upgrade come before the price: no building, then the limit, then
        // no price at all, shown as a dash. Only the last branch can enable the button, and it
        // needs enough gold and no request under way.
        if (!built) set_deed(row.button(), "ui.fac.no_bldg", false);
        else if (level >= highest) set_deed(row.button(), "ui.fac.max", false);
        else if (cost <= 0) set_deed(row.button(), Text::plain("—"), false);
        else set_deed(row.button(), {"ui.fac.upgrade_gold", {cost}}, net.me.gold >= cost && !waiting());
    }
}

void PlotFacilitiesUI::refresh_fences(const Property& plot) {
    using namespace PlotFenceCatalog;
    const int64_t gold = game_net(this).me.gold;
    // A plot without a style counts as having the default one. An id that the catalogue does not
    // know gives null: the heading then shows the bare id and no row is marked.
    const Style* now = def(plot.fence_style ? plot.fence_style : STYLE_DEFAULT);
    _fence_now->set_text({"ui.fac.fence_cur", {now ? label(*now) : Text::plain(std::string(plot.fence_style.text()))}});
    for (size_t i = 0; i < _fences.size(); ++i) {
        const Style& style = all_styles()[i];
        // A free style is never out of reach, even with no gold.
        const bool poor = style.price > 0 && gold < style.price;
        const Text price = style.price > 0 ? Text("ui.fac.gold", {style.price}) : Text("ui.fac.free_classic");
        OfferRow& row = *_fences[i];
        row.show(label(style), {}, price);
        // Compares addresses, not ids, which works as long as def() points into the same table
        // that all_styles() gives.
        row.mark(&style == now);
        row.button()->set_tooltip(&style != now && poor ? Text("ui.fac.need_gold", {style.price}) : Text());
        // The present fence is tested first, so it reads as current even when the player could not
        // pay for it now.
        if (&style == now) set_deed(row.button(), "ui.fac.current", false);
        else if (poor) set_deed(row.button(), price, false);
        else set_deed(row.button(), style.price > 0 ? "ui.fac.buy" : "ui.fac.use_classic", !waiting());
    }
}

void PlotFacilitiesUI::refresh_lots(const Property& plot) {
    using namespace PlotExpansion;
    const OwnPlayer& me = game_net(this).me;
    const int open = unlocked_count(plot);
    // Packs are sold one at a time: of those not bought, only this one can be pressed. When it is
    // null, all that are not bought count as locked.
    const Pack* next = next_available_pack(plot);
    _cells->set_text({"ui.fac.cells", {open, TOTAL_CELLS}});
    _all_open->set_shown(open >= TOTAL_CELLS);
    for (size_t i = 0; i < _lots.size(); ++i) {
        const Pack& pack = PACKS[i];
        OfferRow& row = *_lots[i];
        row.set_shown(open < TOTAL_CELLS);
        row.show(pack_label_for_prop(pack, plot));
        // Hides the window's own say() within this loop: it writes to the row's button and
        // tooltip, not to the status line. Left out, possible keeps the button disabled.
        const auto say = [&](Text words, Text tip, bool possible = false) {
            set_deed(row.button(), std::move(words), possible);
            row.button()->set_tooltip(std::move(tip));
        };
        if (is_pack_purchased(plot, pack.id)) say("ui.fac.bought", "ui.fac.bought_tip");
        else if (&pack != next) say("ui.fac.locked", "ui.fac.locked_tip");
        else if (me.level < pack.min_level) say({"ui.fac.lv_short", {pack.min_level}}, {"ui.fac.need_lv", {pack.min_level}});
        else if (me.gold < pack.gold) say({"ui.fac.gold", {pack.gold}}, {"ui.fac.need_gold", {pack.gold}});
        else say({"ui.fac.gold", {pack.gold}}, {}, !waiting());
    }
}

// --- deeds ---

void PlotFacilitiesUI::rename() {
    const std::string name(trimmed(_name->text()));
    if (name.empty()) return say("ui.fac.name_empty", UIT::C_WARN);
    // Enter gets here even when the button is off, so its state is asked again. It stands for both
    // the waiting time between names and a request under way.
    if (_save->disabled()) return;
    // The name is copied into the call, so further typing does not change what is sent.
    ask("ui.fac.saving_name", id("rename_ok"), "ui.fac.name_saved", [this, name] { game_net(this).plots.rename_plot(_slot, name); });
}

// --- the guide ---

bool PlotFacilitiesUI::prepare_tutorial_target(Id target, int) {
    // Says yes only if there is a button to point at, and scrolls it into sight first.
    Control* button = tutorial_target(target);
    if (button) _scroll->bring_into_view(button, UIT::px(12));
    return button;
}

Control* PlotFacilitiesUI::tutorial_target(Id target) {
    // Being open is part of the loop's condition, so a closed window yields no target. Hidden rows
    // are passed over too: once all land is open there is nothing to point at.
    for (size_t i = 0; is_open() && i < _lots.size(); ++i)
        if (PlotExpansion::PACKS[i].id == target && _lots[i]->shown()) return _lots[i]->button();
    return nullptr;
}
