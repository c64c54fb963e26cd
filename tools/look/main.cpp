// The workbench: draws models or a whole scene from named viewpoints, by day and by night, into PNG files.
//
//   build/look assets/models/crops/WheatPlant_03.glb                      one model, beside a farmer
//   build/look --view front,above --light noon,night --out /tmp/look X.glb Y.glb
//   build/look --scene my_scene.txt --eye 8,9,14 --at 0,7,0               lines: path x y z [yaw_deg] [scale, or its three parts]
//                                                                         or: lamp x y z range, lit by night
//                                                                         or: headlamp x y z yaw_deg [bulb], likewise
//                                                                         or: moving path x y z yaw scale clip seconds
//                                                                         or: without ENDING ..., parts of the model before
//   build/look --ground --place world/town.json --eye 0,10,40 --at 0,8,0  a place as the game lays it out
//   build/look --show X.glb                                               turning in a window, until it is closed
//   build/look --data /tmp/new/data ...                                   other packaged data than the project's
//   build/look --ground --eye 0,12,40 --at 0,7,0                          the world's own ground below it
#include "base/files.h"
#include "base/log.h"
#include "base/text.h"
#include "base/time.h"
#include "engine/animation/rig.h"
#include "engine/models/model.h"
#include "engine/render/camera3d.h"
#include "engine/render/lights.h"
#include "engine/render/model_instance.h"
#include "engine/render/renderer.h"
#include "engine/resources/load.h"
#include "engine/resources/places.h"
#include "engine/scene/scene_tree.h"
#include "engine/terrain/terrain_view.h"
#include "engine/window/window.h"
#include "game/world/world_environment.h"
#include "tools/stage/stage.h"

#include <cstdio>
#include <sstream>

namespace {

struct Options {
    std::vector<std::string> models, views{"player"}, lights{"noon"};
    std::string scene, place, out = "/tmp/look";
    IVec2 size{1280, 720};
    Vec3 eye{0}, at{0};
    bool own_eye = false, ground = false, show = false;
    RenderSettings settings;
};

std::vector<std::string> parts_of(const std::string& text, char between) {
    std::vector<std::string> parts;
    std::stringstream in(text);
    for (std::string part; std::getline(in, part, between);) parts.push_back(part);
    return parts;
}

Vec3 point_of(const std::string& text) {
    Vec3 p(0);
    std::sscanf(text.c_str(), "%f,%f,%f", &p.x, &p.y, &p.z);
    return p;
}

// What glows by night: bulbs, lit windows.
void shine(ModelInstance& model, bool on) {
    for (int part = 0; part < model.part_count(); ++part) {
        const MeshPtr& mesh = model.model()->parts[part].mesh;
        for (int s = 0; mesh && s < static_cast<int>(mesh->surfaces.size()); ++s) {
            Material look = model.material(part, s);
            if (look.name != "glow") continue;
            look.emission = {1, 0.72f, 0.34f};
            look.emission_energy = on ? 1.1f : 0;
            model.set_surface_override(part, s, look);
        }
    }
}

}  // namespace

