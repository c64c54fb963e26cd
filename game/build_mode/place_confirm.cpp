/*
 * Shows a window with a warning put together from the building's definition, and runs the callback
 * only when the player agrees. is_large and can_hold_things choose the sentences; the remark on
 * the spot comes from the caller. The builder's bar is made transparent when the window opens and
 * is brought back when it closes, whatever the answer was.
 */
#include "game/build_mode/place_confirm.h"

#include "game/ui_kit/widgets.h"
#include "rules/building_catalog.h"

namespace {

bool is_large(Id building) {
    // Counted in cells of the footprint: 2 by 3 is large, 1 by 5 is not.
    constexpr int LARGE_CELLS = 6;
    const BuildingDef& def = BuildingCatalog::def(building);
    return def.footprint_w * def.footprint_h >= LARGE_CELLS;
}

bool can_hold_things(Id building) {
    switch (BuildingCatalog::def(building).role) {
    case BuildingRole::generator:
    case BuildingRole::parking:
    case BuildingRole::production: return false;
    default: return true;
    }
}

}  // namespace

PlaceConfirm::PlaceConfirm(Id building, Text of_spot, Callback<void()> on_ok)
    : GameWindow("PlaceConfirmModal",
                 {.width = 420,
                  .layer = 80,
                  .clear_ground = true,
                  .close_on_ground = true,
                  .once = true,
                  .at = {0.5f, 1},
                  .offset = {0, -UIT::hud_px(10)}}),
      _building(building),
      _of_spot(std::move(of_spot)),
      _on_ok(std::move(on_ok)) {}

void PlaceConfirm::build(ColumnBox& body) {
    Text words = "ui.build_mode.warn_confirm";
    // Each sentence is put in front of what is there already, so they read in the order body1,
    // body2, confirm.
    if (can_hold_things(_building)) words = Text::pattern("%s %s", {Text("ui.build_mode.warn_body2"), words});
    if (is_large(_building)) words = Text::pattern("%s %s", {Text("ui.build_mode.warn_body1"), words});
    std::vector<Label*> lines{add_label(body, "ui.build_mode.before_place", 13, UIT::C_GOLD),
                              add_label(body, "ui.build_mode.permanent_title", 20, UIT::C_LOBBY_CREAM)};
    if (!_of_spot.empty()) lines.push_back(add_paragraph(body, _of_spot, 14, UIT::C_WARN));
    lines.push_back(add_paragraph(body, words, 14));
    for (Label* line : lines) line->set_text_align(TextAlign::center);
    auto* answers = body.add<RowBox>(UIT::px(10));
    answers->set_align(Align::center, Align::fill);
    Button* no = add_button(*answers, "ui.build_mode.cancel", ButtonLook::secondary, [this] { close(); });
    Button* yes = add_button(*answers, "ui.build_mode.place_btn", ButtonLook::primary, [this] {
        // Taken out of the window before it closes, so that the call below needs no member of a
        // window that may be gone by then.
        const Callback<void()> place = std::move(_on_ok);
        close();
        place();
    });
    for (Button* button : {no, yes}) button->set_min_size({UIT::px(120), UIT::px(40)});
}

static void show_bar(SceneTree& tree, bool on) {
    // Without a bar in the tree nothing is done, so the window does not depend on one.
    if (auto* bar = tree.first<Control>(id("build_bar"))) bar->set_opacity(on ? 1 : 0);
}
void PlaceConfirm::on_open() { show_bar(*tree(), false); }
void PlaceConfirm::on_close() { show_bar(*tree(), true); }
