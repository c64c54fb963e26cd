#include "game/player/orbit_camera.h"

#include "base/flat.h"
#include "base/random.h"
#include "engine/gui/gui.h"
#include "engine/physics/physics_world.h"
#include "engine/scene/scene_tree.h"
#include "engine/terrain/terrain_view.h"
#include "game/program_services/touch_input.h"
#include "game/ui_kit/display_settings.h"
#include "game/ui_kit/game_ui_state.h"

namespace {

constexpr float DEFAULT_PITCH = 32, UPRIGHT_PITCH = 22, DIG_MIN_PITCH = -70, DIG_MAX_PITCH = 80;
constexpr float DIG_CAM_BACK = 2.3f, DIG_CAM_SIDE = 0.55f, DIG_CAM_UP = 0.55f;
constexpr float SPEED_REF = 7.3f, FOV_SPEED_ADD = 6, DIST_SPEED_ADD = 0.8f, POS_DRAG_RATE = 7, SPEED_DEAD_ZONE = 0.12f;
constexpr float TRAUMA_DECAY = 1.5f;
const Vec3 MAX_SHAKE_OFFSET{0.35f, 0.28f, 0.2f}, MAX_SHAKE_ROT_DEG{3.5f, 4, 5};
constexpr float TURN_HOLDS_S = 1.5f;        // after a turn by hand the view stays for so long
constexpr float ROOM_RETURNS_PER_S = 1.2f;  // how fast it moves out again, as a share of the whole way
constexpr float AHEAD_S = 0.45f;            // so early it begins to come in before what will soon be in the way ...
constexpr float COMES_IN_PER_S = 2.4f;      // ... and does so as fast as this
constexpr float UPRIGHT_RISE = 0.12f;       // how far above whom it follows it looks, for each metre between them
constexpr float BUILDER_RISE = -0.18f;      // ... and whom it follows while he builds
constexpr float STILL_RISES_M = 0.05f;
constexpr float OVER_WALL = 0.8f;   // a driver's view rises by so much of what a wall behind him takes from its distance
constexpr float NEAREST_M = 0.35f;  // of the way to whom it follows
constexpr float BEHIND_M = 1.7f;    // with less room behind the player the view rises over his head ...
constexpr float ABOVE_M = 1.95f;    // ... up to this
constexpr float EYES_M = 1.62f;
constexpr float SURFACE_M = 0.6f;                // from where a diver's view may be to where it is clear of the water again
constexpr float HIDES_M = 0.6f, SHOWS_M = 0.7f;  // from his eyes: nearer he would fill the picture
constexpr float WIDER_FROM_ABOVE = 8;            // degrees, for what stands before him
constexpr float OVER_HEAD_PROBE_M = 0.2f;        // nearer to a wall the picture's corners would see through it
constexpr float BESIDE_WALL_PROBE_M = 0.22f;     // of whoever walks out of doors: his shoulders keep him further off
constexpr float SLENDER_M = 0.3f;                // what is passed on both sides at this distance counts as a post
constexpr float SLENDER_SHARE = 0.7f;            // a post beyond this share of the way stands too close before the eye

float toward(float from, float to, float rate, float delta_s) { return lerp(from, to, clamp(delta_s * rate, 0.0f, 1.0f)); }
float noise(float x, float y) { return smooth_noise(1337, x * 0.85f, y * 0.85f); }

}  // namespace

OrbitCamera::OrbitCamera(Node3D* target, std::string name) : Camera3D(std::move(name)), _target(target), _base_angle(angle) {
    set_independent(true);
    run_frames(true, 40);  // after whoever moves the target
}

void OrbitCamera::enter() {
    if (auto* settings = tree()->service<DisplaySettings>()) {
        _auto_follow = settings->camera_auto_follow;
        settings->camera_auto_follow_changed.disconnect(this);
        settings->camera_auto_follow_changed.connect(this, [this](bool on) {
            _auto_follow = on;
            if (on) return;
            _follow_rate = -1;
            _target_yaw = _yaw;
        });
        if (settings->is_thin_client()) far_m = settings->thin_camera_far();
    }
    if (auto* input = tree()->service<Input>())
        input->listen(InputStage::late, this, [this](const InputEvent& event) { return turn_by_mouse(event); });
    // There the way ahead would lie behind what fills the upper part.
    if (upright() && _target_pitch == DEFAULT_PITCH) _target_pitch = UPRIGHT_PITCH;
    make_current();
    snap_to_orbit();
}

