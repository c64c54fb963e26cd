// Players' dogs: who owns them, who shares one, and whom each follows. Where a dog is belongs to the clients: no place
// is ever told, for a dog that was given one walks nowhere by itself.
#pragma once

#include "server/town.h"

// A dog, and its den where the plot has room for one.
void give_dog(Town& town, Account& to);
void send_lonely_pets_home(Town& town);  // of those whose person has been away for long

void add_pets(const Town& town, const Account& me, AnswerPatch& news);
void pets_changed(Town& town);  // everybody hears of it in a moment
void tell_pets(Town& town);
