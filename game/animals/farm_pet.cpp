/*
 * Decides, step by step, what one dog does and passes its pace and direction on to the DogFigure.
 * The setters and orders only change state; step() then lets ride() go first and otherwise calls
 * act(), which follows the first state that applies: emote, rest, leaving the den, the server's
 * place, and last the mode. Thus an order can interrupt a walk, and the walk goes on when the
 * order has run out.
 */
#include "game/animals/farm_pet.h"

#include "base/flat.h"
#include "base/random.h"
#include "game/animals/dog_figure.h"
#include "game/common/people.h"

FarmPet::FarmPet(int64_t owner, const PetCatalog::PetDef& def)
    : WalkingBody(0.2f, 0.7f, "Pet_" + std::to_string(owner)), _owner(owner), _def(def), _glide(add<BetweenSteps>()) {
    mask = PET_MASK;
    steepest = radians(55);
    set_look({.layer = 0});
    _figure = _glide->add<DogFigure>(def);
    join(id("pet"));
    run_steps();
}

void FarmPet::enter() { _progress = position(); }

std::string FarmPet::doing() const {
    if (!visible()) return _riding ? "rides" : "away";
    // The words are picked by the enum's number, so they must stay in the order of Emote, and
    // those below in the order of Rest.
    if (_emote != Emote::none) return std::array{"", "barks", "is_patted", "eats", "gives_paw"}[static_cast<size_t>(_emote)];
    if (_rest != Rest::none) return std::array{"", "sits", "lies", "sleeps", "goes_to_den"}[static_cast<size_t>(_rest)];
    if (_told) return "obeys_server";
    if (_mode == Mode::go_plot) return "goes_home";
    if (_mode == Mode::follow) return _holding ? "waits" : "follows";
    return _mood == Mood::excited ? "greets" : _mood == Mood::along ? "trots_along" : "at_home";
}

// A follower without care takes no steps and its own position grows stale, so the person's stands
// for it.
Vec3 FarmPet::seen_from() const { return _mode == Mode::follow && !_told && _person ? _person->world_position() : position(); }

void FarmPet::set_mode(Mode mode, bool anew) {
    // The same mode leaves a walk under way undisturbed; anew forces a fresh start. _told is kept
    // either way, so the server's place still comes before the mode.
    if (mode == _mode && !anew) return;
    _mode = mode;
    _holding = _sprints = false;
    _speed = _lost_s = _stuck_s = 0;
    _way.clear();
    _trail.clear();
    _mood = Mood::none;
    _pause_s = _leg_s = 0;
    end_rest();
    _figure->stand();
}

void FarmPet::set_person(Node3D* person) {
    if (_person.get() == person) return;
    _person = person;
    _rider = dynamic_cast<const Person3D*>(person);
    _trail.clear();
    // Starts from the new person's place, so that the way between two people does not count as
    // movement.
    if (person) _person_at = person->world_position();
    _person_still_s = 0;
}

void FarmPet::set_care(Care care) {
    if (care == _care) return;
    const bool slept = _care == Care::none;
    _care = care;
    run_steps(care != Care::none);
    _figure->set_detail(care == Care::none ? 0 : 1);
    mask = care == Care::full ? PET_MASK : 0;
    // It stood still while nobody cared for it, so the person may be far ahead by now.
    if (slept && _mode == Mode::follow && !_told && _person && glm::distance(position(), _person->world_position()) > 8)
        put_beside_person();
    // With a mask of 0 it may have walked into something; before it collides again it needs a spot
    // where it fits.
    if (care == Care::full && !_in_den && !_riding) put(fits(position()) ? position() : free_spot(position()));
}

void FarmPet::take_place(const Vec3& place, bool at_once) {
    if (!finite(place) || place == Vec3(0)) return;
    const Vec3 spot = free_spot(place);
    const bool first = !std::exchange(_was_told, true);
    _told = spot;
    const float away = glm::distance(position(), spot);
    // Beyond 20 m it jumps, else it walks there through _told. The first place is stricter: at 5 m
    // the first jumps and a later one walks. A resting dog is not moved, but this still uses up
    // the first time.
    if (_rest == Rest::none && (away > 20 || (first && (at_once || away > 0.8f)))) put(spot);
}

// The order of what it does: what it was told last comes first.
void FarmPet::step(float delta_s) {
    if (!_figure) return;
    watch_person();
    if (ride()) return;
    const Vec3 before = position();
    act(delta_s);
    const Vec3 went = position() - before;
    const float speed = flat_length(went) / delta_s;
    // Over 12 m/s is a jump by put() and not a run, so it counts as standing: 3 m in 1/60 s would
    // be 180 m/s. The rest is smoothed, so the legs do not follow each jolt.
    _pace += ((speed > 12 ? 0 : speed) - _pace) * std::min(1.0f, 12 * delta_s);
    _figure->swim(afloat());
    _figure->stride(_pace, delta_s);
    _figure->set_yaw(_yaw);
}

void FarmPet::act(float delta_s) {
    if (_emote != Emote::none) return emote(delta_s);
    if (_rest != Rest::none) return rest(delta_s);
    if (_in_den) return leave_den(delta_s);
    if (_told) return obey_server(delta_s);
    switch (_mode) {
    case Mode::follow: return follow(delta_s);
    case Mode::go_plot: return go_home(delta_s);
    case Mode::plot: return live_at_home(delta_s);
    }
}

// --- orders ---

void FarmPet::speak() {
    // Ends the rest first, because act() would otherwise return to it after the bark.
    end_rest();
    begin_emote(Emote::bark, 1.7f);
    _figure->play("Threaten");
    _figure->bark();
}

void FarmPet::be_patted() {
    end_rest();
    _mood = Mood::none;
    begin_emote(Emote::pat, 1.6f);
    _figure->bark();
}

void FarmPet::eat() {
    end_rest();
    begin_emote(Emote::eat, 2.6f);
}

void FarmPet::give_paw() {
    end_rest();
    if (stands_in_water()) return _figure->bark();
    begin_emote(Emote::paw, 2);
    _figure->play("GivePaw", false, 0.12f);
}

void FarmPet::sit() { begin_rest(Rest::sit, any_chance().range(7, 14)); }

// In its den when that is near enough to be reached soon, else where it stands.
void FarmPet::sleep() {
    constexpr float LONGEST_WALK_S = 24;
    const auto den = own_den();
    const Vec3 at = position();
    // The factor 0.8 leaves time for detours, as the distance is a straight line: at 1 m/s the den
    // may be 19.2 m away.
    const bool near = den && on_its_plot() && flat_distance(at, den->door) < LONGEST_WALK_S * _def.wander_speed * 0.8f;
    begin_rest(near ? Rest::to_den : Rest::sleep, near ? LONGEST_WALK_S : any_chance().range(14, 28));
}