void OrbitCamera::leave_tree() {
    if (auto* input = tree()->service<Input>()) input->stop_listening(this);
}

void OrbitCamera::add_trauma(float amount) { _trauma = clamp(_trauma + amount, 0.0f, 1.0f); }

void OrbitCamera::set_drive_framing(float distance, float focus_y) {
    _drives = true;
    _framing.distance = distance > 0.1f ? distance : OUTSIDE.distance;
    _framing.focus_y = focus_y >= 0 ? focus_y : OUTSIDE.focus_y;
    _distance = wished_distance();
}

bool OrbitCamera::upright() const {
    const Gui* gui = tree() ? tree()->service<Gui>() : nullptr;
    return gui && gui->size().x < gui->size().y;
}

// Between the edges of an upright phone a vehicle would hide the road.
float OrbitCamera::wished_distance() const {
    constexpr float UPRIGHT = 1.45f;
    return _framing.distance * (_drives && upright() ? UPRIGHT : 1);
}

void OrbitCamera::clear_drive_framing() {
    _drives = false;
    _framing = _inside ? INSIDE : OUTSIDE;
    _distance = _framing.distance;
}

void OrbitCamera::set_interior_framing(bool on) {
    if (on == _inside) return;
    _inside = on;
    clear_drive_framing();
}

void OrbitCamera::set_dig_aim_mode(bool on) {
    if (on == _dig_aim) return;
    _dig_aim = on;
    solid_layers = on ? LAYER_ROCKS : 0;  // he looks for what he could dig at
    _lowest = on ? DIG_MIN_PITCH : 8;
    _highest = on ? DIG_MAX_PITCH : 68;
    _target_pitch = clamp(_target_pitch, _lowest, _highest);
}

void OrbitCamera::turn(Vec2 amount) {
    _since_turn_s = 0;
    _follow_rate = -1;
    _target_yaw -= amount.x;
    _target_pitch = clamp(_target_pitch + amount.y, _lowest, _highest);
}

bool OrbitCamera::turn_by_mouse(const InputEvent& event) {
    const auto* touch = tree()->service<TouchInput>();
    if ((touch && touch->ui_active) || (turning_allowed && !turning_allowed())) return false;
    auto* input = tree()->service<Input>();
    if (event.is_press(MouseButton::right)) {
        if (!GameUIState::blocks_gameplay(*tree())) input->set_mouse_mode(MouseMode::captured);
        return false;
    }
    if (event.kind != RawEvent::Kind::mouse_move || !input->mouse_captured()) return false;
    const auto* settings = tree()->service<DisplaySettings>();
    turn(event.motion * DEGREES_PER_PIXEL * (settings ? settings->mouse_sensitivity : 1.0f));
    return true;
}

void OrbitCamera::turn_by_touch() {
    auto* touch = tree()->service<TouchInput>();
    if (!touch) return;
    const Vec2 delta = touch->consume_look_delta();
    if (glm::dot(delta, delta) >= 0.0001f && (!turning_allowed || turning_allowed())) turn(delta);
}

Vec3 OrbitCamera::orbit_offset() const {
    const float yaw = radians(_yaw), pitch = radians(_pitch);
    return Vec3(std::cos(pitch) * std::sin(yaw), std::sin(pitch), std::cos(pitch) * std::cos(yaw)) * _distance;
}

void OrbitCamera::frame(float delta_s) {
    if (!_target) return;
    _risen = std::fabs(_rise - _risen) < STILL_RISES_M ? _rise : toward(_risen, _rise, 8, delta_s);
    _focus = _target->world_position() + Vec3(0, _framing.focus_y + _risen, 0);
    _since_turn_s += delta_s;
    turn_by_touch();
    follow_speed(delta_s);
    if (!stays_put()) place(delta_s);
}

// What somebody builds before his own eyes moves them nowhere, or his next click would land elsewhere. Only he himself does.
bool OrbitCamera::stays_put() {
    constexpr float STILL_M = 0.01f, SETTLED_M = 0.001f, ROOM_M = 0.1f;
    const Vec3 offset = orbit_offset(), eye = position(), sees = eye + forward();
    const bool settled = glm::distance(std::exchange(_saw, sees), sees) < SETTLED_M;
    const bool still = glm::distance(_placed_for[0], _focus) < STILL_M && glm::distance(_placed_for[1], offset) < STILL_M;
    const bool builds = !_drives && GameUIState::keys_held(*tree()), built = std::exchange(_builds, builds);
    if (builds && built && settled && still && _trauma == 0 && world() && !PhysicsWorld::of(*this).touches(eye, ROOM_M, in_the_way()))
        return true;
    _placed_for[0] = _focus;
    _placed_for[1] = offset;
    return false;
}

