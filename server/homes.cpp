/*
 * Lays out whole farms for simulated owners until the wanted number of plots has one. build_homes
 * first redoes the plots whose owner is simulated, then settles new owners on vacant ones; each
 * time a short-lived Home writes straight into the plot's record, and light_up and town.keep
 * follow. The choices of one layout come from a single stream of draws, so the order of the calls
 * in build matters: a draw added or moved changes all that comes after it. Cell coordinates go
 * through mirror once, while places read from a building already put down are mirrored already.
 */
#include "server/homes.h"

#include "rules/building_doors.h"
#include "rules/building_place.h"
#include "rules/crops.h"
#include "rules/plot_expansion.h"
#include "rules/plot_fences.h"
#include "rules/plot_grid.h"
#include "rules/plot_paints.h"
#include "rules/trees.h"
#include "server/people.h"
#include "server/power.h"
#include "server/settle.h"

#include <algorithm>

namespace {

// Draws one farm. Everything is laid out for a house at the end of a path from the gate, fields on the left and
// animals on the right; half of the farms are its mirror image.
class Home {
public:
    // The seed is made of the world and the slot, so a plot gets the same draws at each start.
    // _mirrored takes the first draw and must therefore stay declared after _draws, since members
    // are initialised in the order of their declaration.
    Home(Town& town, Property& plot)
        : _town(town),
          _plot(plot),
          _draws(static_cast<uint64_t>(town.record.world_seed) * 1000 + plot.slot_id),
          _now(town.now_s()),
          _mirrored(_draws.chance(0.5f)) {}

    void build() {
        // Only these five values survive; buildings, tiles, trees, animals and stores fall back to
        // their defaults, so building twice does not pile up two farms.
        _plot = {.slot_id = _plot.slot_id,
                 .state = _plot.state,
                 .owner_id = _plot.owner_id,
                 .display_name = _plot.display_name,
                 .revision = _plot.revision};
        for (const auto& pack : PlotExpansion::PACKS) _plot.expansion_packs.push_back(pack.id);
        const auto fences = PlotFenceCatalog::all_styles();
        _plot.fence_style = fences[_draws.between(0, static_cast<int32_t>(fences.size()) - 1)].id;
        house();
        fields();
        animals();
        stores();
        orchard();
        evening();
        _plot.barn_level = _draws.between(1, 3);
    }

private:
    // Mirrors a block by its left edge, which is why the width is needed: one of width 4 at x 2
    // goes to GRID_CELLS - 6 and again ends 2 cells from the border.
    int mirror(int x, int width) const { return _mirrored ? PBC::GRID_CELLS - x - width : x; }
    template <class List> auto pick(const List& list) { return list[_draws.between(0, static_cast<int32_t>(std::size(list)) - 1)]; }

    void put(Id building, int x, int y, int rotation = 0) {
        const Cell size = BuildingCatalog::footprint_wh(building, rotation);
        _plot.buildings.push_back({.building_id = building, .cell_x = mirror(x, size.cell_x), .cell_y = y, .rotation = rotation});
    }
    void paint(Id texture, int x, int y, int w, int h) { paint(texture, {mirror(x, w), y, w, h}); }
    // Takes cells as they lie on the plot and does not mirror them, which suits pen_cells of a
    // placed building. The texture must be one that the catalogue knows.
    void paint(Id texture, const CellRect& cells) {
        const PaintCatalog::Paint& paint = *PaintCatalog::def(texture);
        for (const Cell cell : cells) _plot.paints.push_back({cell.cell_x, cell.cell_y, paint.id});
    }
    void plant(Id kind, int x, int y) {
        const bool lumber = kind == TreeCatalog::KIND_LUMBER;
        // Stage and planting time both come from this one age, 1 to 20 hours, so that they agree.
        const int64_t age = _draws.between(1, 20) * 3600;
        _plot.trees.push_back({.cell_x = mirror(x, 1),
                               .cell_y = y,
                               .stage = TreeCatalog::stage_for_elapsed(static_cast<double>(age), kind),
                               .tree_kind = kind,
                               .planted_at = _now - age,
                               .wood_left = lumber ? TreeCatalog::WOOD : 0});
    }
    // One crop in all of it, sown on the same day.
    void bed(Id seed, int x, int y, int w, int h) {
        const int grow_s = CropCatalog::grow_sec_for_seed(seed);
        // The factor goes past 1 so that some beds are ripe at once: with 600 s to grow, a draw of
        // 0.5 means sown 300 s ago, and 1.05 means 630 s ago.
        const int64_t planted = _now - static_cast<int64_t>(_draws.range(0, 1.1f) * static_cast<float>(grow_s));
        for (const Cell cell : CellRect{mirror(x, w), y, w, h})
            _plot.tiles.push_back(
                {.cell_x = cell.cell_x, .cell_y = cell.cell_y, .tile_id = PBC::TILE_SOIL, .crop_type = seed, .planted_at = planted});
    }

