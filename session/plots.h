// The plots of the town: what stands on them, whose they are, and everything one can ask the server to do there.
// Requests check nothing themselves and answer nothing: the plot changes when the server says so, and then
// `property_changed` tells it, once for each plot and frame.
#pragma once

#include "base/signal.h"
#include "base/text.h"
#include "records/messages/news.h"
#include "records/messages/requests.h"
#include "rules/map.h"
#include "rules/newspaper.h"
#include "rules/placement.h"

#include <array>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

class GameNet;
class PlotCache;
class PlotMirror;
struct HeldPlot;
using PlotPtr = std::shared_ptr<const HeldPlot>;  // session/held_plot.h

struct PlotFacility {
    int barn_level = 1, storage_level = 1, silo_level = 1;
    int64_t silo_capacity = 0, silo_used = 0, storage_capacity = 0, storage_used = 0;
    std::string cold_tier;  // "", "hours" or "days"
};
struct PenStats {
    int used = 0, cap = 0;            // of all
    int coop_used = 0, coop_cap = 0;  // of these, the henhouses'
    bool has_barn = false, has_coop = false;
};
enum class Facility : uint8_t { none, storage, silo, barn };

class Plots {
public:
    explicit Plots(GameNet& net);
    ~Plots();

    // --- What stands there ---
    bool holds(int slot_id) const;
    const std::vector<int>& slots() const;   // those held, in the server's order
    const PlotPtr& plot(int slot_id) const;  // to hold, and for revisions
    const Property& get_slot_property(int slot_id) const;
    SlotState get_slot_state(int slot_id) const { return get_slot_property(slot_id).state; }
    CropStage get_crop_stage(int slot_id) const { return get_slot_property(slot_id).crop_stage; }
    const std::vector<Tile>& get_tiles(int slot_id) const { return get_slot_property(slot_id).tiles; }
    const std::vector<Building>& get_buildings(int slot_id) const { return get_slot_property(slot_id).buildings; }
    const std::vector<Tree>& get_trees(int slot_id) const { return get_slot_property(slot_id).trees; }
    const std::vector<Animal>& get_animals(int slot_id) const { return get_slot_property(slot_id).animals; }
    const std::vector<Paint>& get_paints(int slot_id) const { return get_slot_property(slot_id).paints; }
    const std::vector<PaintStamp>& get_paint_stamps(int slot_id) const { return get_slot_property(slot_id).paint_stamps; }
    // nullptr: nothing there. What is answered lies in the mirror and lasts until the plot changes.
    const Tile* get_tile(int slot_id, int cell_x, int cell_y) const { return get_tile_layer(slot_id, cell_x, cell_y, TileLayer::ground); }
    const Tile* get_tile_layer(int slot_id, int cell_x, int cell_y, TileLayer layer) const;
    CropStage get_cell_crop_stage(int slot_id, int cell_x, int cell_y) const;
    const Tree* get_tree_at(int slot_id, int cell_x, int cell_y) const;
    const Animal* get_animal_at(int slot_id, int cell_x, int cell_y) const;
    const Animal* animal_for_collect_at(int slot_id, int cell_x, int cell_y) const;
    int count_animals_at_cell(int slot_id, int cell_x, int cell_y) const;
    int count_animals_in_pen_building(int slot_id, const Building& pen) const;
    const Building* pen_at_cell(int slot_id, int cell_x, int cell_y) const;
    const Building* building_at_cell(int slot_id, int cell_x, int cell_y) const;
    bool has_warehouse(int slot_id) const { return has_role(slot_id, BuildingRole::warehouse); }
    bool has_silo(int slot_id) const { return has_role(slot_id, BuildingRole::silo); }
    bool has_generator(int slot_id) const { return has_role(slot_id, BuildingRole::generator); }
    bool has_working_greenhouse(int slot_id) const;
    Facility facility_at_cell(int slot_id, int cell_x, int cell_y) const;
    PenStats plot_animal_pen_stats(int slot_id) const;
    PlotFacility get_plot_facility(int slot_id) const;
    const Building* get_repairable_building_at_cell(int slot_id, int cell_x, int cell_y) const;
    const Tile* get_repairable_house_tile(int slot_id, int cell_x, int cell_y) const;

