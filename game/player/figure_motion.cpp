/*
 * Chooses the clip that a figure's ClipPlayer plays, from how the figure moves and what it has
 * been told to do. follow() stores the latest Locomotion, and go_on() picks from it in a fixed
 * order: seat, dance, water, ladder, then ground or air. While a deed, a seat or a dance lasts,
 * follow() only stores, so that go_on() finds the newest state afterwards. Timers and the player's
 * finished signal end what lasts for a while, and _run tells a timer that still counts from a
 * stale one. step() must be called as time passes, since it runs down the sprint's lock.
 */
#include "game/player/figure_motion.h"

#include "base/log.h"

namespace {

constexpr float WALK_SPEED = 2.8f, SPRINT_SPEED = 7.3f, SWIM_SPEED = 4.2f;  // at which the clips were made
constexpr float SPRINT_ENTER_FAST = 3.2f, SPRINT_EXIT_FAST = 3.5f, SPRINT_ENTER_LOCK_S = 0.12f;
constexpr float SIT_DOWN_FAST = 1.35f, GET_UP_FAST = 1.4f;
constexpr float JUMP_CLIP_S = 1.9f;  // assumed while there is none

// Deeds that have another name than their clip.
std::string_view clip_of_action(std::string_view action) {
    if (action == "Attack") return "TreeChopping";
    if (action == "Harvest") return "PickUp_Kneeling";
    return action;
}

}  // namespace

void FigureMotion::bind(ClipPlayer* clips) {
    _clips = clips;
    interrupt();
    if (!_clips) return;
    _clips->finished.connect([this](const std::string& key) { clip_over(key); });
    // The old timer is void after interrupt(), and sit_still() has no clip for sitting_down, so
    // the new body sits at once.
    if (_seat == Seat::sitting_down) _seat = Seat::bench;
    if (_seat != Seat::none || _dancing) return go_on();
    if (!begin("Idle", ClipLoop::always) && !begin("Walk", ClipLoop::always)) return;
    _clips->pause();
}

// --- clips by their bare names ---

std::string FigureMotion::key_of(std::string_view clip) const {
    if (!_clips || clip.empty()) return {};
    constexpr std::string_view ENDING = "_Loop";
    std::string other(clip);
    if (clip.ends_with(ENDING)) other.resize(clip.size() - ENDING.size());
    else other += ENDING;
    // "Walk" tries ual1/Walk, ual1/Walk_Loop, ual2/Walk and ual2/Walk_Loop, and the first that
    // exists wins; "Jump_Loop" finds a plain "Jump" in the same way.
    for (const char* library : {"ual1/", "ual2/"})
        for (const std::string& name : {std::string(clip), other})
            if (std::string key = library + name; _clips->has(key)) return key;
    return {};
}

bool FigureMotion::runs(std::string_view clip) const { return _clips->playing() && _clips->current() == key_of(clip); }

bool FigureMotion::begin(std::string_view clip, ClipLoop loop, float speed, float blend_s) {
    return _clips && _clips->play(key_of(clip), {.loop = loop, .speed = speed, .blend_s = blend_s});
}

// Called again with each follow(): a clip that runs already only changes its speed, since
// beginning it anew would throw it back to its start.
void FigureMotion::keep(std::string_view clip, float speed) {
    if (runs(clip)) _clips->set_speed(speed);
    else begin(clip, ClipLoop::always, speed);
}

// --- on foot, in the air, in the water ---

void FigureMotion::face(const Vec3& direction) {
    // The squared length is compared, so directions of 0.01 or shorter are ignored.
    if (glm::dot(direction, direction) > 0.0001f) _now.face_dir = direction;
}

void FigureMotion::follow(const Locomotion& now) {
    // The old direction and speed must be settled before _now is overwritten, for a direction near
    // zero or a negative speed means "as before".
    face(now.face_dir);
    const Vec3 facing = _now.face_dir;
    const float speed = now.move_speed >= 0 ? now.move_speed : _now.move_speed;
    _now = now;
    _now.face_dir = facing;
    _now.move_speed = speed;
    _now.dive_pitch = now.swimming ? clamp(now.dive_pitch, -1.0f, 1.0f) : 0;
    _now.strafe_lean = now.moving && !now.swimming && !now.airborne ? clamp(now.strafe_lean, -1.0f, 1.0f) : 0;
    if (_seat == Seat::none && !_dancing && _action.empty()) go_on();
}

void FigureMotion::step(float delta_s) { _lock_s = std::max(0.0f, _lock_s - delta_s); }

