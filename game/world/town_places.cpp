/*
 * Builds the nodes of the town from its rows. add_town_makers() registers a maker for each kind; a
 * maker loads the model, derives from its size how it is drawn and whether it gives way to the
 * camera, and adds colliders unless the node is for show. Lamps, houses and glowing parts are
 * reported to TownLights on the way. prepare_bodies() works through the mesh colliders in small
 * steps as a job, and stand_on_ground() lifts a finished node, or each of its instances, to the
 * height of the land.
 */
#include "game/world/town_places.h"

#include "base/log.h"
#include "engine/physics/static_body.h"
#include "engine/render/instance_store.h"
#include "engine/render/lights.h"
#include "engine/render/model_instance.h"
#include "engine/render/signs.h"
#include "engine/resources/load.h"
#include "game/common/free_front.h"
#include "game/common/ground.h"
#include "game/common/placing.h"
#include "game/effects/billboard.h"
#include "game/effects/server_spin.h"
#include "game/effects/spawn_portal.h"
#include "game/world/town_lights.h"

#include <algorithm>
#include <optional>

namespace {

// Reads three numbers from index first on, so the list has to reach that far.
Vec3 point_of(const Json& list, size_t first = 0) {
    return {static_cast<float>(list[first].number()), static_cast<float>(list[first + 1].number()),
            static_cast<float>(list[first + 2].number())};
}

// Any other name, an empty one too, counts as hard.
Surface surface_of(const std::string& name) {
    return name == "grass" ? Surface::grass : name == "soil" ? Surface::soil : name == "water_bed" ? Surface::water_bed : Surface::hard;
}

struct PlacedShape {
    ShapePtr shape;
    Transform place;
};

// "mesh", "box", "none", {"cylinder": [radius, height]} or {"boxes": [[centre, half size] ...]}. Of a mesh either what stands
// before it or all else, when asked for.
std::vector<PlacedShape> collider_shapes(const PlaceRow& row, const Model& model, std::optional<bool> before = {}) {
    std::vector<PlacedShape> shapes;
    const Json& c = row.collider;
    if (c.text() == "mesh") {
        for (int p = 0; p < static_cast<int>(model.parts.size()); ++p)
            if (const MeshPtr& mesh = model.parts[p].mesh;
                mesh && mesh->triangles() > 0 && (!before || *before == stands_before(model.parts[p])))
                shapes.push_back({mesh_shape(*mesh), place_in_model(model, p)});
    } else if (before && *before) {
        // Only a mesh can be split by its parts. The other kinds give all their shapes to the call
        // with false and none to the one with true, so that make_model() does not add them twice.
        return {};
    } else if (c.text() == "box") {
        const Box3 box = model.bounds();
        // A flat model still gets a box at least 2 cm thick on each axis.
        if (!box.empty()) shapes.push_back({box_shape(glm::max(box.size(), Vec3(0.02f))), {.position = box.center()}});
    } else if (const Json& size = c["cylinder"]; size.size() == 2) {
        const float radius = static_cast<float>(size[size_t(0)].number()), height = static_cast<float>(size[size_t(1)].number());
        // Lifted by half its height to stand on the model's floor: [0.5, 3] has its centre at 1.5.
        shapes.push_back({cylinder_shape(radius, height), {.position = {0, height / 2, 0}}});
    } else if (c.has("boxes")) {
        // Six numbers in a row: [0, 1, 0, 2, 1, 3] is a box of 4 by 2 by 6 m around the point (0,
        // 1, 0).
        for (const Json& box : c["boxes"].items()) shapes.push_back({box_shape(point_of(box, 3) * 2.0f), {.position = point_of(box)}});
    } else if (!c.is_null() && c.text() != "none") {
        log_warning("[town] %s: unknown collider %s", row.name.c_str(), c.str().c_str());
    }
    // The callers pass each shape on without a check, so empty ones have to go here.
    std::erase_if(shapes, [](const PlacedShape& s) { return !s.shape; });
    return shapes;
}

// Wheels would climb a bed's rim, and the body pass over it. Where the settings say "kerb", vehicles meet the same shapes so much
// higher that they stop before them.
void add_kerb(BodyStore& bodies, const PlaceRow& row, const std::vector<PlacedShape>& shapes, const Transform& at = {}) {
    constexpr float HIGHER = 5;
    if (!row.settings["kerb"].flag()) return;
    for (PlacedShape s : shapes) {
        // Height and centre grow together, which keeps the foot where it was: a rim from 0 to 0.2
        // m, with its centre at 0.1, then reaches from 0 to 1 m.
        s.place.position.y *= HIGHER;
        s.place.scale.y *= HIGHER;
        bodies.add_body(s.shape, at * s.place, {.layer = LAYER_KERB});
    }
}

bool leafy(const Model& model) {
    for (const ModelPart& part : model.parts)
        if (part.mesh)
            for (const Material& material : part.mesh->materials)
                if (material.name == "leaves") return true;
    return false;
}

// Both limits are strict, and a widest_m of 0 turns giving way off, since no width is below it.
bool gives_way(const Vec3& size, float widest_m) { return size.y > 1.8f && std::max(size.x, size.z) < widest_m; }

// Trees, stalls and lamps let the player shine through. The camera itself keeps out of houses. Pavements and what grows in
// pots throw no shadow worth its cost.
DrawSettings settings_of(const Model& model, float widest_m) {
    const Vec3 size = model.bounds().empty() ? Vec3(0) : model.bounds().size();
    // A leafy plant 1 m high throws no shadow, a bench of that height does. A model without bounds
    // has size 0, so it neither throws one nor gives way.
    return {.casts_shadow = size.y > (leafy(model) ? 1.1f : 0.25f), .gives_way = gives_way(size, widest_m)};
}

// Whoever stands below a signpost's arms reads them: they give way only where they are before him.
Box3 arms_of(const ModelInstance& post, const Json& arms) {
    constexpr float HALF_ARM = 0.2f;
    Box3 box = post.bounds();
    float lowest = box.high.y;
    // Each arm's height is its third number. With arms at 2.6 and 2.2 m the box starts at 2 m and
    // ends at the top of the post.
    for (const Json& arm : arms.items()) lowest = std::min(lowest, static_cast<float>(arm[size_t(2)].number()));
    box.low.y = lowest - HALF_ARM;
    return box;
}

// What spans a road lies before the road, not before its driver: it gives way as if it closed the gate, once he is through.
Box3 closed_gate(const ModelInstance& gate) {
    Box3 box;
    for (int part = 0; part < gate.part_count(); ++part)
        if (const ModelPart& of = gate.model()->parts[part]; of.mesh && stands_before(of)) box.add(of.mesh->bounds);
    const float middle = box.center().z;
    // The box goes down to the floor even if the parts hang high, and has no depth along z, where
    // both ends meet in the middle.
    box.low = {box.low.x, 0, middle};  // thin, for nobody to be inside
    box.high.z = middle;
    return box;
}

// On both faces of an arm: [text, turn in degrees, height].
void add_words(ModelInstance& post, const Box3& arms, const Json& arm) {
    constexpr float MIDDLE = 0.8f, FRONT = 0.15f, BACK = 0.05f, SEEN_M = 30;
    const LabelStyle letters{.size = 40, .metres_per_pixel = 0.0052f, .color = {0.2f, 0.11f, 0.05f}, .bold = true, .facing = false};
    const float turn = radians(static_cast<float>(arm[size_t(1)].number()));
    for (const bool back : {false, true}) {
        auto* words = post.add<Label3D>(Text(arm[size_t(0)].text()), letters, "Words");
        const Vec3 place = from_yaw(turn) * Vec3(MIDDLE, 0, back ? BACK : FRONT);
        // The words on the back are turned by half a circle more, so that they read from the other
        // side.
        const Transform there{place + Vec3(0, static_cast<float>(arm[size_t(2)].number()), 0), from_yaw(turn + (back ? PI : 0))};
        words->set_transform(there);
        words->give_way_with(post, arms);
        DrawSettings how = words->settings();
        how.far_m = SEEN_M;
        // Taken from the post, whose settings therefore have to be set before the words are added.
        how.gives_way = post.settings(0).gives_way;
        words->set_settings(how);
    }
}

std::unique_ptr<ModelInstance> make_model(const PlaceRow& row, bool for_show, TownLights& lights) {
    const ModelPtr model = load<Model>(row.model);
    auto node = std::make_unique<ModelInstance>(model, row.name);
    lights.add_model(*node);
    const Json& s = row.settings;
    const bool carries = s["carries"].flag();  // no house but a rock or a platform: nobody stands on a thing seen through
    // The limit of 7 m leaves houses solid, and 0 does so for whatever carries someone, however
    // narrow.
    if (model) node->set_settings(settings_of(*model, carries ? 0 : 7));
    let_front_give_way(*node);
    // Whatever is wider than 4 m both ways counts as a house, so posts and stalls below that keep
    // their colour at night.
    if (model && !carries && !model->bounds().empty() && std::min(model->bounds().size().x, model->bounds().size().z) > 4)
        lights.add_house(*node);
    // The added "y" is the axis when the settings name none; otherwise the first letter of their
    // own text comes before it.
    if (const std::string part = s["spin"].text(); !part.empty())
        node->add<ServerSpin>(part,
                              SpinStyle{(s["spin_axis"].text() + "y")[0], static_cast<float>(s["spin_speed_deg"].number(22)),
                                        static_cast<float>(s["spin_phase_deg"].number())});
    if (const Json& words = s["words"]; words.size() > 0) {
        const Box3 arms = arms_of(*node, words);
        node->give_way_with(*node, arms);
        for (const Json& arm : words.items()) add_words(*node, arms, arm);
    }
    if (s["spans_road"].flag()) node->give_way_with(*node, closed_gate(*node));
    if (s["shows"].text() == "billboard") node->add<Billboard>()->set_position({0, 3.3f, 0.02f});
    if (for_show) return node;
    const bool fades = node->settings(0).gives_way;
    // Up to two bodies: first the parts that do not stand before the rest, then those that do,
    // because a body has one layer for all its shapes.
    for (const bool before : {false, true}) {
        const auto shapes = collider_shapes(row, *model, before);
        if (shapes.empty()) continue;
        // A model that gives way puts all its shapes on the fading layer; in a solid one only the
        // parts standing before go there.
        const uint32_t layer = fades || before ? LAYER_FADES : LAYER_GROUND;
        auto* body = node->add<StaticBody>(BodyLook{.layer = layer, .surface = surface_of(row.surface)});
        for (const PlacedShape& s : shapes) body->add_shape(s.shape, s.place);
        add_kerb(*body, row, shapes);
    }
    return node;
}

std::unique_ptr<Node3D> make_lamp(const PlaceRow& row, bool for_show, TownLights& lights) {
    std::unique_ptr<Node3D> node;
    if (row.model.empty()) node = std::make_unique<Node3D>(row.name);  // what glows belongs to the house
    else node = make_model(row, for_show, lights);
    const Json& s = row.settings;
    auto* lamp = node->add<Lamp>("Light");
    // The reach goes along the node's own x axis, so turning the node turns the arm with it.
    lamp->set_position({static_cast<float>(s["reach"].number()), static_cast<float>(s["height"].number(3)), 0});
    lamp->energy = static_cast<float>(s["energy"].number(3));
    lamp->range_m = static_cast<float>(s["range"].number(12));
    if (const Json& c = s["color"]; c.size() >= 3) lamp->color = {point_of(c).x, point_of(c).y, point_of(c).z};
    // Last, because add_lamp() takes the colour and energy it finds as those of the night and dims
    // the lamp right away.
    lights.add_lamp(*lamp);
    return node;
}

// The places are [x, z, yaw in degrees, scale], relative to the node.
std::unique_ptr<Node3D> make_scatter(const PlaceRow& row, bool for_show) {
    const ModelPtr model = load<Model>(row.model);
    auto node = std::make_unique<Node3D>(row.name);
    // Never a whole grove at once: its trees are parts, each of which gives way alone.
    constexpr float WIDEST_M = 12;
    // Either the whole model is narrow enough, or each part with a mesh is. A grove 30 m wide
    // still fades if its single trees stay below 12 m.
    const bool fades = settings_of(*model, WIDEST_M).gives_way ||
        std::all_of(model->parts.begin(), model->parts.end(),
                    [](const ModelPart& part) { return !part.mesh || gives_way(part.mesh->bounds.size(), WIDEST_M); });
    std::vector<Transform> places;
    for (const Json& p : (*row.whole)["places_list"].items()) {
        // Numbers left out take the usual value: [10, -4] stands at x 10, z -4, without a turn and
        // at full size.
        auto number = [&](size_t i, float usual) { return static_cast<float>(p[i].number(usual)); };
        places.push_back({{number(0, 0), 0, number(1, 0)}, from_yaw(radians(number(2, 0))), Vec3(number(3, 1))});
    }
    for (int p = 0; p < static_cast<int>(model->parts.size()); ++p) {
        if (!model->parts[p].mesh) continue;
        auto* store = node->add<InstanceStore>(model->parts[p]);
        // The wider limit of 20 m serves the choice of viewing distance alone. A model 15 m wide
        // is no longer drawn far off, yet whether it gives way is set by fades below.
        DrawSettings how = settings_of(*model, 20);
        if (how.gives_way) how.far_m = 260, how.fade_m = 60;  // from farther off the woods on the horizon stand for them
        how.gives_way = fades;
        store->set_settings(how);
        const Transform own = place_in_model(*model, p);
        // The part's place within the model applies first, then the place of the whole copy. Each
        // store holds one part at all places.
        for (const Transform& t : places) store->add_place(t * own);
    }
    if (for_show) return node;
    const auto shapes = collider_shapes(row, *model);
    if (shapes.empty()) return node;
    // Added after the instance stores, an order that stand_on_ground() depends on.
    auto* bodies = node->add<BodyStore>("Bodies");
    const BodyLook look{.layer = fades ? LAYER_FADES : LAYER_GROUND, .surface = surface_of(row.surface)};
    for (const Transform& t : places) {
        for (const PlacedShape& s : shapes) bodies->add_body(s.shape, t * s.place, look);
        add_kerb(*bodies, row, shapes, t);
    }
    return node;
}

// A box, or a ball that glows, of one colour and without a body.
std::unique_ptr<Node3D> make_plain(const PlaceRow& row) {
    const Json &size = (*row.whole)["size"], &color = (*row.whole)["color"];
    // A list is the size of a box; a lone number belongs to a ball, and 1 is used where there is
    // none.
    const bool ball = !size.is_list();
    const auto widest = static_cast<float>(size.number(1));
    Material paint;
    const Vec3 rgb = point_of(color);
    paint.color = {rgb.x, rgb.y, rgb.z};
    if (ball) paint.emission = {1, 0.85f, 0.4f}, paint.emission_energy = 2;
    return std::make_unique<MeshInstance>(ball ? sphere_mesh(widest) : box_mesh(point_of(size)), paint, row.name);
}

}  // namespace

