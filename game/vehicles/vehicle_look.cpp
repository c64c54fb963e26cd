/*
 * Builds and moves what one sees of a vehicle: body, wheels, lamps, paint, load and the implement
 * behind it. build makes the body, wheels and lamps anew and measures the wheels, which yields the
 * resting pitch and the lowest point that the driving code builds its rig on. From then on show
 * applies a pose to the body and its wheels. Light and load are kept in fields, so build can apply
 * them to the new models; the implement outlives a rebuild. draw_as_one has to run after models
 * are exchanged, as it hands them their drawing settings.
 */
#include "game/vehicles/vehicle_look.h"

#include "engine/resources/load.h"
#include "engine/resources/packaged.h"
#include "game/player/figure.h"
#include "game/vehicles/painted_body.h"
#include "rules/implements.h"
#include "rules/vehicle_upgrades.h"

#include <algorithm>

namespace {

constexpr float ROTOR_RAD_S = 10;
// The order is the numbering of places: 0 and 1 are in front, 2 and 3 behind, and the odd ones lie
// on the side of positive x.
constexpr const char* WHEEL_ENDINGS[] = {"FL", "FR", "RL", "RR"};

// 0 to 3 for a wheel's name, -1 for all others.
int wheel_place(std::string_view name) {
    while (name.ends_with(' ')) name.remove_suffix(1);
    for (int i = 0; i < 4; ++i)
        if (name == WHEEL_ENDINGS[i] || name.ends_with(std::string("_") + WHEEL_ENDINGS[i])) return i;
    return -1;
}

// 2 of "Body_V2"; 0 for a name without such an ending.
int variant_of(std::string_view name) {
    while (name.ends_with(' ')) name.remove_suffix(1);
    // The last "_V" counts, and digits alone may follow it.
    const size_t at = name.rfind("_V");
    if (at == std::string_view::npos || at + 2 == name.size()) return 0;
    int number = 0;
    for (const char c : name.substr(at + 2)) {
        // The limit on number keeps a long row of digits from overflowing: it cannot grow beyond
        // 10009.
        if (c < '0' || c > '9' || number > 1000) return 0;
        number = number * 10 + c - '0';
    }
    return number;
}

// Raises the model until its lowest point, as measured unscaled, is at body_lift: with a lift of
// 0.1 and a lowest point of -0.4 it goes up by 0.5.
Transform place_of_body(const VehicleCatalog::VehicleDef& def, const Model& model) {
    const Box3 box = model.bounds();
    return {{0, box.empty() ? def.body_lift : def.body_lift - box.low.y, 0}, from_yaw(radians(def.model_yaw_deg)), Vec3(def.visual_scale)};
}

}  // namespace

// Gives 0 as long as the model is not loaded, instead of loading it for a mere measurement.
// Callers have to take 0 as not known.
float drawn_height(const VehicleCatalog::VehicleDef& def) {
    if (!packaged().exists(def.model) || !loaded<Model>(def.model)) return 0;
    const ModelPtr model = load<Model>(def.model);
    return transform_box(place_of_body(def, *model).matrix(), model->bounds()).high.y;
}

// Hides the parts of other variants. A variant outside 1 to 4 is brought to the nearer end, so 7
// shows the parts of 4. Parts without such an ending stay as they are.
void keep_factory_variant(ModelInstance& model, int variant) {
    const auto& parts = model.model()->parts;
    for (size_t i = 0; i < parts.size(); ++i) {
        const int own = variant_of(parts[i].name);
        if (own == 0 || own == clamp(variant, 1, 4)) continue;
        // One that has no other beside it is no choice, it belongs to all.
        const bool chosen = std::any_of(parts.begin(), parts.end(), [&](const ModelPart& other) {
            // Beside it means under the same parent; the ending of the other part may have any
            // number, even the same.
            return &other != &parts[i] && other.parent == parts[i].parent && variant_of(other.name) != 0;
        });
        if (chosen) model.show_part(static_cast<int>(i), false);
    }
}

