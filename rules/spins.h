// The prize wheel's bets and what its reels show, alike on both sides.
#pragma once

namespace Spins {

inline constexpr int BETS[] = {1, 3, 5, 10};  // spins at once
inline constexpr const char* SYMBOLS[] = {"coin_small", "coin_medium", "coin_big", "spins", "seed", "cosmetic", "jackpot", "blank"};

}  // namespace Spins
