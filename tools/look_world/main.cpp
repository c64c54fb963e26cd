// Draws the game's world from named viewpoints at some hours of the day, into PNG files.
//
//   build/look_world --view square,farm --hour 7,12,18,22 --out /tmp/world
//   build/look_world --eye 0,8,30 --at 0,8,0 --hour 12 --event rain
//   build/look_world --view farm --farms 24               with lived-in farms; a view's farm is the one before the eye
//   build/look_world --frames 60                          also measures: the median frame of that many
#include "base/files.h"
#include "base/jobs.h"
#include "base/time.h"
#include "engine/render/camera3d.h"
#include "engine/render/model_instance.h"
#include "engine/render/renderer.h"
#include "engine/resources/load.h"
#include "engine/scene/scene_tree.h"
#include "engine/window/window.h"
#include "game/plots/farm_plots.h"
#include "game/world/sun.h"
#include "game/world/world_environment.h"
#include "game/world/world_scene.h"
#include "server/town.h"
#include "session/plot_mirror.h"

#include <algorithm>
#include <cstdio>
#include <sstream>

namespace {

// A viewpoint: where the camera is and what it looks at. The name is what --view asks for and also
// goes into the file's name. main goes through all chosen views and, for each, all hours, in one
// scene that is built once.
struct View {
    const char* name;
    Vec3 eye, at;
};
// clang-format off
const View VIEWS[] = {
    {"newcomer", {1.2f, 8.4f, 22}, {0, 7.4f, 8}},          // as the camera stands behind a player in the square
    {"square", {10, 9, 27}, {-2, 8.5f, -20}},
    {"west", {-30, 10, 11}, {40, 9, 12}},
    {"north", {4, 9, -18}, {0, 8, 30}},
    {"street", {-26, 8, 62}, {-20, 8, 0}},
    {"farm", {322, 9, 366}, {322, 7, 322}},
    {"farm_to_town", {300, 10, 290}, {0, 8, 0}},
    {"above", {90, 75, 130}, {0, 6, 0}},
    {"land", {250, 60, -250}, {1200, 30, -1000}},
};
// clang-format on

std::vector<std::string> parts_of(const std::string& text) {
    // An empty text gives no parts at all, and then no picture is drawn.
    std::vector<std::string> parts;
    std::stringstream in(text);
    for (std::string part; std::getline(in, part, ',');) parts.push_back(part);
    return parts;
}

// The farms of a fresh town, as its server keeps them.
void add_farms(FarmPlots& plots, int count) {
    std::string error;
    Town town({.farms = count}, Store::open("", error));
    town.pass(2);  // crops get their stages
    PlotMirror mirror;
    for (const Plot& plot : town.plots) {
        Patch<Property> record = Patch<Property>::whole(Property(plot.record));
        // Merged before the mirror is asked for this plot below. Plots without an active owner get
        // only their state and are passed over after that.
        mirror.merge(record);
        plots.site(plot.record.slot_id)->set_state(plot.record.state);
        if (plot.record.state != SlotState::owned_active) continue;
        plots.site(plot.record.slot_id)->set_fence_style(plot.record.fence_style);
        plots.site(plot.record.slot_id)->want(mirror.plot(plot.record.slot_id));
        const Vec3 at = plots.site(plot.record.slot_id)->position();
        std::printf("farm %d at %.0f, %.0f\n", plot.record.slot_id, static_cast<double>(at.x), static_cast<double>(at.z));
    }
}

}  // namespace

