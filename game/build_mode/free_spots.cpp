/*
 * Turns the view's ray into the spot of a piece that is not bound to the grid. The ray is walked
 * cell by cell down to the floor, then walls, fences and doorways may draw the point to
 * themselves. A doorway the ray passes through goes before all of that, and any socket sets both
 * position and yaw. Only the final position and yaw go into the record and to the placement rules,
 * so what is shown and what is checked start from the same values.
 */
#include "game/build_mode/spots_inside.h"

#include "base/flat.h"
#include "game/build_mode/before_walls.h"
#include "game/build_mode/fence_ends.h"
#include "game/buildings/standing.h"
#include "rules/building_doors.h"

using namespace BuildingCatalog;

namespace {

// The ground foot is asked first and so outranks support by the kit. A support height below 0
// counts as 0.
float free_floor(const BuildingDef& def, Vec2 at, const BuildPlace& place) {
    const Buildings buildings = place.plot.buildings;
    if (def.ground_foot) return support_ground_y_at(place.plot.tiles, at);
    if (def.requires_diy_support) return std::max(diy_support_y_at_story(buildings, at, place.story), 0.0f);
    return free_floor_y_at(buildings, place.plot.tiles, at, place.story);
}

// The kit piece decides before the flags do, so a kit door that is also a house door looks for a
// kit socket. Without a match there is none, and the piece stands where it is put.
std::optional<DoorSocket> socket_near(const BuildingDef& def, Buildings buildings, const Vec3& at, bool flipped) {
    if (def.kit_piece == KitPiece::door_frame) return nearest_cozy_frame_wall_socket(buildings, at);
    if (def.kit_piece == KitPiece::door) return nearest_cozy_door_socket(buildings, at, def.id);
    if (def.requires_door_frame) return nearest_arch_socket(buildings, at, def.id, flipped);
    return def.house_door ? nearest_house_door_socket(buildings, at) : std::nullopt;
}

struct Doorway {
    DoorSocket socket;
    bool takes_it = true;  // not a doorway that wants a frame first, or another kind of door
};

// Whoever looks into a doorway means that, not what he sees through it: the nearest one that is free, if any is.
std::optional<Doorway> doorway_ahead(const BuildChoice& choice, const BuildRay& ray, const BuildPlace& place) {
    constexpr float HALF_WIDTH = 0.7f, HEIGHT = 2.4f;
    const BuildingDef& door = def(choice.item);
    if (door.kit_piece != KitPiece::door_frame && !door.house_door) return {};
    const Buildings buildings = place.plot.buildings;
    std::optional<Doorway> best;
    float best_m = INFINITY;
    const auto consider = [&](const DoorSocket& socket, bool takes_it) {
        const Vec2 way = xz(ray.way), there = xz(socket.pos) - xz(ray.from);
        // Reckoned in plan: with a way of (0, 2) and a doorway at (1, 4) from the eye it is 8 / 4
        // = 2. The lower bound keeps a ray straight down from dividing by zero.
        float along = glm::dot(there, way) / std::max(glm::dot(way, way), 1e-6f);  // where the ray passes it
        const Vec3 at = ray.at(along);
        const bool through = glm::distance(xz(at), xz(socket.pos)) < HALF_WIDTH && at.y > socket.pos.y && at.y < socket.pos.y + HEIGHT;
        // The view may come through a doorway at the player's back.
        if (along <= 0 || along > FARTHEST_M || !through || glm::dot(xz(socket.pos) - xz(place.feet), way) <= 0) return;
        // Not dropped, only ranked behind: a free doorway counts at most FARTHEST_M, one that is
        // taken or unfit more than that. If no other is there, the nearest of these still wins.
        if (!takes_it || opening_taken(buildings, Placement::placed_free(socket.pos, door.id, socket.yaw))) along += FARTHEST_M;
        if (along >= best_m) return;
        best_m = along;
        best = {socket, takes_it};
    };
    // Wooden doors go into the house's own sockets; for kit pieces the same sockets are weighed
    // too, but as ones that do not take them.
    const bool wooden = door.house_door && door.kit_piece != KitPiece::door;
    const auto framed = [&](const DoorSocket& doorway) {
        return opening_taken(buildings, Placement::placed_free(doorway.pos, id("building_cozy_door_frame_01"), doorway.yaw));
    };
    for (const Building& b : buildings) {
        const Vec2 middle = building_local_center_xz(b);
        const Vec3 at(middle.x, b.pos_y, middle.y);
        for (const DoorSocket& socket : house_door_sockets(b, buildings)) consider(socket, wooden);
        if (wooden) continue;
        // Asked with a list of one, so that each building offers a socket of its own instead of
        // the nearest of the whole plot. A wall still without its frame comes second, as a doorway
        // that does not take the door.
        if (const auto socket = socket_near(door, {&b, 1}, at, false)) consider(*socket, true);
        else if (const auto bare = nearest_cozy_frame_wall_socket({&b, 1}, at); bare && !framed(*bare)) consider(*bare, false);
    }
    return best;
}

}  // namespace

