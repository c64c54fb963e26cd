#include "game/ui_kit/preview_stage.h"

#include "engine/render/environment.h"
#include "engine/render/lights.h"
#include "engine/render/model_instance.h"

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

void PreviewPivot::turn_by(float radians) {
    _spin += radians;
    set_yaw(_spin);
}

void PreviewPivot::frame(float delta_s) { turn_by(RATE * delta_s); }

// --- the stage ---

PreviewStage::PreviewStage(IVec2 pixels, std::string name) : Control(std::move(name)) {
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
    auto* sun = world.add<SunLight>();
    sun->set_direction(radians(48), radians(-28));
    sun->color = {1, 0.95f, 0.86f};
    sun->energy = 1.15f;
    sun->shadow_distance_m = 20;
    auto* rim = world.add<SunLight>();                     // from behind, cooler: edges stand out against the window
    rim->set_direction(radians(30), radians(150));
    rim->color = {0.62f, 0.86f, 0.8f};
    rim->energy = 0.5f;
    rim->shadows = false;
    _pivot = world.add<PreviewPivot>();

    auto* picture = add<Picture>();
    picture->fill_parent();
    picture->set_texture(_view->texture(), Vec2(pixels));
    picture->set_while_shown([view = Weak<View3D>(_view)] { if (view) view->keep_shown(); });
    look_at_height(0.95f, 2.1f);
}

void PreviewStage::look_at_height(float middle_m, float height_m) {
    Camera3D& camera = _view->camera();
    camera.angle = radians(28);
    const float distance = height_m / 2 / std::tan(camera.angle / 2);
    camera.near_m = distance * 0.05f;
    camera.far_m = distance * 4;
    camera.set_position({0, middle_m + distance * 0.16f, distance});
    camera.look_at({0, middle_m, 0});
}

void PreviewStage::show(std::unique_ptr<Node3D> thing, float height_m) {
    clear();
    if (!thing) return;
    Box3 bounds;
    if (const auto* model = dynamic_cast<const ModelInstance*>(thing.get())) bounds = transform_box(model->transform().matrix(), model->bounds());
    _pivot->add_child(std::move(thing));
    if (height_m > 0) {
        look_at_height(height_m / 2, height_m * 1.14f);
    } else if (!bounds.empty()) {
        // Room for its whole turn: its corners come nearest when it stands across.
        const Vec3 size = bounds.size();
        const float across = std::hypot(size.x, size.z), narrow = static_cast<float>(_view->width()) / static_cast<float>(_view->height());
        look_at_height(bounds.center().y, std::max(size.y + 0.3f * across, across / narrow) * 1.12f);
    }
    _pivot->start_spin();
}

void PreviewStage::clear() {
    _pivot->free_children();
    _pivot->stop_spin();
}

bool PreviewStage::drag(const PointerEvent& event) {
    using Kind = PointerEvent::Kind;
    if (event.kind == Kind::press) {
        _held = true;
        _pivot->stop_spin();
    } else if (event.kind == Kind::release || event.kind == Kind::cancel) {
        _held = false;
    } else if (event.kind == Kind::move && _held) {
        _pivot->turn_by(event.motion.x * 0.012f);
    }
    return event.kind != Kind::wheel;
}
