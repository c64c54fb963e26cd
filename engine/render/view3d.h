// View3D: a picture of a world that is not the window's: a turntable, a lobby camera, a map, a thumbnail.
// Its picture is a texture that the interface shows. It costs nothing while it is not drawn.
//
//   auto* view = add<View3D>(720, 900);                 // with a world of its own
//   view->world().add<ModelInstance>(figure);
//   view->camera().set_position({0, 1, 3}); view->camera().look_at({0, 1, 0});
//   picture->set_texture(view->texture());
#pragma once

#include "engine/canvas/canvas.h"
#include "engine/render/camera3d.h"

class View3D : public Node {
public:
    enum class When : uint8_t { never, once, shown, always };

    View3D(int width, int height, std::string name = {});                    // a world of its own, with a camera
    View3D(int width, int height, Camera3D* camera, std::string name = {});  // shares the camera's world
    ~View3D() override;

    World3D& world() const { return *_world; }     // its own; a shared one is the camera's
    Camera3D& camera() const { return *_camera; }  // its own

    void set_size(int width, int height);
    int width() const { return _width; }
    int height() const { return _height; }

    // `shown`: drawn while somebody calls keep_shown() each frame (the control that shows it does).
    void set_when(When when) { _when = when; }
    When when() const { return _when; }
    void draw_once() { _when = When::once; }  // the next picture, then never
    void keep_shown() { _seen = 2; }
    bool clear_background = false;  // see-through where nothing stands

    TextureId texture() const { return _texture; }  // valid at once; empty until first drawn
    // Draws it once and hands over the pixels, top row first, some frames later.
    void take_picture(Callback<void(const Image&)> done);

private:
    friend class Renderer;
    void enter() override;
    Camera3D* eye() const { return _shared ? _shared.get() : _camera; }

    int _width, _height;
    World3D* _world = nullptr;
    Camera3D* _camera = nullptr;
    Weak<Camera3D> _shared;
    When _when = When::shown;
    int _seen = 0;
    TextureId _texture;
    std::vector<Callback<void(const Image&)>> _waiting;
};
