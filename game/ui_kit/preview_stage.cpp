/*
 * Keeps a small 3D scene with two suns, a round plate and a turning pivot, and shows its rendered
 * texture as a picture inside a window. show() hangs a node on the pivot, measures it or takes the
 * height it is given, moves the camera to fit, lays the plate beneath and starts the spin. A press
 * stops the spin, and dragging then turns the same pivot by hand. The number of pixels drawn
 * follows the room on the screen, up to the limit in _most.
 */
#include "game/ui_kit/preview_stage.h"

#include "engine/gui/gui.h"
#include "engine/render/environment.h"
#include "engine/render/lights.h"
#include "engine/render/model_instance.h"
#include "engine/scene/scene_tree.h"
#include "game/ui_kit/display_settings.h"

namespace {

// A round plate of radius 1, its top at 0: dark, with a rim of brass, for things to stand on and to cast a shadow.
MeshData plate() {
    constexpr int PARTS = 48;
    struct Ring {
        float radius, y;
        uint32_t color;
    };
    constexpr uint32_t GREEN = 0xff2f4a36, EDGE = 0xff243a2a, BRASS = 0xff4aa0d8;
    // The rings go in pairs, and each pair bounds one band: the top, the brass rim, the side.
    // Radii 0.93 and 1 occur twice so that the colour changes sharply there instead of blending
    // across the neighbouring bands.
    constexpr Ring RINGS[] = {{0, 0, GREEN},      {0.93f, 0, EDGE},  {0.93f, 0, BRASS},
                              {1, -0.02f, BRASS}, {1, -0.02f, EDGE}, {0.96f, -0.07f, EDGE}};
    constexpr int COUNT = static_cast<int>(std::size(RINGS));
    MeshData mesh;
    // One column more than there are parts: the last lies on the first, so that the triangles can
    // reach for the next column without wrapping round.
    for (int i = 0; i <= PARTS; ++i) {
        const float turn = TAU * static_cast<float>(i) / PARTS;
        for (const Ring& ring : RINGS) {
            mesh.positions.emplace_back(ring.radius * std::cos(turn), ring.y, ring.radius * std::sin(turn));
            mesh.colors.push_back(ring.color);
        }
    }
    for (uint32_t i = 0; i < PARTS; ++i)
        for (uint32_t ring = 0; ring + 1 < COUNT; ring += 2) {
            // b is the same ring one column on. For i = 0 and ring = 2 that is a = 2, b = 8, and
            // the triangles are 2, 8, 9 and 2, 9, 3. The step of 2 leaves out the gap between two
            // pairs, which has no width.
            const uint32_t a = i * COUNT + ring, b = a + COUNT;
            for (const uint32_t corner : {a, b, b + 1, a, b + 1, a + 1}) mesh.indices.push_back(corner);
        }
    mesh.finish();
    return mesh;
}

}  // namespace

void PreviewPivot::start_spin() {
    _active = true;
    _spin = 0;
    set_yaw(0);
    run_frames();
}

void PreviewPivot::stop_spin() {
    _active = false;
    run_frames(false);
}

// _spin holds the whole angle, for the spin and for the hand alike, so a drag goes on from where
// the spin stopped, without a jump.
void PreviewPivot::turn_by(float radians) {
    _spin += radians;
    set_yaw(_spin);
}

// By time and not by frame: at 0.45 radians a second a full turn takes about 14 seconds at any
// frame rate.
void PreviewPivot::frame(float delta_s) { turn_by(RATE * delta_s); }

// --- the stage ---

PreviewStage::PreviewStage(IVec2 pixels, std::string name) : Control(std::move(name)), _most(pixels) {
    resized.connect(this, [this] { fit_pixels(); });
    set_pointer_mode(PointerMode::take);
    set_pointer_shape(PointerShape::move);
    set_pointer_handler([this](const PointerEvent& event) { return drag(event); });

    _view = add<View3D>(pixels.x, pixels.y, "View");
    _view->clear_background = true;
    World3D& world = _view->world();
    auto* air = world.add<Environment>();
    air->sky = SkyKind::clear;
    air->fog = false;
    air->ambient_energy = 0.55f;
    air->ambient_sky_share = 0;
    SunLight* sun = _sun = world.add<SunLight>();
    sun->set_direction(radians(48), radians(-28));
    sun->color = {1, 0.95f, 0.86f};
    sun->energy = 1.15f;
    auto* rim = world.add<SunLight>();  // from behind, cooler: edges stand out against the window
    rim->set_direction(radians(30), radians(150));
    rim->color = {0.62f, 0.86f, 0.8f};
    rim->energy = 0.5f;
    rim->shadows = false;
    _pivot = world.add<PreviewPivot>();
    _plate = world.add<MeshInstance>(plate(), Material());
    _plate->set_visible(false);

    _picture = add<Picture>();
    _picture->fill_parent();
    _picture->set_texture(_view->texture(), Vec2(pixels));
    // The picture passes on that it is being seen, which keeps the view drawing. The pointer is
    // weak because the view may be gone before the callback is.
    _picture->set_while_shown([view = Weak<View3D>(_view)] {
        if (view) view->keep_shown();
    });
    look_at_height(0.95f, 2.1f);
}

