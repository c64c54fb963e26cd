/*
 * Works out where a stored building is drawn: position, yaw, story and the stretch of a ladder.
 * where_it_stands() splits the records into those with a free position and those on cells, and
 * finds the height of each through the supports around it. Heights in newer records are mostly
 * kept, and missing ones are filled in from what lies below. can_stand() comes first, as the rest
 * relies on known ids and finite numbers.
 */
#include "game/buildings/standing.h"

#include "engine/resources/load.h"

#include <functional>

using namespace BuildingCatalog;

namespace {

// Things drawn for everybody stay on their plot, with a little room for arches at the gate.
constexpr float REACH = PBC::plot_half() + 1.5f;
// Up to ON_GROUND a height counts as missing. Walls and floors of the kit get the wider ON_FOOT.
constexpr float ON_GROUND = 0.001f, ON_FOOT = 0.2f;

// What a free thing is lifted onto first, while it lies lower.
float floor_under(const BuildingDef& def, const Vec3& at, Buildings all, Tiles tiles) {
    const Vec2 xz(at.x, at.z);
    if (def.kit_piece == KitPiece::door_frame || def.kit_piece == KitPiece::door) return at.y;
    if (def.ground_foot) return support_ground_y_at(tiles, xz);
    // A negative height means that there is no foundation here; the ground at 0 takes its place.
    if (def.requires_diy_support) return std::max(diy_foundation_y_at(all, xz), 0.0f);
    return at.y > ON_GROUND ? at.y : support_floor_y_at(all, tiles, xz);
}

// Furniture of older records may reach through the wall of its ready-made room.
Vec3 clear_of_walls(const Building& b, const Vec3& at, Buildings all) {
    const auto room = room_for(all, at, b.building_id);
    if (!room) return at;
    const Vec2 clear = kept_off_walls(*room, {at.x, at.z}, b.building_id, building_yaw_deg(b));
    return {clear.x, at.y, clear.y};
}

// Heights that older records lack.
float free_height(const Building& b, const BuildingDef& def, const Vec3& at, Buildings all, Tiles tiles) {
    const Vec2 xz(at.x, at.z);
    const bool low = at.y <= ON_GROUND;
    // A support below zero means none. Gaps up to 0.01 are left alone: 0 is lifted to a support at
    // 0.3, but not to one at 0.005.
    const auto raised = [&](float support) { return support >= 0 && at.y < support - 0.01f ? support : at.y; };
    if (is_diy_wall(b.building_id)) return at.y < ON_FOOT ? diy_wall_stack_foot_y(all, b.cell_x, b.cell_y, b.rotation, tiles) : at.y;
    if (def.requires_diy_support) return low ? raised(diy_foundation_y_at(all, xz)) : at.y;
    if (is_diy_floor(b.building_id)) {
        // Unlike raised(), this can also lower: a floor stored at 0.15 goes to 0.1 if that is its
        // place.
        const float floor = at.y < ON_FOOT ? diy_floor_place_y_at(all, xz) : -1;
        return floor >= 0 ? floor : at.y;
    }
    if (def.grid_edge) return low ? raised(support_floor_y_at(all, tiles, xz)) : at.y;
    if (def.role == BuildingRole::roof) return low ? raised(support_roof_y_at(all, xz)) : at.y;
    if (!def.requires_floor) return at.y;
    // Stairs start from the ground, even if a floor lies there.
    return def.role == BuildingRole::stairs ? 0 : low ? raised(interior_floor_y_at(all, xz)) : at.y;
}

// Pieces of the cozy kit remember their height; older records lack it.
float cell_height(const Building& b, const BuildingDef& def, Vec2 xz, Buildings all, Tiles tiles) {
    const bool kit = def.kit_piece == KitPiece::wall || def.kit_piece == KitPiece::floor || def.requires_diy_support ||
        def.requires_diy_walls;
    if (kit && b.pos_y > ON_GROUND) return b.pos_y;
    if (is_diy_wall(b.building_id)) return diy_wall_stack_foot_y(all, b.cell_x, b.cell_y, b.rotation, tiles);
    // Story 0, since a record without a height can't tell which story it was meant for.
    if (def.requires_diy_support) return diy_support_y_at_story(all, xz, 0);
    if (is_diy_floor(b.building_id)) return std::max(diy_floor_place_y_at(all, xz, 0), LAWN_FLOOR_Y);
    if (def.grid_edge) return support_floor_y_at(all, tiles, xz);
    if (def.role == BuildingRole::roof) return support_roof_y_at(all, xz);
    return def.requires_floor && def.role != BuildingRole::stairs ? interior_floor_y_at(all, xz) : 0;
}

// From the ground beside a foundation the floor lies higher than from the foundation: a ladder made for a story grows.
float taller_ladder(const BuildingDef& def, const Standing& stands, Buildings all) {
    constexpr float BEHIND = 1, ABOVE_FLOOR = 0.2f;
    const float height = drawn_size(def).y, top = stands.position.y + height;
    // Without a model there is no height to divide by.
    if (height <= 0) return 1;
    const Cell leans_at = PBC::local_to_cell(stands.position + from_yaw(stands.yaw) * Vec3(0, 0, -BEHIND));
    for (const Building& floor : all) {
        if (!is_diy_floor(floor.building_id) || !cell_in_building(floor, leans_at.cell_x, leans_at.cell_y)) continue;
        const float missing = floor.pos_y + DIY_FLOOR_THICKNESS - top;
        // A larger gap belongs to a higher story, so the search goes on to the other floors over
        // this cell.
        if (missing > 0 && missing < DIY_FOUNDATION_HEIGHT) return 1 + (missing + ABOVE_FLOOR) / height;
    }
    return 1;
}

}  // namespace