void OrbitCamera::follow_speed(float delta_s) {
    const Vec3 now = _target->world_position();
    constexpr float PUT_ELSEWHERE = 80;  // m/s: nobody goes as fast
    float speed = flat_length(now - _previous) / std::max(delta_s, 0.0001f);
    if (speed < SPEED_DEAD_ZONE) speed = 0;
    _speed = toward(_speed, speed, 6, delta_s);
    _pace = lerp(_pace, speed > 0 && speed < PUT_ELSEWHERE ? flat(now - _previous) / std::max(delta_s, 0.0001f) : Vec3(0),
                 clamp(delta_s * 12, 0.0f, 1.0f));
    _previous = now;
    const float ratio = clamp(_speed / SPEED_REF, 0.0f, 1.0f);

    _distance = toward(_distance, wished_distance() + DIST_SPEED_ADD * ratio, 4, delta_s);
    const float wider = FOV_SPEED_ADD * ratio + WIDER_FROM_ABOVE * std::min(_over_head, 1.0f);
    angle = toward(angle, _base_angle + radians(wider), 4, delta_s);
    _drag = clamp(delta_s * (_since_turn_s < 0.15f ? 40 : lerp(5.0f, POS_DRAG_RATE, ratio)), 0.0f, 1.0f);
    _yaw = toward(_yaw, _target_yaw, _follow_rate > 0 ? lerp(1.5f, _follow_rate, ratio) : 8, delta_s);
    _pitch = toward(_pitch, _target_pitch, 8, delta_s);
}

void OrbitCamera::place(float delta_s) {
    if (_dig_aim || _drives) {
        _over_head = 0;
        _target->set_visible(true);
    }
    if (_dig_aim) return place_over_shoulder(delta_s);
    _offset = lerp(_offset, orbit_offset(), _drag);
    swing_off_wall(delta_s);
    Vec3 eye = keep_out_of_walls(_focus, _focus + from_yaw(radians(_swing)) * _offset, delta_s);
    _lift = toward(_lift, clamp(eye.y, _heights.lowest, _heights.highest) - eye.y, 9, delta_s);
    _drop = toward(_drop, lintel_drop(eye), 9, delta_s);
    eye.y = std::max(eye.y + _lift - _drop, _heights.lowest);
    // From within the surface one sees no water at all: beside a diver it passes at once, and stays below as long as he does.
    _dives = _heights.highest < INFINITY && (_dives || eye.y < _heights.highest + SURFACE_M);
    if (const float above = eye.y - _heights.highest; _dives && above > 0) {
        eye.y -= above;
        _lift -= above;
    }
    // Whoever drives would see little but his own roof: he looks down on it from higher up.
    const float over = _drives ? rise(eye, (1 - _free_share) * glm::length(_offset) * OVER_WALL).y : 0;
    _over = std::min(over, toward(_over, over, 6, delta_s));
    eye.y += _over;
    // On an upright phone whoever walks or drives is seen in the lower half, clear of map and rear camera; what one builds with
    // lies there.
    const float above = !upright() || (_inside && !_drives) ? 0 : GameUIState::keys_held(*tree()) ? BUILDER_RISE : UPRIGHT_RISE;
    _above = delta_s > 0 ? toward(_above, above, 8, delta_s) : above;
    set_position(eye);
    const float away = glm::distance(eye, _focus);
    look_at(_focus + Vec3(0, _above * away, 0));
    if (away > 0) sight = (_focus - eye) / away;
    if (!_drives) look_over_head(delta_s);
    look_past();
    lamps.indoors = _closed && stays_in_room() && !_drives;
    shake(delta_s);
}

