/*
 * Draws plain rectangles, pictures and progress bars, and runs a slider moved by pointer or keys.
 * Setters store state and ask for a redraw; draw() later turns that state into painter calls in
 * the control's own coordinates, from 0,0 to own_size(). Picture shows either an image or a
 * texture, and a new one drops the other. In Slider, pointer and keys both go through set_value(),
 * which snaps with kept() and tells `changed`; `released` follows once the movement ends.
 */
#include "engine/gui/shapes.h"

#include "engine/gui/default_look.h"
#include "engine/gui/painter.h"

#include <algorithm>

void ColorRect::draw(Painter& painter) {
    const Rect all{0, 0, own_size().x, own_size().y};
    if (_from == _to) painter.rect(all, _from);
    else painter.gradient(all, _from, _to, _down);
}

Separator::Separator(const Color& color, float thickness, bool upright) : _color(color) {
    set_min_size(upright ? Vec2(thickness, 0) : Vec2(0, thickness));
    set_align(upright ? Align::center : Align::fill, upright ? Align::fill : Align::center);
}
void Separator::draw(Painter& painter) { painter.rect({0, 0, own_size().x, own_size().y}, _color); }

// --- Picture ---

Picture::Picture(ImagePtr image, PictureFit fit, std::string name) : Control(std::move(name)), _fit(fit) { set_image(std::move(image)); }

void Picture::set_image(ImagePtr image) {
    // A null image goes on even when _image is null already, because it must still clear a texture
    // set before.
    if (image && _image == image) return;
    // Read the size before the move below empties `image`.
    const Vec2 size = image ? Vec2(image->width, image->height) : Vec2(0);
    _image = std::move(image);
    _texture = 0;
    _picture_size = size;
    redraw();
}

void Picture::set_texture(TextureId texture, Vec2 size, CanvasLook look, Vec4 parameters) {
    if (texture == _texture && size == _picture_size && look == _look && parameters == _parameters) return;
    _image = nullptr;
    _texture = texture;
    _look = look;
    _parameters = parameters;
    _picture_size = size;
    redraw();
}

void Picture::set_while_shown(Callback<void()> call) {
    _while_shown = std::move(call);
    run_frames(bool(_while_shown));
}
void Picture::frame(float) {
    if (_while_shown && shown_on_screen()) _while_shown();
}

void Picture::draw(Painter& painter) {
    // A look other than `picture` is drawn even with texture 0.
    if (!_image && !_texture && _look == CanvasLook::picture) return;
    const Vec2 room = own_size();
    Rect to{0, 0, room.x, room.y}, part{0, 0, 1, 1};
    // Without a known size there are no proportions to keep, and dividing by it would fail, so the
    // picture is stretched. Take 200x100 in a room of 100x100: fill is (0.5, 1). `cover` shows the
    // middle half, part = (0.25, 0, 0.5, 1); `inside` scales by 0.5 to 100x50 and starts at y 25.
    if (_picture_size.x > 0 && _picture_size.y > 0 && _fit != PictureFit::stretch) {
        const Vec2 fill = room / _picture_size;
        if (_fit == PictureFit::cover) {
            const Vec2 seen = fill / std::max(fill.x, fill.y);
            part = {(1 - seen.x) / 2, (1 - seen.y) / 2, seen.x, seen.y};
        } else {
            const Vec2 shown = _picture_size * std::min(fill.x, fill.y);
            to = {(room.x - shown.x) / 2, (room.y - shown.y) / 2, shown.x, shown.y};
        }
    }
    if (_image) painter.image(_image, to, {}, part);
    else painter.texture(_texture, to, {}, part, _look, _parameters);
}

// --- ProgressBar ---

void ProgressBar::set_value(float fraction) {
    fraction = clamp(finite(fraction) ? fraction : 0.0f, 0.0f, 1.0f);
    if (_value == fraction) return;
    _value = fraction;
    redraw();
}
void ProgressBar::set_fill(const StyleBox& box) {
    _fill = std::make_unique<StyleBox>(box);
    redraw();
}
const StyleBox& ProgressBar::default_box(ControlState) const { return default_look().track; }

void ProgressBar::draw(Painter& painter) {
    const Sides inner = box().inner();
    const float room = own_size().x - inner.x(), height = own_size().y - inner.y();
    // At 0 nothing is drawn; otherwise the least width below would leave a stub in an empty bar.
    if (_value <= 0) return;
    // A short rest keeps its round ends.
    painter.box(_fill ? *_fill : default_look().bar, {inner.left, inner.top, std::max(room * _value, std::min(height, room)), height});
}

