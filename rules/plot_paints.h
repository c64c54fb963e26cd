// The paints of build mode: ground paints for cells and spray strokes, foundation paints for foundations.
#pragma once

#include <algorithm>
#include <span>
#include <string>
#include <string_view>

#include "base/id.h"
#include "base/math.h"
#include "base/text.h"

namespace PaintCatalog {

struct Paint {
    IdName id;
    int price = 0;    // a cell, or a foundation
    int price_m = 0;  // a metre of spray stroke
    bool foundation = false;
    bool clear = false;                  // takes paint away and has no textures
    Vec3 thumb_color{0.0f, 0.0f, 0.0f};  // the swatch of a paint without textures

    std::string albedo() const;  // packaged path, "" without
    std::string normal() const;
};

inline constexpr Id TEX_GRASS = id("parcela_grass");
inline constexpr Id TEX_DIRT = id("parcela_dirt");
inline constexpr Id TEX_PATH = id("parcela_path");
inline constexpr Id TEX_STONES = id("parcela_stones");
inline constexpr Id TEX_GRASS_FLOWERS = id("parcela_grass_flowers");
inline constexpr Id TEX_PEBBLES = id("parcela_pebbles");
inline constexpr Id TEX_STONES_FLAT = id("parcela_stones_flat");
inline constexpr Id TEX_BARN_WOOD = id("parcela_barn_wood");
inline constexpr Id TEX_WAREHOUSE = id("parcela_warehouse_concrete");
inline constexpr Id TEX_SILO_METAL = id("parcela_silo_metal");
inline constexpr Id TEX_SAND_FINE = id("parcela_sand_fine");
inline constexpr Id TEX_SAND_COARSE = id("parcela_sand_coarse");
inline constexpr Id TEX_FOUND_RED_BRICK = id("found_red_brick");
inline constexpr Id TEX_FOUND_TERRACOTTA = id("found_terracotta");
inline constexpr Id TEX_FOUND_STONE = id("found_stone");
inline constexpr Id TEX_FOUND_WHITE_PLASTER = id("found_white_plaster");
inline constexpr Id TEX_FOUND_WOOD_PLANKS = id("found_wood_planks");
inline constexpr Id TEX_FOUND_FIELDSTONE = id("found_fieldstone");
inline constexpr Id TEX_FOUND_CLEAN_CONCRETE = id("found_clean_concrete");
inline constexpr Id TEX_FOUND_SLATE = id("found_slate");

std::span<const Paint> ground_paints();
std::span<const Paint> foundation_paints();
const Paint* def(Id texture_id);  // null when the id is no paint
int price(Id texture_id);
int price_per_meter(Id texture_id);
Text label(Id texture_id);

enum class Tool { spray, cell, cell3, foundation };

inline constexpr float SPRAY_RADIUS_DEFAULT = 1.1f;
inline constexpr float SPRAY_RADIUS_MIN = 0.4f;
inline constexpr float SPRAY_RADIUS_MAX = 3.0f;
inline constexpr float SPRAY_STRENGTH_MIN = 0.2f;
inline constexpr float SPRAY_STRENGTH_MAX = 1.0f;
inline constexpr float SPRAY_SAMPLE_MIN = 0.15f;  // between two sampled points of a stroke
// Between two stamps of a stroke.
constexpr float spray_step_for(float radius) { return std::clamp(radius * 0.4f, 0.2f, 1.2f); }

}  // namespace PaintCatalog
