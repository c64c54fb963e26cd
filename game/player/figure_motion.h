// FigureMotion: which clip a figure shows, how fast, and what goes before what: deeds before sitting, sitting
// before walking. It turns nothing and draws nothing; see PlayerVisual for what each call means.
#pragma once

#include "game/player/figure.h"

#include <string>

class FigureMotion {
public:
    // Calls back after that many seconds, also while the figure stands frozen: time_is_up(run).
    using Timer = Callback<void(float seconds, int run)>;
    explicit FigureMotion(Timer timer) : _timer(std::move(timer)) {}

    // For the clips of a new body, which stands still until the next follow().
    void bind(ClipPlayer* clips);

    void follow(const Locomotion& now);
    void face(const Vec3& direction);  // (almost) zero: as before
    void step(float delta_s);

    void configure_jump(float air_time_s, float clip_s) { _jump_speed = clip_s / std::max(air_time_s, 0.05f); }
    float jump_duration() const;
    void start_jump();
    float start_land();
    void start_sit();
    void start_drive();
    void end_sit();
    float play_action(std::string_view clip, bool loop);
    void clear_action();
    void time_is_up(int run);

    void start_dance();
    void pause_dance();
    void resume_dance();
    void stop_dance();

    bool sprint_ready() const;
    bool sprint_locked() const { return _lock_s > 0; }
    bool sitting() const { return _seat != Seat::none; }
    bool dancing() const { return _dancing; }
    bool swimming() const { return _now.swimming; }
    bool jumping_or_falling() const { return _air != Air::none; }
    const Locomotion& now() const { return _now; }

private:
    enum class Sprint : uint8_t { none, enter, loop, exit };
    enum class Air : uint8_t { none, jump, fall };
    enum class Seat : uint8_t { none, sitting_down, bench, wheel };

    std::string key_of(std::string_view clip) const;  // "ual1/Walk"; "" when no library has it
    bool has(std::string_view clip) const { return !key_of(clip).empty(); }
    bool runs(std::string_view clip) const;
    bool begin(std::string_view clip, ClipLoop loop, float speed = 1, float blend_s = 0.12f);
    void keep(std::string_view clip, float speed);  // begins it unless it runs already

    void go_on();  // shows what the figure does now
    void go_on_foot();
    void walk(std::string_view clip);
    void swim();
    void climb();
    void sit_still();
    void forget_sprint();
    void interrupt();  // something begins that needs the whole body
    void clip_over(const std::string& key);
    float pace() const;
    bool leaps_running() const;

    Timer _timer;
    ClipPlayer* _clips = nullptr;
    Locomotion _now{.face_dir = {0, 0, -1}, .move_speed = 0};
    std::string _action;  // key of the deed under way
    float _jump_speed = 1, _lock_s = 0;
    int _run = 0;  // counts what a timer may end
    Sprint _sprint = Sprint::none;
    Air _air = Air::none;
    Seat _seat = Seat::none;
    bool _dancing = false, _getting_up = false;
    bool _in_stride = false;  // the jump began in a sprint
};
