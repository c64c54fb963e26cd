// HandWork: what the player does on the own plot by hand, from what is nearest to the ground itself: sowing, harvesting,
// felling; animals, fruit and buildings have a part each. The motion begins at the press; the request leaves when the hand
// gets there. The server alone changes the plot.
#pragma once

#include "game/farming/plot_work.h"

class BuildingCare;
class Gathering;

class HandWork : public PlotWork {
public:
    HandWork();

private:
    void ready() override;
    void frame(float delta_s) override;

    bool unlock_by_click();
    bool show_closed_land(int slot);
    std::optional<Offer> land_offer();
    std::optional<Offer> plot_offer();  // every cell of the own plot has one, if only to say nothing
    std::optional<Offer> rim_offer(const OwnGround& here);
    std::optional<Offer> cell_offer(const OwnGround& here);
    std::optional<Offer> soil_offer(const OwnGround& here, const Tile& tile);
    std::optional<Cell> bed_at_hand(const OwnGround& here, bool (*wanted)(const Tile&), bool touched = true) const;
    std::optional<Offer> ripe_at_hand(const OwnGround& here, bool touched = true);
    std::optional<Offer> place_animal(const OwnGround& here);
    Offer tree_offer(int slot, const Tree& tree);
    Offer trunk_beside(const OwnGround& here);
    bool means_closed_land(const OwnGround& here) const;
    Offer at_lock(const OwnGround& here);

    bool sow(int slot, Id seed, Cell cell);
    bool harvest(int slot, Cell cell);
    void ask_for(float gesture_s, Callback<void()> ask);

    Gathering* _gathering;
    BuildingCare* _buildings;
    float _harvest_left = 0, _sow_left = 0;
};
