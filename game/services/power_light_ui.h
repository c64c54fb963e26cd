// PowerLightUI: the switch of one lamp, and whether it lights itself at night.
#pragma once

#include "game/services/station_window.h"

class PowerLightUI : public StationWindow {
public:
    PowerLightUI();
    void toggle();
    void toggle_night();

private:
    void build(ColumnBox& body) override;
    void refresh() override;

    Label* _state = nullptr;
    Button *_switch = nullptr, *_night = nullptr;
};
