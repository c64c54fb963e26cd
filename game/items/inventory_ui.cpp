/*
 * Runs the bag's window from opening to closing: it lays out tabs, grid, discard area and
 * inspector, and turns clicks, drags and keys into deeds. What is shown comes from the session's
 * inventory; entries() filters it by tab and sorts it by _order, and fill_grid() deals it out to
 * the slots. _selected ties the parts together: slots and arrow keys set it, fill_grid() replaces
 * it when its item is gone, and the inspector shows it afterwards. The order is kept and saved
 * here, while eating, equipping and discarding are passed on to the player and the profile.
 */
#include "game/items/inventory_ui.h"

#include "engine/gui/gui.h"
#include "game/build_mode/build_catalog.h"
#include "game/build_mode/build_hud.h"
#include "game/common/session_service.h"
#include "game/items/item_inspector.h"
#include "game/player/local_player.h"
#include "game/ui_kit/confirm_overlay.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/widgets.h"
#include "rules/crops.h"
#include "rules/items.h"
#include "rules/meals.h"
#include "session/profile.h"
#include "session/telemetry.h"

#include <algorithm>

namespace {

constexpr int GRID_COLS = 6, BASE_GRID_SLOTS = 30, MAX_GRID_SLOTS = 50;
constexpr float SLOT_SIZE = 84, INSPECTOR_W = 300;
// Goes with TAB_TEXTS by index: build() reads both with the same i, so a new tab needs an entry at
// the same place in each.
constexpr Id TABS[] = {id("all"), id("tools"), id("seeds"), id("materials")};
constexpr const char* TAB_TEXTS[] = {"ui.inv.tab.all", "ui.inv.tab.tools", "ui.inv.tab.seeds", "ui.inv.tab.materials"};

// "materials" means whatever is neither tool nor seed, so buildings, animals and products pass
// there too. A tab that is none of the three named here, such as "all", lets everything through.
bool passes(Id tab, Id item) {
    const InvCatalog::Category category = InvCatalog::category(item);
    const bool tool = category == InvCatalog::Category::tools, seed = category == InvCatalog::Category::seeds;
    if (tab == id("tools")) return tool;
    if (tab == id("seeds")) return seed;
    return tab != id("materials") || !(tool || seed);
}

}  // namespace

// A slot of the grid, filled or not.
class InventoryUI::Slot : public ItemSlot {
public:
    explicit Slot(InventoryUI& window) : ItemSlot(SLOT_SIZE), _window(window) {
        _mark = add_label(*this, "ui.inv.sown_first", 13, UIT::C_HUD_ACCENT);
        _mark->set_align(Align::start, Align::start);
        _mark->set_shown(false);
        set_pointer_handler([this](const PointerEvent& event) {
            // A mouse chooses on the press, so the item is already selected when a drag starts. A
            // finger has to wait for the click.
            const bool by_mouse = event.button == MouseButton::left && event.finger < 0;
            if (by_mouse && event.kind == PointerEvent::Kind::press) choose();
            return false;  // a drag may begin
        });
        clicked.connect(this, [this] { choose(); });  // a finger may have come to scroll
        set_drag([this] { return _item ? DragItem{id("inventory"), std::string(_item.text())} : DragItem{}; });
        // Refuses an empty slot as the target, things dragged from elsewhere, and an item let go
        // on its own slot.
        set_drop(
            [this](const DragItem& dragged) {
            return _item && dragged.kind == id("inventory") && !dragged.id.empty() && dragged.id != _item.text();
            },
            [this](const DragItem& dragged) { _window.swap(Id::of(dragged.id), _item); });
    }

    void fill(const ItemLine& line, bool selected, bool preferred) {
        if (line.item_id != _item) set_name(std::string(line.item_id.text()));
        _item = line.item_id;
        show_item(_item, line.qty, _item ? ItemInspect::rarity(_item) : "", selected);
        if (!_item) set_box(UIT::inv_slot(false));
        _mark->set_shown(preferred);
        if (_item)
            set_tooltip(preferred ? Text("ui.inv.slot_active", {UIT::item_label(_item), line.qty})
                                  : Text("ui.inv.slot", {UIT::item_label(_item), line.qty}));
    }
    void pop_in(float delay_s) {
        // Hidden at once, not when the tween starts, so the slot does not show during its delay.
        // It grows from 85% to full size: halfway, at t = 0.5, the scale is 0.925.
        set_opacity(0);
        tween().run(
            0.22f, Ease::cubic_out,
            [this](float t) {
            set_opacity(t);
            set_scale(0.85f + 0.15f * t);
            },
            delay_s);
    }
    Id item() const { return _item; }

private:
    void choose() {
        if (_item) _window.select(_item);
    }
    InventoryUI& _window;
    Label* _mark;
    Id _item;
};

