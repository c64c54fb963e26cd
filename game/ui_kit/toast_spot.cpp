#include "game/ui_kit/toast_spot.h"

#include "engine/gui/gui.h"
#include "engine/gui/gui_layer.h"
#include "game/program_services/touch_input.h"
#include "game/ui_kit/game_ui_state.h"
#include "game/ui_kit/game_window.h"
#include "game/ui_kit/uit.h"

#include <algorithm>
#include <cmath>

static constexpr float TOP_CLEARANCE = 148, TITLE_ROW = 26, LEAST_BESIDE = 240;
static constexpr float BETWEEN_BUTTONS = 0.34f, BESIDE_BUTTONS = 0.58f, BESIDE_TASKS = 0.6f;  // of the width

// What a window leaves free at its right, where toasts are without one.
static float room_beside(const GameWindow* window, Vec2 screen) {
    const Rect frame = window ? window->frame_rect() : Rect();
    return frame.empty() ? 0 : screen.x - frame.x - frame.w - UIT::hud_px(20);
}

static const Control* shown_bar_of_builder(SceneTree& tree) {
    const auto* bar = tree.first<Control>(id("build_bar"));
    return bar && bar->shown_on_screen() ? bar : nullptr;
}

Rect room_beside_needs(SceneTree& tree) {
    const Gui* gui = tree.service<Gui>();
    const auto* touch = tree.service<TouchInput>();
    const auto* needs = tree.first<Control>(id("hud_right_column"));
    if (!gui || !touch || !needs || touch->room().hud_end <= 0) return {};
    const Rect taken = needs->screen_rect();
    const float before = taken.x, end = taken.x + taken.w, behind = gui->size().x - end;
    const float y = touch->room().row.y;
    return before > behind ? Rect{0, y, before, taken.h} : Rect{end, y, behind, taken.h};
}

bool toasts_above_window(SceneTree& tree) {
    const Gui* gui = tree.service<Gui>();
    const GameWindow* window = GameWindow::uppermost(tree);
    return gui && window && !window->clear_ground() && UIT::phone_upright(gui->size());
}

float toast_text_width(SceneTree& tree) {
    const Gui* gui = tree.service<Gui>();
    if (!gui) return INFINITY;
    const Vec2 screen = gui->size();
    if (toasts_above_window(tree)) return screen.x - UIT::hud_px(40);  // its margins, and the edges
    if (const auto* touch = tree.service<TouchInput>(); touch && touch->ui_active) {
        if (UIT::phone_lies(screen)) return screen.x * BETWEEN_BUTTONS;
        if (UIT::phone_upright(screen) && !GameWindow::uppermost(tree)) {
            const Rect room = shown_bar_of_builder(tree) ? room_beside_needs(tree) : Rect();
            return room.empty() ? screen.x * BESIDE_BUTTONS : room.w - UIT::hud_px(44);  // its margins, and those around it
        }
    } else if (const float room = room_beside(GameWindow::uppermost(tree), screen); room >= UIT::hud_px(LEAST_BESIDE)) {
        return room - UIT::hud_px(26);  // its own margins
    }
    return std::max(screen.x * BESIDE_TASKS, std::min(UIT::hud_px(400), screen.x - UIT::hud_px(52)));
}

float hud_end_below(const Control& above) {
    const Rect at = above.screen_rect();
    const auto* deliveries = above.tree()->first<Control>(id("hud_deliveries"));
    const Rect more = deliveries && deliveries->shown_on_screen() ? deliveries->screen_rect() : Rect();
    const bool same_column = more.x < at.x + at.w && more.x + more.w > at.x;
    return std::max(at.y + at.h, same_column ? more.y + more.h : 0);
}

// On an upright phone.
static float end_of_hud(SceneTree& tree) {
    float end = tree.service<TouchInput>()->room().hud_end;
    for (const Id read : {id("guide_card"), id("hud_deliveries")})
        if (const auto* panel = tree.first<Control>(read); panel && panel->shown_on_screen())
            end = std::max(end, panel->screen_rect().y + panel->screen_rect().h + UIT::hud_px(8));
    return end;
}

