// The browser's canvas as a window. The page owns the element "#canvas"; its size follows the page.
#include "engine/window/page_field.h"
#include "engine/window/window.h"

#include <emscripten.h>
#include <emscripten/html5.h>

#include <cstring>

namespace {

constexpr const char* CANVAS = "#canvas";
constexpr float TAP_REACH = 12;  // a finger that went farther did not tap

// The place of a key by the browser's name for it.
Key place_of(const char* code) {
    const std::string_view c(code);
    if (c.size() == 4 && c.substr(0, 3) == "Key") return key_of_sign(static_cast<uint32_t>(c[3] - 'A' + 'a'));
    if (c.size() == 6 && c.substr(0, 5) == "Digit") return key_of_sign(static_cast<uint32_t>(c[5]));
    if (c.size() == 7 && c.substr(0, 6) == "Numpad" && c[6] >= '0' && c[6] <= '9')
        return c[6] == '0' ? Key::pad_0 : static_cast<Key>(static_cast<int>(Key::pad_1) + c[6] - '1');
    if (c.size() > 1 && c[0] == 'F' && c[1] >= '1' && c[1] <= '9') {
        const int number = std::atoi(code + 1);
        if (number >= 1 && number <= 12) return static_cast<Key>(static_cast<int>(Key::f1) + number - 1);
    }
    static const std::pair<const char*, Key> NAMES[] = {{"Enter", Key::enter},
                                                        {"Escape", Key::escape},
                                                        {"Backspace", Key::backspace},
                                                        {"Tab", Key::tab},
                                                        {"Space", Key::space},
                                                        {"Minus", Key::minus},
                                                        {"Equal", Key::equals},
                                                        {"BracketLeft", Key::left_bracket},
                                                        {"BracketRight", Key::right_bracket},
                                                        {"Backslash", Key::backslash},
                                                        {"Semicolon", Key::semicolon},
                                                        {"Quote", Key::apostrophe},
                                                        {"Backquote", Key::grave},
                                                        {"Comma", Key::comma},
                                                        {"Period", Key::period},
                                                        {"Slash", Key::slash},
                                                        {"CapsLock", Key::caps_lock},
                                                        {"Insert", Key::insert},
                                                        {"Home", Key::home},
                                                        {"PageUp", Key::page_up},
                                                        {"Delete", Key::erase},
                                                        {"End", Key::end},
                                                        {"PageDown", Key::page_down},
                                                        {"ArrowRight", Key::right},
                                                        {"ArrowLeft", Key::left},
                                                        {"ArrowDown", Key::down},
                                                        {"ArrowUp", Key::up},
                                                        {"NumpadEnter", Key::pad_enter},
                                                        {"NumpadAdd", Key::pad_plus},
                                                        {"NumpadSubtract", Key::pad_minus},
                                                        {"ControlLeft", Key::left_ctrl},
                                                        {"ShiftLeft", Key::left_shift},
                                                        {"AltLeft", Key::left_alt},
                                                        {"MetaLeft", Key::left_meta},
                                                        {"ControlRight", Key::right_ctrl},
                                                        {"ShiftRight", Key::right_shift},
                                                        {"AltRight", Key::right_alt},
                                                        {"MetaRight", Key::right_meta}};
    for (const auto& name : NAMES)
        if (c == name.first) return name.second;
    return Key::none;
}

class WebWindow;
WebWindow* g_window = nullptr;

class WebWindow : public Window {
public:
    bool begin(const WindowOptions& options, std::string& error) {
        EmscriptenWebGLContextAttributes wanted;
        emscripten_webgl_init_context_attributes(&wanted);
        wanted.majorVersion = 2;
        wanted.alpha = false;
        wanted.antialias = false;
        wanted.depth = true;
        wanted.powerPreference = EM_WEBGL_POWER_PREFERENCE_HIGH_PERFORMANCE;
        _context = emscripten_webgl_create_context(CANVAS, &wanted);
        if (_context <= 0) {
            error = "This browser has no WebGL 2.";
            return false;
        }
        make_current();
        fit();
        emscripten_set_keydown_callback(EMSCRIPTEN_EVENT_TARGET_WINDOW, this, true, on_key);
        emscripten_set_keyup_callback(EMSCRIPTEN_EVENT_TARGET_WINDOW, this, true, on_key);
        emscripten_set_mousemove_callback(CANVAS, this, true, on_mouse);
        emscripten_set_mousedown_callback(CANVAS, this, true, on_mouse);
        emscripten_set_mouseup_callback(EMSCRIPTEN_EVENT_TARGET_WINDOW, this, true, on_mouse);
        emscripten_set_mouseleave_callback(CANVAS, this, true, on_mouse);
        emscripten_set_wheel_callback(CANVAS, this, true, on_wheel);
        emscripten_set_touchstart_callback(CANVAS, this, true, on_touch);
        emscripten_set_touchmove_callback(CANVAS, this, true, on_touch);
        emscripten_set_touchend_callback(CANVAS, this, true, on_touch);
        emscripten_set_touchcancel_callback(CANVAS, this, true, on_touch);
        emscripten_set_focus_callback(EMSCRIPTEN_EVENT_TARGET_WINDOW, this, true, on_focus);
        emscripten_set_blur_callback(EMSCRIPTEN_EVENT_TARGET_WINDOW, this, true, on_focus);
        emscripten_set_visibilitychange_callback(this, true, on_visibility);
        page_field::listen([this](int erased, const std::string& text) { typed(erased, text); });
        if (options.mode != WindowMode::windowed) set_mode(options.mode);
        return true;
    }
    ~WebWindow() override {
        emscripten_html5_remove_all_event_listeners();  // the page outlives the game
        page_field::listen({});
        g_window = nullptr;
        emscripten_webgl_destroy_context(_context);
    }

