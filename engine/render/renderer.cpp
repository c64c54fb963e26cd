/*
 * Draws each picture in a fixed order: off-screen views, the current camera's world, then the
 * interface on top. draw_frame() sets what the frame may spend on new shaders, runs the stages and
 * ends with tidy(), which drops what went unused and raises frame_number. That number and
 * world_ms, a clock that passes only while a world is drawn, tell what is old. In software a view
 * may take several frames, its state kept in its ViewTarget. Construction, drawing and destruction
 * need the GL context to be current.
 */
#include "engine/render/renderer.h"

#include "base/log.h"
#include "base/time.h"
#include "engine/render/camera3d.h"
#include "engine/render/renderer_parts.h"
#include "engine/render/view3d.h"
#include "engine/scene/scene_tree.h"

#include <algorithm>

constexpr int64_t UNUSED_MS = 20000;

Renderer::Parts::Parts() {
    const auto* name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    device = name ? name : "unknown";
    software = drawn_in_software();
    log_info("[picture] drawn by %s", device.c_str());
}

Renderer::Parts::~Parts() {
    for (auto& [id, t] : canvas_textures) glDeleteTextures(1, &t.name);
    for (const CanvasProgram& program : canvas_programs)
        if (program.name) glDeleteProgram(program.name);
    glDeleteBuffers(1, &frame_block);
    glDeleteTextures(1, &skins);
}

// Has to follow the last canvas of the frame: buffers not drawn under the present frame_number go,
// and only then is the number raised. Raised first, it would make every list look abandoned.
void Renderer::Parts::tidy() {
    meshes.tidy();
    // Another list may begin life where one that is gone has lain.
    std::erase_if(canvas_buffers, [this](const auto& entry) { return entry.second.drawn_at != frame_number; });
    if (++frame_number % 600 == 0) std::erase_if(prepared, [](const auto& p) { return p.second.source.expired(); });
    // Where shaders are rehearsed, each takes more than a megabyte, and a millisecond to have back.
    if (!rehearsal || frame_number % 2 != 0) return;
    const bool settled = world_ms - window_world_ms > 300;  // what drew only another world, such as the lobby's, is over
    // Deletes at most one program a call. With world_ms at 50000 and a window world since 45000,
    // those last drawn before 45000 may go; had that world begun at 49800 it would not be settled,
    // and the limit would be 30000.
    programs.forget_before(settled ? std::max(window_world_ms, world_ms - UNUSED_MS) : world_ms - UNUSED_MS, 1);
}

Renderer::Renderer() : _parts(std::make_unique<Parts>()) {}
Renderer::~Renderer() = default;

const RenderSettings& Renderer::settings() const { return _parts->settings; }
void Renderer::set_settings(const RenderSettings& settings) {
    _parts->settings = settings;
    _parts->settings.scale = clamp(settings.scale, 0.4f, 1.0f);
    if (settings.samples > 1) {
        GLint most = 0;
        glGetIntegerv(GL_MAX_SAMPLES, &most);
        _parts->settings.samples = std::min(settings.samples, most);
    }
}

void Renderer::keep_pace(float frame_ms) {
    // Comes to rest where one frame in eight takes longer; a single long one changes little. It only grows while pictures
    // need more than they get: that others were quick does not tell what this machine can draw.
    constexpr float ENOUGH_MS = 12, LESS = 0.985f, MORE = 1.002f, SETTLES = 0.01f;
    const bool asked = _parts->plan.density < SOFTWARE_DENSITY;
    _parts->arrived = std::min(_parts->arrived + SETTLES, 1.0f);
    // A frame of 20 ms takes detail from 0.62 to about 0.611; seven quick ones, while more is
    // asked for, bring it back to about 0.619. Quick frames without that need leave it alone.
    _parts->detail = clamp(_parts->detail * (frame_ms > ENOUGH_MS ? LESS : asked ? MORE : 1), LEAST_PACE, 1.0f);
}