void add_town_makers(PlaceMakers& makers, TownLights& lights) {
    // The makers keep this pointer, so the lights have to outlive them.
    TownLights* l = &lights;
    makers.add("model", [l](const PlaceRow& row, bool for_show) -> std::unique_ptr<Node3D> { return make_model(row, for_show, *l); });
    makers.add("lamp", [l](const PlaceRow& row, bool for_show) { return make_lamp(row, for_show, *l); });
    makers.add("portal", [](const PlaceRow&, bool) { return std::make_unique<SpawnPortal>(); });
    makers.add("plain", [](const PlaceRow& row, bool) { return make_plain(row); });
    makers.add("scatter", [](const PlaceRow& row, bool for_show) { return make_scatter(row, for_show); });
}

JobPtr prepare_bodies(const std::vector<PlaceRow>& rows) {
    struct Bodies : Job {
        void add(const std::vector<PlaceRow>& rows) {
            for (const PlaceRow& row : rows) {
                // Boxes and cylinders are left out, as they need no mesh to be worked through.
                // Children are searched too, whatever their parent's collider is.
                if (row.collider.text() == "mesh" && !row.model.empty()) models.push_back(load_later<Model>(row.model, 3));
                add(row.children);
            }
        }
        bool step() override {
            // One model a step, so that a long list is spread out. An empty list is done at the
            // first call.
            if (shapes.size() == models.size()) return true;
            // Added even if no part has triangles, because the number of entries tells which model
            // is next.
            auto& own = shapes.emplace_back();
            for (const ModelPart& part : models[shapes.size() - 1].get()->parts)
                if (part.mesh && part.mesh->triangles() > 0) own.push_back(mesh_shape(*part.mesh));
            return false;
        }
        std::vector<Loading<Model>> models;
        std::vector<std::vector<ShapePtr>> shapes;
    };
    auto bodies = std::make_shared<Bodies>();
    bodies->add(rows);
    start_job(JobPtr(bodies), 2);
    return bodies;
}

