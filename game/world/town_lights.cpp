#include "game/world/town_lights.h"

void TownLights::add_model(ModelInstance& model) {
    if (!model.model()) return;
    for (int p = 0; p < model.part_count(); ++p) {
        const MeshPtr& mesh = model.model()->parts[p].mesh;
        for (int s = 0; mesh && s < static_cast<int>(mesh->surfaces.size()); ++s) {
            const int material = mesh->surfaces[s].material;
            if (material < 0 || mesh->materials[material].name != "glow") continue;
            _glowing.push_back({&model, p, s});
            light(_glowing.back());
        }
    }
}

void TownLights::add_lamp(Lamp& lamp) {
    _lamps.push_back({&lamp, lamp.energy});
    if (!_night) lamp.energy = 0;
}

void TownLights::light(const Glowing& glowing) const {
    const ModelPart& part = glowing.model->model()->parts[glowing.part];
    Material material = part.mesh->materials[part.mesh->surfaces[glowing.surface].material];
    if (_night) {
        material.emission = {1, 0.72f, 0.34f};
        material.emission_energy = 1.1f;
    }
    glowing.model->set_surface_override(glowing.part, glowing.surface, material);
}

void TownLights::set_night(bool on) {
    if (on == _night) return;
    _night = on;
    std::erase_if(_glowing, [](const Glowing& g) { return !g.model; });
    std::erase_if(_lamps, [](const Lit& l) { return !l.lamp; });
    for (const Glowing& glowing : _glowing) light(glowing);
    for (const Lit& lit : _lamps) lit.lamp->energy = on ? lit.energy : 0;
}
