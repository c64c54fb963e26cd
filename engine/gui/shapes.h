// Shapes, pictures and bars: controls that only show something, and the slider.
#pragma once

#include "engine/canvas/canvas.h"
#include "engine/gui/control.h"

// One colour, or two running into each other. Takes no pointer until told to; as a dim behind a dialog:
//   dim->fill_parent(); dim->set_pointer_mode(PointerMode::take); dim->clicked.connect(this, &Dialog::close);
class ColorRect : public Control {
public:
    explicit ColorRect(const Color& color, std::string name = {}) : Control(std::move(name)), _from(color), _to(color) {}
    void set_color(const Color& color) {
        _from = _to = color;
        redraw();
    }
    void set_gradient(const Color& from, const Color& to, bool down = true) {
        _from = from;
        _to = to;
        _down = down;
        redraw();
    }

protected:
    void draw(Painter& painter) override;

private:
    Color _from, _to;
    bool _down = true;
};

// A thin line across a column or down a row.
class Separator : public Control {
public:
    explicit Separator(const Color& color = {1, 1, 1, 0.12f}, float thickness = 1, bool upright = false);

protected:
    void draw(Painter& painter) override;

private:
    Color _color;
};

// clang-format off
enum class PictureFit : uint8_t {
    stretch,     // fills its room, whatever the proportions
    inside,      // whole and centred, proportions kept
    cover,       // fills the room, proportions kept, cut off at two sides
};
// clang-format on

// Asks for no room: set_min_size says how large it is.
class Picture : public Control {
public:
    explicit Picture(ImagePtr image = {}, PictureFit fit = PictureFit::inside, std::string name = {});
    void set_image(ImagePtr image);
    const ImagePtr& image() const { return _image; }
    // What the renderer draws: a 3D view, a web page, a bubble. `look` and `parameters` as in canvas.h.
    void set_texture(TextureId texture, Vec2 size, CanvasLook look = CanvasLook::picture, Vec4 parameters = Vec4(0));
    // Called each frame while it can be seen, for sources that rest otherwise:
    //   picture->set_texture(view->texture(), {720, 900});
    //   picture->set_while_shown([view = Weak<View3D>(view)] { if (view) view->keep_shown(); });
    void set_while_shown(Callback<void()> call);
    void set_fit(PictureFit fit) {
        _fit = fit;
        redraw();
    }

protected:
    void draw(Painter& painter) override;
    void frame(float delta_s) override;

private:
    ImagePtr _image;
    Callback<void()> _while_shown;
    TextureId _texture = 0;
    CanvasLook _look = CanvasLook::picture;
    Vec4 _parameters{0};
    Vec2 _picture_size{0};
    PictureFit _fit;
};

// Track and fill; no text. Its box is the track.
class ProgressBar : public Control {
public:
    explicit ProgressBar(std::string name = {}) : Control(std::move(name)) {}
    void set_value(float fraction);
    float value() const { return _value; }
    void set_fill(const StyleBox& box);

protected:
    void draw(Painter& painter) override;
    float content_height(float width) const override { return 6; }
    const StyleBox& default_box(ControlState state) const override;

private:
    float _value = 0;
    std::unique_ptr<StyleBox> _fill;
};

class Slider : public Control {
public:
    Slider(double low, double high, double step, std::string name = {});
    ~Slider() override;
    double value() const { return _value; }
    void set_value(double value);  // tells `changed` when it is another
    void set_value_silently(double value);
    void set_look(const StyleBox& track, const StyleBox& fill, const Color& grabber, float thickness = 6);

    Signal<double> changed;
    Signal<double> released;  // the hand let go, or a key moved it

    std::string spoken() const override;

protected:
    float content_width() const override { return 60; }
    float content_height(float width) const override;
    void draw(Painter& painter) override;
    bool on_pointer(const PointerEvent& event) override;
    bool on_key(const InputEvent& event) override;
    bool is_pressed() const override { return true; }
    bool keeps_drag(Vec2 motion) const override { return std::fabs(motion.x) > std::fabs(motion.y); }

private:
    double kept(double value) const;
    double _low, _high, _step, _value;
    struct Look;
    std::unique_ptr<Look> _look;
    bool _dragged = false;
};
