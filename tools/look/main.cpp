// The workbench: draws models, a whole scene or the town itself, in any light, into PNG files.
//
//   build/look assets/models/crops/WheatPlant_03.glb                      one model, beside a farmer
//   build/look --view front,above --light noon,night --out /tmp/look X.glb Y.glb
//   build/look --scene my_scene.txt --eye 8,9,14 --at 0,7,0               lines: path x y z [yaw_deg] [scale, or its three parts]
//                                                                         or: lamp x y z range, lit by night
//                                                                         or: headlamp x y z yaw_deg [bulb], likewise
//                                                                         or: moving path x y z yaw scale clip seconds
//                                                                         or: without ENDING ..., parts of the model before
//   build/look --town --eye 0,9.5,24 --at 0,9,-20 --light dusk            the land and the town as the game has them
//   build/look --farms 24 --eye 406,14,372 --at 406,7,322                 likewise, with so many lived-in farms
//   build/look --show X.glb                                               turning in a window, until it is closed
//   build/look --data /tmp/new/data ...                                   other packaged data than the project's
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
#include "engine/scene/scene_tree.h"
#include "engine/window/window.h"
#include "game/plots/farm_plots.h"
#include "game/world/world_environment.h"
#include "game/world/world_scene.h"
#include "server/town.h"
#include "session/plot_mirror.h"
#include "tools/stage/stage.h"

#include <cstdio>
#include <sstream>

namespace {

// What the command line asks for, filled by read_options and then only read. Each view is drawn in
// each light, so two views and three lights give six files. Without options that is one picture,
// "player" at "noon".
struct Options {
    std::vector<std::string> models, views{"player"}, lights{"noon"};
    std::string scene, out = "/tmp/look";
    IVec2 size{1280, 720};
    Vec3 eye{0}, at{0};
    int farms = 0;
    bool own_eye = false, town = false, show = false;
    RenderSettings settings;
};

// Splits at commas. An empty text gives an empty list, and "a,,b" gives three parts with an empty
// one between.
std::vector<std::string> parts_of(const std::string& text) {
    std::vector<std::string> parts;
    std::stringstream in(text);
    for (std::string part; std::getline(in, part, ',');) parts.push_back(part);
    return parts;
}

// Numbers that are missing stay 0, so "8,9" is the point 8, 9, 0.
Vec3 point_of(const std::string& text) {
    Vec3 p(0);
    std::sscanf(text.c_str(), "%f,%f,%f", &p.x, &p.y, &p.z);
    return p;
}

// Goes through the arguments once, from left to right, so the later of two equal options wins.
// False means an unknown option, already reported; main then ends with 2. The data folder is set
// right here, before main loads anything. --farms also turns the town on, as farms need its
// ground, and --cascades sets the size of the shadows as well.
bool read_options(int count, char** arguments, Options& o) {
    bool views_given = false;
    for (int i = 1; i < count; ++i) {
        const std::string a = arguments[i];
        const std::string next = i + 1 < count ? arguments[i + 1] : "";
        if (a == "--view") o.views = parts_of(next), views_given = true, ++i;
        else if (a == "--light") o.lights = parts_of(next), ++i;
        else if (a == "--out") o.out = next, ++i;
        else if (a == "--data") set_data_folder(next + "/"), ++i;
        else if (a == "--scene") o.scene = next, ++i;
        else if (a == "--size") std::sscanf(next.c_str(), "%dx%d", &o.size.x, &o.size.y), ++i;
        else if (a == "--eye") o.eye = point_of(next), o.own_eye = true, ++i;
        else if (a == "--at") o.at = point_of(next), ++i;
        else if (a == "--farms") o.farms = std::atoi(next.c_str()), o.town = true, ++i;
        else if (a == "--samples") o.settings.samples = std::atoi(next.c_str()), ++i;
        else if (a == "--triangles") o.settings.triangle_budget = std::atoi(next.c_str()), ++i;
        else if (a == "--cascades") o.settings.cascades = std::atoi(next.c_str()), o.settings.shadow_size = 2048, ++i;
        else if (a == "--glow") o.settings.glow = true;
        else if (a == "--shade") o.settings.ambient_shade = true;
        else if (a == "--town") o.town = true;
        else if (a == "--show") o.show = true;
        else if (a[0] != '-') o.models.push_back(a);
        else return std::fprintf(stderr, "unknown option %s\n", a.c_str()), false;
    }
    // Decided after all arguments are read, so the order of --eye and --view does not matter.
    // Views that were asked for by name win over the own eye, which can still be listed among them
    // as "own".
    if (o.own_eye && !views_given) o.views = {"own"};
    return true;
}

// What glows by night: bulbs, lit windows.
void shine(ModelInstance& model, bool on) {
    // Only surfaces whose material is named "glow" are touched. A part may have no mesh, which the
    // inner loop checks before it counts surfaces.
    for (int part = 0; part < model.part_count(); ++part) {
        const MeshPtr& mesh = model.model()->parts[part].mesh;
        for (int s = 0; mesh && s < static_cast<int>(mesh->surfaces.size()); ++s) {
            // A copy: the changed look is set as an override on this one instance, and the loaded
            // model, which others may share, stays as it is. By day the energy is set to 0, so the
            // same call also puts the light out again.
            Material look = model.material(part, s);
            if (look.name != "glow") continue;
            look.emission = {1, 0.72f, 0.34f};
            look.emission_energy = on ? 1.1f : 0;
            model.set_surface_override(part, s, look);
        }
    }
}

// What was put onto the stage.
class Things {
public:
    explicit Things(World3D& world) : _world(world) {}
    // Grows with each model that is put up, and aim() later frames it. Lamps do not count, so a
    // lamp far off does not push the camera away.
    Box3 box;

