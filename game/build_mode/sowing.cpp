/*
 * Beds wait in a queue and are sown one by one. sow() appends a bed with its ghost, begin() starts
 * the motion for the front bed and sets three countdowns, and frame() lets them run out: the
 * request leaves, then the next bed begins, then listeners hear that the figure is done. A bed
 * stays at the front until sow_first() takes it off, so begin() has to come first.
 */
#include "game/build_mode/sowing.h"

#include "game/common/session_service.h"
#include "game/player/local_player.h"
#include "rules/crops.h"
#include "session/plots.h"
#include "session/presence.h"
#include "session/profile.h"

#include <algorithm>

Sowing::Sowing() : Node3D("Sowing") {
    set_independent(true);
    join(id("sowing"));
    run_frames();
}

bool Sowing::waits(int slot_id, Cell cell) const {
    return std::any_of(_beds.begin(), _beds.end(), [&](const Bed& bed) { return bed.slot == slot_id && bed.cell == cell; });
}

void Sowing::sow(int slot_id, Id seed, const BuildSpot& spot) {
    if (waits(slot_id, spot.cell)) return;
    // What he chose here he also means at the next bed, by hand.
    if (CropCatalog::is_ground_crop_seed(seed)) game_net(this).profile.set_preferred_seed(seed);
    auto* ghost = add<PlacementGhost>();
    ghost->set_position(game_net(this).plot_origin(slot_id) + spot.position);
    ghost->set_yaw(spot.yaw);
    ghost->show(ThumbKind::seed, seed, true);
    _beds.push_back({slot_id, seed, spot.cell, ghost});
    // Just after a request has left, `_sown_in` is spent but the pause is not; frame() then starts
    // the next bed, so nothing begins here.
    if (_sown_in <= 0 && _pause_left <= 0) begin(_beds.front());
}

// The motion begins at the click; the request leaves when the hand gets there.
void Sowing::begin(const Bed& bed) {
    constexpr float LEAST_S = 0.05f, WITHOUT_CLIP_S = 1.5f;
    const char* clip = CropCatalog::is_ground_crop_seed(bed.seed) ? "Farm_ScatteringSeeds" : "Farm_PlantSeed";
    auto* player = above<LocalPlayer>();
    if (bed.ghost) player->turn_to(bed.ghost->world_position());
    const float length = player->figure().play_action(clip);
    game_net(this).presence.broadcast_action(clip);
    _sown_in = length > LEAST_S ? length : WITHOUT_CLIP_S;
    _pause_left = _sown_in + 0.05f;
    // Outlasts the pause by 0.05 s, so a waiting bed renews it in begin() before it runs out, and
    // at_work() stays true from bed to bed.
    _figure_left = _sown_in + 0.1f;
    began_or_ended.emit();
}

void Sowing::sow_first() {
    // A copy, because pop_front() destroys the element that a reference would point to.
    const Bed bed = _beds.front();
    _beds.pop_front();
    if (bed.ghost) bed.ghost->free();
    GameNet* net = game_net_if_any(this);
    if (!net) return;
    if (CropCatalog::is_ground_crop_seed(bed.seed)) net->plots.action_sow(bed.slot, bed.seed, bed.cell.cell_x, bed.cell.cell_y);
    else net->plots.plant_tree(bed.slot, bed.cell.cell_x, bed.cell.cell_y, bed.seed);
}

void Sowing::frame(float delta_s) {
    if (_sown_in > 0 && (_sown_in -= delta_s) <= 0) sow_first();
    if (_pause_left > 0 && (_pause_left -= delta_s) <= 0 && !_beds.empty()) begin(_beds.front());
    if (_figure_left > 0 && (_figure_left -= delta_s) <= 0) began_or_ended.emit();
}
