// Difference: what is still to do until what stands is what a list wants. Plain bookkeeping, without nodes.
//
//   beds.want(rows);                         // whenever there is a newer list, also in the middle of the work:
//   while (const auto* step = beds.next()) { // what was done counts, the rest goes on toward the newer one
//       ...; beds.did();
//   }
//
// Rows are told apart by their keys; of two with one key the later counts. A row with another revision than the
// one that stands is to be built anew.
#pragma once

#include <cstdint>
#include <deque>
#include <span>
#include <unordered_map>

struct WantedRow {
    uint64_t key = 0;
    uint32_t revision = 0;  // never 0
    int row = 0;            // its place in the list
};

class Difference {
public:
    struct Step {
        uint64_t key = 0;
        int row = 0;  // -1: it goes
    };

    void want(std::span<const WantedRow> rows);

    // What goes comes first, then the rest in the order of its list. nullptr: all stands as wanted.
    const Step* next() const { return _steps.empty() ? nullptr : &_steps.front(); }
    void did();
    void put_off();  // after all others
    size_t left() const { return _steps.size(); }
    size_t standing() const { return _things.size(); }

private:
    struct Thing {
        uint32_t standing = 0;  // the revision that stands; 0: none
        uint32_t wanted = 0;
        uint32_t round = 0;  // when it was last wanted
        int row = 0;
    };
    std::unordered_map<uint64_t, Thing> _things;
    std::deque<Step> _steps;
    uint32_t _round = 0;
};