    void stand(const std::string& path, const Transform& place) {
        auto* model = _models.emplace_back(_world.add<ModelInstance>(load<Model>(path)));
        model->set_transform(place);
        // After the transform is set, since these are bounds in the world and not the model's own.
        box.add(model->world_bounds());
    }

    // Shows a model at one moment of one of its own clips. The rig holds the bones and the body
    // hangs below it, so the place is given to the rig alone. Such a model is not kept in _models,
    // so neither hide_parts nor light reaches it.
    void stand_in_clip(const std::string& path, const Transform& place, const std::string& clip, float seconds) {
        const ModelPtr model = load<Model>(path);
        Rig* rig = _world.add<Rig>(model);
        rig->set_transform(place);
        auto* body = rig->add<ModelInstance>(model);
        // Each skin gets its own callback, through which the rig passes bone matrices to the body
        // whenever it is posed. It holds a plain pointer to the body, which therefore has to live
        // as long as the rig calls it.
        for (int skin = 0; skin < static_cast<int>(model->skins.size()); ++skin)
            rig->bend(body, *model, skin, [body, skin](std::span<const Mat4> bones) { body->set_skin_matrices(skin, bones); });
        rig->clips().add_library("own", model);
        // Time stands still for this rig, so the frames drawn later do not move the clip on from
        // the moment chosen here.
        rig->set_rate(0);
        if (rig->clips().play("own/" + clip, {.blend_s = 0})) rig->clips().jump_to(seconds);
        else std::fprintf(stderr, "%s has no clip %s\n", path.c_str(), clip.c_str());
        // Before the bounds are taken, so that they can follow the pose. It also runs when the
        // clip was not found, so the model still stands there after the message.
        rig->pose_now();
        box.add(body->world_bounds());
    }

    void add_lamp(const Vec3& at, float range_m) {
        Lamp* lamp = _lamps.emplace_back(_world.add<Lamp>());
        lamp->set_position(at);
        lamp->range_m = range_m;
        lamp->color = {1, 0.78f, 0.46f};
    }

