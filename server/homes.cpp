#include "server/homes.h"
void build_homes(Town&, int) {}
