/*
 * Lets simulated accounts live in the town as visitors, with a Person beside each Visitor to hold
 * plans and timers. wake_people has to run first, as it creates town.people, which walk_people
 * reads without a check. After that walk_people takes a step about every 0.18 seconds and hands
 * each person to live, which waits out busy_until, changes the place when moves_at is due, and
 * then talks and drives or walks. Routes are planned in choose_way, used up in walk and ended in
 * arrive. The position itself sits in the visitor's figure, which tell_figure passes on after the
 * step.
 */
#include "server/people.h"

#include "rules/appearance.h"
#include "rules/clothes.h"
#include "rules/progression.h"
#include "server/presence.h"
#include "server/settle.h"
#include "server/social.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double STEP_S = 0.18;                              // as often as clients tell their place
constexpr float WALK_M_S = 2.8f, ROOM_M = 1.3f, SEES_M = 4;  // so far people in town keep from each other, and look ahead
constexpr double STAY_S[] = {240, 600}, AWAY_S[] = {5, 25}, SILENCE_S[] = {60, 420};

// clang-format off
constexpr const char* NAMES[] = {
    "Marta", "Tomás", "Lucía", "Bruno", "Inés", "Mateo", "Clara", "Joaquín", "Rosa", "Emilio", "Olivia", "Hugo", "Nuria", "Caio",
    "Elena", "Simón", "Violeta", "Andrés", "Beatriz", "Felipe", "Noa", "Gael", "Irene", "Tiago", "Alma", "Rubén", "Sofía", "Iván",
    "Julia", "Martín", "Paula", "Leo", "Carmen", "Nico", "Aurora", "Pablo", "Lía", "Óscar", "Vera", "Diego", "Maya", "Samuel",
    "Ana_Luz", "Ramiro", "Elsa", "Gonzalo", "Nina", "Álvaro", "Luna", "Marcos",
};
// clang-format on

// clang-format off
constexpr const char* WORDS[] = {
    "¡Buenos días, valle!", "¿Alguien tiene semillas de calabaza?", "Mis tomates ya están rojos", "hi all :)", "What a view today",
    "La panadería huele increíble hoy", "Bom dia, pessoal!", "¿Vieron mi cerca nueva?", "my sheep are judging me", "Hoy toca cosechar maíz",
    "Llueve y el trigo crece solo", "Nos vemos en la plaza", "Que linda fazenda!", "does anyone need wood?", "Acabo de plantar otro manzano",
    "El molino suena tan bien", "¡Qué bonito te quedó el huerto!", "brb, feeding the hens", "¿Quién vende zanahorias?", "See you at the fountain",
};
// clang-format on

// The streets around the fountain and the market stalls, kept clear of walls and benches.
struct Corner {
    Vec2 at;
    // Indexes into CORNERS. A -1 fills the third place where there are two ways on, and it has to
    // stand last, because choose_way looks at next[2] alone to count the ways.
    std::array<int, 3> next;
};
// clang-format off
constexpr Corner CORNERS[] = {
    {{-24, -24}, {3, 4, -1}}, {{24, -24}, {2, 5, -1}}, {{24, 26}, {1, 3, -1}}, {{-24, 26}, {0, 2, -1}},
    {{-11, -24}, {0, 5, 7}},  {{11, -24}, {1, 4, 6}},  {{11, 9}, {5, 7, -1}},  {{-11, 9}, {4, 6, -1}},
};
// clang-format on

// On every lived-in farm a path leads from the gate to the house, and a lane crosses it between the fields.
constexpr Vec2 GATE{0, 33}, CROSSING{0, 15}, DOOR{0, -1};
constexpr float LANE_REACH[] = {7, 28};

// Out of town, past two quarters of the fields and back, on the streets of content/world/streets.json; and the same on
// the other side.
constexpr Vec2 ROUND[] = {{24, 12.5f}, {150, 12.5f}, {192, 13},  {238, 4},  {280, 0}, {280, 140}, {280, 280}, {140, 280},
                          {0, 280},    {-2, 224},    {-12, 170}, {-8, 130}, {-8, 60}, {-8, 26},   {24, 26}};
