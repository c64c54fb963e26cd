// ServicePoint: where the player uses a service of the town: ring on the ground, words above it, and the window that the
// interact key opens. One row of the table in service_point.cpp makes it for every place of the town's data whose settings
// name that service. A service that does more than open a window is made by its own feature:
//
//   world->makers.attach("service", "gas_station", [](const PlaceRow& row, Node3D& place) { place.add<GasStation>(); });
//
// A point whose window does not exist has neither ring nor words, and does nothing.
#pragma once

#include "base/color.h"
#include "engine/resources/places.h"
#include "game/common/interactable.h"
#include "game/common/openings.h"

class Label3D;

struct ServicePlan {
    std::string point;  // the place below this one at which one stands, or whose numbered children are such places
    std::string window, detail;
    Text prompt;
    Color tint{1, 0.95f, 0.82f};
    float prompt_height_m = 2.3f;
    Id ring = id("shop");  // a colour of CheckpointMarker's
    float reach_m = 5.5f;
    UsedBy used_by = UsedBy::feet;
    Text owner_prompt = {};  // for who has a plot, where that makes a difference
};

class ServicePoint : public Node3D, public Interactable {
public:
    explicit ServicePoint(ServicePlan plan) : Node3D("ServicePoint"), _plan(std::move(plan)) {}

    bool try_interact() override;
    float interact_distance() const override { return _plan.reach_m; }
    Vec3 interact_position() const override;
    UsedBy used_by() const override { return _plan.used_by; }
    Text interact_prompt() const override;

private:
    void ready() override;
    void frame(float delta_s) override;

    ServicePlan _plan;
    const Node3D* who() const;  // who would use it: the player or his vehicle
    std::vector<Weak<Node3D>> _points;
    Label3D* _words = nullptr;
};

void add_town_services(PlaceMakers& makers);
