/*
 * Offers a seat on the nearest bench with room and makes the benches that places ask for in their
 * settings. enter() adds one step to the player's offers; that step takes the bench from nearest()
 * and lets other_meant() overrule it. Accepting the offer searches again before the player is
 * seated.
 */
#include "game/town/benches.h"

#include "engine/scene/scene_tree.h"
#include "game/buildings/plot_door.h"
#include "game/common/interactable.h"
#include "game/common/looked_at.h"
#include "game/common/session_service.h"
#include "game/player/local_player.h"
#include "game/player/world_interact.h"
#include "session/players.h"

#include <algorithm>

namespace {

constexpr float TAKEN_M = 0.4f;

// The first place on which nobody sits; -1: there is none.
int free_place(const BenchSeat& seat) {
    // Without a net there are no other players to compare with, so the first place is free.
    const GameNet* net = game_net_if_any(&seat);
    for (int place = 0; place < BenchSeat::PLACES; ++place) {
        const Vec3 at = seat.seat_origin(place);
        // Taken is judged by position alone: a remote player nearer than TAKEN_M to the place
        // blocks it.
        const auto sits_there = [&](const auto& other) { return glm::distance(other.second.position(), at) < TAKEN_M; };
        if (!net || std::none_of(net->players.remote_players.begin(), net->players.remote_players.end(), sits_there)) return place;
    }
    return -1;
}

}  // namespace

void Benches::enter() {
    WorldInteract* interact = WorldInteract::of(this);
    // The flag keeps a second enter() from adding the step twice. It is set only once a
    // WorldInteract was found, so an enter() without one can be made good by a later one.
    if (!interact || std::exchange(_listening, true)) return;
    interact->offers.add_step(OfferStep::bench, [this]() -> std::optional<Offer> {
        const LocalPlayer* me = LocalPlayer::of(this);
        // other_meant() uses the local player without a check; it relies on the seat being null
        // here when there is none.
        const BenchSeat* seat = me && !me->is_sitting() && !me->is_driving() ? nearest() : nullptr;
        if (!seat || other_meant(*seat)) return {};
        return Offer{{"ui.offer.sit"}, [this] {
                         // Searched anew, since the place may have been taken after the offer was
                         // made. nearest() returns only seats with room, so free_place() does not
                         // give -1 here.
                         const BenchSeat* seat = nearest();
                         return seat && LocalPlayer::of(this)->try_sit(seat->seat_origin(free_place(*seat)), seat->seat_facing());
                     }};
    });
}

bool Benches::other_meant(const BenchSeat& seat) const {
    const Vec3 here = LocalPlayer::of(this)->position();
    const float meant = looked_at(*tree(), here, seat.world_position());
    // A mailbox counts only within its own reach and when it is looked at more than the bench; on
    // a tie the bench wins.
    for (Node* node : tree()->group(id("mailbox"))) {
        const auto* mailbox = dynamic_cast<Interactable*>(node);
        if (mailbox && glm::distance(here, mailbox->interact_position()) <= mailbox->interact_distance() &&
            looked_at(*tree(), here, mailbox->interact_position()) > meant)
            return true;
    }
    const PlotDoor* door = PlotDoor::nearest(*tree(), here);
    const GameNet* net = game_net_if_any(this);
    // Only a door on the player's own plot can take the key from the bench.
    return door && net && net->is_my_slot(door->building().slot_id()) &&
        looked_at(*tree(), here, door->building().world_position()) > meant;
}

BenchSeat* Benches::nearest() const {
    const LocalPlayer* me = LocalPlayer::of(this);
    BenchSeat* best = nullptr;
    float reach = BenchSeat::REACH_M;
    for (Node* node : tree()->group(id("bench"))) {
        auto* seat = dynamic_cast<BenchSeat*>(node);
        // A node that is no seat, or a missing player, gets exactly the present reach. That fails
        // the test below, so a null seat is not used there.
        const float away = seat && me ? glm::distance(me->position(), seat->world_position()) : reach;
        // The reach shrinks with each find, so the nearest one remains.
        if (away < reach && free_place(*seat) >= 0) reach = away, best = seat;
    }
    return best;
}

void add_benches(PlaceMakers& makers) {
    makers.attach("seat", "bench", [](const PlaceRow& row, Node3D& place) {
        for (const Json& p : (*row.whole)["places_list"].items()) {
            auto number = [&](size_t i) { return static_cast<float>(p[i].number()); };
            // Each entry holds x, z and the turn in degrees: [12, 5, 90] stands at (12, 0, 5),
            // turned by a quarter.
            place.add<BenchSeat>()->set_transform({{number(0), 0, number(1)}, from_yaw(radians(number(2))), Vec3(1)});
        }
    });
}
