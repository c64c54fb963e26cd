// SpawnPortal: the place where newcomers arrive: rings of light that turn on the ground, a faint column, and sparks that
// rise in it. The rings colour the stones instead of adding to them: by day pale paving would only turn white. Only to be
// looked at. Places of kind "portal" make one.
#pragma once

#include "engine/render/model_instance.h"

#include <array>

class Lamp;

class SpawnPortal : public Node3D {
public:
    SpawnPortal();

private:
    void frame(float delta_s) override;
    ModelInstance* glowing(const char* name, MeshData mesh, const Material& light, float height);

    std::array<ModelInstance*, 5> _rings;
    ModelInstance *_core, *_column, *_rim;
    Lamp* _light;
    float _pulse = 0, _strength = 0.75f;
};