constexpr Vec2 OTHER_ROUND[] = {{-24, 12.5f}, {-150, 12.5f}, {-190, 11}, {-236, 2}, {-280, 0}, {-280, 140}, {-280, 280}, {-140, 280},
                                {0, 280},     {-2, 224},     {-12, 170}, {-8, 130}, {-8, 60},  {-8, 26},    {-24, 26}};
constexpr Id CARS[] = {id("car_07"), id("car_06"), id("tractor_blue"), id("car_sm02")};
constexpr float DRIVES = 0.2f;                                                // of those who go out
constexpr float ROAD_M_S = 9, TOWN_M_S = 4, TURN_PER_S = 1.1f, BESIDE_M = 2;  // on the right side

double draw(Town& town, const double (&range)[2]) { return town.chance.range(static_cast<float>(range[0]), static_cast<float>(range[1])); }

void gesture(Town& town, Person& person, const char* clip, double seconds) {
    person.visitor->figure.action_clip = clip;
    ++person.visitor->figure.action_seq;
    person.busy_until = town.now() + seconds;
}

void stand(Town& town, Person& person, Vec2 at, int slot) {
    RemotePlayer& figure = person.visitor->figure;
    const Vec3 place = slot >= 0 ? on_plot(slot, at.x, at.y) : Vec3(at.x, MC::H_PLAINS, at.y);
    figure.x = place.x;
    figure.y = place.y;
    figure.z = place.z;
    person.visitor->present = true;
    tell_figure(town, *person.visitor, true);
}

std::span<const Vec2> round_of(const Person& person) { return person.round > 0 ? std::span(ROUND) : std::span(OTHER_ROUND); }

void set_out(Town& town, Person& person) {
    person.at_home = false;
    person.drives = CARS[town.chance.between(0, static_cast<int32_t>(std::size(CARS)) - 1)];
    person.round = town.chance.chance(0.5f) ? 1 : -1;
    const std::span<const Vec2> way = round_of(person);
    // For a driver, corner is the point just passed, and the way leads to the one after it. From
    // 14, the last of 15, (14 + 1) % 15 goes on to 0.
    person.corner = town.chance.between(0, static_cast<int32_t>(way.size()) - 1);
    const Vec2 from = way[person.corner], to = way[(person.corner + 1) % way.size()];
    RemotePlayer& figure = person.visitor->figure;
    figure.in_vehicle = true;
    figure.vehicle_id = person.drives;
    figure.rot_y = std::atan2(to.x - from.x, to.y - from.y);
    stand(town, person, from, -1);
}

// Toward the next corner on the right side of the way, turning as a car does.
void drive(Person& person, float seconds) {
    RemotePlayer& figure = person.visitor->figure;
    const std::span<const Vec2> way = round_of(person);
    const Vec2 from = way[person.corner], to = way[(person.corner + 1) % way.size()], along = glm::normalize(to - from);
    // The right-hand side lies at (-along.y, along.x). From {280, 0} to {280, 140} along is (0,
    // 1), so the car makes for {278, 140}, 2 m beside the middle.
    const Vec2 goal = to + Vec2(-along.y, along.x) * BESIDE_M, left = goal - Vec2(figure.x, figure.z);
    const float off = angle_difference(figure.rot_y, std::atan2(left.x, left.y));
    const float turn = clamp(off, -TURN_PER_S * seconds, TURN_PER_S * seconds);
    const bool in_town = std::abs(figure.x) < 60 && std::abs(figure.z) < 60;
    // More than half a radian off course halves the speed, 9 to 4.5 m/s, which tightens the bend;
    // from there on the wheel shows full lock too.
    const float speed = (in_town ? TOWN_M_S : ROAD_M_S) * (std::abs(off) > 0.5f ? 0.5f : 1);
    figure.rot_y += turn;
    figure.vehicle_steer = clamp(off * 2, -1.0f, 1.0f);
    figure.x += std::sin(figure.rot_y) * speed * seconds;
    figure.z += std::cos(figure.rot_y) * speed * seconds;
    // The next point is taken from 6 m away. At 4.5 m/s and 1.1 radians a second the car circles
    // with a radius of about 4 m, so it could go round an exact point without ever touching it.
    if (glm::length(left) < 6) person.corner = (person.corner + 1) % way.size();
}

