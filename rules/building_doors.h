// Where doors hang: wooden doors in the sockets of placed houses, cozy frames on cozy door walls, cozy doors in
// those frames. Sockets of a house are authored once per model, in the packaged file house_door_sockets.json,
// which is read when first needed; a house without an entry there takes no doors. Main thread only.
#pragma once

#include <optional>
#include <vector>

#include "rules/building_place.h"

namespace BuildingCatalog {

struct DoorSocket {
    Vec3 pos{0.0f, 0.0f, 0.0f};  // plot-local
    float yaw = 0.0f;            // degrees, 0 to 360
};

inline constexpr float HOUSE_DOOR_SOCKET_RADIUS = 2.5f;

void reload_authored_door_socks();  // after the file was written anew

bool house_has_authored_door_socket(Id building_id);
// `buildings` lets a house that stands on a tropical floor find its height.
std::vector<DoorSocket> house_door_sockets(const Building& house, Buildings buildings = {});
std::optional<DoorSocket> nearest_house_door_socket(Buildings buildings, const Vec3& local_pos, float max_dist = HOUSE_DOOR_SOCKET_RADIUS);
bool house_door_socket_taken(Buildings buildings, const Vec3& socket_pos);
bool house_door_place_ok(Buildings buildings, const Vec3& local_pos);

std::optional<DoorSocket> nearest_cozy_frame_wall_socket(Buildings buildings, const Vec3& local_pos);
std::optional<DoorSocket> nearest_cozy_door_socket(Buildings buildings, const Vec3& local_pos, Id building_id);

// A gate's wing hangs from the post on its hinge's side, or, turned round, from the other.
std::optional<DoorSocket> nearest_arch_socket(Buildings buildings, const Vec3& local_pos, Id wing, bool flipped);
float gate_wing_m(Id building_id);          // how wide it is
Vec2 leaf_middle_xz(const Building& door);  // a gate is kept by its hinge, and lies beside it

// A gate or cozy door needs one that it fits; a wide arch is near from further away.
bool near_door_frame(Buildings buildings, const Vec3& local_pos, Id door);

// Two doors in one doorway, two frames in one wall's opening, two wings on one side of an arch: older plots have such.
bool fill_same_opening(const Building& one, const Building& other);
bool opening_taken(Buildings buildings, const Building& hung);

}  // namespace BuildingCatalog