int main(int count, char** arguments) {
    Options o;
    bool views_given = false;
    for (int i = 1; i < count; ++i) {
        const std::string a = arguments[i];
        const std::string next = i + 1 < count ? arguments[i + 1] : "";
        if (a == "--view") o.views = parts_of(next, ','), views_given = true, ++i;
        else if (a == "--light") o.lights = parts_of(next, ','), ++i;
        else if (a == "--out") o.out = next, ++i;
        else if (a == "--data") set_data_folder(next + "/"), ++i;
        else if (a == "--scene") o.scene = next, ++i;
        else if (a == "--place") o.place = next, ++i;
        else if (a == "--size") std::sscanf(next.c_str(), "%dx%d", &o.size.x, &o.size.y), ++i;
        else if (a == "--eye") o.eye = point_of(next), o.own_eye = true, ++i;
        else if (a == "--at") o.at = point_of(next), ++i;
        else if (a == "--samples") o.settings.samples = std::atoi(next.c_str()), ++i;
        else if (a == "--triangles") o.settings.triangle_budget = std::atoi(next.c_str()), ++i;
        else if (a == "--cascades") o.settings.cascades = std::atoi(next.c_str()), o.settings.shadow_size = 2048, ++i;
        else if (a == "--glow") o.settings.glow = true;
        else if (a == "--shade") o.settings.ambient_shade = true;
        else if (a == "--ground") o.ground = true;
        else if (a == "--show") o.show = true;
        else if (a[0] == '-') {
            std::fprintf(stderr, "unknown option %s\n", a.c_str());
            return 2;
        } else o.models.push_back(a);
    }
    std::string error;
    const auto window = Window::open({.size = o.size, .hidden = !o.show}, error);
    if (!window) {
        std::fprintf(stderr, "%s\n", error.c_str());
        return 1;
    }
    Renderer renderer;
    renderer.set_settings(o.settings);
    SceneTree tree;
    Stage stage(tree, o.ground ? Stage::Ground::none : Stage::Ground::meadow);
    World3D* world = stage.world;
    Camera3D* camera = stage.camera;
    stage.environment->set_performance_mode(false);

    Box3 box;
    TerrainView* terrain = nullptr;
    if (o.ground) {
        terrain = world->add<TerrainView>("Ground");
        const std::pair<const char*, float> layers[] = {{"grass_real", 5}, {"grass_stylized", 5},       {"grass_real", 6},
                                                        {"sand_wavy", 4},  {"cliff_rocks", 8},          {"rock_eroded", 8},
                                                        {"ground104", 4},  {"cobblestone_stylized", 3}, {"canyon_terracotta", 8}};
        for (int i = 0; i < static_cast<int>(std::size(layers)); ++i)
            terrain->set_layer(
                i, {.texture = std::string("assets/terrain/textures/") + layers[i].first + "_albedo.png", .scale_m = layers[i].second});
        terrain->load();
        while (!terrain->loaded()) {
            collect_jobs();
            tree.run_frame(0.016f);
        }
    }
    std::vector<ModelInstance*> stood;
    std::vector<Lamp*> lamps;
    std::vector<MeshInstance*> bulbs;
    auto stand = [&](const std::string& path, const Transform& t) {
        auto* model = stood.emplace_back(world->add<ModelInstance>(load<Model>(path)));
        model->set_transform(t);
        box.add(model->world_bounds());
        return model;
    };
    const auto stand_in_clip = [&](const std::string& path, const Transform& t, const std::string& clip, float seconds) {
        const ModelPtr model = load<Model>(path);
        Rig* rig = world->add<Rig>(model);
        rig->set_transform(t);
        auto* body = rig->add<ModelInstance>(model);
        for (int skin = 0; skin < static_cast<int>(model->skins.size()); ++skin)
            rig->bend(body, *model, skin, [body, skin](std::span<const Mat4> bones) { body->set_skin_matrices(skin, bones); });
        rig->clips().add_library("own", model);
        rig->set_rate(0);
        if (rig->clips().play("own/" + clip, {.blend_s = 0})) rig->clips().jump_to(seconds);
        else std::fprintf(stderr, "%s has no clip %s\n", path.c_str(), clip.c_str());
        rig->pose_now();
        box.add(body->world_bounds());
    };
    if (!o.place.empty()) {
        PlaceMakers makers;
        for (const char* kind : {"model", "lamp"})
            makers.add(kind, [](const PlaceRow& row, bool) {
                return std::make_unique<ModelInstance>(row.model.empty() ? nullptr : load<Model>(row.model));
            });
        makers.add("scatter", [](const PlaceRow& row, bool) {
            auto all = std::make_unique<Node3D>();
            for (const Json& place : (*row.whole)["places_list"].items()) {
                auto* model = all->add<ModelInstance>(load<Model>(row.model));
                model->set_transform({Vec3(place[size_t(0)].number(), 0, place[size_t(1)].number()),
                                      from_yaw(radians(float(place[size_t(2)].number()))), Vec3(float(place[size_t(3)].number(1)))});
            }
            return std::unique_ptr<Node3D>(std::move(all));
        });
        for (const PlaceRow& row : read_places(o.place)) {
            Node3D* place = world->add_child(makers.make(row, true));
            if (place->position().y == 0) place->set_position(place->position() + Vec3(0, 6, 0));  // the game sets it on the ground
        }
    }
    if (!o.scene.empty()) {
        std::stringstream in(read_file(o.scene).value_or(""));
        for (std::string line; std::getline(in, line);) {
            std::stringstream words(line);
            std::string path, clip;
            float x = 0, y = 0, z = 0, yaw = 0, scale = 1, up = 0, deep = 0;
            if (!(words >> path) || path[0] == '#') continue;
            if (path == "without") {
                for (std::string ending; words >> ending;)
                    for (int part = 0; !stood.empty() && part < stood.back()->part_count(); ++part)
                        if (stood.back()->model()->parts[static_cast<size_t>(part)].name.ends_with(ending))
                            stood.back()->show_part(part, false);
                continue;
            }
            const bool moving = path == "moving";
            if (moving) words >> path;
            if (!(words >> x >> y >> z)) continue;
            if (moving) {
                float seconds = 0;
                words >> yaw >> scale >> clip >> seconds;
                stand_in_clip(path, {{x, y, z}, from_yaw(radians(yaw)), Vec3(scale)}, clip, seconds);
                continue;
            }
            words >> yaw >> scale >> up >> deep;
            if (path == "lamp" || path == "headlamp") {
                const bool ahead = path == "headlamp";
                Lamp* lamp = lamps.emplace_back(world->add<Lamp>());
                lamp->set_position({x, y, z});
                if (ahead) lamp->set_rotation(from_yaw(radians(yaw)) * glm::angleAxis(0.178f, Vec3(1, 0, 0)));
                lamp->range_m = ahead ? 28 : yaw;
                if (ahead && scale != 1) {
                    Material glow;
                    glow.color = {1, 0.95f, 0.75f};
                    glow.unlit = true;
                    auto* bulb = bulbs.emplace_back(world->add<MeshInstance>(cylinder_mesh(scale, scale, 0.02f, 16), glow, "Bulb"));
                    bulb->set_position({x, y, z});
                    bulb->set_rotation(from_yaw(radians(yaw)) * glm::angleAxis(PI / 2, Vec3(1, 0, 0)));
                }
                lamp->cone = ahead ? radians(35.0f) : 0;
                lamp->color = ahead ? Color{1, 0.94f, 0.78f} : Color{1, 0.78f, 0.46f};
                continue;
            }
            stand(path, {{x, y, z}, from_yaw(radians(yaw)), {scale, up ? up : scale, deep ? deep : scale}});
        }
    }
    float x = 0;  // in a row, the farmer first
    for (const std::string& path : o.models) {
        const Box3 own = load<Model>(path)->bounds();
        stand(path, {{x - own.low.x, 0, 0}, {1, 0, 0, 0}, Vec3(1)});
        x += own.size().x + 0.4f;
    }
    if (!o.models.empty()) {
        stage.person(Gender::male, {-0.9f, 0, 0});
        box.add(Box3{{-1.2f, 0, -0.3f}, {-0.6f, 1.8f, 0.3f}});
    }
    if (o.own_eye && !views_given) o.views = {"own"};

    if (o.show) {
        const Vec3 middle = o.own_eye ? o.at : box.center();
        const float away = o.own_eye ? glm::distance(o.eye, o.at) : glm::length(box.size()) * 1.6f + 1;
        stage.light(o.lights[0]);
        int64_t before = time_us();
        float turn = 0;
        for (bool open = true; open;) {
            const int64_t now = time_us();
            const float delta_s = static_cast<float>(now - std::exchange(before, now)) / 1e6f;
            window->poll(
                [&](RawEvent e) { open &= e.kind != RawEvent::Kind::quit && !(e.kind == RawEvent::Kind::key && e.place == Key::escape); });
            turn += delta_s * 0.3f;
            camera->set_position(middle + Vec3(std::sin(turn), 0.35f, std::cos(turn)) * away);
            camera->look_at(middle);
            collect_jobs();
            tree.run_frame(delta_s);
            renderer.draw_frame(tree, window->size(), {});
            window->show();
        }
        return 0;
    }
    make_folders(o.out);
    for (const std::string& view : o.views) {
        const Vec3 middle = box.center(), size = box.empty() ? Vec3(2) : box.size();
        const float away = std::max({size.x * 0.75f, size.y * 1.35f, size.z * 0.75f, 1.2f}) / std::tan(camera->angle / 2) * 0.62f +
            size.z / 2;
        Vec3 way(0.45f, 0.32f, 1);
        if (view == "front") way = {0, 0.06f, 1};
        else if (view == "side") way = {1, 0.06f, 0};
        else if (view == "back") way = {-0.4f, 0.3f, -1};
        else if (view == "above") way = {0.05f, 1, 0.35f};
        else if (view == "far") way = Vec3(0.45f, 0.25f, 1) * 4.0f;
        if (view == "own") camera->set_position(o.eye), camera->look_at(o.at);
        else camera->set_position(middle + (view == "far" ? way : glm::normalize(way)) * away), camera->look_at(middle);
        for (const std::string& name : o.lights) {
            stage.light(name);
            const bool night = name == "night" || name == "festival";
            for (Lamp* lamp : lamps) lamp->energy = !night ? 0.0f : lamp->cone > 0 ? 1.5f : 4.0f;
            for (MeshInstance* bulb : bulbs) bulb->set_visible(night);
            for (ModelInstance* model : stood) shine(*model, night);
            // Pictures load in the background, so the first frames may lack some.
            for (int frame = 0; frame < (terrain ? 30 : 6); ++frame) {
                do collect_jobs();
                while (waiting_jobs() > 0);
                tree.run_frame(0.016f);
                renderer.draw_frame(tree, o.size, {});
            }
            const std::string path = o.out + "/" + view + "_" + name + ".png";
            if (const FileResult kept = write_file(path, png_bytes(renderer.read_picture(o.size))); !kept)
                std::fprintf(stderr, "%s\n", kept.error.c_str());
            const RenderFigures& f = renderer.figures();
            std::printf("%s  %d objects, %d triangles and %d of shadows, %d calls, plan %.2f ms, drawn in %.1f ms\n", path.c_str(),
                        f.objects, f.triangles, f.shadow_triangles, f.draw_calls, static_cast<double>(f.plan_ms),
                        static_cast<double>(f.draw_ms));
        }
    }
    return 0;
}
