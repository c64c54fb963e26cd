#include "engine/html_view/html_view.h"

#include "base/files.h"

#include <dlfcn.h>
#include <cstdlib>

// Loaded once and for the whole run: its threads go on. It lies beside the program, or above it as for tests.
static HtmlViewMaker maker() {
    static const HtmlViewMaker found = [] {
        void* library = nullptr;
        if (std::getenv("DISPLAY") || std::getenv("WAYLAND_DISPLAY"))
            for (const char* folder : {"", "../"})
                if (const std::string path = program_folder() + folder + "libtillbrook_html.so"; !library && file_exists(path))
                    library = dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL);
        return library ? reinterpret_cast<HtmlViewMaker>(dlsym(library, "tillbrook_html_view")) : nullptr;
    }();
    return found;
}

bool html_view_available() { return maker() != nullptr; }

std::unique_ptr<HtmlView> load_html_view(const HtmlView::Settings& settings) {
    const HtmlViewMaker make = maker();
    return std::unique_ptr<HtmlView>(make ? make(settings) : nullptr);
}
