// Chance. The same seed gives the same draws on every machine: whatever players must see alike
// draws from a Random of its own, in a fixed order.
#pragma once

#include <cstdint>

class Random {
public:
    explicit Random(uint64_t seed = 0) { set_seed(seed); }
    void set_seed(uint64_t seed);

    uint32_t next();                                               // any 32 bits
    float unit() { return (next() >> 8) * (1.0f / 16777216.0f); }  // 0 <= x < 1
    float range(float low, float high) { return low + (high - low) * unit(); }
    int32_t between(int32_t low, int32_t high);  // both included
    bool chance(float share) { return unit() < share; }

private:
    uint64_t _state, _stream;
};

// Seeded from the clock; for whatever nobody else sees.
Random& any_chance();

// Smooth noise, -1..1, one bump about every unit.
float smooth_noise(uint32_t seed, float x);
float smooth_noise(uint32_t seed, float x, float y);
