/*
 * Works out where a door, door frame or gate wing may hang on a plot, and whether something
 * already hangs there. House doors use sockets read from JSON into one shared map and turned from
 * the house's own frame into the plot's; cozy frames, cozy doors and gate wings have theirs
 * computed from the placed wall, frame or arch. The nearest_* functions find such a socket for a
 * position, and the *_taken functions compare it or a piece with what is already placed. Distances
 * are flat, in x and z, so height, where it matters, is a separate test.
 */
#include "rules/building_doors.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "base/files.h"
#include "base/flat.h"
#include "base/json.h"
#include "rules/building_diy.h"

namespace BuildingCatalog {
namespace {

constexpr float SOCKET_TAKEN_R = 0.9f;  // less than the wings of a gate are apart
// Flat distances cannot tell storeys apart, so this does; the limit itself still matches: heights
// 0.5 and 3.0 are the same opening, 0.5 and 3.5 are not.
constexpr float SAME_HEIGHT = 2.5f;
constexpr float COZY_SNAP_RADIUS = 3.0f;
// The least reach of a frame; distance_to_frame widens it for arches with a span above 3.2.
constexpr float FRAME_REACH = 2.2f;

// House to its sockets, in the house's own frame.
using AuthoredSockets = std::unordered_map<Id, std::vector<DoorSocket>>;

// An unreadable file is parsed as empty text, and the parser's result is not checked, so a bad
// file shows up as houses without sockets and not as an error.
AuthoredSockets read_authored_sockets() {
    AuthoredSockets sockets;
    Json houses;
    parse_json(read_file(data_path("house_door_sockets.json")).value_or(""), houses);
    for (const Json::Member& house : houses.members()) {
        std::vector<DoorSocket> list;
        for (const Json& socket : house.second.items()) {
            if (!socket.is_object()) continue;
            const auto number = [&](const char* key) { return static_cast<float>(socket[key].number()); };
            list.push_back({{number("x"), number("y"), number("z")}, number("yaw")});
        }
        // A house with no usable entry is left out, so a list found in the map has at least one
        // socket, which house_has_authored_door_socket relies on.
        if (!list.empty()) sockets[Id::of(house.first)] = std::move(list);
    }
    return sockets;
}

// Read on the first call and kept; the reference is writable so that a reload can replace the map
// in place.
AuthoredSockets& authored_sockets() {
    static AuthoredSockets sockets = read_authored_sockets();
    return sockets;
}

// The pointer leads into the shared map, so do not hold it across reload_authored_door_socks.
const std::vector<DoorSocket>* authored_sockets_of(Id building_id) {
    if (def(building_id).role != BuildingRole::house) return nullptr;
    const auto found = authored_sockets().find(building_id);
    return found == authored_sockets().end() ? nullptr : &found->second;
}

template <class Visit> void for_each_house_socket(const Building& house, Buildings buildings, Visit visit) {
    const std::vector<DoorSocket>* sockets = authored_sockets_of(house.building_id);
    if (!sockets) return;
    const Vec2 center = building_local_center_xz(house);
    float base = house.pos_y;
    // A house that needs a floor may be stored at height 0 while it stands on one. With a floor
    // found at 1.57, a socket authored at 0.1 ends up at 1.67; a negative answer leaves the base
    // as it was.
    if (base < 0.05f && def(house.building_id).requires_floor) {
        const float floor = interior_floor_y_at(buildings, center);
        if (floor >= 0.0f) base = floor;
    }
    for (const DoorSocket& socket : *sockets) {
        const Vec2 at = center + rotate_offset_xz(xz(socket.pos), house.rotation);
        // Rotation counts quarter turns, and the mask keeps it to 0 to 3: yaw 200 with rotation 2
        // gives 380, which the next line wraps to 20.
        const float yaw = socket.yaw + 90.0f * static_cast<float>(house.rotation & 3);
        visit(DoorSocket{{at.x, base + socket.pos.y, at.y}, positive_mod(yaw, 360.0f)});
    }
}

// A socket on a placed piece, `offset` written in the piece's own frame.
DoorSocket socket_on(const Building& piece, Vec2 center, Vec2 offset) {
    // The same yaw turns the offset and becomes the socket's own, so what hangs there faces as the
    // piece does.
    const float yaw = building_yaw_deg(piece);
    const Vec2 at = center + rotate_offset_xz_deg(offset, yaw);
    return {{at.x, piece.pos_y, at.y}, yaw};
}

// The nearest socket that `socket_of` finds on the buildings, within snapping distance.
template <class SocketOf> std::optional<DoorSocket> nearest_cozy(Buildings buildings, const Vec3& local_pos, SocketOf socket_of) {
    std::optional<DoorSocket> nearest;
    float best = COZY_SNAP_RADIUS;
    for (const Building& building : buildings) {
        const std::optional<DoorSocket> socket = socket_of(building);
        if (!socket) continue;
        const float distance = glm::distance(xz(socket->pos), xz(local_pos));
        // The second test lets in a first socket at exactly the snap radius; after that a socket
        // must be strictly nearer, so of two equal ones the earlier building wins.
        if (distance < best || (!nearest && distance <= best)) {
            best = distance;
            nearest = socket;
        }
    }
    return nearest;
}

}  // namespace

void reload_authored_door_socks() { authored_sockets() = read_authored_sockets(); }

bool house_has_authored_door_socket(Id building_id) { return authored_sockets_of(building_id) != nullptr; }

std::vector<DoorSocket> house_door_sockets(const Building& house, Buildings buildings) {
    std::vector<DoorSocket> sockets;
    for_each_house_socket(house, buildings, [&](const DoorSocket& socket) { sockets.push_back(socket); });
    return sockets;
}

std::optional<DoorSocket> nearest_house_door_socket(Buildings buildings, const Vec3& local_pos, float max_dist) {
    std::optional<DoorSocket> nearest;
    float best = max_dist;
    for (const Building& house : buildings) {
        for_each_house_socket(house, buildings, [&](const DoorSocket& socket) {
            if (std::abs(socket.pos.y - local_pos.y) > SAME_HEIGHT) return;
            const float distance = glm::distance(xz(socket.pos), xz(local_pos));
            // An equal distance passes, so max_dist itself is within reach and of two equal
            // sockets the later one wins.
            if (distance > best) return;
            best = distance;
            nearest = socket;
        });
    }
    return nearest;
}

// Cozy doors count here as well as wooden ones, since the kit sets house_door on both.
bool house_door_socket_taken(Buildings buildings, const Vec3& socket_pos) {
    return std::any_of(buildings.begin(), buildings.end(), [&](const Building& door) {
        return def(door.building_id).house_door && std::abs(door.pos_y - socket_pos.y) <= SAME_HEIGHT &&
            glm::distance(building_local_center_xz(door), xz(socket_pos)) <= SOCKET_TAKEN_R;
    });
}

bool house_door_place_ok(Buildings buildings, const Vec3& local_pos) {
    // Just the nearest socket is tried: with a taken one 0.5 away and a free one 1.5 away, the
    // answer is no.
    const std::optional<DoorSocket> socket = nearest_house_door_socket(buildings, local_pos);
    return socket && !house_door_socket_taken(buildings, socket->pos);
}

std::optional<DoorSocket> nearest_cozy_frame_wall_socket(Buildings buildings, const Vec3& local_pos) {
    return nearest_cozy(buildings, local_pos, [](const Building& wall) -> std::optional<DoorSocket> {
        if (!def(wall.building_id).door_wall) return {};
        return socket_on(wall, diy_wall_anchor_xz(wall), xz(COZY_FRAME_OFF));
    });
}

std::optional<DoorSocket> nearest_cozy_door_socket(Buildings buildings, const Vec3& local_pos, Id building_id) {
    // Wooden doors need no frame and leave here; they hang in house sockets instead.
    if (!def(building_id).requires_door_frame) return {};
    return nearest_cozy(buildings, local_pos, [](const Building& frame) -> std::optional<DoorSocket> {
        if (def(frame.building_id).kit_piece != KitPiece::door_frame) return {};
        const bool arched = frame.building_id == id("building_cozy_door_frame_01");
        const float along = arched ? COZY_DOOR_Z_OFF_ARCH : COZY_DOOR_Z_OFF;
        return socket_on(frame, building_local_center_xz(frame), {0.0f, along});
    });
}

float gate_wing_m(Id building_id) {
    constexpr float USUAL = 1.2f;
    const BuildingDef& wing = def(building_id);
    return wing.target_span_m > 0.0f ? wing.target_span_m : USUAL;
}

// Infinite where that door does not hang: a cozy one needs a cozy frame, a gate an arch of its own width.
static float distance_to_frame(const Building& building, const Vec3& local_pos, const BuildingDef& door) {
    const BuildingDef& frame = def(building.building_id);
    // Both sides are yes-or-no answers, so a cozy frame pairs with a cozy door and any other frame
    // with any other door; the next line does the same for having a span.
    const bool same_kind = (frame.kit_piece == KitPiece::door_frame) == (door.kit_piece == KitPiece::door);
    const bool same_size = (frame.target_span_m > 0.0f) == (door.target_span_m > 0.0f);
    if (!frame.door_frame || !same_kind || !same_size) return INFINITY;
    // Half the span brings in the posts: a span of 4 reaches 2.6, while one of 2 keeps 2.2.
    const float reach = std::max(FRAME_REACH, frame.target_span_m / 2 + 0.6f);
    const float distance = glm::distance(building_local_center_xz(building), xz(local_pos));
    return distance <= reach ? distance : INFINITY;
}

std::optional<DoorSocket> nearest_arch_socket(Buildings buildings, const Vec3& local_pos, Id wing, bool flipped) {
    const BuildingDef& gate = def(wing);
    const Building* nearest = nullptr;
    float best = INFINITY;
    for (const Building& arch : buildings) {
        const float distance = distance_to_frame(arch, local_pos, gate);
        // A frame that does not fit is infinitely far, and so is the starting best, so it is
        // dropped here and nearest stays null if nothing fits.
        if (distance >= best) continue;
        best = distance;
        nearest = &arch;
    }
    if (!nearest) return {};
    // Turning the wing round swaps the post: a min_x hinge hangs left at -1.2 for a usual wing,
    // and flipped at +1.2.
    const bool left = (gate.door_hinge == DoorHinge::min_x) != flipped;
    return socket_on(*nearest, building_local_center_xz(*nearest), {left ? -gate_wing_m(wing) : gate_wing_m(wing), 0.0f});
}

bool near_door_frame(Buildings buildings, const Vec3& local_pos, Id door) {
    const BuildingDef& hung = def(door);
    return std::any_of(buildings.begin(), buildings.end(),
                       [&](const Building& building) { return distance_to_frame(building, local_pos, hung) < INFINITY; });
}

Vec2 leaf_middle_xz(const Building& door) {
    const BuildingDef& leaf = def(door.building_id);
    const Vec2 hangs = building_local_center_xz(door);
    // These are kept by their middle already; the rest are kept by the hinge and need half a width
    // added.
    if (leaf.house_door || !leaf.requires_door_frame) return hangs;
    const float half = gate_wing_m(door.building_id) / 2;
    return hangs + rotate_offset_xz_deg({leaf.door_hinge == DoorHinge::min_x ? half : -half, 0.0f}, building_yaw_deg(door));
}

bool fill_same_opening(const Building& one, const Building& other) {
    const BuildingDef &a = def(one.building_id), &b = def(other.building_id);
    const bool frames = a.kit_piece == KitPiece::door_frame && b.kit_piece == KitPiece::door_frame;
    // Comparing house_door keeps a gate and a house door from counting as rivals. For gates the
    // leaf middles matter: two usual wings have hinges 2.4 apart but middles 1.2 apart, still
    // beyond the limit.
    return (frames || (a.interactive_door && b.interactive_door && a.house_door == b.house_door)) &&
        std::abs(one.pos_y - other.pos_y) <= SAME_HEIGHT && glm::distance(leaf_middle_xz(one), leaf_middle_xz(other)) <= SOCKET_TAKEN_R;
}

// A door or frame matches itself, so leave the hung piece out of the buildings when asking about
// one that is already placed.
bool opening_taken(Buildings buildings, const Building& hung) {
    return std::any_of(buildings.begin(), buildings.end(), [&](const Building& there) { return fill_same_opening(there, hung); });
}

}  // namespace BuildingCatalog
