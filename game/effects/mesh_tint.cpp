/*
 * Recolours a tree of models by copying the material of each surface, changing the copy's colour
 * and laying it over that surface as an override, which is why clearing the overrides undoes tints
 * and painted colours alike.
 */
#include "game/effects/mesh_tint.h"

namespace {

template <class Recolor> void recolor(ModelInstance& model, int only, const Recolor& color_of) {
    for (int part = 0; part < model.part_count(); ++part) {
        const MeshPtr& mesh = model.model()->parts[part].mesh;
        if (!mesh || (only >= 0 && part != only)) continue;
        std::vector<Material> looks;
        for (int s = 0; s < static_cast<int>(mesh->surfaces.size()); ++s) {
            // Read before the overrides are cleared below, so that a look laid on earlier is the
            // base of the new one.
            looks.push_back(model.material(part, s));
            if (!looks.back().shader) looks.back().color = color_of(looks.back().color);
        }
        model.clear_overrides(part);  // one over the whole mesh would hide those of its surfaces
        for (int s = 0; s < static_cast<int>(looks.size()); ++s) model.set_surface_override(part, s, looks[s]);
    }
}

}  // namespace

void MeshTint::apply_albedo_tint(Node* root, const Color& tint) {
    if (root)
        each_model(*root, [&](ModelInstance& model) { recolor(model, ModelInstance::ALL, [&](const Color& was) { return was * tint; }); });
}

void MeshTint::set_albedo_color(Node* root, const Color& color) {
    if (root) each_model(*root, [&](ModelInstance& model) { set_mesh_albedo(&model, color); });
}

void MeshTint::set_mesh_albedo(ModelInstance* model, const Color& color, int part) {
    if (model) recolor(*model, part, [&](const Color&) { return color; });
}

void MeshTint::clear_material_overrides(Node* root) {
    if (root) each_model(*root, [](ModelInstance& model) { model.clear_overrides(); });
}

Color MeshTint::wear_tint(int durability) {
    if (durability >= 50) return {};
    // Durability 25 gives t = 0.5 and keeps 0.725 of green and blue; 0 or less keeps 0.55, and 49
    // about 0.89, a step below the white at 50.
    const float t = clamp(static_cast<float>(durability) / 50, 0.0f, 1.0f), kept = 0.55f + 0.35f * t;
    return {1, kept, kept};
}
