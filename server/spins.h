// The prize wheel. Spins come back by themselves, one every ten minutes, up to a cap.
#pragma once

#include "server/town.h"

#include <string_view>

constexpr int32_t SPINS_CAP = 50;

bool regain_spins(const Town& town, Account& who);
void add_spins(const Town& town, const Account& who, AnswerPatch& news);

struct SpinResult {
    std::vector<std::string> reels;  // three symbols, left to right
    std::vector<SpinReward> rewards;
};
// What the wheel shows and gives for such a bet. `forced`, "spins" or "jackpot", is for administrators who try it.
SpinResult turn_wheel(Random& chance, const Account& who, int bet, std::string_view forced = "");
