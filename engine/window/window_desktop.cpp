#include "engine/window/window.h"

#include "base/log.h"

#include <SDL2/SDL.h>
#include <epoxy/egl.h>
#include <epoxy/gl.h>
#ifdef __linux__
#include <dlfcn.h>
#endif

#include <algorithm>

namespace {

// Without a window: a context that draws into a buffer of its own, by the GPU or in software.
class HiddenWindow : public Window {
public:
    bool begin(const WindowOptions& options, std::string& error) {
        _phone = options.phone;
        _scale = options.scale;
        _size = glm::max(IVec2(Vec2(options.size) * _scale), IVec2(1));
        if (epoxy_has_egl_extension(EGL_NO_DISPLAY, "EGL_MESA_platform_surfaceless"))
            _display = eglGetPlatformDisplayEXT(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
        if (_display == EGL_NO_DISPLAY) _display = eglGetDisplay(EGL_DEFAULT_DISPLAY);
        EGLint count = 0;
        const EGLint wanted[] = {EGL_SURFACE_TYPE,
                                 EGL_PBUFFER_BIT,
                                 EGL_RENDERABLE_TYPE,
                                 EGL_OPENGL_ES3_BIT,
                                 EGL_RED_SIZE,
                                 8,
                                 EGL_GREEN_SIZE,
                                 8,
                                 EGL_BLUE_SIZE,
                                 8,
                                 EGL_ALPHA_SIZE,
                                 8,
                                 EGL_DEPTH_SIZE,
                                 24,
                                 EGL_NONE};
        const EGLint version[] = {EGL_CONTEXT_MAJOR_VERSION, 3, EGL_CONTEXT_MINOR_VERSION, 0, EGL_NONE};
        if (_display == EGL_NO_DISPLAY || !eglInitialize(_display, nullptr, nullptr) || !eglBindAPI(EGL_OPENGL_ES_API) ||
            !eglChooseConfig(_display, wanted, &_config, 1, &count) || count < 1) {
            error = "This computer has no OpenGL ES 3.0.";
            return false;
        }
        _context = eglCreateContext(_display, _config, EGL_NO_CONTEXT, version);
        make_surface();
        if (_context == EGL_NO_CONTEXT || _surface == EGL_NO_SURFACE) {
            error = "This computer could not prepare a picture.";
            return false;
        }
        make_current();
        return true;
    }
    ~HiddenWindow() override {
        if (_display == EGL_NO_DISPLAY) return;
        eglMakeCurrent(_display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
        if (_surface != EGL_NO_SURFACE) eglDestroySurface(_display, _surface);
        if (_context != EGL_NO_CONTEXT) eglDestroyContext(_display, _context);
    }

    IVec2 size() const override { return _size; }
    float pixel_scale() const override { return _scale; }
    bool sized_from_outside() const override { return _phone; }
    bool has_touch_screen() override { return _phone; }
    void set_size(IVec2 size) override {
        size = glm::clamp(size, IVec2(1), IVec2(8192));
        if (size == _size) return;
        _size = size;
        eglMakeCurrent(_display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
        eglDestroySurface(_display, _surface);
        make_surface();
        make_current();
        RawEvent event;
        event.kind = RawEvent::Kind::window_size;
        event.position = Vec2(_size);
        event.scale = _scale;
        _events.push_back(event);
    }
    WindowMode mode() const override { return _mode; }
    void set_mode(WindowMode mode) override { _mode = mode; }
    void set_vsync(bool) override {}
    IVec2 screen_size() const override { return _size; }
    float refresh_rate() const override { return 0; }
    void set_title(const std::string&) override {}
    void set_icon(const Image&) override {}
    bool focused() const override { return true; }
    void poll(const Callback<void(RawEvent)>& take) override {
        for (RawEvent& e : std::exchange(_events, {})) take(std::move(e));
    }
    void show() override { glFinish(); }
    void make_current() override { eglMakeCurrent(_display, _surface, _surface, _context); }

private:
    void make_surface() {
        const EGLint size[] = {EGL_WIDTH, _size.x, EGL_HEIGHT, _size.y, EGL_NONE};
        _surface = eglCreatePbufferSurface(_display, _config, size);
    }
    EGLDisplay _display = EGL_NO_DISPLAY;
    EGLConfig _config = nullptr;
    EGLContext _context = EGL_NO_CONTEXT;
    EGLSurface _surface = EGL_NO_SURFACE;
    IVec2 _size{1};
    bool _phone = false;
    float _scale = 1;
    WindowMode _mode = WindowMode::windowed;
    std::vector<RawEvent> _events;
};

Key key_of(SDL_Scancode place) { return place > 0 && place < 256 ? static_cast<Key>(place) : Key::none; }

// What is printed on the key, in the player's own layout.
Key key_of(SDL_Keycode sign) {
    if (sign & SDLK_SCANCODE_MASK) return key_of(static_cast<SDL_Scancode>(sign & ~SDLK_SCANCODE_MASK));
    switch (sign) {
    case SDLK_RETURN: return Key::enter;
    case SDLK_ESCAPE: return Key::escape;
    case SDLK_BACKSPACE: return Key::backspace;
    case SDLK_TAB: return Key::tab;
    case SDLK_DELETE: return Key::erase;
    default: return key_of_sign(static_cast<uint32_t>(sign));
    }
}

class SdlWindow : public Window {
public:
    bool begin(const WindowOptions& options, std::string& error) {
        SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
        SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
        SDL_SetHint(SDL_HINT_OPENGL_ES_DRIVER, "1");
        SDL_SetHint(SDL_HINT_VIDEO_MINIMIZE_ON_FOCUS_LOSS, "0");
        if (SDL_InitSubSystem(SDL_INIT_VIDEO | SDL_INIT_EVENTS) != 0) return failed(error);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
        SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
        SDL_GL_SetAttribute(SDL_GL_DOUBLEBUFFER, 1);
        const IVec2 size = glm::clamp(options.size, IVec2(320, 240), IVec2(16384));
        _window = SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, size.x, size.y,
                                   SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
        if (!_window) return failed(error);
        _context = SDL_GL_CreateContext(_window);
        if (!_context) return failed(error);
        SDL_SetWindowMinimumSize(_window, 640, 360);
        set_vsync(options.vsync);
        set_mode(options.mode);
        SDL_StopTextInput();
        return true;
    }
    ~SdlWindow() override {
        for (SDL_Cursor* cursor : _cursors)
            if (cursor) SDL_FreeCursor(cursor);
        if (_context) SDL_GL_DeleteContext(_context);
        if (_window) SDL_DestroyWindow(_window);
        SDL_QuitSubSystem(SDL_INIT_VIDEO | SDL_INIT_EVENTS);
    }

    IVec2 size() const override {
        IVec2 s;
        SDL_GL_GetDrawableSize(_window, &s.x, &s.y);
        return glm::max(s, IVec2(1));
    }
    float pixel_scale() const override {
        int w = 1, h;
        SDL_GetWindowSize(_window, &w, &h);
        return static_cast<float>(size().x) / static_cast<float>(std::max(w, 1));
    }
    void set_size(IVec2 size) override {
        const float scale = pixel_scale();
        SDL_SetWindowSize(_window, static_cast<int>(static_cast<float>(size.x) / scale),
                          static_cast<int>(static_cast<float>(size.y) / scale));
        SDL_SetWindowPosition(_window, SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED);
    }
    WindowMode mode() const override { return _mode; }
    void set_mode(WindowMode mode) override {
        _mode = mode;
        if (mode == WindowMode::exclusive) {
            SDL_DisplayMode own;
            if (SDL_GetDesktopDisplayMode(std::max(SDL_GetWindowDisplayIndex(_window), 0), &own) == 0)
                SDL_SetWindowDisplayMode(_window, &own);
        }
        SDL_SetWindowFullscreen(_window,
                                mode == WindowMode::windowed         ? 0
                                    : mode == WindowMode::fullscreen ? SDL_WINDOW_FULLSCREEN_DESKTOP
                                                                     : SDL_WINDOW_FULLSCREEN);
    }
    void set_vsync(bool on) override {
        // Late pictures are shown at once where the driver can do that.
        if (!on || SDL_GL_SetSwapInterval(-1) != 0) SDL_GL_SetSwapInterval(on ? 1 : 0);
    }
    IVec2 screen_size() const override {
        SDL_DisplayMode own{};
        SDL_GetDesktopDisplayMode(std::max(SDL_GetWindowDisplayIndex(_window), 0), &own);
        return {own.w, own.h};
    }
    float refresh_rate() const override {
        SDL_DisplayMode now{};
        return SDL_GetCurrentDisplayMode(std::max(SDL_GetWindowDisplayIndex(_window), 0), &now) == 0 ? static_cast<float>(now.refresh_rate)
                                                                                                     : 0;
    }
    void set_title(const std::string& title) override { SDL_SetWindowTitle(_window, title.c_str()); }
    void set_icon(const Image& icon) override {
        SDL_Surface* s = SDL_CreateRGBSurfaceWithFormatFrom(const_cast<uint8_t*>(icon.rgba.data()), icon.width, icon.height, 32,
                                                            icon.width * 4, SDL_PIXELFORMAT_RGBA32);
        if (!s) return;
        SDL_SetWindowIcon(_window, s);
        SDL_FreeSurface(s);
    }
    bool focused() const override { return SDL_GetWindowFlags(_window) & SDL_WINDOW_INPUT_FOCUS; }
    void show() override { SDL_GL_SwapWindow(_window); }
    void make_current() override { SDL_GL_MakeCurrent(_window, _context); }

    void poll(const Callback<void(RawEvent)>& take) override {
        SDL_Event from;
        while (SDL_PollEvent(&from)) {
            RawEvent e;
            if (translate(from, e)) take(std::move(e));
        }
    }

    // --- for the input ---
    void set_mouse_mode(MouseMode mode) override { SDL_SetRelativeMouseMode(mode == MouseMode::captured ? SDL_TRUE : SDL_FALSE); }
    void set_pointer_shape(PointerShape shape) override {
        static const SDL_SystemCursor SHAPES[] = {SDL_SYSTEM_CURSOR_ARROW,     SDL_SYSTEM_CURSOR_HAND,    SDL_SYSTEM_CURSOR_IBEAM,
                                                  SDL_SYSTEM_CURSOR_CROSSHAIR, SDL_SYSTEM_CURSOR_SIZEALL, SDL_SYSTEM_CURSOR_WAIT,
                                                  SDL_SYSTEM_CURSOR_NO,        SDL_SYSTEM_CURSOR_SIZEWE,  SDL_SYSTEM_CURSOR_SIZENS};
        const auto i = static_cast<size_t>(shape);
        if (i >= std::size(SHAPES)) return;
        if (!_cursors[i]) _cursors[i] = SDL_CreateSystemCursor(SHAPES[i]);
        SDL_SetCursor(_cursors[i]);
    }
    void begin_typing(KeyboardKind, const Rect& caret) override {
        const float scale = pixel_scale();
        const SDL_Rect r{static_cast<int>(caret.x / scale), static_cast<int>(caret.y / scale), static_cast<int>(caret.w / scale),
                         static_cast<int>(caret.h / scale)};
        SDL_SetTextInputRect(&r);
        if (!SDL_IsTextInputActive()) SDL_StartTextInput();
    }
    void end_typing() override { SDL_StopTextInput(); }
    std::string clipboard() override {
        char* text = SDL_GetClipboardText();
        std::string copy = text ? text : "";
        SDL_free(text);
        return copy;
    }
    void set_clipboard(const std::string& text) override { SDL_SetClipboardText(text.c_str()); }
    bool has_touch_screen() override { return SDL_GetNumTouchDevices() > 0; }

private:
    static bool failed(std::string& error) {
        error = std::string("No window could be opened: ") + SDL_GetError();
        return false;
    }

    bool translate(const SDL_Event& from, RawEvent& e) {
        const float scale = pixel_scale();
        const SDL_Keymod held = SDL_GetModState();
        e.shift = held & KMOD_SHIFT;
        e.ctrl = held & KMOD_CTRL;
        e.alt = held & KMOD_ALT;
        e.meta = held & KMOD_GUI;
        switch (from.type) {
        case SDL_KEYDOWN:
        case SDL_KEYUP:
            e.kind = RawEvent::Kind::key;
            e.place = key_of(from.key.keysym.scancode);
            e.letter = key_of(from.key.keysym.sym);
            e.pressed = from.type == SDL_KEYDOWN;
            e.repeated = from.key.repeat != 0;
            return true;
        case SDL_TEXTINPUT:
        case SDL_TEXTEDITING:
            e.kind = from.type == SDL_TEXTINPUT ? RawEvent::Kind::text : RawEvent::Kind::composing;
            e.text = from.type == SDL_TEXTINPUT ? from.text.text : from.edit.text;
            return true;
        case SDL_MOUSEMOTION:
            e.kind = RawEvent::Kind::mouse_move;
            e.position = Vec2(from.motion.x, from.motion.y) * scale;
            e.motion = Vec2(from.motion.xrel, from.motion.yrel) * scale;
            return true;
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            e.kind = RawEvent::Kind::mouse_button;
            e.button = from.button.button == SDL_BUTTON_LEFT ? MouseButton::left
                : from.button.button == SDL_BUTTON_RIGHT     ? MouseButton::right
                : from.button.button == SDL_BUTTON_MIDDLE    ? MouseButton::middle
                                                             : MouseButton::none;
            e.pressed = from.type == SDL_MOUSEBUTTONDOWN;
            e.position = Vec2(from.button.x, from.button.y) * scale;
            return e.button != MouseButton::none;
        case SDL_MOUSEWHEEL: {
            const float x = from.wheel.preciseX, y = from.wheel.preciseY;
            const bool upright = std::fabs(y) >= std::fabs(x);
            e.kind = RawEvent::Kind::mouse_button;
            e.button = upright ? (y > 0 ? MouseButton::wheel_up : MouseButton::wheel_down)
                               : (x > 0 ? MouseButton::wheel_right : MouseButton::wheel_left);
            e.steps = std::fabs(upright ? y : x);
            e.pressed = true;
            e.position = Vec2(from.wheel.mouseX, from.wheel.mouseY) * scale;
            return e.steps > 0;
        }
        case SDL_FINGERDOWN:
        case SDL_FINGERUP:
        case SDL_FINGERMOTION:
            e.kind = from.type == SDL_FINGERMOTION ? RawEvent::Kind::touch_move : RawEvent::Kind::touch;
            e.finger = finger_number(from.tfinger.fingerId, from.type == SDL_FINGERUP);
            e.pressed = from.type != SDL_FINGERUP;
            e.position = Vec2(from.tfinger.x, from.tfinger.y) * Vec2(size());
            e.motion = Vec2(from.tfinger.dx, from.tfinger.dy) * Vec2(size());
            return true;
        case SDL_QUIT: e.kind = RawEvent::Kind::quit; return true;
        case SDL_APP_WILLENTERBACKGROUND: paused.emit(true); return false;
        case SDL_APP_DIDENTERFOREGROUND: paused.emit(false); return false;
        case SDL_WINDOWEVENT: return translate_window(from.window, e, scale);
        default: return false;
        }
    }

    bool translate_window(const SDL_WindowEvent& from, RawEvent& e, float scale) {
        switch (from.event) {
        case SDL_WINDOWEVENT_SIZE_CHANGED:
            e.kind = RawEvent::Kind::window_size;
            e.position = Vec2(size());
            e.scale = scale;
            return true;
        case SDL_WINDOWEVENT_FOCUS_GAINED:
        case SDL_WINDOWEVENT_FOCUS_LOST:
            e.kind = RawEvent::Kind::window_focus;
            e.pressed = from.event == SDL_WINDOWEVENT_FOCUS_GAINED;
            return true;
        case SDL_WINDOWEVENT_LEAVE: e.kind = RawEvent::Kind::pointer_left; return true;
        default: return false;
        }
    }

    // The system's finger numbers may be anything; ours begin at 0 and are used again.
    int finger_number(SDL_FingerID id, bool lifted) {
        auto place = std::find_if(_fingers.begin(), _fingers.end(), [id](const auto& f) { return f.down && f.id == id; });
        if (place == _fingers.end()) place = std::find_if(_fingers.begin(), _fingers.end(), [](const auto& f) { return !f.down; });
        if (place == _fingers.end()) place = _fingers.insert(place, Finger{});
        *place = {id, !lifted};
        return static_cast<int>(place - _fingers.begin());
    }

    struct Finger {
        SDL_FingerID id = 0;
        bool down = false;
    };
    SDL_Window* _window = nullptr;
    SDL_GLContext _context = nullptr;
    WindowMode _mode = WindowMode::windowed;
    SDL_Cursor* _cursors[9] = {};
    std::vector<Finger> _fingers;
};

template <class T> std::unique_ptr<Window> begin(const WindowOptions& options, std::string& error) {
    auto window = std::make_unique<T>();
    if (!window->begin(options, error)) return nullptr;
    return window;
}

}  // namespace

std::unique_ptr<Window> Window::open(const WindowOptions& options, std::string& error) {
#ifdef __linux__
    // Epoxy looks for this library at the first call of each GL function, also where another draws: two hundred searches
    // in vain while the first pictures are made, unless it is there.
    dlopen("libGL.so.1", RTLD_LAZY | RTLD_LOCAL);
#endif
    return options.hidden ? begin<HiddenWindow>(options, error) : begin<SdlWindow>(options, error);
}