void VehicleLook::build(int variant) {
    if (_body) _body->free();
    // Wheels with a part number belong to the body's model and go with it; only those with a model
    // of their own are freed here.
    for (const Wheel& wheel : _wheels)
        if (wheel.part < 0 && wheel.model) wheel.model->free();
    if (_lamps) _lamps->free();
    _body = nullptr;
    _lamps = nullptr;
    _wheels.clear();
    _light = nullptr;
    _bulbs.clear();
    const VehicleCatalog::VehicleDef& def = _rig.def;
    if (packaged().exists(def.model)) {
        const ModelPtr model = load<Model>(def.model);
        if (!model->stand_in) {
            _body = add<ModelInstance>(model, "Visual");
            keep_factory_variant(*_body, variant);
            _body->set_transform(place_of_body(def, *model));
        }
    }
    if (_body && _rig.wheels.empty()) build_embedded_wheels();
    // If the body's model does not name all four wheels, the ones found are thrown away and the
    // set is built from the rig or the box.
    if (_wheels.size() < 4) build_outer_wheels();
    measure_wheels();
    build_lamps();
    _shown = {};
    // NAN equals nothing, not even itself, so the show below cannot mistake the new models for
    // already posed ones.
    _shown.turned = NAN;
    show({.pitch = _rest_pitch});
    // New bulbs are hidden and a new body has dark taillights, so a vehicle that was lit has to be
    // lit again.
    relight();
    show_load();
    draw_as_one();
}

void VehicleLook::build_embedded_wheels() {
    const auto& parts = _body->model()->parts;
    const Mat4 to_chassis = _body->transform().matrix();
    for (int place = 0; place < 4; ++place) {
        const auto found = std::find_if(parts.begin(), parts.end(), [&](const ModelPart& p) { return wheel_place(p.name) == place; });
        if (found == parts.end()) continue;
        const int part = static_cast<int>(found - parts.begin());
        // A wheel without a mesh leaves an empty box; its radius is then set to 0.35 below.
        const Box3 box = found->mesh ? found->mesh->bounds : Box3{};
        Wheel wheel{
            .steers = place < 2, .place = place, .model = _body, .part = part, .middle = box.center(), .rest = _body->part_transform(part)};
        // From the part through the body into the vehicle's own space, where hubs and radii are
        // measured.
        const Mat4 matrix = to_chassis * _body->part_matrix(part);
        wheel.hub = transform_point(matrix, wheel.middle);
        // The axle lies along the thinnest side.
        const Vec3 size = transform_box(matrix, box).size();
        const float thin = std::min(size.x, std::min(size.y, size.z));
        // A wheel of 0.3 by 0.9 by 0.9 m gets a radius of 0.45. The lower bound matters to show,
        // which divides by the radius.
        wheel.radius = box.empty() ? 0.35f : std::max(std::max(size.x == thin ? 0.0f : size.x, std::max(size.y, size.z)) / 2, 0.12f);
        _wheels.push_back(wheel);
    }
}

// Also those of a vehicle without a model, which then rolls on wheels that nobody sees.
void VehicleLook::build_outer_wheels() {
    _wheels.clear();
    const VehicleCatalog::VehicleDef& def = _rig.def;
    const Vec3& box = def.collision_size;
    // With wheels planned by the rig, as many as planned are built, even fewer than four. With
    // none, four are placed by shares of the collision box.
    for (int place = 0; place < std::max(4, static_cast<int>(_rig.wheels.size())); ++place) {
        Wheel wheel{.steers = place < 2, .place = std::min(place, 3)};
        if (place >= static_cast<int>(_rig.wheels.size())) {
            if (!_rig.wheels.empty()) break;
            wheel.hub = {(place % 2 ? 0.36f : -0.36f) * box.x, 0.18f * box.y + def.body_lift, place < 2 ? 0.28f * box.z : -0.32f * box.z};
            wheel.radius = std::max(wheel.hub.y, 0.15f);
            _wheels.push_back(wheel);
            continue;
        }
        const VehicleWheel& plan = _rig.wheels[static_cast<size_t>(place)];
        wheel.hub = plan.pos * def.visual_scale;
        wheel.steers = plan.steer;
        // Taken as high as the hub, so that the wheel touches height 0. A model's own size
        // replaces it below.
        wheel.radius = std::max(wheel.hub.y, 0.15f);
        if (_body && packaged().exists(plan.model)) {
            wheel.model = add<ModelInstance>(load<Model>(plan.model), "Wheel");
            const Box3 bounds = wheel.model->model()->bounds();
            const float scale = def.wheel_scale * def.visual_scale * std::max(plan.scale, 0.05f);
            wheel.middle = bounds.center();
            // On the side of negative x the same model is turned by half a turn, so that its outer
            // face looks outward there too.
            wheel.rest = {{}, from_yaw(radians(def.wheel_yaw_deg + (plan.pos.x < 0 ? 180.0f : 0.0f))), Vec3(scale)};
            if (!bounds.empty()) wheel.radius = std::max(bounds.size().y * scale / 2, 0.05f);
        }
        _wheels.push_back(wheel);
    }
}

