/*
 * Turns the rows of one table into places of service in the town. add_town_services() registers a
 * maker for each row, and the maker puts a ServicePoint with that row's plan below a matching
 * place. The point waits for the frame's end to find its standing places, then draws the rings,
 * makes the label and starts its frames. From then on who() gives the visitor, interact_position()
 * the standing place nearest to him, and frame() shows or hides the words accordingly.
 */
#include "game/town/service_point.h"

#include "engine/render/model_instance.h"
#include "engine/render/signs.h"
#include "engine/resources/load.h"
#include "game/common/driving.h"
#include "game/common/session_service.h"
#include "game/effects/checkpoint_marker.h"
#include "game/player/tool_catalog.h"
#include "game/ui_kit/game_ui_state.h"
#include "game/ui_kit/uit.h"
#include "session/plots.h"

namespace {

// Added to a plan's reach for the ring's near_m: a reach of 5.5 m gives 9.5 m, so the ring is
// there before the service can be used.
constexpr float RING_SEEN_BEYOND_M = 4;

// clang-format off
const struct { const char* service; const char* shop_kind; ServicePlan plan; } SERVICES[] = {
    {"city_hall", "", {"CityHall_CheckPoint", "RealtorUI", "map", "npc.city_hall.prompt", {1, 0.95f, 0.75f}, 2.3f, id("city"), 5.5f, UsedBy::feet, "npc.city_hall.prompt.owner"}},
    {"shop", "food", {"Shop_checkpoint", "UnifiedShopUI", "food", "npc.town.food"}},
    {"shop", "fuel", {"Shop_checkpoint", "UnifiedShopUI", "fuel", "npc.town.fuel", {0.98f, 0.82f, 0.95f}, 1.6f}},
    {"shop", "clothing", {"Shop_checkpoint", "UnifiedShopUI", "clothing", "npc.town.clothing", {0.98f, 0.82f, 0.95f}, 2.3f, id("clothing")}},
    {"shop", "wholesale", {"Shop_checkpoint", "UnifiedShopUI", "wholesale", "npc.town.wholesale", {0.98f, 0.82f, 0.95f}, 2.3f, id("wholesale")}},
    {"sawmill", "sawmill", {"LoadingDock_checkpoint", "TruckCargoUI", "sawmill", "ui.truck.unload.sawmill", {0.85f, 0.72f, 0.45f}, 1.4f, id("unload"), 8, UsedBy::both}},
    {"unload", "construction", {"Unloading_checkpoint", "TruckCargoUI", "construction", "ui.truck.unload.construction", {0.85f, 0.72f, 0.45f}, 1.4f, id("unload"), 8, UsedBy::both}},
    {"unload", "grain_elevator", {"Unloading_checkpoint", "TruckCargoUI", "grain_elevator", "ui.truck.unload.grain", {0.85f, 0.72f, 0.45f}, 1.4f, id("unload"), 8, UsedBy::both}},
    {"unload", "supermarket", {"LoadingDock_checkpoint", "TruckCargoUI", "supermarket", "ui.truck.unload.market", {0.85f, 0.72f, 0.45f}, 1.4f, id("unload"), 8, UsedBy::both}},
    {"auto_service", "", {"Check_Point", "AutoServiceUI", "", "npc.autoservice.prompt", {0.55f, 0.78f, 0.95f}, 1.5f, id("repair"), 7, UsedBy::wheels}},
    {"newspaper", "", {"Reader_CheckPoint", "NewspaperUI", "", "ui.mailbox.paper", {1, 0.95f, 0.82f}, 2.3f, id("shop"), 3}},
    {"dealership", "", {"Dealer_CheckPoint", "UnifiedShopUI", "vehicles", "npc.motors.prompt", {0.78f, 0.9f, 1}, 2.3f, id("dealer"), 4.5f}},
};
// clang-format on

// Cans of four sizes in a row: what the petrol station's counter sells is seen from the road.
void show_cans(Node3D& point) {
    // The cans stand 0.6 m apart and grow as they turn: the first is at x -0.9, turned 15 degrees
    // at scale 0.7, the last at x 0.9, turned -9 degrees at scale 1.15.
    for (int i = 0; i < 4; ++i) {
        const auto n = static_cast<float>(i);
        point.add<ModelInstance>(load<Model>(ToolCatalog::FUEL_CAN_MODEL), "FuelDisplay")
            ->set_transform({{-0.9f + 0.6f * n, 0, 0.15f}, from_yaw(radians(15 - 8 * n)), Vec3(0.7f + 0.15f * n)});
    }
}

}  // namespace

