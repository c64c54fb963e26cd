// A dog's life at home: it strolls about the open land, rests, sleeps in its den, greets its person and trots along.
#include "base/flat.h"
#include "base/random.h"
#include "engine/scene/scene_tree.h"
#include "game/animals/dog_figure.h"
#include "game/animals/farm_pet.h"
#include "game/buildings/farm_building.h"
#include "game/common/session_service.h"
#include "rules/map.h"
#include "session/held_plot.h"
#include "session/plots.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float HALF_YARD = 0.42f * MC::PLOT_SIZE;  // the outer rows of cells are left alone
constexpr float SIT_LOWERED = 0.12f, LIE_LOWERED = 0.34f;

float between(float low, float high) { return any_chance().range(low, high); }

}  // namespace

Vec3 FarmPet::plot_origin() const { return MC::slot_to_world(_home) + Vec3(0, MC::H_PLAINS, 0); }

Vec3 FarmPet::cell_place(Cell cell) const { return plot_origin() + PBC::cell_to_local(cell) + Vec3(0, PBC::PLOT_SURFACE_Y, 0); }

// Follows the held plot at each call, so call this before reading _yard directly, as put_home
// does. Without a session or a home the map stays as it last was.
const YardMap& FarmPet::yard() {
    if (const GameNet* net = game_net_if_any(this); net && _home >= 0) _yard.follow(*net->plots.plot(_home));
    return _yard;
}

bool FarmPet::on_its_plot() const {
    if (_home < 0) return false;
    constexpr float FENCE = 0.48f * MC::PLOT_SIZE;  // dens may stand close to it
    const Vec3 away = position() - plot_origin();
    return std::abs(away.x) <= FENCE && std::abs(away.z) <= FENCE;
}

void FarmPet::put_home() {
    if (_home < 0) return;
    const Cell middle = yard().middle();
    Cell cell = middle;
    // Up to 16 throws within 3 cells of the middle; if none is open, the middle itself.
    for (int i = 0; i < 16; ++i)
        if (const Cell near{middle.cell_x + any_chance().between(-3, 3), middle.cell_y + any_chance().between(-3, 3)}; _yard.open(near)) {
            cell = near;
            break;
        }
    put(free_spot(cell_place(cell)));
    _pause_s = _leg_s = 0;
}

void FarmPet::hold_greeting(float seconds) {
    _greet_wait_s = seconds;
    // greet takes an arrival from the change of this flag: set beforehand, a person already there
    // does not count as coming home.
    _person_was_home = true;
    _mood = Mood::none;
}

// --- moods ---

void FarmPet::live_at_home(float delta_s) {
    if (_home < 0) return hold(delta_s);
    // greet must run first: it keeps the waiting times and sets the mood that is read after it.
    if (greet(delta_s)) return be_excited(delta_s);
    if (_mood == Mood::along) return trot_along(delta_s);
    wander(delta_s);
}

// Decides whether it is out of itself with joy, and now and then that it would like to come along.
bool FarmPet::greet(float delta_s) {
    _greet_wait_s = std::max(0.0f, _greet_wait_s - delta_s);
    if (!_person) return _person_was_home = false;
    const Vec3 away = _person->world_position() - plot_origin();
    const bool is_home = std::abs(away.x) <= MC::PLOT_SIZE / 2 && std::abs(away.z) <= MC::PLOT_SIZE / 2;
    // Fires on the change from away to home. An arrival during the wait is used up without a
    // greeting, and the person has to leave and come again for the next chance.
    if (is_home && !std::exchange(_person_was_home, is_home) && _greet_wait_s <= 0) {
        const bool glad = any_chance().chance(0.55f);
        _greet_wait_s = glad ? between(35, 70) : between(12, 25);
        if (glad) {
            _mood = Mood::excited;
            _mood_s = between(16, 28);
            _way.clear();
            _figure->stand();
            _figure->bark();
        }
    }
    _person_was_home = is_home;
    // Before the check for home, so the joy lasts its time even when the person steps off the
    // plot; be_excited then keeps the dog's goal inside.
    if (_mood == Mood::excited) return true;
    if (!is_home) {
        _mood = Mood::none;
        return false;
    }
    if (_mood == Mood::along) {
        if ((_mood_s -= delta_s) <= 0) _mood = Mood::none;
        return false;
    }
    // This wait runs while the person is home and the dog not yet along; when it ends, 45 percent
    // of the throws make it come along.
    if ((_along_wait_s -= delta_s) > 0) return false;
    _along_wait_s = between(7, 16);
    if (any_chance().chance(0.45f)) {
        _mood = Mood::along;
        _mood_s = between(14, 40);
        _pause_s = 0;
        _way.clear();
    }
    return false;
}

