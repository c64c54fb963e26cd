// One stretch of weather, festival or scarcity in the town. The past ones are kept as long as a crop may have grown through
// them.
#pragma once

#include "base/fields.h"
#include "base/id.h"

struct PastEvent {
    Id event;
    double from = 0, until = 0;  // unix seconds of the server; the end may lie ahead
};
TB_RECORD(PastEvent);
