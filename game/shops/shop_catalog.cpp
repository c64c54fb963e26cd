/*
 * Turns the rules' catalogs, the market and the player's session into what a shop window shows: a
 * head, its tabs and a list of cards. build_items makes a fresh Shelf for each call, runs the
 * methods that fill it for the shop asked for, drops the vehicle cards that don't belong there and
 * hands the list over. Nothing is kept from one call to the next, so a card tells prices, levels
 * and stock as they were when it was built. A card's category and a tab's id are the same kind of
 * word, so the strings in the tables and in the filling methods have to agree.
 */
#include "game/shops/shop_catalog.h"

#include "base/duration.h"
#include "game/common/session_service.h"
#include "game/shops/building_words.h"
#include "game/ui_kit/uit.h"
#include "rules/animals.h"
#include "rules/building_catalog.h"
#include "rules/clothes.h"
#include "rules/crops.h"
#include "rules/implements.h"
#include "rules/items.h"
#include "rules/meals.h"
#include "rules/own_player.h"
#include "rules/shop_prices.h"
#include "rules/truck_cargo.h"
#include "rules/vehicle_upgrades.h"
#include "rules/vehicles.h"
#include "session/vehicles.h"
#include "session/world.h"

#include <algorithm>
#include <cmath>
#include <set>

namespace {

using Kind = ShopEntry::Kind;

Text gold_text(int64_t gold) { return {"shop.stat.gold", {gold}}; }
Text number(int64_t value) { return Text::pattern("%'d", {value}); }

// clang-format off
const struct { const char* shop; const char* icon; Color accent; } HEADS[] = {
    {"food", "supermarket", {0.96f, 0.62f, 0.07f}},     {"clothing", "wardrobe", {0.96f, 0.45f, 0.71f}},
    {"vehicles", "dealership", {0.22f, 0.74f, 0.97f}},  {"wholesale", "wholesale", {0.45f, 0.78f, 0.38f}},
    {"delivery", "supermarket", {0.85f, 0.55f, 0.22f}}, {"fuel", "dealership", {0.95f, 0.72f, 0.18f}},
    {"garage", "dealership", {0.22f, 0.74f, 0.97f}},    {"parking", "dealership", {0.22f, 0.74f, 0.97f}},
};
// The order in a row is the order of the tabs. categories() falls back on the food row by its
// index, 2, so moving rows here changes what an unknown shop shows.
const struct { const char* shop; std::vector<const char*> tabs; } TABS[] = {
    {"clothing", {"all", "look"}},
    {"vehicles", {"all", "garage", "cars", "tractors", "harvesters"}},
    {"food", {"all", "seeds", "meals", "market", "tools", "implements", "materials", "animals", "buildings", "decor"}},
    {"delivery", {"all", "houses", "walls", "doors", "foundations", "floors", "stairs", "roofs", "lights"}},
    {"fuel", {"fuel_cans"}},
    {"garage", {"garage"}},
    {"parking", {"garage"}},
    {"wholesale", {"inventory"}},
};
// Indexed by the number of a vehicle's category, so the order has to follow that enum.
const char* const VEHICLE_TABS[] = {"cars", "tractors", "harvesters"};
// The first that fits; filled with what the vehicle carries.
const struct { const char* category; const char* begins; const char* key; } VEHICLE_WORDS[] = {
    {"harvesters", "", "shop.desc.veh_harvester"}, {"tractors", "", "shop.desc.veh_tractor"}, {"", "truck_plane", "shop.desc.veh_truck_plane"},
    {"", "truck_rocks", "shop.desc.veh_truck_rocks"}, {"", "car_tubicon", "shop.desc.veh_tubicon"}, {"", "car_06", "shop.desc.veh_pickup"},
    {"", "car_07", "shop.desc.veh_pickup"}, {"", "car_sm09", "shop.desc.veh_offroad"}, {"", "car_sm02", "shop.desc.veh_sedan"},
    {"", "car_sm", "shop.desc.veh_speed"},
};
// clang-format on

// One shop's cards in the making.
class Shelf {
public:
    explicit Shelf(const GameNet& net) : _me(net.me), _world(net.world), _market(net.world.market()) {}
    std::vector<ShopEntry> entries;

