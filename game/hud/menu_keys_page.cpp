/*
 * Lists the keys that do something in the present scene or, on a device that wants touch, offers
 * choices for sprinting and for the layout of the thumbs' controls instead. A constant table pairs
 * each key with its deed and with the node it depends on, and key_bindings() filters it by what
 * the scene holds. The page fills itself in ready(), where the tree and its services can be
 * reached. After that refresh() merely brings the chosen layout up to date.
 */
#include "game/hud/menu_keys_page.h"

#include "game/common/arranges_thumbs.h"
#include "game/common/openings.h"
#include "game/program_services/touch_input.h"
#include "game/ui_kit/game_window.h"

#include <algorithm>

namespace {

// key is shown as it stands unless word is set; then it is itself the key of a text to be
// translated, as deed is.
struct Binding {
    const char *key, *deed;
    const char* owner = nullptr;  // the part of the world that hears it; nullptr: always there
    bool word = false;            // the key has a name of its own in every language
};
// The page shows the rows in this order. A row whose owner is not found in the scene by that name
// is left out.
constexpr Binding KEYS[] = {
    {"W A S D", "ui.controls.move"},
    {"Shift", "ui.controls.sprint"},
    {"ui.key.space", "ui.controls.jump", nullptr, true},
    {"E", "ui.controls.interact"},
    {"R", "ui.controls.eat", "InventoryUI"},
    {"1-4", "ui.controls.tools", "ToolHotbar"},
    {"TAB", "ui.controls.build", "BuildMode"},
    {"I", "ui.controls.inventory", "InventoryUI"},
    {"J", "ui.controls.tasks", "SessionHUD"},
    {"O", "ui.controls.order", "UnifiedShopUI"},
    {"L", "ui.controls.leaderboard", "LeaderboardUI"},
    {"T", "ui.controls.trade", "TradeUI"},
    {"M", "ui.controls.map", "WorldMapView"},
    {"U", "ui.controls.upgrades", "PlotFacilitiesUI"},
    {"F", "ui.controls.mount", "VehicleManager"},
    {"C", "ui.controls.hitch", "FarmWork"},
    {"Y", "ui.controls.swap_implement", "FarmWork"},
    {"H", "ui.controls.field_work", "FarmWork"},
    {"B", "ui.controls.seeder_seed", "SeedPicker"},
    {"Ctrl + Shift", "ui.controls.pet", "PetRadialUI"},
    {"K", "ui.spin.title", "SpinUI"},
    {"P", "ui.controls.friends", "SocialUI"},
    {"Enter", "ui.controls.chat", "SocialUI"},
    {"ui.key.voice", "ui.controls.voice", "ProximityVoice", true},
    {"N", "ui.controls.audio_toggle"},
    {"F11 / Alt+Enter", "ui.controls.fullscreen"},
    {"X", "ui.controls.menu"},
};
// Told by position in KEYS: jump at index 2 still counts as moving, interact at index 3 does not.
// A new way to move has to go among the first rows and raise this number.
constexpr int WAYS_TO_MOVE = 3;  // the first ones

struct Preset {
    const char *id, *text;
};
// The dropdown is filled in this order, and refresh() uses an index into this table as the index
// of the choice, so the two must stay in step.
constexpr Preset PRESETS[] = {
    {"right", "ui.controls.layout_right"}, {"left", "ui.controls.layout_left"}, {"compact", "ui.controls.layout_compact"}};

}  // namespace

// With a null scene only the rows without an owner remain. The loop has to take each row by
// reference, because the row's address less the start of KEYS gives its index.
std::vector<KeyBinding> key_bindings(const Node* scene) {
    std::vector<KeyBinding> bindings;
    for (const Binding& binding : KEYS)
        if (!binding.owner || (scene && scene->find(binding.owner)))
            bindings.push_back({binding.word ? Text(binding.key) : Text::plain(binding.key), binding.deed, &binding - KEYS < WAYS_TO_MOVE});
    return bindings;
}

MenuKeysPage::MenuKeysPage() : ColumnBox(UIT::px(10), "Keys") {}