    void house() {
        constexpr Id HOUSES[] = {id("building_house_01"), id("building_house_02"), id("building_house_03"), id("building_house_04"),
                                 id("building_house_05")};
        put(pick(HOUSES), 12, 8);
        // The sockets are asked for once, while the house is still the last building; hang_door
        // then appends behind it. They belong to the placed house, so the doors are not mirrored
        // again.
        for (const auto& socket : BuildingCatalog::house_door_sockets(_plot.buildings.back())) hang_door(socket);
        paint(PaintCatalog::TEX_PATH, 13, 14, 2, 15);  // through the gate
        paint(pick(std::array{PaintCatalog::TEX_STONES_FLAT, PaintCatalog::TEX_STONES, PaintCatalog::TEX_PEBBLES}), 11, 12, 6, 2);
        paint(PaintCatalog::TEX_GRASS_FLOWERS, 11, 8, 1, 4);
        paint(PaintCatalog::TEX_GRASS_FLOWERS, 16, 8, 1, 4);
        paint(PaintCatalog::TEX_GRASS_FLOWERS, 12, 7, 4, 1);
    }

    // The uid comes from a counter shared by the whole town, not by the plot, hence keep_town as
    // well. Laying a farm out anew uses up new uids.
    void hang_door(const BuildingCatalog::DoorSocket& socket) {
        const Cell cell = PBC::local_to_cell(socket.pos);
        _plot.buildings.push_back({.building_id = pick(std::array{id("building_door_01"), id("building_door_02")}),
                                   .cell_x = cell.cell_x,
                                   .cell_y = cell.cell_y,
                                   .place_uid = ++_town.record.last_place_uid,
                                   .pos_x = socket.pos.x,
                                   .pos_y = socket.pos.y,
                                   .pos_z = socket.pos.z,
                                   .rot_y = socket.yaw});
        _town.keep_town();
    }

    void fields() {
        std::vector<Id> seeds;
        for (const Id seed : CropCatalog::ground_crop_seed_ids())
            if (seed != id("seed_wheat")) seeds.push_back(seed);  // it would be ripe every other minute
        // Takes the seed out of the list, so no two beds of a farm share a crop. Up to five are
        // drawn, so the list must hold at least that many.
        const auto next_seed = [&] {
            const auto at = seeds.begin() + _draws.between(0, static_cast<int32_t>(seeds.size()) - 1);
            const Id seed = *at;
            seeds.erase(at);
            return seed;
        };
        // Both beds and the furrow always fill x 2 to 11, as wide as the beds above them. With a
        // split of 4 they take x 2 to 5 and 7 to 11, and 6 stays grass.
        const int near_split = _draws.between(3, 6);
        bed(next_seed(), 2, 21, near_split, 4);
        bed(next_seed(), 3 + near_split, 21, 9 - near_split, 4);  // a furrow of grass between the two
        bed(next_seed(), 2, 15, 10, 2);
        bed(next_seed(), 2, 17, 10, 2);
        if (_draws.chance(0.6f)) bed(next_seed(), 16, 22, 9, 3);
        else
            for (int x = 17; x < 26; x += 3) plant(id("fruit_apple"), x, 23);
    }

