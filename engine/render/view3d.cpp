/*
 * Keeps what a view wants drawn: its size, its camera and the callbacks waiting for a picture. It
 * joins views_3d on entering and draws nothing itself.
 */
#include "engine/render/view3d.h"

// Views name their pictures themselves, out of the way of the renderer's own numbers.
static TextureId g_last_view = 1u << 24;

View3D::View3D(int width, int height, std::string name) : Node(std::move(name)), _texture(++g_last_view) {
    set_size(width, height);
    _world = add<World3D>("World");
    _camera = _world->add<Camera3D>("Camera");
}

// _world and _camera stay null here, so world() and camera() must not be used on such a view.
View3D::View3D(int width, int height, Camera3D* camera, std::string name)
    : Node(std::move(name)), _shared(camera), _texture(++g_last_view) {
    set_size(width, height);
}

View3D::~View3D() = default;

void View3D::set_size(int width, int height) {
    _width = clamp(width, 1, 4096);
    _height = clamp(height, 1, 4096);
}

void View3D::enter() { join(id("views_3d")); }

void View3D::take_picture(Callback<void(const Image&)> done) { _waiting.push_back(std::move(done)); }
