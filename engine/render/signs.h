// Sprite3D and Label3D: a picture or a text in the world that faces the camera.
#pragma once

#include "base/color.h"
#include "base/text.h"
#include "engine/render/model_instance.h"

class Sprite3D : public ModelInstance {
public:
    static constexpr uint32_t LAYER = layer(17);  // in which all of them are drawn: a camera can leave them out
    explicit Sprite3D(std::string texture = {}, float metres_per_pixel = 0.004f, std::string name = {});
    void set_texture(std::string path);  // of a packaged picture
    void set_image(std::shared_ptr<const Image> image);
    void set_metres_per_pixel(float m);
    void set_color(const Color& color) { set_tint(color); }
    void set_depth_test(bool on);     // off: seen through walls
    void set_priority(int priority);  // higher ones lie over lower ones
    void set_facing(bool on);         // off: stands still, and is seen from its front, +z

private:
    void refresh();
    std::shared_ptr<const Image> _image;
    std::string _texture;
    float _scale;
    int _priority = 0;
    bool _depth_test = true, _facing = true;
};

struct LabelStyle {
    int size = 22;  // font pixels
    float metres_per_pixel = 0.005f;
    Color color{1, 1, 1};
    int outline = 0;  // font pixels
    Color outline_color{0, 0, 0};
    bool bold = false;
    bool depth_test = true;
    bool facing = true;
    int priority = 0;
    float max_width = 0;  // font pixels; above 0 lines are broken
    float grows_to = 1;   // so many times larger with the distance, to stay readable
    bool operator==(const LabelStyle&) const = default;
};

// So many times larger is what all far texts grow to, and what near ones shrink to: a low screen shows the same view with
// fewer lines. As other sizes, it is the process's.
void set_sign_growth(float factor);

class Label3D : public Sprite3D {
public:
    explicit Label3D(Text text = {}, const LabelStyle& style = {}, std::string name = {});
    void set_text(Text text);  // follows changes of the language
    const Text& text() const { return _text; }
    void set_style(const LabelStyle& style);
    const LabelStyle& style() const { return _style; }

private:
    void frame(float delta_s) override;
    void repaint();
    bool has_turn() const;
    void fit_distance();
    float _fitted = 1;
    Text _text;
    LabelStyle _style;
    std::string _painted;
    uint32_t _language = 0;
    bool _late = false;  // the picture still shows an older text, or none
};