// Finds the pitch that puts front and rear wheels on one level. If the front ones end 0.1 m higher
// and stand 2 m further forward, that is about 0.05 rad, nose down. Axles closer than 5 cm in
// depth give no usable angle and leave it at 0.
void VehicleLook::measure_wheels() {
    Vec2 front(0), rear(0);  // height of the bottom, depth
    int fronts = 0, rears = 0;
    for (const Wheel& wheel : _wheels) {
        (wheel.place < 2 ? front : rear) += Vec2(wheel.hub.y - wheel.radius, wheel.hub.z);
        ++(wheel.place < 2 ? fronts : rears);
    }
    _rest_pitch = 0;
    if (fronts && rears) {
        const Vec2 way = front / static_cast<float>(fronts) - rear / static_cast<float>(rears);
        if (std::fabs(way.y) >= 0.05f) _rest_pitch = std::atan2(way.x, way.y);
    }
    _lowest_wheel = INFINITY;
    for (const Wheel& wheel : _wheels)
        _lowest_wheel = std::min(_lowest_wheel, (wheel.hub.y - wheel.radius) * std::cos(_rest_pitch) - wheel.hub.z * std::sin(_rest_pitch));
    if (_wheels.empty()) _lowest_wheel = 0;
}

// Tilts this node against the vehicle and moves the wheels within it. An unchanged pose returns at
// once, so a standing vehicle costs nothing here.
void VehicleLook::show(const VehiclePose& pose) {
    if (pose == _shown) return;
    _shown = pose;
    set_rotation(from_angles({pose.pitch, 0, pose.roll}));
    for (const Wheel& wheel : _wheels) {
        if (!wheel.model) continue;
        // Distance through radius is the angle: 100 m on a radius of 0.5 are 200 rad, of which 5.2
        // remain after whole turns. The roll goes first and the steering after it, so the axle
        // turns with the wheel.
        const Quat turn = from_yaw(wheel.steers ? pose.turned : 0) *
            glm::angleAxis(std::fmod(pose.rolled_m / wheel.radius, TAU), Vec3(1, 0, 0));
        const float raised = pose.raised[static_cast<size_t>(wheel.place)];
        Transform at = wheel.rest;
        if (wheel.part < 0) {
            at.rotation = turn * wheel.rest.rotation;
            // The turned middle is taken off so that the wheel spins about its centre and not
            // about the origin of its model.
            at.position = wheel.hub + Vec3(0, raised, 0) - at.rotation * (wheel.middle * at.scale);
            wheel.model->set_transform(at);
        } else {
            // The same turn, as the body's model sees it.
            const Quat yaw = wheel.model->rotation(), own = glm::inverse(yaw) * turn * yaw;
            const Vec3 hub = wheel.rest.position + wheel.rest.rotation * (wheel.middle * wheel.rest.scale);
            at.rotation = own * wheel.rest.rotation;
            // The part moves inside the scaled body: at a scale of 2, half the height has to be
            // given.
            at.position = hub + Vec3(0, raised / wheel.model->scale().y, 0) - at.rotation * (wheel.middle * at.scale);
            wheel.model->set_part_transform(wheel.part, at);
        }
    }
}

// Wheels inside the body's model are already in its box. The implement is left out, as draw_as_one
// measures it apart.
Box3 VehicleLook::bounds() const {
    Box3 all;
    if (_body) all = transform_box(_body->transform().matrix(), _body->bounds());
    for (const Wheel& wheel : _wheels)
        if (wheel.model && wheel.part < 0) all.add(transform_box(wheel.model->transform().matrix(), wheel.model->bounds()));
    return all;
}

// Until this has been called once, _driven is empty and draw_as_one leaves the drawing settings
// alone.
void VehicleLook::set_driven(bool on) {
    _driven = on;
    draw_as_one();
}