InventoryUI::InventoryUI()
    : GameWindow("InventoryUI",
                 {.title = "ui.inv.title",
                  .icon = "bag",
                  .width = 900,
                  .height = 840,
                  .layer = 19,
                  .close_on_ground = true,
                  .own_key = Key::i,
                  .own_touch = TouchPress::inventory}),
      _order(InvLocalOrder::load_ids()) {}

// One slot more for each level, up to a limit: level 1 has 30, level 3 has 32, and from level 21
// on it stays at 50. Levels below 1 count as 1.
int InventoryUI::slots_for_level(int level) { return std::min(BASE_GRID_SLOTS + std::max(level, 1) - 1, MAX_GRID_SLOTS); }

// --- building ---

void InventoryUI::build(ColumnBox& body) {
    RowBox& header = head_row(body);
    _slots_used = add_label(header, {}, 13, UIT::C_MUTED);
    _slots_used->set_grow(1);
    _gold = add_label(header, {}, 15, UIT::C_GOLD);
    _level = add_label(header, {}, 15, UIT::C_GOLD);

    RowBox& sides = columns(body, 16);
    auto* left = sides.add<ColumnBox>(UIT::px(10));
    left->set_grow(1, 1);
    _tabs = left->add<TabRow>();
    for (size_t i = 0; i < std::size(TABS); ++i) _tabs->add_tab(TABS[i], TAB_TEXTS[i]);
    _tabs->choose(_tab);
    // Connected after choose(), so that nothing it may signal reaches set_tab() while the grid and
    // the inspector are still to be built.
    _tabs->picked.connect(this, [this](Id tab) { set_tab(tab); });
    build_grid(*left);
    build_ground(*left);
    _inspector = sides.add<ItemInspector>(*this);
    _inspector->set_min_width(UIT::px(low() ? 375 : INSPECTOR_W));
}

void InventoryUI::build_grid(ColumnBox& column) {
    _scroll = column.add<ScrollBox>();
    UIT::apply_v_scroll(_scroll);
    _scroll->set_grow(1, 1);
    if (UIT::small_screen()) _grid = _scroll->add<FlowBox>(Vec2(UIT::px(8)));  // as many as there is room for
    else _grid = _scroll->add<GridBox>(GRID_COLS, Vec2(UIT::px(8)));
    // The slots belong to the grid and the list only points to them. A new grid starts without
    // any, so the old pointers have to go; fill_grid() adds slots as it needs them.
    _slots.clear();
}

// What is let go here is thrown away.
void InventoryUI::build_ground(ColumnBox& column) {
    auto* ground = column.add<Panel>(UIT::friends_empty_box(), "Ground");
    ground->set_min_height(UIT::px(56));
    auto* texts = ground->add<CenterBox>()->add<ColumnBox>(UIT::px(2));
    add_label(*texts, "ui.inv.ground", 14, UIT::C_TEXT)->set_text_align(TextAlign::center);
    add_label(*texts, "ui.inv.ground_hint", 13, UIT::C_MUTED)->set_text_align(TextAlign::center);
    ground->set_drop([](const DragItem& dragged) { return dragged.kind == id("inventory") && !dragged.id.empty(); },
                     [this](const DragItem& dragged) {
        // Offers the whole quantity held now. If the item has been used up meanwhile, that is 0
        // and confirm_discard() does not ask.
        const Id item = Id::of(dragged.id);
        confirm_discard(item, game_net(this).me.inventory_qty(item));
    });
}

// --- opening, keys ---

void InventoryUI::on_open() {
    GameNet* net = game_net_if_any(this);
    if (!net) return;
    net->telemetry.report_ui("menu", "inventory");
    take_new_items();
    fill_grid(true);
    Input* input = tree()->service<Input>();
    if (!input) return;
    // Two listeners at different stages: the ordinary keys come late, after others have had their
    // turn, while Tab has to be caught early, before it moves the focus. on_close() must stop
    // both, or a closed bag would go on taking keys.
    _keys = input->listen(InputStage::late, this, [this](const InputEvent& event) { return key(event); });
    _build_key = input->listen(InputStage::early, this, [this](const InputEvent& event) { return build_key(event); });
}

void InventoryUI::on_close() {
    Input* input = tree()->service<Input>();
    if (!input) return;
    input->stop_listening(_keys);
    input->stop_listening(_build_key);
}

// With a thing to build chosen, Tab does what its button promises; else it moves the keyboard's focus.
bool InventoryUI::build_key(const InputEvent& event) {
    // build_chosen() stands last because it acts: it runs only for a plain Tab with no question
    // open. Its result tells whether the key was used.
    return event.is_press(Key::tab) && !event.shift && !child("ConfirmOverlay") && build_chosen();
}

