// A picture drawn off the screen: colour and depth, with several samples a pixel when asked for.
#pragma once

#include "engine/render/gpu.h"

#include <utility>

// Owns the GL framebuffers and their storage, and makes them anew when another size or kind is
// asked for. fit() does that at once, while fit_soon() leaves the storage to an errand and keeps
// the old picture in use until the new one is ready. A frame is drawn after bind(), and with
// samples color() shows it only after finish(). The destructor makes GL calls, so the context must
// still be current there.
class Target {
public:
    Target() = default;
    Target(const Target&) = delete;
    Target& operator=(const Target&) = delete;
    ~Target() {
        drop();
        forget_coming();
    }

    // Without samples and, where others can do it, some frames later: false until then.
    bool fit_soon(int width, int height, Errands* errands) {
        // A size on its way stays in _coming when the present one fits again: with 800x600 in use
        // and 1024x768 under way, asking for 800x600 gives true, and a later call for 1024x768
        // picks up the same errand.
        if (width == _width && height == _height && _samples == 0 && _frame) return true;
        if (!errands) {
            fit(width, height, 0);
            return true;
        }
        if (!_coming || _coming->size != IVec2(width, height)) {
            forget_coming();
            _coming = std::make_shared<Coming>(Coming{errands, {width, height}});
            // The errand holds its own share of Coming, so the ids have a place to go even if this
            // Target is gone before it runs.
            _coming->over = errands->run([c = _coming] {
                c->color = make_color(c->size.x, c->size.y, 0);
                c->depth = make_depth(c->size.x, c->size.y);
            });
            return false;
        }
        if (!*_coming->over) return false;
        // The old picture goes only now; until here color() still gave it in its old size.
        drop();
        _width = width, _height = height, _samples = 0;
        // Framebuffers, unlike textures and renderbuffers, are not shared between GL contexts, so
        // this one is made here and not in the errand.
        glGenFramebuffers(1, &_frame);
        glBindFramebuffer(GL_FRAMEBUFFER, _frame);
        attach(_coming->color, _coming->depth);
        // No forget_coming() here: the ids belong to _color and _depth now, and drop() deletes
        // them.
        _coming = nullptr;
        return true;
    }
    bool fit(int width, int height, int samples, bool depth_texture = false) {  // false when it was fine already
        if (width == _width && height == _height && samples == _samples && _frame && depth_texture == (_depth_texture != 0)) return false;
        drop();
        _width = width, _height = height, _samples = samples;
        glGenFramebuffers(1, &_frame);
        glBindFramebuffer(GL_FRAMEBUFFER, _frame);
        // With samples the depth test happens in _many, so _frame gets no depth buffer; a depth
        // texture is attached below when asked for.
        attach(make_color(width, height, samples), samples == 0 && !depth_texture ? make_depth(width, height) : 0);
        if (depth_texture) {
            glGenTextures(1, &_depth_texture);
            glBindTexture(GL_TEXTURE_2D, _depth_texture);
            glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH_COMPONENT24, width, height, 0, GL_DEPTH_COMPONENT, GL_UNSIGNED_INT, nullptr);
            // The default filter wants mipmaps, and with its single level the texture would be
            // incomplete.
            for (GLenum f : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER}) glTexParameteri(GL_TEXTURE_2D, f, GL_NEAREST);
            glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, _depth_texture, 0);
        }
        if (samples > 0) {
            glGenFramebuffers(1, &_many);
            GLuint buffers[2];
            glGenRenderbuffers(2, buffers);
            _many_color = buffers[0], _many_depth = buffers[1];
            glBindFramebuffer(GL_FRAMEBUFFER, _many);
            glBindRenderbuffer(GL_RENDERBUFFER, _many_color);
            glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_RGBA8, width, height);
            glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, _many_color);
            glBindRenderbuffer(GL_RENDERBUFFER, _many_depth);
            glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_DEPTH_COMPONENT24, width, height);
            glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, _many_depth);
        }
        return true;
    }
    void bind() const {
        glBindFramebuffer(GL_FRAMEBUFFER, _many ? _many : _frame);
        glViewport(0, 0, _width, _height);
    }
    // Several samples a pixel become one.
    void finish() const {
        if (!_many) return;
        glBindFramebuffer(GL_READ_FRAMEBUFFER, _many);
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, _frame);
        const GLbitfield what = GL_COLOR_BUFFER_BIT | (_depth_texture ? GL_DEPTH_BUFFER_BIT : 0);
        // Blitting depth needs GL_NEAREST and equal formats on both sides, hence
        // GL_DEPTH_COMPONENT24 for the texture and for _many_depth.
        glBlitFramebuffer(0, 0, _width, _height, 0, 0, _width, _height, what, GL_NEAREST);
    }
    GLuint color() const { return _color; }
    GLuint depth() const { return _depth_texture; }
    GLuint frame() const { return _frame; }
    int width() const { return _width; }
    int height() const { return _height; }
    // Before the texture has its size: not knowing that nobody wants smaller ones, a driver would make room for them, too.
    static void smooth() {
        for (GLenum f : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER}) glTexParameteri(GL_TEXTURE_2D, f, GL_LINEAR);
        for (GLenum w : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) glTexParameteri(GL_TEXTURE_2D, w, GL_CLAMP_TO_EDGE);
    }

