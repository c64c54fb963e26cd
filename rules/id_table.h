// Finds the row of a constant table by its id, in constant time: the index is laid out while compiling.
//
//   constexpr IdTable CROPS_BY_SEED(CROPS, &GroundCrop::seed);
//   const GroundCrop* crop = CROPS_BY_SEED.find(seed);          // nullptr: not in the table
//
// Of rows with equal ids the first is found.
#pragma once

#include "base/id.h"

#include <array>
#include <bit>
#include <cstddef>

template <class Row, size_t N> class IdTable {
public:
    template <class Key> constexpr IdTable(const Row (&rows)[N], Key Row::*key) : _rows(rows) {
        for (size_t i = 0; i < N; ++i) {
            const uint32_t hash = Id(rows[i].*key).hash;
            size_t slot = place_of(hash);
            while (_slots[slot].row && _slots[slot].hash != hash) slot = (slot + 1) % SLOTS;
            if (!_slots[slot].row) _slots[slot] = {hash, static_cast<uint32_t>(i + 1)};
        }
    }

    constexpr const Row* find(Id id) const {
        for (size_t slot = place_of(id.hash); _slots[slot].row; slot = (slot + 1) % SLOTS)
            if (_slots[slot].hash == id.hash) return _rows + _slots[slot].row - 1;
        return nullptr;
    }
    constexpr bool has(Id id) const { return find(id) != nullptr; }

private:
    struct Slot {
        uint32_t hash = 0, row = 0;  // row counts from 1; 0 is a free slot
    };
    static constexpr size_t SLOTS = std::bit_ceil(N * 2);
    static constexpr size_t place_of(uint32_t hash) { return (hash * 0x9E3779B1u >> 8) % SLOTS; }

    const Row* _rows;
    std::array<Slot, SLOTS> _slots{};
};

// The ids of a table's rows, in their order.
template <class Row, size_t N, class Key> constexpr std::array<Id, N> ids_of(const Row (&rows)[N], Key Row::*key) {
    std::array<Id, N> ids{};
    for (size_t i = 0; i < N; ++i) ids[i] = rows[i].*key;
    return ids;
}