    IVec2 size() const override { return _size; }
    float pixel_scale() const override { return _scale; }
    // The page decides, but for one that a script plays with.
    void set_size(IVec2 size) override {
        EM_ASM(
            {
                if (!globalThis.tbDriven) return;
                const canvas = document.getElementById("canvas");
                canvas.style.width = $0 + "px";
                canvas.style.height = $1 + "px";
            },
            size.x / _scale, size.y / _scale);
    }
    bool sized_from_outside() const override { return true; }
    WindowMode mode() const override {
        EmscriptenFullscreenChangeEvent now;
        return emscripten_get_fullscreen_status(&now) == EMSCRIPTEN_RESULT_SUCCESS && now.isFullscreen ? WindowMode::fullscreen
                                                                                                       : WindowMode::windowed;
    }
    void set_mode(WindowMode mode) override {
        if (mode == WindowMode::windowed) emscripten_exit_fullscreen();
        else emscripten_request_fullscreen("#canvas", true);  // begins with the next click, as browsers demand
    }
    void set_vsync(bool) override {}
    IVec2 screen_size() const override {
        IVec2 s;
        emscripten_get_screen_size(&s.x, &s.y);
        return IVec2(Vec2(s) * _scale);
    }
    float refresh_rate() const override { return 0; }
    void set_title(const std::string& title) override { emscripten_set_window_title(title.c_str()); }
    void set_icon(const Image&) override {}
    bool focused() const override { return _focused; }
    void poll(const Callback<void(RawEvent)>& take) override {
        fit();
        for (RawEvent& e : std::exchange(_events, {})) take(std::move(e));
        // Not at once: from one text field to the next the keyboard stays.
        if (_typing_ends && --_typing_ends == 0) page_field::close();
    }
    void show() override {}  // the browser shows what was drawn when the frame's function returns
    void make_current() override { emscripten_webgl_make_context_current(_context); }

