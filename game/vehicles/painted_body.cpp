/*
 * Paints a vehicle's body by swapping its model for a grey copy and tinting the parts that take
 * paint; restoring swaps the plain model back. A copy is made once per path and shared for as long
 * as something holds it. It keeps the path of its origin, so both public functions can load the
 * plain model again from whichever of the two the body shows.
 */
#include "game/vehicles/painted_body.h"

#include "engine/resources/load.h"

#include <algorithm>
#include <map>

namespace {

// Only the name is lowered, so the word must be given in small letters.
bool holds(std::string_view name, std::string_view word) {
    const auto same = [](char a, char b) { return (a >= 'A' && a <= 'Z' ? a + 32 : a) == b; };
    return std::search(name.begin(), name.end(), word.begin(), word.end(), same) != name.end();
}

bool takes_paint(const ModelPart& part) {
    for (const char* word : {"wheel", "tire", "glass", "window", "vidrio", "windshield", "cristal", "taillights"})
        if (holds(part.name, word)) return false;
    return part.mesh != nullptr;
}

constexpr uint32_t PAINTABLE = 0x80000000;  // trim has no part in tints
float light_of(uint32_t color) {
    return static_cast<float>(color & 255) * 0.3f + static_cast<float>(color >> 8 & 255) * 0.59f +
        static_cast<float>(color >> 16 & 255) * 0.11f;
}

MeshPtr in_grey(const MeshPtr& mesh, float brightest) {
    auto grey = std::make_shared<MeshData>(*mesh);
    for (uint32_t& color : grey->colors) {
        if (!(color & PAINTABLE)) continue;
        // With a light of 100 and a brightest of 200 the share is 0.5 and the level 127; dark
        // corners stop at 0.45, or the tint would turn almost black there.
        const auto level = static_cast<uint32_t>(clamp(light_of(color) / brightest, 0.45f, 1.0f) * 255);
        color = (color & 0xFF000000) | level * 0x010101;
    }
    grey->finish();
    return grey;
}

ModelPtr grey_model(const ModelPtr& model) {
    static std::map<std::string, std::weak_ptr<const Model>> made;
    std::weak_ptr<const Model>& known = made[model->path];
    if (ModelPtr there = known.lock()) return there;
    auto grey = std::make_shared<Model>(*model);
    for (ModelPart& part : grey->parts) {
        if (!takes_paint(part)) continue;
        // Starting at 1 keeps in_grey() from dividing by zero when all the paint is black.
        float brightest = 1;
        for (const uint32_t color : part.mesh->colors)
            if (color & PAINTABLE) brightest = std::max(brightest, light_of(color));
        part.mesh = in_grey(part.mesh, brightest);
        // The same brightest serves the coarser meshes, so the shade does not jump as the detail
        // changes.
        for (MeshPtr& coarser : part.coarser) coarser = in_grey(coarser, brightest);
    }
    known = grey;
    return grey;
}

// Another model of the same parts, which stay as they stand.
void change_model(ModelInstance& body, ModelPtr model) {
    if (body.model() == model) return;
    std::vector<std::pair<Transform, bool>> parts;
    for (int i = 0; i < body.part_count(); ++i) parts.emplace_back(body.part_transform(i), body.part_shown(i));
    body.set_model(std::move(model));
    for (int i = 0; i < body.part_count(); ++i) {
        body.set_part_transform(i, parts[static_cast<size_t>(i)].first);
        if (!parts[static_cast<size_t>(i)].second) body.show_part(i, false);
    }
}

}  // namespace

void PaintedBody::paint(ModelInstance& body, const Color& color, std::string_view finish) {
    const ModelPtr plain = load<Model>(body.model()->path);
    change_model(body, grey_model(plain));
    const bool carbon = finish == "carbon", matte = finish == "matte";
    for (int i = 0; i < body.part_count(); ++i) {
        // The plain model is asked; its parts have the same order as the copy's.
        if (!takes_paint(plain->parts[static_cast<size_t>(i)])) continue;
        body.set_tint(carbon ? color.darkened(0.45f) : color, i);
        for (int surface = 0; surface < static_cast<int>(plain->parts[static_cast<size_t>(i)].mesh->surfaces.size()); ++surface) {
            Material look = body.material(i, surface);
            // A finish that is neither carbon nor matte gets the glossy values.
            look.roughness = matte ? 0.95f : carbon ? 0.45f : 0.3f;
            look.metallic = matte ? 0 : carbon ? 0.4f : 0.1f;
            if (!(look == body.material(i, surface))) body.set_surface_override(i, surface, look);
        }
    }
}

void PaintedBody::restore(ModelInstance& body) { change_model(body, load<Model>(body.model()->path)); }
