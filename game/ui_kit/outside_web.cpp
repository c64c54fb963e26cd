/*
 * Carries the game's requests out to the browser through inline JavaScript, and brings back one
 * piece of news: whether the page is hidden. What must last between calls sits on globalThis under
 * names that begin with __tb; some of these are flags that keep a listener from being added twice.
 * The fullscreen toggle exists only once install_fullscreen_key() has run, so a toggle asked for
 * earlier does nothing. Hidden news takes the way back through an exported C function to the one
 * stored callback.
 */
#include "game/ui_kit/outside.h"

#include <emscripten.h>

// The name under which the page finds the game's answer to its being hidden.
static Callback<void(bool)> g_hidden;
// Called from JavaScript only, so it needs KEEPALIVE to survive linking and extern "C" to be found
// there as _tillbrook_page_hidden. News that comes before a callback is set is dropped.
extern "C" EMSCRIPTEN_KEEPALIVE void tillbrook_page_hidden(int hidden) {
    if (g_hidden) g_hidden(hidden != 0);
}

// clang-format off
EM_JS(int, tb_leave_page, (const char* home), {
    if (typeof window === "undefined") return 0;
    const address = UTF8ToString(home);
    let embedded = true;
    try { embedded = !!window.top && window.top !== window.self; } catch (e) {}
    if (embedded) try { window.parent.postMessage({source: "tillbrook", type: "exit", href: "/"}, "*"); } catch (e) {}
    if (!address) return 0;
    if (!embedded) window.location.assign(address);
    else try { window.top.location.href = address; } catch (e) {}
    return 1;
});

// The whole page goes fullscreen, not the canvas alone, so that what lies over the canvas stays to be seen. Escape is
// kept for the game while it is.
EM_JS(void, tb_install_fullscreen, (), {
    if (globalThis.__tbFsKeyHooked || typeof document === "undefined") return;
    globalThis.__tbFsKeyHooked = true;
    const now = () => document.fullscreenElement || document.webkitFullscreenElement;
    const lock = () => {
        const keyboard = navigator.keyboard;
        if (keyboard && keyboard.lock) { const asked = keyboard.lock(["Escape"]); if (asked && asked.catch) asked.catch(() => {}); }
    };
    globalThis.__tbToggleFs = () => {
        if (!globalThis.__tbFsHooked) {
            // The flag makes these listeners join once, at the first toggle, however often
            // fullscreen is switched afterwards.
            globalThis.__tbFsHooked = true;
            globalThis.__tbWantFs = false;
            // The event tells of both entering and leaving; the Escape lock is asked for only when
            // the page is fullscreen afterwards.
            const changed = () => { if (now()) lock(); };
            document.addEventListener("fullscreenchange", changed);
            document.addEventListener("webkitfullscreenchange", changed);
            // Listens in the capture phase, so a handler further down that stops the event cannot
            // hide Escape from it.
            document.addEventListener("keydown", (e) => { if (e.key === "Escape" && now()) lock(); }, true);
        }
        if (now()) {
            globalThis.__tbWantFs = false;
            // Escape goes back to the browser before fullscreen ends; the lock is of use only
            // while the page fills the screen.
            if (navigator.keyboard && navigator.keyboard.unlock) navigator.keyboard.unlock();
            // Some browsers know the method by a prefixed name only. It is called with document as
            // its this, which a method taken off its object has lost.
            const leave = document.exitFullscreen || document.webkitExitFullscreen || document.msExitFullscreen;
            if (leave) leave.call(document);
            return;
        }
        globalThis.__tbWantFs = true;
        const root = document.documentElement;
        const enter = root.requestFullscreen || root.webkitRequestFullscreen || root.msRequestFullscreen;
        const asked = enter && enter.call(root);
        if (asked && asked.then) asked.then(lock, () => { globalThis.__tbWantFs = false; });
        else lock();
    };
    document.addEventListener("keydown", (e) => {
        if (e.repeat || !(e.key === "F11" || (e.key === "Enter" && e.altKey))) return;
        e.preventDefault();
        __tbToggleFs();
    }, true);
});