void MenuKeysPage::ready() {
    auto* heading = add_label(*this, "ui.controls.title", 17, UIT::C_LOBBY_GOLD);
    heading->set_face(FontFace::bold);
    // Touch devices get their own rows and no grid of keys.
    if (const auto* touch = tree()->service<TouchInput>(); touch && touch->device_wants_touch()) return add_touch_rows();
    auto* rows = add<GridBox>(2, Vec2(UIT::px(8)));
    for (const KeyBinding& binding : key_bindings(tree()->scene())) add_key(*rows, binding.key, binding.deed);
}

void MenuKeysPage::add_key(GridBox& rows, const Text& key, const char* deed) {
    auto* row = rows.add<Panel>(UIT::pause_ctrl_row());
    row->set_grow(1);
    // The signal belongs to the row it captures, so the handler does not outlive the pointer.
    row->hover_changed.connect([row](bool on) { row->set_box(on ? UIT::pause_ctrl_row_hover() : UIT::pause_ctrl_row()); });
    auto* parts = row->add<RowBox>(UIT::px(12));
    auto* badge = parts->add<Panel>(UIT::pause_key_badge());
    // The common least width lets the descriptions start at the same place beside short and long
    // keys.
    badge->set_min_width(UIT::px(120));
    badge->set_align(Align::start, Align::center);
    // Leaves the hovering to the row, which changes its box by it.
    badge->set_pointer_mode(PointerMode::ignore);
    Label* name = add_label(*badge, key, 14, UIT::C_GOLD);
    name->set_text_align(TextAlign::center);
    name->set_face(FontFace::bold);
    Label* text = add_paragraph(*parts, deed, 15, UIT::C_TEXT);
    text->set_grow(1);
    text->set_align(Align::fill, Align::center);
}

void MenuKeysPage::add_touch_rows() {
    add_paragraph(*this, "ui.controls.sprint_mobile", 16, UIT::C_TEXT);
    auto* modes = UIT::apply_option(add<DropDown>("SprintOpt"));
    modes->set_font_size(static_cast<float>(UIT::pxi(16)));
    modes->set_min_height(UIT::px(48));
    // The choices must stand in the order of SprintMode's values, because the index is cast to the
    // mode and back.
    for (const char* mode : {"ui.controls.sprint_auto", "ui.controls.sprint_toggle", "ui.controls.sprint_hold"}) modes->add_choice(mode);
    // Not null here: ready() comes this way only after it has found the service.
    auto* touch = tree()->service<TouchInput>();
    modes->select(static_cast<int>(touch->sprint_mode()));
    modes->chosen.connect(this, [touch](int index) { touch->set_sprint_mode(static_cast<SprintMode>(index)); });
    add_paragraph(*this, "ui.controls.sprint_hint", 14);

    auto* controls = tree()->first<ArrangesThumbs>(id("touch_controls"));
    // Without such controls the page ends with the sprint choice, and _presets stays null, which
    // refresh() takes as nothing to do.
    if (!controls) return;
    add_paragraph(*this, "ui.controls.layout_mobile", 16, UIT::C_TEXT);
    _presets = UIT::apply_option(add<DropDown>("PresetOpt"));
    _presets->set_font_size(static_cast<float>(UIT::pxi(16)));
    _presets->set_min_height(UIT::px(48));
    // Each choice carries its preset's id as value, and the handler below applies that value, not
    // the index.
    for (const Preset& preset : PRESETS) _presets->add_choice(preset.text, -1, preset.id);
    _presets->chosen.connect(this, [this, controls](int) { controls->apply_preset(_presets->selected_value(), true); });
    refresh();
    add_button(*this, "ui.controls.edit_layout", ButtonLook::wood, [this, controls] {
        // The menu is closed first, so that it does not lie over the controls while they are being
        // arranged.
        if (auto* menu = above<GameWindow>()) menu->close();
        controls->start_layout_edit();
    })->set_name("LayoutBtn");
}

// Looks the controls up anew each time instead of keeping a pointer, and does nothing on a page
// that has no dropdown.
void MenuKeysPage::refresh() {
    const auto* controls = _presets ? tree()->first<ArrangesThumbs>(id("touch_controls")) : nullptr;
    if (!controls) return;
    const auto now = std::find_if(std::begin(PRESETS), std::end(PRESETS),
                                  [is = controls->preset_id()](const Preset& p) { return is == p.id; });
    // A layout that matches none of the presets selects -1, so no preset is shown as the current
    // one.
    _presets->select(now == std::end(PRESETS) ? -1 : static_cast<int>(now - std::begin(PRESETS)));
}
