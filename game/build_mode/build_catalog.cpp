/*
 * Answers what the build panel offers under a tab and group, and where a typed name can be found.
 * items builds the list, search narrows it by name, and the three hint methods run search over
 * other groups and tabs and point to the place with the most hits. They differ only in what they
 * count, which they hand as a function to the shared templates above. Nothing is cached: each call
 * builds its lists afresh, and a hint builds many of them.
 */
#include "game/build_mode/build_catalog.h"

#include "rules/animals.h"
#include "rules/crops.h"
#include "rules/implements.h"
#include "rules/items.h"
#include "rules/plot_grid.h"
#include "rules/plot_paints.h"

#include <algorithm>

namespace {

// The order matters beyond display: tab_with returns the first tab that has the item, and of two
// tabs with equally many hits the earlier is named. A tab added here also needs its case in items,
// or it stays empty.
constexpr CatalogTab TABS[] = {
    {"terrain", "ui.build.tab.terrain", "tab_terrain", ThumbKind::tile},
    {"floor", "ui.build.tab.floor", "tab_floor", ThumbKind::paint},
    {"seeds", "ui.build.tab.seeds", "tab_seeds", ThumbKind::seed},
    {"buildings", "ui.build.tab.buildings", "tab_buildings", ThumbKind::building},
    {"animals", "ui.build.tab.animals", "tab_animals", ThumbKind::animal},
    {"pets", "ui.build.tab.pets", "paw", ThumbKind::building},
    {"implements", "ui.build.tab.implements", "tab_terrain", ThumbKind::implement},
    {"houses", "ui.build.tab.houses", "tab_houses", ThumbKind::building},
    {"decor", "ui.build.tab.decor", "tab_decor", ThumbKind::building},
    {"lights", "ui.build.tab.lights", "tab_lights", ThumbKind::building},
    {"kitchen", "ui.build.tab.kitchen", "tab_kitchen", ThumbKind::building},
    {"stairs", "ui.build.tab.stairs", "tab_stairs", ThumbKind::building},
};

template <class Ids> void add(std::vector<CatalogItem>& items, ThumbKind kind, const Ids& ids) {
    for (const auto& item : ids) items.push_back({kind, Id(item)});
}

void add_paints(std::vector<CatalogItem>& items, std::span<const PaintCatalog::Paint> paints) {
    for (const PaintCatalog::Paint& paint : paints) items.push_back({ThumbKind::paint, paint.id});
}

// Null if no group has a hit. Counts of 2, 5 and 5 give the second group, since a later one must
// have more to win. "all" counts as nothing, because sending someone there would not narrow the
// search.
template <class Count> const BuildingCatalog::Subcat* group_with_most(Id tab, Count found_in) {
    const BuildingCatalog::Subcat* best = nullptr;
    std::ptrdiff_t most = 0;
    for (const BuildingCatalog::Subcat& group : BuildCatalog::subcats(tab)) {
        const std::ptrdiff_t found = group.id == "all" ? 0 : found_in(tab, group.id);
        if (found <= most) continue;
        most = found;
        best = &group;
    }
    return best;
}

// A bed is sought among the furniture, not where there is a soil bed.
template <class Count> const CatalogTab* tab_with_most(Id but, Count found_in) {
    const CatalogTab* best = nullptr;
    std::ptrdiff_t most = 0;
    // Whole tabs are compared, whatever groups they have; the tab he is in already is passed over.
    for (const CatalogTab& tab : TABS) {
        if (tab.id == but) continue;
        if (const std::ptrdiff_t found = found_in(tab.id, "all"); found > most) {
            most = found;
            best = &tab;
        }
    }
    return best;
}

// A group and a tab can bear one name: the tab is meant where it holds more, as of the group in which he seeks in vain.
template <class Count> Text place_with_most(Id tab, std::string_view subcat, Count found_in) {
    // Tried in order: a tab that shares its name with the current or the best group, then the best
    // group of this tab, then the best other tab. If a group called lights had 2 hits and the tab
    // lights 4, the tab is named; at 2 and 2 the group stays. Empty text means no hits to point
    // to.
    const BuildingCatalog::Subcat* group = group_with_most(tab, found_in);
    for (const CatalogTab& namesake : TABS)
        for (const std::string_view name : {subcat, group ? group->id : subcat})
            if (namesake.id == Id::of(name) && namesake.id != tab && found_in(namesake.id, "all") > found_in(tab, name))
                return {"ui.build.search_tab", {Text(namesake.label)}};
    if (group) return {"ui.build.search_group", {group->text()}};
    const CatalogTab* other = tab_with_most(tab, found_in);
    return other ? Text("ui.build.search_tab", {Text(other->label)}) : Text();
}

}  // namespace

std::span<const CatalogTab> BuildCatalog::tabs() { return TABS; }