void FarmPet::be_excited(float delta_s) {
    if ((_mood_s -= delta_s) <= 0 || !_person) {
        _mood = Mood::none;
        _figure->stand();
        return hold(delta_s);
    }
    const Vec3 person = _person->world_position(), origin = plot_origin();
    // The person's place drawn into the yard: whoever stands outside is awaited at the edge.
    const Vec3 near{clamp(person.x, origin.x - HALF_YARD, origin.x + HALF_YARD), person.y,
                    clamp(person.z, origin.z - HALF_YARD, origin.z + HALF_YARD)};
    const Vec3 eyes = person + Vec3(0, 1.5f, 0);
    _figure->look_at(&eyes);
    if (flat_distance(position(), near) > 1.6f) {
        _figure->romp(Vec3(0), Vec3(0));
        go(near, 0.75f * _def.run_speed, 1.5f, delta_s);
        if (!progresses(delta_s)) _way.clear();
        return;
    }
    // It hops only where it stands.
    face(person - position(), delta_s, 6);
    hold(delta_s);
    // The remaining mood time serves as the clock. Taking the absolute sine keeps the hop between
    // 0 and 0.1 above the ground.
    _figure->romp({0, std::abs(std::sin(10 * _mood_s)) * 0.1f, 0}, {0, std::sin(16 * _mood_s) * 0.12f, 0});
}

void FarmPet::trot_along(float delta_s) {
    if (!_person) {
        _mood = Mood::none;
        return;
    }
    // The border is applied after the step, so the dog stops at the outer rows while its person
    // walks on.
    follow_at(0.85f * _def.follow_dist, delta_s);
    const Vec3 origin = plot_origin();
    Vec3 at = position();
    at.x = clamp(at.x, origin.x - HALF_YARD, origin.x + HALF_YARD);
    at.z = clamp(at.z, origin.z - HALF_YARD, origin.z + HALF_YARD);
    if (at != position()) set_position(at);
}

// --- strolling ---

void FarmPet::wander(float delta_s) {
    _figure->look_at(nullptr);
    if (!on_its_plot()) {  // left behind somewhere: it finds home
        // Unseen it is put home at once. In the picture it runs straight for the plot, and after
        // 10 s in all it is put there anyway.
        if (!in_picture(position()) || (_lost_s += delta_s) > 10) {
            _lost_s = 0;
            return put_home();
        }
        return walk(plot_origin() - position(), _def.run_speed, delta_s);
    }
    if (_pause_s > 0) {
        _pause_s -= delta_s;
        return hold(delta_s);
    }
    // A leg has 4 to 8 s. What is not reached by then is given up, and in the last second it
    // hurries.
    if ((_leg_s -= delta_s) <= 0) return choose_next();
    const float hurry = std::min(0.55f * _def.run_speed, 1.9f);
    if (go(_spot, _leg_s < 1 ? hurry : _def.wander_speed, 0.75f, delta_s)) return choose_next();
    if (!progresses(delta_s)) choose_spot();
}

