#include "engine/render/signs.h"

#include "engine/render/camera3d.h"
#include "engine/resources/load.h"
#include "engine/resources/pixels.h"
#include "engine/scene/scene_tree.h"
#include "engine/text/text_block.h"

#include <utility>

static float g_growth = 1;
constexpr float NEAREST_HEIGHTS = 3;

void set_sign_growth(float factor) { g_growth = factor; }

Sprite3D::Sprite3D(std::string texture, float metres_per_pixel, std::string name)
    : ModelInstance(model_of(metre_quad()), std::move(name)), _texture(std::move(texture)), _scale(metres_per_pixel) {
    DrawSettings how;
    how.casts_shadow = how.receives_shadow = false;
    how.layers = LAYER;
    set_settings(how);
    refresh();
}

void Sprite3D::set_texture(std::string path) {
    _texture = std::move(path);
    _image = nullptr;
    refresh();
}
void Sprite3D::set_image(std::shared_ptr<const Image> image) {
    _image = std::move(image);
    refresh();
}
void Sprite3D::set_metres_per_pixel(float m) {
    _scale = m;
    refresh();
}
void Sprite3D::set_depth_test(bool on) {
    if (std::exchange(_depth_test, on) != on) refresh();
}
void Sprite3D::set_priority(int priority) {
    _priority = priority;
    refresh();
}
void Sprite3D::set_facing(bool on) {
    _facing = on;
    refresh();
}

void Sprite3D::refresh() {
    if (!_image && !_texture.empty()) _image = load<Image>(_texture);
    show_part(0, _image != nullptr);
    if (!_image) return;
    Material m;
    m.image = _image;
    m.texture = _texture;
    m.blend = Blend::blended;
    m.unlit = true;
    m.both_sides = _facing;  // from behind it would read mirrored
    m.depth_test = _depth_test;
    m.faces_camera = _facing;
    m.fog = false;
    m.priority = _priority;
    set_override(0, m);
    const Vec2 size = Vec2(_image->width, _image->height) * _scale;
    // What points something out from afar would fill the picture close to the eye.
    DrawSettings how = settings(0);
    how.near_m = _facing ? size.y * NEAREST_HEIGHTS : 0;
    if (how != settings(0)) set_settings(how);
    set_part_transform(0, {.position = Vec3(0), .scale = Vec3(size, 1)});
}

Label3D::Label3D(Text text, const LabelStyle& style, std::string name)
    : Sprite3D({}, style.metres_per_pixel, std::move(name)), _text(std::move(text)), _style(style) {
    run_frames();
    set_style(style);
}

void Label3D::set_text(Text text) {
    _text = std::move(text);
    repaint();
}

void Label3D::set_style(const LabelStyle& style) {
    _style = style;
    _painted.clear();
    set_depth_test(style.depth_test);
    set_facing(style.facing);
    set_priority(style.priority);
    repaint();
}

// Painted once it is to be seen: what shows only from near when somebody comes near, a crowd's names over several frames.
bool Label3D::has_turn() const {
    if (!tree() || !shown()) return false;
    const float far = settings(0).far_m;
    if (far <= 0) return true;
    if ((tree()->frame_number() + reinterpret_cast<uintptr_t>(this) / 64) % 8 != 0) return false;
    const Camera3D* eye = Camera3D::current_of(*tree());
    return eye && glm::distance(eye->world_position(), world_position()) < far + 2;
}

void Label3D::frame(float) {
    if (_late || (_text.depends_on_language() && translations().revision() != _language)) repaint();
    if (_style.facing && shown()) fit_distance();
}

// Far off it grows as its style allows; close to the eye it shrinks, or three letters would fill the picture.
void Label3D::fit_distance() {
    constexpr float READABLE = 0.028f, LARGEST = 0.045f, STEP = 0.05f;  // heights for each metre of distance
    const Camera3D* eye = Camera3D::current_of(*tree());
    if (!eye) return;
    const float height = static_cast<float>(_style.size) * _style.metres_per_pixel;
    const float heights = glm::dot(world_position() - eye->world_position(), eye->forward()) / height;  // as the picture measures it
    const float wanted = std::min(clamp(heights * READABLE * g_growth, 1.0f, _style.grows_to * g_growth), heights * LARGEST * g_growth);
    const float fitted = std::max(1.0f, std::round(wanted / STEP)) * STEP;  // smaller changes are not seen
    if (std::exchange(_fitted, fitted) != fitted) set_scale(fitted);
}

void Label3D::repaint() {
    _late = !has_turn();
    if (_late) return;
    _language = translations().revision();
    const std::string now = _text.str();
    if (now == _painted) return;
    _painted = now;
    if (now.empty()) {
        set_image(nullptr);
        return;
    }
    // Drawn at twice its size, so that it stays sharp when one steps close.
    constexpr float SHARP = 2;
    TextLook look;
    look.face = _style.bold ? FontFace::bold : FontFace::ui;
    look.size = static_cast<float>(_style.size) * SHARP;
    look.color = _style.color;
    look.outline = static_cast<float>(_style.outline) * SHARP * 0.5f;
    look.outline_color = _style.outline_color;
    TextFit fit;
    fit.align = TextAlign::center;
    if (_style.max_width > 0) fit.width = _style.max_width * SHARP, fit.wrap = TextWrap::words;
    set_metres_per_pixel(_style.metres_per_pixel / SHARP);
    set_image(with_pixels_to_go(std::make_shared<Image>(draw_text(lay_out(now, look, fit), look))));
}