int main(int count, char** arguments) {
    std::vector<std::string> views{"square"}, hours{"12"};
    std::string out = "/tmp/world", event;
    IVec2 size{1280, 720};
    View own{"own", {}, {}};
    RenderSettings settings;
    int frames = 0, farms = 0;
    float far_m = 400;
    // Options come in pairs of name and value, so the loop steps by two and stops before a last
    // argument that has no partner. --eye replaces the list of views by "own", and a later --view
    // replaces it again.
    for (int i = 1; i + 1 < count; i += 2) {
        const std::string a = arguments[i], next = arguments[i + 1];
        if (a == "--view") views = parts_of(next);
        else if (a == "--hour") hours = parts_of(next);
        else if (a == "--event") event = next;
        else if (a == "--out") out = next;
        else if (a == "--size") std::sscanf(next.c_str(), "%dx%d", &size.x, &size.y);
        else if (a == "--eye") std::sscanf(next.c_str(), "%f,%f,%f", &own.eye.x, &own.eye.y, &own.eye.z), views = {"own"};
        else if (a == "--at") std::sscanf(next.c_str(), "%f,%f,%f", &own.at.x, &own.at.y, &own.at.z);
        else if (a == "--samples") settings.samples = std::atoi(next.c_str());
        else if (a == "--frames") frames = std::atoi(next.c_str());
        else if (a == "--farms") farms = std::atoi(next.c_str());
        else if (a == "--far") far_m = static_cast<float>(std::atof(next.c_str()));
        else {
            std::fprintf(stderr, "unknown option %s\n", a.c_str());
            return 2;
        }
    }
    std::string error;
    const auto window = Window::open({.size = size, .hidden = true}, error);
    if (!window) {
        std::fprintf(stderr, "%s\n", error.c_str());
        return 1;
    }
    Renderer renderer;
    renderer.set_settings(settings);
    SceneTree tree;
    auto made = std::make_unique<WorldScene>(true);
    // The reference stays good after the scene is moved into the tree, as only the ownership
    // changes hands. Camera, farmer and farms are added before that.
    WorldScene& scene = *made;
    auto* camera = scene.add<Camera3D>("Camera");
    camera->angle = radians(60);
    camera->far_m = far_m;
    camera->make_current();
    auto* farmer = scene.add<ModelInstance>(load<Model>("assets/models/player/men_farm.glb"), "Farmer");
    auto* plots = farms ? scene.add<FarmPlots>() : nullptr;
    if (plots) add_farms(*plots, farms);
    tree.set_scene(std::move(made));
    // The world gets ready over several frames. Only after this loop are the farms told that the
    // ground is there.
    while (!scene.aligned()) {
        collect_jobs();
        tree.run_frame(0.016f);
    }
    if (plots) plots->ground_ready({});

    make_folders(out);
    const Id event_id = Id::of(event);
    for (const std::string& name : views) {
        // Compares the text, since one side is a std::string. A name not in the table is drawn
        // from the own eye, but the file still gets the name that was asked for.
        const View* view = std::find_if(std::begin(VIEWS), std::end(VIEWS), [&](const View& v) { return v.name == name; });
        if (view == std::end(VIEWS)) view = &own;
        camera->set_position(view->eye);
        camera->look_at(view->at);
        const Vec3 way = glm::normalize(view->at - view->eye);
        // Five metres along the view and one to its right, so he does not hide the middle; his
        // height is fixed at 6. For "newcomer" that is about x = 1.77, z = 16.95. His yaw is that
        // of the view itself.
        farmer->set_position({view->eye.x + way.x * 5 - way.z * 1, 6, view->eye.z + way.z * 5 + way.x * 1});
        farmer->set_yaw(std::atan2(way.x, way.z));
        for (const std::string& hour : hours) {
            scene.sun().hold_hour(std::atoi(hour.c_str()), event_id);
            // Eight steps of half a second are four seconds for the sky to reach its new hour.
            // This runs again for each hour, as hold_hour is set anew.
            for (int i = 0; i < 8 || (plots && plots->things_left() > 0); ++i) {  // past the fade, and until all stands
                collect_jobs();
                tree.run_frame(0.5f);
            }
            for (int frame = 0; frame < 40; ++frame) {  // pictures and ground load in the background
                do collect_jobs();
                while (waiting_jobs() > 0);
                tree.run_frame(0.016f);
                // Fourteen of the forty frames are drawn. The last five come one after another,
                // and the picture read below is the very last.
                if (frame % 4 == 0 || frame > 34) renderer.draw_frame(tree, size, {});
            }
            const std::string path = out + "/" + name + "_" + hour + (event.empty() ? "" : "_" + event) + ".png";
            if (const FileResult kept = write_file(path, png_bytes(renderer.read_picture(size))); !kept)
                std::fprintf(stderr, "%s\n", kept.error.c_str());
            std::vector<double> ms;
            // Measured after the file is written, so neither that nor the first loading counts.
            // The figures printed below then belong to the last measured frame and not to the
            // picture.
            for (int i = 0; i < frames; ++i) {
                Stopwatch watch;
                tree.run_frame(0.016f);
                renderer.draw_frame(tree, size, {});
                ms.push_back(watch.ms());
            }
            std::sort(ms.begin(), ms.end());
            const RenderFigures& f = renderer.figures();
            std::printf("%s  %d objects, %d triangles and %d of shadows, %d calls, %d lamps, plan %.2f ms, drawn in %.1f ms", path.c_str(),
                        f.objects, f.triangles, f.shadow_triangles, f.draw_calls, f.lamps, static_cast<double>(f.plan_ms),
                        static_cast<double>(f.draw_ms));
            // Without --frames the list is empty and must not be read. For an even number the
            // upper of the two middle values is taken: index 30 of 60. Unlike a mean, it is hardly
            // moved by a single slow frame.
            if (frames) std::printf(", median frame %.1f ms", ms[ms.size() / 2]);
            std::printf("\n");
        }
    }
    return 0;
}
