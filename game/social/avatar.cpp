/*
 * Turns the records told about another player into a figure that glides, dresses, swims, climbs
 * and sits. show() compares each new record with the last one and keeps it; glide() then moves the
 * place and leaves the frame's way in _moved. animate() reads that way, so it belongs after
 * glide() in a frame, and it works out climbing and sitting, which no record tells. The true place
 * and the sideways shift are kept apart, and only their sum is given to the node.
 */
#include "game/social/avatar.h"

#include "engine/scene/scene_tree.h"
#include "game/common/bench_seat.h"
#include "game/common/ladder_zone.h"
#include "game/effects/ground_dust.h"
#include "game/effects/hit_feedback.h"
#include "game/effects/sfx.h"
#include "game/player/creator_sing.h"
#include "game/social/voice_talk_tag.h"
#include "game/vehicles/vehicle_look.h"

namespace {

constexpr float MOVE_EPS = 0.35f, SPRINT_SPEED = 7.3f;
constexpr float ROOF_UNDER_NAME = 1.6f;
constexpr float TORSO = 0.9f, LADDER_REACH = 0.15f, FIRST_RUNG = 0.25f, SEAT_M = 0.1f;
const Box3 TRUNK{{-0.25f, 0, -0.25f}, {0.25f, 1.8f, 0.25f}};         // slender: who stands beside somebody hides nothing of him
const Box3 TRUNK_SEATED{{-0.25f, 0, -0.25f}, {0.25f, 1.1f, 0.25f}};  // over him one sees who sits beyond
constexpr uint64_t LOOKS_AGAIN = 60;                                 // frames

}  // namespace

Avatar::Avatar(const RemotePlayer& player) : Node3D("RemotePlayer_" + std::to_string(player.user_id)), _user_id(player.user_id) {
    _visual = add<PlayerVisual>();
    _dust = add<GroundDustFx>();
    _visual->apply_character_gender(player.character_gender);
    _visual->give_way_with(*this, TRUNK);
}

void Avatar::show(const RemotePlayer& player) {
    // A result of 0 from go_to() means no glide: the place is taken over at once. The first record
    // always goes through here, even if it tells the target the glide already has.
    if (const Vec3 told = player.position(); told != _glide.target() || _fresh)
        if (_glide.go_to(told, _place) == 0) set_position((_place = told) + _aside);
    // Both comparisons need the old record, as do dress() and act(), so _now is overwritten only
    // after them; name_him() reads the new one and comes last.
    const bool speaks_anew = _fresh || player.username != _now.username || player.talking != _now.talking;
    const bool moves_over = player.in_vehicle != _now.in_vehicle || player.vehicle_id != _now.vehicle_id;
    dress(player);
    act(player);
    _now = player;
    _fresh = false;
    // Who drives is seen in his vehicle, and named over it.
    _visual->set_visible(!player.in_vehicle);
    if (moves_over || speaks_anew) name_him();
}

// A model that is not loaded yet has a drawn height of 0. The collision box serves until then, and
// _measures makes glide() ask again each frame.
void Avatar::name_him() {
    const auto* vehicle = _now.in_vehicle ? VehicleCatalog::get_def(_now.vehicle_id) : nullptr;
    const float drawn = vehicle ? drawn_height(*vehicle) : 0;
    _measures = vehicle && drawn <= 0;
    // The higher of box and model counts: 2.4 and 3.1 raise the name by 3.1 - 1.6 = 1.5, while a
    // vehicle 1.2 high gives 0.
    _raised = vehicle ? std::max(std::max(vehicle->collision_size.y, drawn) - ROOF_UNDER_NAME, 0.0f) : 0;
    VoiceTalkTag::apply(this, _now.username, _now.talking, _raised);
}

void Avatar::dress(const RemotePlayer& player) {
    _visual->apply_character_gender(player.character_gender);
    if (_fresh || player.equipped_gear != _now.equipped_gear) {
        _visual->apply_gear(player.equipped_gear);
        _visual->apply_tool(player.equipped_gear.tool);
    }
    if (_fresh || player.appearance != _now.appearance) _visual->apply_appearance(player.appearance);
}