    // A lamp with a cone, turned to its yaw and then tilted by 0.178 rad, about ten degrees,
    // around its own x axis. The yaw is in radians here; read_line converts it.
    void add_headlamp(const Vec3& at, float yaw, float bulb_radius) {
        Lamp* lamp = _lamps.emplace_back(_world.add<Lamp>());
        lamp->set_position(at);
        lamp->set_rotation(from_yaw(yaw) * glm::angleAxis(0.178f, Vec3(1, 0, 0)));
        lamp->range_m = 28;
        lamp->cone = radians(35);
        lamp->color = {1, 0.94f, 0.78f};
        // No radius, no disc: the lamp alone gives light, for models that already have a lens of
        // their own.
        if (bulb_radius <= 0) return;
        Material glow;
        glow.color = {1, 0.95f, 0.75f};
        glow.unlit = true;
        auto* bulb = _bulbs.emplace_back(_world.add<MeshInstance>(cylinder_mesh(bulb_radius, bulb_radius, 0.02f, 16), glow, "Bulb"));
        bulb->set_position(at);
        // The flat cylinder is turned by a quarter, so its round face looks along the yaw and not
        // up. The lamp's small tilt is left out here.
        bulb->set_rotation(from_yaw(yaw) * glm::angleAxis(PI / 2, Vec3(1, 0, 0)));
    }

    // Of the model that was put there last.
    void hide_parts(std::string_view ending) {
        // Compares only the end of the name, so one word can hide several parts. With no model put
        // up yet, nothing happens.
        for (int part = 0; !_models.empty() && part < _models.back()->part_count(); ++part)
            if (_models.back()->model()->parts[static_cast<size_t>(part)].name.ends_with(ending)) _models.back()->show_part(part, false);
    }

    // One line of a scene file, whose first word decides how the rest is read. Empty lines, lines
    // starting with # and lines without three coordinates are skipped without a message. Words
    // missing at the end leave the defaults set here, so a model with only a place gets yaw 0 and
    // scale 1.
    void read_line(const std::string& line) {
        std::stringstream words(line);
        std::string what, path, clip;
        Vec3 at(0);
        float yaw = 0, scale = 1, up = 0, deep = 0;
        if (!(words >> what) || what[0] == '#') return;
        // Has to be asked before the coordinates are read, as this line has none. It acts on the
        // model put up before it, so its place in the file matters.
        if (what == "without") {
            for (std::string ending; words >> ending;) hide_parts(ending);
            return;
        }
        // Here the path is the second word; for a plain model the first word is the path itself.
        if (what == "moving") words >> path;
        if (!(words >> at.x >> at.y >> at.z)) return;
        if (what == "lamp") {
            float range_m = 0;
            words >> range_m;
            return add_lamp(at, range_m);
        }
        if (what == "headlamp") {
            float bulb = 0;
            words >> yaw >> bulb;
            return add_headlamp(at, radians(yaw), bulb);
        }
        words >> yaw >> scale;
        if (what == "moving") {
            float seconds = 0;
            words >> clip >> seconds;
            return stand_in_clip(path, {at, from_yaw(radians(yaw)), Vec3(scale)}, clip, seconds);
        }
        words >> up >> deep;
        // One number scales all three directions, and two more replace height and depth: "2 3" at
        // the end gives 2, 3, 2. A 0 counts as not given.
        stand(what, {at, from_yaw(radians(yaw)), {scale, up ? up : scale, deep ? deep : scale}});
    }