void stand_on_ground(Node3D& thing, const TerrainView& terrain) {
    // How much higher the ground lies there than where it is level.
    auto rise = [&](const Vec3& at) {
        // The result is a difference: where the land lies 3 m above H_PLAINS, a thing set at 2 m
        // goes to 5 m. Since it is added to the present height, a second call would lift the thing
        // again.
        const float height = height_at_raw(&terrain, at.x, at.z);
        // Where the land has no height, the thing stays as it is.
        return std::isnan(height) ? 0 : height - MC::H_PLAINS;
    };
    // Becomes true at the first instance store. Bodies are moved one by one only after that; those
    // of a single model are its children and go along with it.
    bool many = false;
    for (Node* child : thing.children()) {
        if (auto* store = dynamic_cast<InstanceStore*>(child)) {
            many = true;
            for (int i = 0; i < store->count(); ++i) {
                Transform t = store->place(i);
                // Each copy is lifted by the ground below itself, so a grove follows a slope. The
                // rise is added to the local height, which fits as long as the node is upright and
                // unscaled.
                t.position.y += rise(store->to_world(t.position));
                store->set_place(i, t);
            }
        } else if (auto* bodies = dynamic_cast<BodyStore*>(child); bodies && many) {
            for (int i = 0; i < bodies->body_count(); ++i) {
                Transform t = bodies->place(i);
                t.position.y += rise(bodies->to_world(t.position));
                bodies->set_place(i, t);
            }
        }
    }
    // Without instances the node moves as a whole, by the ground below its origin.
    if (!many) thing.set_world_position(thing.world_position() + Vec3(0, rise(thing.world_position()), 0));
}
