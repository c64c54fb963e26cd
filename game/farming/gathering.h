// Gathering: what animals and fruit trees of one's own plot give again and again: who of them is next, in how many seconds,
// and the hand that takes it.
#pragma once

#include "engine/render/camera3d.h"
#include "game/farming/plot_work.h"

#include <vector>

class Gathering : public PlotWork {
public:
    Gathering() : PlotWork("Gathering") { run_frames(); }

    std::optional<Offer> collect_offer(const OwnGround& here);  // none: no animal in reach
    bool just_collected() const { return _collected_left > 0; }
    bool behind_wall(const Vec3& place) const;  // for the player's hand

private:
    void ready() override;
    void frame(float delta_s) override;

    std::optional<Offer> fruit_offer();
    bool collect_by_click();
    bool collect(int slot, const Animal* animal);
    const Animal* animal_in_reach(const OwnGround& here, const Camera3D::Ray* pointer = nullptr) const;
    Vec3 place_of(const OwnGround& here, const Animal& animal) const;
    const Tree* fruit_tree_near(const OwnGround& here) const;
    // Seconds until something can be fetched there again.
    double due_s(Cell cell, int64_t last_collect_at, int every_s, int stack_idx = 0) const;
    double product_due_s(const Animal& animal) const;
    double fruit_due_s(const Tree& tree) const;
    void fetches(Cell cell, int64_t last_collect_at, int stack_idx = 0);

    // Asked for, and the answer is still on its way.
    struct Fetched {
        Cell cell;
        int64_t last_collect_at;
        int stack_idx;  // of several animals on one cell
        float left_s;
    };
    std::vector<Fetched> _fetched;
    float _collected_left = 0;
};
