// VehicleShowroom: the dealer's turntable, in place of his cards. It turns one vehicle at a time; arrows lead to the next.
#pragma once

#include "base/signal.h"
#include "engine/gui/containers.h"

#include <string>

class PreviewStage;

class VehicleShowroom : public RowBox {
public:
    VehicleShowroom();

    void show(Id vehicle, const std::string& paint);
    void clear();

    Signal<int> stepped;  // -1 or 1

private:
    PreviewStage* _stage;
    Id _vehicle;
    std::string _paint;
};
