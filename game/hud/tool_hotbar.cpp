/*
 * Shows the player's tools in numbered slots, with a chip above them that names what the plot
 * underfoot offers. build() makes one of two layouts, for keyboard or for thumbs, and arrange()
 * places it. Signals and a change of the held fuel can set _stale, and frame() then refills the
 * slots from the profile. A pressed button and a number key both end in activate_slot(), which
 * asks the profile or the fuel can for the change; the look of the slots follows only when that
 * comes back.
 */
#include "game/hud/tool_hotbar.h"

#include "engine/gui/containers.h"
#include "engine/gui/gui.h"
#include "game/common/fuel_can_user.h"
#include "game/common/openings.h"
#include "game/common/session_service.h"
#include "game/hud/hud_looks.h"
#include "game/player/local_player.h"
#include "game/program_services/touch_input.h"
#include "game/services/plot_facilities_ui.h"
#include "game/ui_kit/display_settings.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/game_ui_state.h"
#include "game/ui_kit/icon_catalog.h"
#include "rules/lobby_content.h"
#include "rules/plot_grid.h"
#include "rules/plot_queries.h"
#include "session/profile.h"

#include <algorithm>

namespace {

constexpr float BOTTOM_LIFT = 40, SLOT_SIZE = 52, DOCK_HEIGHT = 88, CHIP_HEIGHT = 22, GAP = 6;
// On a narrow screen the small map and the chat would lie below the dock: it stands above both.
constexpr float ROOM_BESIDE = 456, ABOVE_MAP = 152;
// STICK_ROOM adds up to 134. These three are used as they stand, without the scaling of hud_px.
constexpr float BETWEEN_STICKS = 640, STICK_ROOM = 14 + 112 + 8, THUMB_EDGE = 14;
constexpr float LOOK_EVERY_S = 0.2f;
constexpr Id FUEL = id("product_fuel");
constexpr Id TOOLS[] = {id("tool_axe"), id("tool_hammer"), id("tool_pickaxe")};

// What the player can reach by the keys, in a fixed order; a missing one makes room for the next.
using Tools = std::array<Id, ToolHotbar::SLOT_COUNT>;
// Packs what is owned to the front: with hammer and fuel but no axe, the hammer is on key 1 and
// the fuel on key 2. Three tools and the fuel can fill four places, so SLOT_COUNT must not be
// less.
Tools owned_tools(const OwnPlayer& me) {
    Tools owned{};
    size_t count = 0;
    for (const Id tool : TOOLS)
        if (me.inventory_qty(tool) > 0 || me.equipped_gear.tool == tool) owned[count++] = tool;
    if (me.inventory_qty(FUEL) > 0) owned[count] = FUEL;
    return owned;
}

}  // namespace

float ToolHotbar::dock_bottom_offset(const Gui* gui) {
    // Half the width is what lies on either side of the dock's middle. Where hud_px changes
    // nothing, every screen under 912 is narrow.
    const bool narrow = gui && gui->size().x / 2 < UIT::hud_px(ROOM_BESIDE);
    return static_cast<float>(narrow ? UIT::hud_pxi(ABOVE_MAP) : UIT::pxi(BOTTOM_LIFT));
}
float ToolHotbar::clearance_above_bottom(const Gui* gui, bool include_plot_context) {
    // Before scaling this is 88 for the dock alone, and 116 with the gap of 6 and the chip of 22.
    return dock_bottom_offset(gui) + static_cast<float>(UIT::hud_pxi(include_plot_context ? DOCK_HEIGHT + GAP + CHIP_HEIGHT : DOCK_HEIGHT));
}

ToolHotbar::ToolHotbar() : GuiLayer(17, "ToolHotbar") { run_frames(); }

// --- building ---

