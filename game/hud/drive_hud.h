// DriveHUD: the dashboard of the vehicle that the player drives: speed, gear, fuel, load and damage, what the machine works
// at, and help when it has broken down. It owns no rule and asks the vehicle anew in each frame.
#pragma once

#include "engine/gui/gui_layer.h"
#include "engine/gui/shapes.h"
#include "engine/gui/text_controls.h"
#include "game/ui_kit/game_window.h"
#include "records/messages/news.h"

class FarmVehicle;
class RearCam;
class VehicleManager;

class DriveHUD : public GuiLayer {
public:
    DriveHUD();

private:
    struct Gauge {
        Label* text = nullptr;
        ProgressBar* bar = nullptr;
        Color fill{0, 0, 0, 0};  // as shown
    };
    void ready() override;
    void frame(float delta_s) override;
    void build();
    void arrange();
    Gauge add_gauge(Node& row, const char* icon);
    void show(Gauge& gauge, Text text, float share, const Color& fill);
    void show_engine(const FarmVehicle& vehicle);
    void show_cargo(const FarmVehicle& vehicle);
    Text mode_line(const VehicleManager& manager, const FarmVehicle& vehicle) const;
    void tell_loading(const FarmVehicle& vehicle);
    void count_harvest(const AnswerPatch& news);
    void show_harvest();
    void frame_lines();

    Panel* _panel = nullptr;
    Control *_cargo_row = nullptr, *_rescue = nullptr;
    Label *_name = nullptr, *_speed = nullptr, *_mode = nullptr, *_harvest_line = nullptr;
    Gauge _gear, _fuel, _cargo, _body;
    RearCam* _rear;
    bool _by_thumbs = false, _told_loading = false;
    int _lines = -1;                 // more than usual, as framed
    std::vector<ItemLine> _harvest;  // since the run began, in the order in which things first came
};

// The seeds that a hitched planter can sow, on the key B.
class SeedPicker : public GameWindow {
public:
    SeedPicker();
    bool open_for(const Visit& visit) override;

private:
    void build(ColumnBox& body) override;
    void refresh() override;
    std::vector<ItemLine> seeds() const;

    GridBox* _rows = nullptr;
};
