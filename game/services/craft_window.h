// CraftWindow: the recipes of a craft station, what each needs and what the player has of it. What the station does
// now is read from its record, and the clock is the server's.
#pragma once

#include "game/services/station_window.h"
#include "rules/building_def.h"

#include <vector>

class OfferRow;

class CraftWindow : public StationWindow {
public:
    void make(Id recipe);

protected:
    CraftWindow(std::string name, WindowPlan plan, CraftStation station)
        : StationWindow(std::move(name), std::move(plan)), _station(station) {}
    void build_recipes(ColumnBox& body);
    void refresh() override;
    void on_open() override;
    void on_close() override { run_frames(false); }
    virtual bool ready_to_work() const { return true; }
    int64_t now_s() const;

private:
    void frame(float delta_s) override;
    CraftStation _station;
    std::vector<OfferRow*> _recipes;
    float _look_in_s = 0;
};

class CraftSewingUI : public CraftWindow {
public:
    CraftSewingUI();

private:
    void build(ColumnBox& body) override;
};

// With the fire, which takes wood.
class CraftPotUI : public CraftWindow {
public:
    CraftPotUI();
    void light();

private:
    void build(ColumnBox& body) override;
    void refresh() override;
    bool ready_to_work() const override;

    Label *_fire = nullptr, *_wood = nullptr;
    ProgressBar* _left = nullptr;
    Button* _light = nullptr;
};
