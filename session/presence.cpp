/*
 * Decides when the player's pose goes to the server and what goes with it. poll counts down and,
 * once the interval is over, takes a pose from source, has worth_sending compare it with the last
 * one sent and hands it to send_presence. A new action, song or talking state is stored and clears
 * that last pose, so the next usable pose is sent even if the player stands still. Appearance and
 * gear go along only after a change or a reset.
 */
#include "session/presence.h"

#include "rules/map.h"
#include "rules/own_player.h"
#include "session/game_net.h"
#include "session/line.h"

namespace {
constexpr double INTERVAL_S = 0.18;
constexpr float MOVED_M = 0.05f, SANK_M = 0.02f, TURNED = 0.03f, DIVED = 0.08f, LEANED = 0.15f;
}  // namespace

void PresenceSender::broadcast_action(const std::string& clip) {
    _action_clip = clip;
    // The clip name stays in later records, so only the number shows that the same clip was
    // started again.
    ++_action_seq;
    force_presence_now();
}

void PresenceSender::set_creator_sing(const std::string& state) {
    _creator_sing = state;
    force_presence_now();
}

void PresenceSender::set_voice_talking(bool on) {
    if (on == _voice_talking) return;
    _voice_talking = on;
    force_presence_now();
}

void PresenceSender::force_presence_now() {
    // Both steps are needed: without a last pose worth_sending agrees to any pose, and a zero
    // countdown keeps poll from waiting.
    _last.reset();
    _left = 0;
}

void PresenceSender::reset() {
    _look_sent = false;
    force_presence_now();
}

void PresenceSender::poll(double delta_s) {
    if (!_net.is_online()) return;
    _left -= delta_s;
    if (_left > 0) return;
    // Restarted before the checks, so a missing or unchanged pose costs another full interval.
    _left = INTERVAL_S;
    PlayerPose pose;
    if (!source || !source->player_pose(pose) || !finite(pose.position) || !finite(pose.rot_y) || !worth_sending(pose)) return;
    // Kept only for a pose that is sent, so slow drift adds up: at 0.02 m per interval the third
    // one passes 0.05 m.
    _last = pose;
    const std::string_view vehicle = pose.vehicle_id.text();
    // Only a tractor or harvester on the player's own plot names a slot; otherwise -1 is passed
    // and send_presence leaves slot_id unset.
    const bool machine = pose.in_vehicle && (vehicle.starts_with("tractor") || vehicle.starts_with("harvester"));
    const int slot_id = machine ? MC::slot_at_world(pose.position) : -1;
    send_presence(pose, slot_id >= 0 && slot_id == _net.my_slot() ? slot_id : -1);
}

bool PresenceSender::worth_sending(const PlayerPose& pose) const {
    if (!_last || pose.sprinting || pose.jumping || pose.falling || pose.swimming) return true;
    const PlayerPose& last = *_last;
    // One more record goes out after such a state ends, so that the end itself is sent.
    if (last.sprinting || last.jumping || last.falling || last.swimming) return true;
    if (pose.field_work != last.field_work || pose.hitch_id != last.hitch_id) return true;
    if (std::fabs(pose.dive_pitch - last.dive_pitch) >= DIVED || std::fabs(pose.strafe_lean - last.strafe_lean) >= LEANED) return true;
    const Vec3 way = pose.position - last.position;
    // A drop of 0.03 m is enough by itself, although the whole way is under 0.05 m.
    return glm::dot(way, way) >= MOVED_M * MOVED_M || std::fabs(way.y) >= SANK_M ||
        std::fabs(angle_difference(last.rot_y, pose.rot_y)) >= TURNED;
}

void PresenceSender::send_presence(const PlayerPose& pose, int plot_slot_id) {
    if (!_net.is_online()) return;
    const OwnPlayer& me = _net.me;
    Presence record;
    record.position = pose.position;
    record.rot_y = pose.rot_y;
    record.in_vehicle = pose.in_vehicle;
    record.talking = _voice_talking;
    record.swimming = pose.swimming;
    if (pose.swimming) {
        record.dive_pitch = pose.dive_pitch;
    } else {
        record.sprinting = pose.sprinting;
        record.jumping = pose.jumping;
        record.falling = pose.falling;
        if (!pose.in_vehicle) record.strafe_lean = clamp(pose.strafe_lean, -1.0f, 1.0f);
    }
    if (pose.in_vehicle) {
        record.vehicle_id = pose.vehicle_id;
        record.vehicle_steer = pose.vehicle_steer;
        record.field_work = pose.field_work;
        record.hitch_id = pose.hitch_id;
    }
    record.action_clip = _action_clip;
    record.action_seq = _action_seq;
    record.creator_sing = _creator_sing;
    record.character_gender = me.character_gender;
    if (!_look_sent || me.character_gender != _sent_gender || !(me.appearance == _sent_appearance) || !(me.equipped_gear == _sent_gear)) {
        _look_sent = true;
        _sent_gender = me.character_gender;
        record.appearance = _sent_appearance = me.appearance;
        record.equipped_gear = _sent_gear = me.equipped_gear;
    }
    if (plot_slot_id >= 0) record.slot_id = plot_slot_id;
    _net.line.send(Ask::presence, record);
}
