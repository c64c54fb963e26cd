// TutorialPin: the golden pin that stands where the guide's next step is done. The guide makes it and moves it, and the large
// map looks for it (group guide_pin).
#pragma once

#include "engine/scene/node3d.h"

#include <optional>

class TutorialPin : public Node3D {
public:
    TutorialPin();
    // On the ground; none: hidden. Below words only its ring stays once one is near enough to read them.
    void point_at(const std::optional<Vec3>& place, bool below_words = false);

private:
    void frame(float delta_s) override;
    Vec3 _place{0};
    Node3D *_shape, *_needle;
    float _phase = 0;
    bool _below_words = false;
};
