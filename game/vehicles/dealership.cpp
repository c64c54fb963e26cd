#include "game/vehicles/dealership.h"

#include "engine/physics/static_body.h"
#include "engine/resources/places.h"

namespace {

constexpr float NEAR_M = 10, RISES = 2.8f, FALLS = 1.2f;  // of a whole lift, each second
constexpr float LIFT = 82;                                // degrees

}  // namespace

Dealership::Dealership() : Node3D("Dealership") { join(id("dealership")); }

void add_dealership(PlaceMakers& makers) {
    makers.attach("service", "dealership", [](const PlaceRow&, Node3D& place) { place.add<Dealership>(); });
}

std::optional<Transform> Dealership::bay(int number) const {
    const auto* bay = parent()->at<Node3D>("Spawns/" + std::to_string(number));
    if (!bay) return {};
    const Mat4& m = bay->world_matrix();
    return Transform{Vec3(m[3]), from_yaw(std::atan2(m[2].x, m[2].z)), Vec3(1)};
}

// The places below the yard come after this node, so it looks for them at the frame's end.
void Dealership::ready() {
    defer([this] {
        int bays = 0;
        while (const auto there = bay(bays + 1)) {
            _middle += there->position;
            ++bays;
        }
        _middle = bays ? _middle / static_cast<float>(bays) : world_position();
        for (const char* name : {"Entrance", "Exit"})
            if (auto* arm = parent()->at<Node3D>(std::string(name) + "/Parking_03_2")) _gates.push_back({arm, name[1] == 'n'});
        run_frames(!_gates.empty());
    });
}

void Dealership::frame(float delta_s) {
    const Node3D* vehicle = driven_vehicle(*tree());
    for (Gate& gate : _gates)
        if (vehicle || gate.open > 0) move(gate, vehicle, delta_s);
}

void Dealership::move(Gate& gate, const Node3D* vehicle, float delta_s) {
    Node3D* arm = gate.arm.get();
    if (!arm) return;
    const Vec3 at = arm->world_position();
    float wished = 0;
    if (vehicle && glm::distance(vehicle->world_position(), at) < NEAR_M) {
        Vec3 inward = _middle - at, way = vehicle->world_position() - at;
        inward.y = way.y = 0;
        const bool inside = glm::dot(inward, way) > 0;
        // Once it has begun to lift, it stays up until the vehicle is through.
        wished = inside != gate.entrance || gate.open > 0.2f ? 1.0f : 0.0f;
    }
    gate.open = move_toward(gate.open, wished, (wished > gate.open ? RISES : FALLS) * delta_s);
    arm->set_angles({0, 0, radians(LIFT) * gate.open});
    if (auto* body = arm->find<BodyStore>()) body->set_solid(gate.open <= 0.15f);
}
