/*
 * Holds the constant tables of farm animals, the pet and the wild creatures, and finds their rows
 * by id. Each namespace derives from its table a list of ids, in table order, and registers the
 * names. Farm and wild animals are found through an IdTable, the pet by a plain comparison. Tables
 * and id lists have static storage, so the pointers and spans handed out stay valid while the
 * program runs.
 */
#include "rules/animals.h"

#include "rules/id_table.h"
#include "rules/items.h"

namespace AnimalCatalog {
namespace {

// clang-format off
constexpr AnimalDef ANIMALS[] = {
    {"animal_cow", "assets/models/animals/Cow.glb", "product_milk", 450, 300, 1, 0.01f, "assets/audio/animals/cow.ogg"},
    {"animal_hen", "assets/models/animals/Hen.glb", "product_egg", 180, 240, 1, 0.009f, "assets/audio/animals/hens.ogg"},
    {"animal_pig", "assets/models/animals/Pig.glb", "product_bacon", 380, 360, 1, 0.006f},
    {"animal_sheep", "assets/models/animals/Sheep.glb", "product_wool", 320, 420, 1, 0.22f},
};
// clang-format on
constexpr IdTable BY_ID(ANIMALS, &AnimalDef::animal);
constexpr auto IDS = ids_of(ANIMALS, &AnimalDef::animal);
// The product column holds ids too, so it is registered beside the animals.
const RegisterIds NAMES[] = {{ANIMALS, &AnimalDef::animal}, {ANIMALS, &AnimalDef::product}};

}  // namespace

std::span<const Id> all_ids() { return IDS; }
const AnimalDef* def(Id animal) { return BY_ID.find(animal); }

// The name is that of the item with the same id; an id without a row here gives an empty text.
Text label(Id animal) { return def(animal) ? item_name(animal) : Text(); }

}  // namespace AnimalCatalog

namespace PetCatalog {
namespace {

// clang-format off
constexpr PetDef PETS[] = {
    {"aslan", "Aslan", "assets/models/pets/aslan_aw.glb", 0.85f, 2.0f, 1.85f, 3.4f, 0.9f, 10.0f,
     "assets/audio/pets/aslan_bark.mp3"},
};
// clang-format on
constexpr auto IDS = ids_of(PETS, &PetDef::pet);
const RegisterIds NAMES(PETS, &PetDef::pet);

}  // namespace

std::span<const Id> all_ids() { return IDS; }
// Compares with the first row alone, which is enough for a table of one. A second row would be
// listed by all_ids() but not found here without a search.
const PetDef* def(Id pet) { return pet == PETS[0].pet ? &PETS[0] : nullptr; }

}  // namespace PetCatalog

namespace WildlifeCatalog {
namespace {

// clang-format off
constexpr WildlifeDef SPECIES[] = {
    {"alpaca", "assets/models/wildlife/Alpaca.gltf", 0.287f, 1.6f, 4.2f},
    {"bull", "assets/models/wildlife/Bull.gltf", 0.359f, 1.4f, 3.8f},
    {"deer", "assets/models/wildlife/Deer.gltf", 0.328f, 2.0f, 5.5f},
    {"donkey", "assets/models/wildlife/Donkey.gltf", 0.342f, 1.5f, 3.6f},
    {"fox", "assets/models/wildlife/Fox.gltf", 0.205f, 2.2f, 5.8f},
    {"horse", "assets/models/wildlife/Horse.gltf", 0.373f, 2.0f, 6.0f},
    {"horse_white", "assets/models/wildlife/Horse_White.gltf", 0.373f, 2.0f, 6.0f},
    {"stag", "assets/models/wildlife/Stag.gltf", 0.344f, 2.0f, 5.6f},
    {"wolf", "assets/models/wildlife/Wolf.gltf", 0.299f, 2.1f, 5.5f},
};
// clang-format on
constexpr IdTable BY_ID(SPECIES, &WildlifeDef::species);
constexpr auto IDS = ids_of(SPECIES, &WildlifeDef::species);
const RegisterIds NAMES(SPECIES, &WildlifeDef::species);

}  // namespace

std::span<const Id> all_ids() { return IDS; }
const WildlifeDef* def(Id species) { return BY_ID.find(species); }

}  // namespace WildlifeCatalog
