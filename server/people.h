// Simulated players: they walk about town, look after their farms, drive round the valley and chat.
#pragma once

#include "server/town.h"

// The account of the simulated player of that number.
Account& add_person(Town& town, int number);
void wake_people(Town& town, int count);
void walk_people(Town& town, double seconds);

struct Person {
    Visitor* visitor = nullptr;
    Vec2 stray{0};            // how far beside everybody's path this one walks
    std::vector<Vec2> route;  // still to walk, the next point last
    size_t corner = 0;        // of the town's streets, where the last route ended
    bool at_home = false;
    Id drives;                                               // goes round the valley in it; no id: on foot
    int round = 0;                                           // which way round
    double busy_until = 0, moves_at = 0, next_words_at = 0;  // moves: between town and farm
};
struct People {
    std::vector<Person> all;
    double next_step = 0;
};