    // Takes key, name and price from the item itself; callers whose card differs overwrite them
    // afterwards. The reference points into `entries`, and the next add() may move the vector's
    // storage, so finish with one card before adding another.
    ShopEntry& add(Id item, const char* category, Text about, StatRows stats = {}) {
        ShopEntry entry{.key = std::string(item.text()), .item = item, .category = Id::of(category)};
        entry.name = UIT::item_label(item);
        entry.about = std::move(about);
        entry.stats = std::move(stats);
        entry.price = ShopPrices::unit_price(item, _market);
        entries.push_back(std::move(entry));
        return entries.back();
    }
    // Sets the level only for a player below it, because locked() reads anything above 0 as
    // locked. At level 3 a card for level 5 gets 5; at level 5 it keeps 0 and is open.
    void lock(ShopEntry& entry, int level) const {
        if (_me.level < level) entry.unlock_level = level;
    }

    void seeds() {
        const double sells = TownEconomy::event_sell_mult(_market.world_event);
        // The cast drops the fraction: 15 gold in a boom of 1.5 is told as 22, not 22.5.
        const auto sell = [&](int gold) { return static_cast<int64_t>(gold * sells); };
        // What is sown now is sold when a boom is long over.
        const auto sells_for = [&](int gold) {
            // Only a multiplier above 1 gives both figures, the one of now and the plain one: 15
            // gold at 1.5 reads 22 now, 15 otherwise. At 1 or below the plain price stands alone.
            return std::pair<Text, Text>("shop.stat.sell", sells > 1 ? Text("shop.stat.gold_now", {sell(gold), gold}) : gold_text(gold));
        };
        // A seed is looked up as a crop first, then as a fruit tree; what is neither counts as a
        // lumber tree.
        for (const Id seed : CropCatalog::build_seed_ids()) {
            StatRows stats;
            Text about;
            if (const auto* crop = CropCatalog::crop_def(seed)) {
                about = {"shop.desc.seed_grow", {sell(crop->sell_gold)}};
                stats = {{"shop.stat.growth", Text::plain(duration_text(crop->grow_sec))}, sells_for(crop->sell_gold)};
            } else if (const auto* tree = CropCatalog::fruit_tree_def(seed)) {
                about = {"shop.desc.tree_fruit_grow", {tree->fruit_qty}};
                stats = {{"shop.stat.growth", Text::plain(duration_text(tree->mature_sec))},
                         {"ui.inv.stat.fruit_every", Text::plain(duration_text(tree->fruit_cooldown_sec))},
                         sells_for(tree->sell_gold)};
            } else {
                // All lumber trees share one growing time, and no selling price is told for them.
                about = "shop.desc.tree_wood_grow";
                stats = {{"shop.stat.growth", Text::plain(duration_text(CropCatalog::LUMBER_TREE.mature_sec))}};
            }
            ShopEntry& card = add(seed, "seeds", std::move(about), std::move(stats));
            lock(card, CropCatalog::seed_unlock_level(seed));
            // The description written above becomes an argument of the new one, so a locked seed
            // still says what it grows into. lock() has to run first, as it sets the level used
            // here.
            if (card.locked()) card.about = {"shop.desc.locked", {card.unlock_level, card.about}};
        }
    }

    void tools_and_animals() {
        for (const char* tool : {"tool_axe", "tool_hammer", "tool_pickaxe"})
            add(Id::of(tool), "tools", Text("shop.desc." + std::string(tool)));
        for (const Id implement : FarmImplementCatalog::all_ids()) {
            const auto def = FarmImplementCatalog::get_def(implement);
            // An implement without a definition gets no card.
            if (!def) continue;
            const Text mount = def->mount == FarmImplementCatalog::Mount::tractor ? "shop.desc.mount_tractor" : "shop.desc.mount_harvester";
            add(implement, "implements", "shop.desc.implement",
                {{"shop.stat.for", mount},
                 {"shop.stat.work", ItemInspect::field_work(def->field_mode)},
                 {"shop.stat.width", def->work_cells > 1 ? "shop.stat.val.wide" : "shop.stat.val.narrow"}});
        }
        add(id("tile_soil"), "materials", "shop.desc.tile_soil");
        for (const Id animal : AnimalCatalog::all_ids())
            if (const auto* def = AnimalCatalog::def(animal))
                add(animal, "animals", "shop.desc.animal",
                    {{"shop.stat.type", "shop.stat.animal"},
                     {"shop.stat.output", Text("shop.stat.val.every", {UIT::item_label(def->product), duration_text(def->cooldown_sec)})}});
    }