void FarmPet::choose_next() {
    const float chance = any_chance().unit();
    // One throw for all: 28 percent sit, the next 14 sleep, the other 58 pause briefly and stroll
    // on.
    if (chance < 0.28f) return begin_rest(Rest::sit, between(6, 14));
    if (chance < 0.42f) return sleep();
    _pause_s = between(0.6f, 2.2f);
    choose_spot();
}

void FarmPet::choose_spot() {
    const YardMap& map = yard();
    const int reach = clamp(static_cast<int>(std::ceil(_def.wander_radius / PBC::CELL_SIZE)), 3, 12);
    Cell here = PBC::world_to_cell(plot_origin(), position());
    // From a closed cell the goals are sought around the middle of the yard instead.
    if (!map.open(here)) here = map.middle();
    _way.clear();
    _leg_s = between(4, 8);
    for (int i = 0; i < 20; ++i) {
        const Cell goal{here.cell_x + any_chance().between(-reach, reach), here.cell_y + any_chance().between(-reach, reach)};
        // The search for a way comes last, so closed cells cost none; an empty way means that the
        // goal cannot be reached.
        if (goal == here || !map.open(goal) || map.way(here, goal).empty()) continue;
        _spot = cell_place(goal);
        return;
    }
    _spot = cell_place(map.middle());
}

// Where the server keeps it.
void FarmPet::idle_at_place(float delta_s) {
    hold(delta_s);
    if (_mode == Mode::follow) {
        if (_person) face(_person->world_position() - position(), delta_s, 10);
        return;
    }
    if ((_pause_s -= delta_s) > 0) return;
    // 0.34 to 0.55 is the lying range: about a third of it asks for the den, and without one the
    // dog lies down on the spot. From 0.68 up nothing happens until the next pause is over.
    const float chance = any_chance().unit();
    _pause_s = between(3, 6);
    if (chance < 0.34f) begin_rest(Rest::sit, between(8, 18));
    else if (chance < 0.55f && any_chance().chance(0.35f) && own_den()) sleep();
    else if (chance < 0.55f) begin_rest(Rest::lie, between(10, 22));
    else if (chance < 0.68f) give_paw();
}

// --- rests ---

// In water it neither sits nor lies: its head would be below.
void FarmPet::begin_rest(Rest rest, float seconds) {
    // Returns before anything is changed, so the state from before goes on.
    if (stands_in_water()) return _figure->bark();
    _rest = rest;
    _rest_s = seconds;
    _part = Part::enter;
    // Time for the movement down; when it is over, rest starts the loop. On the way to the den no
    // such movement is played, as the dog walks.
    _part_s = rest == Rest::sit ? 0.95f : 1.15f;
    _pause_s = 0;
    _way.clear();
    _mood = Mood::none;
    _figure->look_at(nullptr);
    if (rest == Rest::sit) _figure->play("Sit", false, SIT_LOWERED);
    else if (rest != Rest::to_den) _figure->play("LieDown", false, LIE_LOWERED);
}

void FarmPet::rest(float delta_s) {
    if (_rest == Rest::to_den) {
        const auto den = own_den();
        // Without a den, or when the way takes too long, it sleeps where it is, for a shorter
        // time.
        if (!den || (_rest_s -= delta_s) <= 0) return begin_rest(Rest::sleep, between(14, 22));
        if (!_in_den) {
            if (!go(den->door, _def.wander_speed, 0.5f, delta_s)) {
                if (!progresses(delta_s)) _way.clear();
                return;
            }
            _in_den = true;  // from here on it knows the way: the walls are for others
        }
        const Vec3 way = den->bed - position();
        const float left = glm::length(way), step = _def.wander_speed * delta_s;
        if (left > step) {
            face(way, delta_s, 6);
            return set_position(position() + way * (step / left));
        }
        _yaw = std::atan2(den->out.x, den->out.z);
        return begin_rest(Rest::sleep, between(18, 36));
    }
    if (!_in_den) hold(delta_s);
    if (_mode == Mode::follow && _person && flat_distance(position(), _person->world_position()) > 6) return end_rest();
    if (_part == Part::enter && (_part_s -= delta_s) <= 0) {
        _part = Part::loop;
        if (_rest == Rest::sit) _figure->play("SittingIdle", true, SIT_LOWERED);
        else _figure->play(_rest == Rest::sleep ? "Sleep" : "LyingIdle", true, LIE_LOWERED);
    }
    // Runs from the beginning, the way down included, and is used again for getting up: the first
    // time it ends starts the exit, the second ends the rest.
    if ((_rest_s -= delta_s) > 0) return;
    if (_part == Part::exit) return end_rest();
    _part = Part::exit;
    _rest_s = _rest == Rest::sit ? 0.7f : 0.9f;
    _figure->play(_rest == Rest::sit ? "GetUpSit" : "GetUpLie", false, _rest == Rest::sit ? SIT_LOWERED : LIE_LOWERED);
}

