#include "rules/achievements.h"

#include <unordered_map>

namespace AchievementCatalog {
namespace {

struct Row {
    const char* id;
    const char* stat;
    int64_t need;
    Category category;
    const char* title;  // Spanish, for want of translations
    const char* label;
    const char* desc;
};

// The thin space between thousands is U+202F.
// clang-format off
constexpr Row ROWS[] = {
    {"first_sprout", "harvest", 1, Category::granja, "Brote", "Primer brote",
     "Cosecha tu primer cultivo."},
    {"harvest_100", "harvest", 100, Category::granja, "Cosechador", "Cosecha ×100",
     "Cosecha 100 cultivos."},
    {"harvest_1000", "harvest", 1000, Category::granja, "Segador", "Cosecha ×1000",
     "Cosecha 1000 cultivos."},
    {"sow_10", "sow", 10, Category::granja, "Siembra", "Siembra ×10",
     "Siembra 10 veces."},
    {"sow_50", "sow", 50, Category::granja, "Siembra", "Siembra ×50",
     "Siembra 50 veces."},
    {"sow_100", "sow", 100, Category::granja, "Sembrador", "Siembra ×100",
     "Siembra 100 veces."},
    {"sow_500", "sow", 500, Category::granja, "Siembra", "Siembra ×500",
     "Siembra 500 veces."},
    {"sow_1000", "sow", 1000, Category::granja, "Agrónomo", "Siembra ×1000",
     "Siembra 1000 veces."},
    {"sow_5000", "sow", 5000, Category::granja, "Agrónomo+", "Siembra ×5000",
     "Siembra 5000 veces."},
    {"sell_first", "sell_count", 1, Category::comercio, "Mercader", "Primera venta",
     "Vende algo en el pueblo."},
    {"sell_100", "sell_qty", 100, Category::comercio, "Vendedor", "Vende ×100",
     "Vende 100 unidades."},
    {"sell_1000", "sell_qty", 1000, Category::comercio, "Mayorista", "Vende ×1000",
     "Vende 1000 unidades."},
    {"sell_wood_100", "sell_wood", 100, Category::comercio, "Leñador", "Madera ×100",
     "Vende 100 madera."},
    {"sell_crop_500", "sell_crop", 500, Category::comercio, "Granjero", "Cosecha vendida ×500",
     "Vende 500 cultivos."},
    {"gold_10k", "gold_earned", 10000, Category::comercio, "10k", "Primeros 10\u202F000",
     "Gana 10\u202F000 de oro en total."},
    {"gold_50k", "gold_earned", 50000, Category::comercio, "50k", "50\u202F000 oro",
     "Gana 50\u202F000 de oro en total."},
    {"gold_100k", "gold_earned", 100000, Category::comercio, "100k", "100\u202F000 oro",
     "Gana 100\u202F000 de oro en total."},
    {"gold_1m", "gold_earned", 1000000, Category::comercio, "Millonario", "1\u202F000\u202F000 oro",
     "Gana un millón de oro."},
    {"land_first", "land", 1, Category::parcela, "Terrateniente", "Primera parcela",
     "Compra tu primera parcela."},
    {"expand_1", "plot_expand", 1, Category::parcela, "Lote I", "Primera expansión",
     "Compra la expansión Lote I."},
    {"expand_all", "expand_packs", 5, Category::parcela, "Lote Max", "Parcela completa",
     "Compra las 5 expansiones."},
    {"vehicle_first", "buy_vehicle", 1, Category::vehiculos, "Conductor", "Primer vehículo",
     "Compra tu primer vehículo."},
    {"board_first", "board_vehicle", 1, Category::vehiculos, "Al volante", "Primera conducción",
     "Móntate en un vehículo."},
    {"chop_10", "tree_chop", 10, Category::bosque, "Hacha", "10 árboles",
     "Tala 10 árboles."},
    {"chop_100", "tree_chop", 100, Category::bosque, "Bosque", "100 árboles",
     "Tala 100 árboles."},
    {"chop_1000", "tree_chop", 1000, Category::bosque, "Sierra", "1000 árboles",
     "Tala 1000 árboles."},
    {"plant_tree_10", "tree_plant", 10, Category::bosque, "Vivero", "Planta ×10",
     "Planta 10 árboles."},
    {"plant_tree_100", "tree_plant", 100, Category::bosque, "Forestal", "Planta ×100",
     "Planta 100 árboles."},
    {"animal_10", "animal_collect", 10, Category::animales, "Granja", "Productos ×10",
     "Recolecta 10 productos animales."},
    {"animal_100", "animal_collect", 100, Category::animales, "Ganadero", "Productos ×100",
     "Recolecta 100 productos animales."},
    {"building_first", "building", 1, Category::parcela, "Albañil", "Primer edificio",
     "Construye tu primer edificio."},
    {"level_5", "level", 5, Category::progreso, "Nv.5", "Nivel 5",
     "Alcanza el nivel 5."},
    {"level_10", "level", 10, Category::progreso, "Nv.10", "Nivel 10",
     "Alcanza el nivel 10."},
    {"level_25", "level", 25, Category::progreso, "Nv.25", "Nivel 25",
     "Alcanza el nivel 25."},
    {"level_50", "level", 50, Category::progreso, "Nv.50", "Nivel 50",
     "Alcanza el nivel 50."},
    {"play_1h", "play_seconds", 3600, Category::progreso, "1h", "1 hora jugada",
     "Acumula 1 hora de juego."},
    {"play_10h", "play_seconds", 36000, Category::progreso, "10h", "10 horas jugadas",
     "Acumula 10 horas de juego."},
    {"play_100h", "play_seconds", 360000, Category::progreso, "100h", "100 horas jugadas",
     "Acumula 100 horas de juego."},
    {"cave_dig_20", "cave_dig", 20, Category::progreso, "Minero", "20 excavaciones",
     "Excava 20 celdas en cuevas."},
    {"level_75", "level", 75, Category::elite, "Élite", "Nivel 75 Élite",
     "Alcanza el nivel 75."},
    {"level_100", "level", 100, Category::elite, "Leyenda", "Nivel 100 Leyenda",
     "Alcanza el nivel máximo."},
    {"gold_5m", "gold_earned", 5000000, Category::elite, "Magnate", "5\u202F000\u202F000 oro",
     "Gana cinco millones de oro."},
    {"harvest_10k", "harvest", 10000, Category::elite, "Titán", "Cosecha ×10\u202F000",
     "Cosecha 10\u202F000 cultivos."},
    {"sell_10k", "sell_qty", 10000, Category::elite, "Emperador", "Vende ×10\u202F000",
     "Vende 10\u202F000 unidades."},
    {"vehicles_5", "vehicles_owned", 5, Category::elite, "Flota", "5 vehículos",
     "Tené 5 vehículos en tu garage."},
    {"play_500h", "play_seconds", 1800000, Category::elite, "Veterano", "500 horas",
     "Acumula 500 horas de juego."},
    {"chop_5k", "tree_chop", 5000, Category::elite, "Coloso", "5000 árboles",
     "Tala 5000 árboles."},
};
// clang-format on
constexpr size_t CORE_ROWS = 39;  // the rest are the elite ones, which close the list

struct Crop {
    const char* seed;
    const char* slug;
    const char* title;
    const char* noun;
    const char* verb;
    bool short_icon = false;
};
// clang-format off
constexpr Crop CROPS[] = {
    {"seed_wheat", "wheat", "Trigo", "trigo", "Siembra", true},
    {"seed_corn", "corn", "Maíz", "maíz", "Siembra"},
    {"seed_carrot", "carrot", "Zanahoria", "zanahorias", "Siembra"},
    {"seed_potato", "potato", "Papa", "papas", "Siembra", true},
    {"seed_onion", "onion", "Cebolla", "cebollas", "Siembra"},
    {"seed_strawberry", "strawberry", "Fresa", "fresas", "Siembra"},
    {"seed_tomato", "tomato", "Tomate", "tomates", "Siembra"},
    {"seed_watermelon", "watermelon", "Patilla", "patillas", "Siembra"},
    {"seed_sweet_pepper", "sweet_pepper", "Pimentón", "pimentones", "Siembra"},
    {"seed_pepper", "pepper", "Ají", "ajíes", "Siembra"},
    {"seed_grape", "grape", "Uva", "uvas", "Siembra"},
    {"seed_pumpkin", "pumpkin", "Calabaza", "calabazas", "Siembra"},
    {"seed_sunflower", "sunflower", "Girasol", "girasoles", "Siembra"},
    {"seed_eggplant", "eggplant", "Berenjena", "berenjenas", "Siembra"},
    {"seed_pineapple", "pineapple", "Piña", "piñas", "Siembra"},
    {"seed_mango", "mango", "Mango", "mangos", "Siembra"},
    {"seed_garlic", "garlic", "Ajo", "ajos", "Siembra"},
    {"seed_yuca", "yuca", "Yuca", "yucas", "Siembra"},
    {"seed_coffee", "coffee", "Café", "café", "Siembra"},
    {"seed_cocoa", "cocoa", "Cacao", "cacao", "Siembra", true},
    {"seed_apple", "apple", "Manzano", "manzanos", "Planta"},
    {"seed_banana", "banana", "Plátano", "plataneros", "Planta"},
    {"seed_coconut", "coconut", "Coco", "cocoteros", "Planta"},
};
// clang-format on
constexpr int CROP_TIERS[] = {10, 50, 100, 500, 1000, 5000};

constexpr const char* ICON_DIR = "assets/ui/icons/achievements/";

// clang-format off
constexpr const char* CATEGORIES[CATEGORY_COUNT] = {
    "achv.cat.granja",       "achv.cat.cultivos", "achv.cat.comercio",
    "achv.cat.parcela",     "achv.cat.vehiculos", "achv.cat.bosque",
    "achv.cat.animales",   "achv.cat.progreso", "achv.cat.elite",
};
// clang-format on

Achievement from_row(const Row& row) {
    const std::string id = row.id, key = "achv." + id;
    const char* badge = row.category == Category::elite ? "badge_premium_" : "badge_";
    return {Id::of(id),
            row.stat,
            row.need,
            row.category,
            Text(key + ".title", row.title),
            Text(key + ".label", row.label),
            Text(key + ".desc", row.desc),
            ICON_DIR + (badge + id) + ".png"};
}

Achievement from_crop(const Crop& crop, int tier) {
    const std::string slug = crop.slug, count = std::to_string(tier), key = "achv.crop." + slug;
    const Text noun(key + ".noun", crop.noun), verb(key + ".verb", crop.verb);
    return {Id::of("crop_" + slug + "_" + count),
            "sow_" + std::string(crop.seed),
            tier,
            Category::cultivos,
            Text("crop." + std::string(crop.seed) + ".label", crop.title),
            Text("achv.crop.label", {tier, noun}),
            Text("achv.crop.desc", {verb, tier, noun}),
            ICON_DIR + ((crop.short_icon ? "badge_" : "badge_crop_") + slug) + "_" + count + ".png"};
}

struct Catalog {
    std::vector<Achievement> all;
    std::unordered_map<Id, size_t> place;