Vec3 drawn_size(const BuildingDef& def) {
    const ModelPtr model = load<Model>(std::string(def.model));
    const Box3 bounds = model->bounds();
    // A model's scale may be negative to mirror it; a size may not.
    return model->stand_in || bounds.empty() ? Vec3(0) : bounds.size() * glm::abs(model_scale_for_aabb(def, bounds.size()));
}

// To be asked before where_it_stands(): an infinite `rot_y`, for one, would come out of its fmod
// as NaN.
bool can_stand(const Building& b) {
    return is_known(b.building_id) && PBC::is_valid_cell(b.cell_x, b.cell_y) && finite(Vec3(b.pos_x, b.pos_y, b.pos_z)) && finite(b.rot_y);
}

// Of the doorways that fit, the one least to the side wins. Steps at (0.3, 1) that lead towards
// -z, with a door at (0, 0), have 1 m to go and are 0.3 off; with a gap of 0.5 they move to (0,
// 0.67), half their depth before the door.
Vec2 led_to_doorway(Id building_id, const Vec3& at, float yaw_deg, Buildings all, float gap) {
    constexpr float HALF_DEPTH = 0.67f, ASIDE = 0.5f, STRAIGHT = 0.99f, LOWEST_DOOR = 0.5f, HIGHEST_DOOR = 1.3f;
    const Vec2 middle(at.x, at.z);
    if (building_id != id("building_decor_stairs_prop_01")) return middle;
    const Vec2 up = rotate_offset_xz_deg({0, -1}, yaw_deg);
    Vec2 best = middle;
    float least = ASIDE;
    for (const Building& wall : all) {
        // The steps reach a door sill that lies 0.5 to 1.3 above them, not one at their foot or a
        // story up.
        const float rise = wall.pos_y - at.y;
        if (!def(wall.building_id).door_wall || rise < LOWEST_DOOR || rise > HIGHEST_DOOR) continue;
        const Vec2 door = diy_wall_anchor_xz(wall), way = door - middle;
        const float along = glm::dot(way, up), aside = glm::length(way - up * along);
        // Within about 8 degrees; the sign is dropped because a wall can be entered from both
        // sides.
        const bool straight = std::fabs(glm::dot(rotate_offset_xz_deg({0, -1}, building_yaw_deg(wall)), up)) > STRAIGHT;
        if (!straight || aside > least || along < HALF_DEPTH / 2 || along > HALF_DEPTH + gap) continue;
        // Narrows the limit for the walls that follow.
        least = aside;
        best = door - up * HALF_DEPTH;
    }
    return best;
}

// `all` may or may not hold the building itself. That is why std::less compares the addresses: a
// plain < between unrelated objects has no defined order.
Standing where_it_stands(const Building& building, Buildings all, Tiles tiles) {
    // A wall without a height stands on those that were there before it, never on itself.
    if (const std::less<const Building*> before;
        is_diy_wall(building.building_id) && !before(&building, all.data()) && before(&building, all.data() + all.size()))
        all = all.first(static_cast<size_t>(&building - all.data()));
    // Copied after the test above, which needs the address of the original.
    Building b = building;
    // Brings the quarter turns into 0 to 3, negative ones too: -1 becomes 3, or 270 degrees.
    b.rotation = static_cast<int32_t>(positive_mod(static_cast<int64_t>(building.rotation), 4));
    const BuildingDef& def = BuildingCatalog::def(b.building_id);
    Standing stands{.yaw = radians(static_cast<float>(b.rotation) * 90)};
    if (has_free_position(b)) {
        // A stored place far off is pulled back to the edge, not refused.
        Vec3 at{clamp(b.pos_x, -REACH, REACH), clamp(b.pos_y, 0.0f, 60.0f), clamp(b.pos_z, -REACH, REACH)};
        if (def.body_half != Vec2(0)) at = clear_of_walls(b, at, all);
        constexpr float STORED_GAP = 0.5f;  // farther off they may be meant to stand alone
        const Vec2 led = led_to_doorway(b.building_id, at, building_yaw_deg(b), all, STORED_GAP);
        at = {led.x, at.y, led.y};
        // Comes after the moves to the side, as the support must be looked up where the thing ends
        // up.
        if (def.placement_mode == PlaceMode::free) at.y = std::max(at.y, floor_under(def, at, all, tiles));
        at.y = free_height(b, def, at, all, tiles);
        stands.position = at;
        // A free turn replaces the quarter turns; 450 degrees become 90.
        if (std::fabs(b.rot_y) > 0.001f) stands.yaw = radians(std::fmod(b.rot_y, 360.0f));
    } else {
        Vec3 at = PBC::cell_to_local(b.cell_x, b.cell_y) + footprint_center_offset(b.building_id, b.rotation) +
            grid_edge_offset(b.building_id, b.rotation);
        at.y = std::max(cell_height(b, def, {at.x, at.z}, all, tiles), 0.0f);
        stands.position = at;
    }
    if (is_diy_floor(b.building_id)) {
        // Without a foundation the story stays 0. Otherwise it is the number of wall heights above
        // the lowest floor, rounded, so small errors in a stored height don't matter.
        const float base = diy_foundation_y_at(all, {stands.position.x, stands.position.z});
        if (base >= 0)
            stands.story = std::max(0, static_cast<int>(round_half_away((stands.position.y - base - DIY_FLOOR_LIFT) / DIY_WALL_HEIGHT)));
    }
    // Last, since it needs the final position and yaw.
    if (def.ladder) stands.taller = taller_ladder(def, stands, all);
    return stands;
}
