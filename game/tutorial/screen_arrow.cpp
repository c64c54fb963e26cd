#include "game/tutorial/screen_arrow.h"

#include "base/flat.h"
#include "engine/gui/gui.h"
#include "engine/gui/painter.h"
#include "engine/render/camera3d.h"
#include "game/common/driving.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/game_ui_state.h"
#include "game/ui_kit/uit.h"

namespace {

constexpr float NEAR_M = 4, POINT_UP_M = 1.6f;                        // so near it points down at the place; above that it points
constexpr float INSIDE = 24, EDGE = 40, ABOVE = 36, ABOVE_NEAR = 48;  // units of the interface
constexpr float HUD_ENDS = 0.27f, COMPASS_ENDS = 0.16f, SMALL_COMPASS_ENDS = 0.23f, BADGE_ENDS = 0.26f, TOOLS_BEGIN = 0.71f,
                UPRIGHT_TOOLS_BEGIN = 0.66f, LOW_TOOLS_BEGIN = 0.55f;  // parts of the screen
constexpr float SMALL_COMPASS_ENDS_NEAR = 0.19f;                       // pointing down, it reaches less far up
constexpr float PIN_M = 1.1f;                                          // the pin's head, where no words stand above the place
constexpr float BESIDE_PLAYER = 60;
constexpr Vec2 CIRCLE_AT{0.5f, 0.42f};
constexpr float CIRCLE = 0.28f;  // of the smaller side
constexpr Vec2 CORNERS[] = {{0, -28}, {18, 14}, {0, 4}, {-18, 14}};
constexpr Color GOLD{1, 0.82f, 0.15f, 0.95f}, RIM{0.2f, 0.12f, 0.02f, 0.8f};

constexpr float ROOM = 30;  // around its middle

// Beside the card, on the nearer side; above or below it where the screen ends there.
Vec2 clear_of(const Rect& card, Vec2 at, float screen_width) {
    const float room = UIT::hud_px(ROOM), left = card.x - room, right = card.x + card.w + room;
    const float top = card.y - room, bottom = card.y + card.h + room;
    if (card.empty() || at.x <= left || at.x >= right || at.y <= top || at.y >= bottom) return at;
    const float side = at.x - left < right - at.x ? left : right;
    if (side >= room && side <= screen_width - room) return {side, at.y};
    return {at.x, at.y - top < bottom - at.y ? top : bottom};
}

// Below the toasts, which end soon, the rear camera's picture and an upright phone's small map; beside them where it would lie
// on the place itself and the screen goes on there.
Vec2 clear_of_top(SceneTree& tree, Vec2 at, float place_y = INFINITY) {
    const auto* toasts = tree.service<GameToast>();
    const auto* rear = tree.first<Control>(id("rear_camera"));
    const auto* gui = tree.service<Gui>();
    const auto* map = gui && UIT::phone_upright(gui->size()) ? tree.first<Control>(id("mini_map")) : nullptr;
    const float room = UIT::hud_px(ROOM);
    const auto rect = [](const Control* control) { return control && control->shown_on_screen() ? control->screen_rect() : Rect(); };
    for (const Rect& taken : {rect(map), rect(rear), toasts ? toasts->taken() : Rect()}) {
        const bool over = !taken.empty() && at.x > taken.x - room && at.x < taken.x + taken.w + room && at.y > taken.y - room;
        const float below = taken.y + taken.h + room;
        if (!over || at.y >= below) continue;
        const float beside = at.x < taken.x + taken.w / 2 ? taken.x - room : taken.x + taken.w + room;
        if (below + room < place_y || beside < room || (gui && beside > gui->size().x - room)) at.y = below;
        else at.x = beside;
    }
    return at;
}

// On an upright phone the buttons above one thumb fill that edge.
Vec2 beside_buttons(SceneTree& tree, Vec2 at, float screen_width) {
    const Node* buttons = tree.first<Node>(id("touch_controls"));
    if (!buttons) return at;
    const float room = UIT::hud_px(ROOM), middle = screen_width / 2;
    float left = 0, right = screen_width;
    for (const Node* node : buttons->children()) {
        const auto* button = dynamic_cast<const Control*>(node);
        if (!button || !button->shown_on_screen()) continue;
        const Rect rect = button->screen_rect();
        if (at.y < rect.y - room || at.y > rect.y + rect.h + room) continue;
        if (rect.x > middle) right = std::min(right, rect.x - room);
        else if (rect.x + rect.w < middle) left = std::max(left, rect.x + rect.w + room);
    }
    return {clamp(at.x, std::min(left, middle), std::max(right, middle)), at.y};
}

}  // namespace

