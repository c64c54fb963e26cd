#include "server/people.h"
void wake_people(Town&, int) {}
void walk_people(Town&, double) {}