bool InventoryUI::build_chosen() {
    auto* panel = tree()->scene()->child<BuildHUD>("BuildHUD");
    // Both tests come before anything changes, so a false result leaves the bag open and the
    // selection as it was.
    if (!panel || !is_built(use_of(_selected))) return false;
    panel->lay_ready(_selected);
    close();
    panel->toggle_or_tell();
    return true;
}

bool InventoryUI::key(const InputEvent& event) {
    const Gui* gui = tree()->service<Gui>();
    // While a question is open or text is being typed, the bag takes no keys, so that Enter there
    // does not also use the chosen item.
    if (child("ConfirmOverlay") || (gui && gui->typing()) || event.kind != InputEvent::Kind::key || !event.pressed) return false;
    if (event.is(Key::right)) step_selection(1);
    else if (event.is(Key::left)) step_selection(-1);
    else if (event.is(Key::down)) step_selection(GRID_COLS);
    else if (event.is(Key::up)) step_selection(-GRID_COLS);
    else if (event.is_press(Key::enter)) use(_selected);
    else if (event.is_press(Key::r) && use_of(_selected) == ItemUse::eat) use(_selected);
    else return false;
    return true;
}

void InventoryUI::step_selection(int by) {
    // A step counts slots, not rows: with 6 columns, Down from slot 2 goes to slot 8, and Right
    // from slot 5 goes to slot 6, the first of the next row. A step before the first slot, past
    // the last or onto an empty one changes nothing. Hidden slots hold no item, so the selection
    // cannot land there.
    const auto chosen = std::find_if(_slots.begin(), _slots.end(), [this](const Slot* slot) { return slot->item() == _selected; });
    const auto to = chosen - _slots.begin() + by;
    if (chosen == _slots.end() || to < 0 || to >= static_cast<std::ptrdiff_t>(_slots.size()) || !_slots[to]->item()) return;
    select(_slots[to]->item());
    _scroll->bring_into_view(_slots[to], UIT::px(8));
}

// --- showing ---

void InventoryUI::refresh() {
    if (!game_net_if_any(this)) return;
    // The order of these calls matters: new items need their place before the grid is filled, and
    // fill_grid() may change _selected, which show_chosen() then reads.
    take_new_items();
    fill_header();
    fill_grid(false);
    show_chosen();
}

void InventoryUI::show_chosen() {
    _inspector->show(game_net(this), _selected);
    if (UIT::small_screen() && !low()) _inspector->fit_below(*_scroll);
}

void InventoryUI::take_new_items() {
    std::vector<Id> held;
    for (const ItemLine& line : game_net(this).me.inventory)
        if (line.item_id && line.qty > 0) held.push_back(line.item_id);
    // absorb() only adds here, so an item that is used up stays in the order. This runs at each
    // refresh, and the comparison below keeps the file from being written when nothing is new.
    std::vector<Id> order = InvLocalOrder::absorb(_order, held);
    if (order == _order) return;
    _order = std::move(order);
    InvLocalOrder::save_ids(_order);
}

std::vector<ItemLine> InventoryUI::entries() const {
    std::vector<ItemLine> lines;
    for (const ItemLine& line : game_net(this).me.inventory)
        if (line.item_id && line.qty > 0 && passes(_tab, line.item_id)) lines.push_back(line);
    return InvLocalOrder::sort_entries(lines, _order);
}

void InventoryUI::fill_header() {
    const OwnPlayer& me = game_net(this).me;
    // Counts the kinds in the whole bag, so the header does not change with the tab.
    const auto kinds = std::count_if(me.inventory.begin(), me.inventory.end(), [](const ItemLine& line) { return line.qty > 0; });
    _slots_used->set_text({"ui.inv.subtitle_slots", {kinds, slots_for_level(me.level)}});
    _gold->set_text({"shop.stat.gold", {me.gold}});
    _level->set_text({"ui.inv.level_xp", {me.level, me.xp}});
}

