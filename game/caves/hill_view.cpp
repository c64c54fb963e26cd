/*
 * Shows a HillRock in slices and gives it bodies to stand on. Calls to work first prepare the
 * rock, then redraw one changed part each; a new form also starts a job for its body, which
 * stand_parts later puts in place of the old one. Once all forms are drawn and no body is awaited,
 * a coarse model for the distance is made, a single time. finish takes the same path without
 * waiting for later frames.
 */
#include "game/caves/hill_view.h"

#include "base/jobs.h"
#include "engine/render/lights.h"
#include "engine/resources/load.h"

#include <cmath>

namespace {

constexpr float FAR_M = 130;  // from the hill's middle

Material stone() {
    Material material;
    material.name = "rock";
    material.grain = true;
    return material;
}

}  // namespace

// The job writes into body, which both sides share; it is read only after the job's finish.
struct HillView::Coming {
    int part;
    JobPtr job;
    std::shared_ptr<ShapePtr> body;
};

// Stands here because the vector of Coming needs the whole type to destroy its elements.
HillView::~HillView() = default;

// The rock keeps a reference to the hill, which must therefore outlive this view.
HillView::HillView(const Mines::Hill& hill) : Node3D(std::string(hill.cave_id)), _rock(hill) {
    set_position(hill.corner);
    _near = add<Node3D>("Rock");
    _far = add<ModelInstance>(nullptr, "FromAfar");
    _bodies = add<BodyStore>("Bodies");
    _rows.fill(-1);
}

// A timber frame stands in each way into the rock, and in the hall behind it a lantern.
void HillView::furnish() {
    const auto stand = [this](const char* file, const Vec3& at, const Vec2& way, const Vec3& scale) {
        const ModelPtr model = load<Model>(std::string("assets/models/nature/") + file);
        auto* thing = _near->add<ModelInstance>(model, file);
        thing->set_transform({at, from_yaw(std::atan2(way.x, way.y)), scale});
        thing->set_settings({.gives_way = true});  // its lamp hangs where the view of whoever looks out of the cave begins
        const int bulb = thing->part("Bulb");
        if (bulb < 0) return thing;
        Material shining = thing->material(bulb);
        shining.emission = Color::hex(0xffdb82);
        shining.emission_energy = 1.1f;
        thing->set_override(bulb, shining);
        return thing;
    };
    for (const Mines::Tunnel& tunnel : hill().tunnels) {
        const auto along = [&](float metres) {
            const Vec2 at = tunnel.from + tunnel.way * metres;
            return Vec3(at.x, HillRock::FLOOR_LIFT, at.y);
        };
        // Goes outwards by quarter metres until the tunnel's top is at most half a metre inside
        // the hill, so that the frame stands near the slope.
        float mouth = 0;
        while (Mines::outside_by(hill(), along(mouth) + Vec3(0, tunnel.high, 0)) < -0.5f) mouth += 0.25f;
        const bool wide = tunnel.half_width > 3;
        stand(wide ? "mine_gate.glb" : "mine_frame.glb", along(mouth), tunnel.way,
              wide ? Vec3(1) : Vec3(tunnel.half_width / 1.6f, tunnel.high / 2.8f, 1));
        auto* lantern = stand("mine_lantern.glb", along(-2.2f), tunnel.way, Vec3(1));
        lantern->add<StaticBody>(BodyLook{}, cylinder_shape(0.2f, 2.3f), Transform{.position = {0, 1.15f, 0}});
        auto* light = lantern->add<Lamp>("Light");
        light->set_position({0.48f, 1.85f, 0});
        light->color = {1, 0.78f, 0.48f};
        light->energy = 2.2f;
        light->range_m = 11;
    }
}

// False means no part was left to draw; bodies may still be in their jobs, and a later call puts
// them up.
bool HillView::work() {
    if (!_prepared) {
        _prepared = _rock.prepare();
        if (!_prepared) return true;
        // Cells told before the rock was ready have waited in _dug until now.
        _rock.set_dug(_dug);
        furnish();
        return true;
    }
    const int part = _rock.changed_part();
    if (part >= 0) show_part(part);
    stand_parts(false);
    if (!_stands && _coming.empty() && _rock.changed_part(true) < 0) {
        _stands = true;
        make_far_form();
    }
    return part >= 0;
}