    void animals() {
        const bool big = _draws.chance(0.5f);
        const Building barn = pen(big ? id("building_barn_l2") : id("building_barn_l1"), 18, 15);
        const Id kind = pick(std::array{id("animal_cow"), id("animal_sheep"), id("animal_pig")});
        fill(barn, kind, _draws.between(3, 5));
        // pen makes no draw of its own, so it does not matter whether it or the count is evaluated
        // first.
        if (_draws.chance(0.7f)) fill(pen(id("building_coop_l1"), 23, 16), id("animal_hen"), _draws.between(3, 6));
        else plant(TreeCatalog::KIND_LUMBER, 24, 16);
    }
    // With its yard toward the gate.
    Building pen(Id building, int x, int y) {
        // The path runs toward higher y, so a checkpoint at positive z already faces the gate and
        // any other building gets rotation 2. Mirroring changes x alone and leaves this as it is.
        put(building, x, y, BuildingCatalog::checkpoint_local_offset(building).z > 0 ? 0 : 2);
        paint(PaintCatalog::TEX_DIRT, BuildingCatalog::pen_cells(_plot.buildings.back()));
        // A copy, since the next building appended may move the whole vector.
        return _plot.buildings.back();
    }
    // Most stand in the yard, where one sees them.
    void fill(const Building& pen, Id animal, int count) {
        const CellRect inside = BuildingCatalog::footprint_cells(pen);
        std::vector<Cell> cells, yard;
        // Splits the pen into roofed cells and open ones, then queues the roofed behind the open.
        // With 2 open cells and 5 animals, 2 stand outside and 3 inside; a pen with fewer cells
        // than animals gets one for each cell.
        for (const Cell cell : BuildingCatalog::pen_cells(pen)) (inside.has(cell.cell_x, cell.cell_y) ? cells : yard).push_back(cell);
        yard.insert(yard.end(), cells.begin(), cells.end());
        for (int i = 0; i < count && i < static_cast<int>(yard.size()); ++i)
            _plot.animals.push_back({.cell_x = yard[i].cell_x, .cell_y = yard[i].cell_y, .animal_id = animal});
    }

    void stores() {
        put(_draws.chance(0.5f) ? id("building_storage_l1") : id("building_storage_l2"), 19, 8);
        paint(PaintCatalog::TEX_DIRT, 19, 11, 3, 1);
        if (_draws.chance(0.8f)) put(id("building_silo_l1"), 23, 9);
        if (_draws.chance(0.5f)) put(id("building_windmill_l1"), 22, 3);
        if (_draws.chance(0.4f)) put(id("building_greenhouse_l1"), 5, 11);
        _plot.stored = {{id("crop_wheat"), _draws.between(20, 300)}, {id("item_wood"), _draws.between(10, 200)}};
        // Relies on the order of the rows above: the first is the wheat, counted for the silo, the
        // second the wood, counted for the storage.
        _plot.silo_used = static_cast<int32_t>(_plot.stored[0].qty);
        _plot.storage_used = static_cast<int32_t>(_plot.stored[1].qty);
    }

