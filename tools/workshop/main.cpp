// The workshop of those who make the game: what is fitted by eye is fitted here, and saved where the game reads it.
//
//   build/workshop vehicle car_07          a page for each kind of work; without one it names them
//   build/workshop vehicle --pictures OUT  draws all of the page's things by day and by night, into one sheet each
//
// Right mouse button: turns the view; middle: moves it; wheel: nearer. L: day and night. Page up and down: the thing before
// and after. F: all of it in view. Insert, Delete: a lamp more or less. Ctrl+Z, Ctrl+Y, Ctrl+S.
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
        window = Window::open({.title = "Tillbrook's workshop", .size = {1280, 800}, .hidden = hidden}, error);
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

// Whatever is still loading has come by the last frame, and lamps have faded in.
Image picture_of(Shop& shop) {
    const Stopwatch watch;
    for (int i = 0; i < 6 || watch.ms() < 700; ++i) {
        do collect_jobs();
        while (waiting_jobs() > 0);
        shop.frame(0.1f);
    }
    return shop.renderer->read_picture(shop.window->size());
}

int draw_all(Shop& shop, const std::string& folder) {
    make_folders(folder);
    shop.workshop->show_tools(false);
    for (const char* light : {"noon", "night"}) {
        const bool night = std::string_view(light) == "night";
        shop.workshop->look_from(night ? 2.6f : 0.6f, 0.3f);  // by night toward what the lamps light
        std::vector<Image> pictures;
        for (const std::string& thing : shop.workshop->page().things()) {
            shop.workshop->open(thing);
            shop.workshop->set_light(light);
            pictures.push_back(half_as_large(picture_of(shop)));
        }
        const std::string path = folder + "/" + light + ".png";
        if (const FileResult kept = write_file(path, png_bytes(sheet_of(pictures, std::min(4, static_cast<int>(pictures.size()))))); !kept)
            return std::fprintf(stderr, "%s\n", kept.error.c_str()), 1;
        std::printf("%s\n", path.c_str());
    }
    return 0;
}

}  // namespace

int main(int count, char** arguments) {
    const PageRow* page = count > 1 ? page_named(arguments[1]) : nullptr;
    if (!page) return name_pages();
    const std::string thing = count > 2 ? arguments[2] : "";
    const bool draws = thing == "--pictures";
    if (draws && count < 4) return name_pages();
    Shop shop(*page, draws);
    if (!shop.window) return std::fprintf(stderr, "%s\n", shop.error.c_str()), 1;
    if (!shop.workshop->open(draws ? "" : thing)) {
        std::fprintf(stderr, "there is no %s called %s; there are:\n", page->name, thing.c_str());
        for (const std::string& one : shop.workshop->page().things()) std::fprintf(stderr, "  %s\n", one.c_str());
        return 2;
    }
    if (draws) return draw_all(shop, arguments[3]);
    for (int64_t before = time_us(); shop.open;) {
        const int64_t now = time_us();
        shop.frame(static_cast<float>(now - std::exchange(before, now)) / 1e6f);
    }
    shop.workshop->keep_drafts();
    return 0;
}
