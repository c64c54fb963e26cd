/*
 * Gathers the people and vehicles near a place as boxes on the ground, and answers whether one is
 * about to reach a spot or already covers a lying body. find_comers() fills the list; the methods
 * of Comer then work on one box at a time. comes_to() measures along the way it moves, while
 * holds() and ways_out() measure along the way it faces, which differs when a vehicle reverses.
 */
#include "game/vehicles/comers.h"

#include "base/flat.h"
#include "game/common/driving.h"
#include "game/common/people.h"
#include "game/common/session_service.h"
#include "game/vehicles/farm_vehicle.h"
#include "session/players.h"

#include <algorithm>

static Vec2 left_of(Vec2 way) { return {way.y, -way.x}; }

// Only the front of the zone grows with speed: at 10 m/s, with half.y 2 and room 1, it reaches 28
// m ahead but 3 m behind.
bool Comer::comes_to(Vec2 place, float room) const {
    const Vec2 off = place - middle;
    const float along = glm::dot(off, way), aside = std::abs(glm::dot(off, left_of(way)));
    return aside < half.x + room && along > -half.y - room && along < half.y + room + speed * NOTICED_S;
}

bool Comer::holds(Vec2 tail, Vec2 nose, float wide) const {
    const std::array<Vec2, 3> parts{tail, (tail + nose) / 2.0f, nose};
    return std::any_of(parts.begin(), parts.end(), [&](Vec2 part) {
        const Vec2 off = part - middle;
        return std::abs(glm::dot(off, left_of(ahead))) < half.x + wide && std::abs(glm::dot(off, ahead)) < half.y + wide;
    });
}

// Each way moves the whole body past one side, so the end that lies farthest back counts. With
// half.x 1, wide 0.3, tail 0.2 and nose -0.4 to the left, it is 1.71 m to the left and 1.51 m to
// the right. ROOM_M keeps holds() from still finding it at the edge.
std::array<Vec2, 4> Comer::ways_out(Vec2 tail, Vec2 nose, float wide) const {
    constexpr float ROOM_M = 0.01f;
    const auto past = [&](Vec2 side, float half_m) {
        return side * (half_m + wide + ROOM_M - std::min(glm::dot(tail - middle, side), glm::dot(nose - middle, side)));
    };
    const Vec2 left = left_of(ahead);
    std::array<Vec2, 4> ways{past(left, half.x), past(-left, half.x), past(ahead, half.y), past(-ahead, half.y)};
    std::sort(ways.begin(), ways.end(), [](Vec2 a, Vec2 b) { return glm::dot(a, a) < glm::dot(b, b); });
    return ways;
}

void find_comers(SceneTree& tree, const Vec3& place, float near_m, std::vector<Comer>& found) {
    const auto add_person = [&](const Node3D& person) {
        constexpr Vec2 HALF_M{0.3f, 0.3f}, ANY_WAY{0, 1};
        if (glm::distance(person.world_position(), place) < near_m)
            found.push_back({xz(person.world_position()), ANY_WAY, HALF_M, ANY_WAY, 0, false});
    };
    found.clear();
    // While the player drives, his vehicle stands for him in the list.
    if (const auto* player = tree.first<Node3D>(id("player")); player && !driven_vehicle(tree)) add_person(*player);
    if (const GameNet* net = game_net_if_any(&tree.root()))
        for (const auto& [user_id, other] : net->players.remote_players)
            if (const Node3D* person = find_person(tree, user_id)) add_person(*person);
    for (const Id group : {id("own_vehicle"), id("others_vehicle")})
        for (const Node* node : tree.group(group)) {
            const auto* vehicle = static_cast<const FarmVehicle*>(node);
            if (glm::distance(vehicle->world_position(), place) > near_m) continue;
            const Vec3 size = vehicle->rig().def.collision_size;
            const Vec2 ahead = xz(vehicle->ahead()), velocity = xz(vehicle->velocity()), half = Vec2(size.x, size.z) / 2.0f;
            const float speed = glm::length(velocity);
            // At 0.5 m/s or less the velocity gives no steady direction, and none at all at zero,
            // so the way it faces is taken instead.
            Comer comer{xz(vehicle->world_position()), ahead, half, speed > 0.5f ? velocity / speed : ahead, speed, true};
            found.push_back(comer);
            if (!vehicle->implement()) continue;
            // What it pulls becomes a second box, a square as wide as the vehicle, with the same
            // way and speed. It comes along whenever the vehicle is near, without a distance test
            // of its own.
            comer.middle = xz(vehicle->look().drop_point());
            comer.half.y = comer.half.x;
            found.push_back(comer);
        }
}
