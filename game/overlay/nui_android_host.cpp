/*
 * Draws pages in the phone's web view from files copied out of the packaged data. open() is called
 * again until it returns true: it waits for the view to boot, copies the files, loads the page's
 * HTML, and once the page answers ready it hands over the snapshot and the script that links page
 * and game. _loaded, _waits and _visible carry that progress from call to call. Later snapshots go
 * through tell(), and requests come back through take().
 */
#include "game/overlay/nui_android_host.h"

#include "base/files.h"
#include "base/jobs.h"
#include "base/json.h"
#include "base/log.h"
#include "base/text.h"
#include "engine/resources/packaged.h"
#include "game/common/has_page.h"

#include <unordered_map>

namespace {

// STAMP goes before the version in the stamp files, so another text here has all files copied
// again without a new version.
constexpr const char *ROOT = "tb_nui/", *PAGES = "ui/nui", *STAMP = "nui-android-14:";
constexpr const char* PICTURES[] = {"assets/ui/icons", "assets/ui/chrome", "assets/fonts"};

std::string file_of(const std::string& packaged_path) { return user_path(ROOT + packaged_path); }
std::string stamp_of(const char* what) { return file_of(std::string(".stamp_") + what); }

void keep(const std::string& path, const std::string& bytes) {
    make_folders(path.substr(0, path.rfind('/')));
    if (const FileResult written = write_file(path, bytes); !written) log_warning("NUI Android: %s", written.error.c_str());
}

void copy_out(const std::string& folder) {
    for (const std::string& name : packaged().list(folder)) {
        if (name.starts_with(".")) continue;
        const std::string path = folder + "/" + name;
        const auto bytes = packaged().read(path);
        if (!bytes) copy_out(path);  // a folder
        else keep(file_of(path), *bytes);
    }
}

// A whole literal of a script. Two signs that end a line in older ones are no letters of JSON's.
std::string script_text(const std::string& text) {
    std::string literal;
    write_json_text(literal, text);
    // Each sign takes three bytes in UTF-8, hence the 3. The escape put in its place holds no such
    // sign, so searching on from the same spot comes to an end.
    for (const auto& [sign, escaped] : {std::pair("\u2028", "\\u2028"), std::pair("\u2029", "\\u2029")})
        for (size_t at = 0; (at = literal.find(sign, at)) != std::string::npos;) literal.replace(at, 3, escaped);
    return literal;
}

// Files are written whole, so one that is there can be shown.
std::string picture_as_data(const std::string& path) {
    static std::unordered_map<std::string, std::string> kept;
    // An empty entry means not found yet, so a picture still being copied is looked for again at
    // the next call.
    std::string& address = kept[path];
    if (!address.empty()) return address;
    const auto bytes = read_file(file_of(path));
    if (bytes && !bytes->empty()) address = "data:image/png;base64," + base64(*bytes);
    return address;
}

}  // namespace

NuiAndroidHost::NuiAndroidHost(std::unique_ptr<NuiJs> view, std::string version) : _view(std::move(view)), _version(std::move(version)) {
    set_page_pictures(picture_as_data);
    _view->boot();
}

NuiAndroidHost::~NuiAndroidHost() { hide(false); }

void NuiAndroidHost::show(const std::string& command, const std::string& with) { _view->go_on_ui_thread(command + "\n" + with); }

bool NuiAndroidHost::booted() { return _booted || (_booted = _view->go("booted\n") == "1"); }

// Asked again until the page can run its script: only then has it somebody to speak with.
bool NuiAndroidHost::open(const Page& page) {
    if (!booted()) return false;
    unpack();
    if (page.path != _loaded && !load(page)) return false;
    if (_waits) {
        if (_view->go("ready\n") != "1") return false;
        _waits = false;
        // The snapshot is sent at once and the script only queued, so the script finds it there.
        tell(*page.json);
        show("eval",
             "window.__tbNuiJson=" + script_text(*page.json) +
                 ";window.gameLink={ok:1,json:window.__tbNuiJson,act:function(id){try{tbNui.act(id==null?'':String(id))}catch(e){}},"
                 "snap:function(){try{return tbNui.snap()}catch(e){return window.__tbNuiJson||''}}};");
        // load() already counts the page as visible, so this is needed only where hide() came
        // while it was loading.
        if (!_visible) show("show");
    } else if (!_visible) {
        tell(*page.json);
        show("show");
    }
    _visible = true;
    return true;
}

bool NuiAndroidHost::load(const Page& page) {
    const auto text = read_file(file_of(page.path));
    if (!text || text->empty()) {
        log_warning("NUI Android: falta HTML %s", page.path.c_str());
        return false;
    }
    // Set only once the text is read: after a failure the next open() tries the file again.
    _loaded = page.path;
    _waits = _visible = true;
    // The last slash is kept: ui/nui/inv/index.html gives a base that ends in ui/nui/inv/, from
    // which the page's relative addresses start.
    show("base", "file://" + file_of(page.path.substr(0, page.path.rfind('/') + 1)));
    show("html", *text);
    return true;
}

void NuiAndroidHost::tell(const std::string& json) { _view->go("snap\n" + json); }

void NuiAndroidHost::hide(bool) {
    if (std::exchange(_visible, false)) show("hide");
}

std::string NuiAndroidHost::take() { return _booted ? _view->go("take\n") : ""; }

// The pages at once, their pictures in the background. Each is stamped when its last file is written.
void NuiAndroidHost::unpack() {
    if (std::exchange(_unpacked, true)) return;
    const std::string wanted = STAMP + _version;
    const auto current = [&](const char* what) { return read_file(stamp_of(what)).value_or("") == wanted; };
    // Takes its text by value, for the background job may go on after this call has returned.
    const auto stamp = [wanted](const char* what) { keep(stamp_of(what), wanted); };
    if (!current("pages")) {
        copy_out(PAGES);
        stamp("pages");
    }
    if (current("pictures")) return;
    start_job([stamp] {
        for (const char* folder : PICTURES) copy_out(folder);
        stamp("pictures");
    });
}
