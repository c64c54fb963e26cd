// What the build panel offers: its tabs, what lies in each, and how a few words find it. Pure tables.
#pragma once

#include "game/ui_kit/icon_catalog.h"
#include "rules/building_catalog.h"

#include <span>
#include <string>
#include <vector>

struct CatalogItem {
    ThumbKind kind;
    Id item;
    bool operator==(const CatalogItem&) const = default;
};

struct CatalogTab {
    IdName id;
    const char* label;  // a translation key
    const char* icon;   // a HUD icon's key
    ThumbKind kind;
};

namespace BuildCatalog {

std::span<const CatalogTab> tabs();
// Of the two large tabs; empty for all others.
std::span<const BuildingCatalog::Subcat> subcats(Id tab);
std::vector<CatalogItem> items(Id tab, std::string_view subcat, bool is_admin);
Text name(const CatalogItem& item);
Text home_of(Id animal);  // what it lives in, as a word

// Small letters without accents, for comparing.
std::string plain_letters(std::string_view text);
// Every word of the query stands somewhere in the name, in any order. Both in plain letters.
bool matches(std::string_view name, std::string_view query);
// As items(), of these only what the typed words find; all of them without any. What only other accents keep apart comes last:
// "cama" means a bed before a "cámara".
std::vector<CatalogItem> search(Id tab, std::string_view subcat, bool is_admin, std::string_view typed);
// The first tab in which a thing lies; nullptr if in none.
const CatalogTab* tab_with(Id item, bool is_admin = false);
// Where that lies which was searched in vain in a tab: in another of its groups, or in another tab; "" if nothing is called so.
Text found_under(Id tab, std::string_view subcat, bool is_admin, std::string_view typed);
// The same where only single words fit here ("Wall 5 with doorway") and another place has just what was typed ("Door 5").
Text named_elsewhere(Id tab, std::string_view subcat, bool is_admin, std::string_view typed);
// And where more is called what was typed, while some of it is here.
Text more_under(Id tab, std::string_view subcat, bool is_admin, std::string_view typed);

}  // namespace BuildCatalog
