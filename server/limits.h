// How often somebody may do something.
#pragma once

#include <algorithm>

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