void ToolHotbar::build() {
    free_children();
    // The new slots are empty; the mark makes the next frame() fill them.
    _stale = true;
    const TouchInput* touch = tree()->service<TouchInput>();
    const bool keyboard = !(touch && touch->ui_active);
    const std::string& version = LobbyContent::game_version();
    _version = UIT::apply_label(add<Label>(keyboard ? Text("ui.hotbar.version_menu", {version}) : Text::plain(version)), false, 13);
    _version->join(id("names_keys"));
    _version->join(id("covers_world"));
    _version->set_text_color(UIT::white(0.55f));
    _version->set_text_shadow(UIT::black(0.5f));
    _version->pin({0.5f, 1}, {0, -UIT::hud_px(6)});

    auto* stack = add<ColumnBox>(UIT::hud_px(GAP), "HotbarStack");
    _stack = stack;
    auto* chip = stack->add<Panel>(UIT::hud_farm_chip(), "PlotContext");
    chip->set_pointer_mode(PointerMode::ignore);
    chip->set_align(Align::center, Align::end);
    _chip_text = hud::add_text(*chip, 11, UIT::C_HUD_ACCENT);
    _chip = chip;
    _chip->join(id("covers_world"));
    // Hidden until frame() finds something to say, so that no empty chip shows first.
    _chip->set_shown(false);
    if (!keyboard) {  // there is no key for it: the words themselves are pressed
        chip->set_pointer_mode(PointerMode::take);
        chip->set_min_height(least_sizes().pressed);
        chip->clicked.connect(this, [this] { open_window(this, "PlotFacilitiesUI", {.detail = "here"}); });
    }

    auto* dock = stack->add<Panel>(UIT::hud_hotbar_dock(), "HotbarDock");
    dock->set_align(Align::center, Align::end);
    _dock = dock;
    const Sides margin{UIT::hud_px(24), UIT::hud_px(8), UIT::hud_px(24), UIT::hud_px(14)};
    // The drawn frame is used only if chrome_fill() yields one; otherwise the dock keeps the box
    // it was made with.
    if (auto frame = UIT::chrome_fill("hud_hotbar_frame.png", margin); frame && keyboard) dock->set_box(*frame);
    auto* rows = dock->add<ColumnBox>(UIT::hud_px(5));
    Label* title = hud::add_text(*rows, 11, hud::LIGHT, "ui.hotbar.tools_title");
    title->set_name("HotbarTitle");
    title->set_text_align(TextAlign::center);
    title->set_shown(keyboard);

    auto* row = rows->add<RowBox>(UIT::hud_px(8));
    row->set_align(Align::center, Align::center);
    if (keyboard) add_key_chip(*row, "E", "ui.hotbar.interact");
    for (int i = 0; i < SLOT_COUNT; ++i) {
        build_slot(*row, i);
        _slots[static_cast<size_t>(i)].number->set_shown(keyboard);
    }
    // Also serves as the record of which layout stands: null means the one for thumbs. ready() and
    // plot_context() rely on that, so it must be set on every build.
    _bag_chip = keyboard ? add_key_chip(*row, "I", "ui.controls.inventory") : nullptr;
    arrange();
}

// Between the sticks where there is room, else above the one that walks.
void ToolHotbar::arrange() { place_dock(*_stack); }

// Works for whatever dock it is given: services come from that control's own tree, and nothing of
// this hotbar's state is read.
void ToolHotbar::place_dock(Control& dock) {
    const TouchInput* touch = dock.tree()->service<TouchInput>();
    const Gui* gui = dock.tree()->service<Gui>();
    const bool above = touch && touch->ui_active && gui && gui->size().x < BETWEEN_STICKS;
    // In the middle there are two heights: with thumbs half of BOTTOM_LIFT, otherwise the offset
    // that may have to clear the small map. Only a touch screen narrower than 640 goes on to the
    // place above the stick.
    if (!above) return dock.pin({0.5f, 1}, {0, touch && touch->ui_active ? -UIT::hud_px(BOTTOM_LIFT) / 2 : -dock_bottom_offset(gui)});
    const float side = touch->left_handed ? 1.0f : 0.0f;
    // The anchor is the edge of the walking hand, right for the left-handed, and the sign of the
    // offset turns with it so that the dock stays on the screen.
    dock.pin({side, 1}, {side > 0 ? -THUMB_EDGE : THUMB_EDGE, -STICK_ROOM});
}

