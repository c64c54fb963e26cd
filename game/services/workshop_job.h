// WorkshopJob: what the workshop does to the vehicle in its bay, once it is paid for: it takes its time, is heard, and new
// paint creeps over the body. Meanwhile the driver stays in his seat and can only look on.
#pragma once

#include "engine/audio/sound_player.h"
#include "game/common/blocks_gameplay.h"
#include "rules/vehicle_upgrades.h"

class FarmVehicle;
class WorkChip;

struct WorkshopTasks {
    bool paint = false, engine = false, cargo = false, tank = false, body = false;
    std::string paint_id;
    double seconds() const { return VehicleUpgradeCatalog::service_duration(paint, engine, cargo, tank, body); }
};

class WorkshopJob : public Node, public BlocksGameplay {
public:
    WorkshopJob();
    void begin(const WorkshopTasks& tasks);
    bool is_servicing() const { return _left_s > 0; }

    bool blocks_gameplay() const override { return is_servicing(); }
    bool needs_pointer() const override { return false; }

private:
    void enter() override;
    void leave_tree() override;
    void frame(float delta_s) override;
    void hit();
    void end();
    void name_keys(bool on) const;
    FarmVehicle* vehicle() const;

    WorkshopTasks _tasks;
    float _left_s = 0, _total_s = 1, _next_hit_s = 0;
    WorkChip* _chip;
    SoundPlayer *_work, *_hits;
};