void Renderer::begin_threads() {
    if (!_parts->software) return;
    _parts->rehearsal = Rehearsal::begin();
    _parts->errands = Errands::begin();
    // A bare pointer: Parts declares errands before textures, so the textures are destroyed first
    // and cannot outlive it.
    _parts->textures.errands = _parts->errands.get();
}
void Renderer::set_before_window(Callback<void()> call) { _parts->before_window = std::move(call); }
void Renderer::hold_moment(float seconds) { _parts->moment = seconds; }
const RenderFigures& Renderer::figures() const { return _parts->figures; }
const std::string& Renderer::device() const { return _parts->device; }
bool Renderer::software() const { return _parts->software; }

void Renderer::draw_frame(SceneTree& tree, IVec2 size, std::span<const CanvasList* const> interface, bool in_steps) {
    const bool stepwise = in_steps && _parts->software;
    const uint64_t frame = _parts->frame_number;
    Stopwatch watch;
    if (_parts->errands) _parts->errands->help();
    _parts->textures.upload_some(2);
    // One new shader, or a few quick ones: with more this frame would be a long one.
    _parts->shader_ms = in_steps ? 3 - watch.ms() : INFINITY;
    if (!stepwise || frame > 0) _parts->draw_views(tree);  // the first picture has enough to do
    draw_world(Camera3D::current_of(tree), size);
    // tidy() has not raised the number yet: the second frame looks ahead to item 0, the third to
    // item 1.
    if (stepwise && frame > 0) draw_look_ahead(static_cast<size_t>(frame - 1), size);
    for (const CanvasList* list : interface)
        if (list) _parts->draw_canvas(*list, size);
    // The slot is emptied before the callback runs, so that it may itself ask for the next frame.
    if (_parts->keep) std::exchange(_parts->keep, nullptr)(read_picture(size));
    if (_parts->software) glFlush();  // the other cores go on while this one has other work
    _parts->tidy();
    _parts->figures.draw_ms = static_cast<float>(watch.ms());
}

void Renderer::draw_world(Camera3D* camera, IVec2 size) {
    if (camera && camera->world() && !camera->world()->covered) {
        const int64_t now_ms = time_ms();
        // At most 100 ms count for one picture: after five seconds behind a shop the clock moves
        // on by 100, not 5000. UNUSED_MS therefore spans at least 200 drawn worlds.
        _parts->world_ms += clamp<int64_t>(now_ms - std::exchange(_parts->world_drawn_at_ms, now_ms), 0, 100);
        if (std::exchange(_parts->window_world, camera->world()) != camera->world()) _parts->window_world_ms = _parts->world_ms;
        _parts->draw_scene(*camera, _parts->plan, {.size = size, .main_view = true});
        return;
    }
    _parts->figures = {};
    _parts->enter_window();
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glViewport(0, 0, size.x, size.y);
    glClearColor(0.05f, 0.09f, 0.08f, 1);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
}

void Renderer::draw_canvas(const CanvasList& list, IVec2 size) {
    _parts->enter_window();
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glViewport(0, 0, size.x, size.y);
    _parts->draw_canvas(list, size);
}

static Image read_pixels(GLuint frame, IVec2 size) {
    Image image{size.x, size.y, std::vector<uint8_t>(size_t(size.x) * size.y * 4)};
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(0, 0, size.x, size.y, GL_RGBA, GL_UNSIGNED_BYTE, image.rgba.data());
    const size_t row = size_t(size.x) * 4;
    // GL hands over the bottom row first. Of 5 rows, 0 changes places with 4 and 1 with 3; the
    // middle one stays.
    for (int y = 0; y < size.y / 2; ++y)
        std::swap_ranges(image.rgba.begin() + static_cast<std::ptrdiff_t>(y * row),
                         image.rgba.begin() + static_cast<std::ptrdiff_t>((y + 1) * row),
                         image.rgba.end() - static_cast<std::ptrdiff_t>((y + 1) * row));
    return image;
}

