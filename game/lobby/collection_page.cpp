/*
 * Shows what the player has gathered, on three tabs: badges with their progress, vehicles, and
 * clothes, the last two with a preview stage. show_tab() throws the body away and builds it anew,
 * while refresh() only brings the present tab up to date with the session's state. Badge cards are
 * added over several frames by a task, and a vehicle's model is waited for by another; both use
 * widgets inside the body, so they are stopped before it is emptied. A click on an owned card goes
 * through select(), which marks the card and fills the stage.
 */
#include "game/lobby/collection_page.h"

#include "base/duration.h"
#include "base/time.h"
#include "engine/gui/gui.h"
#include "engine/resources/load.h"
#include "engine/scene/scene_tree.h"
#include "game/player/figure.h"
#include "game/program_services/pack_loader.h"
#include "game/thumbnails/thumbnails.h"
#include "game/ui_kit/fold_box.h"
#include "game/ui_kit/preview_stage.h"
#include "rules/achievements.h"
#include "rules/clothes.h"
#include "rules/own_player.h"
#include "rules/vehicle_upgrades.h"
#include "rules/vehicles.h"
#include "session/achievements.h"
#include "session/game_net.h"
#include "session/vehicles.h"

#include <map>

namespace {

constexpr Id BADGES = id("badges"), VEHICLES = id("vehicles"), CLOTHES = id("clothes");
// MS_A_FRAME is how long add_badges() may go on making cards in one frame; PICTURE is the side of
// a badge's picture before scaling.
constexpr float MS_A_FRAME = 1.5f, PICTURE = 84;
constexpr Color HEADING{1, 0.85f, 0.4f, 0.95f};

StyleBox card_box(bool lit) {
    StyleBox box = lit ? UIT::lobby_server_selected() : UIT::lobby_glass(14);
    // The same margin for both looks, so that a card's contents stay in place when it is lit.
    box.margin = {UIT::px(12), UIT::px(10)};
    return box;
}

using AchievementCatalog::Merged;

// The result points into rows and is good only while that vector lives; null if the badge has no
// row.
const Merged* row_of(const std::vector<Merged>& rows, Id badge) {
    const auto found = std::find_if(rows.begin(), rows.end(), [badge](const Merged& row) { return row.def->id == badge; });
    return found == rows.end() ? nullptr : &*found;
}

// Play time is counted in seconds but read as time. With need 36000 and done 5400 the text gets
// 5400 as a duration, 10 as whole hours, and the remaining 30600 as a duration.
Text progress(const AchievementCatalog::Achievement& badge, int64_t done, int64_t need) {
    if (badge.stat != "play_seconds") return {"ui.collection.progress", {done, need, need - done}};
    return {"ui.collection.progress_time", {duration_text(done), need / 3600, duration_text(need - done)}};
}

struct Owned {
    Text title, what;
    bool in_use = false;
};

// The category's number is the index into kinds, so their order must follow that enum. A vehicle
// the catalog does not know is called a car. In use means that it is out in the world now, not
// merely the last id noted there.
Owned owned_vehicle(const GameNet& net, Id vehicle) {
    const VehicleSpawn& out = net.vehicles.vehicle_spawn;
    const auto* def = VehicleCatalog::get_def(vehicle);
    const char* const kinds[] = {"ui.collection.car", "ui.collection.tractor", "ui.collection.harvester"};
    return {net.vehicles.name_of(vehicle), kinds[def ? static_cast<size_t>(def->category) : 0], out.spawned && out.vehicle_id == vehicle};
}

// What everybody comes in is no gear: one wears it wherever nothing else is worn.
Id first_garment(const ClothingCatalog::SlotFit& slot) {
    // An empty Id says that the slot may be bare, and callers test for that. A slot named "jacket"
    // would give "first_jacket".
    const bool has = slot.slot != GearSlot::helmet && slot.slot != GearSlot::gloves;
    return has ? Id::of("first_" + std::string(slot.name)) : Id();
}

// Tells three cases apart: a catalog item has slot and worn, a first garment has a slot but an
// empty worn, an unknown item has neither.
struct Garment {
    const ClothingCatalog::SlotFit* slot = nullptr;  // none: it is unknown here
    Id worn;                                         // in that slot, by whoever wears it
};
Garment garment(Id item) {
    const auto* def = ClothingCatalog::get_def(item);
    for (const ClothingCatalog::SlotFit& slot : ClothingCatalog::slots()) {
        // Catalog items match by their slot; the ids made by first_garment() are not looked up but
        // compared with each slot's own.
        if (def && slot.slot == def->slot) return {&slot, item};
        if (first_garment(slot) == item) return {&slot, {}};
    }
    return {};
}

Owned owned_clothes(const GameNet& net, Id item) {
    const auto [slot, worn] = garment(item);
    if (!slot) return {ClothingCatalog::display_name(item)};
    // slot->worn is a pointer to the member of the equipped gear that belongs to this slot. For a
    // first garment the right side is empty, so it counts as worn exactly when nothing else is in
    // the slot.
    return {ClothingCatalog::display_name(item), ClothingCatalog::slot_label(slot->slot), net.me.equipped_gear.*slot->worn == worn};
}

// In the colours that it has.
std::optional<ThumbModel> own_vehicle_model(const GameNet& net, Id vehicle) {
    auto model = Thumbnails::model_of(ThumbKind::vehicle, vehicle);
    if (!model) return model;
    const std::string_view paint = net.vehicles.get_vehicle_upgrade(vehicle).paint_id.text();
    // The two tests are independent: factory colours choose a variant of the model, a workshop
    // paint is laid on by its id, and other paints leave the model as it came.
    if (VehicleCatalog::has_factory_colors(vehicle)) model->variant = VehicleUpgradeCatalog::factory_variant(paint);
    if (VehicleUpgradeCatalog::is_workshop_paint(paint)) model->paint = paint;
    return model;
}

std::unique_ptr<Control> picture_of_vehicle(const GameNet& net, Id vehicle) {
    const Vec2 size(UIT::px(60));
    const auto model = own_vehicle_model(net, vehicle);
    // Without a model of its own the vehicle gets the general thumbnail for its id.
    return model ? Thumbnails::make(*model, size) : Thumbnails::make(ThumbKind::vehicle, vehicle, size);
}

std::unique_ptr<Control> picture_of_garment(Id item) {
    const float size = UIT::px(60);
    // First garments and unknown items both have an empty worn, and both get the wardrobe icon.
    if (!garment(item).worn) return IconCatalog::make_hud_icon("wardrobe", size, size);
    return Thumbnails::make(ThumbKind::clothing, item, Vec2(size));
}

}  // namespace

