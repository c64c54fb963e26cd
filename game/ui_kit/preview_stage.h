// PreviewStage: a small lit plate in a window that turns what stands on it: a figure, a vehicle, a building.
// It costs nothing while it cannot be seen. The player turns it by dragging.
//
//   auto* stage = column->add<PreviewStage>(IVec2(420, 560));
//   stage->show(std::make_unique<ModelInstance>(load_model("assets/models/...")));   // fits the camera to it
#pragma once

#include "engine/gui/shapes.h"
#include "engine/render/view3d.h"

// The turntable. Turns about its own upright axis; its children stand on it.
class PreviewPivot : public Node3D {
public:
    static constexpr float RATE = 0.45f;  // radians a second
    explicit PreviewPivot(std::string name = "PreviewPivot") : Node3D(std::move(name)) {}
    void start_spin();  // from yaw 0
    void stop_spin();   // stays as it stands
    bool spinning() const { return _active; }
    void turn_by(float radians);

private:
    void frame(float delta_s) override;
    float _spin = 0;
    bool _active = false;
};

class SunLight;

class PreviewStage : public Control {
public:
    explicit PreviewStage(IVec2 pixels = {512, 512}, std::string name = {});

    // Replaces what stands there and looks at the whole of it. Figures, whose bounds are not known at once, are
    // given their height.
    void show(std::unique_ptr<Node3D> thing, float height_m = 0);
    void clear();
    void set_pixels(IVec2 pixels);                        // at most; a smaller room needs fewer
    void look_at_height(float middle_m, float height_m);  // what of the stage is in the picture
    PreviewPivot& pivot() { return *_pivot; }
    View3D& view() { return *_view; }

private:
    bool drag(const PointerEvent& event);
    void fit_pixels();

    View3D* _view;
    Picture* _picture;
    PreviewPivot* _pivot;
    Node3D* _plate;
    SunLight* _sun;
    IVec2 _most;  // pixels
    bool _held = false;
};