    void light(bool night) {
        // A cone tells headlamps from plain lamps: 1.5 for them, 4 for the others, and 0 for both
        // by day. main calls this again for each light, so it has to set both states.
        for (Lamp* lamp : _lamps) lamp->energy = !night ? 0.0f : lamp->cone > 0 ? 1.5f : 4.0f;
        for (MeshInstance* bulb : _bulbs) bulb->set_visible(night);
        for (ModelInstance* model : _models) shine(*model, night);
    }

private:
    World3D& _world;
    std::vector<ModelInstance*> _models;
    std::vector<Lamp*> _lamps;
    std::vector<MeshInstance*> _bulbs;
};

// The farms of a fresh town, as its server keeps them.
void add_farms(World3D& world, int count) {
    std::string error;
    Town town({.farms = count}, Store::open("", error));
    town.wake();
    town.pass(2);  // crops get their stages
    auto* plots = world.add<FarmPlots>();
    PlotMirror mirror;
    for (const Plot& plot : town.plots) {
        // The mirror takes the whole record first, as it is asked for the same plot further down.
        Patch<Property> record = Patch<Property>::whole(Property(plot.record));
        mirror.merge(record);
        PlotSite* site = plots->site(plot.record.slot_id);
        site->set_state(plot.record.state);
        // Plots that nobody runs get only their state; fence and contents are for active farms.
        if (plot.record.state != SlotState::owned_active) continue;
        site->set_fence_style(plot.record.fence_style);
        site->want(mirror.plot(plot.record.slot_id));
        const Vec3 at = site->position();
        std::printf("farm %d at %.0f, %.0f\n", plot.record.slot_id, static_cast<double>(at.x), static_cast<double>(at.z));
    }
    // Comes after the loop, when each plot already has its state and wishes.
    plots->ground_ready({});
}

void wait_for_town(SceneTree& tree) {
    auto* town = dynamic_cast<WorldScene*>(tree.scene());
    // The cast gives null when the scene is not the game's world, as it may be on the meadow, and
    // then there is nothing to wait for.
    while (town && !town->aligned()) {
        collect_jobs();
        tree.run_frame(0.016f);
    }
}

// Places the camera for a named view. All but "own" look at the middle of the box from a fixed
// direction, and a name not known here gets the slanted one that "player" uses.
void aim(Camera3D& camera, const std::string& view, const Options& o, const Box3& box) {
    if (view == "own") {
        camera.set_position(o.eye);
        return camera.look_at(o.at);
    }
    const Vec3 size = box.empty() ? Vec3(2) : box.size();
    // The farthest reaching side decides, height counting most. A cube of 1 m gives 1.35, not
    // 0.75. At least 1.2 is taken, so the camera stays off tiny things, and half the depth is
    // added because the front of the thing is nearer than its middle.
    const float away = std::max({size.x * 0.75f, size.y * 1.35f, size.z * 0.75f, 1.2f}) / std::tan(camera.angle / 2) * 0.62f + size.z / 2;
    Vec3 way(0.45f, 0.32f, 1);
    if (view == "front") way = {0, 0.06f, 1};
    else if (view == "side") way = {1, 0.06f, 0};
    else if (view == "back") way = {-0.4f, 0.3f, -1};
    else if (view == "above") way = {0.05f, 1, 0.35f};
    else if (view == "far") way = Vec3(0.45f, 0.25f, 1) * 4.0f;
    // For "far" the direction keeps its length of about 4.5, so the camera stands that many times
    // farther away; the others are brought to length 1.
    camera.set_position(box.center() + (view == "far" ? way : glm::normalize(way)) * away);
    camera.look_at(box.center());
}

// Until the window is closed.
void turn_in_window(Window& window, Renderer& renderer, SceneTree& tree, Camera3D& camera, const Vec3& middle, float away) {
    int64_t before = time_us();
    float turn = 0;
    for (bool open = true; open;) {
        const int64_t now = time_us();
        // exchange hands back the old time and keeps the new one in a single step, so no time is
        // lost between two frames.
        const float delta_s = static_cast<float>(now - std::exchange(before, now)) / 1e6f;
        // Several events may come in one poll. With &= a later one cannot open again what an
        // earlier one closed.
        window.poll(
            [&](RawEvent e) { open &= e.kind != RawEvent::Kind::quit && !(e.kind == RawEvent::Kind::key && e.place == Key::escape); });
        // 0.3 rad a second, so a full turn takes about 21 seconds at any frame rate.
        turn += delta_s * 0.3f;
        camera.set_position(middle + Vec3(std::sin(turn), 0.35f, std::cos(turn)) * away);
        camera.look_at(middle);
        collect_jobs();
        tree.run_frame(delta_s);
        renderer.draw_frame(tree, window.size(), {});
        window.show();
    }
}

void keep_picture(Renderer& renderer, SceneTree& tree, const Options& o, const std::string& path) {
    // Pictures and ground load in the background, so the first frames may lack some; lamps of the town fade in.
    const FarmPlots* farms = FarmPlots::of(tree.scene());
    // Farms may need more frames than the fixed number, so the loop goes on until none of their
    // things is left to put up.
    for (int frame = 0; frame < (o.town ? 40 : 6) || (farms && farms->things_left() > 0); ++frame) {
        do collect_jobs();
        while (waiting_jobs() > 0);
        // For the town the first eight frames take half a second each. That is four seconds of
        // fading in eight frames; small steps follow.
        tree.run_frame(o.town && frame < 8 ? 0.5f : 0.016f);
        renderer.draw_frame(tree, o.size, {});
    }
    if (const FileResult kept = write_file(path, png_bytes(renderer.read_picture(o.size))); !kept)
        std::fprintf(stderr, "%s\n", kept.error.c_str());
    const RenderFigures& f = renderer.figures();
    std::printf("%s  %d objects, %d triangles and %d of shadows, %d calls, plan %.2f ms, drawn in %.1f ms\n", path.c_str(), f.objects,
                f.triangles, f.shadow_triangles, f.draw_calls, static_cast<double>(f.plan_ms), static_cast<double>(f.draw_ms));
}

}  // namespace