// --- cards ---

class CollectionPage::BadgeCard : public Panel {
public:
    // Builds the parts that stay; name, bar, progress and button state are filled by show(), which
    // has to follow. The press handler keeps a reference to net, so net must outlive the card.
    BadgeCard(GameNet& net, const Merged& row) : Panel(card_box(row.unlocked)), badge(row.def->id) {
        set_grow(1);
        auto* parts = add<RowBox>(UIT::px(12));
        _picture = parts->add<Picture>(load<Image>(row.def->icon));
        _picture->set_min_size(Vec2(UIT::px(PICTURE)));
        _picture->set_align(Align::start, Align::center);
        auto* rows = parts->add<ColumnBox>(UIT::px(4));
        rows->set_grow(1);
        _name = add_paragraph(*rows, {}, 17, UIT::C_LOBBY_CREAM);
        _name->set_face(FontFace::bold);
        add_paragraph(*rows, row.def->desc, 14, UIT::C_LOBBY_MUTED);
        _bar = rows->add<ProgressBar>();
        _bar->set_min_height(UIT::px(10));
        _progress = add_paragraph(*rows, {}, 14, UIT::C_MUTED);
        _wear = UIT::apply_lobby_discord(rows->add<Button>("ui.collection.use_title"));
        _wear->set_font_size(static_cast<float>(UIT::pxi(14)));
        _wear->set_align(Align::start, Align::start);
        // Only passes the wish to the session. The star and the button change when show() is next
        // called.
        _wear->pressed.connect(this, [this, &net] { net.achievements.equip_title(badge); });
    }