    void orchard() {
        const Id fruits[] = {pick(FRUITS), pick(FRUITS)};
        for (int row = 0; row < 2; ++row)
            for (int x = 2; x <= 10; x += 2) plant(fruits[row], x, 4 + row * 3);
        for (int x = 1; x < PBC::GRID_CELLS - 1; x += _draws.between(2, 4)) plant(TreeCatalog::KIND_LUMBER, x, 1);  // against the wind
    }
    // Lamps along the path to the house, and something on the fire beside it.
    void evening() {
        put(id("building_generator"), 9, 11);
        _plot.station_level = 2;
        const Id lamp = pick(std::array{id("building_light_path"), id("building_light_street"), id("building_light_small")});
        // The lamps alternate between the sides, at z 4, 9, 14 and so on up to 29. As x is
        // measured from the middle, the row needs no mirroring, whereas the pot below has to flip
        // its sign itself.
        for (int i = 0; i < 6; ++i) stand(lamp, i % 2 ? 3.4f : -3.4f, 4 + 5 * static_cast<float>(i)).auto_night = true;
        if (!_draws.chance(0.6f)) return;
        Building& pot = stand(id("building_decor_craft_pot"), _mirrored ? -8.5f : 8.5f, -2);
        pot.fuel_state = id("charcoal");
        pot.craft_out_id = pick(std::array{id("product_cheese_yellow"), id("product_cheese_herb"), id("product_yogurt_strawberry")});
    }
    // The reference points into _plot.buildings and holds only until the next building is
    // appended, so callers finish their changes before that.
    Building& stand(Id building, float x, float z) {
        const Cell cell = PBC::local_to_cell({x, 0, z});
        _town.keep_town();
        return _plot.buildings.emplace_back(Building{.building_id = building,
                                                     .cell_x = cell.cell_x,
                                                     .cell_y = cell.cell_y,
                                                     .place_uid = ++_town.record.last_place_uid,
                                                     .pos_x = x,
                                                     .pos_y = PBC::PLOT_SURFACE_Y,
                                                     .pos_z = z});
    }
    static constexpr Id FRUITS[] = {id("fruit_apple"), id("fruit_banana"), id("fruit_coconut"), id("fruit_achiote")};

    Town& _town;
    Property& _plot;
    Random _draws;
    int64_t _now;
    bool _mirrored;
};

// clang-format off
constexpr const char* FARM_NAMES[] = {
    "La Esperanza", "El Molino Viejo", "Los Naranjos", "La Querencia", "Finca Aurora", "El Roble", "Sunny Side", "La Golondrina",
    "Campo Alegre", "Dos Hermanas", "Willow End", "El Mirador", "Sítio Boa Vista", "La Candelaria", "Piedra Blanca", "El Descanso",
    "Green Gate", "Monte Claro", "La Abuela", "Rincón del Sol", "Old Barn", "Las Margaritas", "El Ceibo", "Recanto Feliz",
};
// clang-format on

}  // namespace

void build_homes(Town& town, int count) {
    // Those that stand are laid out anew, since houses and crops of the game change between two starts.
    int built = 0;
    for (Plot& plot : town.plots) {
        const Account* owner = town.account(plot.record.owner_id);
        // Vacant plots have no account, and farms of real players must not be touched, because
        // build wipes the plot.
        if (!owner || !owner->simulated) continue;
        Home(town, plot.record).build();
        light_up(town, plot);
        town.keep(plot);
        ++built;
    }
    // Every third plot stays free, so that newcomers settle between neighbours while there is room.
    for (const bool crowded : {false, true}) {
        int rank = 0;
        for (const int slot : slots_by_distance()) {
            Plot& plot = town.plots[slot];
            if (built >= count) return;
            // The rank counts every slot, taken or not, so the same ones stay free at each start:
            // ranks 1, 4, 7 and so on. A count of 4 in an empty town fills ranks 2, 3, 5 and 6.
            // The second round takes the spared ones too, and if even that is not enough, the town
            // ends up with fewer farms.
            if ((++rank % 3 == 1 && !crowded) || plot.record.state != SlotState::vacant) continue;
            const Account& owner = add_person(town, built);
            // State, owner and name have to be set before build, which carries them over from the
            // record.
            plot.record.state = SlotState::owned_active;
            plot.record.owner_id = owner.user_id;
            plot.record.display_name = built < static_cast<int>(std::size(FARM_NAMES)) ? FARM_NAMES[built] : "Finca de " + owner.username;
            Home(town, plot.record).build();
            light_up(town, plot);
            town.keep(plot);
            ++built;
        }
    }
}