void FigureMotion::go_on() {
    if (!_clips) return;
    if (_seat != Seat::none) return sit_still();
    if (_dancing) return keep("Dance", 1);
    if (_now.swimming) return swim();
    if (_now.climbing) return climb();
    if (!_now.airborne) {
        // Must come before _air is reset, because leaps_running() reads it. Going straight to the
        // loop skips Sprint_Enter on landing.
        if (leaps_running() && _now.moving) _sprint = Sprint::loop;
        _air = Air::none;
        return go_on_foot();
    }
    // Over an edge at full speed the legs run on.
    if (_sprint != Sprint::none && _now.sprinting && _air != Air::jump) return go_on_foot();
    forget_sprint();
    // A jump keeps its own clip even when the figure begins to fall; Jump_Loop is for falls
    // without a jump.
    if (_air == Air::jump) return;
    if (_now.falling) {
        if (_air != Air::fall) begin("Jump_Loop", ClipLoop::always);
        _air = Air::fall;
    } else if (!_clips->playing() || runs("Swim_Fwd") || runs("Swim_Idle") || runs("Climb")) {  // out of the water with a hop
        go_on_foot();
    }
}

void FigureMotion::go_on_foot() {
    if (_getting_up && !_now.moving && runs("Sitting_Exit")) return;
    _getting_up = false;
    if (_sprint == Sprint::enter && !_now.sprinting) forget_sprint();
    // Both clips run to their end, where clip_over() goes on. Only the entering one is broken off
    // above, when the sprint is given up.
    if (_sprint == Sprint::exit || _sprint == Sprint::enter) return;
    if (_now.sprinting && (_now.moving || _sprint != Sprint::none)) {
        if (_sprint == Sprint::none && begin("Sprint_Enter", ClipLoop::once, SPRINT_ENTER_FAST)) {
            _sprint = Sprint::enter;
            _lock_s = SPRINT_ENTER_LOCK_S;
        } else {
            _sprint = Sprint::loop;
            walk("Sprint");
        }
        return;
    }
    // Reached only when no longer sprinting in stride. Without a Sprint_Exit clip the figure walks
    // or stands at once.
    if (_sprint == Sprint::loop && begin("Sprint_Exit", ClipLoop::once, SPRINT_EXIT_FAST)) {
        _sprint = Sprint::exit;
        return;
    }
    _sprint = Sprint::none;
    if (_now.moving) return walk("Walk");
    if (has("Idle")) return keep("Idle", 1);
    // Without an Idle clip the first frame of Walk, held still, serves as standing.
    if (_clips->assigned() != key_of("Walk")) begin("Walk", ClipLoop::always);
    _clips->pause();
    _clips->jump_to(0);
}

void FigureMotion::walk(std::string_view clip) { keep(clip, pace()); }

float FigureMotion::pace() const {
    const float made_for = _now.sprinting && sprint_ready() ? SPRINT_SPEED : WALK_SPEED;
    // Walking at 3.5 gives 3.5 / 2.8 = 1.25; at 1.4 the ratio 0.5 is raised to 0.85. A speed of
    // 0.05 or less counts as the clip's own, which gives 1.
    return clamp((_now.move_speed > 0.05f ? _now.move_speed : made_for) / made_for, 0.85f, 1.35f);
}

void FigureMotion::swim() {
    forget_sprint();
    _air = Air::none;
    _getting_up = false;
    if (_now.moving && has("Swim_Fwd")) keep("Swim_Fwd", clamp(_now.move_speed / SWIM_SPEED, 0.75f, 1.35f));
    else if (has("Swim_Idle")) keep("Swim_Idle", 1);
    else go_on_foot();
}

void FigureMotion::climb() {
    forget_sprint();
    _air = Air::none;
    _getting_up = false;
    const std::string key = key_of("Climb");
    if (key.empty()) return go_on_foot();
    // Asks which clip is assigned, not whether it runs: a resting climber's clip is paused on
    // purpose and must not begin anew.
    if (_clips->assigned() != key) begin("Climb", ClipLoop::always);
    // Whoever rests on a ladder holds on as he is.
    if (_now.moving) _clips->resume();
    else _clips->pause();
}

void FigureMotion::forget_sprint() {
    _sprint = Sprint::none;
    _lock_s = 0;
}

// Who jumps out of a sprint keeps the speed, and comes down running without pushing off anew.
bool FigureMotion::leaps_running() const { return _air == Air::jump && _in_stride && _now.sprinting; }

bool FigureMotion::sprint_ready() const {
    // During Sprint_Enter the figure is ready only once the lock has run out; until then pace()
    // measures it against walking speed.
    return _sprint == Sprint::loop || leaps_running() || (_sprint == Sprint::enter && _lock_s <= 0) || !has("Sprint_Enter");
}

// --- what needs the whole body ---

void FigureMotion::interrupt() {
    // Timers set before this carry an older number and no longer end anything. _seat and _dancing
    // stay as they are, so a deed done meanwhile leads back to them.
    ++_run;
    _action.clear();
    _air = Air::none;
    _getting_up = false;
    forget_sprint();
}

