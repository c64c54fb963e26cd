#include "engine/html_view/html_view.h"

#include "base/files.h"

#include <cstdlib>
#include <dlfcn.h>

// Loaded once and for the whole run: its threads go on.
static HtmlViewMaker maker() {
    static const auto found = [] {
        if (!std::getenv("DISPLAY") && !std::getenv("WAYLAND_DISPLAY")) return HtmlViewMaker{};
        void* library = dlopen((program_folder() + "libtillbrook_html.so").c_str(), RTLD_NOW | RTLD_LOCAL);
        return library ? reinterpret_cast<HtmlViewMaker>(dlsym(library, "tillbrook_html_view")) : nullptr;
    }();
    return found;
}

bool html_view_available() { return file_exists(program_folder() + "libtillbrook_html.so") && maker(); }

std::unique_ptr<HtmlView> load_html_view(const HtmlView::Settings& settings) {
    const HtmlViewMaker make = maker();
    return std::unique_ptr<HtmlView>(make ? make(settings) : nullptr);
}
