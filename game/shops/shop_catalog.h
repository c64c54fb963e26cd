// What each shop of the town has in it, as the player sees it now: its head, its tabs and its cards. Prices are those of
// the till (rules/shop_prices.h); whatever depends on the player is read from the session each time.
#pragma once

#include "base/color.h"
#include "game/items/item_inspect.h"
#include "rules/appearance.h"

#include <optional>
#include <vector>

class GameNet;
class Vehicles;

struct ShopEntry {
    enum class Kind : uint8_t { item, sell, gear, look, vehicle };
    std::string key;  // once in a shop
    Id item, category;
    Kind kind = Kind::item;
    Text name, about;
    StatRows stats;
    int64_t price = 0;     // of `qty` together
    int64_t qty = 1;       // what one purchase brings
    int unlock_level = 0;  // above 0: locked until then
    int64_t stock = -1;    // below 0: without end
    int64_t sell_gold = 0;
    const AppearanceCatalog::Field* field = nullptr;  // of a look, and what it becomes
    Id value;
    Gender gender = Gender::male;  // whose haircut
    int factory_variant = 1;       // of a vehicle's four colours
    std::string paint;             // its owner's, from the workshop
    Id worn;                       // what a dye is for; none: the clothes that everybody has

    bool locked() const { return unlock_level > 0; }
    bool is_dye() const { return field && (field->member == &Appearance::shirt_tint || field->member == &Appearance::pants_tint); }
    bool bought() const { return kind == Kind::vehicle && price == 0; }  // it stands in his garage
};

struct ShopHead {
    Text name, subtitle;
    const char* icon;
    Color accent;
};
struct ShopTab {
    Id id;
    Text label;
};

namespace ShopConfig {

// "food", "clothing", "vehicles", "wholesale", "delivery" or "fuel"; any other is the food shop. "garage" and "parking" show
// the own vehicles: those in the garage, and those in one parking building.
ShopHead meta(std::string_view shop);
std::vector<ShopTab> categories(std::string_view shop);
struct ParkingLot {
    int slot = -1, cell_x = -1, cell_y = -1;
    int64_t uid = 0;
};
// `out_at`: where on the map the player's vehicle stands that is out of the garage.
std::vector<ShopEntry> build_items(std::string_view shop, const GameNet& net, const ParkingLot& lot = {},
                                   const std::optional<Vec2>& out_at = {});
// What stands outside, and where: machines left on a field have no card in the garage, and nobody shall think them lost.
Text left_outside(const Vehicles& own, const std::optional<Vec2>& out_at);

}  // namespace ShopConfig
