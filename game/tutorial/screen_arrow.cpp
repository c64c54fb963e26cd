#include "game/tutorial/screen_arrow.h"

#include "base/flat.h"
#include "engine/gui/gui.h"
#include "engine/gui/painter.h"
#include "engine/render/camera3d.h"
#include "engine/render/signs.h"
#include "game/common/driving.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/game_ui_state.h"
#include "game/ui_kit/uit.h"
#include "game/ui_kit/word_room.h"

#include <algorithm>

namespace {

constexpr float NEAR_M = 4, POINT_UP_M = 1.6f;                        // so near it points down at the place; above that it points
constexpr float INSIDE = 24, EDGE = 40, ABOVE = 36, ABOVE_NEAR = 48;  // units of the interface
constexpr float HUD_ENDS = 0.27f, COMPASS_ENDS = 0.16f, SMALL_COMPASS_ENDS = 0.23f, TOOLS_BEGIN = 0.71f, UPRIGHT_TOOLS_BEGIN = 0.66f,
                LOW_TOOLS_BEGIN = 0.55f;          // parts of the screen
constexpr float SMALL_COMPASS_ENDS_NEAR = 0.19f;  // pointing down, it reaches less far up
constexpr float PIN_M = 1.1f;                     // the pin's head, where no words stand above the place
constexpr float WORDS_BESIDE_M = 2;
constexpr float BESIDE_PLAYER = 60;
constexpr Vec2 CIRCLE_AT{0.5f, 0.42f};
constexpr float CIRCLE = 0.28f;  // of the smaller side
constexpr Vec2 CORNERS[] = {{0, -28}, {18, 14}, {0, 4}, {-18, 14}};
constexpr Color GOLD{1, 0.82f, 0.15f, 0.95f}, RIM{0.2f, 0.12f, 0.02f, 0.8f};

constexpr float ROOM = 30;  // around its middle

// What lies over the world.
std::vector<Rect> panels(SceneTree& tree) {
    std::vector<Rect> taken;
    const auto add = [&](const Node* node) {
        const auto* control = dynamic_cast<const Control*>(node);
        if (control && control->shown_on_screen()) taken.push_back(control->screen_rect());
    };
    for (const Id group : {id("covers_world"), id("rear_camera"), id("mini_map"), id("hud_compass"), id("hud_deliveries"), id("badge_card")})
        for (const Node* one : tree.group(group)) add(one);
    if (const Node* hud = tree.scene() ? tree.scene()->child("SessionHUD") : nullptr)
        for (const char* one : {"HudLeftStats", "HudRightVitals", "HudQuestBubble"}) add(hud->find(one));
    if (const Node* thumbs = tree.first<Node>(id("touch_controls"))) {
        for (const Node* button : thumbs->children()) add(button);
        // Whoever drives has no hammer: in the gap that it leaves, the arrow would look like a button.
        const auto *menu = thumbs->child<Control>("MenuBtn"), *hammer = thumbs->child<Control>("BuildBtn");
        if (menu && hammer && menu->shown_on_screen()) taken.push_back(hammer->screen_rect());
    }
    if (const auto* toasts = tree.service<GameToast>()) taken.push_back(toasts->taken());
    return taken;
}

// What is to be read at the place itself.
void add_words(std::vector<Rect>& taken, SceneTree& tree, const Camera3D& eye, const Vec3& place, Vec2 screen) {
    for (const Id group : {id("standing_words"), id("brief_words")})
        for (const Node* node : tree.group(group)) {
            const auto* words = dynamic_cast<const Label3D*>(node);
            if (!words || !words->shown() || flat_distance(words->world_position(), place) > WORDS_BESIDE_M) continue;
            const Vec2 half = size_of_words(*words) / 2.0f;
            const Vec3 at = words->world_position(), corner = eye.right() * half.x - eye.up() * half.y;
            if (half.y <= 0 || eye.behind(at)) continue;
            const Vec2 from = eye.to_screen(at - corner, screen), to = eye.to_screen(at + corner, screen);
            taken.push_back({from.x, from.y, to.x - from.x, to.y - from.y});
        }
}

// The nearest place that no panel takes; as it is where the whole screen is full.
Vec2 free_place(const std::vector<Rect>& taken, Vec2 wanted, const Rect& within) {
    const float room = UIT::hud_px(ROOM);
    std::vector<Rect> around;
    std::vector<float> xs{wanted.x}, ys{wanted.y};
    for (const Rect& one : taken) {
        if (one.empty()) continue;
        const Rect& wide = around.emplace_back(Rect{one.x - room, one.y - room, one.w + 2 * room, one.h + 2 * room});
        xs.insert(xs.end(), {wide.x, wide.x + wide.w});
        ys.insert(ys.end(), {wide.y, wide.y + wide.h});
    }
    const auto is_free = [&](Vec2 at) {
        return std::none_of(around.begin(), around.end(),
                            [&](const Rect& one) { return at.x > one.x && at.y > one.y && at.x < one.x + one.w && at.y < one.y + one.h; });
    };
    // Where panels hold it off, it lies at the edge of one or in the corner between two.
    Vec2 best = wanted;
    float least = INFINITY;
    for (const float x : xs)
        for (const float y : ys) {
            const float away = glm::distance(wanted, Vec2(x, y));
            const bool inside = x >= within.x && y >= within.y && x <= within.x + within.w && y <= within.y + within.h;
            if (away >= least || (!inside && away > 0) || !is_free({x, y})) continue;
            least = away;
            best = {x, y};
        }
    return best;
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

void ScreenArrow::point_at(const std::optional<Vec3>& place, float words_m, const Rect& card) {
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
    // As he sees it from where he is, not the camera: what lies between them is behind him.
    const Vec2 way = xz(*place - who->world_position());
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
    const float edge = UIT::hud_px(ROOM);
    const Rect within{edge, compass, screen.x - 2 * edge, tools - compass};
    std::vector<Rect> taken = panels(*tree());
    if (!seen && !near) {
        const Vec2 round = Vec2(std::sin(angle), -std::cos(angle)) * std::min(screen.x, screen.y) * CIRCLE;
        Vec2 at_edge = screen * CIRCLE_AT + round;
        if (at_edge.y > tools)
            at_edge.x = screen.x * CIRCLE_AT.x + std::copysign(std::max(std::fabs(round.x), UIT::hud_px(BESIDE_PLAYER)), round.x);
        at_edge.y = std::max(compass, std::min(at_edge.y, tools));
        const float body = UIT::hud_px(BESIDE_PLAYER - ROOM);
        taken.push_back({screen.x * CIRCLE_AT.x - body, screen.y * CIRCLE_AT.y, 2 * body, screen.y});
        return _head->stand(free_place(taken, at_edge, within), angle);
    }
    const Vec2 over = (camera->behind(above) ? screen * 0.5f : at) - Vec2(0, UIT::hud_px(near ? ABOVE_NEAR : ABOVE));
    add_words(taken, *tree(), *camera, *place, screen);
    // Never on the place itself.
    if (const Vec2 foot = camera->to_screen(*place, screen); !camera->behind(*place) && !camera->behind(above) && foot.y > at.y)
        taken.push_back({at.x, at.y, 1, foot.y - at.y});
    _head->stand(free_place(taken, glm::clamp(over, Vec2(EDGE, compass), Vec2(screen.x - EDGE, tools)), within), near ? PI : angle);
}
