// VehicleRescue: help for a vehicle that has broken down: a tow to the workshop's yard behind a black screen, or a mechanic
// who comes to it. Both are asked for by keys or from the dashboard, and paid when the server says so.
#pragma once

#include "engine/gui/gui_layer.h"
#include "engine/gui/shapes.h"
#include "engine/scene/node3d.h"

#include <optional>

class Label;
class MechanicNpc;
class VehicleManager;

class VehicleRescue : public GuiLayer {
public:
    VehicleRescue();

private:
    void ready() override;
    void enter() override;
    void leave_tree() override;
    void frame(float delta_s) override;

    VehicleManager* manager() const;
    bool may_ask(int price, const char* too_poor) const;
    void ask_for_tow();
    void ask_for_mechanic();
    void send_mechanic();
    void end_call();
    void fade(float to, float seconds);
    void end_tow();
    std::optional<Transform> free_bay() const;

    ColorRect* _black;
    Label* _coming;
    Transform _bay;
    float _wait_s = 0;    // for the server's word about a tow
    bool _towed = false;  // paid, but not yet moved
    Weak<MechanicNpc> _mechanic;
    mutable Weak<VehicleManager> _vehicles;  // found when first asked for
};

class PlaceMakers;
void add_service_bays(PlaceMakers& makers);
