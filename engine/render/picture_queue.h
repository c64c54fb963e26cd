// PictureQueue: small pictures of models, taken one after the other so that a page of three hundred never stalls a
// frame. A service or a child of whoever asks; its stages are used again, and it costs nothing while it is empty.
//
//   queue->take(this, 128, [=](World3D& stage, Camera3D& camera) {
//       stage.add<ModelInstance>(model);                 // lights and camera are yours to place too
//       camera.set_position({1, 1, 2}); camera.look_at({0, 0.5f, 0});
//   }, [this](const Image& picture) { show(picture); });
#pragma once

#include "engine/models/model.h"
#include "engine/render/view3d.h"

#include <deque>

class PictureQueue : public Node {
public:
    explicit PictureQueue(std::string name = {}, int stages = 3);

    using Arrange = Callback<void(World3D& stage, Camera3D& camera)>;
    using Done = Callback<void(const Image& picture)>;
    // The background is see-through. When `owner` is gone by then nobody is told; higher priorities come first.
    void take(Node* owner, int side, Arrange arrange, Done done, int priority = 0);
    int waiting() const;  // those being drawn, too

private:
    struct Wanted {
        Weak<Node> owner;
        int side;
        Arrange arrange;
        Done done;
        int priority;
    };
    struct Stage {
        View3D* view;
        bool busy = false;
    };
    void frame(float delta_s) override;
    void begin(Stage& stage, Wanted wanted);

    int _stage_count;
    std::vector<std::unique_ptr<Stage>> _stages;
    std::deque<Wanted> _wanted;
};
