#include "engine/window/page_field.h"

#include <emscripten.h>

static Callback<void(int, const std::string&)> g_typed;
extern "C" EMSCRIPTEN_KEEPALIVE void tillbrook_typed(int erased, const char* text) {
    if (g_typed) g_typed(erased, text);
}

// clang-format off
// It always holds some signs that nobody sees, so that there is something to erase. What differs after the player's
// hand was there is what he typed: most phones' keyboards press no keys.
EM_JS(void, tb_field_open, (const char* type, const char* keys, double x, double y, double width, double height), {
    let field = document.getElementById("typing");
    if (!field) {
        const unseen = "\u200b".repeat(8);
        field = document.createElement("input");
        field.id = "typing";
        for (const name of ["autocomplete", "autocapitalize", "autocorrect", "spellcheck"]) field.setAttribute(name, name == "spellcheck" ? "false" : "off");
        field.style.cssText = "position:fixed;opacity:0;border:0;padding:0;margin:0;font-size:16px;pointer-events:none;outline:none";
        document.body.append(field);
        let before = "";
        let composing = false;
        field.fresh = () => { field.value = before = unseen; };
        const read = () => {
            const now = field.value;
            let same = 0;
            while (same < before.length && same < now.length && before[same] === now[same]) same++;
            const erased = Array.from(before.slice(same)).length;
            const text = stringToNewUTF8(now.slice(same));
            before = now;
            _tillbrook_typed(erased, text);
            _free(text);
            if (!composing && now.length < 4) field.fresh();
        };
        field.addEventListener("input", read);
        field.addEventListener("compositionstart", () => { composing = true; });
        field.addEventListener("compositionend", () => { composing = false; });
    }
    field.type = UTF8ToString(type);
    field.inputMode = UTF8ToString(keys);
    field.style.left = x + "px";
    field.style.top = y + "px";
    field.style.width = width + "px";
    field.style.height = height + "px";
    if (document.activeElement === field) return;
    field.fresh();
    field.focus({preventScroll: true});
});
// clang-format on

namespace page_field {

void open(KeyboardKind kind, const Rect& place) {
    const char* type = kind == KeyboardKind::email ? "email" : kind == KeyboardKind::password ? "password" : "text";
    const char* keys = kind == KeyboardKind::email ? "email" : kind == KeyboardKind::number ? "numeric" : "text";
    tb_field_open(type, keys, place.x, place.y, place.w, place.h);
}

void close() {
    EM_ASM({
        const field = document.getElementById("typing");
        if (field) field.blur();
    });
}

bool is_open() {
    return EM_ASM_INT({ return document.activeElement && document.activeElement.id == "typing" ? 1 : 0; }) != 0;
}

void listen(Callback<void(int, const std::string&)> typed) { g_typed = std::move(typed); }

}  // namespace page_field