    void show(const Merged& row, bool worn) {
        // A need of 0 becomes 1, so the division for the bar holds. Progress of 60 where 50 are
        // needed counts as 50, which keeps the bar within 0 to 1 and the amount still missing from
        // going below 0.
        const int64_t need = std::max<int64_t>(1, row.def->need), done = std::clamp<int64_t>(row.progress, 0, need);
        set_box(card_box(row.unlocked));
        _picture->set_opacity(row.unlocked ? 1 : 0.35f);
        _name->set_text(row.unlocked && worn ? Text::pattern("%s ★", {row.def->label}) : row.def->label);
        _bar->set_value(static_cast<float>(done) / static_cast<float>(need));
        _progress->set_text(row.unlocked ? Text("ui.collection.done_title", {row.def->title}) : progress(*row.def, done, need));
        _wear->set_shown(row.unlocked);
        _wear->set_disabled(worn);
        _wear->set_text(worn ? "ui.collection.equipped" : "ui.collection.use_title");
    }

    const Id badge;

private:
    Picture* _picture;
    Label *_name, *_progress;
    ProgressBar* _bar;
    Button* _wear;
};

class CollectionPage::OwnedCard : public Panel {
public:
    // Takes over the finished picture, so the card need not know whether it shows a vehicle or a
    // garment. The panel bears the item's id as its name.
    OwnedCard(std::unique_ptr<Control> shown, Id item) : Panel(card_box(false), std::string(item.text())), item(item) {
        set_pointer_shape(PointerShape::hand);
        auto* parts = add<RowBox>(UIT::px(10));
        auto* picture = parts->add_child(std::move(shown));
        picture->set_align(Align::start, Align::center);
        auto* rows = parts->add<ColumnBox>(UIT::px(2));
        rows->set_grow(1);
        rows->set_align(Align::fill, Align::center);
        _name = add_paragraph(*rows, {}, 17, UIT::C_LOBBY_CREAM);
        _what = add_paragraph(*rows, {}, 14, UIT::C_LOBBY_MUTED);
    }
    // Lit when selected or in use, so several cards can be lit at once; the star marks only what
    // is in use. used is the text key for how it is used, in the world or worn.
    void show(const Owned& owned, const char* used, bool selected) {
        set_box(card_box(selected || owned.in_use));
        _name->set_text(owned.in_use ? Text::pattern("%s ★", {owned.title}) : owned.title);
        _what->set_text(owned.in_use ? Text::pattern("%s · %s", {owned.what, Text(used)}) : owned.what);
    }
    const Id item;

private:
    Label *_name, *_what;
};

// --- the page ---

CollectionPage::CollectionPage(GameNet& net) : Panel("CollectionPage"), _net(net) {
    StyleBox glass = UIT::lobby_glass(22);
    glass.fill = {0.03f, 0.055f, 0.042f, 0.8f};
    glass.margin = {UIT::px(20), UIT::px(18)};
    set_box(glass);
    auto* rows = add<ColumnBox>(UIT::px(10));
    add_label(*rows, "ui.collection.title", 34, UIT::C_LOBBY_TAN)->set_face(FontFace::headline);
    _hint = add_paragraph(*rows, {}, 16, UIT::C_LOBBY_MUTED);
    _tabs = rows->add<TabRow>();
    _tabs->add_tab(BADGES, "ui.collection.tab.achievements", "star");
    _tabs->add_tab(VEHICLES, "ui.collection.tab.vehicles", "car");
    _tabs->add_tab(CLOTHES, "ui.collection.tab.outfits", "wardrobe");
    _tabs->picked.connect(this, [this](Id tab) { show_tab(tab); });
    _body = rows->add<ColumnBox>(UIT::px(10), "Body");
    _body->set_grow(1, 1);
    // The tab is built each time the page is shown, from the state of that moment; until then the
    // body is empty.
    shown_changed.connect(this, [this](bool on) {
        if (on) show_tab(_tab);
    });
    // Changes are passed over while nobody sees the page.
    _net.changed.connect(this, [this] {
        if (shown_on_screen()) refresh();
    });
}