// A repeated call replaces the handler but adds no second listener: the listener looks
// __tbBgThrottle up each time it fires. A page that is already hidden is reported at once, but
// only by the call that installs the listener.
EM_JS(void, tb_watch_hidden, (), {
    globalThis.__tbBgThrottle = (hidden) => _tillbrook_page_hidden(hidden ? 1 : 0);
    if (globalThis.__tbBgHooked || typeof document === "undefined") return;
    globalThis.__tbBgHooked = true;
    document.addEventListener("visibilitychange", () => __tbBgThrottle(document.hidden));
    if (document.hidden) __tbBgThrottle(true);
});
// clang-format on

namespace outside {

bool open_address(const std::string& address) {
    return EM_ASM_INT(
               {
                   if (typeof window == "undefined") return 0;
                   window.open(UTF8ToString($0), "_blank", "noopener,noreferrer");
                   return 1;
               },
               address.c_str()) != 0;
}

// False without a window or with an empty address. Inside a frame the parent page is sent the exit
// message first, even if the address is empty, and then the top window is pointed at the address.
// A browser that forbids this throws; the error is swallowed and the answer is still true.
bool leave_page(const std::string& home_page) { return tb_leave_page(home_page.c_str()) != 0; }

// Gives the content to the player as a download, by a click on a link that is never put into the
// page. slice copies the bytes out of the program's memory, so the Blob does not depend on the
// string after the return, and the length passed along lets the content hold zero bytes. The
// object URL lives for another minute, so that the download has time to read it, and is then given
// back.
bool hand_over(const std::string& name, const char* type, const std::string& content) {
    return EM_ASM_INT(
               {
                   if (typeof document == "undefined") return 0;
                   const link = document.createElement("a");
                   link.href = URL.createObjectURL(new Blob([HEAPU8.slice($2, $2 + $3)], {
                       type:
                           UTF8ToString($1)
                   }));
                   link.download = UTF8ToString($0);
                   link.click();
                   setTimeout(
                       function() { URL.revokeObjectURL(link.href); }, 60000);
                   return 1;
               },
               name.c_str(), type, content.data(), static_cast<int>(content.size())) != 0;
}

void unlock_audio() {
    EM_ASM({
        if (typeof globalThis.__tbUnlockAudio == "function") __tbUnlockAudio();
    });
}

void arm_voice() {
    EM_ASM({
        if (globalThis.tbVoiceRtc && typeof tbVoiceRtc.arm == "function") tbVoiceRtc.arm();
    });
}

// May be called again: the flag __tbFsKeyHooked lets the key listener and the toggle be set up
// once only.
void install_fullscreen_key() { tb_install_fullscreen(); }

void reload_page() {
    EM_ASM({
        if (typeof window != "undefined") window.location.reload();
    });
}

// A plain, case-sensitive search in the query part of the address: the word "dev" is also found in
// "?device=1".
bool page_asked_for(const char* word) {
    return EM_ASM_INT({ return typeof window != "undefined" && window.location.search.includes(UTF8ToString($0)) ? 1 : 0; }, word) != 0;
}

// Browsers grant fullscreen only as an answer to something the user did, so call this from the
// handling of a key or a click.
void toggle_page_fullscreen() {
    EM_ASM({
        if (typeof globalThis.__tbToggleFs == "function") __tbToggleFs();
    });
}

bool page_fullscreen() {
    return EM_ASM_INT(
               { return typeof document != "undefined" && (document.fullscreenElement || document.webkitFullscreenElement) ? 1 : 0; }) != 0;
}

bool page_can_fill_screen() {
    return EM_ASM_INT({
               const root = document.documentElement;
               return root.requestFullscreen || root.webkitRequestFullscreen || root.msRequestFullscreen ? 1 : 0;
           }) != 0;
}

// The callback is stored first, because tb_watch_hidden() may call it before it returns, when the
// page is hidden already.
void tell_when_hidden(Callback<void(bool)> hidden) {
    g_hidden = std::move(hidden);
    tb_watch_hidden();
}

}  // namespace outside