// Between the town and one's own farm people vanish for a while, as those do who sign out and in.
void change_place(Town& town, Person& person) {
    person.moves_at = town.now() + draw(town, STAY_S);
    person.route.clear();
    // A move takes two calls. The first signs the person out and sets both times to the same
    // moment, so live waits and then calls again; the second finds the person absent and picks the
    // new place. Leaving at 1000 with 10 drawn means coming back at about 1010, to stay 240 to 600
    // seconds.
    if (person.visitor->present) {
        leave_world(town, *person.visitor);
        person.busy_until = town.now() + draw(town, AWAY_S);
        person.moves_at = person.busy_until;
        return;
    }
    const Plot* home = town.own_plot(*person.visitor->account);
    person.at_home = home && town.chance.chance(0.5f);
    person.drives = {};
    if (town.chance.chance(DRIVES)) return set_out(town, person);
    person.visitor->figure.in_vehicle = false;
    if (person.at_home) return stand(town, person, GATE, home->record.slot_id);
    person.corner = town.chance.between(0, static_cast<int32_t>(std::size(CORNERS)) - 1);
    stand(town, person, CORNERS[person.corner].at + person.stray, -1);
}

void choose_way(Town& town, Person& person) {
    if (!person.at_home) {
        const Corner& here = CORNERS[person.corner];
        const int ways = here.next[2] < 0 ? 2 : 3;
        person.corner = here.next[town.chance.between(0, ways - 1)];
        person.route = {CORNERS[person.corner].at + person.stray};
        return;
    }
    // Along the path to the crossing, then to the door, the gate or into the lane.
    const Plot* home = town.own_plot(*person.visitor->account);
    const Vec3 middle = on_plot(home->record.slot_id, 0, 0);
    const float side = town.chance.chance(0.5f) ? 1.0f : -1.0f;
    const Vec2 lane{side * town.chance.range(LANE_REACH[0], LANE_REACH[1]), CROSSING.y + town.chance.range(-1.5f, 1.5f)};
    const float aim = town.chance.unit();
    const Vec2 goal = aim < 0.7f ? lane : aim < 0.85f ? DOOR : GATE;
    const bool in_lane = std::abs(person.visitor->figure.x - middle.x) > 2;
    person.route = {goal};
    // The route is walked from its back, so the crossing pushed last comes first. From the lane to
    // the gate gives {GATE, CROSSING}; from the gate to the door the path is straight and needs no
    // crossing. Without it a walker would cut across the fields.
    if (in_lane || goal == lane) person.route.push_back(CROSSING);
    for (Vec2& point : person.route) point += Vec2(middle.x, middle.z);
}

void arrive(Town& town, Person& person) {
    RemotePlayer& figure = person.visitor->figure;
    if (!person.at_home) {
        if (town.chance.chance(0.4f)) person.busy_until = town.now() + town.chance.range(2, 12);
        return;
    }
    figure.rot_y = town.chance.chance(0.5f) ? 0 : PI;  // to the field on either side of the lane
    if (town.chance.chance(0.5f)) gesture(town, person, "PickUp_Kneeling", 3);
    else gesture(town, person, "Farm_ScatteringSeeds", 4);
}