// Close to a wall the way back along it is barred as soon as it leads a little into it: the view stands so far aside that it passes.
void OrbitCamera::swing_off_wall(float delta_s) {
    constexpr float BARRED = 0.3f, ENOUGH = 0.6f;  // shares of the way: before a wall right behind him no turn gains as much
    const bool may = !_drives && !_inside && world() && _risen == _rise && !GameUIState::keys_held(*tree());
    if (!may) _swings_to = 0;
    else if ((_free_share < BARRED || _swing != 0) && (delta_s == 0 || _looks_ahead)) {
        const auto room = [&](float aside) { return free_share(_focus, _focus + from_yaw(radians(aside)) * _offset); };
        const float side = _swings_to < 0 ? -1 : 1;  // it does not change sides without need
        const bool barred = room(0) < BARRED;
        _swings_to = 0;
        for (const float aside : {12.0f, -12.0f, 24.0f, -24.0f, 36.0f, -36.0f})
            if (barred && room(aside * side) > ENOUGH) {
                _swings_to = aside * side;
                break;
            }
    }
    _swing = delta_s > 0 ? toward(_swing, _swings_to, 6, delta_s) : _swings_to;
    if (std::fabs(_swing - _swings_to) < 0.1f) _swing = _swings_to;
}

// With a wall at his back no room is left behind the player. The view rises over him and keeps its direction, so that he still
// sees what he has before him. Where there is no room above him either, one looks through his eyes.
void OrbitCamera::look_over_head(float delta_s) {
    const Vec3 eye = position(), back = flat(eye - _focus);
    const float over = ABOVE_M * (1 - glm::dot(back, back) / (BEHIND_M * BEHIND_M));
    const float wished = std::min(over, _heights.highest - _focus.y);
    const bool close = _focus.y + wished > eye.y;
    const float room = close ? room_above(_focus) : ABOVE_M, soon = close ? room_above(soon_at(_focus)) : ABOVE_M;
    _room_above = std::min(room, delta_s > 0 ? toward(_room_above, soon, 6, delta_s) : soon);
    _over_head = std::max(_focus.y + std::min(_room_above, wished) - eye.y, 0.0f);
    if (_over_head > 0) {
        const Vec3 above(_focus.x, eye.y + _over_head, _focus.z);
        const float free = world() ? PhysicsWorld::of(*this).sweep(above, above + back, OVER_HEAD_PROBE_M, in_the_way()).share : 1;
        set_position(above + back * free);
    }
    const float from_eyes = glm::distance(position(), _focus + Vec3(0, EYES_M - _framing.focus_y, 0));
    _target->set_visible(from_eyes > (_target->visible() ? HIDES_M : SHOWS_M));
    if (!_target->visible()) turn_to_room();
}

// Seen from the side, who stands between door posts has room neither behind nor above him: the view turns to where there is
// some, unless the player has just turned it himself.
void OrbitCamera::turn_to_room() {
    constexpr float STILL_TURNS = 2, CLEAR_OF_POSTS = 12, ENOUGH = 0.6f;  // degrees; a share of the way
    if (!_auto_follow || _since_turn_s < TURN_HOLDS_S || std::fabs(_target_yaw - _yaw) > STILL_TURNS || GameUIState::keys_held(*tree()))
        return;
    const auto has_room = [&](float aside) { return free_share(_focus, _focus + from_yaw(radians(aside)) * _offset) > ENOUGH; };
    for (const float aside : {0.0f, 30.0f, -30.0f, 60.0f, -60.0f, 90.0f, -90.0f, 120.0f, -120.0f}) {
        if (!has_room(aside - CLEAR_OF_POSTS) || !has_room(aside + CLEAR_OF_POSTS)) continue;
        _follow_rate = -1;
        _target_yaw = _yaw + aside;
        return;
    }
}

float OrbitCamera::room_above(const Vec3& place) const {
    const Vec3 up(0, ABOVE_M, 0);
    return world() ? ABOVE_M * PhysicsWorld::of(*this).sweep(place, place + up, OVER_HEAD_PROBE_M, in_the_way()).share : ABOVE_M;
}

void OrbitCamera::place_over_shoulder(float delta_s) {
    const float yaw = radians(_yaw), pitch = radians(_pitch);
    const Vec3 forward(-std::sin(yaw), 0, -std::cos(yaw)), side = glm::normalize(glm::cross(forward, Vec3(0, 1, 0)));
    const Vec3 head = _focus + Vec3(0, DIG_CAM_UP, 0);
    const float lift = clamp(std::sin(pitch), -0.35f, 1.0f);
    set_position(keep_out_of_walls(head, head - forward * DIG_CAM_BACK + side * DIG_CAM_SIDE + Vec3(0, lift, 0), delta_s));
    look_at(position() + (forward * std::cos(pitch) - Vec3(0, std::sin(pitch), 0)) * 10.0f);
    sight.reset();
    look_past();
    shake(delta_s);
}

