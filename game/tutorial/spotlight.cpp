/*
 * Darkens the screen around a window and frames one control inside it. The constructor builds four
 * dark panes, the corner pieces and the golden frame once; after that shine_on only shows, hides
 * and moves them. It also keeps a weak hold on the framed control, from which the panes' pointer
 * handler finds the list to scroll.
 */
#include "game/tutorial/spotlight.h"

#include "engine/gui/containers.h"
#include "engine/gui/gui.h"
#include "engine/gui/painter.h"
#include "engine/gui/shapes.h"
#include "engine/scene/scene_tree.h"
#include "game/ui_kit/game_window.h"

namespace {

constexpr Color DARK{0.02f, 0.04f, 0.03f, 0.58f}, GOLD{1, 0.86f, 0.25f, 0.95f};
constexpr float AROUND = 10, LEAST = 8, WHEEL = 48;  // units of the interface

// What the round corners of a window leave free of its rectangle.
class Corners : public Control {
    void draw(Painter& painter) override {
        // The arc's stroke reaches from r to 1.42 r around the inner corner of the square. The
        // outer corner lies 1.414 r away, so this width just covers it, and the clip cuts off what
        // would spill over.
        const float r = GameWindow::RADIUS, width = r * 0.42f;
        for (int i = 0; i < 4; ++i) {
            const bool right = i == 1 || i == 2, low = i >= 2;
            const Vec2 corner(right ? own_size().x - r : 0, low ? own_size().y - r : 0);
            painter.clip({corner.x, corner.y, r, r});
            const float from = PI + static_cast<float>(i) * PI / 2;
            painter.arc(corner + Vec2(right ? 0 : r, low ? 0 : r), r + width / 2, from, from + PI / 2, width, DARK);
            painter.unclip();
        }
    }
};

}  // namespace

Spotlight::Spotlight(int layer) : GuiLayer(layer, "Spotlight") {
    for (ColorRect*& side : _dark) {
        side = add<ColorRect>(DARK);
        side->set_pointer_mode(PointerMode::take);
        side->set_pointer_handler([this](const PointerEvent& event) { return scroll(event); });
    }
    _corners = add<Corners>();
    _frame = add<Panel>(StyleBox{.border = GOLD, .border_width = 3, .radius = 10});
    _frame->set_pointer_mode(PointerMode::ignore);
    set_shown(false);
}

void Spotlight::shine_on(Control* control, const Rect& window) {
    const Gui* gui = tree()->service<Gui>();
    // A control that is null, hidden or disabled yields an empty rectangle, which fails the size
    // test below and so turns the light off.
    const Rect place = control && control->shown_on_screen() && !control->disabled() ? control->screen_rect() : Rect();
    const bool on = gui && place.w >= LEAST && place.h >= LEAST;
    _control = on ? control : nullptr;
    set_shown(on);
    // Called in every frame, so the pieces are laid out again only when one of the two rectangles
    // has changed.
    if (!on || (place == _place && window == _window)) return;
    _place = place;
    _window = window;
    _frame->place({place.x - AROUND, place.y - AROUND, place.w + 2 * AROUND, place.h + 2 * AROUND});
    const Vec2 screen = gui->size();
    const float right = window.x + window.w, bottom = window.y + window.h;
    _corners->place(window);
    // The panes above and below span the whole width, those at the sides only the window's height.
    // So none overlap, which would show as a darker patch.
    _dark[0]->place({0, 0, screen.x, window.y});
    _dark[1]->place({0, bottom, screen.x, std::max(screen.y - bottom, 0.0f)});
    _dark[2]->place({0, window.y, window.x, window.h});
    _dark[3]->place({right, window.y, std::max(screen.x - right, 0.0f), window.h});
}

// Over the dark the wheel still moves the list in which the button lies.
bool Spotlight::scroll(const PointerEvent& event) {
    const Control* control = _control.get();
    auto* list = control ? control->above<ScrollBox>() : nullptr;
    // Without a list around the control, or for anything but the wheel, the event is left
    // unhandled.
    if (event.kind != PointerEvent::Kind::wheel || !list) return false;
    list->set_offset(list->offset() + Vec2(0, event.steps.y * WHEEL));
    return true;
}
