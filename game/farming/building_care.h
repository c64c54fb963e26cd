// BuildingCare: what hands do at a building of one's own: mend it, fill the store or the silo, take the mill's flour.
#pragma once

#include "game/farming/plot_work.h"

class BuildingCare : public PlotWork {
public:
    BuildingCare() : PlotWork("BuildingCare") {}
    std::optional<Offer> offer(const OwnGround& here);

private:
    std::optional<Offer> repair_offer(const OwnGround& here);
    std::optional<Offer> station_offer(const OwnGround& here);
    bool repair(const OwnGround& here, const Building* building, const Tile* tile);
    bool carries_for(bool silo) const;
    bool store_carried(int slot, bool silo);
};
