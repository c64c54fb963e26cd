/*
 * Finds the densest sand zone around a point and registers the maker that builds such zones from
 * place settings, with usual values for what a row leaves out.
 */
#include "game/world/sand_zone.h"

#include "engine/scene/scene_tree.h"

const SandZone* SandZone::at(SceneTree& tree, const Vec3& point) {
    const SandZone* best = nullptr;
    // Zones may overlap; the strongest wins, and of equals the first in the group.
    for (Node* node : tree.group(id("sand_dust_zone")))
        if (const auto* zone = dynamic_cast<const SandZone*>(node); zone && zone->contains(point))
            if (!best || zone->look.intensity > best->look.intensity) best = zone;
    return best;
}

void add_sand_zones(PlaceMakers& makers) {
    makers.add("sand_zone", [](const PlaceRow& row, bool for_show) -> std::unique_ptr<Node3D> {
        if (for_show) return nullptr;
        const Json &s = row.settings, &size = s["size"];
        auto side = [&](size_t i, float usual) { return static_cast<float>(size[i].number(usual)); };
        SandLook look{.intensity = clamp(static_cast<float>(s["intensity"].number(1)), 0.3f, 2.5f)};
        // Fewer than three numbers leave the usual fog colour. A bare 0 as index could also pass
        // for a null key, hence size_t.
        if (const Json& c = s["fog"]; c.size() >= 3)
            look.fog = {static_cast<float>(c[size_t(0)].number()), static_cast<float>(c[size_t(1)].number()),
                        static_cast<float>(c[size_t(2)].number())};
        return std::make_unique<SandZone>(Vec3(side(0, 80), side(1, 60), side(2, 80)), look);
    });
}