// What stands between the view and whom it follows gives way; what lies beyond him does not.
void OrbitCamera::look_past() { open_m = stays_in_room() ? -INFINITY : std::max(glm::distance(position(), _focus) - 0.5f, 0.01f); }

// Whoever builds there works on what the walls would hide.
bool OrbitCamera::stays_in_room() const { return _in_room && !GameUIState::keys_held(*tree()); }

BodyFilter OrbitCamera::in_the_way() const { return {stays_in_room() ? CAMERA_MASK | LAYER_TILE_FADES : CAMERA_MASK}; }

// A post, a lamp or the bar of a barrier hides so little that the view need not come in for it, unless it would stand in
// something there: a staircase, too, has posts.
bool OrbitCamera::is_slender(const Vec3& from, const Vec3& wished, const BodyFilter& filter) const {
    const Vec3 way = wished - from, aside = glm::cross(way, Vec3(0, 1, 0));
    if (glm::dot(aside, aside) < 1e-6f) return false;
    const PhysicsWorld& bodies = PhysicsWorld::of(*this);
    const auto passed_on_both_sides = [&](const Vec3& side) {
        const Vec3 step = glm::normalize(side) * SLENDER_M;
        return !bodies.ray(from + step, wished + step, filter) && !bodies.ray(from - step, wished - step, filter);
    };
    return (passed_on_both_sides(aside) || passed_on_both_sides(glm::cross(aside, way))) && !bodies.touches(wished, _framing.probe, filter);
}

// Right behind a bench or a table the way to his body is barred, and over it one sees all but the legs.
bool OrbitCamera::looks_over(const Vec3& from, const Vec3& wished) const {
    constexpr float HIGHER_M = 0.6f;
    return !_drives && free_share(from + Vec3(0, HIGHER_M, 0), wished) == 1;
}

// In a doorway the way to his body is free while the lintel right behind him hides the head: from so far down one sees it.
float OrbitCamera::lintel_drop(const Vec3& eye) const {
    constexpr float HEAD_M = 1.9f, CLOSE_M = 1.7f, STEP_M = 0.2f, ROOM_M = 0.15f;
    if (_drives || !world()) return 0;
    const PhysicsWorld& bodies = PhysicsWorld::of(*this);
    const BodyFilter solid{CAMERA_MASK | LAYER_TILE_FADES};
    const Vec3 head = _focus + Vec3(0, HEAD_M - _framing.focus_y, 0);
    const BodyHit lintel = bodies.ray(head, eye, solid);
    if (!lintel || glm::distance(head, lintel.point) > CLOSE_M) return 0;
    for (float drop = STEP_M; eye.y - drop > _focus.y; drop += STEP_M)
        if (const Vec3 lower = eye - Vec3(0, drop, 0); !bodies.ray(head, lower, solid) && !bodies.touches(lower, ROOM_M, solid))
            return drop;
    return 0;
}

// As far up as there is room: under a staircase there is little.
Vec3 OrbitCamera::rise(const Vec3& eye, float wished_m) const {
    const Vec3 up(0, wished_m, 0);
    return wished_m > 0 && world() ? up * PhysicsWorld::of(*this).sweep(eye, eye + up, _framing.probe / 2, in_the_way()).share : up;
}

float OrbitCamera::free_share(const Vec3& from, const Vec3& wished) const {
    const BodyHit hit = PhysicsWorld::of(*this).sweep(from, wished, _drives || _inside ? _framing.probe : BESIDE_WALL_PROBE_M, in_the_way(),
                                                      0.08f);
    return hit ? hit.share : 1;
}

// Above a driver's seat the way may be free, and a roof beneath it still hides his vehicle.
float OrbitCamera::share_over_roofs(const Vec3& from, const Vec3& wished) const {
    constexpr float LOWER_M = 1, OWN_SHARE = 0.15f;  // what is nearer lies beside the vehicle
    if (!_drives) return 1;
    const Vec3 low = from - Vec3(0, LOWER_M, 0);
    const BodyHit hit = PhysicsWorld::of(*this).sweep(low, wished, _framing.probe * 0.7f, in_the_way(), 0.08f);
    return !hit || hit.share < OWN_SHARE || is_slender(low, wished, in_the_way()) ? 1 : hit.share;
}

