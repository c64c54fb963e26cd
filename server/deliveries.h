// Online orders: paid at once, brought to one's plot some minutes later, fetched there box by box.
#pragma once

#include "server/town.h"

void arrive_deliveries(Town& town);  // once a second: tells whose order has come
