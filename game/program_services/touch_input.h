// What the touch controls on the screen say, for whoever also reads keyboard and mouse: a service that the controls
// write and the game reads, taking each press once.
#pragma once

#include "base/math.h"
#include "base/text.h"
#include "engine/input/input.h"
#include "engine/scene/node.h"

#include <bitset>
#include <string>
#include <string_view>

enum class SprintMode : uint8_t {
    automatic,  // a stick pushed far enough sprints; the button latches
    toggle,     // the button latches
    hold,       // as long as the button is down
};

// clang-format off
enum class TouchPress : uint8_t {
    jump, interact, mount, inventory, menu, build, hitch, field_work, swap, seed, tow, mechanic, eat, spin, store, map,
    rank, friends, count
};
// clang-format on

class TouchInput : public Node {
public:
    TouchInput();
    static constexpr float SPRINTS_FROM = 0.7f;  // of the stick's way

    bool ui_active = false;  // the touch controls are shown and take input
    Vec2 move_vector{0};     // the stick, -1..1
    Vec2 look_delta{0};      // degrees turned since it was last taken
    bool jump_held = false;  // the handbrake while driving
    bool interact_held = false;
    bool sprint_held = false;  // the player should sprint now

    // Whether this device is played by touch: a phone at once, a screen that can be touched from the first touch on,
    // until keys or a mouse are used. Signal: it has changed.
    bool device_wants_touch() const;
    void set_touch_screen(bool there) { _touch_screen = there; }
    void note_touch_seen(bool seen = true);
    Signal<> wanted_changed;

    // What the rest of the screen leaves to the thumbs, seen by a right hand; for a left one it is the other way round.
    struct Room {
        Vec2 row{334, 14};   // where the row of windows begins
        float pad_top = 0;   // no button beside the look stick stands higher
        float map_edge = 0;  // inner edge of the small map beside the move stick; 0: it stands between the sticks
        float hud_end = 0;   // there: what else is to be read stands below
        bool operator==(const Room&) const = default;
    };
    const Room& room() const { return _room; }
    void leave_room(const Room& room);
    Signal<> room_changed;
    bool left_handed = false;
    std::string_view explained;  // the control that a tour shows: it is seen though a window is open
    Signal<> hands_changed;      // the controls came, went or changed sides: whoever leaves them room finds its new place

    void press(TouchPress button) {
        _pressed.set(static_cast<size_t>(button));
        pressed(button);
    }
    Signal<TouchPress> pressed;  // at once, for windows; whoever answers consumes it
    bool consume(TouchPress button);
    Vec2 consume_look_delta();
    void clear_all();  // lets go of everything; settings stay

    SprintMode sprint_mode();
    void set_sprint_mode(SprintMode mode);  // kept in the player's settings
    void on_sprint_button_down();
    void on_sprint_button_up();
    void refresh_sprint_from_move();  // once per frame while the controls are shown
    void let_go_of_sprint() { sprint_held = _sprint_latched = false; }

private:
    void ready() override;
    bool watch(const InputEvent& event);
    void load_settings();

    Room _room;
    std::bitset<static_cast<size_t>(TouchPress::count)> _pressed;
    SprintMode _sprint_mode = SprintMode::automatic;
    bool _sprint_latched = false, _settings_loaded = false;
    bool _touch_screen = false, _touch_seen = false;
};

// "auto", "toggle", "hold", as the settings and the pause page spell them; anything else is automatic.
SprintMode sprint_mode_of(std::string_view text);
const char* sprint_mode_text(SprintMode mode);
