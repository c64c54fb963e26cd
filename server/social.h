// Friends, and what is said in town.
#pragma once

#include "server/town.h"

void add_friends(Town& town, const Account& me, AnswerPatch& news);
void tell_friends(Town& town, const Account& of);  // that somebody came or went
void say_nearby(Town& town, const RemotePlayer& who, const std::string& text);
void say_to_town(Town& town, const RemotePlayer& who, const std::string& text);