ToastSpot free_toast_spot(const GuiLayer& toasts, float height, Vec2 whole, const Control* tip) {
    SceneTree* const tree = toasts.tree();
    const float edge = UIT::hud_px(14);
    const Gui* gui = tree->service<Gui>();
    GameWindow* window = GameWindow::uppermost(*tree);  // the chat is none: it has nothing open on the right
    if (window && window->clear_ground()) window = nullptr;
    const auto* touch = tree->service<TouchInput>();
    const bool by_thumbs = touch && touch->ui_active;
    const bool beside = gui && !by_thumbs && whole.x > 0 && whole.x <= room_beside(window, gui->size());
    if (toasts_above_window(*tree)) {
        const float free = window->frame_rect().y - height;
        return {.anchor = {0.5f, 0}, .offset = {0, clamp(free / 2, 0.0f, UIT::hud_px(8))}, .side = Align::center, .for_one = true};
    }
    if (const Rect frame = window ? window->frame_rect() : Rect(); gui && !frame.empty() && window->number() < toasts.number()) {
        // Where it leaves no room beside it, in its title's row: in the middle, which is empty; on a phone beside the title, or
        // over it, since what one has stands at that row's other end.
        const Vec2 room = whole + 2 * edge;
        if (!beside && frame.x < room.x && frame.y + frame.h > gui->size().y - room.y) {
            const float y = frame.y + UIT::hud_px(TITLE_ROW);
            const Rect rest = window->beside_title();
            if (UIT::small_screen() && rest.w > whole.x + edge) return {{0, 0}, {rest.x + edge, y}, Align::start, nullptr, true, true};
            if (UIT::small_screen()) return {{0, 0}, {frame.x + edge, y}, Align::start, window, true, true};
            return {{0.5f, 0}, {frame.x + (frame.w - gui->size().x) / 2, y}, Align::center, nullptr, true};
        }
    }
    if (const Rect room = !window && by_thumbs && shown_bar_of_builder(*tree) ? room_beside_needs(*tree) : Rect(); !room.empty()) {
        const auto* card = tree->first<Control>(id("guide_card"));  // stands there, too
        const float y = card && card->shown_on_screen() ? end_of_hud(*tree) : room.y;
        return {.anchor = {0, 0}, .offset = {room.x + UIT::hud_px(10), y}, .side = Align::start, .for_one = true};
    }
    if (window && !beside) {
        // Windows have their prices and buttons at the right, and mostly nothing in their lower left corner.
        return {{0, 1}, {edge, -edge}, Align::start};
    }
    if (by_thumbs) {
        // Below the compass, with buttons on both sides; on an upright phone below the HUD, where the sky is, since names and
        // signs stand lower. While one drives backward, below that picture.
        const auto* rear = tree->first<Control>(id("rear_camera"));
        const bool backward = rear && rear->shown_on_screen(), upright = touch->room().hud_end > 0;
        const auto* compass = tree->first<Control>(id("hud_compass"));
        float top = upright ? end_of_hud(*tree) : 0;
        for (const Control* above : {backward ? rear : upright ? nullptr : compass, tip})
            if (above) top = std::max(top, hud_end_below(*above) + UIT::hud_px(8));
        if (!upright && compass) {
            const auto* tasks = tree->first<Control>(id("quest_panel"));
            const Rect read = tasks && tasks->shown_on_screen() ? tasks->screen_rect() : Rect();
            if (top + height > read.y) top = std::max(top, read.y + read.h + UIT::hud_px(8));
            return {{0.5f, 0}, {0, top}, Align::center};
        }
        const float side = touch->left_handed ? 1.0f : 0.0f;
        if (upright) return {{side, 0}, {side > 0 ? -edge : edge, top}, side > 0 ? Align::end : Align::start};
    }
    // At the right, below whatever the HUD and the newcomers' guide show there now; the lobby's corner is free.
    float top = GameUIState::in_login_scene(*tree) ? edge : UIT::hud_px(TOP_CLEARANCE);
    for (const Id there : {id("hud_right_column"), id("guide_card"), id("lobby_intro")}) {
        const auto* control = tree->first<Control>(there);
        if (!control || !control->shown_on_screen()) continue;
        const Rect taken = control->screen_rect();
        top = std::max(top, taken.y + taken.h + UIT::hud_px(8));
    }
    return {{1, 0}, {-edge, top}, Align::end};
}

bool stand_below_hud(Control& control) {
    const auto* touch = control.tree()->service<TouchInput>();
    if (!touch || !touch->ui_active || touch->room().hud_end <= 0) return false;
    const float side = touch->left_handed ? 1.0f : 0.0f, edge = UIT::hud_px(14);
    float top = end_of_hud(*control.tree());
    if (const auto* rear = control.tree()->first<Control>(id("rear_camera")); rear && rear != &control && rear->shown_on_screen())
        top = std::max(top, hud_end_below(*rear) + UIT::hud_px(8));
    control.pin({side, 0}, {side > 0 ? -edge : edge, top});
    return true;
}
