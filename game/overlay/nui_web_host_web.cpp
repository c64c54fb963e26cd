// The browser's own document draws the pages, over the canvas: data/ui/nui/nui_overlay.js.
#include "engine/resources/packaged.h"
#include "game/overlay/nui_host.h"

#include <emscripten.h>

#include <cstdlib>

// A packaged picture for the page. Its bytes stay where they are until the next one is asked for.
extern "C" EMSCRIPTEN_KEEPALIVE const char* tillbrook_page_file(const char* path, int* size) {
    static std::string bytes;
    // A path that cannot be read leaves the text empty, so the size is 0 and the script's side
    // answers null instead of an empty picture.
    bytes = packaged().read(path).value_or("");
    *size = static_cast<int>(bytes.size());
    return bytes.data();
}

// clang-format off
EM_JS(int, tb_nui_begin, (), {
    if (!globalThis.__tbNui) return 0;
    const asked = [];
    globalThis.__tbNuiAct = (id) => { asked.push(id); };
    globalThis.__tbNuiTake = () => (asked.length ? stringToNewUTF8(asked.shift()) : 0);
    globalThis.__tbNuiFile = (path) => {
        const name = stringToNewUTF8(path), size = _malloc(4);
        const at = _tillbrook_page_file(name, size), length = HEAP32[size >> 2];
        const bytes = HEAPU8.slice(at, at + length);
        _free(name);
        _free(size);
        return length ? bytes : null;
    };
    return 1;
});
// The state is laid down before open is called, so it is already there for whatever the page reads
// first.
EM_JS(int, tb_nui_open, (const char* path, const char* closeId, double zoom, const char* json), {
    globalThis.__tbNuiJson = UTF8ToString(json);
    return __tbNui.open(UTF8ToString(path), UTF8ToString(closeId), zoom) ? 1 : 0;
});
// The new text replaces the old one before paint runs, or the page would draw what it knew before.
EM_JS(void, tb_nui_tell, (const char* json), {
    globalThis.__tbNuiJson = UTF8ToString(json);
    __tbNui.paint();
});
EM_JS(void, tb_nui_hide, (int pointerBack), { if (pointerBack) __tbNui.release(); else __tbNui.hide(); });
// Gives the oldest press still waiting, as text on the heap that the caller must free, or 0 when
// none waits.
EM_JS(char*, tb_nui_take, (), { return __tbNuiTake(); });
// While the script has set no __tbNuiHand, the answer is 0, which taken turns into an empty
// string.
EM_JS(char*, tb_nui_hand, (const char* call), { return globalThis.__tbNuiHand ? stringToNewUTF8(__tbNuiHand(UTF8ToString(call))) : 0; });
// clang-format on

namespace {

// Takes over text that stringToNewUTF8 has allocated. Null is allowed and gives an empty string,
// as free does nothing with it.
std::string taken(char* text) {
    std::string copy = text ? text : "";
    std::free(text);
    return copy;
}

class NuiWebHost : public NuiHost {
public:
    // Passes 0, so the page is hidden without the release that gives the pointer back.
    ~NuiWebHost() override { tb_nui_hide(0); }
    bool open(const Page& page) override {
        // page.json must not be null here. The C strings need to live only as long as the call,
        // because the script copies them.
        return tb_nui_open(page.path.c_str(), page.close_id, static_cast<double>(page.zoom), page.json->c_str()) != 0;
    }
    bool waits_for_pages() const override { return true; }
    void tell(const std::string& json) override { tb_nui_tell(json.c_str()); }
    void hide(bool pointer_back) override { tb_nui_hide(pointer_back); }
    std::string take() override { return taken(tb_nui_take()); }
    std::string hand(const std::string& call) override { return taken(tb_nui_hand(call.c_str())); }
};

}  // namespace

// nullptr when the document has no __tbNui. NuiView then says it is not available.
std::unique_ptr<NuiHost> make_nui_host(SceneTree&, CanvasTextures&) { return tb_nui_begin() ? std::make_unique<NuiWebHost>() : nullptr; }
