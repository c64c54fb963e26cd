// One place within another: where things stand that are drawn or bumped into by the hundred.
#pragma once

#include "engine/models/model.h"

// `inner` seen from where `outer` is. Exact while nothing is turned inside a scale that differs by axis.
inline Transform operator*(const Transform& outer, const Transform& inner) {
    return {outer.position + outer.rotation * (outer.scale * inner.position), outer.rotation * inner.rotation, outer.scale * inner.scale};
}

// Of a part in its model.
inline Transform place_in_model(const Model& model, int part) {
    Transform place = model.parts[part].transform;
    for (int above = model.parts[part].parent; above >= 0; above = model.parts[above].parent) place = model.parts[above].transform * place;
    return place;
}
