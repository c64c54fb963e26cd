// Recolours models without touching the materials they share with every other copy. Each surface keeps its own
// texture; named looks (Material::shader) stay as they are. All reach the node and everything below it.
#pragma once

#include "base/color.h"
#include "engine/render/model_instance.h"

namespace MeshTint {

template <class Work> void each_model(Node& node, const Work& work) {
    if (node.leaving()) return;
    if (auto* model = dynamic_cast<ModelInstance*>(&node)) work(*model);
    for (Node* child : node.children()) each_model(*child, work);
}

void apply_albedo_tint(Node* root, const Color& tint);  // multiplies: a second tint builds on the first
void set_albedo_color(Node* root, const Color& color);
void set_mesh_albedo(ModelInstance* model, const Color& color, int part = ModelInstance::ALL);
void clear_material_overrides(Node* root);  // back to the model's own materials

// What wear does to houses and walls: a red cast below half of their durability, white above.
Color wear_tint(int durability);

}  // namespace MeshTint