void Avatar::act(const RemotePlayer& player) {
    // The number tells one action from the next: a record that repeats it does not play the clip
    // again, and 0 plays nothing.
    if (player.action_seq > 0 && player.action_seq != _now.action_seq && !player.action_clip.empty()) {
        _visual->play_action(player.action_clip);
        // Sound and chips wait until the tool lands. The kind of tool is fixed when the swing
        // starts, but the place and direction of the chips are read when the delay is over.
        if (player.action_clip == "TreeChopping" || player.action_clip == "Mining")
            after(REMOTE_HIT_DELAY_SEC, [this, on_stone = player.equipped_gear.tool == id("tool_pickaxe")] {
                play_sfx(*this, on_stone ? SFX_PICK_AFAR : SFX_HAMMER_AFAR);
                (on_stone ? StoneChipFx::spawn : WoodChipFx::spawn)(
                    this, WoodChipFx::in_front_of(position(), Vec3(_visual->world_matrix()[2])), false);
            });
    }
    if (player.creator_sing != _now.creator_sing) CreatorSingFx::apply(this, player.creator_sing);
}

void Avatar::glide(float delta_s) {
    // The definition is not tested for null here, because name_him() sets _measures only after
    // finding it. Whatever changes the vehicle in _now must therefore call name_him() again.
    if (_measures && drawn_height(*VehicleCatalog::get_def(_now.vehicle_id)) > 0) name_him();
    _moved = _glide.move(_place, delta_s);
    // _moved is already written, so animate() also learns of a frame without movement.
    if (_moved == Vec3(0)) return;
    _place += _moved;
    set_position(_place + _aside);
}

void Avatar::step_aside(const Vec3& wanted, float delta_s) {
    // Whoever walks, rides, swims, climbs or sits is led back to his true place; a shift would
    // take him off the ladder or the bench.
    const bool stands = _rests && !_now.in_vehicle && !_now.swimming && !_climbs && !_visual->is_sitting();
    const Vec3 to = stands ? wanted : Vec3(0);
    if (to == _aside) return;
    // At 60 frames a second each frame covers 1 - exp(-0.1), about a tenth of what is left. Below
    // 0.002 it lands exactly, so that the comparison above can end the work.
    _aside = glm::distance(to, _aside) < 0.002f ? to : lerp(_aside, to, 1 - std::exp(-delta_s * 6));
    set_position(_place + _aside);
}

void Avatar::set_anim_tick(int divider) {
    if (divider == _tick) return;
    _tick = divider;
    _waiting_s = 0;
    _visual->set_anim_tick(divider);
    // At 0 animate() returns before it reaches the dust, so the dust is told here that the feet
    // rest.
    if (divider == 0) _dust->set_foot_motion(position(), 0, false);
}

// Nobody tells who climbs, but who hangs in the air at a ladder does. Only a way up or down begins it.
const LadderZone* Avatar::climbed() const {
    // Height must change to begin a climb, but not to go on with one: _climbs still holds the last
    // frame's answer, and whoever pauses on the rungs stays on them.
    if (_now.swimming || _now.jumping || _now.falling || (!_climbs && std::fabs(_moved.y) < 1e-4f)) return nullptr;
    for (const Node* node : tree()->group(id("ladder")))
        if (const auto* ladder = dynamic_cast<const LadderZone*>(node); ladder &&
            ladder->contains(_place + Vec3(0, TORSO, 0), LADDER_REACH) && _place.y > ladder->climb_feet_y_range().low + FIRST_RUNG)
            return ladder;
    return nullptr;
}

// Nor does anybody tell who sits, but nobody else is just where one sits on a bench.
const BenchSeat* Avatar::bench() const {
    // Measured from the true place, not from where he is shown.
    for (const Node* node : tree()->group(id("bench")))
        if (const auto* seat = dynamic_cast<const BenchSeat*>(node))
            for (int place = 0; place < BenchSeat::PLACES; ++place)
                if (glm::distance(seat->seat_origin(place), _place) < SEAT_M) return seat;
    return nullptr;
}