Control* ToolHotbar::add_key_chip(Node& row, const char* letter, const char* text) {
    auto* chip = row.add<RowBox>(UIT::hud_px(6));
    chip->set_align(Align::center, Align::center);
    auto* cap = chip->add<Panel>(UIT::hud_kbd());
    cap->set_pointer_mode(PointerMode::ignore);
    hud::add_text(*cap, 12, hud::LIGHT, Text::plain(letter));
    hud::add_text(*chip, 11, hud::CREAM, Text(text).upper())->set_name("ChipLabel");
    // The caller gets the whole chip, cap and words together, so that it can hide both at once.
    return chip;
}

void ToolHotbar::build_slot(Node& row, int index) {
    Slot& slot = _slots[static_cast<size_t>(index)];
    // After a rebuild the old pointers lead to freed controls. Clearing shown_once as well makes
    // fill_slot() put an icon into the new host even if the tool is the same.
    slot = {};
    const float side = UIT::hud_px(SLOT_SIZE);
    slot.button = row.add<Button>();
    slot.button->set_name("Tool" + std::to_string(index + 1));
    slot.button->set_focusable(false);  // its key is the number
    slot.button->set_min_size({side, side});
    // The index is bound, not the tool: what the slot holds may change later without connecting
    // again.
    slot.button->pressed.connect(this, [this, index] { activate_slot(index); });
    auto* area = slot.button->add<Control>();
    slot.icon = area->add<Control>("IconHost");
    // Leaves a strip at the bottom for the number.
    slot.icon->fill_parent({0, 0, 0, UIT::hud_px(9)});
    slot.number = hud::add_text(*area, 10, UIT::C_MUTED, Text::plain(std::to_string(index + 1)));
    slot.number->pin({0.5f, 1}, {0, UIT::hud_px(2)});
}

// --- following the session ---

void ToolHotbar::ready() {
    build();
    // In the next frame: it may come while the world is set aside.
    if (auto* settings = tree()->service<DisplaySettings>())
        settings->resolution_changed.connect(this, [this](IVec2) { _outgrown = true; });
    // Another window size only moves the dock, while another resolution changes the sizes and
    // needs a build.
    if (Gui* gui = tree()->service<Gui>()) gui->resized.connect(this, [this](Vec2) { arrange(); });
    if (auto* touch = tree()->service<TouchInput>())
        touch->hands_changed.connect(this, [this, touch] {
            // Equal means the wrong layout stands: thumbs in use while the bag chip exists, or a
            // keyboard while it is missing. A change of the leading hand alone only moves the
            // dock.
            if (touch->ui_active == (_bag_chip != nullptr)) build();
            else arrange();
        });
    GameNet* session = net();
    if (!session) return;
    const auto mark_on = [this](auto&... signals) { (signals.connect(this, [this](auto&&...) { _stale = true; }), ...); };
    // Needs no data from the signals: refresh() reads everything from the profile again.
    mark_on(session->told_anew, session->online_changed, session->action_ok, session->profile.gear_changed);
}

void ToolHotbar::enter() {
    if (auto* input = tree()->service<Input>())
        input->listen(InputStage::late, this, [this](const InputEvent& event) { return key(event); });
}
void ToolHotbar::leave_tree() {
    if (auto* input = tree()->service<Input>()) input->stop_listening(this);
}

GameNet* ToolHotbar::net() const { return game_net_if_any(this); }
FuelCanUser* ToolHotbar::fuel_can() const { return tree()->first<FuelCanUser>(id("fuel_can_use")); }

void ToolHotbar::frame(float delta_s) {
    // Comes first, because build() replaces the dock, chip and label that the lines below use.
    if (std::exchange(_outgrown, false)) build();
    const LocalPlayer* player = LocalPlayer::of(this);
    const bool driving = player && player->is_driving();
    // While one builds, the tools rest; on a small screen behind every window.
    set_shown(!GameUIState::keys_held(*tree()) && !(UIT::small_screen() && GameUIState::blocks_gameplay(*tree())));
    _dock->set_shown(!driving);
    _version->set_shown(net() && net()->is_online());
    const FuelCanUser* can = fuel_can();
    // The can is looked at in every frame and compared with the last state. _can_held must be
    // current before refresh(), since holds() answers from it.
    if (const bool held = can && can->is_holding_can(); held != _can_held) {
        _can_held = held;
        _stale = true;
    }
    if (std::exchange(_stale, false)) refresh();

    _look_wait -= delta_s;
    // On foot the look at the plot is taken five times a second, as it searches tiles and
    // buildings. While driving this is passed in every frame, so the chip goes at once when the
    // player gets in.
    if (_look_wait > 0 && !driving) return;
    _look_wait = LOOK_EVERY_S;
    if (_bag_chip) _bag_chip->set_shown(answers("InventoryUI"));
    // An empty text is what hides the chip.
    Text here = driving ? Text() : plot_context();
    _chip->set_shown(!here.empty());
    _chip_text->set_text(std::move(here));
}

