// What a click would take from one's own plot, in delete and in move mode. Pure.
#pragma once

#include "game/build_mode/spots.h"

#include <variant>

struct BuildPick {
    std::variant<std::monostate, Building, Animal, Tile> thing;  // nothing: a click takes nothing

    explicit operator bool() const { return thing.index() != 0; }
    const Building* building() const { return std::get_if<Building>(&thing); }
    const Animal* animal() const { return std::get_if<Animal>(&thing); }
    const Tile* tile() const { return std::get_if<Tile>(&thing); }
    Text name() const;
};

// Lamps, signs and flower pots are small: one need not hit them.
const Building* free_thing_near(const BuildRay& ray, const Property& plot);
// Greenhouse and mill have no body: the one whose room the ray enters first, nearer than so many metres.
const Building* bodiless_ahead(const BuildRay& ray, const Property& plot, float nearer_than);
// `aimed`: the building whose body the ray meets first, if any. Where the ray meets neither body nor ground, things that
// hang in the air are still found.
BuildPick pick_building(const BuildRay& ray, const Property& plot, const Building* aimed);
// The animal `near` the pointer goes first, for its meat; then buildings, then tiles.
BuildPick pick_to_delete(const BuildRay& ray, const Property& plot, const Building* aimed, const Animal* near);
// Why nothing there can be moved, or taken away: what grows stays, and soil is laid anew. "" where nothing is.
Text stays_there(const BuildRay& ray, const Property& plot);
// Of a foundation: paint is seen there. With others all around it has none.
bool shows_sides(const Building& foundation, std::span<const Building> buildings);
// Why it cannot be taken up or away; "" when it can.
Text held_down_by(const Property& plot, const BuildPick& pick);