// In the browser the badges' pictures may come after the page was opened.
void CollectionPage::ready() {
    auto* packs = tree()->service<PackLoader>();
    // Without the service there is nothing to wait for.
    if (!packs) return;
    packs->pack_finished.connect(this, [this](const std::string& pack, bool) {
        // A card loads its picture in its constructor, so the cards must be made again to get the
        // pictures that have come. The other tabs do not need it.
        if (pack == "pictures" && _tab == BADGES && shown_on_screen()) show_tab(BADGES);
    });
}

void CollectionPage::show_tab(Id tab) {
    _tab = tab;
    // Both tasks go first: one adds cards to _shelves, the other calls _stage, and both lie in the
    // body that is about to be freed.
    stop(id("badges"));
    stop(id("stage"));
    _body->free_children();
    // These lists hold plain pointers to the freed widgets, so they must be emptied along with the
    // body.
    _badges.clear();
    _shelves.clear();
    _cards.clear();
    // Forgetting the shown items makes refresh_owned() build the cards for the new tab.
    _shown.clear();
    _stage = nullptr;
    const bool badges = tab == BADGES;
    _hint->set_text(badges                ? "ui.collection.sub.achievements"
                        : tab == VEHICLES ? "ui.collection.sub.vehicles"
                                          : "ui.collection.sub.outfits");
    // Stands first on each tab; refresh_owned() counts on the owned view coming after it.
    _summary = add_paragraph(*_body, {}, 16, UIT::C_TEXT);
    if (badges) build_badges();
    else build_owned();
    refresh();
}

void CollectionPage::refresh() {
    if (_tab == BADGES) refresh_badges();
    else refresh_owned();
}

// --- badges ---

void CollectionPage::build_badges() {
    auto* scroll = UIT::apply_v_scroll(_body->add<ScrollBox>(), UIT::C_LOBBY_TAN);
    scroll->set_grow(1, 1);
    auto* shelves = scroll->add<ColumnBox>(UIT::px(14));
    // One column on an upright phone, otherwise two, also while there is no gui().
    const bool upright = gui() && UIT::phone_upright(gui()->size());
    for (int i = 0; i < AchievementCatalog::CATEGORY_COUNT; ++i) {
        Label* heading = add_label(*shelves, {}, 18, HEADING);
        heading->set_face(FontFace::bold);
        // The place in _shelves is the category's number, which add_badges() and refresh_badges()
        // use as index. Headings get their text in refresh_badges().
        _shelves.emplace_back(heading, shelves->add<GridBox>(upright ? 1 : 2, Vec2(UIT::px(10))));
    }
    // Started under a name, so that show_tab() can stop it when the tab is left halfway.
    start(id("badges"), add_badges());
}

// In the order in which one reads them.
Task CollectionPage::add_badges() {
    std::vector<const AchievementCatalog::Achievement*> defs;
    for (const auto& def : AchievementCatalog::all_defs()) defs.push_back(&def);
    // Stable, so that within a category the catalog's order remains.
    std::stable_sort(defs.begin(), defs.end(), [](const auto* a, const auto* b) { return a->category < b->category; });
    for (size_t next = 0; next < defs.size();) {
        // Waits before the first card too, so the tab appears with its headings at once and the
        // cards follow.
        co_await next_frame();
        const Stopwatch slice;
        // Merged anew in each frame, since progress may have changed while the task waited. The
        // stopwatch is already running, so merging is part of the frame's share.
        const std::vector<Merged> rows = AchievementCatalog::merge_progress(_net.achievements.achievements);
        for (; next < defs.size() && slice.ms() < MS_A_FRAME; ++next) {
            const Merged* row = row_of(rows, defs[next]->id);
            auto* card = _shelves[static_cast<size_t>(defs[next]->category)].second->add<BadgeCard>(_net, *row);
            // Filled here because the refresh() of show_tab() ran before this card was there; once
            // in _badges, later refreshes reach it.
            card->show(*row, card->badge == _net.achievements.title_badge);
            _badges.push_back(card);
        }
    }
}

