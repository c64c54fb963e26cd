#include "game/town/benches.h"

#include "engine/scene/scene_tree.h"
#include "game/player/local_player.h"
#include "game/player/world_interact.h"

Vec3 BenchSeat::seat_facing() const {
    const Vec3 front(world_matrix()[2].x, 0, world_matrix()[2].z);
    return glm::dot(front, front) < 1e-4f ? Vec3(0, 0, -1) : glm::normalize(front);
}

void Benches::enter() {
    WorldInteract* interact = WorldInteract::of(this);
    if (!interact || std::exchange(_listening, true)) return;
    interact->offers.add_step(OfferStep::bench, [this]() -> std::optional<Offer> {
        const LocalPlayer* me = LocalPlayer::of(this);
        if (!me || me->is_sitting() || me->is_driving() || !nearest()) return {};
        return Offer{{"ui.offer.sit"}, [this] {
                         const BenchSeat* seat = nearest();
                         return seat && LocalPlayer::of(this)->try_sit(seat->seat_origin(), seat->seat_facing());
                     }};
    });
}

BenchSeat* Benches::nearest() const {
    const LocalPlayer* me = LocalPlayer::of(this);
    BenchSeat* best = nullptr;
    float reach = REACH_M;
    for (Node* node : tree()->group(id("bench"))) {
        auto* seat = dynamic_cast<BenchSeat*>(node);
        const float away = seat && me ? glm::distance(me->position(), seat->world_position()) : reach;
        if (away < reach) reach = away, best = seat;
    }
    return best;
}

void add_benches(PlaceMakers& makers) {
    makers.attach("seat", "bench", [](const PlaceRow& row, Node3D& place) {
        for (const Json& p : (*row.whole)["places_list"].items()) {
            auto number = [&](size_t i) { return static_cast<float>(p[i].number()); };
            place.add<BenchSeat>()->set_transform({{number(0), 0, number(1)}, from_yaw(radians(number(2))), Vec3(1)});
        }
    });
}