std::optional<BuildSpot> free_spot(const BuildChoice& choice, const BuildRay& ray, const BuildPlace& place) {
    const BuildingDef& def = BuildingCatalog::def(choice.item);
    const auto met = walk_cells(ray, [&](Cell, float from, float to) {
        // One sample per cell, halfway along the ray's stretch in it: from 2 to 3 it is taken at
        // 2.5.
        const float floor = free_floor(def, xz(ray.at((from + to) / 2)), place);
        return height_met(ray, std::max(floor, PBC::PLOT_SURFACE_Y), from, to);
    });
    std::optional<FreePlace> stands_at = met ? std::optional(FreePlace{xz(met->point), choice.yaw}) : std::nullopt;
    const bool hangs = def.house_door || def.requires_door_frame;
    // Runs even when the ray met no floor, so a wall can still give a place then.
    if (!hangs && (def.kit_piece == KitPiece::none || def.kit_piece == KitPiece::stairs))
        stands_at = before_walls(choice, ray, met ? std::optional(met->point) : std::nullopt, place);
    if (stands_at && def.decor_cat == DecorCat::fences) stands_at->middle = joined_to_fence(def.id, *stands_at, place.plot.buildings);
    const auto doorway = doorway_ahead(choice, ray, place);
    if (!stands_at && !doorway) return {};
    std::optional<DoorSocket> socket = doorway ? std::optional(doorway->socket) : std::nullopt;
    Vec3 at(0);
    float yaw = 0;
    if (!socket) {
        at = {stands_at->middle.x, 0, stands_at->middle.y};
        // Measured anew, since walls or a fence may have moved the point away from where the ray
        // met the floor.
        const float floor = free_floor(def, xz(at), place);
        at.y = std::min(floor + choice.lift, max_place_y_at(place.plot.buildings, xz(at), def.id, place.story));
        yaw = stands_at->yaw;
        // Only x and z follow the doorway; the height stays as reckoned above.
        const Vec2 led = led_to_doorway(def.id, at, yaw, place.plot.buildings, PBC::CELL_SIZE / 2);
        at = {led.x, at.y, led.y};
        socket = socket_near(def, place.plot.buildings, at, choice.flipped);
    }
    if (socket) {
        at = socket->pos;
        // Flipped is half a turn, kept within a full circle: 270 becomes 450, then 90.
        yaw = positive_mod(socket->yaw + (choice.flipped ? 180.0f : 0.0f), 360.0f);
    }
    BuildSpot spot;
    spot.record = Placement::placed_free(at, choice.item, yaw);
    const Standing stands = where_it_stands(spot.record, place.plot.buildings, place.plot.tiles);
    spot.position = stands.position;
    spot.yaw = stands.yaw;
    spot.story = stands.story;
    spot.taller = stands.taller;
    spot.cell = {spot.record.cell_x, spot.record.cell_y};
    spot.fits = Placement::can_place_building_free(place.plot, place.player, at, choice.item, yaw, place.story);
    if (spot.fits && doorway && !doorway->takes_it) spot.fits = "acercá al marco de la puerta";
    return spot;
}