    // --- Where one stands and what fits; see rules/placement.h ---
    Vec3 plot_origin(int slot_id) const;
    static constexpr float REACH = Placement::CHECKPOINT_REACH;
    Placement::Checkpoint storage_checkpoint_near(int slot_id, const Vec3& plot_origin, const Vec3& world_pos,
                                                  float max_dist = REACH) const;
    const Building* get_building_at_checkpoint(int slot_id, const Vec3& plot_origin, const Vec3& world_pos, float max_dist = REACH) const;
    Facility storage_truck_load_near(int slot_id, const Vec3& plot_origin, const Vec3& world_pos, float max_dist = 7) const;
    bool storage_truck_checkpoint_near(int slot_id, const Vec3& plot_origin, const Vec3& world_pos, float max_dist = 7) const {
        return storage_truck_load_near(slot_id, plot_origin, world_pos, max_dist) != Facility::none;
    }
    Facility storage_browse_near(int slot_id, const Vec3& plot_origin, const Vec3& world_pos, float max_dist = REACH) const;
    bool is_cell_unlocked(int slot_id, int cell_x, int cell_y) const;
    bool has_place_stock(Id item_id) const;
    Placement::Verdict can_place_building_at(int slot_id, int cell_x, int cell_y, Id building_id, int rotation = 0, int story = 0) const;
    Placement::Verdict can_place_building_free(int slot_id, const Vec3& local_pos, Id building_id, float rot_y = 0, int story = 0) const;
    Placement::Verdict can_place_tile_at(int slot_id, int cell_x, int cell_y, Id tile_id) const;
    Placement::Verdict can_place_animal_at(int slot_id, int cell_x, int cell_y, Id animal_id) const;

    // --- Whose it is ---
    bool is_my_slot(int slot_id) const;
    int my_plot_slot_id() const;  // -1: the player has no plot
    bool owns_any_plot() const { return my_plot_slot_id() >= 0; }
    int64_t plot_name_cooldown_left(int slot_id) const;  // seconds until it may be renamed
    bool plot_has_mail(int slot_id) const { return _plot_mail.count(slot_id) > 0; }

    // --- What the latest announced change of a plot touched ---
    bool is_paint_only_delta(int slot_id) const;
    bool is_trees_only_delta(int slot_id) const;
    bool is_tiles_only_delta(int slot_id) const;

