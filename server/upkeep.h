// What wears down while its owner plays, and what spoils outside the cold.
#pragma once

#include "server/town.h"

// So much play has gone by: stores, pens and mills on the player's land lose what one piece of wood gives back. Seldom, since
// whatever is worn asks for a hammer before it serves again.
constexpr double WEARS_EVERY_S = 25 * 3600;
void wear_down(Town& town, const Account& owner);

// Fresh goods grow older, wherever they lie and whether their owner is here or not. What is moved keeps its age.
void age_goods(Town& town);
void move_fresh(std::vector<FreshGoods>& from, std::vector<FreshGoods>& to, Id item, int64_t qty);
// What spoiled while he was away, if anything did. Told once.
void tell_spoiled_while_away(Town& town, Account& who, AnswerPatch& news);
