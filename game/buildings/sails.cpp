/*
 * Turns the windmill's cap while the record says that the mill spins. add_sails() looks the cap up
 * by name in the building's visual, so the visual must have it by then; without one no part is
 * added.
 */
#include "game/buildings/building_part.h"
#include "game/buildings/windmill_cap.h"

namespace {

// They turn while the mill works, and stay where they stopped.
class Sails : public BuildingPart {
public:
    explicit Sails(Node3D& cap) : BuildingPart("Sails"), _cap(cap) {}
    void follow(const Building& now) override { run_frames(now.mill_spinning); }

private:
    // Multiplying on the right turns the cap about its own axis, so a tilt from its fitting stays.
    // At 1.6 rad/s one round takes about 3.9 s, whatever the frame rate.
    void frame(float delta_s) override {
        _cap.set_rotation(_cap.rotation() * glm::angleAxis(WindmillCap::SPIN_RAD_S * delta_s, Vec3(0, 0, -1)));
    }
    Node3D& _cap;
};

}  // namespace

void add_sails(FarmBuilding& building) {
    if (auto* cap = building.visual()->child<Node3D>("WindmillCap")) building.add<Sails>(*cap)->follow(building.record());
}
