// Every building there is, found by id, with the lists that shops and the build panel show. Records are
// constant and shared; plain properties are read off them: `BuildingCatalog::def(id).ladder`.
// Where things may stand and what they cover: building_place.h; the cozy house kit: building_diy.h;
// doors: building_doors.h.
#pragma once

#include <span>
#include <string_view>

#include "base/text.h"
#include "rules/building_def.h"

namespace BuildingCatalog {

// The record of the id. An unknown id answers a record with no role, no name and every field at its default.
const BuildingDef& def(Id building_id);
bool is_known(Id building_id);

// The name to show: translated, else the record's own, else the id's text.
Text label(Id building_id);

// Lists in the order in which they are offered.
using Ids = std::span<const Id>;
Ids facility_ids();
Ids admin_ids();
Ids light_ids();
Ids house_prefab_ids();
Ids house_door_ids();
Ids house_kit_ids();
Ids cozy_wall_ids();  // each wall is followed by its freely placed twin
Ids cozy_ceiling_ids();
Ids cozy_floor_ids();
Ids foundation_ids();
Ids stone_stairs_ids();
Ids cozy_stairs_ids();
Ids cozy_door_frame_ids();
Ids cozy_door_ids();
Ids house_part_ids();
Ids house_ids();
Ids stairs_ids();
Ids decor_ids();
Ids all_ids();  // stone and cozy stairs stand in it twice: as parts of houses and as stairs

struct Subcat {
    std::string_view id;
    std::string_view key;                 // of its translated label
    DecorCat decor_cat = DecorCat::none;  // what its things are filed under, if it is one of those

    Text text() const { return key; }
};
std::span<const Subcat> house_subcats();
std::span<const Subcat> decor_subcats();
// The ids of one subcategory; "" and "all" answer every one, an unknown one none.
Ids house_ids_for_subcat(std::string_view subcat);
Ids decor_ids_for_subcat(std::string_view subcat);
bool is_fantasy_decor(Id building_id);  // these are filed under their category and under "fantasy"

// Buildings of these roles wear and are repaired.
bool role_needs_upkeep(BuildingRole role);

// How a model is scaled to fill its cells, and where it then sits in its building: on the ground and centred,
// but a gate on its hinge and a cozy wall with its +z face on the cell's edge. Both take the bounds of the
// model's meshes as they are in its file.
Vec3 model_scale_for_aabb(const BuildingDef& def, const Vec3& aabb_size);
Vec3 visual_model_offset(const BuildingDef& def, const Box3& bounds, const Vec3& scale);

}  // namespace BuildingCatalog
