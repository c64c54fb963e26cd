// Where a line first meets a model, to the triangle: what is fitted can lie on what one points at.
#pragma once

#include "engine/render/camera3d.h"

#include <optional>

class ModelInstance;

std::optional<Vec3> surface_at(const ModelInstance& model, const Camera3D::Ray& ray);