void CollectionPage::refresh_badges() {
    const Achievements& mine = _net.achievements;
    const std::vector<Merged> rows = AchievementCatalog::merge_progress(mine.achievements);
    // For each category, first the unlocked, then all. They are counted from the rows and not from
    // the cards, so the numbers are right while cards are still being added.
    std::vector<std::pair<int, int>> count(_shelves.size());
    int unlocked = 0;
    for (const Merged& row : rows) {
        auto& [done, all] = count[static_cast<size_t>(row.def->category)];
        done += row.unlocked;
        unlocked += row.unlocked;
        ++all;
    }
    for (size_t i = 0; i < _shelves.size(); ++i) {
        const Text name = AchievementCatalog::category_label(static_cast<AchievementCatalog::Category>(i));
        // With 3 of 12 unlocked the heading ends in 3/12.
        _shelves[i].first->set_text(Text::pattern("%s  ·  %d/%d", {name, count[i].first, count[i].second}));
    }
    const auto* worn = AchievementCatalog::def_for(mine.title_badge);
    // The catalog's title comes first, then the label that the session gave, as plain text, then
    // "none".
    const Text title = worn ? worn->title : mine.title_label.empty() ? Text("ui.collection.none") : Text::plain(mine.title_label);
    _summary->set_text({"ui.collection.badges_summary", {unlocked, static_cast<int64_t>(rows.size()), title}});
    for (BadgeCard* card : _badges) card->show(*row_of(rows, card->badge), card->badge == mine.title_badge);
}

// --- what one owns ---

void CollectionPage::build_owned() {
    auto* row = _body->add<FoldBox>(UIT::px(12));
    row->set_grow(1, 1);
    auto* scroll = UIT::apply_v_scroll(row->add<ScrollBox>("Owned"), UIT::C_LOBBY_TAN);
    scroll->set_grow(0, 1);
    scroll->set_min_width(UIT::px(380));
    // refresh_owned() finds this column by its name.
    scroll->add<ColumnBox>(UIT::px(6), "Cards");
    StyleBox box = UIT::lobby_glass(14);
    box.margin = UIT::px(10);
    auto* stage = row->add<Panel>(box)->add<ColumnBox>(UIT::px(6));
    // stage is the inner column; its parent, the panel, is what has to grow beside the list.
    stage->parent_control()->set_grow(1, 1);
    stage->parent_control()->set_min_width(UIT::px(280));
    _caption = add_paragraph(*stage, "ui.collection.pick_one", 20, UIT::C_LOBBY_CREAM);
    _caption->set_text_align(TextAlign::center);
    _stage = stage->add<PreviewStage>(IVec2(640, 520));
    _stage->set_grow(1, 1);
}

std::vector<Id> CollectionPage::owned() const {
    std::vector<Id> items = _tab == VEHICLES ? _net.vehicles.vehicles : _net.me.wardrobe;
    // An empty Id is no item and would otherwise get a card.
    std::erase(items, Id());
    // Sorted by the id's text, so a mere change of order in the session does not look like a new
    // list to refresh_owned().
    std::sort(items.begin(), items.end(), [](Id a, Id b) { return a.text() < b.text(); });
    if (_tab != CLOTHES) return items;
    std::vector<Id> clothes;
    for (const ClothingCatalog::SlotFit& slot : ClothingCatalog::slots())
        if (const Id first = first_garment(slot)) clothes.push_back(first);
    // The first garments lead, in slot order, then the sorted wardrobe.
    clothes.insert(clothes.end(), items.begin(), items.end());
    return clothes;
}

