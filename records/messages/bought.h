// What the player bought in town within a day, which the town does not buy back: his windows offer no more than it takes.
#pragma once

#include "records/messages/op.h"
#include "records/plot.h"

#include <vector>

struct BoughtInTown {
    std::vector<ItemLine> bought;
};
TB_RECORD(BoughtInTown);

namespace Say {
inline constexpr Op<BoughtInTown> bought_in_town{"bought_in_town"};
}
