// Gathering: what animals and fruit trees of one's own plot give again and again: who of them is next, in how many seconds,
// and the hand that takes it.
#pragma once

#include "game/farming/plot_work.h"

#include <vector>

class Gathering : public PlotWork {
public:
    Gathering() : PlotWork("Gathering") { run_frames(); }

    Offer collect_offer(const OwnGround& here);
    bool animal_in_reach(const OwnGround& here) const;
    bool just_collected() const { return _collected_left > 0; }

private:
    void ready() override;
    void frame(float delta_s) override;

    std::optional<Offer> fruit_offer();
    bool collect_aimed_animal();  // where the pointer looks
    bool collect_near(const OwnGround& here, const Vec3& point);
    const Animal* animal_near(const OwnGround& here, const Vec3& point) const;
    const Animal* animal_to_collect(const OwnGround& here, const Vec3& point) const;
    const Tree* fruit_tree_near(const OwnGround& here) const;
    bool is_fetched(Cell cell, int64_t last_collect_at) const;
    double due_s(Cell cell, int64_t last_collect_at, int every_s) const;  // seconds until something can be fetched there again
    double product_due_s(const Animal& animal) const;
    double fruit_due_s(const Tree& tree) const;
    void fetches(Cell cell, int64_t last_collect_at);

    // Asked for, and the answer is still on its way.
    struct Fetched {
        Cell cell;
        int64_t last_collect_at;
        float left_s;
    };
    std::vector<Fetched> _fetched;
    float _collected_left = 0;
};