void HillView::finish() {
    while (!_prepared) work();
    // Parts that differ only in light are left to work, as they need no new body.
    for (int part; (part = _rock.changed_part(true)) >= 0;) show_part(part);
    stand_parts(true);
}

void HillView::set_dug(std::span<const int32_t> cells) {
    _dug.assign(cells.begin(), cells.end());
    if (_prepared) _rock.set_dug(cells);
}

void HillView::show_part(int part) {
    // Asked before draw_part, which clears the mark.
    const bool form = _rock.changed_in_form(part);
    auto mesh = std::make_shared<MeshData>(_rock.draw_part(part));
    const auto at = static_cast<size_t>(part);
    const bool any = !mesh->indices.empty();
    if (!_pictures[at] && any) {
        _pictures[at] = _near->add<MeshInstance>();
        _pictures[at]->set_settings({.casts_shadow = true});
    }
    if (_pictures[at]) {
        _pictures[at]->set_mesh(any ? mesh : nullptr);
        if (any) _pictures[at]->set_material(stone());
    }
    if (!form) return;
    const auto body = std::make_shared<ShapePtr>();
    // A part dug quite empty goes this way too, with a null body, so that its old one is removed
    // in its turn.
    _coming.push_back({part, start_job([mesh, body, any] { *body = any ? mesh_shape(*mesh) : nullptr; }, 3), body});
}

void HillView::stand_parts(bool all) {
    // Strictly in order, even if a later job is done sooner: a part may wait here twice, and its
    // newer body must come last.
    while (!_coming.empty() && (all || _coming.front().job->done())) {
        const Coming made = std::move(_coming.front());
        _coming.erase(_coming.begin());
        made.job->finish();
        int& row = _rows[static_cast<size_t>(made.part)];
        if (row >= 0) _bodies->remove_body(row);
        row = *made.body ? _bodies->add_body(*made.body, {}, {LAYER_GROUND, Surface::hard}) : -1;
    }
}

// All parts as one, with few triangles. Its mouths stay as they were: from so far off nobody sees what was dug.
void HillView::make_far_form() {
    MeshData whole;
    for (const MeshInstance* picture : _pictures) {
        if (!picture || !picture->model()) continue;
        const MeshData& part = *picture->model()->parts[0].mesh;
        // Indices count from each part's own start: after 100 points, 5 becomes 105.
        const auto first = static_cast<uint32_t>(whole.positions.size());
        whole.positions.insert(whole.positions.end(), part.positions.begin(), part.positions.end());
        whole.colors.insert(whole.colors.end(), part.colors.begin(), part.colors.end());
        for (const uint32_t i : part.indices) whole.indices.push_back(first + i);
    }
    whole.surfaces.push_back({0, static_cast<uint32_t>(whole.indices.size()), -1});
    struct Coarser : Job {
        explicit Coarser(MeshData m) : mesh(std::move(m)) {}
        bool step() override {
            mesh.finish();
            levels = coarser_levels(mesh);
            return true;
        }
        MeshData mesh;
        std::vector<MeshPtr> levels;
    };
    auto job = std::make_shared<Coarser>(std::move(whole));
    // The job holds this function, so a strong pointer to the job would keep it alive for good.
    // The view may be gone by then.
    job->on_done([self = Weak<HillView>(this), made = std::weak_ptr<Coarser>(job)] {
        const auto done = made.lock();
        if (!self || !done || done->levels.empty()) return;
        self->_far->set_model(model_of(done->levels.back()));
        self->_far->set_override(0, stone());
    });
    start_job(JobPtr(job));
}

void HillView::look_from(const Vec3& eye) {
    // Until the coarse model has come, the near one stays at any distance. Frames and lanterns
    // hang under _near and vanish with it; the bodies do not.
    const bool far = _far->model() && glm::distance(eye, world_position() + Vec3(Mines::SIDE / 2, 0, Mines::SIDE / 2)) > FAR_M;
    _near->set_visible(!far);
    _far->set_visible(far);
}
