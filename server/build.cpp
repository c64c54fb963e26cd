// Putting things on one's plot and taking them away. Whether something fits is decided by the rules that clients ask too.
#include "rules/building_place.h"
#include "rules/placement.h"
#include "rules/plot_grid.h"
#include "rules/plot_queries.h"
#include "rules/removal.h"
#include "server/bag.h"
#include "server/checks.h"
#include "server/deeds.h"
#include "server/parking.h"
#include "server/power.h"
#include "server/profile.h"
#include "server/yard.h"

#include <algorithm>

namespace {

// The placement rules see an account only as this view: who asks, whether he is an administrator,
// and what he has in his bag.
PlayerView view_of(const Account& me) { return {.user_id = me.user_id, .is_admin = me.is_admin, .inventory = me.inventory}; }

// Administrators may place what they do not have.
void use_up(Account& me, Id item) { take_away(me, item, 1); }

// Called once a verdict has said no, since handlers return an empty text for success and this text
// goes back as the reason.
Refused refused(const Placement::Verdict& verdict) { return std::string(verdict.why_not); }

// All conditions sit in the one verdict at the top. After it nothing refuses any more, so the item
// can leave the bag before the tile is added.
Refused place_tile(Town& town, Visitor& visitor, Plot& plot, const PlaceTile& asked) {
    Account& me = *visitor.account;
    const int x = asked.cell_x, y = asked.cell_y;
    if (const auto fits = Placement::can_place_tile_at(plot.record, view_of(me), x, y, asked.tile_id); !fits) return refused(fits);
    use_up(me, asked.tile_id);
    // Only walls keep a turn, brought into 0 to 3: a rotation of 5 becomes 1 and -1 becomes 3.
    // Every other tile is stored with 0, whatever was asked.
    const bool wall = asked.tile_id == PBC::TILE_WALL;
    plot.record.tiles.push_back({.cell_x = x,
                                 .cell_y = y,
                                 .tile_id = asked.tile_id,
                                 .layer = PBC::tile_layer(asked.tile_id),
                                 .rotation = wall ? static_cast<int32_t>(positive_mod(int64_t(asked.rotation), 4)) : 0});
    answer_change(town, visitor, plot, Say::place_ok, &Property::tiles);
    return "";
}

Refused remove_tile(Town& town, Visitor& visitor, Plot& plot, const TileAt& asked) {
    Account& me = *visitor.account;
    // Checked by its exact word, because the next line would take any other text for the ground.
    if (asked.layer != "ground" && asked.layer != "wall") return "invalid layer";
    const TileLayer layer = asked.layer == "wall" ? TileLayer::wall : TileLayer::ground;
    // This points into the plot's own list of tiles. Nothing may be added to or removed from that
    // list until the erase below has turned the pointer into an index.
    const Tile* tile = PlotQueries::get_tile_layer(plot.record, asked.cell_x, asked.cell_y, layer);
    if (!tile) return "nothing to remove";
    // A tile with a crop on it stays, since the crop is part of the tile and would vanish with it.
    if (tile->crop_type) return "harvest crop first";
    // Given back before the erase, because the tile's id is read through the pointer.
    give(me, tile->tile_id, 1);
    plot.record.tiles.erase(plot.record.tiles.begin() + (tile - plot.record.tiles.data()));
    answer_change(town, visitor, plot, Say::remove_ok, &Property::tiles);
    return "";
}

// What was taken up and is set down again right away is still the same thing.
void keep_state(const Building& was, Building& now) {
    // Place, rotation and number are left out on purpose: they belong to the new spot. A field of
    // a building that should survive being moved has to be added to this list.
    now.durability = was.durability;
    now.paint_id = was.paint_id;
    now.lit = was.lit;
    now.auto_night = was.auto_night;
    now.powered_on = was.powered_on;
    now.mill_spinning = was.mill_spinning;
    now.fuel_state = was.fuel_state;
    now.lit_at = was.lit_at;
    now.craft_out_id = was.craft_out_id;
    now.craft_out_qty = was.craft_out_qty;
    now.craft_ready_at = was.craft_ready_at;
    now.craft_started_at = was.craft_started_at;
}

// There are two ways to place: freely at a point, or on a cell of the grid. Each asks its own rule
// and makes its own building; what follows the branch is the same for both.
Refused place_building(Town& town, Visitor& visitor, Plot& plot, const PlaceBuilding& asked) {
    Account& me = *visitor.account;
    Property& record = plot.record;
    const Id id = asked.building_id;
    if (!BuildingCatalog::is_known(id)) return "unknown building";
    Building building;
    // Both x and z must be there for free placing. With only one of them the request is read as
    // one for a cell; a missing height counts as 0.
    if (asked.x && asked.z) {
        const Vec3 at{*asked.x, asked.y.value_or(0), *asked.z};
        // The angle is brought into the range from 0 to below 360 degrees, so -90 becomes 270.
        const float yaw = positive_mod(asked.rot_y.value_or(0), 360.0f);
        if (const auto fits = Placement::can_place_building_free(record, view_of(me), at, id, yaw, asked.story); !fits)
            return refused(fits);
        building = Placement::placed_free(at, id, yaw);
        // The number is drawn after the rule has agreed, so a refused attempt uses none up. The
        // counter belongs to the town and not to the plot, hence the separate keep_town.
        building.place_uid = ++town.record.last_place_uid;
        town.keep_town();
    } else {
        const int rotation = static_cast<int>(positive_mod(int64_t(asked.rotation), 4));
        if (const auto fits = Placement::can_place_building_at(record, view_of(me), asked.cell_x, asked.cell_y, id, rotation, asked.story);
            !fits)
            return refused(fits);
        // No number is drawn on this path; building_at finds such a building by its cell.
        building = Placement::placed_at(record, asked.cell_x, asked.cell_y, id, rotation, asked.story);
    }
    // Only a default for new pieces. It has to come before keep_state, which overwrites it with
    // what the taken up piece had.
    building.auto_night = BuildingCatalog::def(id).role == BuildingRole::light;
    // The remembered state fits only the same kind of building, and it is forgotten after any
    // successful placing. Whoever takes up a lamp and sets down a fence first gets a lamp in its
    // default state afterwards.
    if (visitor.taken_up && visitor.taken_up->building_id == id) keep_state(*visitor.taken_up, building);
    visitor.taken_up.reset();
    use_up(me, id);
    record.buildings.push_back(building);
    answer_lights(town, visitor, plot, Say::building_place_ok);
    const auto decor = BuildingCatalog::decor_ids();  // a bucket is no building
    if (std::find(decor.begin(), decor.end(), BuildingCatalog::def(id).id) == decor.end()) count_deed(town, visitor, "building");
    return "";
}

// Every refusal comes before the item goes back into the bag, so a building is never both given
// back and left standing.
Refused remove_building(Town& town, Visitor& visitor, Plot& plot, const BuildingAt& asked) {
    Account& me = *visitor.account;
    Building* building = building_at(plot, asked.place_uid, {asked.cell_x, asked.cell_y}, asked.building_id, asked.rotation, asked.y);
    if (!building) return "no building here";
    if (const auto free = Placement::can_take_away(plot.record, *building); !free) return refused(free);
    if (is_lot_used(me, *building)) return "saca los vehículos antes de quitarlo";
    // The item and the copy for taken_up are both read through the pointer, so they come before
    // the erase. Only the building taken up last is remembered; an earlier one is overwritten.
    give(me, building->building_id, 1);
    visitor.taken_up = *building;
    plot.record.buildings.erase(plot.record.buildings.begin() + (building - plot.record.buildings.data()));
    answer_lights(town, visitor, plot, Say::building_remove_ok);
    return "";
}

// This handler takes no plot of the visitor's own, unlike the others here, and therefore looks the
// plot up by its slot and has to deal with a missing one itself.
Refused toggle_door(Town& town, Visitor& visitor, const BuildingAt& asked) {
    Plot* plot = town.plot(asked.slot_id);  // anybody may open a door
    // Neither rotation nor height is passed on, so of equal doors on top of each other the
    // uppermost is meant.
    Building* door = plot ? building_at(*plot, asked.place_uid, {asked.cell_x, asked.cell_y}, asked.building_id) : nullptr;
    if (!door || !BuildingCatalog::def(door->building_id).interactive_door) return "no hay puerta aquí";
    // For a door powered_on says which of its two positions it is in. Each request flips it, so
    // two requests in a row leave it as it was.
    door->powered_on = !door->powered_on;
    answer_change(town, visitor, *plot, Say::toggle_door_ok, &Property::buildings);
    return "";
}

// The kind is checked first, as the id comes straight from the request and could name any item.
Refused place_animal(Town& town, Visitor& visitor, Plot& plot, const ItemAtCell& asked) {
    Account& me = *visitor.account;
    if (!is_farm_animal(asked.item_id)) return "unknown animal";
    const auto fits = Placement::can_place_animal_at(plot.record, view_of(me), asked.cell_x, asked.cell_y, asked.item_id);
    if (!fits) return refused(fits);
    use_up(me, asked.item_id);
    // The present time is handed over with the animal, so its life on the plot counts from now.
    put_animal(plot, asked.item_id, {asked.cell_x, asked.cell_y}, town.now_s());
    answer_change(town, visitor, plot, Say::animal_place_ok, &Property::animals);
    count_deed(town, visitor, "animal");
    return "";
}

}  // namespace

// The signature of a handler decides what it is given: those with a Plot work on the visitor's own
// plot, while toggle_door gets none.
void add_building(Requests& requests) {
    requests.on(Ask::place_tile, &place_tile);
    requests.on(Ask::remove_tile, &remove_tile);
    requests.on(Ask::place_building, &place_building);
    requests.on(Ask::remove_building, &remove_building);
    requests.on(Ask::toggle_door, &toggle_door);
    requests.on(Ask::place_animal, &place_animal);
}
