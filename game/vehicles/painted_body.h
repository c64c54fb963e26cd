// PaintedBody: the colour that a player has a vehicle's body sprayed in. Models are coloured at their corners, and those of
// the body can be painted: a grey copy of the model keeps their light and dark, and a tint gives them the colour.
#pragma once

#include "engine/render/model_instance.h"

#include <string_view>

namespace PaintedBody {

void paint(ModelInstance& body, const Color& color, std::string_view finish);
void restore(ModelInstance& body);

}  // namespace PaintedBody
