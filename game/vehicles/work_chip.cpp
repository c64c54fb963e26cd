/*
 * Shows a panel with a line of text and a progress bar, and places it anew in each frame while it
 * is shown. show() fills and reveals it; frame() then sets it above what already stands at the
 * bottom of the screen.
 */
#include "game/vehicles/work_chip.h"

#include "engine/gui/gui.h"
#include "engine/scene/scene_tree.h"
#include "game/ui_kit/widgets.h"

WorkChip::WorkChip(std::string name) : GuiLayer(24, std::move(name)) {
    StyleBox box = UIT::hud_glass_dark(12);
    box.margin = Sides(UIT::hud_px(14), UIT::hud_px(8));
    _panel = add<Panel>(box);
    _panel->set_pointer_mode(PointerMode::ignore);
    auto* rows = _panel->add<ColumnBox>(UIT::hud_px(6));
    _text = UIT::apply_hud_label(rows->add<Label>(Text()), false, 12);
    _text->set_text_align(TextAlign::center);
    _bar = rows->add<ProgressBar>();
    _bar->set_min_size({UIT::hud_px(260), UIT::hud_px(10)});
    _bar->set_fill({.fill = UIT::C_HUD_ACCENT, .radius = 999});
    set_shown(false);
    run_frames(true, 60);  // after the dashboard
}

void WorkChip::show(Text text, float share) {
    _text->set_text(std::move(text));
    _bar->set_value(clamp(share, 0.0f, 1.0f));
    set_shown(true);
}

void WorkChip::frame(float) {
    if (!shown()) return;
    const auto* dashboard = tree()->scene()->at<Control>("DriveHUD/DrivePanel");
    const Gui* gui = tree()->service<Gui>();
    if (!gui) return;
    // The distance from the screen's bottom edge to a little above the other's top: with a height
    // of 1080 and a top at 900, that is 180 and the gap. The larger distance wins below, so the
    // panel clears both.
    const auto above = [&](const Control& other) { return gui->size().y - other.screen_rect().y + UIT::hud_px(10); };
    float bottom = dashboard && dashboard->shown_on_screen() ? above(*dashboard) : 0.28f * gui->size().y;
    // What a key does here stands in the same place.
    if (const auto* hint = tree()->first<Control>(id("hint_pill")); hint && hint->shown_on_screen())
        bottom = std::max(bottom, above(*hint));
    _panel->pin({0.5f, 1}, {0, -bottom});
}
