/*
 * Shows the view behind a reversing vehicle in a small panel at the top, with guide lines that
 * bend with the steering. update() is meant to be called again and again with the vehicle or null:
 * it decides whether the picture is wanted, builds camera, view and panel when first needed, then
 * places the panel and moves the camera. The camera hangs in the 3D scene, while view and panel
 * hang in this layer. The guides lie over the picture and are redrawn when the steering has
 * changed enough to be seen.
 */
#include "game/hud/rear_cam.h"

#include "base/time.h"
#include "engine/gui/containers.h"
#include "engine/gui/gui.h"
#include "engine/gui/painter.h"
#include "engine/render/view3d.h"
#include "engine/scene/scene_tree.h"
#include "game/hud/hud_looks.h"
#include "game/ui_kit/toast_spot.h"
#include "game/vehicles/farm_vehicle.h"

namespace {

constexpr Color NEAR{0.95f, 0.22f, 0.18f, 0.95f}, MIDDLE{0.97f, 0.84f, 0.2f, 0.95f}, FAR{0.3f, 0.92f, 0.42f, 0.95f};
constexpr Color SHADOW{0, 0, 0, 0.55f};
// Heights from the upper edge, and half the distance between the rails, as shares of the picture.
constexpr float Y_BOTTOM = 0.92f, Y_NEAR = 0.74f, Y_MIDDLE = 0.55f, Y_FAR = 0.38f, HALF_BOTTOM = 0.3f, HALF_TOP = 0.11f;
// BEND is how far the rails' far end moves sideways at full steer, as a share of the picture's
// width.
constexpr float RAIL_W = 3, BEND = 0.22f;
constexpr int SEGMENTS = 14;

// Greater heights lie lower in the picture and so nearer to the vehicle: 0.8 is NEAR, 0.6 MIDDLE
// and 0.5 FAR. A height exactly on a limit gets the farther colour.
Color band(float y) { return y > Y_NEAR ? NEAR : y > Y_MIDDLE ? MIDDLE : FAR; }

constexpr int WIDTH = 360, HEIGHT = 200;  // pixels of the picture
constexpr float FRAME = 16, BADGE = 322, GAP = 6, LEAST_SHARE = 0.55f, SMALL_SHARE = 0.62f, SHORT_SHARE = 0.48f;

// The part of its full size that finds room between the player's badge and the guide's card.
float share_of_size(SceneTree& tree) {
    const Gui* gui = tree.service<Gui>();
    if (UIT::small_screen()) {                       // the way ahead and the vehicle stay in sight
        constexpr float SHORT = 700, BUTTONS = 144;  // what they take of an upright screen, with both edges
        if (!gui || !UIT::phone_upright(gui->size())) return SMALL_SHARE;
        // The narrower limit wins. A screen 340 wide leaves (340 - 144 - 16) / 360 = 0.5, while
        // one 400 wide would allow 0.67 and is held to the fixed share.
        return std::min(gui->size().y < SHORT ? SHORT_SHARE : SMALL_SHARE, (gui->size().x - BUTTONS - FRAME) / WIDTH);
    }
    if (!gui) return 1;
    const float width = gui->size().x;
    float beside = UIT::hud_px(BADGE);
    if (const auto* card = tree.first<Control>(id("guide_card")); card && card->shown_on_screen()) {
        const Rect at = card->screen_rect();
        // How far the card reaches in from its own side of the screen: from its left edge if it
        // stands on the right, up to its right edge if on the left.
        beside = std::max(beside, at.x > width / 2 ? width - at.x : at.x + at.w);
    }
    // The picture stands in the middle, so the wider side is taken off twice. With pixels equal to
    // design pixels, a width of 1000 and 322 beside it, (1000 - 656 - 16) / 360 gives 0.91.
    return clamp((width - 2 * (beside + UIT::hud_px(GAP)) - FRAME) / WIDTH, LEAST_SHARE, 1.0f);
}

}  // namespace

void RearCamGuides::set_steer(float steer) {
    // Compared with the value last drawn, so small steps that are skipped add up until they count.
    if (std::fabs(steer - _steer) <= 0.01f) return;
    _steer = clamp(steer, -1.0f, 1.0f);
    redraw();
}

