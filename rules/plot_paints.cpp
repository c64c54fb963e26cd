/*
 * Keeps two fixed tables of paints, one for the ground and one for foundations, and looks up
 * prices, labels and texture paths by id. Def searches both tables, and the two price functions
 * build on it. Texture paths are not stored but put together from the paint's id.
 */
#include "rules/plot_paints.h"

namespace PaintCatalog {
namespace {

// clang-format off
constexpr Paint GROUND[] = {
    {.id = "parcela_grass", .clear = true, .thumb_color = {0.28f, 0.55f, 0.22f}},
    {.id = "parcela_dirt", .price = 5, .price_m = 2},
    {.id = "parcela_path", .price = 8, .price_m = 3},
    {.id = "parcela_stones", .price = 12, .price_m = 5},
    {.id = "parcela_grass_flowers", .price = 5, .price_m = 2},
    {.id = "parcela_pebbles", .price = 12, .price_m = 5},
    {.id = "parcela_stones_flat", .price = 12, .price_m = 5},
    {.id = "parcela_barn_wood", .price = 20, .price_m = 10},
    {.id = "parcela_warehouse_concrete", .price = 24, .price_m = 12},
    {.id = "parcela_silo_metal", .price = 20, .price_m = 10},
    {.id = "parcela_sand_fine", .price = 5, .price_m = 2},
    {.id = "parcela_sand_coarse", .price = 5, .price_m = 2},
};
// clang-format on

// clang-format off
constexpr Paint FOUNDATION[] = {
    {.id = "found_red_brick", .price = 30, .foundation = true},
    {.id = "found_terracotta", .price = 30, .foundation = true},
    {.id = "found_stone", .price = 25, .foundation = true},
    {.id = "found_white_plaster", .price = 25, .foundation = true},
    {.id = "found_wood_planks", .price = 30, .foundation = true},
    {.id = "found_fieldstone", .price = 30, .foundation = true},
    {.id = "found_clean_concrete", .price = 25, .foundation = true},
    {.id = "found_slate", .price = 35, .foundation = true},
};
// clang-format on

const RegisterIds ground_names(GROUND, &Paint::id);
const RegisterIds foundation_names(FOUNDATION, &Paint::id);

// The id is part of the file name, as in assets/terrain/textures/parcela_dirt_albedo.png, so
// renaming a paint means renaming its textures too.
std::string texture(const Paint& paint, std::string_view ending) {
    return std::string("assets/terrain/textures/").append(paint.id.text).append(ending);
}

}  // namespace

std::string Paint::albedo() const { return clear ? "" : texture(*this, "_albedo.png"); }

// Foundation paints have an albedo texture but no normal map, so callers must cope with an empty
// path here even when albedo gives one.
std::string Paint::normal() const { return clear || foundation ? "" : texture(*this, "_normal.png"); }

std::span<const Paint> ground_paints() { return GROUND; }

std::span<const Paint> foundation_paints() { return FOUNDATION; }

// Ids must be unique across both tables: the ground paints are searched first and would hide a
// foundation paint of the same id.
const Paint* def(Id texture_id) {
    for (const std::span<const Paint> paints : {ground_paints(), foundation_paints()}) {
        for (const Paint& paint : paints) {
            if (paint.id == texture_id) return &paint;
        }
    }
    return nullptr;
}

// 0 for the clearing paint as well as for an unknown id, so a price of 0 doesn't prove that the
// paint exists.
int price(Id texture_id) {
    const Paint* paint = def(texture_id);
    return paint ? paint->price : 0;
}

// Also 0 for foundation paints, which set no price by the metre.
int price_per_meter(Id texture_id) {
    const Paint* paint = def(texture_id);
    return paint ? paint->price_m : 0;
}

// Doesn't consult the tables: any id yields a key such as paint.found_slate.name, with the id's
// text passed along beside it.
Text label(Id texture_id) {
    const std::string_view name = texture_id.text();
    return Text(std::string("paint.").append(name).append(".name"), name);
}

}  // namespace PaintCatalog
