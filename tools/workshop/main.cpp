// The workshop of those who make the game: what is fitted by eye is fitted here, and saved where the game reads it.
//
//   build/workshop vehicle car_07          a page for each kind of work; without one it names them
//   build/workshop vehicle --pictures OUT  draws all of the page's things by day and by night, into one sheet each
//   build/workshop vehicle car_07 --pictures OUT  one thing from all sides, and near by whatever can be moved; "all": each
//
// Right mouse button: turns the view; middle: moves it; wheel: nearer. L: day and night. Page up and down: the thing before
// and after. F: all of it in view. Insert, Delete: a lamp more or less. Ctrl+Z, Ctrl+Y, Ctrl+S.
// While one drags, Shift lays a thing on what one points at, and Alt leaves its twin on the other side where it is.
#include "base/files.h"
#include "base/jobs.h"
#include "base/time.h"
#include "engine/gui/gui.h"
#include "engine/render/renderer.h"
#include "engine/scene/scene_tree.h"
#include "engine/window/window.h"
#include "tools/stage/sheet.h"
#include "tools/workshop/workshop.h"

#include <cstdio>

namespace {

const PageRow* page_named(const std::string& name) {
    for (const PageRow& page : PAGES)
        if (name == page.name) return &page;
    return nullptr;
}

int name_pages() {
    std::printf("build/workshop PAGE [THING]\n");
    for (const PageRow& page : PAGES) std::printf("  %-10s %s\n", page.name, page.about);
    return 2;
}

// Beside the packaged data of this checkout.
std::string home() { return data_folder() + "../content/fitted/"; }

struct Shop {
    std::string error;
    std::unique_ptr<Window> window;
    std::unique_ptr<Renderer> renderer;
    SceneTree tree;
    Gui* gui = nullptr;
    Workshop* workshop = nullptr;
    bool open = true;

    Shop(const PageRow& page, bool hidden) {
        const bool cards = hidden && page.make()->in_town();  // the lobby's are twice as wide as high
        window = Window::open({.title = "Tillbrook's workshop", .size = {1280, cards ? 632 : 800}, .hidden = hidden}, error);
        if (!window) return;
        renderer = std::make_unique<Renderer>();
        auto* input = tree.add_service<Input>();
        gui = tree.add_service<Gui>(*renderer);
        input->set_host(window.get());
        input->push({.kind = RawEvent::Kind::window_size, .position = Vec2(window->size()), .scale = window->pixel_scale()});
        tree.on_phase(Phase::before, [this, input](float) {
            window->poll([input](RawEvent event) { input->push(std::move(event)); });
            collect_jobs();
        });
        input->quit_asked.connect(input, [this] { open = false; });
        workshop = tree.root().add<Workshop>(page, home());
    }
    void frame(float delta_s) {
        tree.run_frame(delta_s);
        renderer->draw_frame(tree, window->size(), gui->draw());
        window->show();
        tree.picture_drawn();
    }
};

// Whatever is still loading has come by the last frame. Lamps need a moment to fade in, the town one to come.
Image picture_of(Shop& shop, bool lamps_come) {
    static bool town_came = false;
    const Stopwatch watch;
    const double wait_ms = shop.workshop->page().in_town() && !std::exchange(town_came, true) ? 4000 : lamps_come ? 700 : 0;
    for (int i = 0; i < 3 || watch.ms() < wait_ms; ++i) {
        do collect_jobs();
        while (waiting_jobs() > 0);
        shop.frame(0.1f);
    }
    return half_as_large(shop.renderer->read_picture(shop.window->size()));
}

bool keep_sheet(const std::vector<Image>& pictures, const std::string& path) {
    const FileResult kept = write_file(path, png_bytes(sheet_of(pictures, std::min(4, static_cast<int>(pictures.size())))));
    std::printf("%s\n", kept ? path.c_str() : kept.error.c_str());
    return bool(kept);
}

bool draw_all(Shop& shop, const std::string& folder) {
    for (const char* light : {"noon", "night"}) {
        const bool night = std::string_view(light) == "night";
        shop.workshop->look_from(night ? 2.6f : 0.6f, 0.3f);  // by night toward what the lamps light
        std::vector<Image> pictures;
        for (const std::string& thing : shop.workshop->page().things()) {
            shop.workshop->open(thing);
            shop.workshop->set_light(light);
            pictures.push_back(picture_of(shop, true));
        }
        if (!keep_sheet(pictures, folder + "/" + light + ".png")) return false;
    }
    return true;
}

bool draw_near(Shop& shop, const std::string& thing, const std::string& folder) {
    shop.workshop->open(thing);
    for (const char* light : {"noon", "night"}) {
        shop.workshop->set_light(light);
        std::vector<Image> pictures;
        for (const float yaw : {0.0f, 0.6f, PI / 2, PI + 0.6f}) {
            shop.workshop->frame_thing();
            shop.workshop->look_from(yaw, yaw == 0.6f ? 0.3f : 0.05f);
            pictures.push_back(picture_of(shop, pictures.empty()));
        }
        for (int handle = 0; handle < static_cast<int>(shop.workshop->handles().size()); ++handle) {
            shop.workshop->look_near(handle);
            pictures.push_back(picture_of(shop, false));
        }
        if (!keep_sheet(pictures, folder + "/" + thing + "_" + light + ".png")) return false;
    }
    return true;
}

int draw(Shop& shop, const std::string& thing, const std::string& folder) {
    make_folders(folder);
    shop.workshop->show_tools(false);
    if (thing.empty()) return draw_all(shop, folder) ? 0 : 1;
    for (const std::string& one : shop.workshop->page().things())
        if ((thing == "all" || thing == one) && !draw_near(shop, one, folder)) return 1;
    return 0;
}

}  // namespace

int main(int count, char** arguments) {
    const PageRow* page = count > 1 ? page_named(arguments[1]) : nullptr;
    if (!page) return name_pages();
    std::string thing = count > 2 ? arguments[2] : "", folder;
    if (count > 3 && std::string_view(arguments[count - 2]) == "--pictures") {
        folder = arguments[count - 1];
        if (count == 4) thing.clear();
    } else if (thing == "--pictures") {
        return name_pages();
    }
    Shop shop(*page, !folder.empty());
    if (!shop.window) return std::fprintf(stderr, "%s\n", shop.error.c_str()), 1;
    if (!shop.workshop->open(!folder.empty() && thing == "all" ? "" : thing)) {
        std::fprintf(stderr, "there is no %s called %s; there are:\n", page->name, thing.c_str());
        for (const std::string& one : shop.workshop->page().things()) std::fprintf(stderr, "  %s\n", one.c_str());
        return 2;
    }
    if (!folder.empty()) return draw(shop, thing, folder);
    for (int64_t before = time_us(); shop.open;) {
        const int64_t now = time_us();
        shop.frame(static_cast<float>(now - std::exchange(before, now)) / 1e6f);
    }
    shop.workshop->keep_drafts();
    return 0;
}