// The slots of the player's level, and one more for each kind beyond them: nothing that is held stays unseen.
void InventoryUI::fill_grid(bool pop_in) {
    const OwnPlayer& me = game_net(this).me;
    const std::vector<ItemLine> lines = entries();
    const auto held = [&](Id item) {
        return std::any_of(lines.begin(), lines.end(), [&](const ItemLine& line) { return line.item_id == item; });
    };
    // When the chosen item is used up or not in this tab, the first line takes its place; with no
    // lines nothing is chosen. This has to happen before the slots are filled, as they draw the
    // selection.
    if (!held(_selected)) _selected = lines.empty() ? Id() : lines.front().item_id;

    // At level 3 there are 32 slots; 35 kinds make it 35, and 10 kinds leave it at 32. Slots are
    // added but not removed: the surplus is emptied and hidden below, ready for later.
    const size_t count = std::max<size_t>(slots_for_level(me.level), lines.size());
    while (_slots.size() < count) _slots.push_back(_grid->add<Slot>(*this));
    for (size_t i = 0; i < _slots.size(); ++i) {
        const ItemLine line = i < lines.size() ? lines[i] : ItemLine{};
        _slots[i]->set_shown(i < count);
        _slots[i]->fill(line, line.item_id && line.item_id == _selected, line.item_id && line.item_id == me.preferred_seed);
        // Each slot starts 6 ms after the one before it, so the thirtieth waits 0.174 s.
        if (pop_in && i < count) _slots[i]->pop_in(static_cast<float>(i) * 0.006f);
    }
}

// --- deeds ---

void InventoryUI::set_tab(Id tab) {
    // Works on a closed bag too: the tab is remembered, and build() chooses it in the row of tabs.
    // Clearing the selection makes fill_grid() take the first item of the new tab.
    _tab = tab;
    _selected = {};
    if (_tabs) _tabs->choose(tab);
    if (!is_open()) return;
    fill_grid(true);
    _scroll->set_offset({0, 0});
    show_chosen();
}

void InventoryUI::select(Id item) {
    // Choosing the same item again costs no refresh. An item that is not in the current tab does
    // not stay chosen in an open bag, since the refresh falls back to the first line.
    if (item == _selected) return;
    _selected = item;
    if (is_open()) refresh();
}

void InventoryUI::swap(Id a, Id b) {
    // Trades places in the order of the whole bag, even when a tab shows only part of it. The
    // server is not asked, and the selection stays, so refilling the grid is enough.
    _order = InvLocalOrder::swap_ids(_order, a, b);
    InvLocalOrder::save_ids(_order);
    if (is_open()) fill_grid(false);
}

void InventoryUI::confirm_discard(Id item, int64_t qty) {
    if (!item || qty <= 0) return;
    // An older question is removed first, so only one is open and its answer belongs to the item
    // it names.
    if (Node* shown = child("ConfirmOverlay")) shown->free();
    show_confirm(*this,
                 {.title = "ui.inv.discard_title",
                  .text = Text("ui.inv.discard_confirm", {UIT::item_label(item), qty}),
                  .ok = "ui.inv.discard_ok",
                  .cancel = "ui.inv.discard_cancel",
                  .item = item,
                  .rarity = ItemInspect::rarity(item)},
                 [this, item, qty] { game_net(this).profile.request_discard(item, qty); });
}

void InventoryUI::use(Id item) {
    if (!item) return;
    Profile& me = game_net(this).profile;
    // Done before the switch for whatever can be built, so the item already lies ready in the
    // build panel when the player goes there. The plot and build cases below only show a hint.
    if (auto* panel = tree()->scene()->child<BuildHUD>("BuildHUD"); panel && is_built(use_of(item))) panel->lay_ready(item);
    switch (use_of(item)) {
    case ItemUse::eat: {
        // Tested before eating, with the quantity held, so that a crop the active quest still
        // needs is not eaten.
        if (MealCatalog::tutorial_crop_eat_blocked(me.active_quest, item, me.inventory_qty(item)))
            return toast(this, ToastKind::warn, "ui.inv.tut_keep_crop");
        if (LocalPlayer* player = LocalPlayer::of(this)) player->vitals().try_eat(item);  // the answer says how it was
        return;
    }
    case ItemUse::field: return toast(this, ToastKind::warn, "ui.inv.toast.implement");
    case ItemUse::tool:
        // Works as a switch: the tool in hand is put away, another is taken only if the bag holds
        // one.
        if (me.equipped_gear.tool == item) me.unequip_tool();
        else if (me.inventory_qty(item) > 0) me.equip_tool(item);
        return;
    case ItemUse::seed:
        me.set_preferred_seed(item);
        return toast(this, ToastKind::success, {"ui.inv.seed_toast", {CropCatalog::crop_label(item)}});
    case ItemUse::plot: return toast(this, ToastKind::warn, "ui.inv.seeds_build_hint");
    case ItemUse::build: {
        // No tab found for this player means that the hint speaks of admins instead of naming a
        // tab.
        const CatalogTab* tab = BuildCatalog::tab_with(item, me.is_admin);
        return toast(this, ToastKind::warn, tab ? Text("ui.inv.place_tab", {Text(tab->label)}) : Text("ui.inv.place_admin"));
    }
    case ItemUse::none: return;
    }
}
