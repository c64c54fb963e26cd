#include "game/vehicles/dealership.h"

#include "base/flat.h"
#include "engine/physics/static_body.h"
#include "engine/render/model_instance.h"
#include "engine/resources/places.h"
#include "engine/scene/tween.h"
#include "game/common/session_service.h"
#include "game/vehicles/farm_vehicle.h"
#include "session/connection.h"
#include "session/profile.h"
#include "session/vehicles.h"

#include <algorithm>

namespace {

constexpr float NEAR_M = 10, RISES = 2.8f, FALLS = 1.2f;  // of a whole lift, each second
constexpr float LIFT = 82;                                // degrees
constexpr float SEEN_M = 150;                             // nearer than this vehicles are put into the bays
constexpr float BAY_M = 3, LOOKS_S = 0.3f, FADES_S = 0.35f, GATE_STEP_M = 2, BARRIER_STEP_M = 4.5f, ARM_M = 4.4f;

void set_opacity(Node& thing, float opacity) {
    if (auto* model = dynamic_cast<ModelInstance*>(&thing)) model->set_opacity(opacity);
    for (Node* part : thing.children()) set_opacity(*part, opacity);
}

}  // namespace

Dealership::Dealership(const Json& settings) : Node3D("Dealership") {
    const auto number = [](const Json& list, int i) { return static_cast<float>(list[i].number()); };
    const Json &hedge = settings["hedge"], &gate = settings["gate"];
    _hedge = {number(hedge, 0), number(hedge, 1), number(hedge, 2) - number(hedge, 0), number(hedge, 3) - number(hedge, 1)};
    _gate = {number(gate, 0), 0, number(gate, 1)};
    join(id("dealership"));
}

void add_dealership(PlaceMakers& makers) {
    makers.attach("service", "dealership", [](const PlaceRow& row, Node3D& place) { place.add<Dealership>(row.settings); });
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
        _bays.resize(static_cast<size_t>(bays));
        if (bays) _radius = 12;
        for (int number = 1; number <= bays; ++number) {
            const Vec3 way = bay(number)->position - _middle;
            _radius = std::max(_radius, std::hypot(way.x, way.z) + 5);
        }
        for (const char* name : {"Entrance", "Exit"})
            if (auto* arm = parent()->at<Node3D>(std::string(name) + "/Parking_03_2")) _gates.push_back({arm, name[1] == 'n'});
        run_frames();
    });
    GameNet* net = game_net_if_any(this);
    if (!net) return;
    const auto changed = [this](const auto&) { _changed = true; };
    net->vehicles.vehicles_changed.connect(this, changed);
    net->vehicles.dealer_parking_changed.connect(this, changed);
    net->profile.admin_status_changed.connect(this, changed);
}

// The road runs close by, outside the hedge.
bool Dealership::holds(const Vec3& place) const {
    return std::hypot(place.x - _middle.x, place.z - _middle.z) <= _radius && (_hedge.empty() || is_hedged(place));
}

bool Dealership::is_hedged(const Vec3& place) const { return _hedge.contains(xz(to_local(place))); }

std::optional<Vec3> Dealership::gate_between(const Vec3& from, const Vec3& to, bool drives) const {
    const bool leaves = is_hedged(from);
    if (leaves == is_hedged(to)) return {};
    // A step behind gate or barrier, so that whoever has come there is through.
    if (drives)
        for (const Gate& barrier : _gates)
            if (const Node3D* arm = barrier.arm.get(); arm && barrier.entrance != leaves) {
                const auto* post = static_cast<const Node3D*>(arm->parent());
                const Vec3 ahead = post->to_world({ARM_M / 2, 0, BARRIER_STEP_M});
                return is_hedged(ahead) != leaves ? ahead : post->to_world({ARM_M / 2, 0, -BARRIER_STEP_M});
            }
    const Vec3 gate = to_world(_gate);
    return gate + GATE_STEP_M * glm::normalize(Vec3(to.x, gate.y, to.z) - gate);
}

// --- what stands there to be looked at ---

