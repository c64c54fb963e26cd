// Who comes in: passwords, and lines on which nobody says who he is.
#pragma once

#include <string>

#include "server/town.h"

struct Account;
struct Visitor;
// On this line from now on; whoever was on another one with that account is sent out.
void sign_in(Town& town, Visitor& visitor, Account& account, const std::string& token, bool spectating);
void sign_out(Town& town, Visitor& visitor);  // the line stays
void finish_thinking(Town& town);     // lets in those whose password was worked out meanwhile
void turn_out_strangers(Town& town);  // call it once a second
