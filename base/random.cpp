/*
 * Draws repeatable numbers from a 64-bit state and makes smooth noise that keeps no state. Each
 * next() steps the state, and between() takes at most one draw from it, so the order of calls
 * decides what comes out. smooth_noise() instead hashes the corners of the cell around a point and
 * blends them.
 */
#include "base/random.h"

#include <chrono>
#include <cmath>

void Random::set_seed(uint64_t seed) {
    // The increment must be odd, or the generator would not pass through all its states.
    _stream = (seed << 1) | 1;
    _state = 0;
    next();
    _state += seed ^ 0x853C49E6748FEA9Bull;
    next();
}

// PCG-XSH-RR: small, fast, and the same everywhere.
uint32_t Random::next() {
    const uint64_t old = _state;
    _state = old * 6364136223846793005ull + _stream;
    const auto mixed = static_cast<uint32_t>(((old >> 18) ^ old) >> 27);
    const auto turn = static_cast<uint32_t>(old >> 59);
    // The mask keeps a turn of 0 from shifting by 32, which is undefined.
    return (mixed >> turn) | (mixed << ((32 - turn) & 31));
}

int32_t Random::between(int32_t low, int32_t high) {
    if (high <= low) return low;
    // 64 bits hold even the full range of 2^32 values. For 1 to 6 the span is 6, and a draw of
    // 0x80000000 gives 1 + 3 = 4.
    const uint64_t span = static_cast<uint64_t>(static_cast<int64_t>(high) - low) + 1;
    return static_cast<int32_t>(low + static_cast<int64_t>((next() * span) >> 32));
}

Random& any_chance() {
    thread_local Random random(static_cast<uint64_t>(std::chrono::steady_clock::now().time_since_epoch().count()));
    return random;
}

namespace {

float lattice(uint32_t seed, int32_t x, int32_t y) {
    uint32_t h = seed ^ static_cast<uint32_t>(x) * 0x27D4EB2Du ^ static_cast<uint32_t>(y) * 0x165667B1u;
    h = (h ^ (h >> 15)) * 0x85EBCA6Bu;
    h = (h ^ (h >> 13)) * 0xC2B2AE35u;
    h ^= h >> 16;
    return static_cast<float>(h) * (2.0f / 4294967295.0f) - 1.0f;
}

// Its slope is 0 at both ends, so neighboring cells join without a kink.
float fade(float t) { return t * t * t * (t * (t * 6 - 15) + 10); }

}  // namespace

float smooth_noise(uint32_t seed, float x) { return smooth_noise(seed, x, 0.0f); }

float smooth_noise(uint32_t seed, float x, float y) {
    const float fx = std::floor(x), fy = std::floor(y);
    const auto ix = static_cast<int32_t>(fx), iy = static_cast<int32_t>(fy);
    const float u = fade(x - fx), v = fade(y - fy);
    const float a = lattice(seed, ix, iy), b = lattice(seed, ix + 1, iy);
    const float c = lattice(seed, ix, iy + 1), d = lattice(seed, ix + 1, iy + 1);
    return (a + (b - a) * u) * (1 - v) + (c + (d - c) * u) * v;
}