void VehicleLook::seat(PlayerVisual* driver) {
    _seated = driver;
    draw_as_one();
}

// Wheels, lamps and what it pulls are as fine as the body. The former fade together with it, as does who sits there; what it
// pulls does so by itself: one box around both would hold whoever stands in the corner between them.
void VehicleLook::draw_as_one() {
    constexpr float FINE = 5;  // its rougher forms have no headlights, mirrors or grille: only for what is small on the screen
    if (!_driven) return;
    constexpr float SOLID = 0.65f;  // of an implement's height: above it are raised lids and thin reels, which hide nobody
    const Box3 whole = bounds();
    Box3 pulled = _pulled ? transform_box(_pulled->transform().matrix(), _pulled->bounds()) : Box3{};
    // An implement from 0 to 2 m is counted up to 1.3 m.
    pulled.high.y = lerp(pulled.low.y, pulled.high.y, SOLID);
    const auto set = [&](ModelInstance* model) {
        model->give_way_with(*this, model == _pulled ? pulled : whole);
        for (int i = 0; i < model->part_count(); ++i) {
            DrawSettings settings = model->settings(i);
            settings.detail = FINE;
            // The vehicle being driven does not give way, and all but its implement goes to a
            // layer of its own.
            settings.gives_way = !*_driven;
            settings.layers = *_driven && model != _pulled ? LAYER_DRIVEN_BODY : 1;
            model->set_settings(settings, i);
        }
    };
    for (ModelInstance* model : {_body, _pulled})
        if (model) set(model);
    // Wheels in the body's model were set with it.
    for (const Wheel& wheel : _wheels)
        if (wheel.model && wheel.model != _body) set(wheel.model);
    for (ModelInstance* bulb : _bulbs) set(bulb);
    if (PlayerVisual* driver = _seated.get()) driver->give_way_with(*this, whole);
}

void VehicleLook::fill(float share) {
    if (std::exchange(_filled, clamp(share, 0.0f, 1.0f)) != _filled) show_load();
}

// Before the first fill the two kinds of load differ: "Load" stays hidden, while "Grain" is shown
// full.
void VehicleLook::show_load() {
    if (!_body) return;
    if (const int load = _body->part("Load"); load >= 0) _body->show_part(load, _filled.value_or(0) > 0);
    const int grain = _body->part("Grain");
    if (grain < 0) return;
    const float filled = _filled.value_or(1);
    const ModelPart& part = _body->model()->parts[static_cast<size_t>(grain)];
    Transform at = part.transform;
    // Sinks the grain by the missing share of its height: a quarter full and 1.2 m high, it goes
    // down 0.9 m. It starts from the model's own place each time, so repeated calls do not add up.
    at.position.y -= (1 - filled) * part.mesh->bounds.size().y * at.scale.y;
    _body->set_part_transform(grain, at);
    _body->show_part(grain, filled > 0);
}

// --- lamps ---

void VehicleLook::build_lamps() {
    if (!_body) return;
    std::vector<VehicleLamp>& plans = _lamps_at;
    plans = _rig.lamps;
    if (plans.empty()) {
        // Without planned lamps two are set just behind the front of the body, at 48 percent of
        // its height and 34 percent of its width to either side.
        const Box3 box = transform_box(_body->transform().matrix(), _body->bounds());
        const Vec3 size = box.size();
        const float y = box.low.y + 0.48f * size.y, z = box.high.z - std::max(0.06f, 0.02f * size.z);
        for (const float side : {-0.34f, 0.34f}) plans.push_back({{box.center().x + side * size.x, y, z}});
    }
    _lamps = add<Node3D>("Headlights");
    Material glow;
    glow.color = _rig.bulb;
    glow.unlit = true;
    // One mesh serves all bulbs of the vehicle.
    const auto bulb = std::make_shared<MeshData>(VehicleRigOverrides::bulb_mesh(_rig.lamp_shape));
    for (const VehicleLamp& plan : plans) {
        Node3D* holder = _lamps->add<Node3D>();
        holder->set_transform({plan.pos, from_angles(plan.turn_deg * (PI / 180)), Vec3(1)});
        auto* mesh = holder->add<MeshInstance>(bulb, "Bulb");
        mesh->set_material(glow);
        mesh->set_rotation(VehicleRigOverrides::bulb_turn(_rig.lamp_shape));
        mesh->set_scale(std::max(0.05f, plan.scale));
        mesh->set_visible(false);
        DrawSettings settings = mesh->settings();
        settings.casts_shadow = false;
        mesh->set_settings(settings);
        _bulbs.push_back(mesh);
    }
    // A picture has few places for lamps: one light is as bright as the pair.
    Vec3 middle(0);
    for (const VehicleLamp& plan : plans) middle += plan.pos / static_cast<float>(plans.size());
    _light = _lamps->add<Lamp>("Spot");
    _light->set_position(middle);
    _light->set_angles({std::atan(0.18f), 0, 0});
    _light->color = _rig.light;
    // Twice the energy, as one light stands for two.
    _light->energy = _rig.lamp_energy * 2;
    _light->range_m = _rig.lamp_range_m;
    _light->attenuation = 0.55f;
    _light->cone = radians(_rig.lamp_angle_deg);
    _light->specular = 0.2f;
    _light->passes = true;
    _light->set_visible(false);
}