    void set_mouse_mode(MouseMode mode) override {
        _captures = mode == MouseMode::captured;
        if (_captures) emscripten_request_pointerlock(CANVAS, true);
        else emscripten_exit_pointerlock();
    }
    void set_pointer_shape(PointerShape shape) override {
        static const char* const SHAPES[] = {"default", "pointer",     "text",      "crosshair", "move",
                                             "wait",    "not-allowed", "ew-resize", "ns-resize"};
        if (const auto i = static_cast<size_t>(shape); i < 9)
            EM_ASM({ document.getElementById('canvas').style.cursor = UTF8ToString($0); }, SHAPES[i]);
    }
    // Only a real field composes ã, é and õ of two keys, knows other alphabets and takes what was copied elsewhere.
    void begin_typing(KeyboardKind kind, const Rect& caret) override {
        _typing_ends = 0;
        if (page_field::is_open()) return;
        if (has_touch_screen()) put_field(kind, caret);
        else if (kind != KeyboardKind::number) put_field(KeyboardKind::text, caret);  // letters are still keys there
    }
    void end_typing() override { _typing_ends = 2; }
    void set_clipboard(const std::string& text) override {
        InputHost::set_clipboard(text);
        EM_ASM(
            {
                if (navigator.clipboard) navigator.clipboard.writeText(UTF8ToString($0)).catch(function(){});
            },
            text.c_str());
    }
    bool has_touch_screen() override {
        return EM_ASM_INT({ return 'ontouchstart' in window || navigator.maxTouchPoints > 0 ? 1 : 0; }) != 0;
    }

private:
    // The canvas has the page's size in the screen's own pixels.
    void fit() {
        double width = 0, height = 0;
        emscripten_get_element_css_size(CANVAS, &width, &height);
        const auto scale = static_cast<float>(emscripten_get_device_pixel_ratio());
        const IVec2 size = glm::max(IVec2(Vec2(width, height) * scale + 0.5f), IVec2(1));
        if (size == _size && scale == _scale) return;
        _size = size;
        _scale = scale;
        emscripten_set_canvas_element_size(CANVAS, size.x, size.y);
        RawEvent e;
        e.kind = RawEvent::Kind::window_size;
        e.position = Vec2(size);
        e.scale = scale;
        _events.push_back(e);
    }

    static WebWindow& own(void* data) { return *static_cast<WebWindow*>(data); }

    static EM_BOOL on_key(int type, const EmscriptenKeyboardEvent* from, void* data) {
        // While a page that lies over the canvas has the focus, its keys are its own.
        const bool for_page = type == EMSCRIPTEN_EVENT_KEYDOWN &&
            EM_ASM_INT({ return globalThis.__tbNui && __tbNui.focused() ? 1 : 0; }) != 0;
        if (for_page) return false;
        RawEvent e;
        e.kind = RawEvent::Kind::key;
        const std::string_view sign(from->key);
        const bool on_screen = !*from->code;  // a phone's keyboard has no places, only names
        e.place = place_of(on_screen ? from->key : from->code);
        e.on_screen = on_screen;
        e.pressed = type == EMSCRIPTEN_EVENT_KEYDOWN;
        e.repeated = from->repeat;
        e.shift = from->shiftKey, e.ctrl = from->ctrlKey, e.alt = from->altKey, e.meta = from->metaKey;
        // Keys that write something are one character (or one sign of several bytes) long; others have names.
        const bool is_sign = sign.size() == 1 || (!sign.empty() && static_cast<unsigned char>(sign[0]) >= 0x80);
        const bool orders = (e.ctrl && !e.alt) || e.meta;  // with both one writes @ on some keyboards
        // What is written, erased or pasted goes through the page's field while there is one. A key that was pressed before
        // is still let go.
        const bool edits = orders ? sign == "v" || sign == "V"
                                  : is_sign || sign == "Backspace" || sign == "Unidentified" || sign == "Process" || sign == "Dead";
        if (edits && (e.pressed || on_screen) && page_field::is_open()) return false;
        // With Ctrl one dives, and moves and acts down there. All else is the browser's alone: whoever prints with Ctrl+P does not
        // open the friends as well. What copies and pastes is for a field of the game.
        const bool moves = e.place == Key::a || e.place == Key::s || e.place == Key::d || e.place == Key::e || e.place == Key::f;
        const bool copies = e.place == Key::c || e.place == Key::x || e.place == Key::v || e.place == Key::z;
        if (e.pressed && orders && is_sign && !moves && e.place != Key::w && !copies && !page_field::is_open()) return false;
        const uint32_t code_point = sign.empty() ? 0 : static_cast<unsigned char>(sign[0]);
        e.letter = sign.size() == 1 ? key_of_sign(code_point) : e.place;
        own(data)._events.push_back(e);
        if (e.pressed && is_sign && !orders) {
            RawEvent text;
            text.kind = RawEvent::Kind::text;
            text.text = sign;
            own(data)._events.push_back(text);
        }
        // The browser keeps its own shortcuts; the game has Tab, the arrows and the function keys it uses. Whoever walks with
        // Ctrl held neither saves the page nor marks it, and what is chosen in a field is not chosen in the windows' pages.
        if (e.ctrl && moves) return true;
        return !e.ctrl && !e.meta && e.place != Key::f12 && e.place != Key::f5;
    }