int main(int count, char** arguments) {
    Options o;
    if (!read_options(count, arguments, o)) return 2;
    std::string error;
    const auto window = Window::open({.size = o.size, .hidden = !o.show}, error);
    if (!window) return std::fprintf(stderr, "%s\n", error.c_str()), 1;
    Renderer renderer;
    renderer.set_settings(o.settings);
    SceneTree tree;
    // The ground is chosen once, here. The town has to be aligned before farms are added to it.
    Stage stage(tree, o.town ? Stage::Ground::town : Stage::Ground::meadow);
    stage.environment->set_performance_mode(false);
    wait_for_town(tree);
    if (o.farms > 0) add_farms(*stage.world, o.farms);

    Things things(*stage.world);
    // A scene file that cannot be read counts as an empty one, and the models from the command
    // line are still drawn.
    std::stringstream scene(o.scene.empty() ? "" : read_file(o.scene).value_or(""));
    for (std::string line; std::getline(scene, line);) things.read_line(line);
    float x = 0;  // in a row, the farmer first
    for (const std::string& path : o.models) {
        const Box3 own = load<Model>(path)->bounds();
        // Shifts the model so that its left edge, not its origin, lies at x. With low.x = -0.5 and
        // a width of 1 it stands at 0.5 and fills 0 to 1; the next begins at 1.4. The four numbers
        // are the rotation that turns nothing, w first.
        things.stand(path, {{x - own.low.x, 0, 0}, {1, 0, 0, 0}, Vec3(1)});
        x += own.size().x + 0.4f;
    }
    if (!o.models.empty()) {
        stage.person(Gender::male, {-0.9f, 0, 0});
        // The farmer's box is given by hand, 1.8 m high, so that he is in the picture next to the
        // models. With a scene file alone he is not added.
        things.box.add(Box3{{-1.2f, 0, -0.3f}, {-0.6f, 1.8f, 0.3f}});
    }

    if (o.show) {
        stage.light(o.lights[0]);
        // With an own eye only its distance from the point looked at is used, as the camera goes
        // round that point. Otherwise the distance comes from the box's diagonal.
        const Vec3 middle = o.own_eye ? o.at : things.box.center();
        const float away = o.own_eye ? glm::distance(o.eye, o.at) : glm::length(things.box.size()) * 1.6f + 1;
        turn_in_window(*window, renderer, tree, *stage.camera, middle, away);
        return 0;
    }
    make_folders(o.out);
    for (const std::string& view : o.views) {
        aim(*stage.camera, view, o, things.box);
        for (const std::string& light : o.lights) {
            stage.light(light);
            // After stage.light, which decides whether it is night.
            things.light(stage.night());
            keep_picture(renderer, tree, o, o.out + "/" + view + "_" + light + ".png");
        }
    }
    return 0;
}