    // The food shop has what one can build already; orders also show what comes later.
    void buildings(bool delivery) {
        std::set<std::string_view> seen;  // the catalog lists some stairs twice
        for (const Id building : BuildingCatalog::all_ids()) {
            const BuildingDef& def = BuildingCatalog::def(building);
            // A price of zero or less means that it isn't sold. insert().second is false when the
            // same building comes again, which keeps each key once in the shop.
            if (def.price <= 0 || !seen.insert(building.text()).second) continue;
            // The two shops sift differently: delivery asks only whether the building can be
            // ordered and locks it further down, while the food shop leaves out whatever is above
            // the player's level.
            if (delivery ? !ShopPrices::is_delivered(building) : def.unlock_level > _me.level) continue;
            BuildingWords words = building_words(def);
            words.stats.emplace_back("shop.stat.level", Text("shop.stat.lv", {def.unlock_level}));
            if (delivery) words.stats.emplace_back("shop.stat.ship", Text("shop.stat.ship_gold", {ShopPrices::ship_unit_cost(def.price)}));
            // A house door with the decor role is not treated as decor: in the food shop it goes
            // to the buildings, in the delivery shop to the houses.
            const bool decor = def.role == BuildingRole::decor && !def.house_door;
            if (decor && !delivery)
                for (const BuildingCatalog::Subcat& cat : BuildingCatalog::decor_subcats())
                    if (cat.decor_cat == def.decor_cat && cat.decor_cat != DecorCat::none)
                        words.stats.emplace_back("shop.stat.group", cat.text());
            const std::string category = delivery ? delivery_tab(def) : decor ? "decor" : "buildings";
            ShopEntry& entry = add(building, category.c_str(), std::move(words.about), std::move(words.stats));
            if (delivery) lock(entry, def.unlock_level);
        }
    }
    // Picks the tab of an ordered building. Every word returned has to be a tab that categories()
    // gives the delivery shop, either from TABS or from the decor subcategories it adds; otherwise
    // the card is found under no tab of its own.
    static std::string delivery_tab(const BuildingDef& def) {
        switch (def.role) {
        case BuildingRole::house_floor: return "floors";
        case BuildingRole::foundation: return "foundations";
        case BuildingRole::stairs: return "stairs";
        case BuildingRole::roof: return "roofs";
        case BuildingRole::light: return "lights";
        case BuildingRole::decor:
        case BuildingRole::plant:
        case BuildingRole::furniture:
            // The order of these tests matters: a door of a house is a house whatever its decor
            // category says, and fantasy pieces go to their own tab even if they are walls, doors
            // or floors.
            if (def.house_door) return "houses";
            if (BuildingCatalog::is_fantasy_decor(def.id)) return "fantasy";
            if (def.decor_cat == DecorCat::walls) return "walls";
            if (def.decor_cat == DecorCat::doors) return "doors";
            if (def.decor_cat == DecorCat::floors) return "floors";
            // What is left takes the id of the subcategory with the same decor category. `none` is
            // ruled out, or a piece without a category would match the first subcategory that has
            // none either.
            for (const BuildingCatalog::Subcat& cat : BuildingCatalog::decor_subcats())
                if (cat.decor_cat == def.decor_cat && cat.decor_cat != DecorCat::none) return std::string(cat.id);
            return "garden";
        default: return "houses";
        }
    }

    void meals_and_market() {
        // Without a known stock there is nothing to count, so neither meals nor raw goods are
        // listed.
        if (!_market.stock) return;
        // A shortage takes only the cooked meals away; the raw goods below are still listed.
        if (_market.world_event != id("shortage"))
            for (const MealCatalog::Dish* dish : MealCatalog::available_dishes(*_market.stock)) {
                // Each dish is counted against the whole stock. Two dishes that need the same
                // ingredient both count all of it, so their numbers can't be added up.
                const int64_t stock = MealCatalog::max_craftable(*_market.stock, dish->needs);
                StatRows stats;
                ItemInspect::add_food_stats(stats, dish->dish);
                // Setting the stock turns the card from endless, -1, into one with a limit.
                add(dish->dish, "meals", MealCatalog::dish_desc(dish->dish), std::move(stats)).stock = stock;
            }
        for (const Id item : MealCatalog::available_raw(*_market.stock)) {
            if (ShopPrices::unit_price(item, _market) <= 0) continue;
            const int64_t stock = _market.stock_of(item);
            StatRows stats;
            ItemInspect::add_food_stats(stats, item);
            ItemInspect::add_crop_stats(stats, item);
            // Only goods that count as a harvest with a selling price get this row; for the others
            // the lookup gives nothing above 0.
            if (const int sells = CropCatalog::harvest_item_sell_gold(item); sells > 0)
                stats.emplace_back("shop.stat.sell", gold_text(sells));
            const char* about = MealCatalog::is_edible(item) ? "shop.desc.raw_food" : "shop.desc.raw_ingredient";
            add(item, "market", about, std::move(stats)).stock = stock;
        }
    }