private:
    struct Coming {
        Errands* errands;  // outlives this
        IVec2 size;
        GLuint color = 0, depth = 0;
        Errands::Over over;
    };
    void forget_coming() {
        if (!_coming) return;
        // The ids are read when the errand runs, since they may still be 0 when it is queued; the
        // errand that makes them has to run first. The errands pointer is read before
        // std::exchange empties _coming.
        _coming->errands->run([c = std::exchange(_coming, nullptr)] {
            glDeleteTextures(1, &c->color);
            glDeleteRenderbuffers(1, &c->depth);
        });
    }
    static GLuint make_color(int width, int height, int samples) {
        GLuint color = 0;
        glGenTextures(1, &color);
        glBindTexture(GL_TEXTURE_2D, color);
        constexpr GLenum BGRA = 0x80E1;  // of GL_EXT_texture_format_BGRA8888
        // GL ES resolves samples only between equal colour formats, and _many_color is GL_RGBA8,
        // so BGRA is left to pictures without samples.
        const bool like_window = samples == 0 && drawn_like_window();
        smooth();
        glTexImage2D(GL_TEXTURE_2D, 0, like_window ? BGRA : GL_RGBA8, width, height, 0, like_window ? BGRA : GL_RGBA, GL_UNSIGNED_BYTE,
                     nullptr);
        return color;
    }
    static GLuint make_depth(int width, int height) {
        GLuint depth = 0;
        glGenRenderbuffers(1, &depth);
        glBindRenderbuffer(GL_RENDERBUFFER, depth);
        glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH_COMPONENT24, width, height);
        return depth;
    }
    void attach(GLuint color, GLuint depth) {  // to the frame that is bound
        _color = color, _depth = depth;
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, color, 0);
        if (depth) glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, depth);
    }
    void drop() {
        // The other ids are made along with _frame, so without it there is nothing to delete.
        if (!_frame) return;
        const GLuint frames[] = {_frame, _many}, textures[] = {_color, _depth_texture}, buffers[] = {_depth, _many_color, _many_depth};
        glDeleteFramebuffers(2, frames);  // zeros are passed over
        glDeleteTextures(2, textures);
        glDeleteRenderbuffers(3, buffers);
        _frame = _many = _color = _depth_texture = _depth = _many_color = _many_depth = 0;
    }
    GLuint _frame = 0, _many = 0, _color = 0, _depth_texture = 0, _depth = 0, _many_color = 0, _many_depth = 0;
    int _width = 0, _height = 0, _samples = 0;
    std::shared_ptr<Coming> _coming;
};
