// Window: the system's window with its OpenGL ES 3.0 context, or the same without any window for tests and
// driven runs. What happens to it goes on to engine/input; this class knows nothing of what that means.
//
//   std::string error;
//   auto window = Window::open({.size = {1280, 720}}, error);
//   input->set_host(window.get());
//   each frame: window->poll([&](RawEvent event) { input->push(std::move(event)); });  ... draw ...  window->show();
#pragma once

#include "base/function.h"
#include "base/math.h"
#include "base/signal.h"
#include "engine/input/input_host.h"
#include "engine/input/raw_event.h"
#include "engine/models/model.h"

#include <memory>
#include <string>

enum class WindowMode : uint8_t { windowed, fullscreen, exclusive };

struct WindowOptions {
    std::string title = "Tillbrook";
    IVec2 size{1280, 720};
    WindowMode mode = WindowMode::windowed;
    bool vsync = true;
    bool hidden = false;  // no window at all: drawn into memory, works without a display
    bool phone = false;   // with `hidden`: a touch screen of that size, which the program does not choose
    float scale = 1;      // and so many pixels for each unit of the pointer
};

class Window : public Tracked, public InputHost {
public:
    // nullptr and a text for the player when there is no way to draw.
    static std::unique_ptr<Window> open(const WindowOptions& options, std::string& error);
    ~Window() override = default;

    virtual IVec2 size() const = 0;         // in pixels, what the renderer draws
    virtual float pixel_scale() const = 0;  // pixels of one unit of the pointer's positions
    virtual void set_size(IVec2 size) = 0;
    virtual bool sized_from_outside() const { return false; }  // a page or a phone: its size is not the program's choice
    virtual WindowMode mode() const = 0;
    virtual void set_mode(WindowMode mode) = 0;
    virtual void set_vsync(bool on) = 0;
    virtual IVec2 screen_size() const = 0;
    virtual float refresh_rate() const = 0;  // Hz of its screen; 0 when unknown
    virtual void set_title(const std::string& title) = 0;
    virtual void set_icon(const Image& icon) = 0;
    virtual bool focused() const = 0;

    // Everything that happened since the last call, sizes, focus and the wish to close included.
    virtual void poll(const Callback<void(RawEvent)>& take) = 0;
    virtual void show() = 0;          // the finished picture
    virtual void make_current() = 0;  // its context, when several windows live in one process

    Signal<bool> paused;  // the system put the app to sleep or woke it
};