// Away from whoever is close, and in time past whoever is in the way, on the right if he is straight ahead. Nobody: 0.
Vec2 makes_room(const Town& town, const Person& person, Vec2 way) {
    const RemotePlayer& figure = person.visitor->figure;
    const Vec2 right(-way.y, way.x);
    Vec2 aside(0);
    for (const Person& other : town.people->all) {
        if (&other == &person || !other.visitor->present || other.at_home || other.drives) continue;
        const Vec2 apart = Vec2(figure.x, figure.z) - Vec2(other.visitor->figure.x, other.visitor->figure.z);
        const float distance = glm::length(apart), beside = glm::dot(apart, right), ahead = -glm::dot(apart, way);
        // The push fades with distance: at 0.65 m it is 1 - 0.65 / 1.3, a half, and at 1.3 m
        // nothing. The 0.01 keeps two people on one spot from dividing by zero.
        if (distance < ROOM_M) aside += apart / std::max(distance, 0.01f) * (1 - distance / ROOM_M);
        // Two who meet head on have beside at 0 and both step to their own right, which parts
        // them. Whoever is more than 0.2 m to the left of the other goes left instead, the shorter
        // way round.
        if (ahead > 0 && ahead < SEES_M && std::abs(beside) < ROOM_M)
            aside += (beside > -0.2f ? right : -right) * (1 - std::abs(beside) / ROOM_M);
    }
    return aside;
}

void walk(Town& town, Person& person, float seconds) {
    RemotePlayer& figure = person.visitor->figure;
    if (!person.at_home && !person.route.empty()) {
        const Vec2 way = person.route.back() - Vec2(figure.x, figure.z);
        const float distance = glm::length(way);
        const Vec2 aside = distance > 0.01f ? makes_room(town, person, way / distance) : Vec2(0);
        if (aside != Vec2(0) && distance < ROOM_M) return person.route.pop_back();  // somebody stands there already: on to elsewhere
        // A push longer than 1 is cut to walking pace, a shorter one moves in proportion: 0.5
        // gives half of 2.8 * 0.18, about 0.25 m.
        const float most = WALK_M_S * seconds / std::max(glm::length(aside), 1.0f);
        figure.x += aside.x * most;
        figure.z += aside.y * most;
    }
    // What a reached point leaves of the step goes into the next one: with 0.5 m to walk and the
    // crossing 0.2 m off, 0.3 m are walked beyond it. Otherwise people would falter at the
    // crossing.
    float left = WALK_M_S * seconds;
    while (left > 0 && !person.route.empty()) {
        const Vec2 way = person.route.back() - Vec2(figure.x, figure.z);
        const float distance = glm::length(way);
        const float step = std::min(left, distance);
        if (distance > 0.01f) {
            figure.rot_y = std::atan2(way.x, way.y);
            figure.x += way.x / distance * step;
            figure.z += way.y / distance * step;
        }
        left -= step;
        if (step < distance) break;
        person.route.pop_back();
        if (person.route.empty()) arrive(town, person);
    }
}

void talk(Town& town, Person& person) {
    if (town.now() < person.next_words_at) return;
    // Zero means that no silence was drawn yet. The first call just draws one, or the whole town
    // would speak at once after wake_people.
    const bool first = person.next_words_at == 0;
    person.next_words_at = town.now() + draw(town, SILENCE_S);
    if (first) return;
    const char* words = WORDS[town.chance.between(0, static_cast<int32_t>(std::size(WORDS)) - 1)];
    if (town.chance.chance(0.3f)) say_to_town(town, person.visitor->figure, words);
    else say_nearby(town, person.visitor->figure, words);
}

void live(Town& town, Person& person, float seconds) {
    if (town.now() < person.busy_until) return;
    if (town.now() >= person.moves_at) change_place(town, person);
    // Asked again, because change_place may just have signed the person out and set a new
    // busy_until; nobody absent talks or moves.
    if (!person.visitor->present || town.now() < person.busy_until) return;
    talk(town, person);
    if (person.drives) {
        drive(person, seconds);
    } else {
        if (person.route.empty()) choose_way(town, person);
        walk(town, person, seconds);
    }
    tell_figure(town, *person.visitor, false);
}

}  // namespace

