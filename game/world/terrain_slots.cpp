/*
 * Fills the terrain's texture layers from a fixed table, one row a layer. A layer gets its
 * pictures if they are packaged, or a single colour where the page asks for plain ones.
 */
#include "game/world/terrain_slots.h"

#include "base/log.h"
#include "engine/resources/packaged.h"
#include "engine/terrain/terrain_view.h"
#include "game/ui_kit/outside.h"

#include <iterator>

// A row's position is its layer number, so a new row in between would shift the ones after it;
// PAVED_SLOT counts on cobblestone_stylized at 7.
static const struct {
    const char *name, *albedo, *normal;
    float repeat_m, rough, normal_depth;
    Color from_afar;
} SLOTS[] = {
    {"grass_real", "grass_real_albedo.png", "grass_real_normal.png", 5, 0.92f, 0.45f, {0.30f, 0.50f, 0.24f}},
    {"grass_stylized", "grass_stylized_albedo.png", "grass_stylized_normal.png", 5, 0.9f, 0.55f, {0.34f, 0.54f, 0.22f}},
    {"grass_real_b", "grass_real_albedo.png", "grass_real_normal.png", 6, 0.9f, 0.4f, {0.28f, 0.48f, 0.22f}},
    {"sand_wavy", "sand_wavy_albedo.png", "sand_wavy_normal.png", 4, 0.96f, 0.35f, {0.78f, 0.68f, 0.42f}},
    {"cliff_rocks", "cliff_rocks_albedo.png", "cliff_rocks_normal.png", 8, 0.98f, 0.7f, {0.42f, 0.38f, 0.34f}},
    {"rock_eroded", "rock_eroded_albedo.png", "rock_eroded_normal.png", 8, 0.97f, 0.65f, {0.50f, 0.46f, 0.42f}},
    {"ground104_dirt", "ground104_albedo.png", "ground104_normal.png", 4, 0.94f, 0.5f, {0.48f, 0.34f, 0.18f}},
    {"cobblestone_stylized", "cobblestone_stylized_albedo.png", "cobblestone_stylized_normal.png", 2, 0.95f, 0.55f, {0.58f, 0.55f, 0.50f}},
    {"canyon_terracotta", "canyon_terracotta_albedo.png", "canyon_terracotta_normal.png", 8, 0.97f, 0.65f, {0.52f, 0.44f, 0.32f}},
};
// The loop below indexes SLOTS up to TERRAIN_SLOTS: with a row too few it would read past the end,
// and a row too many would be left out.
static_assert(std::size(SLOTS) == TERRAIN_SLOTS);

void set_terrain_layers(TerrainView& terrain) {
    const std::string folder = "assets/terrain/textures/";
    // For browsers whose driver fails at the textures.
    const bool plain = outside::page_asked_for("terrain_safe=1") && !outside::page_asked_for("terrain_full=1");
    for (int i = 0; i < TERRAIN_SLOTS; ++i) {
        const auto& slot = SLOTS[i];
        // With both switches in the page terrain_full=1 wins and plain is false.
        if (plain) {
            terrain.set_layer(i, {.color = slot.from_afar, .scale_m = slot.repeat_m, .roughness = slot.rough, .normal_depth = 0});
            continue;
        }
        // Without its albedo the layer is left as the terrain had it, and the loop goes on with
        // the others.
        if (!packaged().exists(folder + slot.albedo)) {
            log_warning("[TerrainTex] Falta albedo: %s", slot.albedo);
            continue;
        }
        // A missing normal map does not drop the layer: it gets an empty name and a depth of 0
        // instead of, say, 0.7 for cliff_rocks.
        const bool has_normal = packaged().exists(folder + slot.normal);
        terrain.set_layer(i,
                          {.texture = folder + slot.albedo,
                           .normal_map = has_normal ? folder + slot.normal : "",
                           .color = slot.from_afar,
                           .scale_m = slot.repeat_m,
                           .roughness = slot.rough,
                           .normal_depth = has_normal ? slot.normal_depth : 0});
    }
}