void RearCamGuides::draw(Painter& painter) {
    const Vec2 size = own_size();
    if (size.x < 8 || size.y < 8) return;
    // Depth runs from 0 at the lower edge to 1 at the far end, and the rails close in with it. The
    // bend grows with its square, so the lines leave the vehicle straight: at full steer the right
    // rail's far end lies at 0.5 + 0.11 + 0.22 = 0.83 of the width, but halfway up the shift is
    // just 0.055.
    const auto rail = [&](float y, float side) {
        const float depth = clamp((Y_BOTTOM - y) / (Y_BOTTOM - Y_FAR), 0.0f, 1.0f);
        return Vec2(size.x * (0.5f + side * lerp(HALF_BOTTOM, HALF_TOP, depth) + _steer * BEND * depth * depth), size.y * y);
    };
    // Draws a copy 1.5 pixels lower, so it has to be called before the coloured line that lies
    // over it.
    const auto shadow = [&](const std::vector<Vec2>& points, float width) {
        std::vector<Vec2> below = points;
        for (Vec2& point : below) point.y += 1.5f;
        painter.line(below, width, SHADOW);
    };
    for (const float side : {-1.0f, 1.0f}) {
        std::vector<Vec2> points;
        for (int i = 0; i <= SEGMENTS; ++i) points.push_back(rail(lerp(Y_BOTTOM, Y_FAR, static_cast<float>(i) / SEGMENTS), side));
        shadow(points, RAIL_W + 2.5f);
        // Each piece has one colour, chosen by its middle height, which is why the rail is drawn
        // in pieces while its shadow is one line.
        for (int i = 0; i < SEGMENTS; ++i)
            painter.line(points[i], points[i + 1], RAIL_W, band((points[i].y + points[i + 1].y) / 2 / size.y));
    }
    const struct { float y, length; } RUNGS[] = {{Y_BOTTOM, 0.085f}, {Y_NEAR, 0.07f}, {Y_MIDDLE, 0.06f}, {Y_FAR, 0.05f}};
    for (const auto& rung : RUNGS)
        for (const float side : {-1.0f, 1.0f}) {
            const Vec2 from = rail(rung.y, side), to = from - Vec2(side * size.x * rung.length, 0);
            shadow({from, to}, RAIL_W + 2);
            // The rungs stand exactly on the limits of the bands; the small addition puts each
            // into the nearer one, so the rung at 0.74 is NEAR.
            painter.line(from, to, RAIL_W, band(rung.y + 0.001f));
        }
}

RearCam::RearCam() : GuiLayer(11, "RearCamOverlay") {}

void RearCam::make() {
    Node3D* world = dynamic_cast<Node3D*>(tree()->scene());
    // Nothing is built without a 3D scene. _panel stays null, and update() tries again at its next
    // call while the picture is wanted.
    if (!world) return;
    Camera3D* eye = world->add<Camera3D>("RearCamera");
    eye->angle = radians(82);
    eye->near_m = 0.3f;
    eye->far_m = 220;
    eye->open_m = -INFINITY;  // nothing gives way: what stands before it will be hit
    eye->layers &= ~(UIT::VIS_LAYER_WORLD_PROMPT | LAYER_DRIVEN_BODY);
    _eye = eye;
    _view = add<View3D>(WIDTH, HEIGHT, eye, "View");
    auto* panel = add<Panel>(UIT::card(8, 8), "RearCam");
    panel->set_pointer_mode(PointerMode::ignore);
    panel->join(id("rear_camera"));
    auto* rows = panel->add<ColumnBox>(4);
    hud::add_text(*rows, 10, UIT::C_MUTED, "ui.drive.rear_cam")->set_text_align(TextAlign::center);
    _box = rows->add<Control>();
    auto* picture = _box->add<Picture>(ImagePtr{}, PictureFit::cover);
    picture->fill_parent();
    picture->set_texture(_view->texture(), {WIDTH, HEIGHT});
    // The view is kept going only while the picture is shown. The weak pointer covers a view that
    // is gone before the picture.
    picture->set_while_shown([view = Weak<View3D>(_view)] {
        if (view) view->keep_shown();
    });
    _guides = _box->add<RearCamGuides>();
    _guides->fill_parent();
    _guides->set_pointer_mode(PointerMode::ignore);
    _panel = panel;
}

void RearCam::update(const FarmVehicle* vehicle) {
    constexpr float GOES_KMH = 1;
    constexpr double RESTS_S = 3;  // who only stands there looks ahead again
    const double now_s = time_s();
    const bool backs = vehicle && vehicle->is_reversing(), moves = vehicle && std::fabs(vehicle->speed_kmh()) >= GOES_KMH;
    // Reversing counts as moving even at a standstill, so the time limit below cannot run out in
    // reverse gear.
    if (backs || moves) _moved_s = now_s;
    // The picture stays through short stops between backing up and pulling forward. It goes when
    // there is no vehicle, when one drives at 1 km/h or more in a forward gear, or after more than
    // 3 s without moving.
    if (backs) _latched = true;
    else if (!vehicle || (moves && vehicle->gear() >= 1) || now_s - _moved_s > RESTS_S) _latched = false;
    if (_latched && !_panel) make();
    if (!_panel || !_eye) return;
    const bool was_shown = _panel->shown();
    _panel->set_shown(_latched);
    // Past this line vehicle is not null, because without one the latch has just been released.
    if (!_latched) return;
    _box->set_min_size(Vec2(WIDTH, HEIGHT) * share_of_size(*tree()));
    if (!stand_below_hud(*_panel)) _panel->pin({0.5f, 0}, {0, UIT::hud_px(72)});
    // What comes into its way from the side makes it glide, not jump.
    constexpr float GLIDES = 0.2f;
    Transform at = vehicle->rear_camera();
    const Vec3 ahead = vehicle->ahead();
    // How far forward the camera sits from the vehicle's own position, measured along its heading.
    // Only this distance is smoothed; turning and sideways movement follow at once.
    const float drawn_in = glm::dot(at.position - vehicle->look().world_position(), ahead);
    // A panel that has just appeared takes the distance as it is, so it does not glide in from an
    // old place. Later a jump from -2 to -1 gives -1.8 at the first call, and the camera is set
    // back by 0.8.
    _drawn_in = was_shown ? lerp(_drawn_in, drawn_in, GLIDES) : drawn_in;
    at.position += ahead * (_drawn_in - drawn_in);
    _eye->set_transform(at);
    // Positive values bend the guides to the right of the picture, so with its sign turned a
    // positive ratio bends them to the left.
    _guides->set_steer(-vehicle->steer_ratio());
}
