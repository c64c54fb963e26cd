/*
 * Keeps avatars for the remote players the session knows. Signals only note ids; once a frame
 * update() turns them into avatars made, refreshed or freed, and then every avatar glides and gets
 * its rate of animation from where it stands in the picture. Stepping aside and the choice of feet
 * both read that rate, so choose_feet() runs after the loop that sets it.
 */
#include "game/social/remote_players.h"

#include "base/flat.h"
#include "engine/render/camera3d.h"
#include "game/common/session_service.h"
#include "game/player/local_player.h"
#include "game/social/avatar.h"
#include "session/players.h"

#include <algorithm>

namespace {

constexpr float FOOT_IK_REFRESH_SEC = 0.25f;
constexpr float SHOULDERS_M = 0.65f, SAME_FLOOR_M = 1;

}  // namespace

// What of the world is in the picture. Its width is not known here: the widest screens are assumed.
struct RemotePlayers::View {
    const Camera3D* camera;
    Vec3 eye{0};
    Mat4 to_eye{1};
    float wide = 0, high = 0;

    explicit View(const Camera3D* c) : camera(c) {
        if (!camera) return;
        eye = camera->world_position();
        to_eye = camera->view_matrix();
        high = std::tan(camera->angle / 2);
        wide = high * 2.4f;
    }
    bool sees(const Vec3& feet) const {
        constexpr float RADIUS = 1.6f;
        if (!camera) return true;
        const Vec3 p = transform_point(to_eye, feet + Vec3(0, 1, 0));
        // Tests a ball of 1.6 m, 1 m above the feet, against the edges of the picture; the camera
        // looks along -z. With an angle of 90 degrees high is 1 and wide 2.4, so 10 m ahead |y|
        // may reach 10 + 1.6 * 2 = 13.2 and |x| 24 + 1.6 * 3.4 = 29.44. The margin is wider than
        // the ball needs, so in doubt a figure is seen.
        return p.z < RADIUS && std::fabs(p.x) < -p.z * wide + RADIUS * (1 + wide) && std::fabs(p.y) < -p.z * high + RADIUS * (1 + high);
    }
    float distance(const Vec3& feet) const { return glm::distance(eye, feet); }
};

RemotePlayers::RemotePlayers() : Node3D("RemotePlayers") {
    join(id("shows_people"));
    run_frames();
}

void RemotePlayers::ready() {
    GameNet* net = game_net_if_any(this);
    if (!net) return;
    net->players.remote_player_changed.connect(this, &RemotePlayers::mark);
    _all_changed = true;
}

Avatar* RemotePlayers::avatar(int64_t user_id) const {
    const auto found = _avatars.find(user_id);
    return found == _avatars.end() ? nullptr : found->second;
}

Node3D* RemotePlayers::person(int64_t user_id) const { return avatar(user_id); }

void RemotePlayers::mark(int64_t user_id) {
    // Outside the tree no ids pile up: one flag stands for them all.
    if (user_id == 0 || !inside()) _all_changed = true;
    else _changed.push_back(user_id);
}

void RemotePlayers::update(GameNet& net) {
    if (std::exchange(_all_changed, false)) {
        _changed.clear();
        for (const auto& [user_id, player] : net.players.remote_players) _changed.push_back(user_id);
        // Those who left are no longer in the session's list and are found only by their avatars.
        for (const auto& [user_id, avatar] : _avatars)
            if (!net.players.remote_players.contains(user_id)) _changed.push_back(user_id);
    }
    if (_changed.empty()) return;
    std::sort(_changed.begin(), _changed.end());
    _changed.erase(std::unique(_changed.begin(), _changed.end()), _changed.end());
    // A crowd that comes at once is dressed as far as a frame has time for it.
    std::vector<int64_t> later;
    int came = 0;
    for (int64_t user_id : _changed) {
        const bool comes = !_avatars.contains(user_id);
        // The first newcomer is made even when the frame has no time left, so a crowd keeps coming
        // in. Players who already have an avatar are never put off; the rest stay in _changed for
        // the next frame.
        if (comes && came > 0 && !tree()->has_time()) later.push_back(user_id);
        else update_one(net, user_id);
        came += comes;
    }
    _changed = std::move(later);
}

