// Trying clothes on: a draft of what the player would wear, the lines of what that costs, and the requests that make it so.
#pragma once

#include "game/shops/shop_catalog.h"
#include "records/player.h"

#include <vector>

struct OwnPlayer;

struct Outfit {
    EquippedGear gear;  // without the tool
    Appearance look;    // cleaned
};

struct OutfitLine {
    Text name;
    int64_t price = 0;
};

struct OutfitStep {
    enum class Op : uint8_t { unequip, buy, equip, look } op;
    Id gear;
    const char* slot = "";
};

namespace Boutique {

Outfit worn(const OwnPlayer& me);
// On, or off again.
Outfit with(const Outfit& draft, const ShopEntry& entry, const OwnPlayer& me);
bool wears(const Outfit& draft, const ShopEntry& entry);
std::vector<OutfitLine> lines(const Outfit& draft, const OwnPlayer& me);
int64_t total(const std::vector<OutfitLine>& lines);
std::vector<OutfitStep> steps(const Outfit& draft, const OwnPlayer& me);

}  // namespace Boutique
