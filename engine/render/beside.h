// A context beside the window's, for a thread of its own.
#pragma once

#include <epoxy/egl.h>

#include <utility>

class Beside {
public:
    // On the thread whose context is current.
    explicit Beside(bool shares) : _display(eglGetCurrentDisplay()), _shared(shares ? eglGetCurrentContext() : EGL_NO_CONTEXT) {
        if (_display != EGL_NO_DISPLAY) eglQueryContext(_display, eglGetCurrentContext(), EGL_CONFIG_ID, &_number);
    }
    Beside(const Beside&) = delete;
    Beside& operator=(const Beside&) = delete;

    // On the thread that works: made like the window's, so that the driver finds the same shader for both. That takes it some ms.
    bool enter() {
        EGLint count = 0, surfaces = 0;
        EGLConfig config = nullptr;
        const EGLint same[] = {EGL_CONFIG_ID, _number, EGL_NONE};
        if (_display == EGL_NO_DISPLAY || !eglBindAPI(EGL_OPENGL_ES_API) || !eglChooseConfig(_display, same, &config, 1, &count) ||
            count < 1)
            return false;
        if (!eglGetConfigAttrib(_display, config, EGL_SURFACE_TYPE, &surfaces) || !(surfaces & EGL_PBUFFER_BIT)) return false;
        const EGLint version[] = {EGL_CONTEXT_MAJOR_VERSION, 3, EGL_CONTEXT_MINOR_VERSION, 0, EGL_NONE};
        const EGLint size[] = {EGL_WIDTH, 16, EGL_HEIGHT, 16, EGL_NONE};
        _context = eglCreateContext(_display, config, _shared, version);
        _surface = eglCreatePbufferSurface(_display, config, size);
        return _context != EGL_NO_CONTEXT && _surface != EGL_NO_SURFACE && eglMakeCurrent(_display, _surface, _surface, _context);
    }
    // Before the thread ends. It may enter again.
    void leave() {
        eglMakeCurrent(_display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
        if (_surface != EGL_NO_SURFACE) eglDestroySurface(_display, std::exchange(_surface, EGL_NO_SURFACE));
        if (_context != EGL_NO_CONTEXT) eglDestroyContext(_display, std::exchange(_context, EGL_NO_CONTEXT));
    }

private:
    EGLDisplay _display;
    EGLContext _shared, _context = EGL_NO_CONTEXT;
    EGLSurface _surface = EGL_NO_SURFACE;
    EGLint _number = 0;
};