void CollectionPage::refresh_owned() {
    const bool vehicles = _tab == VEHICLES;
    const std::vector<Id> items = owned();
    // Cards are made again only when the items differ, which keeps pictures and stage through
    // ordinary changes. An empty list goes in as well: it equals the emptied _shown, yet the
    // selection from another tab must still be dropped.
    if (items != _shown || items.empty()) {
        _shown = items;
        auto* list = _body->find<ColumnBox>("Cards");
        list->free_children();
        _cards.clear();
        for (const Id item : items) {
            auto* card = list->add<OwnedCard>(vehicles ? picture_of_vehicle(_net, item) : picture_of_garment(item), item);
            card->clicked.connect(this, [this, item] { select(item); });
            _cards.push_back(card);
        }
        if (std::find(items.begin(), items.end(), _selected) == items.end()) _selected = {};
        // A selection that is still in the list stays, otherwise the first item is taken. Coming
        // from a vehicle to the clothes, the first garment is selected; with no items the empty
        // selection clears the stage.
        select(_selected || items.empty() ? _selected : items.front());
    }
    _summary->set_text(!items.empty() ? Text("ui.collection.count", {static_cast<int64_t>(items.size())})
                                      : Text("ui.collection.empty.vehicles"));
    // The last control is the FoldBox with list and stage. Anything added to the body after it
    // would be hidden in its place.
    _body->controls().back()->set_shown(!items.empty());
    // Done even when the list is the same, because what is in use may have changed.
    for (OwnedCard* card : _cards)
        card->show(vehicles ? owned_vehicle(_net, card->item) : owned_clothes(_net, card->item),
                   vehicles ? "ui.collection.in_world" : "ui.collection.worn", card->item == _selected);
}

// Marks the cards, then empties the stage before filling it, so an item without a model leaves it
// bare under its caption.
void CollectionPage::select(Id item) {
    _selected = item;
    const bool vehicles = _tab == VEHICLES;
    for (OwnedCard* card : _cards)
        card->show(vehicles ? owned_vehicle(_net, card->item) : owned_clothes(_net, card->item),
                   vehicles ? "ui.collection.in_world" : "ui.collection.worn", card->item == _selected);
    _stage->clear();
    // A vehicle chosen earlier may still be loading; left running, it would appear in place of the
    // one chosen now.
    stop(id("stage"));
    if (!item) return;
    _caption->set_text(vehicles ? _net.vehicles.name_of(item) : ClothingCatalog::display_name(item));
    if (!vehicles) return wear_on_stage(item);
    if (const auto model = own_vehicle_model(_net, item)) start(id("stage"), put_on_stage(*model));
}

// As it looks on the player, with all else that he wears.
void CollectionPage::wear_on_stage(Id gear) {
    // A copy: trying something on changes only the figure, not what the player wears.
    EquippedGear worn = _net.me.equipped_gear;
    // A first garment has an empty piece and so bares its slot. For an unknown item the gear stays
    // as it is.
    if (const auto [slot, piece] = garment(gear); slot) worn.*slot->worn = piece;
    auto figure = std::make_unique<PlayerVisual>();
    figure->apply_character_gender(_net.me.character_gender);
    figure->apply_appearance(_net.me.appearance);
    figure->apply_gear(worn);
    figure->set_turning(false);  // the stage turns it
    figure->set_locomotion({});
    _stage->show(std::move(figure), 1.9f);
}

// Takes the model by value, since the task runs on after select() and its local model are gone. It
// looks once a frame whether all is loaded.
Task CollectionPage::put_on_stage(ThumbModel model) {
    while (!model.loaded()) co_await next_frame();
    // _stage still stands here, because show_tab() stops this task before it frees the body.
    _stage->show(model.stage());
}