    // --- Requests ---
    // The whole record, unless the one held or cached is current and that is good enough.
    void fetch_plot(int slot_id, bool unless_current = true);
    void show_cached(int slot_id);  // puts the cached record into the mirror, if there is one
    void request_land(int slot_id, const std::string& plot_name = "");
    void rename_plot(int slot_id, const std::string& plot_name);
    static constexpr Id USUAL_SEED = id("seed_wheat");
    void action_sow(int slot_id, Id seed_type = USUAL_SEED, int cell_x = -1, int cell_y = -1);
    void action_harvest(int slot_id, int cell_x = -1, int cell_y = -1);
    void place_tile(int slot_id, int cell_x, int cell_y, Id tile_id, int rotation = 0);
    void remove_tile(int slot_id, int cell_x, int cell_y, TileLayer layer);
    void place_animal(int slot_id, int cell_x, int cell_y, Id animal_id);
    void collect_animal(int slot_id, const Animal& animal);
    void remove_animal(int slot_id, const Animal& animal);
    void place_building(int slot_id, int cell_x, int cell_y, Id building_id, int rotation = 0, const Vec3& pos = Vec3(0), float rot_y = 0,
                        bool free = false, int story = 0);
    // The rotation tells equal walls around one cell apart, the height those on each other; -1 and none: whichever.
    void remove_building(int slot_id, int cell_x, int cell_y, Id building_id = {}, int64_t place_uid = 0, int rotation = -1,
                         std::optional<float> y = {});
    void upgrade_facility(int slot_id, Id facility);  // "barn", "storage" or "silo"
    void toggle_door(int slot_id, int cell_x, int cell_y, int64_t place_uid = 0, Id building_id = {});
    void power_toggle(int slot_id, int cell_x, int cell_y, bool on, int64_t place_uid = 0, Id building_id = {});
    void power_auto_night(int slot_id, int cell_x, int cell_y, bool automatic, int64_t place_uid = 0, Id building_id = {});
    void generator_upgrade(int slot_id);
    void power_pay_bill(int slot_id);
    void buy_plot_expansion(int slot_id, Id pack_id);
    void buy_plot_fence_style(int slot_id, Id style_id);
    void plant_tree(int slot_id, int cell_x, int cell_y, Id seed_id = id("seed_tree"));
    void collect_fruit(int slot_id, int cell_x, int cell_y);
    void collect_mill(int slot_id, int cell_x, int cell_y);
    void chop_tree(int slot_id, int cell_x, int cell_y);
    void craft_pot_fuel(int slot_id, int64_t place_uid, int cell_x = 0, int cell_y = 0);
    void craft_pot_cook(int slot_id, int64_t place_uid, Id recipe_id, int cell_x = 0, int cell_y = 0);
    void craft_sewing(int slot_id, int64_t place_uid, Id recipe_id, int cell_x = 0, int cell_y = 0);
    void collect_craft(int slot_id, int64_t place_uid, int cell_x = 0, int cell_y = 0);
    void repair_building(int slot_id, int cell_x, int cell_y);
    void repair_tile(int slot_id, int cell_x, int cell_y, const std::string& layer = "");
    void deposit_storage(int slot_id, Id item_id = id("item_wood"), int64_t qty = 0);  // 0: as much as fits
    void withdraw_storage(int slot_id, Id item_id, int64_t qty = 0);                   // 0: the server decides how much
    void withdraw_warehouse(int slot_id);  // whatever lies there first, while the player can carry more
    void paint_ground(int slot_id, Id texture_id, const std::vector<Cell>& cells);
    void erase_paint(int slot_id, const std::vector<Cell>& cells);
    void paint_building(int slot_id, int cell_x, int cell_y, int64_t place_uid, Id texture_id);
    void paint_spray(int slot_id, Id texture_id, const std::vector<PaintPoint>& points, float radius = 1.1f,
                     StampShape shape = StampShape::circle, float strength = 1);
    void erase_paint_spray(int slot_id, const std::vector<PaintPoint>& points, float radius = 1.1f);
    // Shows sprayed paint before the server has answered; call it just before paint_spray.
    void apply_paint_stamps_local(int slot_id, const std::vector<PaintStamp>& stamps);
    NewspaperCatalog::World newspaper_world() const;  // of which the paper tells now
    void mark_newspaper_read(const std::string& edition_id);

    Signal<const Property&> property_changed;  // the merged record
    Signal<int> property_not_modified;         // what fetch_plot asked for is what we have
    Signal<int, bool> plot_mail_changed;

    // --- For the session itself ---
    std::string newspaper_last_read;
    void start();
    void apply_all(AnswerPatch& news);
    void apply_changes(AnswerPatch& news);
    void forget_sprays();  // refused, or never sent
    void sprays_confirmed() { _sprayed.clear(); }
    void refresh_newspaper_mail();
    void mail_may_have_changed() { _refresh_mail = true; }
    void grow_trees(double now_s);                  // the server tells crops, and leaves the stages of trees to everybody's clock
    void flush_changes();                           // once a frame, after all messages
    void save_due(double now_s, bool all = false);  // to the cache: the own plot, at most every 2 s
    void reset();
    PlotCache& cache() { return *_cache; }

private:
    bool has_role(int slot_id, BuildingRole role) const;
    void apply_tiles(const std::vector<TileChange>& changes);
    void merge(Patch<Property>& record);
    bool is_dirty(int slot_id) const;
    void mark_dirty(int slot_id);
    void note_delta(int slot_id, FieldSet fields);
    void set_plot_mail(int slot_id, bool has_mail);
    bool only_delta(int slot_id, std::initializer_list<size_t> fields) const;

    GameNet& _net;
    std::unique_ptr<PlotMirror> _mirror;
    std::unique_ptr<PlotCache> _cache;
    std::vector<int> _dirty;  // in the order of their first change
    std::array<FieldSet, MC::SLOT_COUNT> _delta{};
    std::set<int> _plot_mail;
    std::map<int, double> _save_due, _saved_at;
    std::vector<int> _sprayed;  // slots with paint that the server has not confirmed
    double _trees_due_s = 0;
    bool _refresh_mail = false;
};