void RemotePlayers::update_one(GameNet& net, int64_t user_id) {
    const auto player = net.players.remote_players.find(user_id);
    Avatar* there = avatar(user_id);
    if (player == net.players.remote_players.end()) {
        // The map holds a plain pointer, so the entry has to go together with the figure.
        if (there) there->free();
        _avatars.erase(user_id);
        return;
    }
    if (!there) there = _avatars[user_id] = add<Avatar>(player->second);
    there->show(player->second);
}

void RemotePlayers::frame(float delta_s) {
    if (GameNet* net = game_net_if_any(this)) update(*net);
    const View view(Camera3D::current_of(*tree()));
    const uint64_t turn = tree()->frame_number();
    const LocalPlayer* me = LocalPlayer::of(this);
    for (const auto& [user_id, avatar] : _avatars) {
        avatar->glide(delta_s);
        // This is still the rate of the frame before; the new one is set below. Only figures at
        // full rate step aside.
        if (avatar->anim_tick() == 1) avatar->step_aside(room_beside_others(*avatar, me), delta_s);
        const Vec3& feet = avatar->position();
        const bool seen = !avatar->in_vehicle() && view.sees(feet);
        avatar->set_anim_tick(!seen ? 0 : view.camera && view.distance(feet) > anim_far_range ? anim_far_div : 1);
        avatar->animate(delta_s, turn);
    }
    _refresh_s -= delta_s;
    if (_refresh_s > 0) return;
    _refresh_s = FOOT_IK_REFRESH_SEC;
    choose_feet(view);
}

// People walk through one another, and all stop where the guide or a counter wants them: there each is shown beside the
// others. Whoever has the higher number gives way.
Vec3 RemotePlayers::room_beside_others(const Avatar& one, const LocalPlayer* me) const {
    Vec3 aside(0);
    const auto keep_off = [&](const Vec3& other) {
        const Vec3 way = one.place() + aside - other;
        // Two people on the very same spot have no direction between them, so the number gives
        // one: user 1002 goes off at 2 * 2.4 = 4.8 radians, the same in every frame.
        const float away = glm::length(xz(way)), any = static_cast<float>(one.user_id() % 1000) * 2.4f;
        if (away >= SHOULDERS_M || std::fabs(way.y) > SAME_FLOOR_M) return;
        const Vec3 off = away > 0.01f ? Vec3(way.x, 0, way.z) / away : Vec3(std::cos(any), 0, std::sin(any));
        // The pushes so far are already part of the way measured. Someone 0.25 m beside another is
        // moved by the missing 0.40 m.
        aside += off * (SHOULDERS_M - away);
    };
    if (me && !me->is_driving()) keep_off(me->world_position());
    for (const auto& [user_id, other] : _avatars)
        if (user_id < one.user_id() && !other->in_vehicle()) keep_off(other->position());
    return aside;
}

void RemotePlayers::choose_feet(const View& view) {
    std::vector<std::pair<float, Avatar*>> near;
    for (const auto& [user_id, avatar] : _avatars)
        if (const float distance = view.distance(avatar->position()); view.camera && avatar->anim_tick() > 0 && distance <= foot_ik_range)
            near.emplace_back(distance, avatar);
    // A maximum below 0 counts as 0 and turns the feet of all off.
    const size_t count = std::min(near.size(), static_cast<size_t>(std::max(foot_ik_max, 0)));
    std::partial_sort(near.begin(), near.begin() + static_cast<std::ptrdiff_t>(count), near.end());
    near.resize(count);
    const auto chosen = [&](const Avatar* avatar) {
        return std::any_of(near.begin(), near.end(), [&](const auto& n) { return n.second == avatar; });
    };
    for (const auto& [user_id, avatar] : _avatars) {
        const bool on = avatar->anim_tick() > 0 && chosen(avatar);
        // The loop goes through all avatars, so one who fell out of the choice is switched off
        // here.
        if (on == avatar->has_foot_ik) continue;
        avatar->has_foot_ik = on;
        avatar->visual().set_foot_ik(on);
    }
}