// --- Slider ---

struct Slider::Look {
    StyleBox track = default_look().track, fill = default_look().bar;
    Color grabber{0.95f, 0.97f, 0.96f};
    float thickness = 6;
};

// A `high` below `low` is raised to it, so clamp() gets its bounds in order.
Slider::Slider(double low, double high, double step, std::string name)
    : Control(std::move(name)), _low(low), _high(std::max(low, high)), _step(step), _value(low), _look(std::make_unique<Look>()) {
    set_pointer_mode(PointerMode::take);
    set_pointer_shape(PointerShape::hand);
    set_focusable(true);
}
Slider::~Slider() = default;

double Slider::kept(double value) const {
    if (!std::isfinite(value)) return _low;
    // Steps count from _low, not from 0. Clamping comes after snapping because a step may
    // overshoot: from 0 to 1 by 0.35, the value 1 snaps to 1.05 and is brought back to 1.
    if (_step > 0) value = _low + std::round((value - _low) / _step) * _step;
    return std::round(clamp(value, _low, _high) * 1e9) / 1e9;  // 0.15, not 0.15000000000000002
}

void Slider::set_value_silently(double value) {
    _value = kept(value);
    redraw();
}
void Slider::set_value(double value) {
    // Compares the snapped value, so dragging within one step does not tell `changed` again.
    if (kept(value) == _value) return;
    set_value_silently(value);
    changed(_value);
}

void Slider::set_look(const StyleBox& track, const StyleBox& fill, const Color& grabber, float thickness) {
    *_look = {track, fill, grabber, thickness};
    // The height follows the thickness, so a redraw alone is not enough.
    layout_changed();
}

std::string Slider::spoken() const { return number_text(_value); }
float Slider::content_height(float) const { return std::round(_look->thickness * 2.7f); }

void Slider::draw(Painter& painter) {
    const Vec2 size = own_size();
    const float knob = _look->thickness * 1.3f, top = (size.y - _look->thickness) / 2;
    // The knob's centre stays one radius away from both ends. With thickness 6 and width 100, the
    // radius is 7.8 and half way is 7.8 + 84.4 * 0.5 = 50. An empty range puts it at the left
    // instead of dividing by zero.
    const float at = _high > _low ? static_cast<float>((_value - _low) / (_high - _low)) : 0, x = knob + (size.x - 2 * knob) * at;
    painter.box(_look->track, {0, top, size.x, _look->thickness}, disabled() ? 0.5f : 1);
    painter.box(_look->fill, {0, top, x, _look->thickness}, disabled() ? 0.5f : 1);
    painter.disc({x, size.y / 2}, hovered() || _dragged ? knob * 1.12f : knob,
                 disabled() ? _look->grabber.with_alpha(0.5f) : _look->grabber);
}

bool Slider::on_pointer(const PointerEvent& event) {
    // The inverse of the position in draw(); change the knob's size in both.
    const float knob = _look->thickness * 1.3f, room = own_size().x - 2 * knob;
    const auto follow = [&] {
        if (room > 0) set_value(_low + (_high - _low) * clamp((event.at.x - knob) / room, 0.0f, 1.0f));
    };
    switch (event.kind) {
    case PointerEvent::Kind::wheel: return false;
    case PointerEvent::Kind::press:
        if (event.button != MouseButton::left) return false;
        _dragged = true;
        if (event.swipe == Swipe::own) follow();  // a finger may be about to scroll
        return true;
    case PointerEvent::Kind::move:
        if (_dragged && event.swipe == Swipe::own) follow();
        return _dragged;
    default:
        if (std::exchange(_dragged, false)) {
            // A press that never became a swipe sets the value only now, where it was let go.
            if (event.kind == PointerEvent::Kind::release && event.swipe == Swipe::none) follow();
            redraw();
            released(_value);
        }
        return true;
    }
}

bool Slider::on_key(const InputEvent& event) {
    if (!focused() || event.kind != RawEvent::Kind::key || !event.pressed) return false;
    // Without steps a key moves a twentieth of the range, 0.05 for 0 to 1.
    const double step = _step > 0 ? _step : (_high - _low) / 20;
    switch (event.place) {
    case Key::left: set_value(_value - step); break;
    case Key::right: set_value(_value + step); break;
    case Key::home: set_value(_low); break;
    case Key::end: set_value(_high); break;
    default: return false;
    }
    released(_value);
    return true;
}