class Arrowhead : public Control {
public:
    Arrowhead() : Control("Arrowhead") { set_pointer_mode(PointerMode::ignore); }
    void stand(Vec2 at, float angle) {
        const float half = UIT::hud_px(32);
        const Vec2 corner = glm::round(at - half);
        if (corner != position() || size().x != half * 2) place({corner.x, corner.y, half * 2, half * 2});
        if (std::fabs(angle - _angle) < 0.01f) return;
        _angle = angle;
        redraw();
    }

private:
    void draw(Painter& painter) override {
        const float scale = UIT::hud_px(1), c = std::cos(_angle), s = std::sin(_angle);
        std::vector<Vec2> points;
        for (const Vec2& p : CORNERS) points.push_back(size() * 0.5f + Vec2(c * p.x - s * p.y, s * p.x + c * p.y) * scale);
        painter.polygon({points[0], points[1], points[2]}, GOLD);
        painter.polygon({points[0], points[2], points[3]}, GOLD);
        painter.line(points, UIT::hud_px(1.5f), RIM, true);
    }
    float _angle = 0;
};

ScreenArrow::ScreenArrow(int layer) : GuiLayer(layer, "ScreenArrow"), _head(add<Arrowhead>()) { set_shown(false); }

void ScreenArrow::point_at(const std::optional<Vec3>& place, float words_m, const Rect& card, const Rect& buttons) {
    const Camera3D* camera = place ? Camera3D::current_of(*tree()) : nullptr;
    const Gui* gui = tree()->service<Gui>();
    const Node3D* vehicle = driven_vehicle(*tree());
    const Node3D* who = vehicle ? vehicle : tree()->first<Node3D>(id("player"));
    set_shown(camera && gui && who);
    if (!shown()) return;
    const Vec2 screen = gui->size();
    // Whoever builds taps what it points down at: to a place out of the picture it shows the way, however near.
    const bool near = glm::distance(xz(who->world_position()), xz(*place)) <= NEAR_M &&
        (!GameUIState::keys_held(*tree()) ||
         (!camera->behind(*place) && Rect{0, 0, screen.x, screen.y}.contains(camera->to_screen(*place, screen))));
    const Vec2 way = xz(*place - camera->world_position());
    const float angle = std::atan2(glm::dot(way, xz(camera->right())), glm::dot(way, xz(camera->forward())));
    const Vec3 above = *place + Vec3(0, POINT_UP_M + std::max(words_m, PIN_M), 0);
    const Vec2 at = camera->to_screen(above, screen);
    const bool seen = !camera->behind(above) && at.x > INSIDE && at.y > screen.y * HUD_ENDS && at.x < screen.x - INSIDE &&
        at.y < screen.y - INSIDE;
    // On a phone held upright badge, needs, map and card fill the upper part.
    const bool upright = UIT::phone_upright(screen);
    const bool low = UIT::phone_lies(screen);
    const float small_compass = near ? SMALL_COMPASS_ENDS_NEAR : SMALL_COMPASS_ENDS;
    const float compass = upright ? card.y + card.h + UIT::hud_px(ROOM) : screen.y * (low ? small_compass : COMPASS_ENDS);
    // What one builds with reaches higher while its catalogue is open.
    const auto* builds = tree()->first<Control>(id("build_bar"));
    const float panel = builds && builds->shown_on_screen() ? builds->screen_rect().y - UIT::hud_px(ROOM) : screen.y;
    const float tools = std::min(screen.y * (upright ? UPRIGHT_TOOLS_BEGIN : low ? LOW_TOOLS_BEGIN : TOOLS_BEGIN), panel);
    const auto clear = [&](const Rect& taken, Vec2 point) { return clear_of(taken, point, screen.x); };
    if (!seen && !near) {
        const Vec2 round = Vec2(std::sin(angle), -std::cos(angle)) * std::min(screen.x, screen.y) * CIRCLE;
        Vec2 at_edge = screen * CIRCLE_AT + round;
        if (at_edge.y > tools)
            at_edge.x = screen.x * CIRCLE_AT.x + std::copysign(std::max(std::fabs(round.x), UIT::hud_px(BESIDE_PLAYER)), round.x);
        const auto* hint = tree()->first<Control>(id("hint_pill"));
        const Rect words = hint && hint->shown_on_screen() ? hint->screen_rect() : Rect();
        at_edge.y = std::max(compass, std::min(at_edge.y, tools));
        const Vec2 stands = clear_of_top(*tree(), clear(buttons, clear(card, clear(words, at_edge))));
        return _head->stand(upright ? beside_buttons(*tree(), stands, screen.x) : stands, angle);
    }
    const Vec2 over = (camera->behind(above) ? screen * 0.5f : at) - Vec2(0, UIT::hud_px(near ? ABOVE_NEAR : ABOVE));
    const float top = over.x < screen.x * BADGE_ENDS ? std::max(screen.y * (HUD_ENDS + 0.03f), compass) : compass;
    const Vec2 stands = clear(buttons, clear(card, glm::clamp(over, Vec2(EDGE, top), Vec2(screen.x - EDGE, tools))));
    const float place_y = camera->behind(*place) ? INFINITY : camera->to_screen(*place, screen).y;
    _head->stand(clear_of_top(*tree(), stands, place_y), near ? PI : angle);
}
