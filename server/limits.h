// How often somebody may do something, and which names they may take.
#pragma once

#include <algorithm>
#include <string>
#include <string_view>

// So many times at once, then once in so many seconds.
struct Pace {
    double free_at = 0;  // when everything is allowed again

    bool allows(double now, int at_once, double every_s) {
        const double next = std::max(free_at, now) + every_s;
        if (next > now + at_once * every_s + 0.001) return false;
        free_at = next;
        return true;
    }
    void give_back(double every_s) { free_at -= every_s; }
};

// The letters of the game's three languages, digits and a few signs: nobody can look like another by a letter that
// cannot be seen or told apart.
bool has_odd_letter(std::string_view name);
// The same for names that differ in accents and capital letters only.
std::string plain_name(std::string_view name);