float FigureMotion::jump_duration() const {
    const std::string key = key_of("Jump_Start");
    return key.empty() ? JUMP_CLIP_S : _clips->length_of(key);
}

void FigureMotion::start_jump() {
    if (!has("Jump_Start")) return log_warning("[PlayerVisual] missing animation: Jump_Start");
    // Has to be read before interrupt(), which forgets the sprint. The second test is needed
    // because sprint_ready() is also true when there is no Sprint_Enter clip.
    _in_stride = sprint_ready() && _sprint != Sprint::none;
    interrupt();
    _air = Air::jump;
    // The speed fits the clip to the time in the air: configure_jump() with a clip of 1.9 s and
    // 0.95 s of air gives 2.
    begin("Jump_Start", ClipLoop::once, _jump_speed, 0.06f);
}

float FigureMotion::start_land() {
    if (_air == Air::none) return 0;
    if (const float length = play_action("Jump_Land", false); length > 0) return length;
    _air = Air::none;
    go_on_foot();
    return 0;
}

float FigureMotion::play_action(std::string_view clip, bool loop) {
    const std::string key = key_of(clip_of_action(clip));
    if (key.empty()) return 0;
    if (_now.swimming) return _clips->length_of(key);  // all of them stand on their feet: he would stand on the water
    interrupt();
    _action = key;
    _clips->play(key, {.loop = loop ? ClipLoop::always : ClipLoop::once, .blend_s = 0.12f});
    const float length = _clips->length_of(key);
    // The finished signal may end the deed too. Whichever comes second finds _action empty or, if
    // something new has begun, _run changed.
    if (!loop) _timer(length, _run);
    return length;
}

void FigureMotion::clear_action() {
    if (_action.empty()) return;
    _action.clear();
    go_on();
}

void FigureMotion::time_is_up(int run) {
    if (run != _run) return;
    if (_seat == Seat::sitting_down) {
        _seat = Seat::bench;
        sit_still();
    } else {
        clear_action();
    }
}

void FigureMotion::clip_over(const std::string& key) {
    if (_seat == Seat::sitting_down || (!_action.empty() && key == _action)) return time_is_up(_run);
    if (_sprint == Sprint::enter || _sprint == Sprint::exit) {
        _lock_s = 0;
        // If the sprint was given up meanwhile, or this was the exit, it starts over from none and
        // go_on() decides afresh.
        _sprint = _sprint == Sprint::enter && _now.sprinting ? Sprint::loop : Sprint::none;
        go_on();
    } else if (_getting_up) {
        go_on();
    }
}

// Seats: the figure's place leaps from the ground to the seat and back, and the clips begin where it came from.
// Easing over from the last pose would show the leap.

void FigureMotion::start_sit() {
    const std::string down = key_of("Sitting_Enter");
    if (down.empty() && !has("Sitting_Idle")) return;
    interrupt();
    _seat = down.empty() ? Seat::bench : Seat::sitting_down;
    if (down.empty()) return sit_still();
    begin("Sitting_Enter", ClipLoop::once, SIT_DOWN_FAST, 0);
    // The clip plays faster, so it is over sooner: 2.7 s of it take 2.7 / 1.35 = 2 s.
    _timer(_clips->length_of(down) / SIT_DOWN_FAST, _run);
}

void FigureMotion::start_drive() {
    if (!has("Driving")) return start_sit();
    interrupt();
    _seat = Seat::wheel;
    begin("Driving", ClipLoop::always, 1, 0);
}

void FigureMotion::sit_still() {
    if (_seat == Seat::wheel) return keep("Driving", 1);
    if (_seat == Seat::bench) keep("Sitting_Idle", 1);
}

void FigureMotion::end_sit() {
    if (_seat == Seat::none) return;
    interrupt();
    _seat = Seat::none;
    // Set after interrupt(), which clears it. go_on_foot() then leaves the clip alone until the
    // figure moves.
    _getting_up = begin("Sitting_Exit", ClipLoop::once, GET_UP_FAST, 0);
    if (!_getting_up) go_on();
}

// --- the dance ---

void FigureMotion::start_dance() {
    if (!has("Dance")) return;
    interrupt();
    _dancing = true;
    begin("Dance", ClipLoop::always);
}

void FigureMotion::pause_dance() {
    if (_dancing) _clips->pause();
}

void FigureMotion::resume_dance() {
    if (!_dancing) return;
    // Resumed first, so that the dance goes on where it stopped; keep() begins it again only if it
    // does not run.
    if (_clips->paused()) _clips->resume();
    keep("Dance", 1);
}

void FigureMotion::stop_dance() {
    if (!_dancing) return;
    _dancing = false;
    go_on();
}