// Where the player will be in AHEAD_S. He does not walk through walls.
Vec3 OrbitCamera::soon_at(const Vec3& from) const {
    const Vec3 goes = _pace * AHEAD_S;
    return glm::dot(goes, goes) < 0.01f ? from : from + goes * free_share(from, from + goes);
}

// Of the way to the eye, when the player will be there.
float OrbitCamera::soon_free_share(const Vec3& from, const Vec3& wished) const {
    const Vec3 on = soon_at(from) - from;
    if (on == Vec3(0)) return 1;
    const float share = free_share(from + on, wished + on);
    const bool passes = share < 1 && (looks_over(from + on, wished + on) || is_slender(from + on, wished + on, in_the_way()));
    return std::min(passes ? 1 : share, share_over_roofs(from + on, wished + on));
}

// Comes in before something solid, if possible in time and else at once, and moves out again gently.
Vec3 OrbitCamera::keep_out_of_walls(const Vec3& from, const Vec3& wished, float delta_s) {
    const Vec3 way = wished - from;
    const float length = glm::length(way);
    if (length < 0.001f || !world() || _risen != _rise) return wished;
    float free = free_share(from, wished);
    if (free < 1 && looks_over(from, wished)) free = 1;
    if (free < 1 && is_slender(from, wished, in_the_way()))
        free = free < SLENDER_SHARE ? 1 : std::max(free, _free_share - ROOM_RETURNS_PER_S * delta_s);
    free = std::min(free, share_over_roofs(from, wished));
    // What comes is looked for in every second frame.
    if (delta_s == 0 || (_looks_ahead = !_looks_ahead)) _soon_share = soon_free_share(from, wished);
    const float soon = _soon_share;
    if (soon < _free_share) free = std::min(free, std::max(soon, _free_share - COMES_IN_PER_S * delta_s));
    _free_share = free < _free_share ? free : std::min({free, soon, _free_share + ROOM_RETURNS_PER_S * delta_s});
    float travel = length * _free_share - (_free_share < 1 ? _framing.margin * 0.12f : 0);
    travel = clamp(travel, std::min(length, NEAREST_M), length);
    return from + way / length * travel;
}

void OrbitCamera::shake(float delta_s) {
    if (_trauma <= 0.0001f) {
        _trauma = 0;
        return;
    }
    _trauma = std::max(0.0f, _trauma - TRAUMA_DECAY * delta_s);
    const float amount = std::pow(_trauma, 1.5f);
    _trauma_time += delta_s * 45;
    const float t = _trauma_time;
    const Vec3 move = Vec3(noise(0, t), noise(120, t), noise(240, t)) * MAX_SHAKE_OFFSET * amount;
    const Vec3 roll = Vec3(noise(360, t), noise(480, t), noise(600, t)) * MAX_SHAKE_ROT_DEG * amount;
    const Quat turned = rotation() * from_angles(Vec3(radians(roll.x), radians(roll.y), radians(roll.z)));
    set_position(position() + right() * move.x + up() * move.y - forward() * move.z);
    set_rotation(turned);
}

void OrbitCamera::sync_yaw_from_world_forward(const Vec3& direction, bool snap, float follow_smooth) {
    if (direction.x * direction.x + direction.z * direction.z < 0.0001f) return;
    const float desired = degrees(std::atan2(direction.x, direction.z));
    if (snap) {
        _follow_rate = -1;
        _yaw = _target_yaw = desired;
        _target_pitch = clamp(_target_pitch, _lowest, DEFAULT_PITCH + 10);
        snap_to_orbit();
        return;
    }
    if (!_auto_follow || _since_turn_s < TURN_HOLDS_S) return;
    _follow_rate = follow_smooth;
    _target_yaw = _yaw + degrees(angle_difference(radians(_yaw), radians(desired)));
}

void OrbitCamera::snap_to_orbit() {
    if (!_target) return;
    _yaw = _target_yaw;
    _pitch = _target_pitch;
    _distance = wished_distance();
    _previous = _target->world_position();
    _risen = _rise;
    _focus = _previous + Vec3(0, _framing.focus_y + _risen, 0);
    _offset = orbit_offset();
    _pace = Vec3(0);
    _free_share = 1;
    _drag = 1;
    const float trauma = std::exchange(_trauma, 0.0f);
    place(0);
    _trauma = trauma;
}
