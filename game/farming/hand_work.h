// HandWork: what the player does on the own plot by hand: sowing, harvesting, picking fruit, collecting from animals,
// storing, repairing. The motion begins at the press; the request leaves when the hand gets there. The server alone
// changes the plot.
#pragma once

#include "engine/scene/node.h"
#include "game/player/offers.h"
#include "records/plot.h"

#include <vector>

class GameNet;
class LocalPlayer;

class HandWork : public Node {
public:
    HandWork() : Node("HandWork") { run_frames(); }

    std::optional<Offer> fruit_offer();
    std::optional<Offer> plot_offer();  // every cell of the own plot has one, if only to say nothing
    bool collect_aimed_animal();        // where the pointer looks

private:
    struct Here {
        int slot;
        Cell cell;
        Vec3 origin;
        bool on_grid;
    };
    void enter() override;
    void frame(float delta_s) override;
    std::optional<Here> own_ground() const;  // none: not on the own plot
    GameNet& net() const;

    std::optional<Offer> repair_offer(const Here& here);
    std::optional<Offer> station_offer(const Here& here);
    std::optional<Offer> cell_offer(const Here& here);
    Offer tree_offer(int slot, const Tree& tree);
    Offer trunk_beside(const Here& here);
    std::optional<Offer> soil_offer(const Here& here, const Tile& tile);
    Offer warning(const char* key, bool throttled = true);
    std::optional<Offer> place_first_animal(const Here& here);
    Offer collect_offer(const Here& here);

    bool sow(int slot, Id seed, Cell cell);
    bool harvest(int slot, Cell cell);
    bool repair(const Here& here, const Building* building, const Tile* tile);
    bool carries_for(bool silo) const;
    bool store_carried(int slot, bool silo);
    const Animal* animal_near(const Here& here, const Vec3& point) const;
    const Animal* animal_to_collect(const Here& here, const Vec3& point) const;
    double due_s(Cell cell, int64_t last_collect_at, int every_s) const;  // seconds until something can be fetched there again
    void fetches(Cell cell, int64_t last_collect_at);
    double product_due_s(const Animal& animal) const;
    bool collect_near(const Here& here, const Vec3& point);
    double fruit_due_s(const Tree& tree) const;
    const Tree* fruit_tree_near(const Here& here) const;
    Vec3 middle_of(int slot, Cell cell) const;  // at the player's height
    float play(const char* clip, const Vec3& place);
    void ask_for(float gesture_s, Callback<void()> ask);

    // Asked for, and the answer is still on its way.
    struct Fetched {
        Cell cell;
        int64_t last_collect_at;
        float left_s;
    };
    std::vector<Fetched> _fetched;
    LocalPlayer* _player = nullptr;
    bool _offering = false;
    float _harvest_left = 0, _sow_left = 0, _collected_left = 0, _warn_left = 0;
};