// The fuel can is not equipped like a tool, so its state is kept apart. For the others a session
// must be there.
bool ToolHotbar::holds(Id tool) const { return tool == FUEL ? _can_held : net()->me.equipped_gear.tool == tool; }

void ToolHotbar::refresh() {
    // Without a session all slots are empty. fill_slot() depends on this: it asks net() only for a
    // slot that has a tool.
    const auto tools = net() ? owned_tools(net()->profile) : Tools();
    for (int i = 0; i < SLOT_COUNT; ++i) fill_slot(_slots[static_cast<size_t>(i)], i, tools[static_cast<size_t>(i)]);
}

void ToolHotbar::fill_slot(Slot& slot, int index, Id tool) {
    const bool owned = tool && net()->me.inventory_qty(tool) > 0;
    const bool in_hand = owned && holds(tool);
    // The icon is made anew only for another tool; the colours, the lock and the tooltip below are
    // set on every refresh, since counts and the hand change more often.
    if (!slot.shown_once || slot.tool != tool) {
        slot.shown_once = true;
        slot.tool = tool;
        slot.icon->free_children();
        if (tool) IconCatalog::add_centered_item_icon(slot.icon, tool, Vec2(UIT::hud_px(46)), 22);
    }
    // Hover and press borrow the look of the held tool, so a slot lights up before it is chosen.
    StyleBox box = UIT::hud_hotbar_slot(in_hand), selected = UIT::hud_hotbar_slot(true);
    if (!owned) box.fill = UIT::black(0.35f);
    for (const ControlState state : {ControlState::normal, ControlState::disabled}) slot.button->set_box(state, box);
    for (const ControlState state : {ControlState::hover, ControlState::pressed, ControlState::hover_pressed})
        slot.button->set_box(state, selected);
    // This stops only the button. The number key still reaches activate_slot(), which then tells
    // that the tool is gone.
    slot.button->set_disabled(!owned);
    const bool lost = tool && !owned;
    slot.icon->set_tint(lost ? Color(0.45f, 0.45f, 0.45f, 0.85f) : Color());
    slot.number->set_text_color(in_hand ? UIT::C_HUD_ACCENT : UIT::C_MUTED);
    if (!tool) slot.button->set_tooltip({"ui.hotbar.empty_slot", {index + 1}});
    else if (tool == FUEL) slot.button->set_tooltip({"ui.hotbar.fuel_can", {net()->me.inventory_qty(FUEL), index + 1}});
    else slot.button->set_tooltip({"ui.hotbar.equip_slot", {UIT::item_label(tool), index + 1}});
}

// --- the hand ---

bool ToolHotbar::key(const InputEvent& event) {
    // One row for each slot, digit and number pad side by side. The loop below runs to SLOT_COUNT,
    // which must not exceed these four rows.
    constexpr Key KEYS[][2] = {
        {Key::digit_1, Key::pad_1}, {Key::digit_2, Key::pad_2}, {Key::digit_3, Key::pad_3}, {Key::digit_4, Key::pad_4}};
    for (int i = 0; i < SLOT_COUNT; ++i) {
        if (!event.is_press(KEYS[i][0]) && !event.is_press(KEYS[i][1])) continue;
        const LocalPlayer* player = LocalPlayer::of(this);
        // The key is left unhandled while driving, flying, offline, building or behind a window
        // that blocks play.
        if ((player && (player->is_driving() || player->is_flying())) || !net() || !net()->is_online() ||
            GameUIState::blocks_gameplay(*tree()) || GameUIState::keys_held(*tree()))
            return false;
        activate_slot(i);
        return true;
    }
    return false;
}