Account& add_person(Town& town, int number) {
    constexpr int KNOWN = static_cast<int>(std::size(NAMES));
    std::string name = NAMES[number % KNOWN];
    // The list has 50 names. Number 3 gets the plain fourth name if it is free; number 53 tries
    // the same one, and if that is taken puts 1 + 2 = 3 behind it, then counts on until no account
    // has the name.
    for (int again = number / KNOWN; town.account_named(name); ++again) name = NAMES[number % KNOWN] + std::to_string(again + 2);
    Account& account = town.add_account(name, "");
    // A source of its own, seeded by world and number, gives the same person the same looks and
    // purse in the same world. The order of draws matters: one put in between changes what is
    // drawn after it.
    Random draws(static_cast<uint64_t>(town.record.world_seed) * 7919 + number);
    account.simulated = true;
    account.tutorial_hud_done = true;
    account.gender = draws.chance(0.5f) ? Gender::female : Gender::male;
    for (const auto& field : AppearanceCatalog::fields())
        account.appearance.*field.member = field.choices[draws.between(0, static_cast<int32_t>(field.choices.size()) - 1)].id;
    for (const auto& slot : ClothingCatalog::slots()) {
        const auto offered = ClothingCatalog::items_for_slot(slot.slot, account.gender);
        if (!offered.empty() && (slot.slot != GearSlot::gloves && (slot.slot != GearSlot::helmet || draws.chance(0.5f))))
            account.gear.*slot.worn = offered[draws.between(0, static_cast<int32_t>(offered.size()) - 1)];
    }
    account.level = draws.between(2, 24);
    account.xp = ProgressionCatalog::xp_for_level(account.level) + draws.between(0, 70);
    account.gold = draws.between(300, 60000);
    account.play_seconds = account.xp * 9.0;
    if (draws.chance(0.3f)) {  // walks a dog
        account.pet_id = id("aslan");
        account.pet_mode = PetMode::follow;
        account.pet_follow_uid = account.user_id;
    }
    town.keep(account);
    return account;
}

void wake_people(Town& town, int count) {
    std::vector<Account*> sleeping;
    for (const auto& [user, account] : town.accounts)
        if (account->simulated) sleeping.push_back(account.get());
    // By id, so that the same accounts wake first whatever order town.accounts gives; missing ones
    // are then added up to count.
    std::sort(sleeping.begin(), sleeping.end(), [](const Account* a, const Account* b) { return a->user_id < b->user_id; });
    while (static_cast<int>(sleeping.size()) < count) sleeping.push_back(&add_person(town, static_cast<int>(sleeping.size())));
    town.people = std::make_unique<People>();
    for (int i = 0; i < count; ++i) {
        auto visitor = std::make_unique<Visitor>();
        visitor->account = sleeping[i];
        enter_world(town, *visitor);
        Person person;
        // The pointer is taken before the move below. The Visitor stays in place while
        // town.visitors takes ownership, and has to remain there as long as the Person points at
        // it.
        person.visitor = visitor.get();
        person.stray = {town.chance.range(-0.8f, 0.8f), town.chance.range(-0.8f, 0.8f)};
        town.visitors.push_back(std::move(visitor));
        town.people->all.push_back(std::move(person));
    }
}

void walk_people(Town& town, double seconds) {
    People& people = *town.people;
    if (town.now() < people.next_step) return;
    // next_step is the last step plus 0.18, so this is the time since that step. Called 0.05 s
    // late it gives 0.23; after 30 s it gives 1.
    const double step = std::clamp(town.now() - people.next_step + STEP_S, STEP_S, 1.0);  // after a pause nobody runs
    people.next_step = town.now() + STEP_S;
    for (Person& person : people.all) live(town, person, static_cast<float>(step));
}
