#include "game/town/service_point.h"

#include "engine/render/signs.h"
#include "game/common/driving.h"
#include "game/effects/checkpoint_marker.h"
#include "game/ui_kit/uit.h"

namespace {

constexpr float RING_SEEN_BEYOND_M = 4;

// clang-format off
const struct { const char* service; const char* shop_kind; ServicePlan plan; } SERVICES[] = {
    {"city_hall", "", {"CityHall_CheckPoint", "RealtorUI", "map", "npc.city_hall.prompt", {1, 0.95f, 0.75f}, 2.3f, id("city")}},
    {"shop", "food", {"Shop_checkpoint", "UnifiedShopUI", "food", "npc.town.food"}},
    {"shop", "fuel", {"Shop_checkpoint", "UnifiedShopUI", "fuel", "npc.town.fuel", {0.98f, 0.82f, 0.95f}}},
    {"shop", "clothing", {"Shop_checkpoint", "UnifiedShopUI", "clothing", "npc.town.clothing", {0.98f, 0.82f, 0.95f}, 2.3f, id("clothing")}},
    {"shop", "wholesale", {"Shop_checkpoint", "UnifiedShopUI", "wholesale", "npc.town.wholesale", {0.98f, 0.82f, 0.95f}, 2.3f, id("wholesale")}},
    {"sawmill", "sawmill", {"LoadingDock_checkpoint", "TruckCargoUI", "sawmill", "ui.truck.unload.sawmill", {0.85f, 0.72f, 0.45f}, 1.4f, id("unload"), 8, UsedBy::both}},
    {"unload", "construction", {"Unloading_checkpoint", "TruckCargoUI", "construction", "ui.truck.unload.construction", {0.85f, 0.72f, 0.45f}, 1.4f, id("unload"), 8, UsedBy::both}},
    {"unload", "grain_elevator", {"Unloading_checkpoint", "TruckCargoUI", "grain_elevator", "ui.truck.unload.grain", {0.85f, 0.72f, 0.45f}, 1.4f, id("unload"), 8, UsedBy::both}},
    {"dealership", "", {"Dealer_CheckPoint", "UnifiedShopUI", "vehicles", "npc.motors.prompt", {0.78f, 0.9f, 1}, 2.3f, id("dealer"), 4.5f}},
};
// clang-format on

}  // namespace

void add_town_services(PlaceMakers& makers) {
    for (const auto& service : SERVICES)
        makers.attach("service", service.service, [&service](const PlaceRow& row, Node3D& place) {
            const Json& kind = row.settings[row.settings["sell_site"].is_text() ? "sell_site" : "shop_kind"];
            if (kind.text() == service.shop_kind) place.add<ServicePoint>(service.plan);
        });
}

Vec3 ServicePoint::interact_position() const {
    const Node3D* point = _point.get();
    return point ? point->world_position() : world_position();
}

bool ServicePoint::try_interact() { return open_window(this, _plan.window, {.detail = _plan.detail, .place = this}); }

// The places below this one may come after it, so it looks for its own at the frame's end.
void ServicePoint::ready() {
    defer([this] {
        auto* place = dynamic_cast<Node3D*>(parent());
        auto* point = place ? place->find<Node3D>(_plan.point) : nullptr;
        if (!point || !find_window(this, _plan.window)) return;
        _point = point;
        join(id("interactable"));
        point->add<CheckpointMarker>(MarkerLook{.color = CheckpointMarker::preset_color(_plan.ring),
                                                .near_m = _plan.reach_m + RING_SEEN_BEYOND_M,
                                                .for_vehicles = _plan.used_by == UsedBy::wheels,
                                                .on_foot = _plan.used_by == UsedBy::feet});
        _words = point->add<Label3D>(_plan.prompt, LabelStyle{.size = 24, .color = _plan.tint, .outline = 6, .bold = true});
        _words->set_position({0, _plan.prompt_height_m, 0});
        UIT::apply_world_prompt_layer(_words);
        _words->set_visible(false);
        run_frames();
    });
}

void ServicePoint::frame(float) {
    const Node3D* vehicle = driven_vehicle(*tree());
    const Node3D* who = vehicle ? vehicle : tree()->first<Node3D>(id("player"));
    const bool fits = who && _plan.used_by != (vehicle ? UsedBy::feet : UsedBy::wheels);
    _words->set_visible(fits && glm::distance(who->world_position(), interact_position()) <= _plan.reach_m);
}