void ToolHotbar::activate_slot(int index) {
    // An index out of range is treated like an empty slot: nothing happens.
    const Id tool = index >= 0 && index < SLOT_COUNT ? _slots[static_cast<size_t>(index)].tool : Id();
    if (!tool || !net()) return;
    // Branches off before the profile is asked, because the can is held through FuelCanUser and
    // not equipped.
    if (tool == FUEL) return use_fuel_can();
    Profile& me = net()->profile;
    if (me.inventory_qty(tool) <= 0) return toast(this, ToastKind::warn, {"ui.hotbar.no_item", {UIT::item_label(tool)}});
    // The hand holds one thing: the can is put down before a tool is taken, and use_fuel_can()
    // does the reverse.
    if (FuelCanUser* can = fuel_can(); can && can->is_holding_can()) can->set_holding_can(false);
    // Choosing the tool already in hand puts it away.
    if (me.equipped_gear.tool == tool) me.unequip_tool();
    else me.equip_tool(tool);
}

void ToolHotbar::use_fuel_can() {
    FuelCanUser* can = fuel_can();
    if (!can) return;
    Profile& me = net()->profile;
    if (me.inventory_qty(FUEL) <= 0) return toast(this, ToastKind::warn, "ui.hotbar.no_fuel");
    // The tool goes back first, even if the can is about to be put down as well.
    if (me.equipped_gear.tool) me.unequip_tool();
    can->set_holding_can(!can->is_holding_can());
}

// --- what the plot offers here ---

// Nothing is promised that does nothing.
bool ToolHotbar::answers(std::string_view feature) const { return tree()->scene() && tree()->scene()->child<Node>(feature); }

Text ToolHotbar::plot_context() const {
    const LocalPlayer* player = LocalPlayer::of(this);
    // Without player or session the slot is -1, and the test below ends there before it touches
    // either. Past it both are known to exist.
    const int slot = player && net() ? MC::slot_at_world(player->position()) : -1;
    if (slot < 0 || !net()->is_online() || !net()->is_my_slot(slot)) return {};

    const Text upgrades = wanted_here(*net(), slot, player->position()) == id("land") ? "ui.plot.unlock" : "ui.hotbar.upgrades";
    // With thumbs the chip is a button for one window, so it names that one thing or nothing.
    // While the active task asks for sowing or harvesting it stays away.
    if (!_bag_chip) {  // thumbs have buttons for the rest, and the first bed needs no other beside them
        const std::string& asked = net()->me.active_quest.trigger;
        return answers("PlotFacilitiesUI") && asked != "sow" && asked != "harvest" ? upgrades : Text();
    }
    std::vector<TextArg> parts;
    const Property& plot = net()->property(slot);
    const Cell cell = PBC::world_to_cell(net()->plot_origin(slot), player->position());
    // Where no ground tile is found the stage is none, and nothing about crops is added.
    const Tile* tile = PlotQueries::get_tile_layer(plot, cell.cell_x, cell.cell_y, TileLayer::ground);
    const CropStage stage = tile ? tile->crop_stage : CropStage::none;
    if (answers("BuildHUD")) parts.emplace_back(Text("ui.hotbar.build"));
    if (stage == CropStage::ready) parts.emplace_back(Text("ui.hud.hint.harvest"));
    if (stage == CropStage::spoiled) parts.emplace_back(Text("ui.hud.hint.crop_damaged"));
    if (answers("PlotFacilitiesUI")) parts.emplace_back(upgrades);
    // Looked up once for both stores; each is named only if its building stands on this plot.
    const bool stores = answers("StorageUI");
    if (stores && PlotQueries::has_building(plot, BuildingRole::warehouse)) parts.emplace_back(Text("ui.storage.warehouse"));
    if (stores && PlotQueries::has_building(plot, BuildingRole::silo)) parts.emplace_back(Text("ui.hotbar.silo"));
    if (parts.empty()) return {};
    std::string pattern = "%s";
    // One placeholder for each part, so three parts give "%s  ·  %s  ·  %s". The pattern must be
    // complete before the parts are moved out.
    for (size_t i = 1; i < parts.size(); ++i) pattern += "  ·  %s";
    return {"", pattern, std::move(parts)};
}