    // Makes one card for each line of the bag that can be sold here, with the whole sellable
    // amount as a single lot.
    void lots() {
        const bool boom = TownEconomy::event_sell_mult(_market.world_event) > 1;
        for (const ItemLine& line : _me.inventory) {
            // Wheat and corn never make a lot here; the inspector tells where grain is sold.
            if (line.item_id == id("crop_wheat") || line.item_id == id("crop_corn")) continue;
            // Two limits apply in turn: what the world lets the player sell of this line, then
            // what the town's economy takes of that. Nothing left means no price is asked and no
            // card is made.
            const int64_t qty = TownEconomy::max_sell_qty(line.item_id, _world.sellable_qty(line.item_id, line.qty));
            const int64_t gold = qty > 0 ? TownEconomy::sell_total_gold(line.item_id, qty, _market) : 0;
            if (gold <= 0) continue;
            StatRows stats{{"shop.stat.qty", number(qty)}, {"shop.stat.recv", gold_text(gold)}};
            ItemInspect::add_food_stats(stats, line.item_id);
            ShopEntry& lot = add(line.item_id, "inventory", boom ? "shop.desc.wholesale_boom" : "shop.desc.wholesale", std::move(stats));
            lot.kind = Kind::sell;
            lot.name = {"shop.desc.lot_name", {lot.name, TownEconomy::pack_size(line.item_id)}};
            // add() has put in the price for buying. A lot costs the player nothing, so that is
            // cleared, and what he gets stands in sell_gold, for all of `qty` together.
            lot.price = 0;
            lot.qty = qty;
            lot.sell_gold = gold;
        }
    }

    // One item makes four cards, one for each size of can.
    void fuel() {
        for (const int litres : {5, 10, 15, 20}) {
            ShopEntry& can = add(id("product_fuel"), "fuel_cans", "shop.desc.fuel",
                                 {{"shop.stat.liters", number(litres)},
                                  {"shop.stat.price_per_l", gold_text(ShopPrices::FUEL_LITRE)},
                                  {"shop.stat.use", "shop.stat.use_anywhere"}});
            // All four cans are the same item, so the size is added to keep the keys apart, as in
            // product_fuel@10.
            can.key += "@" + std::to_string(litres);
            can.name = {"shop.desc.fuel_can", {litres}};
            can.qty = litres;
            // The price is for the whole can, since one purchase brings all its litres: a can of
            // 10 costs ten times FUEL_LITRE. Widening first lets the product be reckoned in 64
            // bits.
            can.price = int64_t(ShopPrices::FUEL_LITRE) * litres;
        }
    }

    void clothes() {
        for (const AppearanceCatalog::ShopRow& row : AppearanceCatalog::shop_entries()) {
            // Only the male body wears a face: she would pay for nothing.
            if (row.field->member == &Appearance::face && _me.character_gender == Gender::female) continue;
            // A look is no item from the till, so it is built by hand instead of through add(),
            // with name and price from its own row.
            ShopEntry look{.key = std::string(row.row.text()), .item = row.row, .category = id("look"), .kind = Kind::look};
            look.name = row.name;
            look.price = row.price;
            look.field = row.field;
            look.value = row.value;
            look.gender = _me.character_gender;
            // A dye belongs to the piece worn now, shirt or trousers, so the card has to carry
            // which one that is.
            if (row.field->member == &Appearance::shirt_tint) look.worn = _me.equipped_gear.shirt;
            if (row.field->member == &Appearance::pants_tint) look.worn = _me.equipped_gear.pants;
            entries.push_back(std::move(look));
        }
        for (const ClothingCatalog::SlotFit& slot : ClothingCatalog::slots())
            for (const Id gear : ClothingCatalog::items_for_slot(slot.slot, _me.character_gender)) {
                // The slot's name is the category here and the id of the tab that categories()
                // adds, which is how a piece finds its tab.
                ShopEntry& piece = add(gear, slot.name, "shop.desc.clothing",
                                       {{"shop.stat.piece", ClothingCatalog::slot_label(slot.slot)}});
                piece.kind = Kind::gear;
                piece.name = ClothingCatalog::display_name(gear);
                piece.price = ClothingCatalog::price(gear);
            }
    }