// Somebody's vehicle has come out there, or has stopped there.
bool Dealership::is_used(size_t i) const {
    const Vec3 middle = bay(static_cast<int>(i) + 1)->position;
    for (const Id group : {id("own_vehicle"), id("others_vehicle")})
        for (const Node* node : tree()->group(group))
            if (glm::distance(static_cast<const FarmVehicle*>(node)->world_position(), middle) < BAY_M) return true;
    return false;
}

// The first bay stays free for whoever takes his vehicle out. Where somebody's own stands, nothing is for sale. Tractor and
// harvester are wider than a bay: they stand between cars, and not beside the first.
void Dealership::plan_showroom() {
    const GameNet* net = game_net_if_any(this);
    std::vector<Id> sold = VehicleCatalog::catalog_ids(net && net->me.is_admin);
    for (const auto& [machine, place] : {std::pair(id("tractor_blue"), 1), std::pair(id("harvester_blue"), 3)})
        if (const auto found = std::find(sold.begin(), sold.end(), machine); found != sold.end() && found - sold.begin() > place)
            std::rotate(sold.begin() + place, found, found + 1);
    for (size_t i = 0; i < _bays.size(); ++i) {
        _bays[i].wished = i > 0 && i <= sold.size() ? sold[i - 1] : Id{};
        if (net && net->vehicles.is_out(_bays[i].wished)) _bays[i].wished = {};
    }
    if (!net) return;
    for (const DealerParked& there : net->vehicles.dealer_parking) {
        const auto i = static_cast<size_t>(there.spawn_slot - 1);
        if (i >= _bays.size()) continue;
        const bool own = there.user_id == net->user_id();
        _bays[i].wished = own || !VehicleCatalog::has(there.vehicle_id) ? Id{} : there.vehicle_id;
    }
    for (size_t i = 0; i < _bays.size(); ++i)
        if (_bays[i].wished && is_used(i)) _bays[i].wished = {};
}

// One vehicle a frame: all at once would be felt.
void Dealership::show_next() {
    const auto* player = tree()->first<Node3D>(id("player"));
    if (!player || glm::distance(player->world_position(), _middle) > SEEN_M) return;
    plan_showroom();
    for (size_t i = 0; i < _bays.size(); ++i) {
        FarmVehicle* shown = _bays[i].shown.get();
        if ((shown ? shown->vehicle_id() : Id{}) == _bays[i].wished) continue;
        // What is shown makes room for whoever drives into its bay; to vanish at his bumper would look like a fault.
        if (shown)
            shown->tween().run(FADES_S, Ease::quad_out, [shown](float t) {
                set_opacity(*shown, 1 - t);
                if (t >= 1) shown->free();
            });
        _bays[i].shown = nullptr;
        const Transform place = *bay(static_cast<int>(i) + 1);
        if (!_bays[i].wished || glm::distance(player->world_position(), place.position) < BAY_M) continue;
        auto* vehicle = add<FarmVehicle>(FarmVehicle::Use::display, "Showroom_" + std::string(_bays[i].wished.text()));
        vehicle->setup(_bays[i].wished, "original");
        vehicle->look().set_driven(false);  // else they hide whoever walks among them
        vehicle->put_at(to_local(place.position), std::atan2(place.matrix()[2].x, place.matrix()[2].z) + PI, to_local(place.position).y);
        vehicle->tween().run(FADES_S, Ease::quad_out, [vehicle](float t) { set_opacity(*vehicle, t); });
        _bays[i].shown = vehicle;
        return;
    }
    _changed = false;
}

// --- barriers ---

void Dealership::frame(float delta_s) {
    if ((_look_s -= delta_s) <= 0) {
        _look_s = LOOKS_S;
        _changed = true;
    }
    if (_changed) show_next();
    const Node3D* vehicle = driven_vehicle(*tree());
    for (Gate& gate : _gates) move(gate, vehicle, delta_s);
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
    if (auto* body = arm->find<BodyStore>()) body->set_solid(vehicle && gate.open <= 0.15f);  // who walks passes below it
}