    Catalog() {
        for (size_t i = 0; i < CORE_ROWS; ++i) all.push_back(from_row(ROWS[i]));
        for (const Crop& crop : CROPS)
            for (int tier : CROP_TIERS) all.push_back(from_crop(crop, tier));
        for (size_t i = CORE_ROWS; i < std::size(ROWS); ++i) all.push_back(from_row(ROWS[i]));
        for (size_t i = 0; i < all.size(); ++i) place[all[i].id] = i;
    }
};

const Catalog& catalog() {
    static const Catalog made;
    return made;
}

}  // namespace

std::span<const Achievement> all_defs() { return catalog().all; }

const Achievement* def_for(Id achievement) {
    const auto found = catalog().place.find(achievement);
    return found == catalog().place.end() ? nullptr : &catalog().all[found->second];
}

Text category_label(Category category) { return CATEGORIES[static_cast<size_t>(category)]; }

std::vector<Merged> merge_progress(std::span<const AchievementProgress> server_rows) {
    std::vector<Merged> merged;
    merged.reserve(all_defs().size());
    for (const Achievement& def : all_defs()) merged.push_back({&def, 0, false, 0});
    for (const AchievementProgress& row : server_rows) {
        const auto found = catalog().place.find(row.id);
        if (found == catalog().place.end()) continue;
        Merged& badge = merged[found->second];
        badge.progress = row.unlocked ? std::max(row.progress, badge.def->need) : row.progress;
        badge.unlocked = row.unlocked;
        badge.unlocked_at = row.unlocked_at;
    }
    return merged;
}

}  // namespace AchievementCatalog