// The other tabs have no groups, so the hints find none in them and fall back to whole tabs.
std::span<const BuildingCatalog::Subcat> BuildCatalog::subcats(Id tab) {
    if (tab == id("houses")) return BuildingCatalog::house_subcats();
    if (tab == id("decor")) return BuildingCatalog::decor_subcats();
    return {};
}

// The group is heeded only under houses and decor. An unknown tab gives an empty list.
std::vector<CatalogItem> BuildCatalog::items(Id tab, std::string_view subcat, bool is_admin) {
    std::vector<CatalogItem> items;
    switch (tab.hash) {
    case id("terrain").hash: add(items, ThumbKind::tile, PBC::TERRAIN_ITEMS); break;
    case id("floor").hash: add_paints(items, PaintCatalog::ground_paints()); break;
    case id("seeds").hash: add(items, ThumbKind::seed, CropCatalog::build_seed_ids()); break;
    case id("buildings").hash: add(items, ThumbKind::building, BuildingCatalog::facility_ids()); break;
    case id("animals").hash: add(items, ThumbKind::animal, AnimalCatalog::all_ids()); break;
    case id("pets").hash:
        for (const Id building : BuildingCatalog::all_ids()) {
            const BuildingDef& def = BuildingCatalog::def(building);
            if (def.pet_den && (is_admin || !def.admin_only)) items.push_back({ThumbKind::building, building});
        }
        // Adds the admin dens that the first pass did not meet. The search through the list keeps
        // a den that stands in both sources from showing twice.
        for (const Id building : BuildingCatalog::admin_ids())
            if (is_admin && BuildingCatalog::def(building).pet_den &&
                std::find(items.begin(), items.end(), CatalogItem{ThumbKind::building, building}) == items.end())
                items.push_back({ThumbKind::building, building});
        break;
    case id("implements").hash:
        for (const auto& def : FarmImplementCatalog::all()) items.push_back({ThumbKind::implement, def.implement});
        break;
    case id("houses").hash:
        // This group alone mixes kinds: paints first, then buildings. Whoever uses the list must
        // look at each item's kind.
        if (subcat == "foundation") {
            add_paints(items, PaintCatalog::foundation_paints());
            add(items, ThumbKind::building, BuildingCatalog::foundation_ids());
        } else {
            add(items, ThumbKind::building, BuildingCatalog::house_ids_for_subcat(subcat));
        }
        break;
    case id("decor").hash: add(items, ThumbKind::building, BuildingCatalog::decor_ids_for_subcat(subcat)); break;
    case id("lights").hash: add(items, ThumbKind::building, BuildingCatalog::light_ids()); break;
    case id("kitchen").hash: add(items, ThumbKind::building, BuildingCatalog::decor_ids_for_subcat("kitchen")); break;
    case id("stairs").hash: add(items, ThumbKind::building, BuildingCatalog::stairs_ids()); break;
    default: break;
    }
    return items;
}

// Search compares these names, so what is found depends on the text they give at the moment. Seeds
// and implements take the common item name.
Text BuildCatalog::name(const CatalogItem& item) {
    switch (item.kind) {
    case ThumbKind::tile: return PBC::tile_label(item.item);
    case ThumbKind::paint: return PaintCatalog::label(item.item);
    case ThumbKind::building: return BuildingCatalog::label(item.item);
    case ThumbKind::animal: return AnimalCatalog::label(item.item);
    default: return item_name(item.item);
    }
}

// Turns "maçã" into "maca", so that names are found without typing accents. Both the name and the
// query must pass through here before they are compared.
std::string BuildCatalog::plain_letters(std::string_view text) {
    struct Accent {
        const char* letters;
        char plain;
    };
    constexpr Accent ACCENTS[] = {{"áàâãä", 'a'}, {"éèêë", 'e'}, {"íìîï", 'i'}, {"óòôõö", 'o'}, {"úùûü", 'u'}, {"ñ", 'n'}, {"ç", 'c'}};
    const std::string lower = lower_case(text);
    std::string plain;
    for (size_t at = 0; at < lower.size();) {
        const size_t from = at;
        // Moves at past one whole sign, since an accented letter takes more than one byte in UTF-8
        // and must not be cut.
        next_code_point(lower, at);
        const std::string_view sign(lower.data() + from, at - from);
        // Signs of one byte have no accent and skip the table. Longer ones that are not in it are
        // copied unchanged.
        const auto* accent = sign.size() == 1 ? std::end(ACCENTS)
                                              : std::find_if(std::begin(ACCENTS), std::end(ACCENTS), [sign](const Accent& a) {
                                                    return std::string_view(a.letters).find(sign) != std::string_view::npos;
                                                });
        if (accent == std::end(ACCENTS)) plain += sign;
        else plain += accent->plain;
    }
    return plain;
}