void Renderer::keep_next_frame(Callback<void(Image)> keep) { _parts->keep = std::move(keep); }

Image Renderer::read_picture(IVec2 size) const {
    Image image = read_pixels(0, size);
    // The window's alpha is only what drawing left there; kept, it could make holes in the image.
    for (size_t i = 3; i < image.rgba.size(); i += 4) image.rgba[i] = 255;
    return image;
}

// Each target counts as abandoned until a node claims it by its texture; those unclaimed are freed
// at the end. Unwanted views are passed on too, since steps already begun have to go on.
void Renderer::Parts::draw_views(SceneTree& tree) {
    view_drawn = false;
    for (auto& [id, target] : views) target->seen = false;
    for (Node* node : tree.group(id("views_3d"))) {
        auto* view = dynamic_cast<View3D*>(node);
        if (!view) continue;
        auto& own = views[view->texture()];
        if (!own) own = std::make_unique<ViewTarget>();
        own->seen = true;
        const bool wanted = !view->_waiting.empty() || view->_when == View3D::When::always || view->_when == View3D::When::once ||
            (view->_when == View3D::When::shown && view->_seen > 0);
        view->_seen = std::max(view->_seen - 1, 0);
        draw_view(*view, *own, wanted);
    }
    std::erase_if(views, [](const auto& v) { return !v.second->seen; });
}

void Renderer::Parts::draw_view(View3D& view, ViewTarget& own, bool wanted) {
    Camera3D* eye = view.eye();
    const bool there = eye && eye->world(), once = view._when == View3D::When::once, asked = !view._waiting.empty();
    const IVec2 size(view.width(), view.height());
    // Whoever looks again must not see for a moment what was there before.
    const bool anew = wanted && view._when == View3D::When::shown && own.wanted_at + 1 < frame_number;
    // Renewed only after the comparison above: last wanted in frame 10, a view is anew in frame 12
    // (11 < 12), but not in 11.
    if (wanted) own.wanted_at = frame_number;
    // Drops steps whose picture would be stale, of the wrong size or without a world. It also
    // guards what follows: if own.steps is still set, eye is not null.
    if (anew || !there || IVec2(own.next().width(), own.next().height()) != size) own.steps = nullptr;
    Place place{.size = size, .clear_background = view.clear_background};
    // Goes on even if no longer wanted: a view drawn once is set to never as soon as its steps
    // begin.
    if (own.steps) return draw_step(*eye, own, place);
    if (!wanted || !there) return;

    // A map or a mirror drawn in one go would make every eighth frame a long one.
    if (software && eye->world() == window_world && !asked && !anew) {
        if (!own.next().fit_soon(size.x, size.y, errands.get())) return;
        auto steps = std::make_unique<Steps>();
        place.whole = true;
        place.frame = own.next().frame();
        place.steps = steps.get();
        // On failure these steps are freed on return, and a later frame begins anew.
        if (!draw_scene(*eye, own.plan, place)) return;
        own.steps = std::move(steps);
    } else {
        if (!software) own.target().fit(size.x, size.y, 4);
        else if (!own.target().fit_soon(size.x, size.y, errands.get())) return;
        own.target().bind();
        GLint frame = 0;
        glGetIntegerv(GL_FRAMEBUFFER_BINDING, &frame);
        place.frame = static_cast<GLuint>(frame);
        // Such a picture is kept or handed out, so anything left out for want of a shader would
        // stay missing; it rather comes later.
        place.whole = once || asked;
        if (!draw_scene(*eye, own.plan, place)) return;
        own.target().finish();
    }
    view_drawn = true;
    if (once) view._when = View3D::When::never;
    // Until then the requests stay in _waiting, which makes draw_views() want this view again.
    if (!asked || !textures.all_ready()) return;
    const Image image = read_pixels(own.target().frame(), size);
    // The list is emptied first, so a callback that asks again joins a new one.
    for (auto& done : std::exchange(view._waiting, {})) done(image);
}
