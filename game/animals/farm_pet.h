// FarmPet: one dog. It follows a person through the world, lives on its plot when it is left there, and obeys. Which
// dogs there are and whom each follows is the business of the PetManager, which owns them all.
//
// People walk through it: it stands in nobody's way. What it does by itself is drawn by each client alone.
#pragma once

#include "base/signal.h"
#include "engine/physics/walking_body.h"
#include "game/animals/yard_map.h"
#include "rules/animals.h"

#include <deque>
#include <string>

class DogFigure;
class Person3D;

class FarmPet : public WalkingBody {
public:
    enum class Mode : uint8_t { follow, plot, go_plot };
    // How much is done for it: nothing while nobody sees it, straight ways over the ground from afar, a body near by.
    enum class Care : uint8_t { none, light, full };

    FarmPet(int64_t owner, const PetCatalog::PetDef& def);

    int64_t owner() const { return _owner; }
    const PetCatalog::PetDef& def() const { return _def; }
    Mode mode() const { return _mode; }
    int home() const { return _home; }
    bool on_its_plot() const;
    bool rides() const { return _riding; }
    bool rides_with(const Node3D* person) const { return _riding && _person.get() == person; }
    bool has_place() const { return _told || (_mode == Mode::follow ? _person.get() != nullptr : _home >= 0); }
    // What it is near to, also while it sleeps far from there.
    Vec3 seen_from() const;
    std::string doing() const;  // one word, for scripts and tests

    void set_home(int slot) { _home = slot; }
    void set_mode(Mode mode, bool anew = false);
    void set_person(Node3D* person);  // whom it follows, or greets at home; nullptr: nobody is there
    void set_care(Care care);
    // The server says where it is. From then on it goes only where it is told.
    void take_place(const Vec3& place, bool at_once);
    void put_beside_person();
    void put_home();
    void hold_greeting(float seconds);

    // --- orders ---
    void speak();
    void be_patted();
    void eat();
    void give_paw();
    void sit();
    void sleep();

    Signal<> came_home;  // it had been sent there

private:
    enum class Rest : uint8_t { none, sit, lie, sleep, to_den };
    enum class Part : uint8_t { enter, loop, exit };
    enum class Emote : uint8_t { none, bark, pat, eat, paw };
    enum class Mood : uint8_t { none, excited, along };
    struct Den {
        Vec3 bed, door;  // in the world; the door is on the grass before it
        Vec3 out;
    };

    void step(float delta_s) override;
    void enter() override;
    void act(float delta_s);

    // --- pet_walk.cpp ---
    void watch_person();
    bool ride();
    void follow(float delta_s);
    void follow_at(float distance, float delta_s);
    float follow_speed(float away, float distance, float delta_s);
    Vec3 next_on_trail(const Vec3& goal);
    bool clear_way(const Vec3& to) const;
    bool clear_between(const Vec3& from, const Vec3& to) const;  // for its breast
    void leap();
    void obey_server(float delta_s);
    void go_home(float delta_s);
    // One step toward a goal around what stands on the own plot; true once it is there.
    bool go(const Vec3& goal, float speed, float arrive, float delta_s);
    void walk(const Vec3& direction, float speed, float delta_s);
    Vec3 around(const Vec3& wish);
    bool low_enough(const Vec3& way) const;
    void hold(float delta_s);
    void fall(float delta_s);
    bool afloat() const;
    bool stands_in_water() const;  // or swims
    void face(const Vec3& direction, float delta_s, float rate);
    bool progresses(float delta_s);  // false: it has been stuck for a while
    void put(Vec3 place);
    float ground_below(const Vec3& place) const;
    Vec3 free_spot(const Vec3& wish) const;
    bool fits(const Vec3& place) const;
    bool in_picture(const Vec3& place) const;

    // --- pet_life.cpp ---
    void live_at_home(float delta_s);
    bool greet(float delta_s);
    void be_excited(float delta_s);
    void trot_along(float delta_s);
    void wander(float delta_s);
    void choose_next();
    void choose_spot();
    void idle_at_place(float delta_s);
    void begin_rest(Rest rest, float seconds);
    void rest(float delta_s);
    void end_rest();
    void begin_emote(Emote emote, float seconds);
    void emote(float delta_s);
    std::optional<Den> own_den() const;
    void leave_den(float delta_s);
    const YardMap& yard();
    Vec3 plot_origin() const;
    Vec3 cell_place(Cell cell) const;

    int64_t _owner;
    const PetCatalog::PetDef& _def;
    BetweenSteps* _glide;
    DogFigure* _figure = nullptr;
    int _home = -1;
    Mode _mode = Mode::plot;
    Care _care = Care::full;
    float _yaw = 0, _pace = 0;

    // whom it follows
    Weak<Node3D> _person;
    const Person3D* _rider = nullptr;
    Vec3 _person_at{0}, _heading{0, 0, 1}, _seat{0};
    float _person_speed = 0, _person_still_s = 0, _heard_s = 0;
    std::deque<Vec3> _trail;  // where the person went, the latest last
    bool _riding = false, _holding = false, _sprints = false, _way_is_clear = false;
    float _speed = 0, _look_s = 0, _leap_wait_s = 0;
    float _nearest_m = 0, _no_nearer_s = 0;  // to its place, and since when it comes no nearer

    // where to
    std::vector<Vec3> _way;  // the next point last
    Vec3 _way_to{0};
    float _side = 1, _stuck_s = 0, _lost_s = 0, _stood_s = 0;
    Vec3 _progress{0};
    std::optional<Vec3> _told;  // by the server
    bool _was_told = false;

    // at home
    YardMap _yard;
    Mood _mood = Mood::none;
    Vec3 _spot{0};
    float _mood_s = 0, _greet_wait_s = 0, _along_wait_s = 8, _leg_s = 0, _pause_s = 0;
    bool _person_was_home = false, _in_den = false;

    Rest _rest = Rest::none;
    Part _part = Part::enter;
    float _rest_s = 0, _part_s = 0;
    Emote _emote = Emote::none;
    float _emote_s = 0;
};
