// The creatures of the game: farm animals that players keep, the one pet, and the wild ones of the countryside.
// Pure tables. Loading their models is the world's business.
#pragma once

#include "base/id.h"
#include "base/text.h"

#include <span>

namespace AnimalCatalog {

struct AnimalDef {
    IdName animal;
    const char* model;  // path in the packaged data
    IdName product;
    int price;
    int cooldown_sec;      // between two collections
    int yield_qty;         // products at each
    float scale;           // brings the model to its size in the world
    const char* sfx = "";  // its voice, if it has one
};

std::span<const Id> all_ids();
const AnimalDef* def(Id animal);  // nullptr: no farm animal
Text label(Id animal);

}  // namespace AnimalCatalog

namespace PetCatalog {

struct PetDef {
    IdName pet;
    const char* name;  // its own, in every language
    const char* model;
    float scale;
    float follow_dist;                            // m kept behind the owner
    float follow_speed, run_speed, wander_speed;  // m/s
    float wander_radius;                          // m
    const char* sfx;
};

std::span<const Id> all_ids();
const PetDef* def(Id pet);

}  // namespace PetCatalog

namespace WildlifeCatalog {

struct WildlifeDef {
    IdName species;
    const char* model;
    float scale;
    float speed, run;  // m/s, walking and galloping
};

std::span<const Id> all_ids();
const WildlifeDef* def(Id species);

}  // namespace WildlifeCatalog