// Every word must occur somewhere in the name, in any order and also as part of a word: "wall sto"
// matches "stone wall". Letters are compared as they are, so the caller has to bring both sides to
// one form.
bool BuildCatalog::matches(std::string_view name, std::string_view query) {
    while (!query.empty()) {
        // Without a further space the word reaches to the end. Two spaces in a row give an empty
        // word, which is found in any name.
        const size_t end = std::min(query.find(' '), query.size());
        if (name.find(query.substr(0, end)) == std::string_view::npos) return false;
        query.remove_prefix(std::min(end + 1, query.size()));
    }
    return true;
}

std::vector<CatalogItem> BuildCatalog::search(Id tab, std::string_view subcat, bool is_admin, std::string_view typed) {
    std::vector<CatalogItem> found = items(tab, subcat, is_admin);
    const std::string query = plain_letters(typed), as_typed = lower_case(typed);
    // Nothing typed leaves the whole list in its own order.
    if (query.empty()) return found;
    std::erase_if(found, [&](const CatalogItem& item) { return !matches(plain_letters(name(item).str()), query); });
    // Names that also match with the accents as typed come first: for "maçã", a name spelled so
    // stands before one with "maca". Within both parts the catalog order stays.
    std::stable_partition(found.begin(), found.end(),
                          [&](const CatalogItem& item) { return matches(lower_case(name(item).str()), as_typed); });
    return found;
}

Text BuildCatalog::home_of(Id animal) { return animal == id("animal_hen") ? "ui.build.coop" : "ui.build.pen"; }

// Null if no tab offers the item under "all", which may also be because only admins see it.
const CatalogTab* BuildCatalog::tab_with(Id item, bool is_admin) {
    for (const CatalogTab& tab : TABS)
        for (const CatalogItem& offered : items(tab.id, "all", is_admin))
            if (offered.item == item) return &tab;
    return nullptr;
}

Text BuildCatalog::named_elsewhere(Id tab, std::string_view subcat, bool is_admin, std::string_view typed) {
    const std::string query = plain_letters(typed);
    // Stricter than search: the query must stand in the name in one piece. For "stone wall",
    // search also lists "wall of stone", but that is not counted here.
    const auto named = [&](Id in_tab, std::string_view in_subcat) {
        const std::vector<CatalogItem> found = search(in_tab, in_subcat, is_admin, typed);
        return std::count_if(found.begin(), found.end(),
                             [&](const CatalogItem& item) { return plain_letters(name(item).str()).find(query) != std::string::npos; });
    };
    // One name with the whole query in the list at hand is enough to give no hint, even if other
    // places have more.
    if (query.empty() || named(tab, subcat) > 0) return {};
    return place_with_most(tab, subcat, named);
}

Text BuildCatalog::more_under(Id tab, std::string_view subcat, bool is_admin, std::string_view typed) {
    const std::string query = plain_letters(typed);
    if (query.empty()) return {};
    const std::vector<CatalogItem> here = search(tab, subcat, is_admin, typed);
    const auto named = [&](const CatalogItem& item) { return plain_letters(name(item).str()).find(query) != std::string::npos; };
    // The reverse of named_elsewhere, which speaks only when nothing here bears the name. For the
    // same arguments at most one of the two gives a text.
    if (std::none_of(here.begin(), here.end(), named)) return {};
    // An item can stand in several groups and tabs, so those already in the list at hand are not
    // counted as more.
    const auto more = [&](Id in_tab, std::string_view in_subcat) {
        const std::vector<CatalogItem> found = search(in_tab, in_subcat, is_admin, typed);
        return std::count_if(found.begin(), found.end(), [&](const CatalogItem& item) {
            return named(item) && std::find(here.begin(), here.end(), item) == here.end();
        });
    };
    if (const auto* group = group_with_most(tab, more)) return {"ui.build.search_more", {group->text()}};
    const CatalogTab* other = tab_with_most(tab, more);
    if (!other) return {};
    // Narrows the hint to the best group of that tab; a tab without groups, or with no hits in
    // them, is named alone.
    const auto* group = group_with_most(other->id, more);
    return {"ui.build.search_more_tab", {group ? Text::pattern("%s › %s", {Text(other->label), group->text()}) : Text(other->label)}};
}

Text BuildCatalog::found_under(Id tab, std::string_view subcat, bool is_admin, std::string_view typed) {
    const std::string query = plain_letters(typed);
    // What begins so is meant before what only has these words: a door, not its frame or the wall around it.
    for (const size_t latest : {size_t(0), std::string::npos - 1, std::string::npos}) {
        // Each round lets the query stand later in the name. For "door", round one takes "door
        // frame", round two also "wall with door". In round three npos <= npos holds, so every
        // search result counts, even with the words scattered. The first round with any hit
        // decides, however many a later one would find.
        const auto found = [&](Id in_tab, std::string_view in_subcat) {
            const std::vector<CatalogItem> all = search(in_tab, in_subcat, is_admin, typed);
            return std::count_if(all.begin(), all.end(),
                                 [&](const CatalogItem& item) { return plain_letters(name(item).str()).find(query) <= latest; });
        };
        if (const Text where = place_with_most(tab, subcat, found); !where.empty()) return where;
    }
    return {};
}
