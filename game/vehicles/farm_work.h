// FarmWork: farm machines on the player's own plot: C takes an implement on or leaves it, Y changes it for another, H sets
// it to work. A machine at work asks the server for each cell that it comes to. It stops by itself, and says why, when the
// seeds, the fuel, the hopper or the line end.
#pragma once

#include "engine/scene/node3d.h"
#include "game/vehicles/vehicle_manager.h"
#include "records/plot.h"
#include "rules/implements.h"

#include <deque>

class FarmWork : public Node {
public:
    FarmWork();

private:
    void ready() override;
    void enter() override;
    void leave_tree() override;
    void frame(float delta_s) override;
    void step(float delta_s) override;

    bool may_press() const;
    bool is_machine() const;  // what is driven
    std::optional<FarmImplementCatalog::ImplementDef> pulled() const;
    void toggle_work();
    void set_to_work(Id mode);
    bool gets_seed();  // false: the planter has the right one, or none can be asked for
    void toggle_hitch();
    void swap();
    bool drop_place(int slot, Vec3& local) const;  // false, and said so: not on the own plot
    const Implement* nearest_implement(int slot) const;
    Text where_implements_are(int slot) const;
    void stop(const Text& why);
    bool may_go_on(Id mode, size_t cells);  // false: stopped, or the server's answers are awaited first
    std::vector<Cell> span(const Cell& cell, int cells) const;

    VehicleManager* _vehicles = nullptr;
    Cell _last;
    std::deque<std::vector<Cell>> _to_do;  // not yet asked for
    std::deque<size_t> _asked;             // cells of each request without an answer
    float _silent_s = 0;
    float _sows_within_s = 0;  // as soon as the planter has the seed that it is waiting for
};