    static EM_BOOL on_mouse(int type, const EmscriptenMouseEvent* from, void* data) {
        if (from->button > 2) return true;  // a mouse's own keys for back and forward would leave the game
        WebWindow& w = own(data);
        RawEvent e;
        e.position = Vec2(from->targetX, from->targetY) * w._scale;
        e.motion = Vec2(from->movementX, from->movementY) * w._scale;
        if (type == EMSCRIPTEN_EVENT_MOUSEMOVE) e.kind = RawEvent::Kind::mouse_move;
        else if (type == EMSCRIPTEN_EVENT_MOUSELEAVE) e.kind = RawEvent::Kind::pointer_left;
        else {
            e.kind = RawEvent::Kind::mouse_button;
            e.button = from->button == 0 ? MouseButton::left : from->button == 2 ? MouseButton::right : MouseButton::middle;
            e.pressed = type == EMSCRIPTEN_EVENT_MOUSEDOWN;
            // The browser lets the pointer go at Escape or when its tab is left; the next press takes it back.
            EmscriptenPointerlockChangeEvent lock{};
            if (e.pressed && w._captures && emscripten_get_pointerlock_status(&lock) == EMSCRIPTEN_RESULT_SUCCESS && !lock.isActive)
                emscripten_request_pointerlock(CANVAS, true);
        }
        w._events.push_back(e);
        return type != EMSCRIPTEN_EVENT_MOUSEUP;
    }

    static EM_BOOL on_wheel(int, const EmscriptenWheelEvent* from, void* data) {
        RawEvent e;
        e.kind = RawEvent::Kind::mouse_button;
        e.pressed = true;
        e.position = Vec2(from->mouse.targetX, from->mouse.targetY) * own(data)._scale;
        // Pixels, lines or pages; one step is about 100 pixels.
        const double unit = from->deltaMode == 0 ? 0.01 : from->deltaMode == 1 ? 1.0 / 3 : 1;
        const bool upright = std::fabs(from->deltaY) >= std::fabs(from->deltaX);
        const double delta = upright ? from->deltaY : from->deltaX;
        e.button = upright ? (delta < 0 ? MouseButton::wheel_up : MouseButton::wheel_down)
                           : (delta < 0 ? MouseButton::wheel_left : MouseButton::wheel_right);
        e.steps = static_cast<float>(std::fabs(delta) * unit);
        if (e.steps > 0) own(data)._events.push_back(e);
        return true;
    }

    static EM_BOOL on_touch(int type, const EmscriptenTouchEvent* from, void* data) {
        WebWindow& w = own(data);
        const bool ends = type == EMSCRIPTEN_EVENT_TOUCHEND || type == EMSCRIPTEN_EVENT_TOUCHCANCEL;
        // The page names all fingers that are down: who is missing was lifted without a word, during a call perhaps.
        for (Finger& finger : w._fingers) {
            bool named = false;
            for (int i = 0; i < from->numTouches; ++i) named |= from->touches[i].identifier == finger.id;
            if (finger.down && !named) w.push_finger(finger, RawEvent::Kind::touch_cancel, finger.at);
        }
        for (int i = 0; i < from->numTouches; ++i) {
            const EmscriptenTouchPoint& p = from->touches[i];
            if (!p.isChanged) continue;
            const Vec2 at = Vec2(p.targetX, p.targetY) * w._scale;
            Finger& finger = w.finger(p.identifier);
            if (type == EMSCRIPTEN_EVENT_TOUCHSTART) finger.start = finger.at = at;
            w.push_finger(finger,
                          type == EMSCRIPTEN_EVENT_TOUCHMOVE         ? RawEvent::Kind::touch_move
                              : type == EMSCRIPTEN_EVENT_TOUCHCANCEL ? RawEvent::Kind::touch_cancel
                                                                     : RawEvent::Kind::touch,
                          at, !ends);
            if (type == EMSCRIPTEN_EVENT_TOUCHEND && glm::distance(finger.start, at) < TAP_REACH * w._scale) w.open_field(at);
        }
        return true;
    }