void FarmPet::end_rest() {
    // May be called at any time: without a rest it leaves pause and figure alone. _in_den stays as
    // it is, so leaving the den is a matter of its own.
    if (std::exchange(_rest, Rest::none) == Rest::none) return;
    _pause_s = between(1.5f, 3.5f);
    _leg_s = 0;
    _figure->stand();
}

// --- emotes ---

void FarmPet::begin_emote(Emote emote, float seconds) {
    _emote = emote;
    _emote_s = seconds;
    _figure->stand();
}

void FarmPet::emote(float delta_s) {
    if (!_in_den) hold(delta_s);
    // Held at 0 in the last frame, where the patting sine is 0 as well, so the body ends in the
    // middle before it stands.
    const float t = std::max(0.0f, _emote_s -= delta_s);
    if (_emote == Emote::pat) {
        const float w = std::sin(14 * t);
        _figure->romp({0.04f * w, 0.05f * std::abs(w), 0}, {0, 0.35f * w, 0.12f * w});
    } else if (_emote == Emote::eat) {
        const float c = std::sin(11 * t), p = 0.5f + 0.5f * std::sin(5.5f * t);
        _figure->romp({0, -0.06f * p, 0.04f * p}, {0.42f * p + 0.08f * c, 0.06f * c, 0.04f * c});
    }
    if (t > 0) return;
    _emote = Emote::none;
    _figure->stand();
}

// --- the den ---

// Of the own plot; others have beds of their own.
std::optional<FarmPet::Den> FarmPet::own_den() const {
    for (Node* node : tree()->group(id("pet_den"))) {
        const auto* den = dynamic_cast<const FarmBuilding*>(node);
        if (!den || den->slot_id() != _home || !den->visual()) continue;
        const Box3 box = den->model_bounds();
        const Mat4& place = den->visual()->world_matrix();
        const Vec3 out = glm::normalize(transform_direction(place, {0, 0, 1}));
        const Vec3 middle = transform_point(place, Vec3(box.center().x, box.low.y, box.center().z));
        // Measured after the transform so that a scaled den counts with its real depth: 2 deep
        // gives 1, and the door spot lies 1.7 from the middle.
        const float deep = glm::length(transform_direction(place, {0, 0, box.size().z / 2}));
        Vec3 door = middle + out * (deep + 0.7f);
        door.y = plot_origin().y + PBC::PLOT_SURFACE_Y;
        return Den{middle + Vec3(0, 0.12f, 0), door, out};
    }
    return {};
}

// Whoever lies inside walks out through the door, whatever it was told.
void FarmPet::leave_den(float delta_s) {
    const auto den = own_den();
    // A den can vanish with the dog inside; then there is no door to walk to, and it is put on a
    // free spot.
    if (!den) {
        _in_den = false;
        return put(free_spot(position()));
    }
    const Vec3 way = den->door - position();
    const float left = glm::length(way), step = _def.follow_speed * delta_s;
    face(way, delta_s, 8);
    if (left > step) return set_position(position() + way * (step / left));
    _in_den = false;
    put(den->door);
}
