// What those who look after the town may do: clock, weather, gifts, sending somebody out, and telling everybody of it.
#pragma once

#include "server/requests.h"

#include <span>

// Gives the right to these accounts, "ana,ben", and takes it from all others. A sentence when one is missing: the first
// stranger to register that name would get the town.
std::string set_keepers(Town& town, std::string_view names);
void give_right(Town& town, Account& who, bool on);  // or takes it, also in the middle of his evening
bool is_banned(const Town& town, const Account& who);
Refused still_banned(const Town& town, const Account& who);  // and for how long

// Everybody is sent out, and the server begins anew once it has stored everything. 0: no longer.
void plan_restart(Town& town, double at);
void tend_restart(Town& town);

// One command, taken apart.
struct Order {
    Town& town;
    Visitor& me;
    std::vector<std::string> words;  // the first is the command
    std::string text;                // all that follows it, as it was typed

    std::string word(size_t at) const { return at < words.size() ? words[at] : ""; }
    Account* person(size_t at) const { return town.account_named(word(at)); }
    bool number(size_t at, int64_t low, int64_t high, int64_t& to) const;  // a whole one
    void done(const std::string& what) const;
};
struct KnownOrder {
    const char* name;
    Refused (*run)(const Order&);
};
std::span<const KnownOrder> orders_about_people();  // keeper_people.cpp
std::span<const KnownOrder> orders_about_restarts();