// Several rows share one service name, such as the four shops, so each has its own maker, which
// tests the kind before it adds a point. The makers hold references to rows; these stay valid
// because SERVICES is static.
void add_town_services(PlaceMakers& makers) {
    for (const auto& service : SERVICES)
        makers.attach("service", service.service, [&service](const PlaceRow& row, Node3D& place) {
            // A place's "sell_site" goes before its "shop_kind" when it is text. A row with an
            // empty kind fits only where the chosen setting reads as empty text.
            const Json& kind = row.settings[row.settings["sell_site"].is_text() ? "sell_site" : "shop_kind"];
            if (kind.text() == service.shop_kind) place.add<ServicePoint>(service.plan);
        });
}

// A driven vehicle counts before the player on foot, so distances are measured from the vehicle.
// The result is null when there is neither, and callers must test for it.
const Node3D* ServicePoint::who() const {
    const Node3D* vehicle = driven_vehicle(*tree());
    return vehicle ? vehicle : tree()->first<Node3D>(id("player"));
}

// Places that are gone are skipped. With no visitor each distance is 0, so the first living place
// wins; with no living place the answer is the service point's own position.
Vec3 ServicePoint::interact_position() const {
    const Node3D* visitor = who();
    Vec3 nearest = world_position();
    float distance = INFINITY;
    for (const Weak<Node3D>& point : _points) {
        if (!point) continue;
        const Vec3 place = point->world_position();
        const float away = visitor ? glm::distance(place, visitor->world_position()) : 0;
        if (away < distance) nearest = place, distance = away;
    }
    return nearest;
}

// The session is only looked up for a plan with an owner's prompt. Without a session or a plot the
// ordinary prompt is used.
Text ServicePoint::interact_prompt() const {
    const GameNet* net = _plan.owner_prompt.empty() ? nullptr : game_net_if_any(this);
    return net && net->plots.owns_any_plot() ? _plan.owner_prompt : _plan.prompt;
}

bool ServicePoint::try_interact() { return open_window(this, _plan.window, {.detail = _plan.detail, .place = this}); }

// The places below this one may come after it, so it looks for its own at the frame's end.
void ServicePoint::ready() {
    defer([this] {
        auto* place = dynamic_cast<Node3D*>(parent());
        auto* point = place ? place->find<Node3D>(_plan.point) : nullptr;
        // Leaving here comes before join() and run_frames(), so such a point is not in the group
        // of interactables and frame() never meets a null _words.
        if (!point || !find_window(this, _plan.window)) return;
        // A child is a standing place if its name begins with a digit: "2" or "2_left" would
        // count, "Sign" would not.
        for (Node* bay : point->children())
            if (std::isdigit(static_cast<unsigned char>(bay->name()[0]))) _points.push_back(dynamic_cast<Node3D*>(bay));
        // Without numbered children the point itself is the only place, so _points is never empty
        // below.
        if (_points.empty()) _points.push_back(point);
        if (_plan.detail == "fuel") show_cans(*point);
        join(id("interactable"));
        // Every standing place gets its own ring, but there is one label for them all, which
        // frame() moves. For UsedBy::both neither flag is set, and the ring has the wider radius.
        for (const Weak<Node3D>& at : _points)
            at->add<CheckpointMarker>(MarkerLook{.color = CheckpointMarker::preset_color(_plan.ring),
                                                 .radius = _plan.used_by == UsedBy::feet ? 0.42f : 0.5f,
                                                 .near_m = _plan.reach_m + RING_SEEN_BEYOND_M,
                                                 .for_vehicles = _plan.used_by == UsedBy::wheels,
                                                 .on_foot = _plan.used_by == UsedBy::feet});
        _words = add<Label3D>(_plan.prompt,
                              LabelStyle{.size = 24,
                                         .color = _plan.tint,
                                         .outline = 6,
                                         .bold = true,
                                         .grows_to = 2});
        UIT::apply_world_prompt_layer(_words);
        _words->set_visible(false);
        // This comes last because frame() uses _words without a test.
        run_frames();
    });
}

// The words show only to a visitor who may use the service as he is: driving rules out a plan for
// feet, walking rules out one for wheels, and UsedBy::both passes either way.
void ServicePoint::frame(float) {
    const Node3D* visitor = who();
    // Over an open window, or a vehicle that is being worked on, they would offer what has begun.
    const bool fits = visitor && !GameUIState::blocks_gameplay(*tree()) &&
        _plan.used_by != (driven_vehicle(*tree()) ? UsedBy::feet : UsedBy::wheels);
    const Vec3 place = interact_position();
    // `fits` is tested first, since it also covers a missing visitor.
    const bool near = fits && glm::distance(visitor->world_position(), place) <= _plan.reach_m;
    _words->set_visible(near);
    if (!near) return;
    // The prompt is asked for again in each frame that shows it, so it follows a change in who
    // owns a plot.
    _words->set_text(interact_prompt());
    _words->set_depth_test(!driven_vehicle(*tree()));  // one's own vehicle stands right there; one's own head stays free
    // The height is added in world space and the sum then made local, because the label is a child
    // of this node while `place` is a world position.
    _words->set_position(to_local(place + Vec3(0, _plan.prompt_height_m, 0)));
}
