// Whether something may be placed on a plot, and why not: asked by the client before it sends anything, and by the
// server when it answers, so that both say the same. Also finds the building at whose checkpoint a player stands.
#pragma once

#include "records/plot.h"
#include "rules/building_def.h"
#include "rules/player_view.h"

namespace Placement {

// True when it fits. Else one of the sentences that ErrorI18n translates.
struct Verdict {
    constexpr Verdict() = default;
    constexpr Verdict(const char* reason) : why_not(reason) {}
    constexpr operator bool() const { return why_not.empty(); }
    std::string_view why_not;
};

// Administrators may place what they don't have.
bool has_place_stock(const PlayerView& player, Id item_id);

// On cells. Whose plot it is does not matter here: callers see to that.
Verdict can_place_building_at(const Property& plot, const PlayerView& player, int cell_x, int cell_y, Id building_id, int rotation = 0,
                              int story = 0);
// At any plot-local position, turned by `rot_y` degrees.
Verdict can_place_building_free(const Property& plot, const PlayerView& player, const Vec3& local_pos, Id building_id, float rot_y = 0.0f,
                                int story = 0);
// Of some buildings a plot takes only so many, whatever their size.
Verdict only_one(const Property& plot, Id building_id);
// How many more of one he can use, with what stands there and what he carries, and whether so many: the shops ask before
// they take his money. Another size may be meant to replace the one that stands.
int64_t useful_more(const Property& plot, std::span<const ItemLine> bag, Id building_id);
Verdict has_use_for(const Property& plot, std::span<const ItemLine> bag, Id building_id, int64_t more);
Verdict can_place_tile_at(const Property& plot, const PlayerView& player, int cell_x, int cell_y, Id tile_id);
// Whether one more of that animal finds room in what stands there and what he carries.
bool has_home_for(const Property& plot, std::span<const ItemLine> bag, Id animal_id);
Verdict can_place_animal_at(const Property& plot, const PlayerView& player, int cell_x, int cell_y, Id animal_id);

// None stands within another. By the point that it hangs by, turned by `rot_y` radians.
Verdict can_place_implement(const Property& plot, Vec2 local, Id implement, float rot_y);

// The record that a building gets when it is placed so: what the server keeps, and what a preview stands by.
Building placed_at(const Property& plot, int cell_x, int cell_y, Id building_id, int rotation = 0, int story = 0);
Building placed_free(const Vec3& local_pos, Id building_id, float rot_y = 0.0f);

// What a player can do at the checkpoint where he stands.
enum class Checkpoint : uint8_t { none, storage, silo, mill, power, parking, craft_pot, craft_sewing, repair };

inline constexpr float CHECKPOINT_REACH = 1.45f;  // parking and craft stations reach further
Vec3 building_interact_world_pos(const Vec3& plot_origin, const Building& building);
// Those in reach, the nearest first.
std::vector<const Building*> checkpoint_buildings(const Property& plot, const Vec3& plot_origin, const Vec3& world_pos,
                                                  float reach = CHECKPOINT_REACH);
const Building* nearest_checkpoint_building(const Property& plot, const Vec3& plot_origin, const Vec3& world_pos,
                                            float reach = CHECKPOINT_REACH);
Checkpoint storage_checkpoint_near(const Property& plot, const Vec3& plot_origin, const Vec3& world_pos, float reach = CHECKPOINT_REACH);

}  // namespace Placement
