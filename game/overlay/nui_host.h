// NuiHost: who draws the pages of windows: the browser's own document, the desktop's HTML control, a phone's web view.
// One page is seen at a time. Snapshots go there as values, never as script.
#pragma once

#include <memory>
#include <string>

class CanvasTextures;
class SceneTree;

class NuiHost {
public:
    struct Page {
        std::string path;         // "ui/nui/inv/index.html" in the packaged data
        const char* close_id;     // what the page sends when its close key is pressed
        float zoom = 1;           // how large a design pixel is, in those of the page
        int layer = 0;            // of the window
        const std::string* json;  // what there is to see now
    };
    virtual ~NuiHost() = default;

    // False: it is not there yet. A host that waits_for_pages() is asked again for a moment; else the native window opens.
    virtual bool open(const Page& page) = 0;
    virtual bool waits_for_pages() const { return false; }
    virtual bool alive() const { return true; }  // false for good: native windows go on
    virtual void tell(const std::string& json) = 0;
    virtual void hide(bool pointer_back) = 0;  // keyboard, and perhaps pointer, go back to the game
    virtual std::string take() = 0;            // the next thing that the page asks for, oldest first; "": nothing

    // A script's hand in the page (tools/web/nui_hand.js), where one was put there; "" where none was.
    virtual std::string hand(const std::string& call) { return ""; }
};

// Of this platform; nullptr: there is none.
std::unique_ptr<NuiHost> make_nui_host(SceneTree& tree, CanvasTextures& textures);