void Avatar::animate(float delta_s, uint64_t turn) {
    // Beats that come late must not make the legs stop and start.
    const Vec3 over_ground(_moved.x, _now.swimming ? _moved.y : 0, _moved.z);
    const float length = glm::length(over_ground);
    // At 60 frames a second about a fifth of the difference is taken over each frame. This runs
    // before the test of _tick, so the speed is current when an unseen figure is animated again.
    _speed = lerp(_speed, length / std::max(delta_s, 0.0001f), 1 - std::exp(-delta_s * 14));
    if (_tick == 0) return;
    if (_tick > 1) {
        _waiting_s += delta_s;
        // The user id spreads the work: with a divider of 4, user 8 moves on turn 0 and user 9 on
        // turn 3. The time saved up is handed over whole, so the clip keeps its pace.
        if ((turn + static_cast<uint64_t>(_user_id)) % static_cast<uint64_t>(_tick) == 0)
            _visual->advance_anim(std::exchange(_waiting_s, 0.0f));
    }
    // A dance keeps its pose: sitting, climbing and locomotion stay as they were until it ends.
    if (_visual->is_creator_dancing()) return;

    // A bench may come after whoever sits on it, with its farm.
    const bool rested = std::exchange(_rests, _moved == Vec3(0));
    // Benches are searched in the first frame of rest, then on one turn in 60: for user 7 on turns
    // 53, 113 and so on.
    if (!_rests) _visual->end_sit();
    else if (!_visual->is_sitting() && (!rested || (turn + static_cast<uint64_t>(_user_id)) % LOOKS_AGAIN == 0))
        if (const BenchSeat* seat = bench()) {
            _visual->reset_facing(seat->seat_facing());
            _visual->start_sit();
        }
    // The box changes only when sitting begins or ends.
    if (const bool sits = _visual->is_sitting(); std::exchange(_sits, sits) != sits)
        _visual->give_way_with(*this, sits ? TRUNK_SEATED : TRUNK);
    if (_sits) return;

    const LadderZone* ladder = climbed();
    // Stored after the call, since climbed() asks whether he was climbing before.
    _climbs = ladder != nullptr;
    Locomotion now{.face_dir = {std::sin(_now.rot_y), 0, std::cos(_now.rot_y)}};
    if (_now.swimming) {
        now.swimming = true;
        now.dive_pitch = _now.dive_pitch;
        // A steep enough dive counts as swimming on even without speed, and then moves at 2.4 at
        // least.
        now.moving = _speed > MOVE_EPS * 0.6f || std::fabs(_now.dive_pitch) > 0.15f;
        now.move_speed = now.moving ? std::max(_speed, 2.4f) : 0;
    } else if (ladder) {
        now.climbing = true;
        // _speed leaves height out on land, so the climb is measured by itself: 0.03 up in a
        // sixtieth of a second is 1.8.
        now.move_speed = std::fabs(_moved.y) / std::max(delta_s, 0.0001f);
        now.moving = now.move_speed > MOVE_EPS;
    } else {
        // Records may tell the same jump for many frames; only the change to jumping starts it.
        if (_now.jumping && !_jumped) _visual->start_jump();
        _jumped = _now.jumping;
        now.moving = _speed > MOVE_EPS || _now.sprinting;
        now.sprinting = _now.sprinting;
        now.airborne = _now.jumping || _now.falling;
        now.falling = _now.falling;
        now.strafe_lean = _now.strafe_lean;
        // A sprinter runs at 7.3 or more even while the smoothed speed is still rising.
        now.move_speed = _now.sprinting ? std::max(_speed, SPRINT_SPEED) : _speed;
    }
    // The smoothed speed outlasts the movement, so this frame's length is tested too before
    // dividing by it. Without a way to follow, the told rotation stays.
    if (ladder) now.face_dir = -ladder->face_out();
    else if (_speed > MOVE_EPS && length > 0.001f) now.face_dir = {over_ground.x / length, 0, over_ground.z / length};
    _visual->set_locomotion(now);
    _dust->set_foot_motion(position(), _speed, !now.airborne && !now.swimming && !now.climbing, now.sprinting);
    if (std::exchange(_in_step, false)) {
        // Those who arrive together do not breathe together.
        ClipPlayer& clips = _visual->rig()->clips();
        // User 1003 starts at 3 * 0.77 = 2.31, which in a clip of 2 seconds is 0.31. The lower
        // limit of 0.1 keeps fmod from dividing by zero.
        clips.jump_to(std::fmod(static_cast<float>(_user_id % 1000) * 0.77f, std::max(clips.length(), 0.1f)));
    }
}
