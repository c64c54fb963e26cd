// HtmlView: an HTML document that is drawn into memory, beside the game's own thread. It reads the files that the game
// gives it and nothing else: no other address, no network.
//
// It is a library of its own, on WebKitGTK, built where that is installed. load_html_view() finds it beside the program;
// without it the game goes its usual way. All calls may come from one thread and return at once.
#pragma once

#include "engine/input/raw_event.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

class HtmlView {
public:
    struct Settings {
        std::string document;                                                     // "/ui/nui/view.html"
        std::function<std::optional<std::string>(const std::string&)> read_file;  // by its path in the packaged data; any thread
        std::string extra_script;                                                 // run before all others; for played scripts
    };
    // What has changed since the last one: straight RGBA.
    struct Picture {
        int x = 0, y = 0, width = 0, height = 0;
        std::vector<uint8_t> rgba;
        int whole_width = 0, whole_height = 0;  // of the view; after a change of size all of it comes
    };
    using Values = std::vector<std::pair<std::string, std::string>>;  // by the names that the script calls them

    virtual ~HtmlView() = default;
    virtual bool alive() const = 0;  // its processes have not ended
    virtual void set_size(int width, int height, float scale) = 0;
    // A fixed text of the game's own; what changes from call to call goes along as values.
    virtual void run(const char* script, Values values = {}) = 0;
    virtual std::optional<std::string> take_message() = 0;  // what the document posted to "game", oldest first
    virtual std::optional<Picture> take_picture() = 0;
    virtual void push(const RawEvent& event) = 0;  // positions in its pixels
};

using HtmlViewMaker = HtmlView* (*)(const HtmlView::Settings&);
// nullptr: the library is not there, or there is no screen for it.
std::unique_ptr<HtmlView> load_html_view(const HtmlView::Settings& settings);
bool html_view_available();
