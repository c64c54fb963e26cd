/*
 * Picks the shirt and trouser parts out of a body model and turns their vertex colours into greys
 * for a dye to tint. bleached_clothes() asks dye_of() about each part's name, has bleached() redo
 * its mesh and the coarser ones, and keeps the result under the body's path.
 */
#include "game/player/own_clothes.h"

#include <algorithm>
#include <string>
#include <unordered_map>

Id Appearance::*dye_of(std::string_view part) {
    if (part == "hide_when_shirt_own") return &Appearance::shirt_tint;
    return part == "hide_when_pants_own" || part.ends_with("_pants_bib") ? &Appearance::pants_tint : nullptr;
}

// In greys around white, so that a dye is all the colour there is.
static MeshPtr bleached(const MeshData& from) {
    // The added 1 keeps the divisions below from meeting a zero when a colour is black.
    const auto light = [](uint32_t c) {
        return 0.3f * static_cast<float>(c & 255) + 0.59f * static_cast<float>(c >> 8 & 255) + 0.11f * static_cast<float>(c >> 16 & 255) +
            1;
    };
    auto mesh = std::make_shared<MeshData>(from);
    std::vector<uint32_t> sorted = from.colors;
    const auto middle = sorted.begin() + static_cast<std::ptrdiff_t>(sorted.size() / 2);
    std::nth_element(sorted.begin(), middle, sorted.end(), [&](uint32_t a, uint32_t b) { return light(a) < light(b); });
    for (uint32_t& color : mesh->colors) {
        // With a middle lightness of 100, both 50 and 200 give a share of one half and the grey
        // 127.
        const float share = light(color) / light(*middle);  // a lighter cuff becomes as much darker: white is the end
        color = 0xff000000u | 0x010101u * static_cast<uint32_t>(255 * std::min(share, 1 / share));
    }
    mesh->finish();
    return mesh;
}

ModelPtr bleached_clothes(const Model& body) {
    static std::unordered_map<std::string, ModelPtr> known;
    const auto [row, fresh] = known.try_emplace(body.path);
    if (!fresh) return row->second;
    auto clothes = std::make_shared<Model>();
    clothes->skeleton = body.skeleton;
    clothes->skins = body.skins;
    for (const ModelPart& part : body.parts) {
        // A mesh without colours has no middle one to measure by.
        if (!part.mesh || part.mesh->colors.empty() || !dye_of(part.name)) continue;
        ModelPart& made = clothes->parts.emplace_back(part);
        // The old parent index counts in the body's list of parts, not in this shorter one.
        made.parent = -1;
        made.mesh = bleached(*part.mesh);
        for (MeshPtr& coarser : made.coarser) coarser = bleached(*coarser);
    }
    return row->second = clothes;
}
