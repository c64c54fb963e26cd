// AutoServiceUI: the workshop's counter, opened at a bay from behind the wheel: a stronger engine, more room, a larger tank,
// paint, and dents beaten out. What is paid for is then done by WorkshopJob, whether this window is open or not.
#pragma once

#include "game/services/workshop_job.h"
#include "game/ui_kit/game_window.h"
#include "records/player.h"

#include <array>
#include <optional>

class FarmVehicle;
class PreviewStage;

class AutoServiceUI : public GameWindow {
public:
    AutoServiceUI();
    bool open_for(const Visit& visit) override;

private:
    using Kind = VehicleUpgradeCatalog::Kind;
    struct Level {
        Kind kind;
        int32_t VehicleUpgrade::*pct;
        std::vector<Button*> chips;  // of each step
    };

    void ready() override;
    void build(ColumnBox& body) override;
    void build_vehicle(RowBox& columns);
    void build_options(RowBox& columns);
    void refresh() override;
    void on_close() override;

    FarmVehicle* in_bay() const;
    WorkshopJob* job() const;
    VehicleUpgrade owned() const;
    std::string wanted_paint() const;
    std::string seen_paint() const;
    bool changes_paint() const;
    int64_t cost() const;
    WorkshopTasks tasks() const;
    void pick_finish(const std::string& finish);
    void pick_color(const std::string& color);
    void show_levels();
    void show_paints();
    void show_vehicle();
    void show_repair(int64_t gold);

    void apply();
    void repair();
    void ask(const WorkshopTasks& tasks);
    void refused();
    void start_job();
    Task keep_choice();

    Id _vehicle;
    Id _goes_on;  // its body was mended in between: what was chosen for it stays while it does
    VehicleUpgrade _wanted;
    std::string _finish = "original", _color = "black";
    std::optional<WorkshopTasks> _asked;  // paid for when the answer comes, however late
    bool _waiting = false;                // and meanwhile nothing else can be asked for
    uint32_t _wait_number = 0;

    std::array<Level, 3> _levels{{{Kind::engine, &VehicleUpgrade::engine_pct, {}},
                                  {Kind::cargo, &VehicleUpgrade::cargo_pct, {}},
                                  {Kind::tank, &VehicleUpgrade::tank_pct, {}}}};
    std::vector<Button*> _finishes, _colors;
    PreviewStage* _stage = nullptr;
    Weak<FarmVehicle> _shown;  // on the stage
    Label *_name = nullptr, *_gold = nullptr, *_stats = nullptr, *_body = nullptr, *_total = nullptr, *_hint = nullptr,
          *_paint_title = nullptr;
    Button *_repair = nullptr, *_apply = nullptr;
};
