/*
 * Lets the one bench with this id be sat on.
 */
#include "game/buildings/building_part.h"
#include "game/common/bench_seat.h"

void add_seat(FarmBuilding& building) {
    if (building.record().building_id == id("building_decor_bench_01")) building.add<BenchSeat>();
}