void PreviewStage::set_pixels(IVec2 pixels) {
    if (pixels.x < 2 || pixels.y < 2) return;
    _most = pixels;
    fit_pixels();
}

// No more than can be seen, of the same proportions; some to spare for smooth edges, fewer where a processor draws them.
void PreviewStage::fit_pixels() {
    // Without a tree or display settings it counts as drawn by a graphics card.
    const auto* settings = tree() ? tree()->service<DisplaySettings>() : nullptr;
    const float spare = settings && settings->draws_in_software() ? 1.5f : 2.0f;
    // Before there is a gui or a layout the room is empty, and the full limit is used.
    const Rect room = gui() ? screen_rect() : Rect{};
    const Vec2 most(_most), seen = room.empty() ? most : Vec2(room.w, room.h) * gui()->scale() * spare;
    // One factor for both sides keeps the proportions, and never goes above the limit or below a
    // tenth of it. A limit of 420 by 560 in a room of 105 by 140, at scale 1 and with 2 to spare,
    // gives 0.5 and so 210 by 280 pixels. The added 0.5 rounds to the nearest pixel.
    const IVec2 pixels(most * clamp(std::min(seen.x / most.x, seen.y / most.y), 0.1f, 1.0f) + 0.5f);
    if (pixels == IVec2(_view->width(), _view->height())) return;
    _view->set_size(pixels.x, pixels.y);
    _picture->set_texture(_view->texture(), Vec2(pixels));
}

void PreviewStage::look_at_height(float middle_m, float height_m) {
    Camera3D& camera = _view->camera();
    camera.angle = radians(28);
    // The distance at which height_m just fills the angle from top to bottom: for 2.1 m it is 1.05
    // / tan(14°), about 4.2 m. The near and far planes and the shadows grow with it, so a small
    // figure and a large building are treated alike.
    const float distance = height_m / 2 / std::tan(camera.angle / 2);
    camera.near_m = distance * 0.05f;
    camera.far_m = distance * 4;
    _sun->shadow_distance_m = distance * 1.5f;
    camera.set_position({0, middle_m + distance * 0.16f, distance});
    camera.look_at({0, middle_m, 0});
}

// Of all models below, as they stand on the plate.
static Box3 bounds_of(const Node3D& thing) {
    // Gathered in the node's own space and moved into its parent's on return, so the outermost
    // result holds for the pivot. Children that are no Node3D are passed over, with all below
    // them.
    Box3 bounds;
    if (const auto* model = dynamic_cast<const ModelInstance*>(&thing)) bounds = model->bounds();
    for (const Node* child : thing.children())
        if (const auto* part = dynamic_cast<const Node3D*>(child)) bounds.add(bounds_of(*part));
    return bounds.empty() ? bounds : transform_box(thing.transform().matrix(), bounds);
}

void PreviewStage::show(std::unique_ptr<Node3D> thing, float height_m) {
    clear();
    if (!thing) return;
    Box3 bounds;
    // Must come before the node is handed to the pivot, as thing is null from then on.
    if (height_m <= 0) bounds = bounds_of(*thing);
    _pivot->add_child(std::move(thing));
    if (height_m > 0) bounds = {{-0.22f * height_m, 0, -0.22f * height_m}, {0.22f * height_m, height_m, 0.22f * height_m}};
    // With nothing to measure the node stays on the pivot, but without plate or spin, and the
    // camera stays where it was.
    if (bounds.empty()) return;
    // Room for its whole turn.
    const Vec3 size = bounds.size();
    // A turning thing sweeps a circle as wide as the diagonal of its footprint; 12 percent are
    // added. A height of 1.8 gives a footprint of 0.79 by 0.79 and so about 1.25 across.
    const float across = 1.12f * std::hypot(size.x, size.z),
                narrow = static_cast<float>(_view->width()) / static_cast<float>(_view->height());
    // The picture must hold the height and some of the plate's depth, or the full width if that
    // asks for more, as in a narrow picture. With 1.8 high and 1.25 across in a square view that
    // is 2.3, and about 2.49 with the margin.
    look_at_height(bounds.center().y, std::max(size.y + 0.4f * across, across / narrow) * 1.08f);
    _plate->set_position({0, bounds.low.y, 0});
    // The plate has radius 1, so half the width is its scale.
    _plate->set_scale(across / 2);
    _plate->set_visible(true);
    _pivot->start_spin();
}

void PreviewStage::clear() {
    _pivot->free_children();
    _plate->set_visible(false);
    _pivot->stop_spin();
}

bool PreviewStage::drag(const PointerEvent& event) {
    using Kind = PointerEvent::Kind;
    if (event.kind == Kind::press) {
        // Moves count only between a press and its release or cancel. Letting go does not start
        // the spin again; the next show() does.
        _held = true;
        _pivot->stop_spin();
    } else if (event.kind == Kind::release || event.kind == Kind::cancel) {
        _held = false;
    } else if (event.kind == Kind::move && _held) {
        _pivot->turn_by(event.motion.x * 0.012f);
    }
    // The wheel is not taken, so that it can still scroll what lies around the stage.
    return event.kind != Kind::wheel;
}