void VehicleLook::light(bool on) {
    // relight gets past this test by clearing _lit first; calling light with the same value would
    // do nothing for new bulbs or fresh paint.
    if (on == _lit) return;
    _lit = on;
    for (ModelInstance* bulb : _bulbs) bulb->set_visible(on);
    if (_light) _light->set_visible(on);
    const int red = _body ? _body->part("Taillights") : -1;
    if (red < 0) return;
    // Starts from the present material, so the paint stays and only the glow changes.
    Material look = _body->material(red);
    look.emission = {0.9f, 0.1f, 0.04f, 1};
    look.emission_energy = on ? 1 : 0;
    _body->set_override(red, look);
}

// A body painted anew has forgotten that its red lamps shine.
void VehicleLook::relight() { light(std::exchange(_lit, false)); }

// --- paint ---

void VehicleLook::paint(std::string_view paint_id) {
    // An id that is no workshop paint brings back the look from the factory.
    if (!VehicleUpgradeCatalog::is_workshop_paint(paint_id)) {
        if (_body) PaintedBody::restore(*_body);
        return relight();
    }
    paint(VehicleUpgradeCatalog::paint_color(paint_id), VehicleUpgradeCatalog::parse_paint(paint_id).finish);
}

void VehicleLook::paint(const Color& color, std::string_view finish) {
    if (_body) PaintedBody::paint(*_body, color, finish);
    relight();
}

// --- what it pulls ---

void VehicleLook::pull(Id implement) {
    // An unknown implement counts as none, so it takes away the one before. May be called again
    // with the same one: the model is kept then and just put in its place.
    const auto def = FarmImplementCatalog::get_def(implement);
    const Id wanted = def ? implement : Id{};
    const bool other = wanted != _implement;
    if (other || !_pulled) {
        if (_pulled) _pulled->free();
        _pulled = nullptr;
        _implement = wanted;
        if (def && packaged().exists(def->model)) _pulled = add<ModelInstance>(load<Model>(def->model), "HitchImplement");
    }
    // _pulled exists only with a definition, so def can be read here.
    if (_pulled) _pulled->set_transform({def->offset + Vec3(0, def->hitch_lift, 0), from_angles(def->rotation), Vec3(def->ground_scale)});
    if (other) draw_as_one();
}

void VehicleLook::spin_rotor(float delta_s) {
    const int rotor = _pulled ? _pulled->part("rotor") : -1;
    if (rotor < 0) return;
    // Whole turns are dropped, so the angle stays small however long it runs. It is added to the
    // model's own rotation, not to that of the last step.
    _rotor_turn = std::fmod(_rotor_turn + ROTOR_RAD_S * delta_s, TAU);
    Transform at = _pulled->model()->parts[static_cast<size_t>(rotor)].transform;
    at.rotation = at.rotation * glm::angleAxis(_rotor_turn, Vec3(1, 0, 0));
    _pulled->set_part_transform(rotor, at);
}

// Where the implement is drawn, or, without a model, where its definition would hang it; with
// neither, 2.2 m behind the vehicle.
Vec3 VehicleLook::drop_point() const {
    if (_pulled) return _pulled->world_position();
    const auto def = FarmImplementCatalog::get_def(_implement);
    const Vec3 offset = def ? def->offset : Vec3(0, 0.4f, -2.2f);
    return to_world({offset.x, 0, offset.z});
}
