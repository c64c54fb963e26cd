/*
 * Loads the terrain and reports where neighbouring regions do not meet and where plants stand
 * badly. If a region is absent, the check ends there, as all later steps read across the whole
 * land. Borders are compared by their height samples first; then each plant is measured against
 * ground, water, plots and ways. Faults of plants are gathered by kind and told at the end, so
 * that a thousand floating plants give one line and not a thousand.
 */
#include "tools/check_content/land.h"

#include "engine/terrain/terrain.h"
#include "rules/map.h"

#include <cstdio>
#include <map>

namespace {

constexpr float MOST_GAP_M = 0.35f;      // between a plant's foot and the ground
constexpr float BIG_ROCK_DEEP_M = 2.3f;  // those lie in their slope
constexpr int DIRT = 6, STONE = 7;       // layers of ways

std::string at(float x, float z) { return "the land at " + std::to_string(std::lround(x)) + ", " + std::to_string(std::lround(z)); }

bool on_way(const Terrain& land, float x, float z) {
    // World coordinates have their zero in the middle of the land; HALF moves them to its corner,
    // and the nearest sample is taken.
    const auto sample = [](float v) { return static_cast<int>(std::lround((v + Terrain::HALF) / Terrain::SPACING)); };
    const uint32_t control = land.control(sample(x), sample(z));
    const auto is_way = [](int layer) { return layer == DIRT || layer == STONE; };
    const float over = Terrain::blend(control);
    // The two layers share the ground by the blend. Dirt under grass with a blend of 0.2 is 0.8
    // way and counts; with 0.4 it is 0.6 and does not. Two way layers add up to 1.
    return (is_way(Terrain::base_layer(control)) ? 1 - over : 0) + (is_way(Terrain::overlay_layer(control)) ? over : 0) > 0.7f;
}

// Across a border the ground goes on as it does on both sides of it.
void check_edges(const Terrain& land, const TellFault& fault) {
    // The border is the first sample of the next region and border - 1 the last of the one before.
    for (int border = Terrain::REGION_SAMPLES; border < Terrain::SAMPLES; border += Terrain::REGION_SAMPLES)
        for (const bool along_x : {false, true}) {
            float worst = 0;
            int where = 0;
            for (int i = 0; i < Terrain::SAMPLES; ++i) {
                const auto height = [&](int across) { return along_x ? land.sample(across, i) : land.sample(i, across); };
                const float step = height(border) - height(border - 1);
                const float before = height(border - 1) - height(border - 2), after = height(border + 1) - height(border);
                // The step is held against the mean slope of both sides, less their difference, so
                // rough ground is forgiven more. Slopes of 0.5 and 0.7 with a step of 4 give 3.4 -
                // 0.2 = 3.2, which is a fault.
                const float beyond = std::fabs(step - (before + after) / 2) - std::fabs(after - before);
                if (!(beyond <= worst)) worst = beyond, where = i;  // also what is no number
            }
            if (!(worst <= 2.5f))
                fault("terrain_data",
                      "two regions do not meet at sample " + std::to_string(border) + (along_x ? " of x, " : " of z, ") +
                          std::to_string(where) + ": a step of " + std::to_string(worst) + " m");
        }
}

}  // namespace

void check_land(bool count, const TellFault& fault) {
    Terrain land;
    if (land.load_folder("terrain_data") != Terrain::REGIONS * Terrain::REGIONS) return fault("terrain_data", "regions are missing");
    check_edges(land, fault);
    std::map<std::string, int> growing;
    std::map<std::string, std::pair<int, std::string>> wrong;  // how many, and where one is
    for (int i = 0; i < Terrain::REGIONS * Terrain::REGIONS; ++i)
        for (const FoliagePlace& plant : land.region(i % Terrain::REGIONS, i / Terrain::REGIONS)->foliage) {
            // This must come before the kind is used as an index.
            if (plant.kind >= land.foliage_kinds().size()) return fault("terrain_data", "a plant of no known kind");
            const FoliageKind& kind = land.foliage_kinds()[plant.kind];
            ++growing[kind.model];
            const Vec3& p = plant.position;
            const float ground = land.height(p.x, p.z);
            const MC::WaterQuery water = MC::query_water({p.x, ground, p.z});
            const float deepest = kind.model.find("Reed") != std::string::npos ? 2 : 0.3f;  // which stand on steep shores, too
            const float most_deep = kind.model.find("BigRock") != std::string::npos ? BIG_ROCK_DEEP_M : MOST_GAP_M;
            // The first reason that applies wins, so a plant is counted under one at most. The
            // negated range also catches a height that is no number.
            const char* what = !(p.y - ground <= MOST_GAP_M && ground - p.y <= most_deep) ? "plants float or are buried"
                : water.in_water && water.surface_y > ground + deepest                    ? "plants stand in water"
                : MC::slot_at_world(p, 0) != MC::NO_SLOT                                  ? "plants stand on plots"
                : on_way(land, p.x, p.z)                                                  ? "plants stand on ways"
                                                                                          : nullptr;
            if (!what) continue;
            auto& [times, one] = wrong[what];
            // Only the first plant of each reason is kept as the example; the others just raise
            // the number.
            if (!times++) one = at(p.x, p.z) + " (" + kind.model + ")";
        }
    for (const auto& [what, where] : wrong) fault(where.second, std::to_string(where.first) + " " + what);
    for (const auto& [model, number] : growing)
        if (count) std::printf("%7d %s\n", number, model.c_str());
}
