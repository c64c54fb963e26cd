/*
 * Puts a figure at dealer places and lets it react to how far away the local player is. Each frame
 * measures the distance, stops the animation beyond SEEN_M, and within ENGAGES_M turns the figure
 * to the player and lets it talk.
 */
#include "game/town/dealer_npc.h"

#include "engine/resources/places.h"
#include "game/player/figure.h"
#include "game/player/local_player.h"

constexpr float ENGAGES_M = 8, SEEN_M = 70;

void add_dealer(PlaceMakers& makers) {
    makers.attach("service", "dealer", [](const PlaceRow&, Node3D& place) { place.add<DealerNpc>(); });
}

DealerNpc::DealerNpc() : Node3D("DealerNpc"), _figure(add<PlayerVisual>()) {
    _figure->apply_character_gender(Gender::male);
    _figure->apply_gear({.shirt = id("shirt_plaid"), .pants = id("pants_brown"), .shoes = id("shoes_work")});
    run_frames();
}

void DealerNpc::ready() { _figure->reset_facing(Vec3(world_matrix()[2])); }

void DealerNpc::frame(float) {
    const LocalPlayer* player = LocalPlayer::of(this);
    const Vec3 way = player ? player->world_position() - world_position() : Vec3(INFINITY);
    // Without a player the distance is infinite, so the frame ends before `way` is used.
    const float away = player ? glm::length(way) : INFINITY;
    _figure->set_anim_tick(away <= SEEN_M ? 1 : 0);
    if (away > SEEN_M) return;
    // Acts only when the state changes; otherwise the talk would be started again each frame.
    if (const bool near = away <= ENGAGES_M; near != _engaged) {
        _engaged = near;
        if (near) _figure->play_action("Talk", true);
        else _figure->clear_action();
    }
    // The height is left out, so he turns level even to someone standing higher or lower.
    _figure->set_locomotion({.face_dir = _engaged ? Vec3(way.x, 0, way.z) : Vec3(0), .move_speed = 0});
}