    void vehicles(const Vehicles& garage, const std::optional<Vec2>& out_at) {
        for (const Id vehicle : VehicleCatalog::catalog_ids(_me.is_admin, garage.vehicles)) {
            // The definition is used without a check, so each id that catalog_ids gives needs one.
            const VehicleCatalog::VehicleDef& def = *VehicleCatalog::get_def(vehicle);
            const bool owned = garage.owns_vehicle(vehicle);
            // A vehicle not yet owned passes through the same sums below with a default upgrade;
            // only an owned one shows what has been fitted to it.
            const VehicleUpgrade fitted = owned ? garage.get_vehicle_upgrade(vehicle) : VehicleUpgrade{};
            const int cargo = TruckCargo::capacity_kg(vehicle, owned ? fitted.cargo_pct : 0);
            // 3.6 turns metres per second into kilometres per hour: a top speed of 20 with a
            // factor of 1 reads 72.
            const double speed = def.max_speed * VehicleUpgradeCatalog::mult_from_pct(fitted.engine_pct) * 3.6;
            const double tank = VehicleUpgradeCatalog::tank_liters(def.fuel_tank, fitted.tank_pct);
            StatRows stats{{"shop.stat.cargo", Text("shop.stat.val.kg", {cargo})},
                           {"shop.stat.top_speed", Text("shop.stat.val.kmh", {speed})},
                           {"shop.stat.tank", Text("shop.stat.val.liters_n", {static_cast<int64_t>(tank)})}};
            Text about(vehicle_words(def), "", {cargo});
            if (owned) {
                // By the figures that stand below the compass.
                const Text place = out_at ? Text("shop.stat.val.out_at", {std::lround(out_at->x), std::lround(out_at->y)})
                                          : Text("shop.stat.val.in_parking");
                // Says which building keeps a vehicle that is not out. For one that is out, the
                // place above is told instead, with coordinates if they are known.
                const char* kept = garage.vehicle_in_plot_park(vehicle) ? "shop.stat.val.in_parking" : "shop.stat.val.in_garage";
                stats.emplace_back("shop.stat.state", garage.is_out(vehicle) ? place : Text(kept));
                about = {"", "%s %s", {about, Text("shop.veh.store_hint")}};
            }
            // An owned vehicle goes under the garage whatever its type. build_items sifts by this
            // category afterwards.
            ShopEntry& card = add(vehicle, owned ? "garage" : VEHICLE_TABS[static_cast<size_t>(def.category)], std::move(about),
                                  std::move(stats));
            card.kind = Kind::vehicle;
            card.name = garage.name_of(vehicle);
            // A price of 0 is what marks a vehicle as bought(), so the dealer's price must not
            // stay on an owned one.
            card.price = owned ? 0 : VehicleCatalog::price(vehicle);
            if (VehicleCatalog::has_factory_colors(vehicle))
                card.factory_variant = VehicleUpgradeCatalog::factory_variant(fitted.paint_id.text());
            // Only workshop paint is passed on. Any other paint leaves the field empty, and the
            // factory variant set above counts.
            if (VehicleUpgradeCatalog::is_workshop_paint(fitted.paint_id.text())) card.paint = fitted.paint_id.text();
        }
    }
    // A row with a category is matched by that alone, one without by how the vehicle's id begins.
    // The first match wins, so the rows for car_sm09 and car_sm02 have to stand before car_sm,
    // which would match both.
    static const char* vehicle_words(const VehicleCatalog::VehicleDef& def) {
        const std::string_view vehicle = def.vehicle.text;
        for (const auto& row : VEHICLE_WORDS)
            if (*row.category ? row.category == std::string_view(VEHICLE_TABS[static_cast<size_t>(def.category)])
                              : vehicle.starts_with(row.begins))
                return row.key;
        return vehicle.find("pickup") != vehicle.npos ? "shop.desc.veh_pickup" : "shop.desc.veh_default";
    }

private:
    // These refer into the session, so a shelf must not outlive the GameNet it was made from.
    const OwnPlayer& _me;
    const World& _world;
    // Held by value, so that all cards of one shelf are priced by the same market.
    const Market _market;
};

}  // namespace

