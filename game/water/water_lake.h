// WaterLake: places the valley's waters: the lake, the town's pond and the river between them, each as high as the ground
// asks for. One of them stands in the world under this name.
#pragma once

#include "game/water/lake.h"

class WaterLake : public Node3D {
public:
    WaterLake() : Node3D("WaterLake") {}

    float town_pond_radius = MC::POND_TOWN_RADIUS;
    bool build_town_pond = true;

    // Places them anew, as often as one likes; by itself once the ground is there.
    void refresh();

private:
    void ready() override;
    Lake* lake(const char* name);
};