    struct Finger {
        int id = 0;  // the browser's, which may be any number; ours is the place in the list
        bool down = false;
        Vec2 start{0}, at{0};
    };

    Finger& finger(int id) {
        for (Finger& f : _fingers)
            if (f.down && f.id == id) return f;
        for (Finger& f : _fingers)
            if (!f.down) return f = {id};
        return _fingers[0];
    }

    void push_finger(Finger& finger, RawEvent::Kind kind, Vec2 at, bool down = false) {
        RawEvent e;
        e.kind = kind;
        e.finger = static_cast<int>(&finger - _fingers);
        e.pressed = down;
        e.position = at;
        e.motion = at - finger.at;
        finger.down = down;
        finger.at = at;
        _events.push_back(e);
    }

    // --- the phone's keyboard ---

    void open_field(Vec2 pixel) {
        if (!typing_at) return;
        const TypingPlace place = typing_at(pixel);
        if (place.kind != KeyboardKind::none) put_field(place.kind, place.field);
    }

    void put_field(KeyboardKind kind, const Rect& pixels) {
        const double left = EM_ASM_DOUBLE({ return document.getElementById("canvas").getBoundingClientRect().left; });
        const double top = EM_ASM_DOUBLE({ return document.getElementById("canvas").getBoundingClientRect().top; });
        page_field::open(kind,
                         {static_cast<float>(left) + pixels.x / _scale, static_cast<float>(top) + pixels.y / _scale, pixels.w / _scale,
                          pixels.h / _scale});
        _typing_ends = 0;
    }

    void typed(int erased, const std::string& text) {
        RawEvent e;
        e.letter = e.place = Key::backspace;
        e.on_screen = true;
        for (int i = 0; i < 2 * erased; ++i) {
            e.pressed = i % 2 == 0;
            _events.push_back(e);
        }
        if (text.empty()) return;
        RawEvent written;
        written.kind = RawEvent::Kind::text;
        written.text = text;
        _events.push_back(written);
    }

    static EM_BOOL on_focus(int type, const EmscriptenFocusEvent* from, void* data) {
        if (const std::string_view of(from->nodeName); of == "INPUT" || of == "CANVAS") return false;  // the page itself keeps it
        own(data)._focused = type == EMSCRIPTEN_EVENT_FOCUS;
        RawEvent e;
        e.kind = RawEvent::Kind::window_focus;
        e.pressed = own(data)._focused;
        own(data)._events.push_back(e);
        return false;
    }

    static EM_BOOL on_visibility(int, const EmscriptenVisibilityChangeEvent* from, void* data) {
        own(data).paused.emit(from->hidden);
        return false;
    }

    EMSCRIPTEN_WEBGL_CONTEXT_HANDLE _context = 0;
    IVec2 _size{0};
    float _scale = 1;
    bool _focused = true, _captures = false;
    int _typing_ends = 0;  // in so many frames; 0: not yet
    Finger _fingers[16];
    std::vector<RawEvent> _events;
};

}  // namespace

// For whoever plays the page from outside: what a tap there would type into, 0 for nothing.
extern "C" EMSCRIPTEN_KEEPALIVE int tillbrook_typing_at(double x, double y) {
    return g_window && g_window->typing_at ? static_cast<int>(g_window->typing_at(Vec2(x, y) * g_window->pixel_scale()).kind) : 0;
}

std::unique_ptr<Window> Window::open(const WindowOptions& options, std::string& error) {
    auto window = std::make_unique<WebWindow>();
    if (!window->begin(options, error)) return nullptr;
    g_window = window.get();
    return window;
}