namespace ShopConfig {

ShopHead meta(std::string_view shop) {
    const auto* head = std::find_if(std::begin(HEADS), std::end(HEADS), [&](const auto& row) { return row.shop == shop; });
    // The array's name stands for its first row, so food has to stay first. The texts are built
    // from the row's own word, which gives an unknown shop the food shop's name, too.
    if (head == std::end(HEADS)) head = HEADS;
    const std::string key = std::string("shop.") + head->shop;
    return {Text(key + ".name"), Text(key + ".subtitle"), head->icon, head->accent};
}

std::vector<ShopTab> categories(std::string_view shop) {
    const auto* row = std::find_if(std::begin(TABS), std::end(TABS), [&](const auto& r) { return r.shop == shop; });
    std::vector<ShopTab> tabs;
    for (const char* tab : (row == std::end(TABS) ? TABS[2] : *row).tabs)
        tabs.push_back({Id::of(tab), Text("shop.cat." + std::string(tab))});
    if (shop == "parking") tabs.front().label = "shop.parking.name";  // a garage is the dealer's
    if (shop == "clothing")
        for (const ClothingCatalog::SlotFit& slot : ClothingCatalog::slots())
            tabs.push_back({Id::of(slot.name), ClothingCatalog::slot_label(slot.slot)});
    if (shop == "delivery")
        for (const BuildingCatalog::Subcat& cat : BuildingCatalog::decor_subcats())
            if (!cat.id.empty() && cat.id != "all") tabs.push_back({Id::of(cat.id), cat.text()});
    return tabs;
}

std::vector<ShopEntry> build_items(std::string_view shop, const GameNet& net, const ParkingLot& lot, const std::optional<Vec2>& out_at) {
    Shelf shelf(net);
    if (shop == "clothing") shelf.clothes();
    else if (shop == "vehicles" || shop == "garage" || shop == "parking") {
        shelf.vehicles(net.vehicles, out_at);
        std::vector<PlotParked> here;
        if (shop == "parking") here = net.vehicles.plot_park_for_lot(lot.slot, lot.cell_x, lot.cell_y, lot.uid);
        // True removes the card. Vehicles for sale stay only at the dealer. Of the owned ones, a
        // parking building keeps those that stand on this very lot, while garage and dealer drop
        // those parked on a plot or a farm.
        std::erase_if(shelf.entries, [&](const ShopEntry& entry) {
            if (entry.category != id("garage")) return shop != "vehicles";
            if (shop == "parking")
                return std::none_of(here.begin(), here.end(), [&](const PlotParked& p) { return p.vehicle_id == entry.item; });
            return net.vehicles.vehicle_in_plot_park(entry.item) || net.vehicles.vehicle_in_farm_park(entry.item);
        });
    } else if (shop == "wholesale") shelf.lots();
    else if (shop == "delivery") shelf.buildings(true);
    else if (shop == "fuel") shelf.fuel();
    else {
        shelf.seeds();
        shelf.tools_and_animals();
        shelf.buildings(false);
        shelf.meals_and_market();
    }
    // `entries` is a member, not a local variable, so without the move the whole list would be
    // copied.
    return std::move(shelf.entries);
}

// Gives one line of names and places, or an empty text if nothing stands outside. The text so far
// is wrapped as an argument of the next one, which sets a comma only between two vehicles.
Text left_outside(const Vehicles& own, const std::optional<Vec2>& out_at) {
    Text all;
    const auto add = [&](Id vehicle, float x, float z) {
        const Text one = Text::pattern("%s (X %d · Z %d)", {own.name_of(vehicle), std::lround(x), std::lround(z)});
        all = all.empty() ? one : Text::pattern("%s, %s", {all, one});
    };
    // The vehicle that is driven counts only while it is spawned and its place is known. The map's
    // y is the world's z.
    if (out_at && own.vehicle_spawn.spawned) add(own.vehicle_spawn.vehicle_id, out_at->x, out_at->y);
    for (const FarmParked& parked : own.farm_park) add(parked.vehicle_id, parked.x, parked.z);
    return all;
}

}  // namespace ShopConfig
